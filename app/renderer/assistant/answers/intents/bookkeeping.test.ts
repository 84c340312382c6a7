/*
 * Pins down how a sentence about money becomes an expense draft: whether it tells of a spending at
 * all, which amount, category, payee, date and account it gives, and what the card says of sums
 * left over. readSentence cuts a text into pieces with the help of the shop's names, and the
 * functions under test judge those pieces or the whole text. Fetch is a stub that reads the shared
 * variable `answer`, so a test that wants a service sets it before it asks. beforeEach clears it
 * and fixes the clock from which relative dates are counted.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { customer } from "../../../core/records/samples/customer";
import { account, expense } from "../../../core/records/samples/money";
import { purchase, supplier } from "../../../core/records/samples/purchasing";
import type { Asker, QueryData } from "../askOptions";
import { shopWords } from "../shopWords";
import { answerBookkeeping, askDirection, isBookkeepingIntent, reviseExpenseDraft } from "./bookkeeping";
import { findMoneyWay } from "./moneyWay";

/**
 * What the stubbed service sends back; while it is undefined, there is no connection.
 */
let answer: unknown;

beforeEach(() => {
  answer = undefined;
  // A Tuesday.
  vi.useFakeTimers({ now: new Date("2026-03-10T10:00") });
  // The stub looks at `answer` when it is called, not when it is set up, so a test can still
  // assign it. The TypeError stands for a failed connection, on which the sentence has to be read
  // without any service.
  vi.stubGlobal("fetch", async () => {
    if (answer === undefined) throw new TypeError("offline");
    return Response.json(answer);
  });
});
// Without this the fixed clock and the stubbed fetch would outlast the test.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Awkward on purpose: a customer without a name, a supplier whose name begins another's, and an
 * inactive account in first place. Drafts are expected on `cash`, so taking the first account
 * blindly would fail.
 */
const DATA = {
  customers: [customer({ name: "晨光设计院" }), customer({ id: "cus_2", name: "广告之家" }), customer({ name: "" })],
  suppliers: [supplier({ id: "sup_1", name: "恒丰" }), supplier({ id: "sup_2", name: "恒丰纸业" })],
  accounts: [account({ id: "old", active: false }), account({ id: "cash" })],
  ...{ orders: [], quotes: [], purchases: [], expenses: [], incomes: [], products: [] },
} as unknown as QueryData;
const SHOP = shopWords(DATA);
const asker = { can: () => true } as unknown as Asker;

// Who pays decides, not the verb: 晨光付了500元 is a customer's money coming in, while 给晨光付了500元运费 is
// money going out. Questions, filters such as 大于1,000元的支出 and orders with a price must be turned
// down too.
describe("tells a spending from everything else", () => {
  test.each([
    ["记一笔买相纸 500 元", true],
    ["交了电费三百二", true],
    ["挂账买纸 300", true],
    ["打车的钱是小李垫的，给他报销", true],
    ["付房租3500", true],
    ["发工资5000", true],
    ["买了60×90的KT板花了80块", true],
    ["记一笔买60×90cm的KT板200元", true],
    ["记账", true],
    ["今天收了多少钱", false],
    ["大于1,000元的支出", false],
    ["本月五千以上的采购", false],
    ["怎么记账", false],
    ["客户付款500元", false],
    ["晨光付了500元", false],
    ["晨光设计院昨天微信付了500元", false],
    ["上周五下午晨光付了500元", false],
    ["昨天晨光交了500元定金", false],
    ["记一笔晨光付了500元", false],
    ["给晨光付了500元运费", true],
    ["广告费付了500元", true],
    ["给晨光做100张名片，付了200元定金", false],
    ["做一张60×90cm的KT板200元", false],
    ["交期改成2026-03-15", false],
    ["这单成交500元", false],
    ["外面找人做设计给了350", true],
    ["让隔壁帮忙覆膜 给了60", true],
    ["上个月28号的广告费1200忘了记补一下", true],
    ["客户让我们找人装，收了350", false],
    [" ", false],
  ])("%s: %s", (text, tells) => {
    // The sentence is read with the shop's names, so that 晨光 can be known as a customer.
    expect(isBookkeepingIntent(readSentence(text, SHOP))).toBe(tells);
  });
});

