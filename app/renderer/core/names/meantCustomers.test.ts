import { expect, test } from "vitest";
import { customer } from "../records/samples/customer";
import { findMeantCustomers } from "./meantCustomers";

const school = customer({ id: "school", name: "育才小学", contact: "赵老师", contacts: [] });
const engineer = { id: "c1", name: "王工", phone: "", dept: "", duty: "", remark: "" };
const builder = customer({ id: "builder", name: "江城市政", contacts: [engineer] });

test.each([
  ["育才", ["school"]],
  ["jc", ["builder"]],
  ["赵老师", ["school"]],
  ["王工", ["builder"]],
  // Part of a contact's name is anybody's.
  ["老师", []],
  // Stands on an order already, as somebody without a record.
  ["王工", [], "王工"],
])("whoever typed %s may mean %j", (typed, meant, written = "") => {
  const documents = { customers: [school, builder], written: [[{ customerName: written }]] };
  expect(findMeantCustomers(typed, documents).map(({ id }) => id)).toEqual(meant);
});
