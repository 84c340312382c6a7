/*
 * Checks what happens to an order draft when a size without a price is given a product, skipped,
 * or turned into a new product. The conversation built here goes through the change, and the draft
 * is read back from its second message. Lines and gaps are tied by key, while the missing entries
 * are matched by the size named in their text, so the fixtures must keep both in step.
 */
import { expect, test } from "vitest";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import type { OrderDraft, PriceGap } from "../../../extract/drafts/orderDraft";
import type { AssistantMessage } from "../message";
import { applyGapCandidate, createPriceFromGap, skipPriceGap } from "./priceGaps";

const gap = (key: string, sizeLabel: string, fields: Partial<PriceGap> = {}) => ({
  key,
  sizeLabel,
  sizeText: "",
  pages: 10,
  areaExpr: "0.594*0.841",
  ...fields,
});
const waiting = (gapKey: string) => ({ gapKey, name: "图纸.pdf", copies: 10, qty: 10, price: 0, amount: 0 });

const conversation = (draft: object) =>
  [
    { id: "question", role: "user", text: "打一份蓝图" },
    { id: "answer", role: "assistant", text: "", answer: { orderDraft: { customerName: "", ...draft } } },
  ] as unknown as AssistantMessage[];
const draftOf = (messages: AssistantMessage[]) => messages[1]?.answer?.orderDraft as OrderDraft;

/**
 * "A1" also occurs in the entry for A1+1/4. Settling gap a must keep that entry, since gap b
 * matches it with six characters against two. 烫金 names no gap and stays throughout.
 */
const TWO = conversation({
  items: [{ name: "蓝图 A2", amount: 16 }, waiting("a"), waiting("b")],
  missing: ["蓝图价目（A1）", "蓝图价目（A1+1/4）", "烫金"],
  priceGaps: [gap("a", "A1"), gap("b", "A1+1/4")],
});
const SHEET = product({ id: "p1", name: "蓝图 A1", unit: "张", price: 6 });

test("a product takes the place of the open price, and the rest stays open", () => {
  const filled = applyGapCandidate(TWO, "answer", "a", SHEET, []);
  // The total is 16 for the priced line plus 10 × 6 for the filled one; the line still waiting
  // adds 0.
  expect(draftOf(filled)).toMatchObject({
    items: [{}, { productId: "p1", name: "蓝图 A1", spec: "A1", copies: 10, qty: 10, price: 6, amount: 60 }, {}],
    total: 76,
    missing: ["蓝图价目（A1+1/4）", "烫金"],
    priceGaps: [{ key: "b" }],
    note: "已替换「A1」这一行，还有 1 项待定价。",
  });
  expect(draftOf(filled).items[1]).not.toHaveProperty("gapKey");
  const settled = draftOf(skipPriceGap(filled, "answer", "b"));
  expect(settled).toMatchObject({ total: 76, missing: ["烫金"], priceGaps: [{ skipped: true }] });
  expect(settled.note).toBe("缺价项已选择先留空；带入开单后请在开单页选货品，这部分未计入合计。");
});

// After a choice the note counts the gaps that remain in the list, and a skipped gap remains
// there.
test.each([
  ["a skipped one counts as open", skipPriceGap(TWO, "answer", "b"), "已替换「A1」这一行，还有 1 项待定价。"],
  [
    "the last one",
    conversation({ items: [waiting("a")], missing: [], priceGaps: [gap("a", "A1")] }),
    "已为「A1」选择已有价目；带入开单后请核对。",
  ],
])("the note after a product was chosen: %s", (_, messages, note) => {
  expect(draftOf(applyGapCandidate(messages, "answer", "a", SHEET, [])).note).toBe(note);
});

// By area, one sheet is 0.594 × 0.841 = 0.499554, so ten round to 4.9955, and at 8 each that makes
// 39.96. By the sheet the area is ignored: 10 × 8 = 80.
test.each([
  ["平方米", 4.9955, 39.96],
  ["平米", 4.9955, 39.96],
  ["张", 10, 80],
])("ten A1 sheets of a product sold by %s count %d", (unit, qty, amount) => {
  const filled = applyGapCandidate(TWO, "answer", "a", product({ unit, price: 8 }), []);
  expect(draftOf(filled).items[1]).toMatchObject({ qty, amount });
});

test("the draft's customer has prices of their own, and a record without a name is nobody's", () => {
  const nameless = customer({ name: "", prices: [{ productId: "p1", price: 1 }] });
  const school = customer({ name: "启明小学", prices: [{ productId: "p1", price: 5 }] });
  const priceFor = (customerName: string) => {
    const { items, missing, priceGaps } = draftOf(TWO);
    const messages = conversation({ items, missing, priceGaps, customerName });
    return draftOf(applyGapCandidate(messages, "answer", "a", SHEET, [nameless, school])).items[1]?.price;
  };
  // If an empty customer name matched the nameless record, the second price would be 1 instead of
  // the product's own 6.
  expect(["启明小学", ""].map(priceFor)).toEqual([5, 6]);
});

test("what is gone changes nothing", () => {
  for (const [message, key] of [
    ["question", "a"],
    ["answer", "z"],
  ] as const) {
    expect(applyGapCandidate(TWO, message, key, SHEET, [])).toEqual(TWO);
    expect(skipPriceGap(TWO, message, key)).toEqual(TWO);
  }
});

test.each([
  [7.5, "，建议价 ¥7.50/张；请核对单价并保存，保存后重新上传文件即可按新价目报价"],
  [undefined, "；请填写单价并保存，保存后重新上传文件即可按新价目报价"],
])("a product is prepared with the suggested price %s", (suggestedPrice, told) => {
  // Without a suggested price the product gets 0, and the text asks for a price to be filled in
  // rather than checked.
  const open = gap("a", "A1", { suggestedName: "蓝图纸 A1", suggestedSpec: "594*841mm", suggestedPrice }) as PriceGap;
  expect(createPriceFromGap(open)).toEqual({
    product: { name: "蓝图纸 A1", spec: "594*841mm", unit: "张", price: suggestedPrice ?? 0, category: "复印打印" },
    told: `已带入货品建档草稿：蓝图纸 A1${told}`,
  });
});
