/*
 * Checks the answers drawn from the shop's records against figures worked out apart from the query
 * code. A Chinese question is read into a sentence with the shop's own words and a fixed NOW, then
 * answered from DATA for an asker whose rights can turn a result into a refusal. Many expected
 * sums come from the core statistics and cash flow functions, so an answer that departs from them
 * fails here. Three outcomes are told apart: a result with rows and sums, a refusal, and null for
 * a question that gets no answer. The colour printing test brings its own goods and order instead.
 */
import { expect, test } from "vitest";
import { formatFixed } from "../../../core/basics/numbers";
import { accountBalances } from "../../../core/cashFlow";
import { resolveUserCaps } from "../../../core/permissions";
import { readSentence } from "../../../core/reading/readSentence";
import type { Money } from "../../../core/records/common";
import { order, orderItem } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import { user } from "../../../core/records/samples/user";
import { agingByCustomer, summarizeExpenses, summarizeOrders } from "../../../core/statistics";
import type { CapKey } from "../../../core/vocabulary";
import type { Asker } from "../askOptions";
import { shopWords } from "../shopWords";
import { answerFromRecords } from "./localAnswer";
import { DATA, NOW } from "./sampleLedger";

/**
 * Without caps the asker is an owner; with caps, a user who holds what resolveUserCaps makes of
 * that list. The lookup goes to the resolved set and not to the list itself. Masking is a separate
 * switch, so a user may hold the right to profits and still find them covered.
 */
function asker(caps?: CapKey[], masked = false): Asker {
  const signedIn = user(caps ? { caps } : { role: "owner" });
  const held = resolveUserCaps(signedIn);
  return { user: signedIn, can: (cap) => held.has(cap), canWrite: true, areProfitsMasked: masked };
}

/**
 * The words are taken from DATA once and shared, which holds as long as no test changes DATA. A
 * test with other goods has to read its own words from them.
 */
const shop = shopWords(DATA);
const ask = (question: string, who = asker()) => answerFromRecords(readSentence(question, shop, NOW), DATA, who);

/**
 * Throws for null as well as for a refusal, with the question and the reason in the message. A
 * test that expects rows therefore fails with the cause, and not with an undefined property
 * further on.
 */
function resultOf(question: string, who?: Asker) {
  const answer = ask(question, who);
  if (!answer || "refusal" in answer) throw new Error(`${question}: ${answer?.refusal ?? "not understood"}`);
  return answer.result;
}

const { orders, customers, accounts, ledger, expenses } = DATA;
/**
 * Both ends of the range count. March comes to 2525.50: the orders of 540.00, 1250.00, 700.00 and
 * 35.50 that the lists below show.
 */
const march = summarizeOrders(orders, "2025-03-01", "2025-03-31");
const february = summarizeOrders(orders, "2025-02-01", "2025-02-28");
const today = summarizeOrders(orders, "2025-03-12", "2025-03-12");
const spent = summarizeExpenses(expenses, "2025-03-01", "2025-03-31");
const spentBefore = summarizeExpenses(expenses, "2025-02-01", "2025-02-28");
/**
 * Debts are aged as of 2025-03-12, the day that 今天 stands for in these questions.
 */
const debts = agingByCustomer(orders, customers, "2025-03-12");
/**
 * A name without a row gives NaN and not 0, so that a customer missing from the debts is not taken
 * for one who owes nothing.
 */
const debtOf = (name: string) => debts.find((row) => row.name === name)?.total ?? Number.NaN;
/**
 * Dates are compared as text, which works because year, month and day stand in that order. There
 * is no upper end: the flows "of today" are those from 2025-03-12 onwards.
 */
const flows = (accountId: string, from: string) =>
  accountBalances(
    accounts,
    ledger.filter(({ date }) => date >= from),
  ).find(({ acc }) => acc.id === accountId);
const allDebts = debts.reduce((sum, { total }) => sum + total, 0);
const balance = accountBalances(accounts, ledger).reduce((sum, line) => sum + line.balance, 0);