const TODAY = "2026-03-10";

// Null as the amount means that the sentence gives none that can be relied on: 五百多 is vague, and
// 买纸100元，买墨200元 holds two without a total. Dates that have not come yet this month or year fall
// back by one: on 10 March, 28号 is 28 February and 12月28号 lies in 2025. A day that does not exist,
// 2026-02-30, gives today.
describe("reads the whole expense", () => {
  // Several rows are sums to be worked out: three helpers at 100 a day for two days make 3 × 100 ×
  // 2 = 600, and 200 given with 35 handed back leaves 165. Others must not be multiplied, for
  // 240一共3个 is already the total. Numbers in sizes, counts, product names and periods are no
  // amounts either.
  test.each([
    ["记一笔买相纸 500 元", 500, "办公耗材", "", TODAY],
    ["买纸1,200元", 1200, "办公耗材", "", TODAY],
    ["买500张相纸花了80", 80, "办公耗材", "", TODAY],
    ["买相纸花了500元", 500, "办公耗材", "", TODAY],
    ["买了 60×90 的 KT板 花了 80 块", 80, "办公耗材", "", TODAY],
    ["买3块KT板花了80块", 80, "办公耗材", "", TODAY],
    ["交2026年房租36000", 36_000, "房租", "", TODAY],
    ["交2026房租36000", 36_000, "房租", "", TODAY],
    ["3月5日交房租3500", 3500, "房租", "", "2026-03-05"],
    ["12月28号交房租3500", 3500, "房租", "", "2025-12-28"],
    ["去年12月28日交的房租3500", 3500, "房租", "", "2025-12-28"],
    ["5号付给王姐房租3500", 3500, "房租", "王姐", "2026-03-05"],
    ["28号交房租3500", 3500, "房租", "", "2026-02-28"],
    ["上个月5号交的房租3500", 3500, "房租", "", "2026-02-05"],
    ["上周五买了胶水25", 25, "办公耗材", "", "2026-03-06"],
    ["周五买了点胶水25.5", 25.5, "办公耗材", "", "2026-03-06"],
    ["昨天交了电费三百二", 320, "水电费", "", "2026-03-09"],
    ["大前天充话费100", 100, "宽带话费", "", "2026-03-07"],
    ["2026-02-30交水费88元", 88, "水电费", "", TODAY],
    ["交3月5日到6月4日的房租9000", 9000, "房租", "", TODAY],
    ["交3月份电费2百", 200, "水电费", "", TODAY],
    ["在老王那里买了两包茶叶 160", 160, "业务招待", "老王", TODAY],
    ["给孩子交学费2000", 2000, "其他", "", TODAY],
    ["送货车停路边，吃了张罚单150", 150, "其他", "", TODAY],
    ["修空调280给了王师傅", 280, "设备维修", "王师傅", TODAY],
    ["房东老赵3800房租给了", 3800, "房租", "房东老赵", TODAY],
    ["付给房东3800房租", 3800, "房租", "房东", TODAY],
    ["给王师傅付了200维修费", 200, "设备维修", "王师傅", TODAY],
    ["3号机维修花了1.2千", 1200, "设备维修", "", TODAY],
    ["买五号电池20元", 20, "其他", "", TODAY],
    ["给店里买了饮水机300块", 300, "其他", "", TODAY],
    ["付了2个月房租7000", 7000, "房租", "", TODAY],
    ["买恒丰纸业的A4纸5箱共900", 900, "办公耗材", "恒丰纸业", TODAY],
    ["买2箱纸每箱120元，一共240", 240, "办公耗材", "", TODAY],
    ["买HP803墨盒 120", 120, "办公耗材", "", TODAY],
    ["买纸200支付宝付的", 200, "办公耗材", "", TODAY],
    ["寄快递花了12块5", 12.5, "运费快递", "", TODAY],
    ["记一笔 顺丰运费五十块", 50, "运费快递", "顺丰", TODAY],
    ["修理机器，换打印纸一共花了260元", 260, "设备维修", "", TODAY],
    ["昨天给快递点付了运费35块", 35, "运费快递", "快递点", "2026-03-09"],
    ["付了王师傅安装费500", 500, "其他", "王师傅", TODAY],
    ["买饮料给客户花了30", 30, "其他", "", TODAY],
    ["给晨光送货打车花了28元", 28, "其他", "", TODAY],
    ["充值500元送50元", 500, "其他", "", TODAY],
    ["采购A3纸20包，单价25元，合计500元", 500, "办公耗材", "", TODAY],
    ["修喷头花了五百多", null, "设备维修", "", TODAY],
    // asks for the amount
    ["记一笔买万能胶", null, "其他", "", TODAY],
    ["记一笔买500张相纸", null, "办公耗材", "", TODAY],
    ["买纸100元，买墨200元", null, "办公耗材", "", TODAY],
    ["买10箱纸120元一箱", 1200, "办公耗材", "", TODAY],
    ["买了五盒粉笔花了十八，送给对面学校的", 18, "其他", "", TODAY],
    ["来帮忙的大学生今天的工钱一百一，付了", 110, "员工工资", "来帮忙的大学生", TODAY],
    ["买了两箱矿泉水，一箱是三十二", 64, "其他", "", TODAY],
    ["今天打车30，吃饭85", null, "业务招待", "", TODAY],
    ["买墨盒花了240一共3个", 240, "办公耗材", "", TODAY],
    ["请客户吃饭花了380", 380, "业务招待", "", TODAY],
    ["请了两个工人搬机器，一人150", 300, "其他", "", TODAY],
    ["跑腿送了两趟，一趟18一趟22", 40, "运费快递", "", TODAY],
    ["今天快递三笔，12，8块5，15。都记运费", 35.5, "运费快递", "", TODAY],
    ["空调坏了叫人修，说好200，最后给了180", 180, "设备维修", "", TODAY],
    ["修打印机的开口要400，砍到350", 350, "设备维修", "", TODAY],
    ["买墨盒给了200，找回35", 165, "办公耗材", "", TODAY],
    ["打车去程25回程30", null, "其他", "", TODAY],
    ["请三个临时工发传单，一人一天100，发了两天", 600, "员工工资", "", TODAY],
    ["给三个同事每人发了100元餐补", 300, "其他", "", TODAY],
    ["请客户吃饭，四个人，平均一个人六十五", 260, "业务招待", "", TODAY],
    ["垃圾清运费一个季度240，付掉了", 240, "运费快递", "", TODAY],
    ["买了5杯奶茶，12一杯", 60, "业务招待", "", TODAY],
    ["给员工每人发了100块红包", null, "其他", "", TODAY],
    ["胶带和剪刀各10块", null, "办公耗材", "", TODAY],
    ["宽带续了一年，交了一千四百四，合一个月一百二", 1440, "宽带话费", "", TODAY],
    ["请房东喝茶花了40", 40, "业务招待", "", TODAY],
    ["上周五老周来换的硒鼓，260，今天才付", 260, "设备维修", "老周", TODAY],
    ["昨天去拉纸，加油花了200", 200, "其他", "", "2026-03-09"],
    ["请恒丰纸业的人吃饭花了186", 186, "业务招待", "", TODAY],
    ["买了俩硒鼓，一个260", 520, "设备维修", "", TODAY],
    ["买切割垫2块，一块38", 76, "其他", "", TODAY],
    ["买了两块鼠标垫，一块5块", 10, "其他", "", TODAY],
    ["打车送图纸，来回各30", 60, "其他", "", TODAY],
    ["软件会员续费一年668", 668, "其他", "", TODAY],
    ["中午饭28 店里出", 28, "业务招待", "", TODAY],
    // nobody who was paid
    ["小李把车拿去修，修车铺收了80", 80, "设备维修", "修车铺", TODAY],
    ["支付老周维修的修理费360元", 360, "设备维修", "老周维修", TODAY],
    ["修门的师傅要了180，没给发票", 180, "设备维修", "修门的师傅", TODAY],
    ["寄了个件给晨光设计院，23块", 23, "运费快递", "", TODAY],
    ["小刘过生日，店里给买了蛋糕，168", 168, "其他", "", TODAY],
    ["房东生病了，买点水果，60", 60, "其他", "", TODAY],
    ["这个月5号买胶水花了38，忘了记", 38, "办公耗材", "", "2026-03-05"],
  ])("%s", async (text, amount, category, payee, date) => {
    const { expenseDraft: draft } = await answerBookkeeping(text, { data: DATA, asker }, { page: "", deviceTag: "" });
    // Mirrors the draft's own list, amount before payee; the comparison depends on that order.
    // filter drops the false and empty entries of whatever was found.
    const missing = [amount === null && "金额", !payee && "收款方"].filter(Boolean);
    // An amount that was not understood is 0 in the draft and is named in `missing`, so 0 by
    // itself does not mean that something cost nothing.
    expect(draft).toMatchObject({ amount: amount ?? 0, category, payee, date, missing, accountId: "cash" });
  });

  // Just the number that was read as the amount may change. In 买了38桶水38块 the first 38 counts the
  // bottles and has to stay, though it looks the same.
  test.each([
    ["桶装水38", "桶装水48"],
    ["买了38桶水38块", "买了38桶水48块"],
    ["买了三桶水三十八块", "买了三桶水48块"],
  ])("corrects the amount in the remark %s, too", async (text, remark) => {
    const { expenseDraft } = await answerBookkeeping(text, { data: DATA, asker }, { page: "", deviceTag: "" });
    // If no draft came back, the left side is undefined and the comparison fails, so a missing
    // draft cannot slip through.
    expect(expenseDraft && reviseExpenseDraft(expenseDraft, { amount: 48 }, DATA).draft.remark).toBe(remark);
  });
});

