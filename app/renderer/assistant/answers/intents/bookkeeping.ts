import { type AiAnswer, askAiExpenseDraft } from "../../../cloud/ai/aiOperations";
import { isPlausibleDay, todayDate, todayWithWeekday } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { foldName } from "../../../core/basics/texts";
import { asNumber, asOneOf, asText } from "../../../core/basics/values";
import { PAID_FROM_ACCOUNT } from "../../../core/bookings";
import { CAP_INFO } from "../../../core/permissions";
import { leftOutText, leftOver } from "../../../core/reading/leftOver";
import { isA, type Piece } from "../../../core/reading/pieces";
import { readSentence, type Sentence, type ShopWords } from "../../../core/reading/readSentence";
import type { DateText, Money } from "../../../core/records/common";
import { EXPENSE_CATEGORIES, MONEY_EPSILON } from "../../../core/vocabulary";
import { type AiRequest, answerSource, replyWith } from "../aiAnswers";
import type { Asker, AskOptions, QueryData } from "../askOptions";
import type { AssistantReply, ExpenseDraft } from "../assistantReply";
import { localHelpAnswer } from "../help/localHelp";
import { permissionRefusal } from "../permissionRefusal";
import { type Args, readClause, tellFields } from "../records/readRecord";
import { findWriteTool } from "../records/writeTools";
import { shopWords } from "../shopWords";
import { expenseCategory, isYear, tellsAmount } from "./spendingText";

// "记一笔买相纸 500 元": a spending told in passing.

/** What a sentence or a bill says of an expense. */
export interface ExpenseReading {
  amount: Money | null;
  category: string | null;
  payee: string;
  /** A supplier of the shop that was named. */
  supplierName: string;
  /** The one that it was paid from; empty where that is not told. */
  accountName?: string;
  date: DateText;
  settled: boolean;
  /** What the sentence says of these in so many words: whoever reads it anew has to keep that. */
  told?: Partial<Pick<ExpenseReading, "date" | "settled">>;
  /** Somebody who may have paid the shop. */
  payer?: string;
  /** Becomes the remark. */
  question: string;
}

/** Where money went that a sentence tells of. */
export type MoneyWay = "spent" | "topped up" | "used up" | "received" | "given back" | "earned";

const CUSTOMER = /客[户人]|顾客|会员/;
/** Whoever stands behind these words is paid, or somebody pays for him. */
const FOR_SOMEBODY = /^(?:给|替|帮|向|在|从|找|去|跟|送|寄|发|赔|[付交转结]给)/;

const deedIn = (pieces: readonly Piece[], ...deeds: readonly string[]) =>
  pieces.findIndex((piece) => piece.kind === "deed" && deeds.includes(piece.deed));

/** Whether a customer is the one who does it: 晨光付了500元, but not 给晨光付了500元运费. */
function isByCustomer(pieces: readonly Piece[]): boolean {
  const said = pieces.filter(({ kind }) => kind !== "blank");
  const place = said.findIndex((piece) => piece.kind === "customer" || CUSTOMER.test(piece.text));
  return place >= 0 && !FOR_SOMEBODY.test(said[place - 1]?.text ?? "");
}

/** 还房东3800, but 张三还了500 and 还了500 tell of money that came in. */
function paysBack(pieces: readonly Piece[]): boolean {
  const said = pieces.filter(({ kind }) => kind !== "blank" && kind !== "filler");
  const place = said.findIndex(({ kind, text }) => kind === "deed" && /^还了?$/.test(text));
  return place === 0 && said[1]?.kind === "unknown";
}

/** 提成发了460 asks nothing. */
const isQuestion = (piece: Piece) => piece.kind === "asks" && !/^(?:提成|绩效)$/.test(piece.text);
const isLimit = (piece: Piece) => piece.kind === "limit" && !/大[概约]|左右/.test(piece.text);

