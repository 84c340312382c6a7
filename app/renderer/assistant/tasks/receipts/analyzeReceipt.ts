/*
 * Turns the file of a bill or of a payment picture into an assistant reply that carries an expense
 * draft or a payment draft. The text is read first; a file without text, or a payment that was
 * given back, is answered at once without a card. Otherwise local rules find the fields, and the
 * AI service adds to them unless the text has to stay here or the call fails. The fields then go
 * with the file's proofs to the reply builder of their kind, which also tells the user what to
 * check.
 */
import { describeAiFailure } from "../../../cloud/ai/aiFailure";
import { askAiReceiptFields } from "../../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../../cloud/session";
import { throwIfAborted } from "../../../core/basics/abort";
import { todayDate, todayWithWeekday } from "../../../core/basics/dates";
import { formatFixed } from "../../../core/basics/numbers";
import { choosePayMethod } from "../../../core/cashFlow";
import type { Supplier } from "../../../core/records/purchasing";
import { EXPENSE_CATEGORIES } from "../../../core/vocabulary";
import { LOW_CONFIDENCE } from "../../../documents/read/ocr";
import type { AssistantReply, ExpenseDraft, ReceiptField } from "../../answers/assistantReply";
import type { FileReport } from "../../answers/fileRecords";
import { buildExpenseDraft } from "../../answers/intents/bookkeeping";
import { sameParty } from "../../answers/payments/partyNames";
import { buildPaymentDraft, type PaymentRecords } from "../../answers/payments/paymentDraft";
import { wasSent } from "../files/wasSent";
import { proofsOf } from "./bookedBefore";
import { type ReceiptText, readReceiptText } from "./readReceiptText";
import { mergeReceiptFields, parseReceiptText, type ReceiptFields, saysPaid } from "./receiptFields";
import { isGivenBack, type ReceiptKind } from "./receiptKind";

// A bill or the picture of a payment becomes a card. Nothing is written before the user confirms it there.

const MOST_CHARS = 6000;
const NAMES: Readonly<Record<ReceiptKind, string>> = { expense: "票据", payment: "收款截图" };

/**
 * The payment side hands this whole object on to buildPaymentDraft as its records, while the
 * suppliers serve the expense side alone.
 */
export interface ReceiptOptions extends PaymentRecords {
  kind: ReceiptKind;
  suppliers: readonly Supplier[];
  /** What the user says of it. */
  said?: string;
  /** The user has said nothing of the file: its text stays on this computer. */
  staysHere?: boolean;
  onProgress?: (text: string) => void;
  signal?: AbortSignal;
}

const RULES_ONLY = "以下按本机文字规则识别。";

/** Why the service has not read the text. */
export const receiptFallbackNote = (error: unknown) =>
  describeAiFailure(
    error,
    {
      local: `本地版不联网，${RULES_ONLY}`,
      offline: `连不上服务器，${RULES_ONLY}`,
      disabled: `AI 助手还没在服务端开启，${RULES_ONLY}`,
      exhausted: `助手今天的额度用完了，${RULES_ONLY}`,
      down: `助手暂时不可用，${RULES_ONLY}`,
      fault: `助手暂时不可用，${RULES_ONLY}`,
    },
    (message) => `助手暂时不可用（${message}），${RULES_ONLY}`,
  );

interface Found {
  fields: ReceiptFields;
  source: ExpenseDraft["source"];
  /** Why only the rules of this computer have read it. */
  note?: string;
  /** The text of the file has left this computer. */
  isSent?: boolean;
}

interface Reading extends Found {
  proofs: string[];
}

/**
 * The local rules run first in every case: they are the whole result when the text stays here or
 * the service fails, and the base of the merge when it answers.
 */
async function readFields(text: string, { kind, signal, staysHere }: ReceiptOptions): Promise<Found> {
  const local = parseReceiptText(text, kind);
  if (staysHere) return { fields: local, source: "local", note: RULES_ONLY };
  try {
    // The service gets at most MOST_CHARS characters, though the local rules have seen the full
    // text. Categories go along for an expense only; spreading false adds no key.
    const question = {
      kind,
      text: text.slice(0, MOST_CHARS),
      today: todayWithWeekday(),
      deviceTag: getDeviceTag(),
      ...(kind === "expense" && { categories: EXPENSE_CATEGORIES }),
    };
    const answer = await askAiReceiptFields(question, { signal });
    const source = answer.source === "cache" ? "cache" : "ai";
    return { fields: mergeReceiptFields(local, answer, kind), source, isSent: true };
  } catch (error) {
    // A cancelled request lands here too. Without this check it would be answered with a card from
    // the local rules instead of ending the task.
    throwIfAborted(signal);
    // A call that failed may still have carried the text away, so the error has to tell whether it
    // was sent.
    return { fields: local, source: "local", note: receiptFallbackNote(error), isSent: wasSent(error) };
  }
}

