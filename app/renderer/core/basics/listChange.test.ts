/*
 * Feeds one counter a chain of lists, each compared with the one before it, and records which
 * sizes the predicate is asked about.
 */
import { expect, test } from "vitest";
import { countMatches } from "./listChange";

test("a count follows its list, whatever comes, goes or is exchanged, and looks at nothing else", () => {
  const looked: number[] = [];
  const countOdd = countMatches((value: { size: number }) => {
    looked.push(value.size);
    return value.size % 2 === 1;
  });
  const items = Array.from({ length: 9 }, (_, size) => ({ size }));
  expect(countOdd(items)).toBe(4);
  looked.length = 0;
  const longer = [{ size: 11 }, ...items];
  expect(countOdd(longer)).toBe(5);
  expect(countOdd([...longer.slice(0, 5), { size: 13 }, ...longer.slice(6)])).toBe(6);
  // The new side of a change is filtered before the old one, so 13 precedes the 4 it replaced.
  expect(looked).toEqual([11, 13, 4]);
  expect(countOdd(items.slice(2))).toBe(3);
  expect(countOdd([])).toBe(0);
  expect(countOdd([...items].reverse())).toBe(4);
});
