import { expect, test } from "vitest";
import { findLaterBuyers, findLaterGoods, findLaterPapers, findLaterPayments } from "./laterPayments";
import type { Customer } from "./records/customer";
import { customer } from "./records/samples/customer";
import { order, orderItem, payment, refund } from "./records/samples/order";
import { product } from "./records/samples/product";
import { purchase, purchaseItem } from "./records/samples/purchasing";

test("only money taken after the import, on its own orders, would be lost with it", () => {
  const imported = payment({ amount: 100, note: "旧账导入" });
  const orders = [
    order({ importBatchId: "imp_1", receivedAmount: 130.5, payments: [imported, payment({ amount: 30.5 })] }),
    order({ importBatchId: "imp_1", receivedAmount: 100, payments: [imported] }),
    order({ importBatchId: "imp_2", receivedAmount: 7, payments: [payment({ amount: 7 })] }),
    // Corrected since: nothing came in but 20 of the 50, and nothing at all.
    order({ importBatchId: "imp_1", receivedAmount: 120, payments: [imported, payment({ amount: 50 })] }),
    order({ importBatchId: "imp_1", receivedAmount: 60, payments: [imported, payment({ amount: 50 })] }),
  ];
  expect(findLaterPayments(orders, "imp_1")).toMatchObject({ orders: 2, amount: 50.5 });
});

test("so would its invoices, and what was paid back since", () => {
  const orders = [
    order({
      importBatchId: "imp_1",
      refunds: [refund({ amount: 20 }), refund({ amount: 5, reason: "退货（旧账导入）" })],
    }),
    order({ importBatchId: "imp_1", refunds: [refund({ amount: 9, voidedAt: "2025-03-02 10:00" })] }),
    order({ importBatchId: "imp_1", invoiceStatus: "issued", invoiceNo: "0441" }),
    order({ invoiceStatus: "issued", refunds: [refund({ amount: 7 })] }),
  ];
  expect(findLaterPapers(orders, "imp_1")).toMatchObject({
    refunds: { orders: 1, amount: 20 },
    invoiced: [{ invoiceNo: "0441" }],
  });
});

test("customers who have orders of others than the import are told apart", () => {
  const customers = ["a", "b", "c", "d"].map((id) => ({
    ...customer({ id }),
    importBatchId: id === "c" ? "" : "imp_1",
  }));
  const orders = [
    order({ customerId: "a" }),
    order({ customerId: "b", importBatchId: "imp_2" }),
    order({ customerId: "c" }),
    order({ customerId: "d", importBatchId: "imp_1" }),
  ];
  expect(findLaterBuyers(customers, orders, "imp_1").map(({ id }) => id)).toEqual(["a", "b"]);
});

test("an order that only has a name holds one of two customers of that name, and nobody who has it alone", () => {
  const [east, west, alone] = [
    customer({ id: "east", name: "王强", createdAt: "2025-01-01 08:00:00" }),
    customer({ id: "west", name: "王强", createdAt: "2025-01-02 08:00:00" }),
    customer({ id: "alone", name: "李工" }),
  ].map((each) => ({ ...each, importBatchId: "imp_1" }));
  const orders = ["王强", "李工"].map((customerName) => order({ customerId: "", customerName }));
  expect(findLaterBuyers([west, east, alone] as Customer[], orders, "imp_1").map(({ id }) => id)).toEqual(["east"]);
});

test("so would goods that were sold or came in since", () => {
  const products = ["a", "b", "c", "d"].map((id) => ({ ...product({ id }), importBatchId: id === "d" ? "" : "imp_1" }));
  const orders = [
    order({ items: [orderItem({ productId: "a" }), orderItem({ productId: "d" })] }),
    order({ items: [orderItem({ productId: "b" })], importBatchId: "imp_2" }),
  ];
  const purchases = [purchase({ items: [purchaseItem({ productId: "c" })] })];
  expect(findLaterGoods(products, orders, purchases, "imp_1").map(({ id }) => id)).toEqual(["a", "c"]);
});