const FIELD_NAMES: Readonly<Record<ReceiptField, string>> = {
  amount: "金额",
  date: "日期",
  party: "对方名称",
  payMethod: "支付方式",
  category: "类别",
  settled: "付款状态",
};

/** What was not found and is assumed, and what the eye of this computer may have mistaken. */
function doubtsOf({ text, report }: ReceiptText, fields: ReceiptFields, knownNames: readonly string[]): ReceiptField[] {
  const { amount, date, party, payMethod, unsure } = fields;
  const isPicture = report.kind === "image";
  // A picture that reports no confidence counts as 0, not as well read.
  const isBlurred = isPicture && (report.confidence ?? 0) < LOW_CONFIDENCE;
  // A lost decimal point makes 1480.00 a hundred times as much.
  const hasCents = amount !== null && text.replace(/[,，]/g, "").includes(formatFixed(amount));
  const isKnown = knownNames.some((name) => sameParty(name, party) > 0);
  // An amount that is missing is no doubt here, because the reply says so itself. For a picture
  // read as 1480, the text "1,480.00" loses its comma and contains "1480.00", so the amount
  // stands; a bare "1480" has no cents and is put up for checking.
  const doubts: Readonly<Record<ReceiptField, boolean>> = {
    amount: amount !== null && (isBlurred || (isPicture && !hasCents)),
    date: !date || isBlurred,
    party: party !== "" && isPicture && !isKnown,
    payMethod: !payMethod,
    ...{ category: false, settled: false },
  };
  // Category and settled are false above, so they get in only through the unsure list of the
  // fields.
  return (Object.keys(doubts) as ReceiptField[]).filter((field) => doubts[field] || unsure.includes(field));
}

/**
 * Drops false, undefined and blank parts, so callers can write a condition and its sentence as one
 * item.
 */
const joined = (parts: readonly (string | false | undefined)[], separator = " ") =>
  parts.filter(Boolean).join(separator);

const doubtText = (doubts: readonly ReceiptField[]) =>
  doubts.length > 0 && `请核对${doubts.map((field) => FIELD_NAMES[field]).join("、")}。`;

const GOODS_RECEIVED = /进货单|采购单|送货单/;

function expenseReply(file: ReceiptText, { fields, source, note, proofs }: Reading, options: ReceiptOptions) {
  const { accounts, suppliers } = options;
  const { amount, date, party, payMethod, category, invoiceNo } = fields;
  const told = saysPaid(options.said ?? "");
  // The user's word goes before the bill's, also when it says unpaid: only null or undefined falls
  // through to the field.
  const settled = told ?? fields.settled;
  // 恒丰 lies in 恒丰纸业有限公司, too.
  const distance = ({ name }: Supplier) => Math.abs(name.length - party.length);
  // Of all suppliers that match, the one nearest in length wins. For the party 恒丰纸业有限公司 a supplier
  // 恒丰 is 6 characters off and one with the full name 0, so the full name is taken. The filter
  // makes a new array, so the sort leaves the caller's list in its order.
  const [supplier] = suppliers
    .filter(({ name }) => sameParty(name, party) > 0)
    .sort((a, b) => distance(a) - distance(b));
  const built = buildExpenseDraft(
    {
      amount,
      category,
      payee: party,
      supplierName: supplier?.name ?? "",
      date: date ?? todayDate(),
      settled,
      question: joined(["票据识别", invoiceNo]),
    },
    { accounts, suppliers },
    source,
  );
  // Nobody has to know how a bill was paid that was not.
  const needless = [told !== undefined && "settled", !settled && "payMethod"];
  // The doubts are drawn from the fields as read, not from the draft: a date filled in with today
  // is still put up for checking.
  const doubts = doubtsOf(file, fields, supplier ? [supplier.name] : []).filter((field) => !needless.includes(field));
  const expenseDraft: ExpenseDraft = {
    ...(payMethod ? choosePayMethod(built, payMethod, accounts) : built),
    invoiceNo,
    remark: joined([invoiceNo && `发票号 ${invoiceNo}`, fields.note], "；").slice(0, 120),
    unsure: category ? doubts : [...doubts, "category"],
    proofs,
  };
  const found = amount
    ? `识别到一张票据：¥${formatFixed(amount)}${party && `，收款方「${party}」`}${date ? `，日期 ${date}` : ""}。`
    : `识别到一张票据，但没读出金额${party && `（收款方「${party}」）`}。`;
  const answer = joined([
    found,
    "已生成支出确认卡：金额、类别、收款方都可以改，点「确认记账」才写入。",
    doubtText(expenseDraft.unsure ?? []),
    GOODS_RECEIVED.test(file.text) && "这张像进货单：本次按支出记账；若要把货品入库，请到「进货」页登记。",
    note,
  ]);
  return { answer, route: "", followups: ["本月支出合计", "办公耗材这个月花了多少"], expenseDraft } as const;
}

