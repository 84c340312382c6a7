/*
 * Checks how one Chinese order sentence becomes a draft order, and how a later sentence changes
 * that draft. Text goes through readSentence with the shop's products and customer names,
 * parseOrderText takes out what was said, findOffers and draftLines turn it into priced lines, and
 * buildOrderDraft adds total, payments, open points and note. The correction cases hand such a
 * draft and a second sentence to reviseOrderDraft, which answers with a draft, a question or null.
 * Most cases are table rows of sentence and expected result, so a parsing rule shows best between
 * neighbouring rows that differ by a word. Product constants and a fixed Tuesday are shared by
 * many tables, so a changed price, unit or day shifts expected sums and dates far from where it is
 * declared.
 */
import { describe, expect, test } from "vitest";
import { readSentence } from "../../core/reading/readSentence";
import { customer } from "../../core/records/samples/customer";
import { product } from "../../core/records/samples/product";
import { readOrderDraft } from "../../parts/handoff/orderDrafts";
import { parseDeliveryText } from "./deliveryText";
import { draftLines } from "./draftLines";
import type { DraftShop } from "./laterSentence";
import { findOffers } from "./matchProducts";
import { openPointsOf } from "./openPoints";
import { buildOrderDraft, type OrderDraft, wishesBesideFile } from "./orderDraft";
import { reviseOrderDraft } from "./orderRevision";
import { parseOrderText } from "./orderText";
import { isOrderIntent, isSurelyOrder } from "./wishes";

/**
 * The name doubles as the id, so two goods of one name would be the same product to anything that
 * looks up by id. CARD and BOXED are both 名片 and are therefore never put into one product list,
 * and a test that needs two goods of one name gives them ids of its own.
 */
const goods = (name: string, unit: string, price: number, spec = "") =>
  product({ id: name, name, category: "", spec, unit, price });
/**
 * The unit decides what a size means. BOARD is sold by the square metre, so 60×90cm is 0.6 × 0.9 =
 * 0.54 of it, and five such boards are 2.7. BANNER is sold by the metre, so of 0.7×5米 only the
 * length counts and the width goes into the line's spec.
 */
const BOARD = goods("KT板", "平方米", 30);
/**
 * Sold by the sheet, unlike BOXED, which has the same name and is sold by the box. 名片200张 is a
 * quantity of 200 here, while with BOXED a number of sheets leaves the quantity open. Its spec 铜版纸
 * is carried to the line, in front of a size that was said: 铜版纸 9×5.4cm.
 */
const CARD = goods("名片", "张", 0.5, "铜版纸");
const BOXED = goods("名片", "盒", 30);
const SHEET = goods("黑白打印", "张", 0.2);
const BANNER = goods("条幅", "米", 7);
/**
 * A shop whose names hold the variant: one or two sides, 60cm or 80cm wide. Corrections such as
 * 换成双面 or 80公分宽 have to move a line to the sibling product with its own price, which the plain
 * SHEET and BANNER could not show.
 */
const COUNTER = [
  ...[BOARD, BOXED, goods("海报", "张", 15), goods("台历", "本", 22)],
  ...[goods("黑白打印，A4，单面", "张", 0.2), goods("黑白打印，A4，双面", "张", 0.4)],
  goods("彩色打印，A4，单面", "张", 1),
  ...[goods("条幅（60cm宽）", "米", 6), goods("条幅（80cm宽）", "米", 8), goods("封皮纸装订", "本", 5)],
];

/**
 * Without a zone the strings are read as local time, so the tests give the same days on every
 * machine. Ten in the morning matters: nine o'clock has passed and four in the afternoon has not,
 * which decides between today and the next day or week.
 */
const [tuesday, friday, sunday] = ["2026-03-10", "2026-03-13", "2026-03-15"].map((day) => new Date(`${day}T10:00`));

/**
 * Runs a first sentence through the whole path with no customer, hence without agreed prices or a
 * discount rate. The same products go to the sentence reader and to the matching, and the clock
 * stands at the Tuesday, so relative days give fixed dates. The picks are product ids with
 * quantities told from outside the sentence.
 */
const draftOf = (text: string, products = [BOARD, CARD, BANNER], picks: { productId: string; qty: number }[] = []) => {
  const said = parseOrderText(readSentence(text, { products }), tuesday);
  return buildOrderDraft(said, draftLines(findOffers(said.items, products), products, null, picks), "local");
};

/**
 * Shortens payments to text for the tables. A way that was not told leaves a leading space, as in
 * " 50". The amount is a number, the word rest for whatever is still to be paid, or null when a
 * payment was mentioned but its amount could not be settled, which prints as "微信 null".
 */
const paidIn = ({ payments = [] }: Pick<OrderDraft, "payments">) =>
  payments.map(({ way, amount }) => `${way} ${amount}`);

test.each([
  ["海棠书店名片3盒", "海棠书店"],
  ["海棠名片3盒", "海棠"],
  ["海棠文具店要名片3盒", "海棠文具店"],
  ["王建军做3盒名片", "王建军"],
  ["王建国的朋友要3盒名片", ""],
  ["滨江社区对面的奶茶店要3盒名片", ""],
  ["滨江社区居委会名片3盒", "滨江社区"],
  ["张三名片3盒", "张三"],
  ["老王五盒名片", "老王"],
  ["嗯教务处的老师要名片3盒", "教务处"],
  ["名片3盒多少钱，先给人家出个报价单", ""],
  ["病人家属给大夫做面锦旗", "病人家属"],
  ["舞蹈队要名片2盒", "舞蹈队"],
  ["李姐的面馆要名片2盒", "李姐面馆"],
  ["医院大门口要放名片2盒", "医院"],
  ["门诊三楼换门牌，要十四块", "门诊三楼"],
  ["答辩要名片2盒", ""],
  ["名片两盒，摆在路口三天就撤", ""],
  ["名片两盒，一盒给老板一盒给他老婆", ""],
])("%s is the order of %s", (text, customerName) => {
  // The names on file pull in both directions. A longer or looser form of one is brought back to
  // it, as 滨江社区居委会 to 滨江社区, but a filed name that only describes somebody else, as in the shop
  // opposite 滨江社区, gives no customer. A short name that is merely the start of a filed one, 海棠,
  // stays as it was said.
  const shop = { products: [CARD], customerNames: ["海棠印务", "滨江社区", "王建国", "李姐面馆"] };
  expect(parseOrderText(readSentence(text, shop)).customerName).toBe(customerName);
});

test("of two new customers the first gets his own draft, and is asked to say the other one's again", () => {
  const both = "王五名片2盒，赵六名片10盒，都付现金了";
  const said = parseOrderText(readSentence(both, { products: [CARD] }));
  // A draft has one customer, so the second name is kept apart in otherCustomer instead of being
  // dropped or joined to the first.
  expect(said).toMatchObject({ customerName: "王五", otherCustomer: "赵六" });
  for (const [text, customerName, otherCustomer] of [
    ["赵六打50张A4黑白10块微信付了，陈工打20张A4彩色先欠着", "赵六", "陈工"],
    ["张伟50张A4黑白打印付了，陈工20张A4彩色打印欠着", "张伟", "陈工"],
  ] as const)
    expect(parseOrderText(readSentence(text))).toMatchObject({ customerName, otherCustomer });
  // The 10 boxes of the second customer must stay out of the lines, or the first would be charged
  // for them. The payment is rest and not a sum, so it settles just what this draft comes to
  // although the sentence said that both had paid.
  expect(draftOf(both, [BOXED])).toMatchObject({ items: [{ qty: 2 }], payments: [{ way: "现金", amount: "rest" }] });
  // 各2盒 for two people would be four boxes in all, yet the draft holds two, since it is the first
  // one's alone.
  expect(draftOf("张三、李四的名片各2盒", [BOXED]).items).toMatchObject([{ qty: 2 }]);
  // Nor does one on file pay for what a new one wants.
  const { customerName, contact } = parseOrderText(readSentence("城建院小杜 名片2盒，李娜 名片3盒"));
  // An institution with a person behind it splits into customer and contact, and the name after
  // the comma replaces neither.
  expect([customerName, contact]).toEqual(["城建院", "小杜"]);
  const beside = readSentence("启明小学名片2盒，李娜名片3盒", { products: [CARD], customerNames: ["启明小学"] });
  expect(parseOrderText(beside)).toMatchObject({ customerName: "启明小学", otherCustomer: "李娜" });
});

test.each([
  ["彩色打印A3 7张", 21],
  ["复印A4黑白100张", 15],
  ["胶装3本", 45],
])("%s costs what the shop's own price list says, which tells the kind beside the name", (text, total) => {
  const builtin = [goods("彩色打印，A3，单面", "张", 2), goods("黑白打印，A4，单面", "张", 0.2)];
  // Two goods are called 彩色打印 and differ in spec only, so the ids are set by index. The sums tell
  // which entry was taken: 7 × 3 = 21 is the own A3 price where the built-in one would give 14,
  // 100 × 0.15 = 15 is copying and not printing at 0.2, and 3 × 15 = 45 is the binding whose spec
  // is 胶装.
  const own = [
    goods("彩色打印", "张", 1, "A4"),
    goods("彩色打印", "张", 3, "A3"),
    goods("复印", "张", 0.15, "A4黑白"),
    goods("装订", "本", 15, "胶装"),
  ].map((each, index) => ({ ...each, id: `own${index}` }));
  expect(draftOf(text, [...builtin.map((each) => ({ ...each, builtin: true })), ...own]).total).toBe(total);
});

test("a wish for a better price is not printed for the customer", () => {
  // The requirement is printed for the customer and the note is read by the user, so a wish about
  // money has to leave the first and still turn up in the second.
  expect(draftOf("名片2盒，再优惠点", [BOXED])).toMatchObject({
    requirement: "",
    note: expect.stringContaining("再优惠点"),
  });
});

test("锦旗按80 tells what the 锦旗定做 before it costs", () => {
  const { items } = draftOf("名片2张，锦旗定做1面，锦旗按80", [
    CARD,
    goods("锦旗定做", "面", 88),
    goods("锦旗", "面", 70),
  ]);
  // 锦旗 is a product by itself at 70, yet the last clause must neither add a line for it nor price
  // it. The short name points back to the 锦旗定做 that was already ordered, whose price goes from 88
  // to 80.
  expect(items.map(({ name, price }) => [name, price])).toEqual([
    ["名片", 0.5],
    ["锦旗定做", 80],
  ]);
});

