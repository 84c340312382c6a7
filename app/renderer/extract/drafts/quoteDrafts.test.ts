/*
 * Checks the path from a written sentence to a quote draft and on to an order, each stage with
 * plain data and no page or service. Sentences go through readSentence first, and what it returns
 * is tested for intent, budget, customer names and products. Draft tests then start from picks of
 * product ids and quantities, and check how a budget shapes them. Later tests change a finished
 * draft by a second sentence, or rebuild it from a saved quote and order from that. The expected
 * sums are worked out by hand from small prices, so a change in rounding or in the order of
 * discounts shows up here.
 */
import { describe, expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { findCustomerName } from "../../core/reading/customers";
import { findNewcomers } from "../../core/reading/learnt/roles";
import { readSentence } from "../../core/reading/readSentence";
import { customer } from "../../core/records/samples/customer";
import { orderItem } from "../../core/records/samples/order";
import { product } from "../../core/records/samples/product";
import { quote, quoteItem } from "../../core/records/samples/quote";
import { applyPriceOverride } from "../../parts/handoff/orderDrafts";
import { findBudget } from "./budget";
import { candidatesOf, type DraftProduct, findOffers } from "./matchProducts";
import { totalsOf } from "./orderDraft";
import { parseOrderText } from "./orderText";
import {
  buildQuoteDraft,
  draftAsSaved,
  fitPicksToBudget,
  pickQuoteProducts,
  type QuoteDraft,
  validityIn,
} from "./quoteDraft";
import { isQuoteDraftRevision, orderOfQuote, reviseQuoteDraft } from "./quoteRevision";
import { isQuoteIntent } from "./wishes";

/**
 * The id is the name, so that picks and expected results can be written with names. The unit 张
 * makes quantities whole numbers: 2.7 becomes 2.
 */
const candidate = (name: string, price: number, category = "打印"): DraftProduct => {
  return { id: name, name, category, spec: "", unit: "张", price };
};
/**
 * Compares quantities by product without regard to the order of lines. Two lines of one product
 * would fold into one, the later winning, so a test that cares about duplicates must look at the
 * items themselves.
 */
const picksOf = (picks: readonly { productId: string; qty: number }[]) =>
  Object.fromEntries(picks.map(({ productId, qty }) => [productId, qty]));

describe("the sentence", () => {
  // Close pairs mark the border: 报价100张名片 asks for a price of goods, while 报价3个月了 tells how long
  // ago one was given.
  test.each([
    ["列一份报价，客户是 XX，5000 元以内，含彩色打印和装订", true],
    ["给启明小学做个报价", true],
    ["起草一个印刷方案和报价单", true],
    ["报个价", true],
    ["报价 名片10盒", true],
    ["名片10盒什么价，做个报价给小禾", true],
    ["报价单怎么打印", false],
    ["本月报价有几份", false],
    ["给华美报价100张名片", true],
    ["给华美报价3个月了还没回", false],
    ["报价最高的一个", false],
    ["做一个展板", false],
  ])("%s asks for a quote: %s", (text, asks) => {
    expect(isQuoteIntent(readSentence(text))).toBe(asks);
  });

  // The day counted from is a Tuesday. A period is added to it, so 两周 gives 2 × 7 days and the
  // 24th; 下周三 and 月底 hold no period and are read as a delivery date instead. 7天内要 says when the
  // goods are wanted, which must not limit the offer.
  test.each([
    ["报价名片3盒，有效期7天", "2026-03-17"],
    ["报价名片3盒 有效期两周", "2026-03-24"],
    ["报价名片3盒，三天内有效", "2026-03-13"],
    ["报价名片3盒，下周三前有效", "2026-03-18"],
    ["报价名片3盒，有效期到月底", "2026-03-31"],
    ["报价名片3盒，7天内要", undefined],
  ])("%s is valid until %s", (text, day) => {
    expect(validityIn(text, "2026-03-10")).toBe(day);
  });

  // A number with a counting unit, as in 500张, is a quantity and no budget, though 大概五百 alone is
  // one. The 4 of A4 must not run into the sum after it.
  test.each([
    ["预算两万五", 25_000],
    ["预算1.5万以内", 15_000],
    ["1万5左右", 15_000],
    ["控制在三千五百", 3500],
    ["大概五百", 500],
    ["5000.00元以内", 5000],
    ["A4，5000元以内", 5000],
    ["A4 500元以内", 500],
    ["1,200元以内", 1200],
    ["预算：8,000 元", 8000],
    ["五千块钱的预算", 5000],
    ["8000", 8000],
    ["改成五千元", 5000],
    ["大概500张名片", undefined],
    ["印5000张", undefined],
  ])("the budget of %s is %s", (text, budget) => {
    expect(findBudget(readSentence(text).pieces)?.value).toBe(budget);
  });

  // The result is the name as the sentence has it, so a shortened 阳光幼 stays short. A name given in
  // full goes before a shortened one, even when it comes later. Sharing a few characters with a
  // stored name is not enough: 多少钱 does not mean 多少年华摄影.
  test.each([
    ["启明小学要印名片", ["启明小学", "启明小学分校"], "启明小学"],
    ["帮阳光幼印海报", ["阳光幼儿园"], "阳光幼"],
    ["阳光幼和启明小学的海报", ["阳光幼儿园", "启明小学"], "启明小学"],
    ["给华兴印海报，多少钱", ["多少年华摄影", "华兴"], "华兴"],
    ["印海报", ["李", "（）", "启明小学"], ""],
    ["晒蓝图20张，做广告牌", ["蓝图广告", "广告之家"], ""],
  ])("%s is about a known customer", (text, names, found) => {
    expect(findCustomerName(text, names)).toBe(found);
  });

  // Here no list of customers helps, only the wording. A bare title such as 老板 or 公司 is nobody's
  // name, but 王老板 is. Full-width brackets come back as half-width ones.
  test.each([
    ["客户：晨光设计要一份报价", "晨光设计"],
    ["客户单位是城南装饰（北京）的", "城南装饰(北京)"],
    ["客户改成小禾花店", "小禾花店"],
    ["客户是做展板的", ""],
    ["给晨光设计做一张展板", "晨光设计"],
    ["帮我做一张展板", ""],
    ["帮客户做一张展板", ""],
    ["印海报", ""],
    ["王老板要20本台历", "王老板"],
    ["隔壁奶茶店要两盒名片", "隔壁奶茶店"],
    ["老板要20本台历", ""],
    ["公司要20本台历", ""],
    ["孙老师 易拉宝1个", "孙老师"],
    ["王老师易拉宝3个", "王老师"],
    ["小陈印海报20张", "小陈"],
    ["易拉宝3个,李师傅,微信100定金", "李师傅"],
    ["易拉宝3个,上面是,张老师,李老师", ""],
    ["小周 名片2盒", "小周"],
    ["小票 2本", ""],
    ["新增客户 张三广告，预存500", "张三广告"],
    ["给大华印刷厂打印20张", "大华印刷厂"],
    ["王五印社打印20张", "王五印社"],
    ["王小明图文 名片5盒", "王小明图文"],
    ["李记包子铺要名片5盒", "李记包子铺"],
    ["新华书店名片2盒,挂账", "新华书店"],
    ["顺达物流两台车的车贴 一台两张", "顺达物流"],
    ["张伟要名片2盒", "张伟"],
    ["马上要名片2盒", ""],
    ["新开的奶茶店问价,海报10张", "新开的奶茶店"],
    ["给对门的刘阿姨塑封5张照片", "对门的刘阿姨"],
    ["帮王老师复印身份证", "王老师"],
    ["民政局要档案袋200个", "民政局"],
    ["婚庆的小美做两块展板", "婚庆的小美"],
    ["张姐说要海报3张", "张姐"],
    ["客户从外地来,今天必须拿走", ""],
    ["面馆菜单过塑15张", ""],
    ["户外广告 3平方", ""],
    ["公司年会要六个奖杯", ""],
  ])("%s names a stranger", (text, name) => {
    expect(findNewcomers(readSentence(text))[0] ?? "").toBe(name);
  });
});

/** What each thing is drafted as; nothing where the price list has none. */
const productsFor = (text: string, products = buildCatalogProducts()) =>
  findOffers(parseOrderText(readSentence(text, { products })).items, products).map((offer) => offer.products[0]?.name);

test("one product is meant for each thing, and those who are asked next may choose another", () => {
  const products = buildCatalogProducts();
  const offers = findOffers(parseOrderText(readSentence("彩色打印和装订", { products })).items, products);
  const candidates = candidatesOf(offers, products);
  expect(candidates).toHaveLength(18);
  expect(candidates.slice(0, 2).map(({ category }) => category)).toEqual(["彩色打印", "文本装订"]);
  // With everything off sale the thing is still understood, so its offer is there without a
  // product: [undefined]. A sentence that names no thing gives an empty list instead.
  const offSale = products.map((product) => ({ ...product, active: false }));
  expect(productsFor("硬皮精装", offSale)).toEqual([undefined]);
  expect(productsFor("今天天气", products)).toEqual([]);
});

// One entry is expected for each thing named, in the order of the sentence. [undefined] means that
// the thing was understood but the price list has no match, as for A5彩色打印; a near size must not be
// sold in its place.
test.each([
  ["做一张1.2米×2.4米KT板", ["户内KT板"]],
  ["做一张户外双面KT板", ["户外KT板，双面"]],
  ["彩色打印200张", ["彩色打印，A4，单面，70g（普通纸）"]],
  ["彩色打印A3双面200张", ["彩色打印，A3，双面，70g（普通纸）"]],
  ["80克纸的A4黑白1000张", ["黑白打印，A4，单面，80g（普通纸）"]],
  ["A4铜版纸彩打500张", ["彩色打印，A4，单面，105g（铜版纸）"]],
  ["3000张黑白A4双面", ["黑白打印，A4，双面，70g（普通纸）"]],
  ["彩色打印和装订", ["彩色打印，A4，单面，70g（普通纸）", "封皮纸黑白装订，200张纸以内，A4竖版"]],
  ["扫描A1图纸5张", ["扫描，A1"]],
  ["扫描，A4 20张", ["扫描，A4"]],
  ["A4彩色双面157铜版20张", ["彩色打印，A4，双面，157g（铜版纸）"]],
  ["A2蓝图20张，叠图", ["CAD蓝图，A2", "叠图，A2"]],
  ["写真和KT板各10平米", ["户内相纸", "户内KT板"]],
  ["锦旗70*110一面，已付200", ["锦旗（70cm*110cm）"]],
  ["条幅70宽10米", ["条幅（70cm宽）"]],
  ["中号档案袋50个", ["牛皮纸档案袋（中）"]],
  ["做户外相纸", ["户外相纸"]],
  ["做一本硬皮精装 A4竖版", ["硬皮精装，A4竖版"]],
  ["做一张60×90cm海报", [undefined]],
  ["A5彩色打印200张", [undefined]],
  ["做一块钛金不锈钢铜牌", ["钛金/不锈钢铜牌（40cm*60cm）"]],
])("%s is sold as", (text, names) => {
  expect(productsFor(text)).toEqual(names);
});

describe("the draft", () => {
  const [cheap, middle, dear] = [candidate("名片", 10), candidate("画册", 50), candidate("展架", 300)];
  // Unless a test brings its own picks, they are made from the same budget. No customer is given,
  // so no rate changes what the budget buys.
  const build = (budget: number | undefined, picks = pickQuoteProducts([cheap, middle, dear], budget)) =>
    buildQuoteDraft({ customerName: "启明小学", budget, source: "local" }, [cheap, middle, dear], picks);

  test("shares the budget among its lines", () => {
    // Each of the three gets 1000 / 3 = 333.33, rounded down to whole pieces: 33 × 10, 6 × 50 and
    // 1 × 300. The 70 left over is not shared out again. As nothing had to be reduced, the note
    // does not speak of fitting.
    const draft = build(1000);
    expect(draft.items.map(({ qty, amount }) => [qty, amount])).toEqual([
      [33, 330],
      [6, 300],
      [1, 300],
    ]);
    expect(draft).toMatchObject({ title: "启明小学 报价", total: 930, overBudget: false });
    expect(draft.note).toMatch(/^合计 930.00 元，在预算 1000.00 元以内。单价取自/);
  });

  test("buys less and leaves out the dearest lines until it fits; the last line stays", () => {
    // Four of each cost 1440, and 100 / 1440 brings every quantity down to the least, 1. That is
    // still 360, so the line of 300 goes and 60 remains.
    const many = [cheap, middle, dear].map(({ id }) => ({ productId: id, qty: 4 }));
    const fitted = build(100, many);
    expect([picksOf(fitted.items), fitted.total]).toEqual([{ 名片: 1, 画册: 1 }, 60]);
    expect(fitted.note).toContain("（已按预算收过量）");
    // Three cost 900 and are cut to one, still 300. A single line is never removed, so the draft
    // is marked as over budget rather than left empty.
    const tooDear = build(200, [{ productId: "展架", qty: 3 }]);
    expect(tooDear).toMatchObject({ total: 300, overBudget: true });
    expect(tooDear.note).toMatch(/^合计 300.00 元，超出预算 100.00 元。/);
  });

  test("leaves out what has no product or no quantity, and names a missing budget", () => {
    // An unknown id is dropped, 0.5 rounds down to 0 and is dropped too, and 2.7 becomes 2.
    const draft = build(undefined, [
      { productId: "没有了", qty: 1 },
      { productId: "名片", qty: 0.5 },
      { productId: "画册", qty: 2.7 },
    ]);
    expect(picksOf(draft.items)).toEqual({ 画册: 2 });
    expect(draft.note).toMatch(/^你没说预算/);
  });

  test("takes one piece of a product without a price", () => {
    // Dividing the share by a price of 0 would give an endless quantity.
    expect(pickQuoteProducts([candidate("设计", 0)], 5000)).toEqual([{ productId: "设计", qty: 1 }]);
  });

  // The 90 pieces cost 900. The target is 970, or 1000 when tight, which gives 97 or 100 pieces at
  // 10 each.
  test.each([
    ["towards 97 % of the budget", false, 97],
    ["up to the budget when it should come close", true, 100],
  ])("is raised %s", (_case, tight, qty) => {
    const picks = [{ productId: "名片", qty: 90 }];
    expect(fitPicksToBudget(picks, [cheap], 1000, { tight })).toEqual([{ productId: "名片", qty }]);
    // Picks that already use up the budget come back as the same array, hence toBe.
    expect(fitPicksToBudget(picks, [cheap], 900, { tight })).toBe(picks);
  });

  test("keeps what has no price when it is raised", () => {
    const picks = ["设计", "名片"].map((productId) => ({ productId, qty: 1 }));
    // The target is 97, so the one 名片 grows to 9; the 7 left buy no tenth. The product without a
    // price must stay out of the search for the lowest price, by which the rest is divided.
    expect(picksOf(fitPicksToBudget(picks, [candidate("设计", 0), cheap], 100))).toEqual({ 设计: 1, 名片: 9 });
  });
});

describe("the next sentence", () => {
  const products = [candidate("覆膜，A4", 2), candidate("名片", 10), candidate("画册", 50)];
  // Revisions need full product records. 画册 is sold by the 本 here, so that 20本 and 两本 count it.
  const sold = products.map((each) => product({ ...each, unit: each.name === "画册" ? "本" : "张" }));
  // Holds 4 × 2 and 4 × 50, together 208, and no 名片. The cases share this draft and each reckons
  // from these quantities, so a revision must return a new draft and leave this one unchanged.
  const lastDraft = buildQuoteDraft(
    { customerName: "", source: "local" },
    products,
    ["覆膜，A4", "画册"].map((productId) => ({ productId, qty: 4 })),
  );

  // A known customer's name or a request for a new quote starts something else. The last two cases
  // differ only in what fills them up: 80 commas do not make a sentence too long for a revision,
  // 80 characters do.
  test.each([
    ["去掉覆膜，再加一个名片", true],
    ["8000", true],
    ["预算五千", true],
    ["谢谢", false],
    ["怎么改预算", false],
    ["记一笔，买纸打折", false],
    ["重新拟一份报价", false],
    ["KT板60×90两块，120×240三块", false],
    ["王建国再来两张名片", false],
    [`去掉覆膜${"，".repeat(80)}`, true],
    [`去掉覆膜${"啊".repeat(80)}`, false],
  ])("%s changes the draft: %s", (text, changes) => {
    expect(isQuoteDraftRevision(readSentence(text, { products, customerNames: ["王建国"] }), lastDraft)).toBe(changes);
    // Without a draft there is nothing to change, whatever the sentence says.
    expect(isQuoteDraftRevision(readSentence(text), null)).toBe(false);
  });

  test.each([
    ["去掉覆膜，再加一个名片", { 画册: 4, 名片: 1 }, 210],
    ["把画册删掉", { "覆膜，A4": 4 }, 8],
    ["不要覆膜了", { 画册: 4 }, 200],
    ["画册改成20本", { "覆膜，A4": 4, 画册: 20 }, 1008],
    ["再来两本画册；补充200张名片", { "覆膜，A4": 4, 画册: 6, 名片: 200 }, 2308],
    ["画册按40算", { "覆膜，A4": 4, 画册: 4 }, 168],
  ])("%s makes another quote of it", (text, lines, total) => {
    const revision = reviseQuoteDraft(lastDraft, readSentence(text, { products: sold }), { products: sold });
    // A revision may also be missing or hold a question; both end as undefined here and fail the
    // comparison.
    const draft = revision && "draft" in revision ? revision.draft : undefined;
    expect([draft && picksOf(draft.items), draft?.total]).toEqual([lines, total]);
  });

  test.each([
    ["去掉横幅", "要改哪一项？"],
    ["画册换成烫金的", "没找到"],
    ["便宜点", "便宜多少？"],
  ])("%s is asked about", (text, question) => {
    // The whole result is compared, so a question must come without a changed draft beside it.
    expect(reviseQuoteDraft(lastDraft, readSentence(text, { products: sold }), { products: sold })).toEqual({
      question: expect.stringContaining(question),
    });
  });
});

// The line costs 600. A rate of 95 leaves 570, and 20 less makes 550. In the third case the
// customer usually pays 88 %, but the quote was saved at 100, so their rate must not come off
// again when it is ordered.
test.each([
  { usual: 100, rate: 100, less: 0, asked: 600 },
  { usual: 88, rate: 88, less: 0, asked: 528 },
  { usual: 88, rate: 100, less: 0, asked: 600 },
  { usual: 100, rate: 95, less: 20, asked: 550 },
  { usual: 88, rate: 95, less: 20, asked: 550 },
])("a quote that was changed on its page is ordered for what it asks: %o", ({ usual, rate, less, asked }) => {
  const known = customer({ id: "c1", name: "启明小学", discountRate: usual });
  // The old draft has no name, no lines and another total, so the right result can only come from
  // the saved quote.
  const drafted = { customerName: "", items: [], total: 280, source: "local" } as unknown as QuoteDraft;
  const items = [quoteItem({ name: "名片", copies: 20, qtyExpr: "1", qty: 20, price: 30, amount: 600 })];
  const named = { customerId: "c1", customerName: "启明小学" };
  const saved = quote({ ...named, items, discountRate: rate, discountAmount: less, totalAmount: asked });
  const order = orderOfQuote(draftAsSaved(drafted, saved, [known]), known);
  // `due` is there only when it differs from the total.
  const { total, due = total } = totalsOf(order, known);
  expect([order.customerName, order.items[0]?.copies, due]).toEqual(["启明小学", 20, asked]);
  // The customer may still want another number.
  const terms = less && { discountRate: rate, discountAmount: less };
  // The override keeps the rate beside the total, so order entry can split 550 back into 95 % and
  // 20 less. Cases without such a deduction have 0 as their terms and skip this.
  if (terms) expect(applyPriceOverride([orderItem({ amount: 600 })], order.priceOverride, usual)).toMatchObject(terms);
});
