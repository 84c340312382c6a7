import { expect, test } from "vitest";
import { findLaterPayments } from "./laterPayments";
import { order, payment } from "./records/samples/order";

test("only money taken after the import, on its own orders, would be lost with it", () => {
  const imported = payment({ amount: 100, note: "旧账导入" });
  const orders = [
    order({ importBatchId: "imp_1", payments: [imported, payment({ amount: 30.5 })] }),
    order({ importBatchId: "imp_1", payments: [imported] }),
    order({ importBatchId: "imp_2", payments: [payment({ amount: 7 })] }),
  ];
  expect(findLaterPayments(orders, "imp_1")).toEqual({ orders: 1, amount: 30.5 });
});
