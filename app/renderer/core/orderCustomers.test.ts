import { expect, test } from "vitest";
import { buildCustomersFromOrders, findCustomerLinks } from "./orderCustomers";
import { customer } from "./records/samples/customer";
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

test("orders go to the customer of their name, and stay with the chosen one of several", () => {
  const customers = [
    customer({ id: "first", name: "王先生" }),
    customer({ id: "second", name: "王先生" }),
    customer({ id: "sky", name: "蓝天" }),
  ];
  const orders = [
    order({ id: "chosen", customerName: "王先生", customerId: "first" }),
    order({ id: "open", customerName: "蓝天 ", customerId: "" }),
    order({ id: "moved", customerName: "蓝天", customerId: "first" }),
    order({ id: "walk-in", customerName: "散客", customerId: "" }),
  ];
  expect([...findCustomerLinks(orders, customers)]).toEqual([
    ["open", "sky"],
    ["moved", "sky"],
  ]);
});