describe("the sentence", () => {
  // The rows go in near pairs, because the same goods and number may order, ask, complain or
  // report. 名片10盒，挂账 orders while 名片10盒还没付 tells of a debt. A customer who took five folders is a
  // sale to enter, while the storeroom taking three packs of paper is not. When a word is added to
  // the recogniser, look for the row that uses it in the other sense.
  test.each([
    ["下单", true],
    ["帮我开一张名片的单", true],
    ["KT板1.2×2.4", true],
    ["做KT板", true],
    ["KT板覆膜", true],
    ["KT板12平", true],
    ["打印500张A4黑白", true],
    ["晒蓝图20张", true],
    ["打印A1白图5张", true],
    ["KT板和亚克力", false],
    ["这个月开了多少单", false],
    ["开单怎么操作", false],
    ["做KT板和做亚克力有什么区别", false],
    ["做KT板的报价", false],
    ["A4×100张", false],
    ["图片打不开", false],
    ["名片10盒，挂账", true],
    ["名片10盒还没付", false],
    ["海报10张，按老价钱", true],
    ["聘书50本", true],
    ["能不能给我做两盒名片", true],
    ["名片十来盒", true],
    ["KT板一平米加10块", false],
    ["给我做的两盒名片收钱了吗", false],
    ["要50本台历得花多少", false],
    ["A4纸5包", true],
    ["过塑便宜5毛", false],
    ["帮我订两张去长沙的火车票", false],
    ["店里三个伙计", false],
    ["名片3盒开票了吗", false],
    ["有个人拿了三十五张奖状过来要过塑", true],
    ["客人刚取走五个文件袋", true],
    ["仓库拿了3包纸", false],
    ["聘书50本，8块一本", true],
    ["广告扇500把，单价一块二", true],
    ["要印宣传单，周五取，现金付", true],
    ["隔壁卖喜糖的要印名片3盒", true],
    ["名片3盒，四块一个卖给他", true],
    ["海报5张，用什么纸还没有定", true],
    ["老孙订了锦旗，先给了五十定金", true],
    ["要海报5张，又说算了", false],
    ["昨天那40本台历的钱转过来了", false],
    ["今年做满五千没有，满了送她两盒名片", false],
    [" ", false],
  ])("%s orders something: %s", (text, orders) => {
    // No products are passed, so the decision has to come from the wording alone and must hold for
    // a shop whose price list lacks the goods.
    expect(isOrderIntent(readSentence(text))).toBe(orders);
  });

  // A number is not needed here: 要几盒 and 来几张 count as orders although nobody has said how many.
  // The same 几盒 told of last month does not.
  test.each([
    ["要几盒名片先给开上", true],
    ["手提袋来一百个，得多少钱", true],
    ["来几张A4纸", true],
    ["启明小学要3盒名片，便宜点", true],
    ["上个月要了几盒名片", false],
    ["最近一次是哪一天来做活的", false],
  ])("%s is nothing but an order: %s", (text, orders) => {
    expect(isSurelyOrder(readSentence(text))).toBe(orders);
  });

  // A part of the day stands for an hour: morning 9:00, noon 12:00, afternoon 15:00, and 18:00
  // when nothing was said. 周五交 on Friday at ten is still today at 18:00, but 周五早上 means 9:00,
  // which is over, so it becomes the 20th. A day of the month that has passed moves to the next
  // month, and 1月5日 to the next year. Dates that belong to money or to the text of a poster, and
  // impossible ones such as 2月30号, must give no day.
  test.each([
    ["明天下午取", tuesday, "2026-03-11 15:00 明天下午"],
    ["后天送", tuesday, "2026-03-12 18:00 后天"],
    ["大后天中午", tuesday, "2026-03-13 12:00 大后天中午"],
    ["周五交", friday, "2026-03-13 18:00 周五"],
    ["周五早上来拿", friday, "2026-03-20 09:00 周五上午"],
    ["本周三要", friday, "2026-03-18 18:00 下周三"],
    ["下周五", friday, "2026-03-20 18:00 下周五"],
    ["下周一", friday, "2026-03-16 18:00 下周一"],
    ["下星期天早上", friday, "2026-03-22 09:00 下星期日上午"],
    ["下下周一", sunday, "2026-03-30 18:00 下下周一"],
    ["3月20号上午要", friday, "2026-03-20 09:00 3月20号上午"],
    ["1月5日前送到", friday, "2027-01-05 18:00 1月5日"],
    ["60×91的KT板 2号取", friday, "2026-04-02 18:00 2号"],
    ["下个月20号要", friday, "2026-04-20 18:00 下个月20号"],
    ["5月1日的海报，交期改到28号", friday, "2026-03-28 18:00 28号"],
    ["正文5号字，要双面", friday, undefined],
    ["3日内要", friday, undefined],
    ["名片一百五，周五放学前要", tuesday, "2026-03-13 18:00 周五"],
    ["月底前给她", friday, "2026-03-31 18:00 月底"],
    ["四月底要", friday, "2026-04-30 18:00 四月底"],
    ["先挂账，月底给钱", friday, undefined],
    ["不着急，这个月三十号给他就行", friday, "2026-03-30 18:00 三十号"],
    ["最迟20号", friday, "2026-03-20 18:00 20号"],
    // That day has just been.
    ["三月十二号交的", friday, undefined],
    ["今儿就要", friday, "2026-03-13 18:00 今天"],
    ["今晚8点前要", friday, "2026-03-13 20:00 今天晚上8点"],
    ["周五十一点半来拿", tuesday, "2026-03-13 11:30 周五十一点半"],
    ["明早六点来拿", friday, "2026-03-14 06:00 明天上午六点"],
    ["这周两个下周三个", friday, undefined],
    ["明天3点要", friday, "2026-03-14 15:00 明天3点"],
    ["改到本月二十日", friday, "2026-03-20 18:00 二十日"],
    ["改到本月二日", friday, undefined],
    ["2月30号要", friday, undefined],
    ["下午", friday, undefined],
  ])("%s is a day", (text, now, day) => {
    const delivery = parseDeliveryText(text, now);
    // The text is compared too, since it names the day as it was understood: 本周三 said on a Friday
    // comes back as 下周三.
    expect(delivery ? `${delivery.date} ${delivery.time} ${delivery.text}` : undefined).toBe(day);
  });
});

