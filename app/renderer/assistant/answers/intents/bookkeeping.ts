import { type AiAnswer, askAiExpenseDraft } from "../../../cloud/ai/aiOperations";
import { isPlausibleDay, todayDate, todayWithWeekday } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { NUMERAL, readNumeral } from "../../../core/basics/numerals";
import { foldName } from "../../../core/basics/texts";
import { asNumber, asOneOf, asText } from "../../../core/basics/values";
import { PAID_FROM_ACCOUNT } from "../../../core/bookings";
import { findAccount, findActiveAccount } from "../../../core/cashFlow";
import { surelyWants } from "../../../core/reading/learnt/wants";
import { leftOutText, leftOver } from "../../../core/reading/leftOver";
import { payMethodFromText } from "../../../core/reading/payMethodText";
import { isA, isDeed, type Piece, type PieceOf, textOf } from "../../../core/reading/pieces";
import { readSentence, type Sentence, type ShopWords } from "../../../core/reading/readSentence";
import type { DateText, Money } from "../../../core/records/common";
import type { Expense } from "../../../core/records/money";
import { EXPENSE_CATEGORIES } from "../../../core/vocabulary";
import { type AiRequest, answerSource, askWhich, replyWith } from "../aiAnswers";
import type { Asker, AskOptions, QueryData } from "../askOptions";
import type { AssistantReply, ExpenseDraft } from "../assistantReply";
import { namesNow } from "../namesNow";
import { refusalOf } from "../permissionRefusal";
import { type Args, accountsIn, asNew, isTreat, openDay, readClause, tellFields } from "../records/readRecord";
import { findWriteTool } from "../records/writeTools";
import { shopWords } from "../shopWords";
import { findMoneyWay } from "./moneyWay";
import { purchasesPaid, tellPurchasePayment } from "./paidPurchase";
import { findPartner } from "./partner";
import { expenseCategory, findAmount, isPaidInPart, isYear, priceOfAll, pricesIn, SHARED } from "./spendingText";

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
  /** Whether only the matter tells that it was paid, and no word: 门锁 120. */
  isGuess?: boolean;
  /** What it was read from, unless that was a bill. */
  pieces?: readonly Piece[];
  /** What is to be noted; else the whole sentence becomes the remark. */
  remark?: string;
  question: string;
}

/** Whether the sentence tells of money that the shop spent. An order that names a price is none. */
export const isBookkeepingIntent = ({ pieces }: Sentence): boolean => findMoneyWay(pieces) === "spent";

/** The longest supplier's name that the text holds. */
function findSupplierName(text: string, suppliers: QueryData["suppliers"]): string {
  const folded = foldName(text);
  const isNamed = (name: string) => name.trim().length >= 2 && folded.includes(foldName(name));
  const named = suppliers.map(({ name }) => name).filter(isNamed);
  return named.sort((a, b) => b.length - a.length)[0] ?? "";
}

const EXPENSE = findWriteTool("expense", "create");

/** As who was paid before is called: 供电公司, and 老周维修 where only 老周 is said and nobody else is called like that. */
export function wholeName(payee: string, typed: string, { payeeNames = [] }: ShopWords): string {
  const named = payeeNames.find((name) => name.includes(payee) && typed.includes(name));
  const [known, other] = payeeNames.filter((name) => payee.length > 1 && name.startsWith(payee));
  return named ?? (known && !other ? known : payee);
}

/** What the sentence says by the program's own rules. */
export function parseBookkeeping(typed: string, shop: ShopWords): ExpenseReading {
  const clause = asNew(readClause(typed, shop));
  const { amount, category, payee, account, date, settled, remark = "" } = tellFields(clause, EXPENSE).args;
  const isSettled = settled !== false || isPaidInPart(clause.pieces);
  // 修空调800，先付了一半
  const part = clause.pieces.find(
    (piece, place) => isA("rate")(piece) && clause.pieces.slice(place - 1, place).some(isDeed("pay")),
  );
  const share = part && isA("rate")(part) ? part.value : 100;
  const supplier = isTreat(clause.pieces) ? undefined : clause.pieces.find(isA("supplier"));
  return {
    amount: amount === undefined ? null : roundMoney((Number(amount) * share) / 100),
    category: category === undefined ? expenseCategory(supplier?.name ?? "") : String(category),
    payee: wholeName(String(payee ?? ""), typed, shop),
    supplierName: supplier?.meant.length === 1 ? String(supplier.meant[0]) : "",
    accountName: String(account ?? ""),
    date: date === undefined ? todayDate() : String(date),
    settled: isSettled,
    told: { ...(date !== undefined && { date: String(date) }), ...(!isSettled && { settled: false }) },
    // 买打印纸220 says it itself.
    isGuess: !clause.pieces.some(isDeed("buy")) && surelyWants(readSentence(typed, shop).pieces, SURE) !== "spent",
    pieces: clause.pieces.filter((piece) => piece !== part),
    remark: String(remark),
    question: typed.trim(),
  };
}

