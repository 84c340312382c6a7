import { expect, test } from "vitest";
import { findCustomerByName, mergeContacts } from "./customers";
import { customer } from "./records/samples/customer";

test("of two entries for one person the later counts, in the place of the earlier", () => {
  const person = (id: string, name: string, phone = "1") => ({ id, name, phone, dept: "", duty: "", remark: "" });
  const merged = mergeContacts(
    [person("a", "王"), person("b", "李"), person("c", " ")],
    [person("d", "王"), person("e", "李", "2")],
  );
  expect(merged.map(({ id }) => id)).toEqual(["d", "b", "e"]);
  expect(mergeContacts(undefined, undefined)).toEqual([]);
});

test("of several customers of one name the oldest is meant, in whichever order they stand", () => {
  const [first, copy] = [1, 2].map((day) => customer({ id: `${day}`, name: "启明小学", createdAt: `2025-03-0${day}` }));
  const found = [[first!, copy!] as const, [copy!, first!] as const].map((all) => findCustomerByName(all, "启明小学 "));
  expect(found).toEqual([first, first]);
});