// Each row names the sum that must carry the figure, because an answer can hold several: 本月营业额 is
// looked for under totalAmount, 本月实收 under netReceivedAmount. Money that goes out is negative in
// the ledger's amount, hence -3725, while the expense records count the same direction as
// positive. Literal figures can be traced to single records: 最近两单 is 700.00 + 35.50 = 735.50.
test.each<[question: string, figure: string, onThePage: Money]>([
  ["本月营业额", "totalAmount", march.revenue],
  ["最近两单一共多少", "totalAmount", 735.5],
  ["这个月做了多少钱", "totalAmount", march.revenue],
  // The 100 that went back to a customer are not spent.
  ["本月花了多少钱", "amount", -3725],
  ["今天做了多少", "totalAmount", today.revenue],
  ["今年3月营业额", "totalAmount", march.revenue],
  ["上个月营收多少", "totalAmount", february.revenue],
  ["本月单据合计", "netReceivedAmount", march.received],
  ["本月营业额过两万了没", "totalAmount", march.revenue],
  ["本月实收多少", "netReceivedAmount", march.received],
  ["今天开了几张单", "totalAmount", today.revenue],
  ["3月5日的单据合计", "totalAmount", 1250],
  ["3月3号和3月4号加起来做了多少", "totalAmount", 540],
  ["3月1号到10号的营业额", "totalAmount", 1790],
  ["上礼拜做了好多生意", "totalAmount", 1790],
  ["上礼拜一到礼拜三做了多少", "totalAmount", 1790],
  ["蓝天设计院本月营业额", "totalAmount", 540],
  ["蓝天本月营业额", "totalAmount", 540],
  ["从元旦到今天做了多少", "totalAmount", summarizeOrders(orders, "2025-01-01", "2025-03-12").revenue],
  ["兰天设计院这个月消费多少", "totalAmount", 540],
  ["蓝天花了多少钱", "totalAmount", 540],
  ["蓝天设计院给了多少钱", "netReceivedAmount", 560],
  ["客户本月给了我们多少", "netReceivedAmount", march.received],
  ["收废纸的来了，本月给了我们多少", "amount", 60],
  ["小王本月营业额", "totalAmount", 35.5],
  ["本月利润多少", "profitAmount", march.profit],
  ["这个月赚了多少钱", "profitAmount", march.profit],
  ["上个月利润多少", "profitAmount", february.profit],
  ["本月成本多少", "costAmount", march.cost],
  ["本月退款多少钱", "refundAmount", march.refunded],
  ["本月绩效多少", "performance", march.perf],
  ["本月多收了多少钱", "overpaidAmount", 20],
  ["2月核销了多少钱", "writeOffAmount", 50],
  ["本月开票多少钱", "invoiceAmount", 1035.5],
  ["客户欠款合计", "unpaidAmount", allDebts],
  ["外面还欠我多少钱", "unpaidAmount", allDebts],
  ["应收一共多少", "unpaidAmount", allDebts],
  ["外头还有多少账没收", "unpaidAmount", allDebts],
  ["没收回来的货款一共多少", "unpaidAmount", allDebts],
  ["华兴欠多少钱", "unpaidAmount", debtOf("华兴")],
  ["华兴科技欠多少", "unpaidAmount", debtOf("华兴科技有限公司")],
  ["奥体中心还欠多少钱", "unpaidAmount", debtOf("奥体中心")],
  ["奥体中心 尚欠几元", "unpaidAmount", debtOf("奥体中心")],
  ["奥体中心说昨天转过一笔，还欠多少", "unpaidAmount", debtOf("奥体中心")],
  ["奥体中心一共就欠20，对吗", "unpaidAmount", debtOf("奥体中心")],
  ["启明图书馆欠我们多少钱", "unpaidAmount", 200],
  ["今天去华兴科技收账，该收多少", "unpaidAmount", debtOf("华兴科技有限公司")],
  ["还欠恒丰纸业多少钱", "unpaidAmount", 185],
  ["应付多少钱", "unpaidAmount", 185],
  ["进货多付了多少", "overpaidAmount", 15],
  ["本月进货多少钱", "totalAmount", 385],
  ["本月实际收到的货款是多少", "amount", 1095.5],
  ["本月进货花了多少", "totalAmount", 385],
  ["本月花销多少", "amount", spent.total],
  ["本月开销一共多少钱", "amount", spent.total],
  ["上个月水电多少钱", "amount", 312.4],
  ["上个月工资多少钱", "amount", 6000],
  ["上月费用合计", "amount", spentBefore.total],
  ["本月运费多少", "amount", 25],
  ["今天收了多少钱", "amount", 535.5],
  ["今天微信收了多少钱", "amount", flows("wechat", "2025-03-12")?.inflow ?? 0],
  ["现金抽屉本月收入多少", "amount", flows("cash", "2025-03-01")?.inflow ?? 0],
  ["今天微信出去多少钱", "amount", -(flows("wechat", "2025-03-12")?.outflow ?? 0)],
  ["微信今天流出多少钱", "amount", -(flows("wechat", "2025-03-12")?.outflow ?? 0)],
  ["本月其他收入合计", "amount", 60],
  ["帐户余额多少", "balance", balance],
  ["全加一块儿，家底还有多少", "balance", balance],
  ["现在店里总共有多少钱，算上微信的", "balance", balance],
  ["微信余额多少", "balance", flows("wechat", "")?.balance ?? 0],
  ["今天现金应该剩多少", "balance", flows("cash", "")?.balance ?? 0],
  ["广告之家今年一共多少钱", "totalAmount", 5000],
  ["本月报价合计", "totalAmount", 880],
])("%s is the figure of the page", (question, figure, onThePage) => {
  const { sums } = resultOf(question);
  // Sums are compared as formatted text. A sum that is absent yields undefined and fails too, so
  // choosing the wrong field does not pass.
  expect(sums.find(({ key }) => key === figure)?.value).toBe(formatFixed(onThePage));
});