/** 灯箱坏了找人修 orders no 灯箱, and 请临时工发传单 no 传单. */
function ordersGoods(pieces: readonly Piece[]): boolean {
  if (!pieces.some(isA("goods")) || deedIn(pieces, "buy", "book") >= 0) return false;
  const isMeasured = pieces.some(
    (piece) => isA("size", "area")(piece) || (piece.kind === "count" && piece.unit !== "块"),
  );
  const text = pieces.map((piece) => piece.text).join("");
  return isMeasured || !(text.includes("费") || ["设备维修", "员工工资"].includes(expenseCategory(text) ?? ""));
}

const isPayment = (piece: Piece) =>
  (piece.kind === "deed" && piece.deed === "pay") || (piece.kind === "money" && piece.role === "paid");

/** What stands in front of 付了: somebody who pays, as 老张付了300, or what was paid for. */
function payerOf(pieces: readonly Piece[]): string {
  const place = pieces.findIndex(isPayment);
  const before = pieces.slice(0, Math.max(0, place));
  if (before.some(isA("colleague", "supplier", "category", "link")) || pieces[place]?.text.startsWith("交")) return "";
  const text = before.map((piece) => (isA("day", "period")(piece) ? "" : piece.text)).join("");
  return /[给替帮找请]/.test(text) ? "" : text.replace(/^(?:刚才?|刚刚|又|上午|下午|晚上)/, "").trim();
}

/** 老张, 刘总 and 隔壁饭店 */
const SOMEBODY =
  /^[老小阿][\u4e00-\u9fa5]$|(?:[总哥姐叔姨嫂]|师傅|老板|经理|主任|老师|先生|女士|公司|[饭酒]?店|厂|学校|单位|那边)$/;
const isSomebody = (payer: string) => SOMEBODY.test(payer) && expenseCategory(payer) === null;
/** 华美付了500: nobody knows them, and it may be a customer's money. */
const isUnclear = (payer: string) =>
  /^[\u4e00-\u9fa5]{2,4}$/.test(payer) && expenseCategory(payer) === null && !/[费款税租金钱]$/.test(payer);
const COMES_IN = /收了|[已预]收|过来了?$|给我们?了?$/;

/** 给卖菜的12块, but 给我300 came in and 给启明小学100张 is an order. */
function isGiven(pieces: readonly Piece[]): boolean {
  if (pieces.some(isA("goods", "customer")) || deedIn(pieces, "make", "order") >= 0) return false;
  const said = pieces.filter(({ kind }) => kind !== "blank");
  return said.some(
    (piece, place) =>
      said[place - 1]?.text === "给" &&
      !said[place - 2]?.text.startsWith("卖") &&
      isA("unknown", "colleague", "deed")(piece),
  );
}

