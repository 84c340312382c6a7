import type { AiAnswer } from "../../../cloud/ai/aiOperations";
import { isPlausibleDay, parseDate, recentDay, todayDate } from "../../../core/basics/dates";
import { asNumber, asOneOf, asText } from "../../../core/basics/values";
import { payMethodFromText, payMethodOfReceipt } from "../../../core/reading/payMethodText";
import type { DateText, Money } from "../../../core/records/common";
import { EXPENSE_CATEGORIES } from "../../../core/vocabulary";
import type { ReceiptField } from "../../answers/assistantReply";
import { findReceiptAmount, parseReceiptAmount } from "./receiptAmount";
import type { ReceiptKind } from "./receiptKind";
import { findReceiptParty } from "./receiptParty";

// What a bill or the picture of a payment says, by rules of this computer and by the service.

type ExpenseCategory = (typeof EXPENSE_CATEGORIES)[number];

export interface ReceiptFields {
  amount: Money | null;
  date: DateText | null;
  /** Who is paid by a bill, and who paid a payment. */
  party: string;
  payMethod: string;
  category: ExpenseCategory | null;
  /** Of a bill. */
  invoiceNo: string;
  /** Of a payment. */
  refNo: string;
  settled: boolean;
  note: string;
  /** Those that the document leaves open. */
  unsure: readonly ReceiptField[];
}

const TEXT_LENGTH = 40;
const NOTE_LENGTH = 80;

const CATEGORY_WORDS: readonly [ExpenseCategory, RegExp][] = [
  ["房租", /房租|租金/],
  ["水电费", /水电|水费|电费/],
  ["宽带话费", /宽带|话费/],
  ["设备维修", /维修|修理|配件/],
  ["员工工资", /工资|薪|奖金/],
  ["办公耗材", /纸|墨|耗材|碳粉|胶/],
  ["运费快递", /快递|运费|物流/],
  ["业务招待", /招待|餐费|请客/],
  ["税费", /税|社保/],
];
const UNPAID = /[未没][付结]|未收款|挂账|月结|欠款|待付|赊/;
const PAID =
  /[已刚]付|付[了过讫]|[付结]清|收讫|实付|实收(?!数)|找零|收据|小票|(?:电子|银行|付款|转账)回单|(?:支付|付款|交易|转账)(?:成功|时间)|方式[:：\s]*(?:现金|微信|支付宝|银行|转账|刷卡|扫码|对公)|(?:微信|支付宝|现金|刷卡)支?付/;
/** A long one may go on in the next line of a picture. */
const NUMBER =
  /(?:发票号码?|单据号|交易单号|单号|流水号|订单号|\bN[Oo][.．]?(?=[:：\s]*\d)|№)[:：\s]*(\d{16,32}\s\d{4,16}(?![\d年月:：.-])|[A-Za-z\d-]{4,32})/;

const WHOLE_DATE = /(\d{4})\s*[-年/.]\s*(\d{1,2})\s*[-月/.]\s*(\d{1,2})(?!\d)/;
const JOINED_DATE = /(\d{4})(\d{2})(\d{2})/;
const SHORT_DATE = /(?<!\d)(\d{1,2})\s*月\s*(\d{1,2})\s*日/g;

function findDate(text: string, today: DateText): DateText | null {
  const [, year = "", month = "", day = ""] = WHOLE_DATE.exec(text) ?? JOINED_DATE.exec(text) ?? [];
  const whole = `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  if (parseDate(whole) && year >= "2000" && year <= "2100") return whole;
  for (const [, month, day] of text.matchAll(SHORT_DATE)) {
    const short = recentDay(Number(month), Number(day), today);
    if (short) return short;
  }
  return null;
}

/** A transfer may be taken a day after it was sent. */
const whenReceived = (text: string) => /(?:收款|到账)时间.*/.exec(text)?.[0] ?? "";

/** Whether a bill, or what is said of it, tells that it was paid; nothing where it tells neither. */
export function saysPaid(text: string): boolean | undefined {
  if (UNPAID.test(text)) return false;
  return PAID.test(text) || undefined;
}

/** Reads the text by rules. */
export function parseReceiptText(text: string, kind: ReceiptKind, today: DateText = todayDate()): ReceiptFields {
  const document = text.replace(/\s+/g, " ").trim();
  const isExpense = kind === "expense";
  const { amount, isUnsure } = findReceiptAmount(document);
  const { payMethod, isSure } = payMethodOfReceipt(document);
  const number = NUMBER.exec(document)?.[1]?.replace(/\s/, "") ?? "";
  const settled = isExpense ? saysPaid(document) : true;
  const date = (!isExpense && findDate(whenReceived(document), today)) || findDate(document, today);
  return {
    amount,
    date,
    party: findReceiptParty(text, kind).slice(0, TEXT_LENGTH),
    payMethod,
    category: (isExpense && CATEGORY_WORDS.find(([, words]) => words.test(document))?.[0]) || null,
    invoiceNo: isExpense ? number : "",
    refNo: isExpense ? "" : number,
    // What was not paid must not leave an account.
    settled: settled === true,
    note: "",
    unsure: [
      ...(isUnsure ? (["amount"] as const) : []),
      ...(isSure ? [] : (["payMethod"] as const)),
      ...(settled === undefined ? (["settled"] as const) : []),
    ],
  };
}

/** What the service reads goes over what the rules found, member by member, where it can be true. */
export function mergeReceiptFields(local: ReceiptFields, answer: AiAnswer, kind: ReceiptKind): ReceiptFields {
  const isExpense = kind === "expense";
  const textOf = (name: string) => asText(answer[name]).trim().slice(0, TEXT_LENGTH);
  const amount = parseReceiptAmount(String(asNumber(answer.amount) ?? ""));
  const date = asText(answer.date);
  const payMethod = payMethodFromText(asText(answer.payMethod));
  const isOtherAmount = amount !== null && local.amount !== null && amount !== local.amount;
  return {
    amount: amount ?? local.amount,
    date: isPlausibleDay(date) ? date : local.date,
    party: textOf("party") || local.party,
    payMethod: payMethod || local.payMethod,
    category: (isExpense && asOneOf(answer.category, EXPENSE_CATEGORIES)) || local.category,
    invoiceNo: (isExpense && textOf("invoiceNo")) || local.invoiceNo,
    refNo: (!isExpense && textOf("refNo")) || local.refNo,
    // The service takes for paid what does not say otherwise.
    settled: !isExpense || (local.settled && answer.settled !== false),
    note: asText(answer.note).trim().slice(0, NOTE_LENGTH),
    unsure: [
      // Two readings of one text that differ.
      ...(isOtherAmount || (!amount && local.unsure.includes("amount")) ? (["amount"] as const) : []),
      ...(!payMethod && local.unsure.includes("payMethod") ? (["payMethod"] as const) : []),
      ...(answer.settled !== false && local.unsure.includes("settled") ? (["settled"] as const) : []),
    ],
  };
}