function paymentReply(file: ReceiptText, { fields, source, note, proofs }: Reading, options: ReceiptOptions) {
  const { amount, date, party, payMethod, refNo } = fields;
  // An amount that was not read becomes 0, which confirmPaymentDraft refuses until the user has
  // filled in a sum.
  const built = buildPaymentDraft(
    { amount: amount ?? 0, date: date ?? "", payMethod, payerName: party, note: fields.note, refNo },
    options,
    source,
  );
  const { candidates, selectedOrderId } = built;
  // A payer who bears the name of a customer with a candidate order needs no checking.
  const customers = candidates.map(({ customerName }) => customerName);
  const paymentDraft = { ...built, unsure: doubtsOf(file, fields, customers), proofs };
  const likely = candidates.find(({ orderId }) => orderId === selectedOrderId);
  const matches = likely
    ? `匹配到 ${candidates.length} 张未结单，最可能是「${likely.customerName} · ${likely.code} · 未结 ¥${formatFixed(likely.unpaidAmount)}」。 请在下方卡片里核对单据，点「确认收款」才写入。`
    : candidates.length > 0
      ? `看不出这笔钱是哪一张单的：下方列了 ${candidates.length} 张未结单，请选好单据，点「确认收款」才写入。`
      : "没有找到对应的未结单据，可以到「应收账款」里核对。";
  const payer = party && `，付款方「${party}」`;
  const found = amount
    ? `识别到一笔收款：¥${formatFixed(amount)}${payer}${payMethod && `，支付方式 ${payMethod}`}。`
    : `识别到一笔收款截图，但没读出金额${party && `（付款方「${party}」）`}。`;
  const answer = joined([found, matches, doubtText(paymentDraft.unsure), note]);
  // Only without a candidate does the reply lead to the receivables page; otherwise the card
  // itself is the place to go on.
  const route = candidates.length > 0 ? "" : "receivables";
  return { answer, route, followups: ["本月未结的单据", "哪个客户欠款最多"], paymentDraft } as const;
}

const CLEARER: Readonly<Record<ReceiptText["kind"], string>> = {
  pdf: "如果是扫描件，PDF 里没有文字层，请直接拍成照片再试。",
  image: "请换一张更清晰、正对票面的照片再试。",
};

/** Reads the file and answers with the card of an expense or a payment. */
export async function analyzeReceiptFile(file: File, options: ReceiptOptions): Promise<AssistantReply> {
  const { kind, onProgress, signal } = options;
  onProgress?.(`正在读取${NAMES[kind]}文字…`);
  const read = await readReceiptText(file, onProgress);
  // The reader is not given the signal, so a cancel during reading takes effect here, before any
  // text is sent.
  throwIfAborted(signal);
  const about = { hint: "", fileReport: read.report };
  if (!read.text.trim()) {
    const answer = `这张${NAMES[kind]}没识别到文字。${CLEARER[read.kind]}`;
    return { ...about, answer, route: "", followups: [], source: "local" };
  }
  // This comes before the service is asked, so money that went back never becomes a payment card.
  if (kind === "payment" && isGivenBack(read.text)) {
    const answer = "截图上写着这笔钱退回去了，没有登记收款。只退了一部分的，请到「应收账款」按实收的金额登记。";
    return { ...about, answer, route: "receivables", followups: [], source: "local" };
  }
  onProgress?.("正在识别金额、日期与对方名称…");
  const found = await readFields(read.text, options);
  const { invoiceNo, refNo, amount } = found.fields;
  // The proofs hold the number with the sum as read, such as "420000 100.00", and the hash of the
  // file. They are booked with the record, by which findBookedPart and findBookedBill know it
  // again.
  const reading = { ...found, proofs: await proofsOf(file, invoiceNo || refNo, amount) };
  const reply = kind === "expense" ? expenseReply(read, reading, options) : paymentReply(read, reading, options);
  const { source, note, isSent } = reading;
  const fileReport: FileReport = isSent ? { ...read.report, sent: ["text"] } : read.report;
  // The later fileReport replaces the one from about, so that the mark of sent text is kept.
  return { ...about, ...reply, fileReport, followups: [...reply.followups], source, ...(note && { note }) };
}
