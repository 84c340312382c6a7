import type { ListFilters } from "../../cloud/ai/assistantActions";
import type { PageKey } from "../../core/pageTitles";
import type { PaymentMark } from "../../core/payments";
import type { DateText, Money } from "../../core/records/common";
import type { OrderDraft } from "../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../extract/drafts/quoteDraft";
import type { DesignTask, FileReport, ImageAnalysis, PrintQuote } from "./fileRecords";
import type { WritePlanView } from "./planRecords";
import type { QueryResult, QuerySpec } from "./querySpec";
import type { SignageAnalysis } from "./signRecords";

// An answer of the assistant, with the cards that go with it.

type AnswerSource = "local" | "ai" | "cache";

/** What is read from a bill or the picture of a payment; `party` is whoever stands on the other side. */
export type ReceiptField = "amount" | "date" | "party" | "payMethod" | "category" | "settled";

/** An expense read from a sentence or a bill. It is booked only when the user confirms it. */
export interface ExpenseDraft {
  id: string;
  date: DateText;
  category: string;
  amount: Money;
  payee: string;
  supplierId: string;
  accountId: string;
  payMethod: string;
  settled: boolean;
  invoiceNo: string;
  remark: string;
  /** What the user still has to tell. */
  missing: string[];
  /** What was guessed or can have been misread, to be marked. */
  unsure?: readonly ReceiptField[];
  note: string;
  /** Of one that was read from a file, as they are stored with the expense. */
  proofs?: string[];
  source: AnswerSource;
}

/** An order that a payment may belong to. */
export interface PaymentCandidate {
  orderId: string;
  code: string;
  customerName: string;
  businessDate: DateText;
  totalAmount: Money;
  unpaidAmount: Money;
  payMethod: string;
  score: number;
}

/** A payment read from a picture or a sentence. It is booked only when the user confirms it. */
export interface PaymentDraft {
  id: string;
  amount: Money;
  date: DateText;
  payMethod: string;
  payerName: string;
  accountId: string;
  note: string;
  refNo: string;
  /** The likeliest first. */
  candidates: PaymentCandidate[];
  /** Empty when nothing speaks for one of them: the user chooses. */
  selectedOrderId: string;
  /** The orders that it pays together: the receivables share it out. */
  orderIds?: readonly string[];
  missing: string[];
  unsure?: readonly ReceiptField[];
  /** Of the payment to be booked, made once: a second press after a lost answer is the same payment. */
  mark: PaymentMark;
  /** Of one that was read from a file, as they are stored with the payment. */
  proofs?: string[];
  source: AnswerSource;
}

export interface AssistantReply {
  answer: string;
  /** The page that the answer offers to open, and the button there that it means. */
  route: PageKey | "";
  hint: string;
  /** The records that the page is to list. */
  filters?: ListFilters;
  followups: string[];
  /** "context" repeats the last question with other words, without asking anybody; "own" is told by the note. */
  source: AnswerSource | "context" | "own";
  note?: string;
  result?: QueryResult;
  querySpec?: QuerySpec;
  /** The whole question that a few words stood for; an empty text where the question was not understood. */
  asked?: string;
  /** Nobody knew what was meant: told in other words it may be understood. */
  isLost?: true;
  quoteDraft?: QuoteDraft;
  orderDraft?: OrderDraft;
  expenseDraft?: ExpenseDraft;
  paymentDraft?: PaymentDraft;
  /** A summary of the day. */
  brief?: true;
  /** What has to be known before the question can be answered; `state` goes back as it came. */
  clarify?: {
    intro: string;
    questions: { id: string; text: string; options: string[] }[];
    state: unknown;
    question: string;
  };
  kbPrices?: {
    item: string;
    low: Money;
    high: Money;
    unit: string;
    source: "shop" | "reference";
    note?: string;
  }[];
  kbSuppliers?: { name: string; contact: string; phone: string }[];
  /** What was found out about the file of the question, or about each of several. */
  fileReport?: FileReport;
  fileReports?: FileReport[];
  imageAnalysis?: ImageAnalysis;
  printQuote?: PrintQuote;
  designTask?: DesignTask;
  signage?: SignageAnalysis;
  /** Records that the user wants created or changed. */
  agent?: WritePlanView;
}
