import { expect, test } from "vitest";
import { account } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import { buildMergePlan } from "../../../local/backup/mergePlan";
import { tellMergeFaults } from "./mergeWarnings";

test("what two ledgers of one shop both hold is told before it is counted twice", () => {
  const shop = {
    orders: [order({ id: "a", code: "0001", totalAmount: 30.1 }), order({ id: "b", code: "0002", totalAmount: 5 })],
    accounts: [account({ id: "a", name: "现金抽屉", openingBalance: 100 }), account({ id: "b", name: "微信零钱" })],
  };
  const tell = (data: { orders: unknown[]; accounts?: unknown[] }) =>
    tellMergeFaults(buildMergePlan(data, { orders: new Set(["b"]) }), data, shop);
  expect(
    tell({
      orders: [order({ id: "c", code: "0001", totalAmount: 30.1 }), order({ id: "d", code: "0001", totalAmount: 9 })],
      accounts: [
        account({ id: "c", name: "现金抽屉", openingBalance: 80 }),
        account({ id: "d", name: "微信零钱", openingBalance: 80 }),
      ],
    }),
  ).toEqual([
    expect.stringMatching(/^1 张单据（合计 30.10 元）/),
    expect.stringMatching(/^资金账户「现金抽屉」云端已有/),
  ]);
  // The same record, which is skipped.
  expect(tell({ orders: [shop.orders[1], null] })).toEqual([]);
  const collected = { ...shop.orders[1], receivedAmount: 5 };
  expect(tell({ orders: [collected] })).toEqual([]);
  expect(tell({ orders: [{ ...collected, updatedAt: "2099-01-01 10:00:00" }] })).toEqual([
    expect.stringMatching(/^1 张云端已有的单据，后来.*（0002）/),
  ]);
});