/** 门口的灯 120 may have been paid or earned. */
const SURE = 0.9;
const MOST = 10_000_000;
const PAYEE_LENGTH = 30;

/** The reading with what the service read better; each value of it only where it can be true. An amount that was told stays. */
function mergeAnswer(reading: ExpenseReading, answer: AiAnswer, { suppliers }: Pick<QueryData, "suppliers">) {
  const amount = roundMoney(asNumber(answer.amount));
  const payee = asText(answer.payee).trim().slice(0, PAYEE_LENGTH);
  return {
    ...reading,
    ...(reading.amount === null && amount > 0 && amount <= MOST && { amount }),
    category: asOneOf(answer.category, EXPENSE_CATEGORIES) ?? reading.category,
    payee: payee || reading.payee,
    ...(isPlausibleDay(asText(answer.date)) && { date: asText(answer.date) }),
    ...(typeof answer.settled === "boolean" && { settled: answer.settled }),
    supplierName: findSupplierName(payee, suppliers) || reading.supplierName,
    ...reading.told,
  };
}

const REMARK_LENGTH = 120;
const TRANSFER = /转(?:给|了|账|过去)|[打汇][到给]|汇了/;

/** Whether the sums are what the amount was made up of: 拖把12，垃圾袋9，一共21. */
const addUp = (pieces: readonly Piece[], amount: Money) => {
  const others = pieces.filter(isA("money", "number")).filter(({ value }) => value !== amount);
  return others.length > 1 && roundMoney(others.reduce((sum, { value }) => sum + value, 0)) === amount;
};

/** 付了一半 and 上个月: what neither the amount, the day, the account nor the state of the card tells. The rest stands in the remark. */
export function moneyLeft(pieces: readonly Piece[], amount: Money): string[] {
  const prices = priceOfAll(pieces) === amount ? pricesIn(pieces) : [];
  const isUsed = (piece: PieceOf<"money" | "number">) =>
    piece.value === amount ||
    isYear(piece) ||
    prices.some((price) => price.piece === piece || roundMoney(price.value * piece.value) === amount) ||
    addUp(pieces, amount) ||
    // 5杯奶茶一共87
    /^[杯碗桌顿瓶壶锅串]/.test(pieces[pieces.indexOf(piece) + 1]?.text ?? "");
  const isNoFigure = (piece: Piece) => piece.kind === "number" && !/\d|[十百千万]/.test(piece.text);
  return [
    ...leftOver(pieces, (piece) =>
      isA("money", "number")(piece) ? isNoFigure(piece) || isUsed(piece) : piece.kind !== "rate",
    ),
    ...openDay(pieces),
    // 微信和现金一起付的 names two, of which a record holds one.
    ...accountsIn(pieces).slice(1),
    ...(SHARED.exec(textOf(pieces)) ?? []),
  ];
}

