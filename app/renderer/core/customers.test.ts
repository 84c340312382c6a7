import { expect, test } from "vitest";
import { mergeContacts } from "./customers";

test("of two entries for one person the later counts, in the place of the earlier", () => {
  const person = (id: string, name: string, phone = "1") => ({ id, name, phone, dept: "", duty: "", remark: "" });
  const merged = mergeContacts(
    [person("a", "王"), person("b", "李"), person("c", " ")],
    [person("d", "王"), person("e", "李", "2")],
  );
  expect(merged.map(({ id }) => id)).toEqual(["d", "b", "e"]);
  expect(mergeContacts(undefined, undefined)).toEqual([]);
});
