import { PAID_FROM_ACCOUNT } from "../../../core/bookings";
import { isPlausibleDay, todayWithWeekday } from "../../../core/dates";
import { newId } from "../../../core/ids";
import { formatFixed, roundMoney } from "../../../core/numbers";
import { CAP_INFO } from "../../../core/permissions";
import type { DateText, Money } from "../../../core/records/common";
import { foldName } from "../../../core/texts";
import { asNumber, asOneOf, asText } from "../../../core/values";
import { EXPENSE_CATEGORIES, MONEY_EPSILON } from "../../../core/vocabulary";
import { type AiAnswer, askAiExpenseDraft } from "../../client/aiOperations";
import { isOrderIntent } from "../../drafts/orderText";
import { type AiRequest, answerSource, replyWith } from "../aiAnswers";
import type { Asker, AskOptions, QueryData } from "../askOptions";
import type { AssistantReply, ExpenseDraft } from "../assistantReply";
import { localHelpAnswer } from "../help/localHelp";
import { permissionRefusal } from "../permissionRefusal";
import { spendingDay } from "./spendingDay";
import { findPaidAccount, findPayee, namesAmount, parseExpenseAmount } from "./spendingText";

// "记一笔买相纸 500 元": a spending told in passing.

/** Which words name which kind of expense. The first row that a text answers to counts. */
export const EXPENSE_CATEGORY_RULES: readonly { category: (typeof EXPENSE_CATEGORIES)[number]; words: RegExp }[] = [
  { category: "房租", words: /房租|租金|门面|门市|租的/ },
  // 墨水费 is none.
  { category: "水电费", words: /水电|(?<!墨)水费|电费|自来水|电卡|供电|水务/ },
  { category: "宽带话费", words: /宽带|话费|网费|流量|手机费/ },
  { category: "设备维修", words: /维修|修理|配件|保养|硒鼓|墨头/ },
  { category: "员工工资", words: /工资|薪水|奖金|发薪|提成/ },
  { category: "税费", words: /税|社保|公积金/ },
  { category: "运费快递", words: /快递|运费|邮费|物流|顺丰|德邦/ },
  { category: "业务招待", words: /招待|请客|吃饭|餐费|烟|酒(?!精)|茶叶/ },
  { category: "办公耗材", words: /纸|墨|碳粉|耗材|胶水|喷绘布|KT板/i },
];

/** What a sentence or a bill says of an expense. */
export interface ExpenseReading {
  amount: Money | null;
  category: string | null;
  payee: string;
  /** A supplier of the shop that was named. */
  supplierName: string;
  date: DateText;
  settled: boolean;
  /** Becomes the remark. */
  question: string;
}

const RECORDING = /记一笔|记一下|记个账|记账|登记一笔|登记一下|记上/;
/** Words of sentences that ask or tell something else. */
const NO_SPENDING = [
  // about the books
  /多少|几[笔单个张本项]|哪些|哪个|[合总]计(?!\d)|列出|列一下|名单|余额|统计|查一下|查查|排行|排名/,
  // for what lies above or below a limit
  /(?:[大小高低多少]于|超过)[\d一二两三四五六七八九十]|[\d百千万](?:元|块钱?)?以[上下内]/,
  // for a price, or for advice
  /报价|价格表|报个价|怎么办|怎么处理|如何处理|咋办|怎么弄|如何解决|要不要|应不应该|可不可以|能不能/,
  // of money that is still owed, or came in
  /少付|多付|未付|没付|欠付|拖欠|欠着/,
  /收到|收入|进账|卖了|卖掉|卖废纸|卖纸|返现|红包|收款|(?<![给帮替])(?:客[户人]|顾客)[已又先]?[付买交给转]/,
  // for help
  /^(?:怎么|如何|怎样|咋|在哪|哪里|教我|步骤|流程)/,
];
const SPENDING =
  /买(?!家)|采购|花(?!边|纹|色)|付(?!印)|(?<!成)交(?!期|货|付|易|稿|图)|充(?!足|分)|支出|转给(?!我)|发(?:了?工资|了?奖金)/;