/** The card of a reading. What the reading lacks is named in `missing`. */
export function buildExpenseDraft(
  {
    amount,
    category,
    payee,
    supplierName,
    accountName,
    date,
    settled,
    isGuess,
    pieces = [],
    remark,
    question,
  }: ExpenseReading,
  { accounts, suppliers }: Pick<QueryData, "accounts" | "suppliers">,
  source: ExpenseDraft["source"] = "local",
): ExpenseDraft {
  const supplier = supplierName ? suppliers.find(({ name }) => name === supplierName) : undefined;
  const paidTo = payee || supplier?.name || "";
  const active = accounts.filter((account) => account.active !== false);
  const paidFrom = findAccount(accountName, active);
  // 转给房东了 was not paid from the drawer.
  const isSent = settled && TRANSFER.test(question) && active[0]?.kind === "cash";
  const transferred = isSent && !paidFrom ? active.find(({ kind }) => kind === "bank") : undefined;
  const account = paidFrom ?? transferred ?? active[0] ?? accounts[0];
  const notes = [
    isGuess && "**没说是付出去还是收进来，先按支出记。**",
    /(?:客[人户]|[他她]们?|对方|人家)自己[付出掏给]/.test(question) && "**听着是对方自己付的：店里没付就不用记。**",
    transferred && `**转账先按「${transferred.name}」付的算，不是的话说一声「微信付的」。**`,
    accountName && !paidFrom && `**没找到账户「${accountName}」，付款账户请看一下。**`,
    pieces.some(isA("limit")) && "**金额说的是大概数，请核对。**",
    leftOutText(moneyLeft(pieces, amount ?? 0), "日期、金额和付款状态"),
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
    remark: (remark || question).slice(0, REMARK_LENGTH),
    missing: [...(amount === null ? ["金额"] : []), ...(paidTo ? [] : ["收款方"])],
    note: notes.filter(Boolean).join(""),
    source,
  };
}

/** The remark is what was said: 桶装水38 becomes 桶装水48 with its amount. */
function remarkWith(amount: Money, draft: ExpenseDraft): string {
  const said = [...draft.remark.matchAll(new RegExp(NUMERAL, "g"))].filter(
    ([, figure = ""]) => readNumeral(figure) === draft.amount,
  );
  const { 0: old = "", index = 0 } = said.at(-1) ?? {};
  return old ? draft.remark.slice(0, index) + amount + draft.remark.slice(index + old.length) : draft.remark;
}

/** "不是500，是560": the card with what a later sentence says of it, and that in words. */
export function reviseExpenseDraft(
  draft: ExpenseDraft,
  args: Args,
  { accounts, suppliers }: Pick<QueryData, "accounts" | "suppliers">,
): { draft: ExpenseDraft; told: string } {
  const { amount, category, payee, date, settled, account: from, remark } = args;
  const account = findActiveAccount(String(from ?? ""), accounts);
  const supplier = suppliers.find(({ name }) => name === payee);
  const changes: readonly (readonly [told: string, fields: Partial<ExpenseDraft>] | false)[] = [
    amount !== undefined && [
      `金额 ${formatFixed(Number(amount))} 元`,
      { amount: Number(amount), remark: remarkWith(Number(amount), draft) },
    ],
    category !== undefined && [`类别 ${category}`, { category: String(category) }],
    payee !== undefined && [`收款方 ${payee}`, { payee: String(payee), supplierId: supplier?.id ?? "" }],
    date !== undefined && [`日期 ${date}`, { date: String(date) }],
    settled !== undefined && [settled ? "已付款" : "挂账未付", { settled: Boolean(settled) }],
    account !== undefined && [`从${account.name}付`, { accountId: account.id }],
    remark !== undefined && [`备注「${remark}」`, { remark: String(remark) }],
  ];
  const made = changes.filter((change) => change !== false);
  const fields: Partial<ExpenseDraft> = Object.assign({}, ...made.map(([, each]) => each));
  const missing = draft.missing.filter((lack) => !(lack === "金额" ? fields.amount : fields.payee));
  const unsure = draft.unsure?.filter((field) => !(field === "party" ? "payee" in fields : field in fields));
  const unknown = from !== undefined && !account ? `没找到账户「${from}」，付款账户没有改。` : "";
  const told = made.length > 0 ? `记账草稿已改成：${made.map(([each]) => each).join("，")}。` : "";
  return { draft: { ...draft, ...fields, missing, ...(unsure && { unsure }) }, told: told + unknown };
}

/** 少交了两百房租 tells by how much a payment was wrong, and of no payment. */
const DIFFERS = /(?<![最不至])(多(?=[付交缴转算收扣])|少)([付交缴给发转算收扣])[了过]?(?!钱|少)/;

