import { expect, test } from "vitest";
import { order } from "./records/samples/order";
import { findNextSetOffs } from "./setOffs";

test.each([
  ["福满楼", "", 24],
  ["福满楼", "b", 24],
  // One of them owes nothing less for what another one brought back.
  ["散客", "", 0],
])("goods that came back from %s lower what that customer owes", (customerName, customerId, amount) => {
  const who = { customerName, customerId };
  const returned = order({ ...who, id: "returned", totalAmount: -24 });
  const debt = order({ ...who, id: "debt", totalAmount: 50, unpaidAmount: 50 });
  expect(findNextSetOffs(returned, [debt])).toEqual(
    amount ? [{ returnedId: "returned", orderId: "debt", amount }] : [],
  );
});