/**
 * Asks with the plain shop data. Tests that need other accounts, expenses or purchases call
 * answerBookkeeping themselves.
 */
const ask = (text: string) => answerBookkeeping(text, { data: DATA, asker }, { page: "", deviceTag: "" });

test("what may be no expense of its own is said", async () => {
  // Still owed, to the same payee as the payment below; the sum differs, 3500 against 500, and the
  // reminder has to come all the same.
  const owed = expense({ payee: "王姐", date: "2026-03-01", amount: 3500, settled: false });
  const data = { ...DATA, expenses: [owed] };
  const { answer } = await answerBookkeeping("付给王姐房租500", { data, asker }, { page: "", deviceTag: "" });
  expect(answer).toContain("「王姐」还有没付的：2026-03-01 的 3500.00 元");
  // Paying too little is no spending of its own, so there must be no draft to confirm.
  expect((await ask("少交了两百房租")).expenseDraft).toBeUndefined();
});

// The way of paying picks the account, but a name in the thing bought does not: 微信推广费 is
// advertising, and its money leaves the default `cash`.
test.each([
  ["支付宝付了运费 35.5 元", "alipay"],
  ["交水费88元，微信付的", "wechat"],
  ["付了微信推广费200元", "cash"],
  ["微信买了胶带12", "wechat"],
  ["物业费960，刷的卡", "bank"],
  ["房租3800转给房东了", "bank"],
  ["网费129，老板拿私账付的", "private"],
])("%s: the money leaves %s", async (text, accountId) => {
  // These join the accounts of DATA, so the inactive one still stands first and `cash` remains the
  // fallback.
  const accounts = [
    ...DATA.accounts,
    account({ id: "wechat", name: "微信零钱" }),
    account({ id: "alipay", name: "支付宝" }),
    account({ id: "bank", name: "对公账户", kind: "bank" }),
    account({ id: "private", name: "老板私账" }),
  ];
  const { expenseDraft } = await answerBookkeeping(
    text,
    { data: { ...DATA, accounts }, asker },
    { page: "", deviceTag: "" },
  );
  expect(expenseDraft?.accountId).toBe(accountId);
});