/** What this money may be that is booked already: what is still owed to whoever is paid, and the same sum of the same day. */
function alsoBooked(draft: ExpenseDraft, { expenses }: QueryData): string {
  const { payee, settled, date, category, amount } = draft;
  // 电费单来了，497.4，明天去交: the same bill, whoever it is from
  const isOpen = (each: Expense) =>
    payee ? each.payee === payee : each.category === category && each.amount === amount && category !== "其他";
  const open = expenses.filter((each) => each.settled === false && isOpen(each));
  const told = open.map((each) => `${each.date} 的 ${formatFixed(each.amount)} 元`).join("、");
  const same = settled ? `付的是那笔，就别再记，说「把${payee || category}的那笔付了」。` : "是同一笔就别再记。";
  if (told) return `「${payee || category}」还有没付的：${told}。${same}`;
  const isSame = (each: Expense) => each.date === date && each.category === category && each.amount === amount;
  return expenses.some(isSame) ? `${date} 已经记过一笔${category} ${formatFixed(amount)} 元，是同一笔就别再记。` : "";
}

export const mayBookExpense = ({ can }: Pick<Asker, "can">) => can("viewExpenses");

/** Makes an expense card of the sentence. Only the user's confirmation books it. */
export async function answerBookkeeping(
  text: string,
  { data, asker }: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  // Nobody fills in a card that is then refused.
  if (!mayBookExpense(asker)) return replyWith(refusalOf("viewExpenses", "日常支出"));
  const shop = shopWords(data);
  const { pieces } = readSentence(text, shop);
  const [, way, verb] = DIFFERS.exec(textOf(pieces)) ?? [];
  if (way)
    return replyWith(
      `${way}${verb}的钱没有记成支出：${way === "多" ? "退回来了，说「退回来」和金额" : "现在补上了，说「补付」和金额"}；那笔支出的金额记错了，说「改成」多少。`,
    );
  const reading = parseBookkeeping(text, shop);
  const supplier = reading.pieces?.find(isA("supplier"));
  if (supplier && supplier.meant.length > 1) return askWhich(text, supplier);
  const purchases = purchasesPaid(text, reading, namesNow(data).purchases);
  if (purchases.length > 0) {
    if (!asker.can("viewPurchases")) return replyWith(refusalOf("viewPurchases", "进货单"));
    return tellPurchasePayment(purchases, reading);
  }
  const answer = await askAiExpenseDraft({
    ...request,
    question: text,
    today: todayWithWeekday(),
    categories: EXPENSE_CATEGORIES,
  }).catch(() => null);
  const source = answer ? answerSource(answer) : "local";
  const draft = buildExpenseDraft(answer ? mergeAnswer(reading, answer, data) : reading, data, source);
  const paidFrom = findAccount(reading.accountName, data.accounts)?.name;
  const about = [
    draft.payee && `收款方：${draft.payee}`,
    draft.settled ? paidFrom && `从${paidFrom}付` : "挂账未付",
    reading.remark && `备注：${reading.remark}`,
  ]
    .filter(Boolean)
    .join("，");
  return draft.missing.includes("金额")
    ? replyWith("这笔支出还差个金额 —— 可以直接在下面卡上填，或再说一遍（如「记一笔买相纸 500 元」）。", {
        followups: ["记一笔买相纸500元", "今天收了多少钱"],
        source,
        expenseDraft: draft,
      })
    : replyWith(
        `记账草稿：${draft.category} ${formatFixed(draft.amount)} 元${about && `（${about}）`}。${alsoBooked(draft, data)}核对无误后点「确认记账」，也可以先在卡上改。`,
        { followups: ["今天收了多少钱", "本月支出合计"], source, expenseDraft: draft },
      );
}

/**
 * 老张 300, 李记包子铺付了75 and 柜子处理给隔壁了，拿了120 tell of money that went out as well as of such that came in. Of a customer's
 * it is asked where the sentence speaks of one.
 */
export function askDirection(pieces: readonly Piece[]): AssistantReply | null {
  const name = pieces.find(isA("customer", "supplier"))?.text ?? findPartner(pieces);
  const amount = findAmount(pieces);
  if (!amount) return null;
  const day = textOf(pieces.filter(isA("day", "period")));
  const how = payMethodFromText(textOf(pieces));
  return name
    ? replyWith(`${amount} 元是付给「${name}」的，还是「${name}」付给店里的？`, {
        followups: ["付给", "收到"].map((way) => `${day}${way}${name}${amount}元${how && `，${how}`}`),
      })
    : replyWith(`这 ${amount} 元是付出去的，还是收进来的？`, {
        followups: ["支出", "收入"].map((way) => `记一笔${way}：${textOf(pieces)}`),
      });
}
