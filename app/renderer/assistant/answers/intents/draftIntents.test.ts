/*
 * Runs order and quote sentences through the same reader that the intents use and checks the
 * drafts that come back. A small price list and four customers are shared by the tests, with
 * prices chosen so that an amount shows which price was applied. The service is replaced by a
 * stubbed fetch: while the shared answer is undefined it fails like a lost connection and the
 * drafts are made locally, otherwise it returns that answer. Both the answer and the record of
 * requests are reset before each test, so a test that wants the service must set the answer before
 * it asks.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { buildCatalogProducts } from "../../../core/catalog";
import { readSentence } from "../../../core/reading/readSentence";
import { customer } from "../../../core/records/samples/customer";
import { order, orderItem } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import type { AskOptions, QueryData } from "../askOptions";
import { answerOrderRequest, answerOrderRevision } from "./orderIntent";
import { answerQuoteRequest, answerQuoteRevision } from "./quoteIntent";

const REQUEST = { page: "", deviceTag: "" };

const goods = (id: string, category: string, unit: string, price: number) => {
  return product({ id, name: id, category, spec: "", unit, price });
};
/**
 * The prices tell customers apart. 户内KT板 costs 70 on the list, 50 for 晨光设计院 and 蓝天广告, and 60 for
 * 启明小学. The customer with a blank name has a price of 1, which would show up at once if a sentence
 * naming nobody were matched to it. Only 蓝天广告 has a discount rate set here, and only 晨光设计院 has an
 * unpaid order.
 */
const OPTIONS: AskOptions = {
  data: {
    customers: [
      customer({ id: "blank", name: " ", prices: [{ productId: "户内KT板", price: 1 }] }),
      customer({ id: "dawn", name: "晨光设计院", creditDays: 0, prices: [{ productId: "户内KT板", price: 50 }] }),
      customer({ id: "trade", name: "蓝天广告", discountRate: 80, prices: [{ productId: "户内KT板", price: 50 }] }),
      customer({ id: "star", name: "启明小学", prices: [{ productId: "户内KT板", price: 60 }] }),
    ],
    orders: [order({ customerId: "dawn", customerName: "晨光设计院", unpaidAmount: 300 })],
    products: [
      goods("户内KT板", "写真喷绘", "平米", 70),
      goods("户外KT板", "写真喷绘", "平米", 80),
      goods("户内KT板，双面", "写真喷绘", "平米", 90),
      goods("彩色打印，A4", "彩色打印", "张", 1),
      goods("彩色打印，A3", "彩色打印", "张", 2),
      goods("胶装", "文本装订", "本", 5),
      goods("设计", "其他服务", "项", 0),
      goods("名片", "其他服务", "盒", 30),
    ],
  } as unknown as QueryData,
  asker: { user: null, can: () => true, canWrite: true, areProfitsMasked: false },
};

/**
 * Reads with the products and customer names of the given options, so a test that swaps its data
 * must hand the same options to both the reader and the intent.
 */
const read = (text: string, { data }: AskOptions = OPTIONS) =>
  readSentence(text, { products: data?.products, customerNames: data?.customers.map(({ name }) => name) });

/**
 * What the stubbed service returns; undefined means that it cannot be reached.
 */
let answer: unknown;
const sent: { path: string; body: Record<string, unknown> }[] = [];