test("says what it read, or what it lacks", async () => {
  const read = await ask("记一笔买相纸 500 元");
  // Compared in full, since this sentence is what the user reads before confirming; a change of
  // wording has to be made here as well.
  expect(read.answer).toBe("记账草稿：办公耗材 500.00 元。核对无误后点「确认记账」，也可以先在卡上改。");
  expect((await ask("记一笔买相纸")).answer).toMatch(/^这笔支出还差个金额/);
  // 挂账 makes the expense unpaid. With nobody named, no supplier is linked.
  expect((await ask("挂账买纸 300")).expenseDraft).toMatchObject({
    settled: false,
    payMethod: "账户支付",
    supplierId: "",
  });
  // 恒丰 is contained in 恒丰纸业, so a search that stops at the first supplier found in the text would
  // link sup_1. The longer name has to win.
  const linked = (await ask("付给恒丰纸业900")).expenseDraft;
  expect(linked).toMatchObject({ supplierId: "sup_2", note: expect.stringContaining("已关联供货商「恒丰纸业」。") });
});

// What was really paid is booked, not the price: half of 800 is 400, and a deposit of 1000 stays
// 1000 although 8 × 380 would be 3040. A rate is multiplied when its count is plain, as in 400 × 6
// = 2400 for half a year or 18 × 4 = 72 for four hours. For 每天四百 over two weeks no total is
// ventured, and the amount is 0.
test.each([
  ["老周修机器一共三百，我先给了他两百，剩一百下个月给", 200, true, "「三百、一百」"],
  ["买纸的钱一共八百，付了五百，还欠三百", 500, true, "「八百、三百」"],
  ["修空调800，先付了一半", 400, true, "「800」"],
  ["电费交了三百二，其中一百是隔壁的", 320, true, "「一百」"],
  ["超市花了95，其中40是店里的垃圾袋，其他是我自己的", 40, true, "「95」"],
  ["打印机租金每月四百，交了半年的", 2400, true, ""],
  ["请师傅来修，每天四百，干了两个星期", 0, true, "「每天四百」"],
  ["兼职小妹干了四个钟头，一小时十八，钱我给她了", 72, true, ""],
  ["员工旅游，八个人每人380，定金先交了1000", 1000, true, "「每人380」"],
  ["下周付房租三千", 3000, false, ""],
  ["付给快递点的四十一元五角还没有记，请补记", 41.5, true, ""],
  ["修空调花了180，发票下次补给我们", 180, true, ""],
  ["修空调花了180，收据还没给我", 180, true, ""],
  ["买墨盒花了180，微信和现金一起付的", 180, true, "「现金抽屉」"],
])("%s: %i of it is booked, and the rest is named", async (text, amount, settled, note) => {
  const { expenseDraft } = await ask(text);
  // The note has to quote sums that did not go into the amount, so that the user can see what was
  // set aside.
  expect(expenseDraft).toMatchObject({ amount, settled, note: expect.stringContaining(note) });
});

