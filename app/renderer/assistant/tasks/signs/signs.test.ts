/*
 * Follows one shop front from its reading through the estimate to the quote, and checks the
 * helpers on the way: units, product search, photo requests, regions and questions. Most price
 * cases change single inputs of that same sign, so its numbers recur: 7.2 ㎡ of panel and 2.59 ㎡ of
 * letters. Changing the sample or a range in signTables therefore changes expected amounts in
 * several tests.
 */
import { describe, expect, test } from "vitest";
import { buildCatalogProducts } from "../../../core/catalog";
import type { Product } from "../../../core/records/product";
import { product } from "../../../core/records/samples/product";
import { isSignPhotoRequest } from "./analyzeSign";
import { findShopProduct, unitKind } from "./shopProducts";
import { emptySignAnalysis, readSignAnalysis } from "./signAnalysis";
import { estimateInputsFromAnalysis, estimateSignPrice, type SignEstimateInputs } from "./signEstimate";
import { clientQuestions, openSignQuestions, signQuoteDraft } from "./signQuote";
import { parseShopRegion } from "./signRegion";

/**
 * An aluminum panel puts the sign on a frame, and 2 m up keeps the labor ordinary.
 */
const SHOP_FRONT = readSignAnalysis({
  signType: "aluminum_panel",
  panel: { material: "aluminum_panel" },
  letters: { technique: "stainless", lit: "none", count: 9, heightCm: 60 },
  installation: { heightM: 2 },
  measurements: { widthM: 6, heightM: 1.2 },
});
/**
 * Inputs given here replace those of the reading, and without products every line has its usual
 * price.
 */
const estimate = (inputs: Partial<SignEstimateInputs> = {}, products: Product[] = []) =>
  estimateSignPrice({ ...estimateInputsFromAnalysis(SHOP_FRONT), ...inputs }, products);
/**
 * The id repeats the name, so that an expected productId shows which product was found. Given
 * fields go last and replace the price and unit.
 */
const sold = (fields: Partial<Product>) => product({ id: fields.name, price: 95, unit: "个", ...fields });

describe("a sign of 6 by 1.2 metres with nine letters", () => {
  test("is priced by the usual ranges where the shop sells nothing like it", () => {
    const { lines, areaM2, letterAreaM2, missing, low, high, suggested } = estimate();
    // Each amount is the quantity times an end of the range, as 7.2 × 180 = 1296 for the panel.
    expect(lines.map(({ key, qty, amountLow, amountHigh }) => [key, qty, amountLow, amountHigh])).toEqual([
      ["panel", 7.2, 1296, 2304],
      ["structure", 7.2, 1080, 2160],
      ["letters", 2.59, 777, 1554],
      ["labor", 2, 700, 1000],
      ["accessory", 1, 150, 400],
      ["freight", 1, 100, 300],
    ]);
    expect(lines.every(({ source }) => source === "market")).toBe(true);
    // The middle amounts add up to 5910.5, which is rounded to tens. The two ends stay as they
    // are.
    expect({ areaM2, letterAreaM2, missing, low, high, suggested }).toEqual({
      areaM2: 7.2,
      letterAreaM2: 2.59,
      missing: [],
      low: 4103,
      high: 7718,
      suggested: 5910,
    });
  });

  test("takes the shop's own prices first", () => {
    // The letters are sold by the piece, so their quantity changes from 2.59 ㎡ to 9, and 9 × 95 =
    // 855. The panel keeps its area: 7.2 × 220 = 1584.
    const { lines } = estimate({}, [sold({ name: "不锈钢字" }), sold({ name: "铝塑板", unit: "平米", price: 220 })]);
    expect(lines.filter(({ source }) => source === "product")).toMatchObject([
      { key: "panel", productId: "铝塑板", qty: 7.2, price: 220, low: 220, high: 220, amount: 1584 },
      { key: "letters", productId: "不锈钢字", unit: "个", qty: 9, amount: 855 },
    ]);
  });

  // The first two rows hold the limit from both sides: 3 m is still ordinary work, 3.5 m is not.
  // Small letters count centimetres, 9 × 10 = 90.
  test.each<[string, Partial<SignEstimateInputs>, object]>([
    ["3 m up", { installHeightM: 3 }, { key: "labor", qty: 2, low: 350 }],
    ["higher up", { installHeightM: 3.5 }, { key: "labor", qty: 3, low: 500, high: 700 }],
    [
      "with small letters",
      { technique: "mini_lit", letterHeightCm: 10 },
      { key: "letters", qty: 90, low: 12, high: 30 },
    ],
    ["lit from behind", { lit: "back" }, { key: "letters-back", qty: 2.59, low: 80 }],
    ["with a crane", { needsCrane: true }, { key: "crane", qty: 1, unit: "台班" }],
    ["with a light box", { lightboxAreaM2: 2 }, { key: "lightbox", qty: 2, low: 150, high: 400 }],
  ])("%s", (_, inputs, line) => {
    expect(estimate(inputs).lines).toContainEqual(expect.objectContaining(line));
  });

  test("is no quote while sizes are missing", () => {
    // Without a width there is no area, so width and height are asked for as one item.
    expect(estimate({ widthM: null, letterCount: null }).missing).toEqual(["门头宽 × 高", "字数"]);
    // The missing count is not named while the technique is unknown.
    expect(estimate({ technique: "unknown", letterCount: null }).missing).toEqual(["字的工艺"]);
  });
});

