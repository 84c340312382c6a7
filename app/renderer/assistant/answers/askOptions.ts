import type { Contact } from "../../core/reading/names";
import type { Customer, Prepay } from "../../core/records/customer";
import type { Account, Expense, Income, LedgerEntry } from "../../core/records/money";
import type { Order } from "../../core/records/order";
import type { Product } from "../../core/records/product";
import type { Purchase, Supplier } from "../../core/records/purchasing";
import type { Quote } from "../../core/records/quote";
import type { User } from "../../core/records/user";
import type { CapKey } from "../../core/vocabulary";
import type { OrderDraft } from "../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../extract/drafts/quoteDraft";
import type { SessionMemory } from "./sessionMemory";

// What an answer may draw on: the shop's records, and what the user who asks may know of them.

/** The full lists of the app state. */
export interface QueryData {
  orders: readonly Order[];
  customers: readonly Customer[];
  accounts: readonly Account[];
  /** The cash flow. */
  ledger: readonly LedgerEntry[];
  purchases: readonly Purchase[];
  expenses: readonly Expense[];
  incomes: readonly Income[];
  quotes: readonly Quote[];
  products: readonly Product[];
  suppliers: readonly Supplier[];
  /** What customers paid in advance. */
  prepays?: readonly Prepay[];
  /** Whoever may sign in. */
  users?: readonly User[];
  /** What some of them were called before. */
  formerNames?: readonly Contact[];
}

/** The user who asks. An answer reveals nothing that the pages hide from them. */
export interface Asker {
  user: User | null;
  can(cap: CapKey): boolean;
  canWrite: boolean;
  /** Profits are covered on the pages at this moment. */
  areProfitsMasked: boolean;
}

/** The answers that the user gave to the questions of an earlier answer. */
export interface KnowledgeReply {
  /** The question that was asked first. */
  question: string;
  /** Goes back as it came. */
  state: unknown;
  picks: { id: string; answer: string }[];
}

export interface AskOptions {
  data: QueryData;
  asker: Asker;
  /** The drafts that the conversation is about, to be corrected. */
  lastDraft?: QuoteDraft | null;
  lastOrderDraft?: OrderDraft | null;
  /** What the quote editor shows of `lastDraft` is not saved yet. */
  isQuoteUnsaved?: boolean;
  session?: SessionMemory;
  /** What was asked last stands in the same message. */
  isSameMessage?: boolean;
  /** What the open page shows, in one line. */
  pageContext?: string;
  kbReply?: KnowledgeReply;
}