// A thing and a number alone are booked as an expense, but the card has to admit the assumption.
// 洗车 names something one pays for, and needs no such remark.
test("the card says where nobody said that money was paid", async () => {
  expect((await ask("门口的灯 120")).expenseDraft?.note).toContain("先按支出记");
  expect((await ask("洗车 四十")).expenseDraft?.note).not.toContain("先按支出记");
});

// The name may be a supplier's, a customer's or a stranger's; knowing it does not settle the
// direction. The follow-ups are complete sentences, ready to be sent as the next message.
test.each(["老张 300", "恒丰 300", "晨光 300"])("%s: nobody said who paid whom", (text) => {
  const { pieces } = readSentence(text, SHOP);
  const [name] = text.split(" ");
  expect(findMoneyWay(pieces)).toBe("either");
  expect(askDirection(pieces)).toMatchObject({ followups: [`付给${name}300元`, `收到${name}300元`] });
});

test("money that may have come in as well is asked about, and either answer books it", () => {
  const said = "柜子处理给隔壁了，拿了120";
  // The fallback to an empty list turns a missing reply into a failed comparison below instead of
  // an exception here.
  const { followups = [] } = askDirection(readSentence(said, SHOP).pieces) ?? {};
  // The offered sentences go through the same reader again. Each must now have one clear
  // direction, or the user would be asked a second time.
  expect(followups.map((text) => findMoneyWay(readSentence(text, SHOP).pieces))).toEqual(["spent", "earned"]);
});