describe("the draft", () => {
  test("says what the sentence said", () => {
    const text = "做一张1.2米×2.4米KT板，覆膜，明天下午取";
    const draft = draftOf(text);
    // One clause feeds several fields. The size gives 1.2 × 2.4 = 2.88 square metres, times 30 is
    // 86.4, and also forms the project name. 覆膜 matches no product, so it is kept as a
    // requirement, listed as missing and named in the note, but adds nothing to the total.
    expect(draft).toMatchObject({
      taskName: "KT板 · 覆膜",
      projectName: "1.2米×2.4米 KT板",
      requirement: "覆膜",
      deliveryAt: "2026-03-11 15:00",
      deliveryText: "2026-03-11 15:00（明天下午）",
      items: [{ qtyExpr: "1.2*2.4", qtyPerCopy: 2.88, copies: 1, qty: 2.88, price: 30, amount: 86.4, spec: "" }],
      total: 86.4,
      missing: ["覆膜"],
    });
    expect(draft.note).toContain("「覆膜」在货品档案里没找到对应项目");
  });

  // Counted from Tuesday at ten: four in the afternoon is still to come and stays on the 10th,
  // nine in the morning is over and becomes the 11th. A time gives a due date only when it belongs
  // to the goods being fetched or wanted. When the customer came in, paid, or is to be called back
  // sets none, and neither does 晚上 in a wish about how the print should look.
  test.each([
    ["名片200张，下午四点来拿", "2026-03-10 16:00"],
    ["名片200张，上午九点来取", "2026-03-11 09:00"],
    ["早上来了个客户，要名片200张", ""],
    ["上午拿走名片200张", ""],
    ["名片200张，他下午过来取", "2026-03-10 15:00"],
    ["名片200张，今天先付50", ""],
    ["名片200张 下午5点", "2026-03-10 17:00"],
    ["名片200张 明天回他", ""],
    ["名片200张，晚上要看得清", ""],
    ["名片200张，他明天来付钱拿走", "2026-03-11 18:00"],
  ])("%s is wanted the next time that it is so late", (text, deliveryAt) => {
    expect(draftOf(text).deliveryAt).toBe(deliveryAt);
  });

  // How much of one piece, how many of them, and what both are together.
  test.each([
    ["KT板 60×90cm 5张", BOARD, ["0.6*0.9", 5, 2.7, ""]],
    ["KT板 12.5平米", BOARD, ["12.5", 1, 12.5, ""]],
    ["KT板5张", BOARD, ["1", 5, 5, ""]],
    ["KT板1米2乘2米4两块", BOARD, ["1.2*2.4", 2, 5.76, ""]],
    ["宽1米长2米的KT板", BOARD, ["1*2", 1, 2, ""]],
    ["KT板长两米，宽度要八十", BOARD, ["0.8*2", 1, 1.6, ""]],
    ["名片200张 9×5.4cm", CARD, ["1", 200, 200, "铜版纸 9×5.4cm"]],
    ["条幅10米", BANNER, ["10", 1, 10, ""]],
    ["KT板1×2米 85块 现金", BOARD, ["1*2", 1, 2, ""]],
    ["0.7×5米的条幅两条", BANNER, ["5", 2, 10, "0.7×5米"]],
    ["打印黑白200份每份30页", SHEET, ["30", 200, 6000, ""]],
    ["黑白打印5份，每份300张", SHEET, ["300", 5, 1500, ""]],
    ["黑白打印20张，3份", SHEET, ["20", 3, 60, ""]],
    ["标书5本，每本200页黑白", SHEET, ["200", 5, 1000, ""]],
    ["标书4本，每本150张A4黑白打印", SHEET, ["150", 4, 600, ""]],
    ["打印论文，A4黑白，四十二页，要打印两份", SHEET, ["42", 2, 84, ""]],
    ["三个文件，10页、6页、22页，全部黑白打两份", SHEET, ["38", 2, 76, ""]],
    ["打印A4黑白，底图12张，每张印4份", SHEET, ["12", 4, 48, ""]],
    ["黑白打印，正好印一令纸，也就是500张", SHEET, ["1", 500, 500, ""]],
    ["设计费200", goods("设计费", "次", 100), ["1", 1, 1, ""]],
    ["画册32页2本", goods("画册", "本", 18), ["1", 2, 2, "32页"]],
    ["黑白打印25张一套，共3套", SHEET, ["25", 3, 75, ""]],
    ["条幅俩，每条5米", BANNER, ["5", 2, 10, ""]],
    ["手提代2个", goods("手提袋", "个", 4), ["1", 2, 2, ""]],
    ["条幅5米，写 热烈庆祝开业三周年", BANNER, ["5", 1, 5, "热烈庆祝开业三周年"]],
    ["发光字“王记烧烤”", goods("亚克力发光字", "个", 180), ["1", 4, 4, "王记烧烤"]],
    ["写真3×2米", goods("写真喷绘", "平方米", 28), ["3*2", 1, 6, ""]],
    ["条幅2条，每条5米", BANNER, ["5", 2, 10, ""]],
    ["KT板60公分见方4块", BOARD, ["0.6*0.6", 4, 1.44, ""]],
    ["展板一共10块，都是80×120的KT板", BOARD, ["0.8*1.2", 10, 9.6, ""]],
    ["KT板，直径60公分，宣传栏换内容用，要4块", BOARD, ["0.6*0.6", 4, 1.44, ""]],
    ["条幅“开业大吉”5米", BANNER, ["5", 1, 5, "开业大吉"]],
    ["一份25页，黑白双面打10份", goods("黑白打印，双面", "张", 0.4), ["13", 10, 130, ""]],
    ["打印装订3本，每本100页", SHEET, ["100", 3, 300, ""]],
    ["KT板1.5乘80公分", BOARD, ["1.5*0.8", 1, 1.2, ""]],
    ["KT板1米2乘80", BOARD, ["1.2*0.8", 1, 0.96, ""]],
    ["名片2", BOXED, ["1", 2, 2, ""]],
    ["册子50本", goods("画册", "本", 18), ["1", 50, 50, ""]],
    ["试卷300份，每份4页，双面", goods("黑白打印，双面", "张", 0.4), ["2", 300, 600, ""]],
    ["名片x2", BOXED, ["1", 2, 2, ""]],
    ["名片2k张", CARD, ["1", 2000, 2000, "铜版纸"]],
    ["黑白打印30页", SHEET, ["30", 1, 30, ""]],
    ["帮王姐开一张单 黑白打印30张", SHEET, ["1", 30, 30, ""]],
    ["黑白打印 1-200页 3份", SHEET, ["200", 3, 600, ""]],
    ["KT板15×20 4块", BOARD, ["0.15*0.2", 4, 0.12, ""]],
    ["KT板八十乘一百二三块", BOARD, ["0.8*1.2", 3, 2.88, ""]],
    ["KT板80 120 两块", BOARD, ["0.8*1.2", 2, 1.92, ""]],
    ["三本八十页的资料", SHEET, ["80", 3, 240, ""]],
    ["条幅十二米七十公分宽", BANNER, ["12", 1, 12, ""]],
    ["打二十张黑的", SHEET, ["1", 20, 20, ""]],
    ["KT板90乘一米二6块", BOARD, ["0.9*1.2", 6, 6.48, ""]],
    ["标书两套，一套3本，每本150页黑白", SHEET, ["150", 6, 900, ""]],
    ["论文58页，A4黑白，要装订，老师一本自己一本", SHEET, ["58", 2, 116, ""]],
    ["做个水晶字，六个字", goods("水晶字", "个", 25), ["1", 6, 6, ""]],
    ["水晶字 诚信为本 4个字 一个字一个", goods("水晶字", "个", 25), ["1", 4, 4, "诚信为本"]],
    ["营业执照过塑两张", goods("过塑", "张", 2), ["1", 2, 2, ""]],
    ["毕业照过速20张", goods("过塑", "张", 2), ["1", 20, 20, ""]],
    ["菜单要封塑，十八张", goods("过塑", "张", 2), ["1", 18, 18, ""]],
    ["资料一共8页，订成一本", goods("装订", "本", 5), ["1", 1, 1, ""]],
    ["有人拿六张照片来过塑", goods("过塑", "张", 2), ["1", 6, 6, ""]],
    ["阿姨拿了孙子的三张奖状来过塑，又买了5个信封", goods("过塑", "张", 2), ["1", 3, 3, ""]],
    ["营业执照正副本各过塑一张", goods("过塑", "张", 2), ["1", 2, 2, ""]],
    ["那俩展架破了，换三个新易拉宝", goods("易拉宝", "套", 100), ["1", 3, 3, ""]],
    ["水晶字6个，30公分", goods("水晶字", "个", 25), ["1", 6, 6, "30公分"]],
  ])("%s becomes a line", (text, one, line) => {
    // Each row brings the single product it needs, so the row tests measuring and not the choice
    // between products.
    const { items } = draftOf(text, [one]);
    // The parts must multiply up. Twenty-five pages on both sides need 13 sheets, the odd page
    // taking a whole one, and ten copies make 130. A diameter of 60公分 is charged as the square
    // 0.6*0.6. In 1.5乘80公分 each number gets the unit that makes sense, 1.5 metres by 0.8. Quoted
    // text for letters sold by the piece is counted, so four characters are four pieces. Comparing
    // with a list of one line also catches a number that slipped into a second line.
    expect(items.map(({ qtyExpr, copies, qty, spec }) => [qtyExpr, copies, qty, spec])).toEqual([line]);
  });

  test("takes the shop's own product of that name before a built-in one", () => {
    const prints = { ...goods("黑白打印，A4，单面", "张", 0.2), builtin: true };
    const names = ["A4黑白复印100张", "A4黑白打印100张"].map(
      (text) => draftOf(text, [prints, goods("A4黑白复印", "张", 0.25)]).items[0]?.name,
    );
    // The own entry is for copying, so it wins only where copying was said. For printing its name
    // does not fit, and the built-in product is taken rather than a near miss.
    expect(names).toEqual(["A4黑白复印", "黑白打印，A4，单面"]);
  });

  test("takes the service's number where none was told", () => {
    // The picked quantity of 4 only fills a gap. As soon as the sentence has a number of its own,
    // here 2平米, that one counts, so a number from outside can never overrule what was said.
    const qtyOf = (text: string) => draftOf(text, [BOARD], [{ productId: BOARD.id, qty: 4 }]).items[0]?.qty;
    expect([qtyOf("KT板"), qtyOf("KT板2平米")]).toEqual([4, 2]);
  });

  test.each(["名片3盒，送5个信封", "信封5个不要钱，名片3盒", "名片3盒 再送他5个信封，信封不要钱"])(
    "%s gives the envelopes away",
    (text) => {
      const { items, total, missing } = draftOf(text, [BOXED, goods("信封", "个", 0.6)]);
      // Sorted, because one of the sentences names the envelopes first and the order is not what
      // this checks. A gift remains a line with its quantity of 5 at price 0, so it is seen on the
      // order while the total stays at 3 × 30 = 90. The usual 0.6 apiece must not come back, and
      // 不要钱 must not spread to the boxes.
      const lines = items.map(({ name, qty, price }) => `${name} ${qty} ${price}`).sort();
      expect([lines, total, missing]).toEqual([["信封 5 0", "名片 3 30"], 90, []]);
    },
  );

  // Nothing that was said is dropped in silence.
  test.each([
    ["名片500张", [BOXED], ["数量"], "「名片」按盒卖"],
    ["名片0盒", [BOXED], ["数量"], "「名片」按盒卖"],
    ["做KT板", [BOARD], ["尺寸"], ""],
    ["要做名片，多少盒他还没说", [BOXED], ["数量"], "「名片」还没说要几盒"],
    ["要五百个打火机印上店名，再加3盒名片", [BOXED], ["打火机"], ""],
    ["KT板60×90 2块，聘书50本", [BOARD], ["聘书"], "「聘书」在货品档案里没找到"],
    ["黑白打印100张，封面用彩色卡纸", [SHEET], [], "「封面用彩色卡纸」没有算进去"],
    ["铜版纸名片3盒", [BOXED], [], "「铜版纸」没有算进去"],
    ["名片3盒，每张1块，已付100", [BOXED], [], "**你说的「每张1块、已付100」还没有算进去"],
    ["打印A4 5张", [SHEET], ["黑白还是彩色"], ""],
    ["做一条条幅10米和5个条幅架", [BANNER], ["条幅架"], ""],
    ["横幅架2个，名片3盒，开在一张单子上", [BOXED], ["横幅架"], ""],
    ["名片3盒，157克铜版纸，双面", [BOXED], [], "「铜版纸、157、双面」没有算进去"],
    ["KT板4×2.5米 四周打扣", [BOARD], ["打扣"], ""],
    ["名片3盒，U盘里有图", [BOXED, goods("定制U盘", "个", 38)], [], ""],
    ["名片45盒，其中5盒急着要", [BOXED], [], "「5盒」没有算进去"],
    ["名片45盒，其中5盒不算急", [BOXED], [], "「5盒」没有算进去"],
    ["名片45盒，有5盒下周才要", [BOXED], [], "「5盒」没有算进去"],
    ["名片45盒，有5盒印歪了不收他钱", [BOXED], [], "数量是算出来的：45－5"],
    ["黑白打印100张，彩色封面", [SHEET], [], "「彩色封面」没有算进去"],
    ["黑白打印100张，本来说要覆膜，那就不覆了", [SHEET], [], ""],
    ["名片，甲方8盒，乙方2盒", [BOXED], [], "数量是算出来的：8＋2"],
    ["名片3盒，一盒300", [BOXED], [], "按 300.00 一盒算，平时是 30.00"],
    ["名片3盒，挂账，开发票", [BOXED], [], "请打开「是否开票」"],
    ["名片3盒，他还想顺便配把钥匙", [BOXED], [], "「钥匙」没有算进去"],
    ["名片3盒，外加一瓶水", [BOXED], ["水"], "「水」在货品档案里没找到"],
    ["黑白A4打印三张，一瓶水", [SHEET], ["水"], "「水」在货品档案里没找到"],
    ["打三张黑白A4，还拿了两支中性笔", [SHEET], ["中性笔"], "「中性笔」在货品档案里没找到"],
    ["名片3盒，要是后天能取就印5盒", [BOXED], [], "「要是后天能取就印5盒」没有算进去"],
    ["名片3盒，其中1盒烫金", [BOXED], ["烫金"], "「烫金」在货品档案里没找到"],
    ["名片3盒，便宜点", [BOXED], [], "你说的「便宜点」还没有算进去"],
    ["黑白打印3张，一包餐巾纸", [SHEET, goods("A4复印纸", "包", 22)], ["餐巾"], ""],
    ["背胶300×400一张", [goods("背胶", "平方米", 50)], [], "300×400 没说单位，先按厘米算。**如果是毫米，"],
  ])("%s names what is open", (text, products, missing, note) => {
    const draft = draftOf(text, products);
    // One line is expected in each row, so an unknown thing may not appear as a line or push out
    // the one that was matched. What keeps the order from being complete goes into missing; what
    // was merely not counted goes into the note alone. A blank note text matches any note, so
    // those rows check the missing list only. For five spoilt boxes the note shows the sum, 45－5,
    // while five urgent ones of 45 change no quantity and are only mentioned.
    expect([draft.items.length, draft.missing, draft.note]).toEqual([1, missing, expect.stringContaining(note)]);
  });

  // The same number said twice in digits and in words is one number repeated for clearness. The
  // word 再来 turns it into a second order, which stays a line of its own.
  test.each([
    ["黑白打印500张，五百张", [500]],
    ["黑白打印500张，再来五百张", [500, 500]],
  ])("%s counts a number once that is said again", (text, pieces) => {
    expect(draftOf(text, [SHEET]).items.map(({ qty }) => qty)).toEqual(pieces);
  });

  test.each([
    ["名片3盒，收了200", ["你说的「收了200」还没有算进去，请填上。", "收的比按单价算的多，请核对单价和数量。"]],
    ["名片3盒，便宜点", ["你说的「便宜点」还没有算进去，请填上。"]],
    ["名片3盒，再要五百个打火机", ["还缺：打火机。"]],
    ["名片3盒，现金付清", undefined],
  ])("%s leaves to order entry what it cannot settle", (text, texts) => {
    // The draft is passed through the reader that order entry uses, so the open points are those
    // that survive the hand-over. With 3 × 30 = 90, a receipt of 200 raises two points: it has not
    // been entered, and it is more than the goods cost. A plain full payment leaves nothing open.
    const handed = readOrderDraft(draftOf(text, [BOXED]));
    expect(handed && openPointsOf(handed)?.texts).toEqual(texts);
  });

  // The goods cost 90 throughout, and the amounts follow from that: half is 45, and 还差20 means 70
  // was paid. 付了50还差40 fits 90 and is taken as 50. The word 先记着 is credit only after a reason such
  // as having no money with him; at the start of the sentence it just means to write the order
  // down. Deposit money followed by another way gives two entries of rest, and their order tells
  // which is used up first.
  test.each([
    ["名片3盒，收了40块现金", ["现金 40"]],
    ["名片3盒，收定金30，支付宝", ["支付宝 30"]],
    ["名片3盒，现金付30", ["现金 30"]],
    ["名片3盒，付了50还差40", [" 50"]],
    ["名片3盒，付了50，剩下的来拿的时候再给", [" 50"]],
    ["名片3盒，还差20没给", [" 70"]],
    ["名片3盒，先付一半微信", ["微信 45"]],
    ["名片3盒，定金30支付宝", ["支付宝 30"]],
    ["名片3盒，微信先转了50，剩下的欠着", ["微信 50"]],
    ["名片3盒，对公转账已付", ["银行转账 rest"]],
    ["名片3盒，付清了", [" rest"]],
    ["名片3盒，先欠着，下次给现金", ["月结挂账 rest"]],
    ["名片3盒，他没带钱，先记着", ["月结挂账 rest"]],
    ["名片3盒，费用尚未付", ["月结挂账 rest"]],
    ["先记着，名片3盒", []],
    ["名片3盒，押了30，剩下六十拿货的时候给", [" 30"]],
    ["名片3盒，今天就得挂上", []],
    ["名片3盒，现金20支付宝30", ["现金 20", "支付宝 30"]],
    ["名片3盒，付了20现金，剩下的微信付了", ["现金 20", "微信 rest"]],
    ["名片3盒，现金30，剩下微信付清了", ["现金 30", "微信 rest"]],
    ["名片3盒，一半现金一半微信", ["现金 45", "微信 45"]],
    ["名片3盒，先付20块现金，再付30块微信", ["现金 20", "微信 30"]],
    ["名片3盒，先用预存，不够的微信付", ["预存 rest", "微信 rest"]],
    ["名片3盒，预存抵扣，差的微信付了", ["预存 rest", "微信 rest"]],
    ["名片3盒，预存扣24.8，剩下微信付了", ["预存 24.8", "微信 rest"]],
    ["名片3盒，钱从预存里扣", ["预存 rest"]],
    ["名片3盒，钱从她们存的里头扣", ["预存 rest"]],
  ])("%s tells what was paid, and how", (text, paid) => {
    const draft = draftOf(text, [BOXED]);
    expect([paidIn(draft), draft.items.length]).toEqual([paid, 1]);
    // Ways of payment are for the books. A clause that was only half understood would otherwise
    // end up in the text that is printed for the customer.
    expect(draft.requirement).not.toMatch(/预存|微信|现金/);
  });

  // 块 is both a piece and a yuan, and the rest of the sentence has to decide. 60×90 2块 is two
  // boards, 2 × 0.54 × 30 = 32.4. In 三块, 两块, 一共五块 the last is again a count, so the boards come to
  // 48.6 + 57.6 = 106.2 and nobody is charged five yuan. Money handed over less the change is what
  // was paid: 50 − 8 = 42 for six metres at 7.
  test.each([
    ["1块60乘90的KT板，20块现金收了", 20, ["现金 rest"]],
    ["KT板60×90 2块 现金", 32.4, ["现金 rest"]],
    ["KT板两块，60×90，30块没给", 30, ["月结挂账 rest"]],
    ["KT板60×90的三块，80×120的两块，一共五块", 106.2, []],
    ["名片500张，800块包干，先给300", 800, [" 300"]],
    ["名片100张，40块收现金", 40, ["现金 rest"]],
    ["30块钱做了2块60×90的KT板，微信", 30, ["微信 rest"]],
    ["条幅6米，给了50找8块", 42, [" 42"]],
    ["灯笼20个，300块", 300, []],
    ["条幅10米，70块，运费10块，先欠着", 80, ["月结挂账 rest"]],
    ["条幅10米，60块，运费10块，一共70块微信付清", 70, ["微信 rest"]],
    ["条幅10米，一共60块，含运费10块", 60, []],
    ["条幅10米，70块，名片100张40块，跑腿费8块", 118, []],
    ["装订3本论文，30块，支付宝付清", 30, ["支付宝 rest"]],
    ["条幅10米70块微信付了，安装费30先欠着", 100, ["微信 70"]],
    // Of 25 boards nobody has said what they cost.
    ["KT板25块，微信收了", 750, ["微信 null"]],
  ])("%s comes to %d", (text, asked, paid) => {
    // The field due is set only where the amount asked for differs from the sum of the lines, so
    // the total stands in for it otherwise.
    const { due, total, payments = [] } = draftOf(text);
    expect([due ?? total, paidIn({ payments })]).toEqual([asked, paid]);
  });

  test.each([
    ["名片3盒，付了30，尾款50下周给", "付了30、尾款50"],
    ["名片3盒，收了200", "收了200"],
    ["名片3盒，现金付了60，微信付了50", "现金付了60、微信付了50"],
    ["名片3盒，定金微信付了", "微信付了"],
    ["名片3盒，剩下的微信付了", "剩下的微信付了"],
    ["名片3盒，抹零，现金付清", "抹零、现金付清"],
  ])("%s is not paid in full, and the note names what is left to the user", (text, left) => {
    // Against a price of 90, 30 with 50 outstanding makes 80, and 60 with 50 makes 110. Such
    // figures may not be accepted or rounded into a full payment.
    const draft = draftOf(text, [BOXED]);
    // A payment that is kept has to carry null as its amount. A draft with no payment passes as
    // well, since every holds for an empty list, so it is the check of the note that proves the
    // words were not lost.
    expect(paidIn(draft).every((paid) => paid.endsWith(" null"))).toBe(true);
    expect(draft.note).toContain(`「${left}」还没有算进去`);
  });

  test("抹零 takes off what is below a yuan", () => {
    // Three boxes at 30.5 are 91.5. The lines keep that total and only due drops to 91, so the
    // reduction stays visible, and the full payment is still written as rest and follows the lower
    // sum.
    expect(draftOf("名片3盒，每盒30块5，抹零，现金付清", [BOXED])).toMatchObject({
      total: 91.5,
      due: 91,
      payments: [{ way: "现金", amount: "rest" }],
    });
  });

  test.each(["名片3盒 单价28 备注走顺丰", "备注：走顺丰，名片3盒"])("%s has a remark", (text) => {
    // The remark may stand behind or before the goods. It ends where the order begins, is kept out
    // of the requirement, and does not disturb the count of three.
    expect(draftOf(text, [BOXED])).toMatchObject({ remark: "走顺丰", requirement: "", items: [{ qty: 3 }] });
  });

  // 2026-03-10 is a Tuesday.
  test.each([
    ["昨天做了名片3盒", "2026-03-09", ""],
    ["补一单昨天的 名片3盒", "2026-03-09", ""],
    ["3月2号拿了3盒名片", "2026-03-02", ""],
    ["上周五做了名片3盒", "2026-03-06", ""],
    ["名片3盒，今天的单", undefined, ""],
    ["名片3盒，周五取", undefined, "2026-03-13 18:00"],
    ["昨天说要名片3盒，明天取", undefined, "2026-03-11 18:00"],
    ["昨天入职3个人，要名片3盒", undefined, ""],
    ["早上送来的稿子，名片3盒", undefined, ""],
    ["今天忙死了，名片3盒", undefined, ""],
    ["名片3盒，二十号要挂起", undefined, "2026-03-20 18:00"],
    ["下午两点来电话，明天要名片3盒", undefined, "2026-03-11 18:00"],
    ["还差3盒名片明天给", undefined, "2026-03-11 18:00"],
    ["名片3盒，30号开业", undefined, ""],
    ["名片3盒 明天下午拿 钱还没给", undefined, "2026-03-11 15:00"],
  ])("%s is of the day %s, and due %s", (text, businessDate, deliveryAt) => {
    // A past day dates the order only if the work was done or the goods were taken then. A day on
    // which something was merely said or happened leaves businessDate undefined, as does today,
    // and a coming day on which the goods are wanted becomes the due date.
    const draft = draftOf(text, [BOXED]);
    expect([draft.businessDate, draft.deliveryAt]).toEqual([businessDate, deliveryAt]);
    // Picks out the day that the note could not place. The empty list covers a note without that
    // phrase, so open is then undefined instead of the destructuring failing.
    const [, open] = /「([^」]+)」没有算进去，带入开单后请核对日期/.exec(draft.note) ?? [];
    // The expected word is taken from the row's own sentence: 昨天 when 说 follows, or 30号. For other
    // rows the pattern finds nothing, so the note must not ask about any date there.
    expect(open).toBe(/昨天(?=说)|30号/.exec(text)?.[0]);
  });

  // It is printed for the customer: no prices, and no number that its line may change.
  test.each([
    ["名片3盒圆角，加急，打九折，挂账", "圆角，加急"],
    ["名片3盒 四边留白3公分 总共80", "四边留白3公分"],
    ["名片3盒，30一盒，明天要", ""],
    ["名片3盒 人在等", "人在等"],
    ["王老师打电话来说公司搞活动，名片3盒，急", "急"],
    ["名片3盒，客人说颜色深一点，我说行", "颜色深一点"],
    ["名片3盒，本来90，收他80", ""],
    ["名片3盒，名片要圆的", "名片要圆的"],
    ["名片3盒，这人真抠", ""],
    ["名片3盒，下周要", "下周要"],
    ["名片3盒，后天上午10点送货", "送货"],
    ["名片3盒，明天送到前台", "送到前台"],
    ["名片3盒，送3号楼706室", "送3号楼706室"],
    ["标牌8块，单价42.5", ""],
    ["名片3盒，要发票", "要发票"],
    ["名片3盒，做好了发QQ给周老师", "做好了发QQ给周老师"],
    ["名片3盒，发到她邮箱", "发到她邮箱"],
    ["送到火锅店那边，名片3盒", "送到火锅店那边"],
    ["名片3盒，明天要，做好了打电话给周老师", "做好了打电话给周老师"],
    ["他们搬办公室要名片三盒他说上次那个颜色就行", "上次那个颜色就行"],
  ])("%s is to be made so: %s", (text, requirement) => {
    // A clause loses what already has a field and keeps the remainder: of 后天上午10点送货 only 送货 is
    // left, as the day went into the due date. 下周要 stays whole because it names no day that could
    // be stored. Talk about the customer, prices and the reason for the order drop out, while
    // where to deliver and whom to call stay, since somebody has to act on them.
    expect(draftOf(text, [BOXED]).requirement).toBe(requirement);
  });

  test.each([
    ["打印简历5份", "简历"],
    ["打印数学卷子50份，2毛一张", "数学卷子"],
    ["标书，黑白打印，每本150页，做8本", "标书"],
    ["身份证复印5张，户口本复印2张", "身份证，户口本"],
  ])("%s names what is printed: %s", (text, requirement) => {
    // The product line only says that something is printed, so what it is has to be kept or two
    // jobs could not be told apart. The words for printing or copying are taken off, and two
    // originals are joined by a comma.
    expect(draftOf(text, [SHEET]).requirement).toBe(requirement);
  });

  test("what is said beside a file keeps no prices either", () => {
    const told = wishesBesideFile("黑白双面打2份，胶装，3毛一张，挂账，一共多少钱");
    // Beside a file there are no lines to hold the number of copies, so 打2份 stays in the text
    // here, while price, credit and the question about the sum are removed.
    expect(told).toEqual({ requirement: "黑白双面打2份，胶装", deliveryAt: "", deliveryText: "" });
    expect(wishesBesideFile("帮我开单，打2份").requirement).toBe("打2份");
    // This function is called without a day, so it counts from the real clock. Only the form of
    // the date and the hour for an afternoon can be checked.
    expect(wishesBesideFile("打2份，明天下午要").deliveryAt).toMatch(/^\d{4}-\d\d-\d\d 15:00$/);
  });

  test.each([
    ["A4黑白30张，我看看，40张", true],
    ["A4黑白46页打3套，其中一套少打6页", true],
    ["名片3盒，再给老王名片2盒", true],
    ["英语卷子45份数学卷子45份，每份2张", false],
    ["正文52页，附录8页，黑白，一共4本", false],
  ])("%s: whether two lines may be one", (text, isAsked) => {
    // Two lines of one product may be a change of mind, as in thirty sheets, let me see, forty.
    // The note then asks, for charging both would be wrong if the second replaced the first. Where
    // the sentence names two different things, such as main text and appendix, there is no doubt
    // and no question.
    expect(draftOf(text, [SHEET, BOXED]).note.includes("有两行")).toBe(isAsked);
  });

  // The copies and the quantity of each line.
  test.each([
    ["做2张60×90cm的KT板和一张1.2×2.4米的", "KT板 2 1.08, KT板 1 2.88"],
    ["KT板60×90两块，120×240，3块", "KT板 2 1.08, KT板 3 8.64"],
    ["标书100页，前20页彩色，其余黑白，装订3本", "黑白打印 3 240, 彩色打印 3 60, 封皮纸装订 3 3"],
    ["论文2本，每本80页，10页彩色，其余黑白", "黑白打印 2 140, 彩色打印 2 20"],
    ["标书装订，每本150张纸，装订三本", "封皮纸装订 3 3"],
    ["条幅10条，每条里头塞一张名片", "条幅 10 10, 名片 10 10"],
    ["十六楼要一条恭贺新禧的条幅，六米长", "条幅 1 6"],
    ["条幅70cm宽 5.5m一条 要2条", "条幅 2 11"],
    ["散客一笔：名片3张、条幅10米", "名片 3 3, 条幅 1 10"],
    ["A4黑白120页=60张纸", "黑白打印 1 120"],
    ["10个牌子，40乘60的，一块85，做好送去，运费20", "牌子 10 10, 运费 1 1"],
    ["KT板1200×2400一块，600×900两块", "KT板 1 2.88, KT板 2 1.08"],
    ["KT板宽600高900两块", "KT板 2 1.08"],
    ["KT板宽80长3一块", "KT板 1 2.4"],
    ["条幅宽700长8000一条", "条幅 1 8"],
    ["做3块KT板，60×90两块，120×240一块", "KT板 2 1.08, KT板 1 2.88"],
    ["KT板两块，60×90和120×240", "KT板 1 0.54, KT板 1 2.88"],
    ["KT板60×90两块120×240三块", "KT板 2 1.08, KT板 3 8.64"],
    ["做3张60×90cm的KT板，再加名片500张", "KT板 3 1.62, 名片 500 500"],
    ["KT板和名片各2张", "KT板 2 2, 名片 2 2"],
    ["户内和户外的KT板各2张", "KT板 2 2, KT板 2 2"],
    ["2块KT板3张名片", "KT板 2 2, 名片 3 3"],
    ["KT板 60×90 三张 名片 500张", "KT板 3 1.62, 名片 500 500"],
    ["一张KT板和两张名片，60×90cm", "KT板 1 0.54, 名片 2 2"],
    ["做一条0.7×5米的条幅，2张KT板", "条幅 1 5, KT板 2 2"],
    ["做10张KT板，60×90，4张双面的", "KT板 6 3.24, KT板 4 2.16"],
    ["KT板2张：60×80和80×100各一张", "KT板 1 0.48, KT板 1 0.8"],
    ["A4黑白打印100张，里面20张换彩色", "黑白打印 80 80, 彩色打印 20 20"],
    ["名片打样1张，再印200张", "名片 1 1, 名片 200 200"],
    ["1、KT板5张 2、名片2张", "KT板 5 5, 名片 2 2"],
    [
      "做：1、试卷A4黑白500张 2、答题卡A4黑白120张 3、奖状90张1块5一张",
      "黑白打印 500 500, 黑白打印 120 120, 奖状 90 90",
    ],
    ["名片2张 彩色打印20张", "名片 2 2, 彩色打印 20 20"],
    ["名片2张，A4黑白60张，KT板5张", "名片 2 2, 黑白打印 60 60, KT板 5 5"],
    [
      "做\n序号 项目 规格 数量 单价 金额\n1 试卷 A4黑白 300 0.20 60.00\n2 奖状 双面 90 1.50 135.00\n合计 195.00",
      "黑白打印 300 300, 奖状 90 90",
    ],
    ["品名\t规格\t数量\t单位\n名片\t\t200\t张\nKT板\t60×90\t3\t块\n谢谢", "名片 200 200, KT板 3 1.62"],
    ["名片加绳子80张", "名片 80 80"],
    ["条幅3条，条幅每条8米", "条幅 3 24"],
    ["KT板5张不要钱 名片2张", "KT板 5 5, 名片 2 2"],
    ["条幅3条，一条5米", "条幅 3 15"],
    ["60宽的条幅3条，一条5米", "条幅 3 15"],
    ["KT板60乘90，啊？改80乘120？行，还是两块", "KT板 2 1.92"],
    ["条幅10米的3条，8米的2条，6米的1条", "条幅 3 30, 条幅 2 16, 条幅 1 6"],
    ["条幅两条，一条6米一条9米，6米的写开业大吉，9米的写欢迎光临", "条幅 1 6, 条幅 1 9"],
    ["条幅一条5米，做3条", "条幅 3 15"],
    ["条幅十二米，分三条，每条四米", "条幅 3 12"],
    ["60×90的KT板和KT板各一块", "KT板 1 0.54, KT板 1 0.54"],
    ["名片200张，再多印两百张备用", "名片 200 200, 名片 200 200"],
    ["四个班，每班50张名片", "名片 200 200"],
    ["KT板3张，名片2张，每张配一条条幅5米", "KT板 3 3, 名片 2 2, 条幅 5 25"],
    ["名片30张，每张加一条条幅5米", "名片 30 30, 条幅 30 150"],
    ["名片30张，每张加一根挂绳", "名片 30 30"],
    ["单黑30彩色5张", "黑白打印 30 30, 彩色打印 5 5"],
    ["名片10张，送2张", "名片 10 10"],
    ["名片跟条幅各一套，每套18张", "名片 1 18, 条幅 1 1"],
    ["名片101到112，一间一张", "名片 12 12"],
    ["名片10张，运费15", "名片 10 10, 运费 1 1"],
    ["名片10张，多收他五十加急费", "名片 10 10, 加急费 1 1"],
    ["打A4黑白100张，20块，运费8块", "黑白打印 100 100, 运费 1 1"],
    ["KT板长3米高1米2", "KT板 1 3.6"],
    ["KT板，高1米2，长3米", "KT板 1 3.6"],
    ["名片3张，王总2张李总1张", "名片 3 3"],
    ["名片10张，不要KT板", "名片 10 10"],
    ["名片廿五张", "名片 25 25"],
    ["名片 甲方3张 监理1张", "名片 4 4"],
    ["名片 张三2张 李四3张", "名片 5 5"],
    ["名片五千张，先做两千五，半个月后再两千五", "名片 5000 5000"],
    ["俩班，一个班四十五个学生，一人一张名片", "名片 90 90"],
    ["名片3张，KT板先不做了", "名片 3 3"],
    ["客人拿KT板来打的，名片3张", "名片 3 3"],
    ["名片 男8张女6张", "名片 14 14"],
    ["名片设计费100，印20张", "名片 20 20, 设计费 1 1"],
    ["名片不做了，改做KT板2块，60×90", "KT板 2 1.08"],
    ["KT板不做了，改成条幅5米", "条幅 1 5"],
    ["论文65页黑白，封面彩打一张，一共四本", "黑白打印 4 260"],
    ["要名片，一等奖10张，二等奖20张", "名片 30 30"],
    ["名片 一楼3张 二楼2张", "名片 5 5"],
    ["二楼的名片3张，聘书5张", "名片 3 3"],
    ["名片一沓50张，要三沓", "名片 3 150"],
    ["名片100张 哦不对 150张", "名片 150 150"],
    ["名片3张，说错了，KT板2张", "KT板 2 2"],
    ["名片20张，不是30张", "名片 20 20"],
    ["名片20张，打错了，25张", "名片 25 25"],
    ["名片20张，哎不对，他又改口说25张，按25开", "名片 25 25"],
    ["做条幅五米嗯算了条幅不要了换成名片五十张", "名片 50 50"],
    ["名片3张，KT板2张，算了KT板先不要了", "名片 3 3"],
    ["整四块KT板，六十乘九十的", "KT板 4 2.16"],
    ["大班有24个孩子，每人要一张名片和一块60×90的KT板", "名片 24 24, KT板 24 12.96"],
    ["三种卷子，每种都是4张A4黑白，每种印50份", "黑白打印 150 600"],
    ["名片400张，一半双面一半单面", "名片 200 200, 名片 200 200"],
    ["名片20pcs，KT板3pcs", "名片 20 20, KT板 3 3"],
    ["横幅15米，就是7块的那种条幅", "条幅 1 15"],
    ["名片64张，覆膜他们自己弄", "名片 64 64"],
    ["名片3张，我数过了，怕孩子弄湿了", "名片 3 3"],
    ["名片10张，KT板2块，各加一个备用", "名片 11 11, KT板 3 3"],
    ["名片冠亚季军各12张", "名片 36 36"],
    ["参赛证180张，A4彩打，一张纸排4张", "彩色打印 1 45"],
    ["发货单50张，收货单30张，A4黑白", "黑白打印 50 50, 黑白打印 30 30"],
    ["打印85张，60张黑白，剩下的彩色", "彩色打印 25 25, 黑白打印 60 60"],
    ["打印100份，每份三页，前两页黑白，最后一页彩色", "黑白打印 100 200, 彩色打印 100 100"],
    ["两份材料，一份40页，一份26页，A4彩色", "彩色打印 1 40, 彩色打印 1 26"],
    ["三本标书，一本40页，两本60页，A4黑白", "黑白打印 1 40, 黑白打印 2 120"],
    ["打8份，每份6页，黑白，覆膜", "黑白打印 8 48"],
    ["A4黑白100张，前10张彩色，打两份", "黑白打印 2 180, 彩色打印 2 20"],
    ["身份证户口本各复印三份，黑白", "黑白打印 6 6"],
    ["条幅四米，要两条，一共八米", "条幅 2 8"],
    ["条幅两条，每条三米半", "条幅 2 7"],
    ["名片，名字：陈刚、李梅、王勇", "名片 3 3"],
    ["小两口来印名片，一人一张", "名片 2 2"],
    ["名片十二张，四张贴大厅，剩下的贴电梯", "名片 12 12"],
    ["门口换张新的名片", "名片 1 1"],
    ["客户说KT板太薄，换成名片，做四张", "名片 4 4"],
    ["名片，二楼八间三楼九间，一间一张", "名片 17 17"],
    ["名片，景点照片全换掉，印20张", "名片 20 20"],
    ["客户原来要三张名片，现在只要两张了", "名片 2 2"],
    ["名片：族长、书记、会计，一人一张", "名片 3 3"],
    ["资料A4黑白三本，分别80页、120页、150页", "黑白打印 1 80, 黑白打印 1 120, 黑白打印 1 150"],
    ["论文三本，50页黑白5页彩色", "黑白打印 3 150, 彩色打印 3 15"],
    ["聘书50本，8块一本", "聘书 50 50"],
    ["名片要五打", "名片 60 60"],
    ["招工启事五十张，要八开的纸，黑白", "黑白打印 50 50"],
    ["条幅10米，跟他说六块五一米", "条幅 1 10"],
    ["条幅三十尺", "条幅 1 10"],
    ["条幅一丈二尺", "条幅 1 4"],
    ["条副10米", "条幅 1 10"],
    ["娃儿画的画给我彩打出来，A4的，九张，人家站到等", "彩色打印 9 9"],
    ["名片两个孩子一家一张，一共两张", "名片 2 2"],
    ["两包A4纸，再打一百张黑白的", "A4复印纸 2 2, 黑白打印 100 100"],
    ["打A4黑白三百张，再拿两包A4复印纸", "黑白打印 300 300, A4复印纸 2 2"],
    ["刚才来了一位老先生，要打印十二张黑白的，再覆膜两张", "黑白打印 12 12"],
    ["名片，甲方八张，我们老总七张，加起来十五张", "名片 15 15"],
    ["两份合同要打印，一份40页5套，一份26页8套", "黑白打印 5 200, 黑白打印 8 208"],
    ["资料两个文件，一个50页一个96页，A4黑白，各打两份", "黑白打印 2 100, 黑白打印 2 192"],
    ["两个文件，一个18页一个25页，全部A4黑白打出来", "黑白打印 1 18, 黑白打印 1 25"],
    ["一共三份文件，5页、8页、12页，各打10份，A4黑白", "黑白打印 10 250"],
    ["讲义60页，一页纸打4面，A4黑白，30份", "黑白打印 30 450"],
    ["标书打5本，每本60页，每本里有4页彩色，其他都是黑白", "黑白打印 5 280, 彩色打印 5 20"],
    ["合同20页，A4黑白，甲乙双方各留两份", "黑白打印 4 80"],
    ["名片先说要5张，一听能送上楼又说要8张，就按8张算", "名片 8 8"],
    ["名片原来说60张，刚打电话又添了15张", "名片 60 60, 名片 15 15"],
    ["名片300张扎一捆，要4捆", "名片 1200 1200"],
    ["三层楼，每层贴2张指示，KT板60×90", "KT板 6 3.24"],
    ["资料黑白一份12页，班上48个娃儿一人一份", "黑白打印 48 576"],
    ["条幅12米，一条8米一条4米", "条幅 1 8, 条幅 1 4"],
    ["名片500 条幅3米", "名片 500 500, 条幅 1 3"],
    ["课件共36页，第1页到第10页彩打，剩下黑白", "黑白打印 1 26, 彩色打印 1 10"],
    ["资料100页，只打前面20页，黑白", "黑白打印 1 20"],
    ["要名片，8支队，每队4个人，每人一张", "名片 32 32"],
    ["名片一人一张，来宾六桌，每桌十个人，另外还有十二个工作人员", "名片 72 72"],
    ["内科、外科、儿科三个科，每个科名片15张、KT板2块", "名片 45 45, KT板 6 6"],
    ["两个班，一个班32人，一个班28人，名片每人一张", "名片 60 60"],
    ["三楼到五楼，每层六间，一间一张名片", "名片 18 18"],
    ["三个人印名片，一人一张，经理要两张", "名片 5 5"],
    ["两个同学印名片一人一张再打印四张黑白的", "名片 2 2, 黑白打印 4 4"],
    ["三家店各要五张名片再做一条六米的条幅", "名片 15 15, 条幅 1 6"],
    ["名片两张再做两条条幅一条六米一条八米", "名片 2 2, 条幅 1 6, 条幅 1 8"],
    ["二楼要名片三张", "名片 3 3"],
    ["打了三张彩色五张黑白完了又说彩色再来两张", "彩色打印 3 3, 黑白打印 5 5, 彩色打印 2 2"],
    ["来了两个人一个要名片两张一个要黑白打印三张", "名片 2 2, 黑白打印 3 3"],
    ["黑白五十二张彩色六张都是双面还买了张名片", "黑白打印 52 52, 彩色打印 6 6, 名片 1 1"],
    ["印了两张名片，又打了3张黑白A4", "名片 2 2, 黑白打印 3 3"],
    ["论文要四本一本一百二十页黑白单面的带那个封皮纸装订", "黑白打印 4 480, 封皮纸装订 4 4"],
    ["资料黑白，一份35页，领导八份，列席的十二份", "黑白打印 20 700"],
    ["五种口味，头两种各印一百张名片，后三种各印八十张", "名片 200 200, 名片 240 240"],
    ["KT板一百张，名片一百张，算一百套", "KT板 100 100, 名片 100 100"],
    ["名片本来要三张，后来说放不下，就做两张", "名片 2 2"],
    ["名片不是90张，点下来130张，照130张开", "名片 130 130"],
    ["上次印了两千张名片不够发，这次印三千张", "名片 3000 3000"],
    ["名片一个店300张，两个店，要600张", "名片 600 600"],
    ["30个学生一人一张名片，2个老师也一人一张", "名片 32 32"],
    ["他有120箱货，一箱贴四张名片", "名片 480 480"],
    ["KT板40×60公分，一共三块", "KT板 3 0.72"],
    ["一份标书，60页，彩色打印2份", "彩色打印 2 120"],
    ["一份合同复印5份，每份12页，黑白", "黑白打印 5 60"],
    ["A1白图12张，A4黑白15张，A3彩色6张", "CAD白图，A1 12 12, 黑白打印 15 15, 彩色打印 6 6"],
    ["50本装订，每本80张A4黑白", "封皮纸装订 50 50, 黑白打印 50 4000"],
    ["标书5本，装订，每本30页A4黑白", "封皮纸装订 5 5, 黑白打印 5 150"],
    ["画册10本，骑马钉，每本16页彩色", ""],
    ["A3 彩 10\nA4 黑 200", "彩色打印 10 10, 黑白打印 200 200"],
    ["名片1000张，分两次印，每次500", "名片 1000 1000"],
    ["A4黑白，建施12张，结施9张，各来三份", "黑白打印 3 36, 黑白打印 3 27"],
    ["清单A4黑白210张，甲方乙方监理各一份", "黑白打印 3 630"],
    ["标书4本每本86页黑白单面的要装订", "黑白打印 4 344, 封皮纸装订 4 4"],
    ["给张总印名片200张，李总300张", "名片 500 500"],
    ["KT板三个半平方", "KT板 1 3.5"],
    ["KT板，整板8分米乘12分米的来一块", "KT板 1 0.96"],
    ["101到108每间房门口放一张名片", "名片 8 8"],
    ["名片红的要二百张白的要一百张", "名片 300 300"],
    ["名片200张，印错了两张，不收人家钱", "名片 200 200"],
    ["名片2张，还问有没有彩色A4打印，要20张", "名片 2 2, 彩色打印 20 20"],
    ["客户改了三遍，名片定12张", "名片 12 12"],
    ["A4复印纸两箱，一箱是五包", "A4复印纸 10 10"],
    ["A4黑白600张，昨天说的500张不算了", "黑白打印 600 600"],
    ["名片做两张，写“福满楼”三个字", "名片 2 2"],
    ["身份证正反面复印到一张纸上，黑白，要三份", "黑白打印 3 3"],
    ["名片一张多少钱，给我来四张", "名片 4 4"],
    ["要装订，论文，封皮纸的那种，十本", "封皮纸装订 10 10"],
    ["要装订，旧画册，六本", "封皮纸装订 6 6"],
    ["卷宗六本要装订", "封皮纸装订 6 6"],
    ["标书 正1副3 每本20页A4黑白", "黑白打印 4 80"],
    ["要60个名片的外盒，两块一个", "外盒 60 60"],
    ["夫妻俩做名片，一人两张", "名片 4 4"],
    ["名片80张，校长说每个孩子都是一颗闪亮的星", "名片 80 80"],
    ["两个客人一起印名片，一个要8张，一个要7张", "名片 15 15"],
    ["名片9张，安装费另外加两百", "名片 9 9, 安装费 1 1"],
    ["ppt30页，黑白A4，一张纸上放两页，单面就行", "黑白打印 1 15"],
    ["有一对新人要放名片20张", "名片 20 20"],
    ["名片20张，等下又说有两张不要了", "名片 18 18"],
    ["名片1500张，条幅要它的一半", "名片 1500 1500, 条幅 750 750"],
    ["户内KT板60×90两块，户外的同尺寸一块", "KT板 2 1.08, KT板 1 0.54"],
    ["易拉宝换画面，不要架子，3张45一张", "易拉宝换画面 3 3"],
    ["门头发光字6个，480一个", "门头发光字 6 6"],
    ["停车场 反光牌 15个 12一个", "反光牌 15 15"],
    ["KT板 90 120两块 再来一块60 80的", "KT板 2 2.16, KT板 1 0.48"],
    ["KT板 2米 3米的一块", "KT板 1 6"],
    ["条幅 8米 10米 两条", "条幅 1 8, 条幅 1 10"],
    ["标书，封皮纸装订12本，封面彩打24张", "封皮纸装订 12 12, 彩色打印 24 24"],
    ["小陈你好，上回的名片老师们都说不错，这次再做40张，条幅要6米", "名片 40 40, 条幅 1 6"],
    ["那个装订老师们都说不错，这次再做40本，名片2张", "封皮纸装订 40 40, 名片 2 2"],
    ["名片怎么卖，我们参展要4张", "名片 4 4"],
  ])("%s measures each thing by itself", (text, lines) => {
    // Joined into one string, so a missing, extra or reordered line fails as well. Shares are
    // taken off before multiplying: of 100 pages with 20 in colour, three copies are 80 × 3 = 240
    // and 20 × 3 = 60. Several pages on a sheet divide: 60 pages at four a sheet are 15, times 30
    // is 450. Ranges include both ends, so 101到112 is 12. Three 尺 make a metre, so 一丈二尺 is 4.
    // Later words win over earlier ones when they correct them, and add up when they say 再 or 又.
    expect(
      draftOf(text, [
        ...[BOARD, CARD, BANNER, SHEET, goods("彩色打印", "张", 1), goods("A4复印纸", "包", 22)],
        ...[goods("CAD白图，A1", "张", 5), goods("封皮纸装订", "本", 5)],
      ])
        .items.map(({ name, copies, qty }) => `${name} ${copies} ${qty}`)
        .join(", "),
    ).toBe(lines);
  });
});

