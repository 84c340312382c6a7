import { expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { orderTotals } from "../../core/orderMath";
import { customer } from "../../core/records/samples/customer";
import { blankForm } from "../../pages/orders/entry/orderForm";
import { applyOrderDraft } from "../../pages/orders/entry/orderHandoffs";
import { type OrderDraftForm, readOrderDraft } from "../../parts/handoff/orderDrafts";
import { sampleExtract } from "../samples";
import { buildResult } from "../session/buildResult";
import type { ExtractFileEntry } from "../session/extractState";
import { chooseProduct } from "./editRow";
import { checkReview, editRow, finishReview, startReview } from "./review";
import { nameCustomer } from "./reviewCustomer";

const products = buildCatalogProducts();
const prices = products.map(({ id: productId }, index) => ({ productId, price: index / 7 }));
const customers = [customer({ name: "晨光", prices, discountRate: 85 })];

/** The same choices in every run. */
let seed = 7;
function pick<Value>(...values: readonly [Value, ...Value[]]): Value {
  seed = (seed * 48_271) % 2_147_483_647;
  return values[seed % values.length] ?? values[0];
}

const anyLine = () => {
  const { name, spec, unit } = pick(products[0]!, ...products);
  const quantity = `${pick("1", "2", "2.5", "3.3333", "10000", "0.07")} ${pick("张", "平米", "份", "", unit)}`;
  const size = pick("", "A4", "60×90cm", "0.333×1.777m", spec);
  return [pick(name, "海报"), size, quantity, pick("", "0.07", "0.09", "12.5"), pick("", "680", "33.33")].join("|");
};

test("whatever a document says, the sum on the card is that of the order", () => {
  for (let round = 0; round < 150; round++) {
    const extract = sampleExtract([anyLine(), anyLine(), anyLine()], { customer: { name: pick("晨光", "") } });
    const source = { fileName: "a.pdf", textChars: 1, usedVision: false, elapsedMs: 1 };
    const file = { id: "f", role: "source", file: new File([], "a.pdf") } as unknown as ExtractFileEntry;
    const result = buildResult({
      read: [{ part: { fileId: "f", fileName: "a.pdf", extract }, source, notes: [], alerts: [] }],
      files: [file],
      failureLines: [],
      note: pick("", "海报 3 张"),
      priceBook: null,
      customers,
      products,
    });
    const input = { result, note: "", customers, products, priceBook: null, showProfit: false };
    const chosen = startReview(input).rows.reduce(
      (state, { id, productCandidates: [candidate] }) =>
        candidate && pick(true, false) ? editRow(state, id, (row) => chooseProduct(row, candidate.productId)) : state,
      startReview(input),
    );
    const state = nameCustomer(input, chosen, pick("晨光", "别人", ""));
    const { draft } = finishReview(input, state);
    const { form } = applyOrderDraft(blankForm([]), readOrderDraft(draft) as OrderDraftForm, {
      ...{ customers, products, accounts: [] },
      prepaidBy: () => 0,
    });
    const { grossAmount, totalAmount } = orderTotals(form.items, form.settlement);
    expect([grossAmount, totalAmount], JSON.stringify(draft.items)).toEqual([
      draft.total || grossAmount,
      checkReview(input, state).discounted,
    ]);
    expect(form.items).toHaveLength(3);
  }
});