// The expected text fixes the rows, their order and their columns at once. Debts are added up per
// customer before a limit applies: 奥体中心 owes 3000.00 + 950.00 = 3950.00 and so passes 3900, though
// neither order does. For 超过30天 the age counts: its older order of 2025-02-11 is 29 days old on
// 2025-03-12, so that customer is left out.
test.each([
  ["谁欠得最多", "广告之家 5000.00|奥体中心 3950.00|华兴科技有限公司 1250.00|启明图书馆 200.00|华兴 80.00"],
  ["欠款超过5,000的客户有哪些", "广告之家 5000.00"],
  ["谁欠款>4000", "广告之家 5000.00"],
  // No order of theirs is that large.
  ["欠账3900以上的", "广告之家 5000.00|奥体中心 3950.00"],
  ["欠款超过30天的客户", "广告之家 5000.00|华兴 80.00"],
  ["欠款客户有哪些", "广告之家 5000.00|奥体中心 3950.00|华兴科技有限公司 1250.00|启明图书馆 200.00|华兴 80.00"],
  ["本月支出超过1000的流水", "2025-03-01 对公账户 支出 -3500.00 房东 房租"],
  ["本月喷绘做了多少", "户外喷绘 10 张 400.00"],
  ["本月名片做了多少", "铜版纸名片 10 张 200.00"],
  ["费用都花在哪里", "员工工资 6000.00|房租 3500.00|水电费 312.40|运费快递 25.00"],
  ["今天流水多少", "收入 535.50|支出 -100.00"],
  ["库存低于10的货品", "户外喷绘 8 张 40.00"],
  ["谁开单最多", "小李 9 11570.00|小王 1 35.50"],
  ["小王和小李谁做得多", "小李 11570.00|小王 35.50"],
  [
    "广告之家的账拖得最久的是哪天",
    "2025-01-05 GD-a 广告之家 221.73 221.73|2025-01-06 GD-b 广告之家 3880.41 3880.41|2025-01-07 GD-c 广告之家 897.86 897.86",
  ],
  ["今天散客都买了些啥", "旧账 1 张 700.00|A4 打印 71 张 35.50"],
  ["今天有没有退货的", "2025-03-12 GD-import 启明图书馆 700.00 200.00 100.00"],
  ["今天散客那单咋付的", "2025-03-12 GD-import 启明图书馆 700.00 200.00|2025-03-12 GD-counter 散客 35.50 0.00"],
  ["这周卖了些啥", "旧账 1 张 700.00|A4 打印 71 张 35.50"],
  ["小李工资多少", "2025-02-28 ZC2503010001 员工工资 6000.00 小李 否"],
  ["1月最大的那笔多少钱", "2025-01-06 GD-b 广告之家 3880.41 3880.41"],
  ["房租交了没", "2025-03-01 ZC2503010001 房租 3500.00 房东 是"],
  ["业绩最好的是谁", "小李 11570.00|小王 35.50"],
  ["哪家供货商进货最多", "恒丰纸业 385.00|华东纸业 75.00"],
  ["2月客户排行", "奥体中心 4000.00|华兴 80.00"],
  ["华兴电话多少", " 华兴 普通客户  010-55550123 100"],
  ["户外喷绘多少钱一平", "DY001 户外喷绘 写真喷绘 A4 张 40.00 8"],
  ["写真咋卖", "DY001 背胶写真 写真喷绘 A4 张 35.00 120"],
  ["VIP客户有哪些", " 华兴科技有限公司 VIP 客户   85"],
  // The last two, and not the last two that are open.
  ["最近两单付了没", "2025-03-12 GD-import 启明图书馆 700.00 200.00|2025-03-12 GD-counter 散客 35.50 0.00"],
  ["哪些货品停用了", "DY001 停产台历 广告制作 A4 张 99.00 50"],
  ["未付的进货单", "2025-03-04 JH2503010001 恒丰纸业 385.00 185.00"],
  ["欠款最多的两家", "广告之家 5000.00|奥体中心 3950.00"],
  ["3月名片卖了几盒", "铜版纸名片 10 张 200.00"],
  ["名片这个月卖给谁了", "蓝天设计院 10 张 200.00"],
  ["蓝天设计院买过啥", "户外喷绘 10 张 400.00|铜版纸名片 10 张 200.00"],
  ["小李上个月工资多少", "小李 6000.00"],
  ["蓝天设计院上次什么时候来的", "2025-03-03 GD-sky 蓝天设计院 540.00 0.00"],
  ["今天来了几个客户", "启明图书馆 1 700.00|散客 1 35.50"],
  ["谁买过名片", "蓝天设计院 10 张 200.00"],
  ["查一下名片的单据", "2025-03-03 GD-sky 蓝天设计院 540.00 0.00"],
  ["奥体中心和广告之家哪家欠得多", "广告之家 5000.00|奥体中心 3950.00"],
  [
    "哪个客户来得最多",
    "广告之家 3 5000.00|奥体中心 2 4000.00|蓝天设计院 1 540.00|华兴科技有限公司 1 1250.00|华兴 1 80.00",
  ],
  ["折扣低于九折的客户有哪些", " 华兴科技有限公司 VIP 客户   85"],
  ["小李和小王今天各开了几单", "小李 1 700.00|小王 1 35.50"],
  [
    "奥体中心欠的是哪几单，各欠多少",
    "2025-02-11 GD-old 奥体中心 3000.00 3000.00|2025-02-20 GD-new 奥体中心 1000.00 950.00",
  ],
  ["最大的一单是哪张", "2025-01-06 GD-b 广告之家 3880.41 3880.41"],
  ["奥体中心和广告之家，哪家欠得更多", "广告之家 5000.00|奥体中心 3950.00"],
  ["今年哪个月生意最好", "2025-01 5000.00|2025-02 4080.00|2025-03 2525.50"],
  ["卖得最好的前两样", "海报 6 张 9080.00|折页 1 张 1250.00"],
  ["开销最大的是哪块", "员工工资 6000.00|房租 3500.00|水电费 312.40|运费快递 25.00"],
  ["今天谁付钱了", "启明图书馆 500.00|散客 35.50"],
  ["最近卖得最好的两样", "海报 2 张 4000.00|折页 1 张 1250.00"],
  ["今天进账多少 出账多少", "收入 535.50|支出 -100.00"],
  [
    "明天要交什么活",
    "2025-03-03 GD-sky 蓝天设计院 540.00 0.00 2025-03-13 12:00 户外喷绘 10张（40.00/张）、铜版纸名片 10张（20.00/张）",
  ],
  ["各客户退款合计", "启明图书馆 100.00"],
  ["上个月来了几个新客户", " 蓝天设计院 普通客户   100"],
  ["设计院上次什么时候来的", "2025-03-03 GD-sky 蓝天设计院 540.00 0.00"],
  ["今天现金和微信各收了多少", "微信零钱 500.00|现金抽屉 35.50"],
  ["奥体中心和广告之家哪家做的金额大", "广告之家 5000.00|奥体中心 4000.00"],
  ["待跟进的报价单", "2025-03-01 BJ2503010001 校庆物料 晨光小学 880.00 草稿"],
])("%s lists %s", (question, lines) => {
  const { rows } = resultOf(question);
  // Cells are joined by a space and rows by a bar, without trimming. An empty cell thus shows as
  // an extra space, which is why some expected lines begin with one or hold several in a row;
  // tidying them up would break the match.
  expect(rows.map((row) => Object.values(row).join(" ")).join("|")).toBe(lines);
});