/** Words that count even where the goods read like an order: 买了60×90的KT板花了80块. */
const SURE_SPENDING = /买了|采购|花了/;

const BESIDE_PAYER =
  /大?前天|[今昨]天|上*个?(?:周|星期)[一二三四五六日天]|\d+[月日号]|[上下]午|[早晚]上|刚才?|已经?|微信|支付宝|现金/g;

/** Whether a customer of the shop is the one who pays: 晨光付了500元. */
function isPaidByCustomer(text: string, customers: QueryData["customers"]): boolean {
  const [payer = ""] = text.replace(RECORDING, "").split(SPENDING);
  const name = payer.replace(BESIDE_PAYER, "");
  if (name.length < 2 || /^[给替帮向在从找去跟]/.test(name)) return false;
  return customers.some((customer) => {
    const known = foldName(customer.name);
    return known.length >= 2 && (known.startsWith(name) || name.endsWith(known));
  });
}

/** Whether the sentence tells of money that the shop spent. An order that names a price is none. */
export function isBookkeepingIntent(text: string, data?: Pick<QueryData, "customers">): boolean {
  const folded = foldName(text);
  if (!folded || NO_SPENDING.some((words) => words.test(folded))) return false;
  if (isPaidByCustomer(folded, data?.customers ?? [])) return false;
  if (RECORDING.test(folded)) return true;
  const words = isOrderIntent(text) ? SURE_SPENDING : SPENDING;
  return words.test(folded) && namesAmount(text);
}

const LONGEST_NOTE = 15;
const LIMIT = /超过|[大小高低多少]于|以[上下内]|吗|呢|改|是不是|对不对/;

/** Whether the text is no more than what was paid for and how much: 房租3500. */
export const isExpenseNote = (text: string) =>
  text.trim().length <= LONGEST_NOTE &&
  !LIMIT.test(text) &&
  !NO_SPENDING.some((words) => words.test(foldName(text))) &&
  /房租|租金|水费|电费|水电|话费|网费|宽带|工资|快递|运费|税/.test(text) &&
  namesAmount(text);

/** The longest supplier's name that the text holds. */
function findSupplierName(text: string, suppliers: QueryData["suppliers"]): string {
  const folded = foldName(text);
  const isNamed = (name: string) => name.trim().length >= 2 && folded.includes(foldName(name));
  const named = suppliers.map(({ name }) => name).filter(isNamed);
  return named.sort((a, b) => b.length - a.length)[0] ?? "";
}

const ON_CREDIT = /挂账|欠着|先欠|未付|赊/;

/** What the sentence says by the program's own rules. */
export function parseBookkeeping(text: string, { suppliers }: Pick<QueryData, "suppliers">): ExpenseReading {
  const supplierName = findSupplierName(text, suppliers);
  return {
    amount: parseExpenseAmount(text),
    category: EXPENSE_CATEGORY_RULES.find(({ words }) => words.test(text))?.category ?? null,
    payee: supplierName || findPayee(text),
    supplierName,
    date: spendingDay(text),
    settled: !ON_CREDIT.test(foldName(text)),
    question: text.trim(),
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
  };
}

const REMARK_LENGTH = 120;

/** The card of a reading. What the reading lacks is named in `missing`. */
export function buildExpenseDraft(
  { amount, category, payee, supplierName, date, settled, question }: ExpenseReading,
  { accounts, suppliers }: Pick<QueryData, "accounts" | "suppliers">,
  source: ExpenseDraft["source"] = "local",
): ExpenseDraft {
  const supplier = supplierName ? suppliers.find(({ name }) => name === supplierName) : undefined;
  const paidTo = payee || supplier?.name || "";
  const active = accounts.filter((account) => account.active !== false);
  const paidFrom = findPaidAccount(question);
  const account = active.find(({ name }) => name === paidFrom) ?? active[0] ?? accounts[0];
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
    note: `金额、类别、收款方都可以在卡上改；点「确认记账」才写入。${supplier ? `已关联供货商「${supplier.name}」。` : ""}`,
    source,
  };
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
  const reading = parseBookkeeping(text, known);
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