beforeEach(() => {
  answer = undefined;
  sent.length = 0;
  vi.stubGlobal("fetch", async (url: string, { body }: { body: string }) => {
    // Recorded before the failure is thrown, so a request is on record even where the service is
    // offline.
    sent.push({ path: new URL(url).pathname, body: JSON.parse(body) });
    if (answer === undefined) throw new TypeError("offline");
    return Response.json(answer);
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * Gives undefined where there is no draft, which lets a table row expect that no draft was made.
 */
const linesOf = (draft?: { items: { name: string; qty: number; amount: number }[] }) =>
  draft?.items.map(({ name, qty, amount }) => [name, qty, amount]);

describe("an order", () => {
  // Sizes become square metres: 1.2 × 2.4 is 2.88 at 70, so 201.6; two pieces of 0.6 × 0.9 are
  // 1.08 at the customer's 50, so 54. The last two rows reach 名片 through a misspelling and through
  // its initials. Their 150 is 5 × 30, so a line holds its amount before the customer's discount.
  test.each([
    ["做一张1.2米×2.4米KT板", "", [["户内KT板", 2.88, 201.6]]],
    ["给晨光设计院做2张60×90cm的KT板", "晨光设计院", [["户内KT板", 1.08, 54]]],
    [
      "晨光要做彩色打印A3双面200张，胶装2本",
      "晨光设计院",
      [
        ["彩色打印，A3", 200, 400],
        ["胶装", 2, 10],
      ],
    ],
    [
      "做名片5盒，KT板双面12平米",
      "",
      [
        ["名片", 5, 150],
        ["户内KT板，双面", 12, 1080],
      ],
    ],
    ["蓝天广告的名骗5盒", "蓝天广告", [["名片", 5, 150]]],
    ["蓝天广告 mp 5盒", "蓝天广告", [["名片", 5, 150]]],
  ])("%s", async (text, customerName, lines) => {
    const { orderDraft } = await answerOrderRequest(read(text), OPTIONS, REQUEST);
    expect([orderDraft?.customerName, linesOf(orderDraft)]).toEqual([customerName, lines]);
    expect(orderDraft?.source).toBe("local");
  });

  // Pages are multiplied by copies, and colour pages are taken out of the whole: 5 books of 180
  // pages with 20 in colour give 160 × 5 = 800 black and 20 × 5 = 100 colour. Where both counts
  // are told side by side, as in 46 and 4 pages printed twice, each is just doubled to 92 and 8. A
  // colour that is refused, or that belongs to the cover's card, must not become a print line.
  test.each([
    ["打印A4黑白300张 彩色50张", [300, 0.2], [50, 1]],
    ["A4黑白100张A3彩色20张", [100, 0.2], [20, 2]],
    ["打印A4 30张彩色，200张黑白", [30, 1], [200, 0.2]],
    ["打印A4黑白100张，不要彩色", [100, 0.2]],
    ["打印100张A4黑白，封面用彩色卡纸", [100, 0.2]],
    ["A3彩打50张 KT板60×90 5块", [50, 2], [2.7, 70]],
    ["标书5本，一本180页，其中彩色20页", [800, 0.2], [100, 1]],
    ["报告46页黑白，4页彩色，打2份", [92, 0.2], [8, 1]],
    ["蓝图3套，每套A1 20张A2 15张", [60, 4], [45, 2]],
    ["图纸要五套，一套A1蓝图22张", [110, 4]],
    ["A2白图15张，A2蓝图15张，装两套", [30, 3], [30, 2]],
    ["打印黑白A4二十张，锦旗三面，易拉宝十二个", [20, 0.2], [3, 70], [12, 100]],
  ])("prints of both kinds keep their number and paper: %s", async (text, ...expected) => {
    // These cases need the full built-in catalogue, since the small list has neither black prints
    // nor drawings.
    const options = { ...OPTIONS, data: { ...OPTIONS.data, products: buildCatalogProducts() } } as AskOptions;
    const { orderDraft } = await answerOrderRequest(read(text, options), options, REQUEST);
    expect(orderDraft?.items.map(({ qty, price }) => [qty, price])).toEqual(expected);
  });

  // Two boards come to 1.08 × 70 = 75.6. Paying 20 leaves a rest, just as putting it on account
  // does, so the customer is missing; paid in full, the order can do without a name.
  test.each([
    ["KT板60×90cm两块，挂账", ["客户"]],
    ["KT板60×90cm两块，先给了20", ["客户"]],
    ["KT板60×90cm两块，现金付清", []],
    ["给启明小学做KT板60×90cm两块，挂账", []],
  ])("a debt needs somebody who owes it: %s", async (text, missing) => {
    const { orderDraft } = await answerOrderRequest(read(text), OPTIONS, REQUEST);
    expect(orderDraft?.missing).toEqual(missing);
  });

  // An unknown thing keeps its name and number at price 0, and the draft asks for 单价. Its size is
  // not turned into an area: two banners of 3 × 2 metres stay 2, while the known board beside them
  // is counted as 5 × 0.54 = 2.7 square metres.
  test.each([
    [
      "喷绘3米×2米2条，KT板60×90cm五块",
      [
        ["喷绘", 2, 0],
        ["户内KT板", 2.7, 189],
      ],
    ],
    [
      "红领巾20条 KT板60×90cm五块",
      [
        ["红领巾", 20, 0],
        ["户内KT板", 2.7, 189],
      ],
    ],
    ["要杯套，印他家logo，2000个", [["杯套", 2000, 0]]],
    ["帆布袋做120个 单面印字", [["帆布袋", 120, 0]]],
    ["气球500个打印校名", [["气球", 500, 0]]],
    ["优惠卷印五百张一面彩的", [["彩色优惠券", 500, 0]]],
    ["塑料文件夹10个", [["塑料文件夹", 10, 0]]],
    ["压痕四张", [["压痕", 4, 0]]],
    // A print on another paper is none at its price.
    ["A5彩色打印200张", [["A5彩色打印", 200, 0]]],
  ])("what the price list lacks stands in the draft to be priced: %s", async (text, lines) => {
    const { orderDraft } = await answerOrderRequest(read(text), OPTIONS, REQUEST);
    expect([linesOf(orderDraft), orderDraft?.missing]).toEqual([lines, ["单价"]]);
  });

  // The past order holds the 70cm width, which is second in the list, so 10 × 7 = 70 proves that
  // the choice follows the orders and not the first match; the 60cm one would give 60.
  test("of several widths, of which nobody named one, the shop's usual one is taken, and that is said", async () => {
    const products = ["60cm宽", "70cm宽"].map((width, place) => goods(`条幅（${width}）`, "", "米", 6 + place));
    const orders = [order({ items: [orderItem({ productId: "条幅（70cm宽）" })] })];
    const options = { ...OPTIONS, data: { ...OPTIONS.data, products, orders } } as AskOptions;
    const { orderDraft } = await answerOrderRequest(read("条幅10米", options), options, REQUEST);
    expect([linesOf(orderDraft), orderDraft?.note]).toEqual([
      [["条幅（70cm宽）", 10, 70]],
      expect.stringContaining("先按「条幅（70cm宽）」算"),
    ]);
  });

  // 蓝天 fits both names, so the reply asks which one is meant and the draft's customer stays empty.
  test("of two customers of one name none is taken", async () => {
    const customers = ["蓝天广告", "蓝天设计院"].map((name) => customer({ id: name, name }));
    const options = { ...OPTIONS, data: { ...OPTIONS.data, customers } } as AskOptions;
    const { answer, orderDraft } = await answerOrderRequest(read("蓝天做两盒名片", options), options, REQUEST);
    expect([answer, orderDraft?.customerName]).toEqual([expect.stringContaining("「蓝天」是哪一家"), ""]);
  });

  test("only one customer's order is drafted, and that is said", async () => {
    const { answer } = await answerOrderRequest(
      read("给晨光设计院做2张60×90cm的KT板，再给启明小学做3张"),
      OPTIONS,
      REQUEST,
    );
    expect(answer).toContain("「启明小学」的请另外再说一遍");
    // Here 启明小学 is where the goods go, not a second buyer, so the reply must not ask for another
    // order.
    const sent = await answerOrderRequest(read("给晨光设计院做2张60×90cm的KT板，送给启明小学"), OPTIONS, REQUEST);
    expect(sent.answer).not.toContain("启明小学");
  });

  test("takes what the service picked, and adds only what nothing of it answers to", async () => {
    // An id that the price list does not know and a null must be dropped without spoiling the good
    // pick. The A3 print already answers to 彩色打印, so no A4 line may be added for it, while 胶装 has
    // no pick and has to be filled in.
    answer = {
      picks: [{ productId: "彩色打印，A3", qty: 5 }, { productId: "gone" }, null],
      source: "cache",
      note: "按 A3 配。",
    };
    const reply = await answerOrderRequest(read("彩色打印5张，胶装，后天取"), OPTIONS, REQUEST);
    expect(linesOf(reply.orderDraft)).toEqual([
      ["彩色打印，A3", 5, 10],
      // Five sheets are bound once.
      ["胶装", 1, 5],
    ]);
    expect(reply.source).toBe("cache");
    expect(reply.answer).toMatch(/^开单草稿：2 项，合计 15\.00 元。 按 A3 配。 交期 .+（后天）。$/);
    expect(sent[0]).toMatchObject({ path: "/api/ai/order", body: { question: "彩色打印5张，胶装，后天取" } });
  });

  // Each value is valid JSON of a wrong shape. The draft must fall back to the local reading, five
  // A4 sheets at 1, and not throw.
  test.each([[{ picks: "彩色打印" }], [{ picks: [{ productId: 7 }] }], [[]], ["text"]])(
    "does without the answer %j",
    async (odd) => {
      answer = odd;
      const { orderDraft } = await answerOrderRequest(read("彩色打印5张"), OPTIONS, REQUEST);
      expect([orderDraft?.source, linesOf(orderDraft)]).toEqual(["local", [["彩色打印，A4", 5, 5]]]);
    },
  );

  // An unknown thing without a number makes no line to be priced; the reply names it and leads to
  // the products page. A wish that names no goods gets three lines of explanation instead.
  test("names what the price list lacks, or explains itself", async () => {
    const lacking = await answerOrderRequest(read("做锦旗"), OPTIONS, REQUEST);
    expect([lacking.route, lacking.answer]).toEqual([
      "products",
      expect.stringContaining("「锦旗」在货品档案里没找到"),
    ]);
    expect((await answerOrderRequest(read("下单"), OPTIONS, REQUEST)).answer.split("\n")).toHaveLength(3);
  });

  test("gets the next customer's prices and warnings", async () => {
    const { orderDraft } = await answerOrderRequest(read("给晨光设计院做2张60×90cm的KT板"), OPTIONS, REQUEST);
    expect(orderDraft?.risks?.map(({ text }) => text)).toEqual(["该客户当前还有未结 300.00。"]);
    // The same draft goes over to the new customer: 1.08 × 60 = 64.80 in place of 54, and the
    // warning about the old customer's 300 must go with him.
    const reply = answerOrderRevision(read("客户改成启明吧"), orderDraft, OPTIONS);
    expect(reply?.answer).toBe("已把客户改成 启明小学。合计 64.80 元。还是上一张开单草稿，确认后你自己点保存。");
    expect(reply?.orderDraft).toMatchObject({ customerName: "启明小学", total: 64.8, risks: [] });

    // 45 is neither customer's price, so it stands for one typed by hand, and a change of customer
    // must leave it alone.
    const typed = orderDraft && { ...orderDraft, items: orderDraft.items.map((item) => ({ ...item, price: 45 })) };
    expect(answerOrderRevision(read("客户改成启明"), typed, OPTIONS)?.orderDraft?.items[0]?.price).toBe(45);
  });

  // A draft made from a question about the price has no customer yet; the later wish to order
  // supplies the name and must keep the item.
  test("learns whose order it is from a wish to write it", async () => {
    const { orderDraft } = await answerOrderRequest(read("2张60×90cm的KT板多少钱"), OPTIONS, REQUEST);
    expect(orderDraft?.customerName).toBe("");
    expect(answerOrderRevision(read("那开单吧，启明的"), orderDraft, OPTIONS)?.orderDraft).toMatchObject({
      customerName: "启明小学",
      items: [{ name: orderDraft?.items[0]?.name }],
    });
  });

  // The missing size is filled by a bare area: 12 × 70 = 840, and nothing is left to ask for. A
  // sentence that changes nothing gives null, which leaves it to be answered elsewhere.
  test("takes another size or day, and nothing else", async () => {
    const { orderDraft } = await answerOrderRequest(read("做KT板"), OPTIONS, REQUEST);
    expect(orderDraft?.missing).toEqual(["尺寸"]);
    const resized = answerOrderRevision(read("应该是12平米"), orderDraft, OPTIONS);
    expect(resized?.answer).toMatch(/^已把数量改成 12 平米。/);
    expect(resized?.orderDraft).toMatchObject({ total: 840, missing: [] });
    expect(answerOrderRevision(read("交期改成后天上午"), orderDraft, OPTIONS)?.answer).toMatch(
      /^已把交期改成 .+（后天上午）。/,
    );
    expect(answerOrderRevision(read("谢谢"), orderDraft, OPTIONS)).toBeNull();
  });
});

describe("a quote", () => {
  // Two things share 1000, so each gets 500: 500 sheets at 1 and 100 bindings at 5. 彩色打印 fits both
  // A4 and A3, yet must take one share and not two.
  test("shares the budget among one product for each thing", async () => {
    const text = "给晨光列一份报价，1000元以内，含彩色打印和胶装";
    const { answer: told, quoteDraft } = await answerQuoteRequest(read(text), OPTIONS, REQUEST);
    expect(linesOf(quoteDraft)).toEqual([
      ["彩色打印，A4", 500, 500],
      ["胶装", 100, 500],
    ]);
    expect(told).toBe("晨光设计院 报价：2 项，合计 1000.00 元。");
  });

  // The rate of 80 applies to list prices and to the customer's own: 10 × 30 × 0.8 = 240 and 2 ×
  // 50 × 0.8 = 80. A price told in the sentence is taken as agreed, so 10 × 25 stays 250 and a
  // whole of 200 stays 200. The order and the quote have to agree in each case.
  test.each([
    ["名片10盒", 240],
    ["名片10盒，每盒25", 250],
    ["名片10盒，一共200", 200],
    // At the customer's own price.
    ["KT板1米×2米", 80],
  ])("asks for %s what its order will", async (text, asked) => {
    const sentence = read(`给蓝天广告做${text}`);
    const { orderDraft } = await answerOrderRequest(sentence, OPTIONS, REQUEST);
    const { quoteDraft } = await answerQuoteRequest(sentence, OPTIONS, REQUEST);
    expect([orderDraft, quoteDraft].map((draft) => draft?.due ?? draft?.total)).toEqual([asked, asked]);
  });

  // 灯笼 comes with a number and so gets a line at price 0, while 横幅 has none and appears in the
  // note alone. The board keeps its size and copies next to the result: 0.6 × 0.9 × 3 = 1.62, at
  // 70 makes 113.4.
  test("takes the quantities that were told, and says what the price list lacks", async () => {
    const { quoteDraft } = await answerQuoteRequest(
      read("报个价，彩色打印A3 200张，名片5盒，KT板60×90 3张，横幅，灯笼20个"),
      OPTIONS,
      REQUEST,
    );
    expect(linesOf(quoteDraft)).toEqual([
      ["彩色打印，A3", 200, 400],
      ["名片", 5, 150],
      ["户内KT板", 1.62, 113.4],
      ["灯笼", 20, 0],
    ]);
    expect(quoteDraft?.note).toMatch(/没有「灯笼」，带入报价单后请填上单价。\*\*「横幅」在货品档案里没找到对应项目/);
    expect(quoteDraft?.items[2]).toMatchObject({ qtyExpr: "0.6*0.9", copies: 3 });
  });

  // The service left out 胶装 though the sentence names it, so it is added once, and the note has to
  // say so.
  test("says what was added to the service's picks", async () => {
    answer = { picks: [{ productId: "彩色打印，A3", qty: 100 }] };
    const { quoteDraft } = await answerQuoteRequest(read("列一份报价，含彩色打印和胶装"), OPTIONS, REQUEST);
    expect(linesOf(quoteDraft)).toEqual([
      ["彩色打印，A3", 100, 200],
      ["胶装", 1, 5],
    ]);
    expect(quoteDraft?.note).toMatch(/^你点名的项目已补齐（补了 1 项）。/);
  });

  test("names what the price list lacks, or explains itself", async () => {
    const lacking = await answerQuoteRequest(read("列一份报价，含烫金"), OPTIONS, REQUEST);
    expect([lacking.route, lacking.answer]).toEqual([
      "products",
      expect.stringContaining("「烫金」在货品档案里没找到"),
    ]);
    expect((await answerQuoteRequest(read("列一份报价"), OPTIONS, REQUEST)).answer.split("\n")).toHaveLength(5);
  });

  // Priced as a whole: no product, and no second one for a larger budget.
  const fixed = { productId: "", name: "发光字", qty: 1, price: 200 };

  // A function, so that each case starts from a fresh draft and no revision can leak into the
  // next. The three lines cover a free item, one that can be scaled and one priced as a whole;
  // their sum is 0 + 50 + 200 = 250.
  const last = (): QuoteDraft => ({
    title: "晨光设计院 报价",
    customerName: "晨光设计院",
    items: [
      { productId: "设计", group: "其他服务", name: "设计", spec: "", unit: "项", qty: 1, price: 0, amount: 0 },
      { productId: "胶装", group: "文本装订", name: "胶装", spec: "", unit: "本", qty: 10, price: 5, amount: 50 },
      {
        productId: "",
        group: "门头制作",
        name: "发光字",
        spec: "3米",
        unit: "套",
        qty: 1,
        price: 200,
        amount: 200,
      },
    ],
    total: 250,
    overBudget: false,
    note: "",
    source: "local",
  });

  // With a budget of 600 just the binding grows: 77 × 5 = 385, and with the sign's 200 that makes
  // 585, below the limit. The free design and the sign stay at one. Rows with undefined lines
  // expect a reply without a draft, so a vague wish, or one that would remove every item, hands
  // back no changed quote.
  test.each([
    [
      "去掉胶装，再加一个名片",
      [
        ["设计", 1, 0],
        ["发光字", 1, 200],
        ["名片", 1, 30],
      ],
      /^已按你的要求改 晨光设计院 的报价：3 项，合计 230\.00 元。 没连上 AI，只按你的字面改动/,
      /^这是在你上一版基础上改的（原 3 项 \/ 250\.00 元）。你没说预算/,
    ],
    [
      "预算改成600元",
      [
        ["设计", 1, 0],
        ["胶装", 77, 385],
        ["发光字", 1, 200],
      ],
      /^已按你的要求改 晨光设计院 的报价：3 项，合计 585\.00 元。$/,
      / 数量已按你给的预算放大到贴近上限。$/,
    ],
    [
      "胶装改成20本",
      [
        ["设计", 1, 0],
        ["胶装", 20, 100],
        ["发光字", 1, 200],
      ],
      /^已按你的要求改 晨光设计院 的报价：3 项，合计 300\.00 元。/,
      undefined,
    ],
    ["便宜点", undefined, /^便宜多少？/, undefined],
    ["弄好看点", undefined, /^这句我没看懂要改哪一项，报价草稿没有动。/, undefined],
    ["去掉设计，去掉胶装，不要发光字", undefined, /^按你的要求改完一项都不剩了。/, undefined],
  ])("is changed by: %s", async (text, lines, says, note) => {
    const { answer: told, quoteDraft } = await answerQuoteRevision(read(text), last(), OPTIONS, REQUEST);
    expect(linesOf(quoteDraft)).toEqual(lines);
    expect(told).toMatch(says);
    if (note) expect(quoteDraft?.note).toMatch(note);
    // Where the reply has no draft, the fallback lets the check pass; where it has one, the sign
    // must still be a single piece at 200.
    expect(quoteDraft?.items.find(({ name }) => name === "发光字") ?? fixed).toMatchObject(fixed);
  });

  test.each([
    ["胶装换成20本", /^已按你的要求改 晨光设计院 的报价：3 项，合计 300\.00 元。/, 20],
    ["弄好看点", /^这句我没看懂要改哪一项，报价草稿没有动。/, undefined],
  ])("is never called changed by %s where the service has changed nothing", async (text, says, qty) => {
    const { items } = last();
    // The service echoes the quantities of the last draft. The sign has no product id, so it is
    // known by its place, here line-2. The 20 expected for the binding therefore comes from the
    // sentence, since the service still says 10.
    answer = { picks: items.map(({ productId, qty }, index) => ({ productId: productId || `line-${index}`, qty })) };
    const reply = await answerQuoteRevision(read(text), last(), OPTIONS, REQUEST);
    expect(reply.answer).toMatch(says);
    expect(reply.quoteDraft?.items[1]?.qty).toBe(qty);
  });
});