// Only the number of records is checked here, so the sample data must hold at least one match for
// each of these questions. A refusal or a null fails as well, since resultOf throws on both.
test.each([
  ...["本月未结的单据", "本月金额大于1000的单据", "最近30天的单据", "喷绘这个月利润多少", "本月单据明细"],
  ...["客户名单", "VIP客户有哪些", "各账户余额", "最近的流水", "今天收了多少钱", "本月收入合计"],
  ...["本月进货", "未付的进货单", "本月支出合计", "房租支出", "本月其他收入合计", "卖废纸收入"],
  ...["待跟进的报价单", "本月报价", "货品名单", "价格最高的货品"],
])("the suggestion %s finds something", (question) => {
  expect(resultOf(question).total).toBeGreaterThan(0);
});

test("counts all customers, with a number or without one", () => {
  expect(resultOf("客户名单").total).toBe(customers.length);
});

// Answering a part of these questions would mislead. 本月和上月的营业额 asks for two periods, 本月营业额和利润 for
// two figures, and 2025-02-30 is no day of the calendar. A new reading that makes one of them
// answerable has to cover the whole question before its row may go.
test.each([
  "本月和上月的营业额",
  "本月净利润多少",
  "本月毛利率多少",
  "晨光欠多少钱",
  "蓝天学校上个月营业额",
  "阳光小学欠多少钱",
  "除了华兴还有谁欠钱",
  "我本月开了几单",
  "蓝天的预存余额多少",
  "上个月底余额多少",
  "平均每单多少钱",
  "欠蓝天设计院多少钱",
  "2025-02-30的单据合计",
  "东方红小学的订单合计",
  "怎么查欠款",
  "帮我写首诗",
  "本月营业额和利润",
  "我们欠多少钱",
  "恒丰纸业欠我们多少钱",
  "晨光的订单合计",
  "把华兴的单据改成已结",
  "台历多少钱一本",
  "货品涨价了，怎么改价格？",
  "60×90的喷绘多少钱",
  "蓝天设计院的钱收到了",
  "除了华兴，本月谁做得最多",
  // No order holds any, and no price list: it may mean something else.
  "本月灯箱做了多少",
  "房租付了",
])("says nothing to %s", (question) => {
  // A result with no records is not null, and neither is a refusal: both would fail here.
  expect(ask(question)).toBeNull();
});