/** Where the money goes; nothing where the sentence tells of none, or asks something. */
export function findMoneyWay(pieces: readonly Piece[]): MoneyWay | undefined {
  // 嫌颜色不对，退了他60 changes nothing.
  const isCustomers = deedIn(pieces, "give back", "top up") >= 0;
  const isOther = deedIn(pieces, "quote", "raise", "lower") >= 0 || (!isCustomers && deedIn(pieces, "change") >= 0);
  if (pieces.some(isQuestion) || pieces.some(isLimit) || isOther) return undefined;
  const names = pieces.some((piece) => piece.kind === "customer" || CUSTOMER.test(piece.text));
  const isPaid = pieces.some((piece) => piece.kind === "money" && piece.role === "paid");
  const text = pieces.map((piece) => piece.text).join("");
  if (names && /(?<![未没])(?:[付结还]清|补[上齐]|[款钱账].*打过来)/.test(text)) return "received";
  const isTold = tellsAmount(pieces) || deedIn(pieces, "book") >= 0;
  if (!isTold) return undefined;
  const isMoved = isPaid || deedIn(pieces, "buy", "pay", "top up", "book") >= 0;
  // What was owed to a supplier goes out, also where it is called 还.
  if (pieces.some(isA("supplier"))) return isMoved || deedIn(pieces, "receive") >= 0 ? "spent" : undefined;
  const isKept = pieces.some(({ text }) => /预存|储值/.test(text));
  if (isKept && /[扣抵]/.test(text)) return "used up";
  if ((names || isKept) && deedIn(pieces, "top up") >= 0) return "topped up";
  // 房东退了押金 is no customer's money.
  if (deedIn(pieces, "give back") >= 0) return names ? "given back" : undefined;
  if (isGiven(pieces) || /收[了走]我们?/.test(text)) return "spent";
  if (deedIn(pieces, "earn") >= 0) return "earned";
  if (ordersGoods(pieces)) return undefined;
  if (paysBack(pieces) || (pieces.some(isA("colleague")) && !names)) return "spent";
  if (deedIn(pieces, "buy", "book") < 0 && (COMES_IN.test(text) || isSomebody(payerOf(pieces)))) return "received";
  if (deedIn(pieces, "receive") >= 0 || ((isPaid || deedIn(pieces, "pay") >= 0) && isByCustomer(pieces)))
    return "received";
  if (deedIn(pieces, "owe") >= 0 && deedIn(pieces, "buy", "pay", "book") < 0) return undefined;
  return isMoved ? "spent" : undefined;
}

/** Whether the sentence tells of money that the shop spent. An order that names a price is none. */
export const isBookkeepingIntent = ({ pieces }: Sentence): boolean => findMoneyWay(pieces) === "spent";

/** Where the help tells how other money is booked. */
const HOW_TO_BOOK: Readonly<Record<Exclude<MoneyWay, "spent">, string>> = {
  "topped up": "怎么充值预存款？",
  "used up": "用客户的预存款抵这张单怎么弄？",
  received: "收钱在哪登记？",
  "given back": "客户要退钱怎么弄？",
  earned: "卖废纸、废料的钱在哪记？",
};
const PREPAID_BACK = "客户的预存款要退怎么弄？";

/** How to book money that came in or went back: only the pages know to which order or balance it belongs. */
export function answerOtherMoney({ pieces, typed }: Sentence): AssistantReply | null {
  const way = findMoneyWay(pieces);
  if (!way || way === "spent") return null;
  return localHelpAnswer(way === "given back" && /预存|储值/.test(typed) ? PREPAID_BACK : HOW_TO_BOOK[way], "");
}

/** Whether the text is no more than what was paid for and how much: 房租3500. */
export function isExpenseNote(text: string): boolean {
  const { pieces } = readSentence(text);
  const isOther =
    pieces.some(isA("asks", "goods", "customer")) ||
    pieces.some(isLimit) ||
    deedIn(pieces, "change", "earn", "receive") >= 0;
  return !isOther && tellsAmount(pieces) && (/费/.test(text) || expenseCategory(text) !== null);
}

/** The longest supplier's name that the text holds. */
function findSupplierName(text: string, suppliers: QueryData["suppliers"]): string {
  const folded = foldName(text);
  const isNamed = (name: string) => name.trim().length >= 2 && folded.includes(foldName(name));
  const named = suppliers.map(({ name }) => name).filter(isNamed);
  return named.sort((a, b) => b.length - a.length)[0] ?? "";
}

const EXPENSE = findWriteTool("expense", "create");

/** What the sentence says by the program's own rules. */
export function parseBookkeeping(typed: string, shop: ShopWords): ExpenseReading {
  const clause = readClause(typed, shop);
  const { amount, category, payee, account, date, settled } = tellFields(clause, EXPENSE).args;
  const supplier = clause.pieces.find(isA("supplier"));
  const payer = payerOf(clause.pieces);
  return {
    amount: amount === undefined ? null : Number(amount),
    category: category === undefined ? expenseCategory(supplier?.name ?? "") : String(category),
    payee: String(payee ?? ""),
    supplierName: supplier?.meant.length === 1 ? String(supplier.meant[0]) : "",
    accountName: String(account ?? ""),
    date: date === undefined ? todayDate() : String(date),
    settled: settled !== false,
    told: { ...(date !== undefined && { date: String(date) }), ...(settled === false && { settled }) },
    ...(isUnclear(payer) && { payer }),
    question: typed.trim(),
  };
}

