import { expect, test } from "vitest";
import { keyRows } from "./rowKeys";

const records = (ids: string) => [...ids].map((id) => ({ id }));

test.each([
  ["a new record comes in at the top", "abcdef", "Xabcde", [6, 0, 1, 2, 3, 4]],
  ["a record is deleted", "abcdef", "acdefg", [0, 2, 3, 4, 5, 6]],
  ["the only record gives way to another", "a", "b", [1]],
  ["another filter leaves one of them", "abcdef", "uvwxya", [0, 1, 2, 3, 4, 5]],
  ["another filter finds more", "ab", "uvwxyz", [0, 1, 2, 3, 4, 5]],
])("%s", (_, before, after, keys) => {
  expect(keyRows(records(after), keyRows(records(before))).keys).toEqual(keys);
});
