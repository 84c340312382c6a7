/*
 * Sentences run the whole way from text to an order draft, an expense draft or a write plan, and
 * the note that comes with each is checked. One product list serves both the reading and the
 * matching of orders. Words that found no place must be quoted in the note, while harmless talk
 * must not be.
 */
import { expect, test } from "vitest";
import { buildExpenseDraft, parseBookkeeping } from "../../assistant/answers/intents/bookkeeping";
import { parseLocalWritePlan } from "../../assistant/tasks/writePlans/writePlan";
import { draftLines } from "../../extract/drafts/draftLines";
import { findOffers } from "../../extract/drafts/matchProducts";
import { buildOrderDraft } from "../../extract/drafts/orderDraft";
import { parseOrderText } from "../../extract/drafts/orderText";
import { product } from "../records/samples/product";
import { readSentence } from "./readSentence";

/**
 * Two of them differ only in the size within their name, so a bare 锦旗 leaves the choice open and
 * 70×110 settles it.
 */
const products = [
  ["台历", "本", 22],
  ["名片", "盒", 30],
  ["锦旗（60cm*90cm）", "条", 70],
  ["锦旗（70cm*110cm）", "条", 80],
  ["亚克力门牌", "块", 35],
].map(([name, unit, price]) =>
  product({ id: `${name}`, name: `${name}`, category: "", spec: "", unit: `${unit}`, price: Number(price) }),
);

function order(text: string) {
  const said = parseOrderText(readSentence(text, { products }));
  return buildOrderDraft(said, draftLines(findOffers(said.items, products), products, null), "local");
}

test.each([
  ["40本台历，先做10本", "台历×40", "「10本」没有算进去"],
  ["名片5盒 三个人的", "名片×5", "「三个"],
  ["做个门牌 302 亚克力的", "亚克力门牌×1", "「302」没有算进去"],
  ["台历25本 要大号", "台历×25", "「大号」没有算进去"],
  ["锦旗一面", "锦旗（60cm*90cm）×1", "还没说要哪种规格，先按「锦旗（60cm*90cm）」算"],
  ["家属要送锦旗。做一面。", "锦旗（60cm*90cm）×1", "还没说要哪种规格，先按「锦旗（60cm*90cm）」算"],
  ["70×110的锦旗两面", "锦旗（70cm*110cm）×2", ""],
  ["做那个锦旗就是七十乘一百一的那种她要两面", "锦旗（70cm*110cm）×2", ""],
  ["台历要25本，名片不要", "台历×25", ""],
  ["招生的台历25本，开家长会发的，做奖品用", "台历×25", ""],
  ["名片5盒，再配两把钥匙", "名片×5", "钥匙」"],
  ["台历25本，封底印logo", "台历×25", "logo」没有算进去"],
  ["台历25本，夜光的，挂门口的", "台历×25", "「夜光」没有算进去"],
  ["台历25本，跟去年那款一样", "台历×25", "「跟去年那款一样」没有算进去"],
])("%s is drafted as %s, and the card names what is left", (text, lines, left) => {
  const { items, note } = order(text);
  // Compared as a whole, so a line too many fails as well: 名片不要 must not add a second one.
  expect(items.map(({ name, qty }) => `${name}×${qty}`).join()).toBe(lines);
  // Every string contains the empty one, so an empty `left` needs its own check that neither
  // warning appears.
  if (left) expect(note).toContain(left);
  else expect(note).not.toMatch(/没有算进去|还没说/);
});

test("an expense that was paid in part, and a change with a figure too many, say so as well", () => {
  const shop = { accounts: [], suppliers: [] };
  const { amount, note } = buildExpenseDraft(parseBookkeeping("买墨盒一共560，付了一半", {}), shop);
  // Half of 560 is booked, 280, and the full sum is named as left out.
  expect([amount, note]).toEqual([280, expect.stringContaining("「560」没有算进去")]);
  const cups = buildExpenseDraft(parseBookkeeping("请大家喝奶茶 5杯一共87", {}), shop);
  expect([cups.amount, cups.note]).toEqual([87, expect.not.stringContaining("没有算进去")]);
  const plan = parseLocalWritePlan("台历价格改成25，送3个", {
    products,
    customers: [],
    suppliers: [],
    accounts: [],
    expenses: [],
  });
  expect(plan?.note).toContain("「3个」没有算进去");
});