describe("what was agreed on", () => {
  // The rate is the percentage that is paid, so 80 turns 90 into 72. With no prices agreed for
  // single products, the effect of the rate can be seen by itself.
  const RATED = { prices: [], discountRate: 80 };

  // The sum of the lines, and what order entry will ask for.
  test.each([
    ["名片3盒，25一盒", null, 75, undefined],
    ["名片3盒按25算", RATED, 75, undefined],
    ["名片三盒二十一盒", null, 60, undefined],
    ["三盒名片，说好二十一盒", null, 60, undefined],
    ["名片三盒，每盒二十五", null, 75, undefined],
    ["名片三盒，报他二十五一盒", null, 75, undefined],
    ["名片一盒二十五，明天要", null, 25, undefined],
    ["三盒名片，八十", null, 90, 80],
    ["名片三盒，今天拿走，八十五", null, 90, 85],
    ["名片一盒，送朋友的，二十八", null, 30, 28],
    ["王姐做盒名片，送朋友的，二十八", null, 30, 28],
    ["名片三十", null, 30, undefined],
    ["名片两盒，微信扫了六十", null, 60, undefined],
    ["名片3盒，一共收了他八十五", null, 90, 85],
    ["名片3盒，说好25一盒，一共收75", RATED, 75, undefined],
    ["名片3盒，说好25一盒，一共收70", RATED, 75, 70],
    ["名片3盒，售价改成28", null, 84, undefined],
    ["名片多少一盒，他要3盒", null, 90, undefined],
    ["名片印错了，重印3盒", null, 90, undefined],
    ["名片3盒，单价按25计，不按28", null, 75, undefined],
    ["名片3盒，算便宜点，80吧", null, 90, 80],
    ["名片3盒", RATED, 90, 72],
    ["名片3盒，打九折", null, 90, 81],
    ["名片3盒，每盒名字不一样，价钱一样吧", null, 90, undefined],
    ["名片3盒，一共80块", null, 90, 80],
    ["名片3盒，抹个零收80", null, 90, 80],
    ["名片3盒便宜10块", null, 90, 80],
    ["名片3盒90块，优惠10块，收80块", null, 90, 80],
    ["名片3盒，收了95块", null, 95.01, 95],
    ["名片3盒每盒便宜2块", null, 84, undefined],
    ["名片3盒一共八十", null, 90, 80],
    ["名片3盒 加急 一共多收20", null, 110, undefined],
    ["名片3盒算25", null, 75, undefined],
    ["名片3盒25块，现金付了", null, 75, undefined],
    ["名片10盒5毛，现金付了", null, 5, undefined],
    ["名片3盒，算25，胸牌2个", null, 90, undefined],
    ["名片3盒按二十一盒", null, 60, undefined],
    ["名片三盒便宜点，一盒二十五", null, 75, undefined],
    ["名片3盒给他算了80", null, 90, 80],
    ["名片3盒，整八十块给他算了", null, 90, 80],
    ["名片3盒80", null, 90, 80],
    ["名片3盒，他出70我要85，最后80成交", null, 90, 80],
    ["名片3盒收他七十五，条幅10米收60", null, 135, undefined],
    ["名片3盒，其中一盒打八折", null, 90, undefined],
    ["名片3盒，他杀价到80", null, 90, 80],
    ["名片3盒，条幅10米，条幅打九折", null, 153, undefined],
    ["名片3盒，条幅10米，名片打九折", null, 151, undefined],
    ["名片3盒，条幅10米，条幅打九折", RATED, 160, 128],
    ["名片3盒，客户给了50", null, 90, undefined],
    ["名片3盒 不打折", RATED, 90, undefined],
    ["条幅5米 每米8块 挂账", null, 40, undefined],
    ["条幅3米 一米8块", null, 24, undefined],
    ["条幅3条，每条56元", null, 168, undefined],
    ["条幅5米，每米8块\n名片3盒", null, 130, undefined],
    ["条幅10米，60块", null, 70, 60],
    ["10米条幅60块现金付了", null, 70, 60],
    ["条幅10米 60 微信", null, 70, 60],
    ["条幅10米给了100找30块", null, 70, undefined],
    ["名片20米 每米5块", null, 100, undefined],
    // The customer's rate makes it less already, and is never taken off a price that was agreed on.
    ["名片3盒，一共80块", RATED, 80.01, 80],
    ["名片3盒25一盒，条幅10米", RATED, 160, 128],
    ["名片3盒25一盒，条幅10米", null, 145, undefined],
  ])("%s", (text, customer, total, due) => {
    // Boxes at 30 and banner at 7 make the sums easy to follow: three boxes and ten metres are 90
    // + 70 = 160.
    const products = [BOXED, BANNER];
    const said = parseOrderText(readSentence(text, { products }));
    const lines = draftLines(findOffers(said.items, products), products, customer);
    // A price for one changes the line and so the total; a price for the whole leaves the lines
    // and sets due. 二十一盒 behind three boxes is twenty for one box, hence 60, and not 21 boxes. If
    // more than the list price is asked, the line has to rise: 95 / 3 rounds to 31.67, three of
    // them make 95.01, and due holds the 95 that was said. The customer goes into both calls, as a
    // rate applied in only one would make lines and sum disagree.
    expect(buildOrderDraft(said, lines, "local", customer)).toMatchObject({ total, due });
  });
});