const MOST = 10_000_000;
const PAYEE_LENGTH = 30;

/** The reading with what the service read better; each value of it only where it can be true. */
function mergeAnswer(reading: ExpenseReading, answer: AiAnswer, { suppliers }: Pick<QueryData, "suppliers">) {
  const amount = roundMoney(asNumber(answer.amount));
  const payee = asText(answer.payee).trim().slice(0, PAYEE_LENGTH);
  return {
    ...reading,
    ...(amount > 0 && amount <= MOST && { amount }),
    category: asOneOf(answer.category, EXPENSE_CATEGORIES) ?? reading.category,
    payee: payee || reading.payee,
    ...(isPlausibleDay(asText(answer.date)) && { date: asText(answer.date) }),
    ...(typeof answer.settled === "boolean" && { settled: answer.settled }),
    supplierName: findSupplierName(payee, suppliers) || reading.supplierName,
    ...reading.told,
  };
}

const REMARK_LENGTH = 120;

/** 付了一半: money that neither the amount nor the state of the card tells. The rest stands in the remark. */
const moneyLeft = (question: string, amount: Money) =>
  leftOver(readSentence(question).pieces, (piece) => {
    if (piece.kind === "number" && !/\d|[十百千万]/.test(piece.text)) return true;
    if (isA("money", "number")(piece))
      return piece.value === amount || (piece.kind === "money" && piece.role === "price") || isYear(piece);
    return piece.kind !== "rate";
  });

/** The card of a reading. What the reading lacks is named in `missing`. */
export function buildExpenseDraft(
  { amount, category, payee, supplierName, accountName, date, settled, payer, question }: ExpenseReading,
  { accounts, suppliers }: Pick<QueryData, "accounts" | "suppliers">,
  source: ExpenseDraft["source"] = "local",
): ExpenseDraft {
  const supplier = supplierName ? suppliers.find(({ name }) => name === supplierName) : undefined;
  const paidTo = payee || supplier?.name || "";
  const active = accounts.filter((account) => account.active !== false);
  const paidFrom = active.find(({ name }) => name === accountName);
  const account = paidFrom ?? active[0] ?? accounts[0];
  const notes = [
    payer && `**要是「${payer}」付给店里的钱，请到「账目单据」点「收款」登记。**`,
    accountName && !paidFrom && `**没找到账户「${accountName}」，付款账户请看一下。**`,
    leftOutText(moneyLeft(question, amount ?? 0), "金额和付款状态"),
    "金额、类别、收款方都可以在卡上改；点「确认记账」才写入。",
    supplier && `已关联供货商「${supplier.name}」。`,
  ];
  return {
    id: newId("expdraft"),
    date,
    category: category ?? "其他",
    amount: amount ?? 0,
    payee: paidTo,
    supplierId: supplier?.id ?? "",
    accountId: account?.id ?? "",
    payMethod: PAID_FROM_ACCOUNT,
    settled,
    invoiceNo: "",
    remark: question.slice(0, REMARK_LENGTH),
    missing: [...(amount === null ? ["金额"] : []), ...(paidTo ? [] : ["收款方"])],
    note: notes.filter(Boolean).join(""),
    source,
  };
}

