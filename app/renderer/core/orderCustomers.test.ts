import { expect, test } from "vitest";
import { buildCustomersFromOrders, countUnfiled, findCustomerLinks, restorePrepaidCustomers } from "./orderCustomers";
import { customer, prepay } from "./records/samples/customer";
import { order } from "./records/samples/order";

test("the archive gets one record for each new name on orders, with its newest phone and all contacts", () => {
  const orders = [
    order({ customerName: " 蓝天 ", contact: "老王", customerPhone: "1", createdAt: "2025-01-01 10:00:00" }),
    order({ customerName: "蓝天", contact: "小张", customerPhone: "", createdAt: "2025-03-01 10:00:00" }),
    order({ customerName: "蓝天", contact: "老王", customerPhone: "2", createdAt: "2025-02-01 10:00:00" }),
    order({ customerName: "散客" }),
    order({ customerName: "  " }),
    order({ customerName: "东方" }),
  ];
  const made = buildCustomersFromOrders(orders, [customer({ name: "东方 " })]);
  expect(made).toMatchObject([{ name: "蓝天", phone: "2", contact: "小张", contacts: [{ name: "老王" }] }]);
});

test("a renamed customer keeps its orders, and their old name opens no second record", () => {
  const renamed = customer({ id: "sky", name: "蓝天传媒" });
  const orders = [
    order({ id: "old", customerName: "蓝天", customerId: "sky" }),
    order({ id: "new", customerName: "东方", customerId: "" }),
  ];
  expect(countUnfiled(orders, [renamed], [])).toBe(1);
  expect(buildCustomersFromOrders(orders, [renamed])).toMatchObject([{ name: "东方" }]);
  // Not even to somebody else who has that name now.
  expect(findCustomerLinks(orders, [renamed, customer({ id: "other", name: "蓝天" })]).size).toBe(0);
});

test("a customer who paid in while another computer deleted them comes back with the money", () => {
  const prepays = [
    prepay({ customerId: "gone", customerName: "美天学校", amount: 300 }),
    prepay({ customerId: "spent", customerName: "蓝天", amount: 50 }),
    prepay({ customerId: "sky", amount: 10 }),
  ];
  const orders = [order({ customerId: "spent", prepayAmount: 50 })];
  const restored = restorePrepaidCustomers(prepays, orders, [customer({ id: "sky" })]);
  expect(restored).toMatchObject([{ id: "gone", name: "美天学校" }]);
  expect(countUnfiled([], [customer({ id: "sky" })], prepays.slice(0, 1))).toBe(1);
});

test("orders that point to no customer go to the one of their name, unless they spent a gone one's money", () => {
  const customers = [customer({ id: "first", name: "王先生" }), customer({ id: "sky", name: "蓝天" })];
  const orders = [
    order({ id: "open", customerName: "蓝天 ", customerId: "" }),
    order({ id: "gone", customerName: "蓝天", customerId: "deleted" }),
    order({ id: "spent", customerName: "蓝天", customerId: "deleted", prepayAmount: 150 }),
    order({ id: "chosen", customerName: "王先生", customerId: "first" }),
    order({ id: "walk-in", customerName: "散客", customerId: "" }),
  ];
  expect([...findCustomerLinks(orders, customers)]).toEqual([
    ["open", "sky"],
    ["gone", "sky"],
  ]);
});