/** What somebody without further rights is told. */
function toldTo(who: Asker, question: string): string {
  // Turns each outcome into one text, so that a single table can expect rights and records side by
  // side. The asker comes first here, unlike in ask.
  const answer = ask(question, who);
  if (!answer) return "nothing";
  // Cuts the name of the right out of a refusal, from between 「 and 」权限. A refusal worded in
  // another way is returned whole, as the test of covered profits needs.
  if ("refusal" in answer) return /「(.+?)」权限/.exec(answer.refusal)?.[1] ?? answer.refusal;
  const { rows, sums } = answer.result;
  const cells = rows.map((row) => Object.values(row).join(" "));
  // Rows come first, then each sum with its label. A result that has neither gives an empty text,
  // which differs from the "nothing" of a question that got no answer.
  return [...cells, ...sums.map(({ label, value }) => `${label} ${value}`)].join("|");
}

/**
 * Holds one right only, so that a refusal in the table below can be put down to a right this user
 * lacks.
 */
const clerk = asker(["viewCustomers"]);
/**
 * The two March orders that this clerk may see: one with its full 1250.00 still open, and one with
 * nothing open. The other two of that month, 540.00 and 700.00, must not turn up in the list.
 */
const PENDING = "2025-03-05 GD-tech 华兴科技有限公司 1250.00 1250.00";
const COUNTER = "2025-03-12 GD-counter 散客 35.50 0.00";