/** "不是500，是560": the card with what a later sentence says of it, and that in words. */
export function reviseExpenseDraft(
  draft: ExpenseDraft,
  args: Args,
  { accounts, suppliers }: Pick<QueryData, "accounts" | "suppliers">,
): { draft: ExpenseDraft; told: string } {
  const { amount, category, payee, date, settled, account: from, remark } = args;
  const account = accounts.find(({ name, active }) => name === from && active !== false);
  const supplier = suppliers.find(({ name }) => name === payee);
  const changes: readonly (readonly [told: string, fields: Partial<ExpenseDraft>] | false)[] = [
    amount !== undefined && [`金额 ${formatFixed(Number(amount))} 元`, { amount: Number(amount) }],
    category !== undefined && [`类别 ${category}`, { category: String(category) }],
    payee !== undefined && [`收款方 ${payee}`, { payee: String(payee), supplierId: supplier?.id ?? "" }],
    date !== undefined && [`日期 ${date}`, { date: String(date) }],
    settled !== undefined && [settled ? "已付款" : "挂账未付", { settled: Boolean(settled) }],
    account !== undefined && [`从${account.name}付`, { accountId: account.id }],
    remark !== undefined && ["备注", { remark: String(remark) }],
  ];
  const made = changes.filter((change) => change !== false);
  const fields: Partial<ExpenseDraft> = Object.assign({}, ...made.map(([, each]) => each));
  const missing = draft.missing.filter((lack) => !(lack === "金额" ? fields.amount : fields.payee));
  const unsure = draft.unsure?.filter((field) => !(field === "party" ? "payee" in fields : field in fields));
  const unknown = from !== undefined && !account ? `没找到账户「${from}」，付款账户没有改。` : "";
  const told = made.length > 0 ? `记账草稿已改成：${made.map(([each]) => each).join("，")}。` : "";
  return { draft: { ...draft, ...fields, missing, ...(unsure && { unsure }) }, told: told + unknown };
}

const PAID_PURCHASE = "以前欠供货商的货款付掉了怎么登记？";

/** What was bought on credit is booked already: paid as an expense, it would be spent twice and still be owed. */
const paysPurchase = (text: string, { supplierName }: ExpenseReading, { purchases = [] }: Partial<QueryData>) =>
  /货款|欠款|尾款|欠.*[付还][掉清了]/.test(text) &&
  supplierName !== "" &&
  purchases.some((each) => each.supplierName === supplierName && each.unpaidAmount > MONEY_EPSILON);

export const mayBookExpense = ({ can }: Pick<Asker, "can">) => can("viewExpenses");

/** Makes an expense card of the sentence. Only the user's confirmation books it. */
export async function answerBookkeeping(
  text: string,
  { data, asker }: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  // Nobody fills in a card that is then refused.
  if (asker && !mayBookExpense(asker)) return replyWith(permissionRefusal(CAP_INFO.viewExpenses.label, "日常支出"));
  const known = { accounts: data?.accounts ?? [], suppliers: data?.suppliers ?? [] };
  const reading = parseBookkeeping(text, data ? shopWords(data) : {});
  if (data && paysPurchase(text, reading, data)) return localHelpAnswer(PAID_PURCHASE, "purchases");
  const answer = await askAiExpenseDraft({
    ...request,
    question: text,
    today: todayWithWeekday(),
    categories: EXPENSE_CATEGORIES,
  }).catch(() => null);
  const source = answer ? answerSource(answer) : "local";
  const draft = buildExpenseDraft(answer ? mergeAnswer(reading, answer, known) : reading, known, source);
  const payee = draft.payee && `（收款方：${draft.payee}）`;
  return draft.missing.includes("金额")
    ? replyWith("这笔支出还差个金额 —— 可以直接在下面卡上填，或再说一遍（如「记一笔买相纸 500 元」）。", {
        followups: ["记一笔买相纸500元", "今天收了多少钱"],
        source,
        expenseDraft: draft,
      })
    : replyWith(
        `记账草稿：${draft.category} ${formatFixed(draft.amount)} 元${payee}。核对无误后点「确认记账」，也可以先在卡上改。`,
        { followups: ["今天收了多少钱", "本月支出合计"], source, expenseDraft: draft },
      );
}
