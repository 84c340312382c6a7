import { expect, test } from "vitest";
import { verifyLocalLogin } from "../local/localUsers";
import { matchCustomer } from "./names/searchText";
import { buildCustomersFromOrders, findCustomerLinks } from "./orderCustomers";
import type { Customer } from "./records/customer";
import type { Order } from "./records/order";
import type { User } from "./records/user";
import { totalsByCategory } from "./statistics";

test("a record without most of its fields, as an old backup may bring it, stops no list and no sign-in", async () => {
  const order = { id: "ord_1" } as Order;
  const customer = { id: "cus_1", tags: null } as unknown as Customer;
  expect(totalsByCategory([order])).toEqual([]);
  expect(buildCustomersFromOrders([order], [customer])).toEqual([]);
  expect(findCustomerLinks([order], [customer]).size).toBe(0);
  expect(matchCustomer("a", customer)).toBe(false);
  expect(await verifyLocalLogin([{ id: "usr_1" } as User], "admin", "")).toBeUndefined();
});
