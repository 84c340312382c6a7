/*
 * Tests how drafts travel from a sentence to the page that opens them, and what quotes make of
 * them. The handoff tests share one actionBus, so each has to leave no action behind for the next.
 * The last two check the quote lines and the discount rate without the bus.
 */
import { expect, test } from "vitest";
import { getDraftPayload } from "../../cloud/ai/draftRegistry";
import { readSentence } from "../../core/reading/readSentence";
import { product } from "../../core/records/samples/product";
import { actionBus } from "../../parts/handoff/actionBus";
import { effectiveDiscountRate } from "./discountRate";
import { buildOrderDraft } from "./orderDraft";
import { parseOrderText } from "./orderText";
import { publishOrderDraftHandoff, publishQuoteDraftHandoff, quoteDraftOf, replacesTypedOrder } from "./publishDrafts";
import { buildQuoteDraft } from "./quoteDraft";
import { draftItemsToQuoteItems, readQuoteDraft } from "./readQuoteDraft";

test("order entry finds the newest draft", () => {
  const drafts = ["甲公司", "乙公司"].map((name) =>
    buildOrderDraft(parseOrderText(readSentence(`客户是${name}`)), [], "local"),
  );
  for (const draft of drafts) publishOrderDraftHandoff(draft);
  // Two drafts were published but one action waits: the newer takes the place of the older.
  expect(actionBus.pending("new")).toBe(1);
  const action = actionBus.claimNext("new");
  expect(action).toMatchObject({ type: "openDraft", kind: "order", mode: "create" });
  expect(action?.type === "openDraft" && getDraftPayload(action.draftId)).toBe(drafts[1]);
});

test("whoever hands over an order hears whether the open page took it, and may have the typed order replaced", async () => {
  const draft = buildOrderDraft(parseOrderText(readSentence("客户是甲公司")), [], "local");
  expect(await publishOrderDraftHandoff(draft)).toBe("waiting");
  // Takes the waiting action away, so that the subscriber below starts with nothing to receive.
  actionBus.claimNext("new");

  const taken: unknown[] = [];
  const close = actionBus.subscribe(
    "new",
    (action) => {
      if (action.type !== "openDraft" || !replacesTypedOrder(action.draftId)) return false;
      taken.push(getDraftPayload(action.draftId));
      return true;
    },
    ["openDraft"],
  );
  // The page is open now but declines, because the draft was published without leave to replace a
  // typed order.
  expect(await publishOrderDraftHandoff(draft)).toBe("refused");
  expect(await publishOrderDraftHandoff(draft, { replacesTyped: true })).toBe("taken");
  expect(taken).toEqual([draft]);
  close();
});

test("the quote editor takes the newest draft once", () => {
  for (const customerName of ["甲公司", "乙公司"]) {
    publishQuoteDraftHandoff(buildQuoteDraft({ customerName, source: "local" }, [], []));
  }
  const taken: unknown[] = [];
  // `push` returns the new length, which is above zero, so the handler reports the action as
  // taken.
  const open = () =>
    actionBus.subscribe("quoteEdit", (action) => action.type === "openDraft" && !!taken.push(quoteDraftOf(action)), [
      "openDraft",
    ]);
  // Each call subscribes and closes at once. The waiting draft is delivered on subscribing, and
  // the second opening gets nothing.
  open()();
  open()();
  expect(taken).toEqual([{ title: "乙公司 报价", customerName: "乙公司", items: [] }]);
});

test("a quote takes the draft's lines as far as their products are there", () => {
  const board = product({ name: "KT板", spec: "5mm", unit: "块", price: 30, cost: 9 });
  const draft = readQuoteDraft({
    items: [
      { productId: board.id, name: "板", spec: "x", qty: 2.5, price: null },
      { productId: "gone", name: "板", qty: 1 },
      { name: "门头字", qty: 4, price: "12" },
      { qty: 1 },
    ],
  });
  // The first line takes its name and price from the product, 2.5 × 30 = 75. The line with an
  // unknown product and the one without a name drop out. The free line keeps its typed price, 4 ×
  // 12 = 48.
  expect(draftItemsToQuoteItems(draft ?? { items: [] }, [board])).toMatchObject([
    { name: "KT板", spec: "5mm", unit: "块", cost: 9, copies: 1, qtyExpr: "2.5", amount: 75 },
    { name: "门头字", group: "门头制作", qty: 4, amount: 48, imageQuery: "门头字" },
  ]);
});

// A rate set by hand wins; otherwise the customer's rate counts, held between 0 and 100, and
// without one the draft's own.
test.each([
  [{ rateTouched: false, discountRate: 95, customerDiscountRate: 88 }, 88],
  [{ rateTouched: false, discountRate: 95 }, 95],
  [{ rateTouched: true, discountRate: 95, customerDiscountRate: 88 }, 95],
  [{ rateTouched: false, discountRate: 95, customerDiscountRate: 120 }, 100],
  [{ rateTouched: false, discountRate: 95, customerDiscountRate: -5 }, 0],
])("of %o the rate %s counts", (rates, rate) => {
  expect(effectiveDiscountRate(rates)).toBe(rate);
});