// Each product fits by word and unit, so only its price, its sale state or its origin can rule it
// out.
test("a product without a price, off sale or of the built-in list prices no sign", () => {
  const film = buildCatalogProducts().filter(({ name }) => name === "灯箱软膜");
  const products = [
    sold({ name: "灯箱 A", unit: "㎡", price: 0 }),
    sold({ name: "灯箱 B", unit: "㎡", active: false }),
  ];
  expect(findShopProduct([...products, ...film], ["灯箱", "软膜"], "area")).toBeUndefined();
  // A changed price is enough to make a row of the built-in list count as the shop's own.
  const repriced = film.map((row) => ({ ...row, price: 260 }));
  // The very same object is expected, not an equal copy.
  expect(findShopProduct([...products, ...repriced], ["灯箱", "软膜"], "area")).toBe(repriced[0]);
});

test.each([
  ["平方米", "area"],
  ["㎡", "area"],
  ["延米", "meter"],
  ["厘米", "cm"],
  ["个字", "char"],
  ["人天", "day"],
  ["次", "shift"],
  ["套", "item"],
  ["张", "unknown"],
])("the unit %s counts as %s", (unit, kind) => {
  expect(unitKind(unit)).toBe(kind);
});

// A question about something else outweighs a file named after a sign; with no question the file
// name decides.
test.each([
  ["上面写的什么", "门头.jpg", false],
  ["做个门头多少钱", "a.jpg", true],
  ["", "signboard.jpg", true],
  ["多少钱", "a.jpg", false],
])("a picture sent with %j and named %s asks for an estimate: %s", (question, file, expected) => {
  expect(isSignPhotoRequest(question, file)).toBe(expected);
});

// The last column counts the notes: climate and price source make two, and a coastal province adds
// the one on salt air.
test.each([
  ["广东省广州市天河区", "广东省广州市", "south", 3],
  ["重庆市渝中区", "重庆市", "southwest", 2],
  ["内蒙古呼和浩特市", "内蒙古自治区呼和浩特市", "north", 2],
  ["吉林市船营区建材市场", "吉林省", "northeast", 2],
  ["浙江 义乌", "浙江省", "east", 3],
  ["西安市高新区", "西安市", "northwest", 2],
  ["大学路 18 号", undefined, undefined, undefined],
])("the address %s lies in %s", (address, label, climate, notes) => {
  // The last address names no place, so the region is null and each member reads as undefined.
  const region = parseShopRegion(address);
  expect([region?.label, region?.climate, region?.notes.length]).toEqual([label, climate, notes]);
});