// A right can be missing in two ways. Where the question turns on it, as with 库存低于10的货品, the
// answer is a refusal that names it. Where it touches just a column, the column is dropped: the
// VIP customer comes without the discount of 85 that the owner is shown, and the goods come
// without their stock.
test.each([
  ["本月营业额", "营业额与收入"],
  ["本月做了多少", "营业额与收入"],
  ["本月单据合计", "营业额与收入"],
  ["按客户汇总", "营业额与收入"],
  ["本月喷绘做了多少", "营业额与收入"],
  ["3月名片卖了几盒", "营业额与收入"],
  ["谁买过名片", "营业额与收入"],
  ["本月退款多少钱", "营业额与收入"],
  ["哪个客户做得最多", "营业额与收入"],
  ["谁欠得最多", "应收账款与对账单"],
  ["华兴欠多少钱", "应收账款与对账单"],
  ["余额多少", "资金账户"],
  ["今天收了多少钱", "资金账户"],
  ["本月其他收入合计", "资金账户"],
  ["本月花销多少", "日常支出"],
  ["上个月工资多少钱", "日常支出"],
  ["未付的进货单", "进货录入"],
  ["还欠恒丰纸业多少钱", "进货录入"],
  ["本月利润多少", "成本与进货价"],
  ["小王这个月提成多少", "员工绩效与提成"],
  ["成本低于10的货品", "成本与进货价"],
  ["库存低于10的货品", "货品档案与管理"],
  ["VIP客户有哪些", " 华兴科技有限公司 VIP 客户  "],
  // As 账目单据 shows them: what the owner has yet to approve.
  ["本月的单据", `${PENDING}|${COUNTER}`],
  ["未结的单据", `${PENDING}`],
  ["蓝天设计院的单据", ""],
  // The last one is an order, and no total.
  ["最大的一单多少钱", `${PENDING}|应收合计（下单金额） 1250.00`],
  [
    "价格最高的货品",
    "DY001 户外喷绘 写真喷绘 A4 张 40.00|DY001 背胶写真 写真喷绘 A4 张 35.00|DY001 门头招牌 广告制作 A4 张 5.00",
  ],
])("a clerk who asks %s is told: %s", (question, told) => {
  expect(toldTo(clerk, question)).toBe(told);
});