// Words of debt do not decide by themselves: 欠房东的房租补上了 mentions a debt that has just been paid and
// is settled, while 还没发 and 先欠着 leave the money owed.
test("what is not paid yet is owed", async () => {
  expect((await ask("把欠房东的房租补上了 3800")).expenseDraft).toMatchObject({ amount: 3800, settled: true });
  expect((await ask("小陈垫的18给他了")).expenseDraft).toMatchObject({ amount: 18, settled: true });
  expect((await ask("工资还没发，4200")).expenseDraft).toMatchObject({ amount: 4200, settled: false });
  expect((await ask("水电费先欠着 350")).expenseDraft).toMatchObject({ amount: 350, settled: false });
});

test("what was owed for a purchase is paid there, and is no expense", async () => {
  // An open purchase of the supplier with 300 unpaid, which the payments below may be meant for.
  const purchases = [purchase({ supplierId: "sup_2", supplierName: "恒丰纸业", unpaidAmount: 300 })];
  const pay = (text: string) =>
    answerBookkeeping(text, { data: { ...DATA, purchases }, asker }, { page: "", deviceTag: "" });
  expect(await pay("付给恒丰纸业货款300元")).toMatchObject({ route: "purchases" });
  expect((await pay("把恒丰纸业剩下的货款结掉")).answer).toContain("还欠「恒丰纸业」货款 300.00 元");
  expect(await pay("欠恒丰纸业的300付掉了")).toMatchObject({ route: "purchases" });
  // A part payment of 100 is sent there as well, and so is a sentence without any sum.
  for (const said of ["付恒丰纸业100", "还恒丰纸业300", "恒丰纸业的钱付了"])
    expect(await pay(said)).toMatchObject({ route: "purchases" });
  // Same supplier and same sum, but 买纸 says what the money bought, so this is a new expense and
  // not the old debt.
  expect((await pay("付给恒丰纸业300元买纸")).expenseDraft).toMatchObject({ amount: 300, supplierId: "sup_2" });
});

test("two sums without their total are no amount", async () => {
  expect((await ask("付了快递费12.5和15")).expenseDraft).toMatchObject({ amount: 0, missing: ["金额", "收款方"] });
});

// The first row gives usable values, apart from the amount, which the sentence had already stated.
// The others hold an unknown category, a payee that is a number, an impossible day, a day after
// today and an array in place of an object; of those nothing may be taken.
test.each([
  [
    { amount: 80.004, category: "业务招待", payee: " 恒丰纸业 ", date: "2026-03-01", settled: false, source: "cache" },
    { category: "业务招待", payee: "恒丰纸业", supplierId: "sup_2", date: "2026-03-01", settled: false },
  ],
  [{ amount: "80", category: "玩具", payee: 7, date: "2026-02-30", settled: "no" }, {}],
  [{ amount: 10_000_001, category: "constructor", payee: " ", date: "2026-03-18" }, {}],
  [[], {}],
])("takes of the service's answer %j what can be true", async (given, taken) => {
  answer = given;
  // The draft as the sentence alone gives it. `taken` is spread over it, so an empty object means
  // that the service changed nothing.
  const own = { amount: 500, category: "办公耗材", payee: "", supplierId: "", date: TODAY, settled: true };
  expect((await ask("记一笔买相纸 500 元")).expenseDraft).toMatchObject({ ...own, ...taken });
});

test("what was said stays, whatever the service made of it", async () => {
  // Contradicts the first sentence in amount, date and payment, and there it has to lose. For
  // 12.5和15, which names no total, the same amount is accepted and rounded to cents: 27.504
  // becomes 27.5.
  answer = { amount: 27.504, date: TODAY, settled: true };
  const { expenseDraft } = await ask("昨天买相纸 500 元，挂账");
  expect(expenseDraft).toMatchObject({ amount: 500, date: "2026-03-09", settled: false });
  // Two sums are no amount, until somebody adds them up.
  expect((await ask("付了快递费12.5和15")).expenseDraft).toMatchObject({ amount: 27.5 });
});
