import { expect, test } from "vitest";
import { order, orderItem, refund } from "../../../core/records/samples/order";
import { assignPerformance, hasUndecidedLine } from "./performance";

test("only lines typed by hand wait for a decision, and only until it is made", () => {
  const byHand = orderItem({ copies: 10, qty: 10, price: 5, amount: 50 });
  const fromCatalog = orderItem({ productId: "prd_1", perfType: "rate", perfValue: 10, performance: 4 });
  const stored = order({ items: [fromCatalog, byHand, byHand], perfAmount: 4 });
  expect(hasUndecidedLine(stored)).toBe(true);
  expect(hasUndecidedLine(order({ items: [fromCatalog] }))).toBe(false);

  const assigned = assignPerformance(
    stored,
    new Map([
      [1, { perfType: "fixed", perfValue: 2 }],
      [2, { perfType: "none", perfValue: 0 }],
    ]),
  );
  expect(assigned.perfAmount).toBe(24);
  expect(assigned.items[0]).toBe(fromCatalog);
  expect(hasUndecidedLine(assigned)).toBe(false);
});

test("deciding about a line of a cancelled order brings no commission back for the others", () => {
  const items = [orderItem({ productId: "prd_1", perfType: "fixed", perfValue: 4, performance: 4 }), orderItem()];
  const cancelled = order({ items, receivedAmount: 30, refunds: [refund({ amount: 30 })] });
  expect(assignPerformance(cancelled, new Map([[1, { perfType: "none", perfValue: 0 }]])).perfAmount).toBe(0);
});

test("the amount of an imported line stays, whatever its quantity and price say", () => {
  const imported = orderItem({ copies: 1, qtyPerCopy: 0, qty: 3, price: 0, amount: 80 });
  const choices = new Map([[0, { perfType: "rate", perfValue: 5 } as const]]);
  const [line] = assignPerformance(order({ items: [imported] }), choices).items;
  expect(line).toMatchObject({ qty: 3, amount: 80, performance: 4 });
});