test("whoever may know the turnover reads no approved order by asking for the last one", () => {
  // With viewRevenue the 540.00 may be told as a turnover. The same 540.00 is also the amount of
  // one approved order, and asking for the last order must not reveal that.
  const who = asker(["viewCustomers", "viewRevenue"]);
  expect(toldTo(who, "蓝天设计院本月营业额")).toContain("540.00");
  expect(toldTo(who, "蓝天设计院最近一单多少钱")).not.toContain("540.00");
  // Nor is an order called paid that is only not to be seen.
  expect(toldTo(asker(["viewReceivables"]), "最大的一单付了没")).toContain(PENDING);
});

// The account ledger holds what orders brought in, so its income would give the turnover away and
// is refused by that name. Other income holds no orders, and its 60.00 is told.
test.each([
  ["上个月的收入", "营业额与收入"],
  ["本月微信收了多少", "营业额与收入"],
  ["本月每天的收入", "营业额与收入"],
  ["本月其他收入合计", "60.00"],
])("whoever looks after the accounts, but may not know the turnover, asks %s and is told: %s", (question, told) => {
  expect(toldTo(asker(["viewAccounts"]), question)).toContain(told);
});

test("profits stay covered as on the pages", () => {
  // All three rights are held, so that the mask alone makes the difference between the next two
  // expectations.
  const staff: CapKey[] = ["viewRevenue", "viewCost", "viewProfit"];
  expect(toldTo(asker(staff), "本月利润多少")).toContain("毛利合计（全店） 1238.40");
  expect(toldTo(asker(staff, true), "本月利润多少")).toContain("只有店主能查看");
  // The owner uncovers them with a click, or with this question.
  expect(toldTo(asker(undefined, true), "本月利润多少")).toContain("毛利合计（全店） 1238.40");
});

// The first column only fills the title; the question is the second one.
test.each([
  ["the way", "怎样给客户打印一份上个月的对账单"],
  ["somebody whom nobody knows", "张总今年做了多少"],
  ["what is still to come", "房租下次什么时候交"],
])("no figure answers a question for %s", (_, question) => expect(ask(question)).toBeNull());

test("上个月的单子有哪些 lists orders, and not what was on them", () =>
  expect(resultOf("上个月的单子有哪些").entity).toBe("order"));

// 彩印 has to match both by name and by category: 1950 for A4双面彩印, which is filed under 黑白打印, plus
// 50 for the listed one make 2000. The line of 9 has 彩色 in its name but means the paper, and would
// make it 2009. With 双面 in the question only the 1950 remain.
test.each([
  ["上个月彩印卖了多少", 2000],
  ["上个月彩印卖了多少张", 2000],
  ["上个月A4彩印卖了多少钱", 2000],
  ["上个月A4双面彩印卖了多少张", 1950],
])("%s finds what the shop calls so, in whatever category it put that", (question, amount) => {
  const products = [
    product({ name: "A4双面彩印", category: "黑白打印" }),
    product({ id: "listed", name: "彩色打印，A4，单面", category: "彩色打印" }),
  ];
  const items = [
    orderItem({ name: "A4双面彩印", category: "黑白打印", qty: 1625, unit: "张", amount: 1950 }),
    orderItem({ name: "彩色打印，A4，单面", category: "彩色打印", qty: 50, unit: "张", amount: 50 }),
    orderItem({ name: "黑白打印，A4，彩色激光纸", category: "黑白打印", qty: 9, unit: "张", amount: 9 }),
  ];
  // The one order replaces those of DATA, so nothing else from February can enter the sum. The
  // words are read from these data too, as the goods are not those of DATA.
  const data = { ...DATA, products, orders: [order({ businessDate: "2025-02-03 10:00", items })] };
  const answer = answerFromRecords(readSentence(question, shopWords(data), NOW), data, asker());
  // Null or a refusal leaves null or false here, and neither equals a number.
  expect(answer && "result" in answer && total(answer.result.sums)).toBe(amount);
});
/**
 * Declared below its use, which works because the tests run after the whole module has been
 * evaluated. A missing sum becomes NaN and matches no expected amount.
 */
const total = (sums: readonly { key: string; value: string }[]) =>
  Number(sums.find(({ key }) => key === "amount")?.value);