describe("the next sentence", () => {
  const shop = { products: [BOARD, CARD, BANNER] };
  // Three boards of 0.54 square metres at 30, so 48.6 in all. Many rows start from this one
  // object, so a revision has to return a new draft and leave this one alone. The extra risk is
  // there to show that fields a correction does not touch are carried over.
  const draft = {
    ...draftOf("做3张60×90cm的KT板"),
    risks: [{ level: "info", text: "kept" } as const],
  };

  // The reader only gets names while the revision gets whole customers with prices and rates, so
  // the names are derived from the same list here. Without customers they stay undefined, and a
  // name in the sentence is then a new one.
  const revise = (before: OrderDraft, text: string, among: DraftShop = shop) => {
    const customerNames = among.customers?.map(({ name }) => name);
    return reviseOrderDraft(before, readSentence(text, { ...among, customerNames }), among, tuesday);
  };
  // A revision may be a draft, a question or null. The last two both become undefined, so a test
  // that expects a change fails when the sentence was asked about or turned down; tests about
  // questions call revise directly.
  const revised = (before: OrderDraft, text: string, among?: DraftShop) => {
    const revision = revise(before, text, among);
    return revision && "draft" in revision ? revision.draft : undefined;
  };

  test("a payment that was not counted stays open through other corrections", () => {
    const changed = revised(draft, "改成6张，收定金20微信") as OrderDraft;
    const named = revised(changed, "客户改成晨光设计") as OrderDraft;
    expect(named.note).toContain("还没有算进去");
    // Changing the customer in between must not make the unclear amounts look settled, so both
    // entries stay null through it.
    expect([changed, named].map(paidIn)).toEqual([
      [" null", "微信 null"],
      [" null", "微信 null"],
    ]);
    // A clear statement replaces the open entries altogether. If it were added to them, the same
    // twenty yuan would be on the draft twice.
    expect(paidIn(revised(named, "微信付了20") as OrderDraft)).toEqual(["微信 20"]);
  });

  test.each([
    ["客户改成晨光设计", { customerName: "晨光设计" }, "客户改成 晨光设计"],
    [
      "应该是12平米",
      { total: 360, items: [expect.objectContaining({ qty: 12, copies: 1, amount: 360 })], projectName: "KT板" },
      "数量 12 平米",
    ],
    [
      "KT板改成5块",
      { total: 81, items: [expect.objectContaining({ qty: 2.7, copies: 5, amount: 81 })] },
      "「KT板」改成 5 块",
    ],
    [
      "80*120的",
      {
        total: 86.4,
        items: [expect.objectContaining({ qty: 2.88, copies: 3 })],
        projectName: "0.8米×1.2米 KT板",
      },
      "数量 2.88 平米",
    ],
    ["交期改成后天上午", { deliveryAt: "2026-03-12 09:00" }, "交期 后天上午"],
    ["客人说颜色调浅一点", { requirement: "颜色调浅一点" }, "制作要求加上「颜色调浅一点」"],
    ["再加2张名片", { total: 49.6, items: [expect.anything(), expect.objectContaining({ qty: 2 })] }, "加上「名片」"],
  ])("%s", (text, change, what) => {
    // Compared as a whole, so a change may touch nothing but what it names. The size correction
    // keeps the three copies: 0.8 × 1.2 = 0.96, times 3 is 2.88, times 30 is 86.4. An area of 12平米
    // replaces size and copies together and takes the size out of the project name. Two more cards
    // at 0.5 raise 48.6 to 49.6. The note lists the changes so that the user sees how the sentence
    // was understood.
    expect(revised(draft, text)).toEqual({
      ...draft,
      ...change,
      deliveryText: "deliveryAt" in change ? "2026-03-12 09:00（后天上午）" : "",
      note: `这是在你上一张开单草稿上改的：${what}。`,
    });
  });

  test.each([
    ["不对，是付了30现金", ["现金 30"]],
    ["先挂账吧", ["月结挂账 rest"]],
    ["微信付清了", ["微信 rest"]],
    ["先用预存，不够的现金付", ["预存 rest", "现金 rest"]],
    ["剩下的现金付了", ["微信 20", "现金 rest"]],
    ["剩下的扣预存", ["微信 20", "预存 rest"]],
    ["是现金", ["现金 20"]],
    ["从预存里扣", ["预存 20"]],
    ["都是现金付的", ["现金 rest"]],
    ["客户先付了一半，现金", ["现金 45"]],
    ["再加1盒", ["微信 20"]],
  ])("%s tells how it is paid now", (text, paid) => {
    const among = { products: [BOXED] };
    // The draft begins with 20 paid by 微信 out of 90. A new way alone keeps the amount, so 是现金
    // gives 现金 20, whereas 都是现金付的 covers everything and becomes rest. Words for the remainder add
    // a second payment behind the first, a new amount replaces it, and one more box leaves it as
    // it was.
    expect(paidIn(revised(draftOf("名片3盒，微信付了20", [BOXED]), text, among) as OrderDraft)).toEqual(paid);
  });

  test.each([
    ["晨光设计的，挂账", ["月结挂账 rest"]],
    ["挂晨光设计账上", ["月结挂账 rest"]],
    ["给晨光设计开，他现金给了", ["现金 rest"]],
    ["晨光设计的，微信付了90", ["微信 90"]],
  ])("%s tells whose order it is, and how it is paid", (text, paid) => {
    const among = { products: [BOXED], customers: [customer({ name: "晨光设计" })] };
    const draft = revised(draftOf("名片5盒", [BOXED]), text, among) as OrderDraft;
    // The clause that names the customer may also hold the payment, as when the order is put on
    // someone's account, so taking the name out of it must not swallow the rest.
    expect([draft.customerName, paidIn(draft)]).toEqual(["晨光设计", paid]);
  });

  test.each([
    ["每班多两张", 126],
    ["每班改成42张", 126],
    ["一个班少两张", 118],
  ])("%s is counted for as many as were told", (text, qty) => {
    // The draft has to remember that 120 is three classes of 40. Two more for each class then make
    // 3 × 42 = 126, while two fewer for one class make 118.
    expect(revised(draftOf("三个班，每班40张名片"), text)).toMatchObject({ items: [{ qty }] });
    // The same 120 told as a plain number says nothing of classes, so the correction cannot be
    // worked out and is asked about.
    expect(revise(draftOf("名片120张"), "每班多两张")).toHaveProperty("question");
  });

  test("boards whose size comes later are as many as before", () => {
    // Four boards without a size wait for one. When it comes it is the size of each, 0.6 × 0.8 =
    // 0.48, and the four are kept, which gives 1.92.
    expect(revised(draftOf("KT板四块"), "60*80cm的")).toMatchObject({ items: [{ qty: 1.92, copies: 4 }] });
  });

  test("锦旗改成100一面 tells a price, and no 1001 flags", () => {
    // The product is sold by 条 while the sentence says 一面, so the price for one has to be
    // understood although the unit is another. Read digit by digit, 100一面 could pass for a count.
    const among = { products: [goods("锦旗", "条", 80)] };
    const drafted = draftOf("锦旗3面", among.products);
    expect(revised(drafted, "锦旗改成100一面", among)).toMatchObject({ items: [{ qty: 3, price: 100 }], total: 300 });
  });

  // What was drafted, the correction, and the lines with what the customer is asked for.
  test.each([
    ["名片3盒，海报5张", "海报不要了", "名片 3", 90],
    ["名片3盒，海报5张", "全部不要了，改成台历10本", "台历 10", 220],
    ["名片3盒，海报5张", "不是海报，是台历10本", "名片 3, 台历 10", 310],
    ["名片3盒，海报5张", "名片按25，海报按12", "名片 3, 海报 5", 135],
    ["名片3盒，海报5张", "海报打八折", "名片 3, 海报 5", 150],
    ["名片3盒", "又来2盒", "名片 5", 150],
    ["名片3盒", "再添2盒，一个都不能少", "名片 5", 150],
    ["A4黑白打印20张，3份", "多扫一份", "黑白打印，A4，单面 80", 16],
    ["A4黑白打印50张", "彩色也来10张", "黑白打印，A4，单面 50, 彩色打印，A4，单面 10", 20],
    ["名片3盒", "开错了，是台历", "台历 3", 66],
    ["台历30本", "少做5本，按20一本", "台历 25", 500],
    ["名片3盒，海报5张", "只要名片", "名片 3", 90],
    ["名片3盒，海报5张", "第二个不要", "名片 3", 90],
    ["名片3盒，海报5张", "名片换成台历", "台历 3, 海报 5", 141],
    ["名片3盒，海报5张", "都要10个", "名片 10, 海报 10", 450],
    ["名片3盒，海报5张", "名片按25算", "名片 3, 海报 5", 150],
    ["名片3盒", "数量改成5，明天要", "名片 5", 150],
    ["名片3盒", "再来两盒", "名片 5", 150],
    ["名片3盒", "少一盒", "名片 2", 60],
    ["名片3盒", "打八折", "名片 3", 72],
    ["名片3盒", "便宜10块", "名片 3", 80],
    ["A4黑白打印55张", "打九折，再抹掉零头", "黑白打印，A4，单面 55", 9],
    ["名片3盒", "有一盒是送他的，不收钱", "名片 3", 60],
    ["名片3盒", "翻一倍", "名片 6", 180],
    ["A4黑白打印20张，3份", "换成双面", "黑白打印，A4，双面 60", 24],
    ["A4黑白打印20张，3份", "改成30张", "黑白打印，A4，单面 90", 18],
    ["A4黑白打印20张，3份", "改成5份", "黑白打印，A4，单面 100", 20],
    ["条幅8米", "80公分宽", "条幅（80cm宽） 8", 64],
    ["名片3盒，海报5张", "海报不做了，名片加到5盒", "名片 5", 150],
    ["名片3盒", "不是3盒是5盒", "名片 5", 150],
    ["名片3盒，海报5张", "海报数不对，应该是6张", "名片 3, 海报 6", 180],
    ["名片3盒", "改成2盒 海报也来5张", "名片 2, 海报 5", 135],
    ["名片3盒", "说错了 是5米条幅 60宽", "条幅（60cm宽） 5", 30],
    ["名片3盒，海报5张", "名片暂时不要", "海报 5", 75],
    ["名片3盒，海报5张", "海报改十张，名片不变", "名片 3, 海报 10", 240],
    ["名片3盒", "他只给80", "名片 3", 80],
    ["名片3盒", "两盒，一盒写张三，一盒写李四", "名片 2", 60],
    ["名片3盒", "加急", "名片 3", 90],
    ["名片3盒", "海报2张，加上", "名片 3, 海报 2", 120],
    ["名片3盒", "他又来电话了，说三盒不够分，改成5盒", "名片 5", 150],
    ["名片5盒", "名片改成3盒，海报10张", "名片 3, 海报 10", 240],
    ["名片5盒，海报2张", "名片改成3盒，海报10张", "名片 3, 海报 10", 240],
    ["台历20本", "每本便宜两块，再加十本", "台历 30", 600],
    ["名片3盒", "不要名片了，要海报5张", "海报 5", 75],
    ["名片3盒", "顺便打20张A4黑白", "名片 3, 黑白打印，A4，单面 20", 94],
    ["海报5张", "每张便宜2块", "海报 5", 65],
    ["海报5张", "单价改成12", "海报 5", 60],
    ["海报5张", "少打一张", "海报 4", 60],
    ["名片5盒，海报5张", "海报少两张", "名片 5, 海报 3", 195],
    ["名片5盒", "再添两盒", "名片 7", 210],
    ["名片5盒", "再添俩海报", "名片 5, 海报 2", 180],
    ["名片5盒", "再加个海报", "名片 5, 海报 1", 165],
    ["名片5盒", "去掉两盒", "名片 3", 90],
    ["名片5盒，海报5张", "去掉两张海报", "名片 5, 海报 3", 195],
    ["名片5盒", "不要那么多，3盒", "名片 3", 90],
    ["A4黑白打印50张", "打两份", "黑白打印，A4，单面 100", 20],
    ["A4黑白打印50张", "每张打两份", "黑白打印，A4，单面 100", 20],
    ["海报5张", "要两份", "海报 2", 30],
    ["名片5盒", "七盒才对", "名片 7", 210],
    ["名片5盒", "7盒不是5盒", "名片 7", 210],
    ["名片5盒", "名片算了，换成海报2张", "海报 2", 30],
    ["名片5盒，台历20本", "不要台历了，换成海报", "名片 5, 海报 20", 450],
    ["名片5盒，打九折", "不打折了", "名片 5", 150],
    ["名片5盒，打八折", "再便宜10块", "名片 5", 110],
    ["名片5盒", "多做两盒，少收10块", "名片 7", 200],
    ["台历20本", "每本便宜5毛", "台历 20", 430],
    ["名片5盒按25算", "还是原价吧", "名片 5", 150],
    ["打A4黑白单面300张", "打A4黑白单面200张，按0.1算", "黑白打印，A4，单面 200", 20],
    ["名片5盒", "算了不要了", "", 150],
    ["名片5盒", "算了", "", 150],
    // A sum that is no less than the half of all is the whole, and one that is near to the price of one is that.
    ["名片5盒", "便宜点，算140", "名片 5", 140],
    ["名片5盒", "便宜点 算130", "名片 5", 130],
    ["名片5盒", "便宜到130", "名片 5", 130],
    ["名片5盒", "收130就行", "名片 5", 130],
    ["名片5盒", "算140盒", "名片 140", 4200],
    ["名片5盒", "改成28块", "名片 5", 140],
    ["名片3盒", "80块现金收了", "名片 3", 80],
    ["KT板25块", "25块是钱", "KT板 1", 25],
    ["名片3盒", "100块", "名片 3", 100],
    ["KT板60×90两块", "30块微信收了", "KT板 1.08", 30],
    ["名片5盒，海报10张", "海报改成12块", "名片 5, 海报 10", 270],
    ["名片5盒，海报10张", "海报便宜2块", "名片 5, 海报 10", 280],
    ["名片5盒，海报10张", "优惠20", "名片 5, 海报 10", 280],
    ["名片5盒，海报10张", "少收20", "名片 5, 海报 10", 280],
    ["名片5盒，海报10张", "名片再加一盒", "名片 6, 海报 10", 330],
    ["名片5盒，海报10张", "名片3盒", "名片 3, 海报 10", 240],
    ["名片5盒，海报10张", "海报不做了 名片加到8盒", "名片 8", 240],
    ["名片5盒，海报10张", "名片和海报都改成6", "名片 6, 海报 6", 270],
    ["名片5盒", "一盒便宜他两块", "名片 5", 140],
    ["名片5盒", "客户嫌贵，算28块5一盒", "名片 5", 142.5],
    ["名片5盒", "另外加15块运费", "名片 5, 运费 1", 165],
    ["名片5盒", "打个九折", "名片 5", 135],
    ["名片5盒，打九折", "改成10盒", "名片 10", 270],
    ["名片5盒", "漏了，还有海报2张", "名片 5, 海报 2", 180],
    ["名片5盒", "按140收", "名片 5", 140],
    ["名片5盒", "按140", "名片 5", 140],
    ["名片5盒", "要是两盒多少钱", "名片 2", 60],
    ["名片5盒", "便宜一块一盒", "名片 5", 145],
    ["名片2盒", "一盒写张三，一盒写李四", "名片 2", 60],
    ["名片2盒", "先别开，客户说再想想", "", 60],
    ["名片5盒", "再加海报2张，和名片开在同一张单上，一共多少", "名片 5, 海报 2", 180],
    ["名片5盒", "再+海报2张", "名片 5, 海报 2", 180],
    ["名片5盒", "那做十盒呢，能不能再优惠一点", "名片 10", 300],
    ["名片5盒，海报2张", "海报不要了换成台历3本", "名片 5, 台历 3", 216],
    ["A4黑白打印50张", "有10张要双面", "黑白打印，A4，单面 40, 黑白打印，A4，双面 10", 12],
    ["A4黑白打印50张", "其中10张双面", "黑白打印，A4，单面 40, 黑白打印，A4，双面 10", 12],
    // What is said around a correction, and behind it.
    ["名片5盒", "都是熟人，一盒给算25吧", "名片 5", 125],
    ["名片5盒，海报5张", "海报不要了，人家说用不上", "名片 5", 150],
    ["名片5盒", "不够，还差五盒", "名片 10", 300],
    ["名片5盒", "客户反悔了，别做了", "", 150],
    ["名片5盒", "算了，按28收", "名片 5", 140],
    ["名片5盒", "人家再要2张海报，帮我一块儿算", "名片 5, 海报 2", 180],
    ["名片5盒", "五盒不够，再加两盒", "名片 7", 210],
    ["名片6盒", "先印一半", "名片 3", 90],
    ["标书3本，每本50张A4黑白，装订", "改成5本", "黑白打印，A4，单面 250, 封皮纸装订 5", 75],
    ["名片5盒", "写错了，应该是6盒", "名片 6", 180],
    ["名片5盒", "再黑白打印A4 20张", "名片 5, 黑白打印，A4，单面 20", 154],
    ["A4黑白打印50张", "客户又拿来10张要打", "黑白打印，A4，单面 60", 12],
    ["台历20本", "分两次取，周三先取10本", "台历 20", 440],
    ["名片3盒", "其中一盒加急", "名片 3", 90],
    ["名片3盒", "不对，是海报，5张", "海报 5", 75],
    ["海报5张", "不要海报了，打A4黑白20张", "黑白打印，A4，单面 20", 4],
    ["名片3盒，海报5张", "海报一张十二块，名片不变", "名片 3, 海报 5", 150],
    ["条幅8米，60公分宽", "短两米", "条幅（60cm宽） 6", 36],
    ["名片6盒", "一半做成台历", "名片 3, 台历 3", 156],
    ["名片5盒", "名片印红字", "名片 5", 150],
    ["名片5盒，海报2张", "海报先放一放", "名片 5", 150],
    ["名片5盒", "再加20张打印，A4双面黑白", "名片 5, 黑白打印，A4，双面 20", 158],
    ["名片3盒", "他媳妇也要一盒，加上", "名片 4", 120],
    ["名片3盒", "再加一盒，他说店里还要放一个", "名片 4", 120],
    ["名片3盒，海报5张", "名片太贵了，算他25一盒", "名片 3, 海报 5", 150],
    ["名片5盒", "他要得多，一盒算二十五吧", "名片 5", 125],
    ["名片5盒", "里面有两盒要加急", "名片 5", 150],
    ["名片5盒", "有两盒他们自己有，就印三盒", "名片 3", 90],
    ["名片2盒", "一盒25一盒28", "名片 2", 53],
    ["条幅8米，60公分宽", "加长两米", "条幅（60cm宽） 10", 60],
    ["台历20本", "行，20块就20块", "台历 20", 400],
    ["名片5盒", "再加海报2张，10块一张", "名片 5, 海报 2", 170],
    ["KT板60×90两块", "不对 是一米二的", "KT板 1.44", 43.2],
    ["台历20本", "他还价还到20块一本，依他嘛", "台历 20", 400],
  ])("%s, and then %s", (first, text, lines, asked) => {
    // Both sentences are read against the same counter, so a correction may bring in a product
    // that the first draft did not have. The count that is meant depends on how the line was
    // built: twenty sheets in three copies become 90 when 改成30张 changes the sheets and 100 when
    // 改成5份 changes the copies.
    const next = revised(draftOf(first, COUNTER), text, { products: COUNTER });
    // A cancelled draft comes back without lines and gives an empty text here. A question or a
    // refusal gives undefined instead, so the two cannot be confused.
    expect(next?.items.map(({ name, qty }) => `${name} ${qty}`).join(", ")).toBe(lines);
    // After a cancellation the sum is still the one from before, as the rows with no lines show.
    // Reductions build on one another: five boxes at eight tenths are 120, and ten less is 110.
    // Fifty-five sheets are 11, nine tenths of it 9.9, and without the odd part 9. A rate that was
    // agreed stays when the number changes, so ten boxes come to 300 × 0.9 = 270.
    expect(next?.due ?? next?.total).toBe(asked);
  });

  test.each([
    ["明天下午3点前", { deliveryAt: "2026-03-11 15:00" }],
    ["不急了", { deliveryAt: "", deliveryText: "" }],
    ["备注一下：要圆角", { requirement: "要圆角" }],
    ["他自己来拿，不用送了", { requirement: "他自己来拿，不用送了" }],
    ["底下加一行电话", { requirement: "底下加一行电话" }],
    ["不写客户了", { customerName: "" }],
  ])("%s", (text, change) => {
    // Starts with a customer and a due date, so that taking either back can be told from never
    // having had it. The total of 150 must survive each of these sentences, because a phone number
    // line or an hour of the day is no quantity.
    const first = { ...draftOf("名片5盒，后天要", COUNTER), customerName: "启明小学" };
    expect(revised(first, text, { products: COUNTER })).toMatchObject({ ...change, total: 150 });
  });

  test.each([
    ["改成5盒 给启明小学 后天要", { customerName: "启明小学", deliveryAt: "2026-03-12 18:00", total: 150 }],
    ["改成5盒 加急 启明小学的", { customerName: "启明小学", requirement: "加急", total: 150 }],
    ["改成5盒 打电话给启明小学", { customerName: "", requirement: "打电话给启明小学", total: 150 }],
    ["打错了 5盒 备注红底白字", { requirement: "红底白字", total: 150 }],
    ["少一盒 封面他自己带", { requirement: "封面他自己带", total: 60 }],
    ["写 文明祭扫 平安清明", { customerName: "", items: [{ spec: "文明祭扫 平安清明" }] }],
    ["改成5盒，能不能便宜点", { total: 150, note: expect.stringContaining("「能不能便宜点」没有算进去") }],
  ])("%s: nothing of it is lost", (text, change) => {
    const among = { products: [BOXED], customers: [customer({ name: "启明小学" })] };
    // Several corrections in one sentence have to be separated without commas to help. 给启明小学 names
    // the customer, but 打电话给启明小学 is an instruction and leaves the customer blank. What can be
    // neither applied nor settled, such as asking for a better price, is reported in the note
    // while the rest takes effect.
    expect(revised(draftOf("名片3盒", [BOXED]), text, among)).toMatchObject(change);
  });

  test("what the price list lacks and nobody wants any more is no wish either", () => {
    const change = { requirement: "", missing: [] };
    // 烫金 had been put down as a wish and as missing from the price list. Taking it back has to
    // clear both, or the order would stay incomplete over something that nobody wants.
    expect(revised(draftOf("名片5盒，烫金", [BOXED]), "烫金不要了", { products: [BOXED] })).toMatchObject(change);
  });

  test("is the other customer's, at their price and rate", () => {
    const [before, after] = [
      customer({ id: "1", name: "启明小学", discountRate: 90 }),
      customer({ id: "2", name: "启明中学", discountRate: 80, prices: [{ productId: BOXED.id, price: 20 }] }),
    ];
    // The first customer is written onto a draft that was priced without one, so whatever price or
    // rate shows up after the correction can only come from the second.
    const first = { ...draftOf("名片3盒", [BOXED]), customerName: before.name };
    for (const text of ["不是启明小学，是启明中学", "这单是启明中学的，该打折给人打折", "写启明中学的"]) {
      const next = revised(first, text, { products: [BOXED], customers: [before, after] });
      // The line is priced anew at the agreed 20, so three boxes are 60, and the rate of 80 brings
      // that to 48. Neither the list price of 30 nor the first customer's rate of 90 may remain.
      // The wish for the usual discount names no figure and must not be applied on top.
      expect(next).toMatchObject({ customerName: "启明中学", total: 60, due: 48 });
    }
  });

  // Whom the draft is for then, what it comes to, and whether it is another one than the first.
  test.each([
    ["给金鼎物业也做2盒", "金鼎物业", 60, true],
    ["给金鼎物业也来一份一样的", "金鼎物业", 150, true],
    ["记金鼎物业账上", "金鼎物业", 150, false],
    ["那直接记金鼎物业账上", "金鼎物业", 150, false],
    ["金鼎物业拿的", "金鼎物业", 150, false],
    ["如果是金鼎物业要，收多少", "金鼎物业", 150, false],
    ["改2盒，另外这单开到金鼎物业名下", "金鼎物业", 60, false],
    ["金鼎物业也一样", "金鼎物业", 150, true],
    ["是物业那个金鼎的", "金鼎物业", 150, false],
    ["不是启明小学 是金鼎物业的", "金鼎物业", 150, false],
    ["启明小学的改成2盒", "启明小学", 60, false],
  ])("%s is for %s", (text, customerName, total, isAnother) => {
    // Two names begin alike, so 金鼎 alone would not be enough, and 物业那个金鼎 has to be resolved by the
    // other half of the name.
    const customers = ["启明小学", "金鼎物业", "金鼎装饰"].map((name) => customer({ id: name, name }));
    const first = { ...draftOf("名片5盒", [BOXED]), customerName: "启明小学" };
    const next = revised(first, text, { products: [BOXED], customers });
    expect(next).toMatchObject({ customerName, total });
    // The id tells a new order from a corrected one. With 也 the second customer wants the same for
    // himself, and the first draft must remain, so the result gets a new id. Saying whose order it
    // really is keeps the id, as a new one would let the same goods be entered twice.
    expect(next?.id !== first.id).toBe(isAnother);
  });

  test("is another one with the same lines, and with nothing else that was agreed on", () => {
    const customers = [customer({ id: "1", name: "金鼎物业" })];
    const first = { ...draftOf("昨天做的名片5盒，每盒25，打八折，加急，后天要", [BOXED]), customerName: "启明小学" };
    // The goods and their number are copied, while price, discount, urgency, due date and the day
    // of yesterday's order were agreed with the first customer. Five boxes therefore go back to
    // the list price of 30 and make 150.
    expect(revised(first, "给金鼎物业也来一份一样的", { products: [BOXED], customers })).toMatchObject({
      ...{ customerName: "金鼎物业", total: 150, due: undefined, deliveryAt: "", requirement: "" },
      businessDate: undefined,
    });
  });

  test.each([
    ["改成5盒，收了50定金", "已付 50.00，还差 100.00"],
    ["再加海报5张", "原来说好的整单价不再算数"],
  ])("%s: the note names what is left", (text, left) => {
    const first = draftOf("名片3盒，一共70", COUNTER);
    // The draft had a price of 70 for the whole of three boxes. That bargain does not cover five,
    // so they cost 150, and with 50 paid the note speaks of 100 left. When posters are added, the
    // note says outright that the old sum no longer holds, so that it does not vanish unnoticed.
    expect(revised(first, text, { products: COUNTER })?.note).toContain(left);
  });

  test("a wish for an invoice stays open when the lines change, until it is taken back", () => {
    const wanted = draftOf("海报10张，名片2盒，开票", COUNTER);
    // Failing at once when no draft comes back keeps the checks below from passing or breaking on
    // an undefined value, and tells the compiler that fewer is a draft.
    const fewer = revised(wanted, "海报改成5张，名片不要了", { products: COUNTER }) ?? expect.fail();
    expect(openPointsOf({ ...fewer, isCustomerChecked: true })?.texts.join()).toContain("是否开票");
    // Only the words 不开票 may end the wish. That the number of posters changes in the same sentence
    // shows that both halves are carried out.
    expect(revised(fewer, "改成6张，不开票", { products: COUNTER })?.note).not.toContain("是否开票");
  });

  test.each([
    ["数量改成200", "要改哪一项？"],
    ["便宜点", "便宜多少？"],
    ["海报便宜点", "便宜多少？"],
    ["海报换成双面", "没找到「双面」"],
    ["一共300", "和「一共300」对不上"],
    ["算60", "单价还是总价？"],
    ["名片改成28", "数量还是单价？"],
    ["抹掉零头", "说「一共160」"],
    ["名片16米", "按盒算，请说几盒"],
  ])("%s is asked about, and nothing is changed", (text, question) => {
    const two = draftOf("名片3盒，海报5张", COUNTER);
    // The draft stands at 90 + 75 = 165, which makes each sentence open to more than one reading
    // or impossible. 名片改成28 could be boxes or a price close to 30, 一共300 contradicts the lines,
    // and 名片16米 uses a unit the product is not sold by. The answer has to be the question alone,
    // with no draft beside it, so that a guess never reaches the order.
    expect(revise(two, text, { products: COUNTER })).toEqual({ question: expect.stringContaining(question) });
  });

  test("80 behind three boxes for 90 is not taken for eighty boxes", () => {
    // Eighty is close to the 90 of the whole and also possible as a number of boxes. The bare
    // number gives no unit, so the choice is left to the user.
    const question = expect.stringContaining("数量还是总价？");
    expect(revise(draftOf("名片3盒", COUNTER), "80吧", { products: COUNTER })).toEqual({ question });
  });

  test.each([
    "谢谢",
    // That order is stored: taken for the draft, it would be entered a second time.
    "把GD2612310009的交期改到后天上午",
    "给老王做两张60×90的KT板，明天下午要",
    `客户改成晨光设计${"啊".repeat(80)}`,
    "时间要改",
    "KT板的售价改成85",
    "刚才那笔房租改成3600",
    "给王建国做5张名片",
    "给王建国也做5张名片",
    "给王建国打300张A4黑白",
    "王建国那单改成20一张",
    "王建国 30张A4黑白",
    "下一单，名片10张",
    "买了墨水200块",
    "王建国付了500",
    "房租付了3800",
    "名片多少钱",
    "名片5盒多少钱",
    "王建国今年做了多少",
    "王建国再来5张名片",
    "王建国今天一共多少钱",
    "今天现金应该剩多少",
    "把王建国那张40的单子删了",
  ])("%s corrects nothing", (text) => {
    // Null means that the sentence is not about this draft, which differs from a question about
    // it. New orders, stored orders, expenses, changes to the price list and requests for figures
    // share words with corrections, such as 改成 or 付了, and would damage the draft if applied. The
    // customer on file is passed in because many of these rows name him. The row padded with
    // eighty characters shows that a clear correction is left alone when the sentence around it
    // grows too long.
    expect(revise(draft, text, { ...shop, customers: [customer({ name: "王建国" })] })).toBeNull();
    // Once its lines are gone a draft takes no further corrections, not even a sentence that
    // changes the customer of a draft with lines.
    expect(revise({ ...draft, items: [] }, "客户改成晨光设计")).toBeNull();
  });
});