test("an answer with odd members is read as far as it can be", () => {
  // Each member is wrong in its own way: an unknown word, null, a negative count, a number as
  // text, a confidence above 1, a list for an object, and questions that are not objects or are
  // empty.
  const odd = {
    signType: "castle",
    panel: null,
    letters: { technique: "stainless", count: -3, heightCm: "60", confidence: 7 },
    measurements: [],
    questions: [{ id: "width", text: "多宽？" }, "height", {}],
  };
  const analysis = readSignAnalysis(odd);
  expect(analysis).toMatchObject({
    signType: "unknown",
    panel: { material: "unknown", confidence: 0 },
    letters: { technique: "stainless", count: null, heightCm: null, confidence: 1 },
    questions: [{ id: "width", text: "多宽？", options: [] }],
  });
  // With neither sizes nor a usable count there is nothing to price, not even labor.
  expect(estimateSignPrice(estimateInputsFromAnalysis(analysis)).lines).toEqual([]);
});

test("a question is asked once, and no more when its size is there", () => {
  // Only the width is known, so its question has to disappear from both lists.
  const inputs = { ...estimateInputsFromAnalysis(emptySignAnalysis()), widthM: 6 };
  // The reading's own wording, with 大约, shows that it goes before the built-in question with the
  // same id.
  expect(openSignQuestions(emptySignAnalysis(), inputs)).toEqual([
    "门头高度大约多少米？",
    "主字高度大约多少厘米？",
    "主招牌一共多少个字？",
  ]);
  // The greeting and the closing line are cut off. The numbers belong to the questions and are not
  // counted anew, and 4 and 5 wait until a technique is chosen.
  expect(clientQuestions(emptySignAnalysis(), inputs).split("\n").slice(1, -1)).toEqual([
    "2. 门头高度多少米？",
    "3. 字想做哪种工艺（吸塑 / 平面发光 / 不锈钢 / 迷你字…）？",
    "6. 字要不要发光？正面发光还是背发光？",
    "7. 门头离地多高？需不需要吊车？",
  ]);
});

test("the quote holds every line of the estimate", () => {
  const draft = signQuoteDraft(SHOP_FRONT, estimateInputsFromAnalysis(SHOP_FRONT), estimate());
  expect(draft).toMatchObject({ title: "门头制作报价 · 铝塑板门头", total: 5910, source: "ai" });
  // The quote takes the middle amounts: 7.2 × 250 = 1800 and 7.2 × 225 = 1620.
  expect(draft.items.map(({ name, group, amount }) => [name, group, amount]).slice(0, 2)).toEqual([
    ["铝塑板底板", "门头制作", 1800],
    ["门头钢结构", "门头制作", 1620],
  ]);
});

test("the quote is named after the panel that was chosen, never after what is not known", () => {
  const unseen = emptySignAnalysis();
  const inputs = estimateInputsFromAnalysis(unseen);
  // The estimate is the same in each case, as the title depends only on the reading and the chosen
  // panel.
  const titleOf = (...[analysis, chosen]: [typeof unseen, Partial<typeof inputs>]) =>
    signQuoteDraft(analysis, { ...estimateInputsFromAnalysis(analysis), ...chosen }, estimate()).title;
  // An unknown type leaves no separator behind it.
  expect(titleOf(unseen, {})).toBe("门头制作报价");
  expect(titleOf(unseen, { panel: "metal" })).toBe("门头制作报价 · 金属板门头");
  // The chosen panel goes before the aluminum one in the reading.
  expect(titleOf(SHOP_FRONT, { panel: "acrylic" })).toBe("门头制作报价 · 亚克力门头");
});
