/*
 * Steps a sum through its ahead generator, then calls it directly on the same list, where both
 * share one run.
 */
import { expect, test, vi } from "vitest";
import { eachInPieces, rememberPieces } from "./pieces";

test("a sum that was begun ahead is finished at once for whoever needs it, and nothing is added twice", () => {
  const look = vi.fn();
  const add = rememberPieces(function* (items: readonly number[]) {
    let sum = 0;
    yield* eachInPieces(items, (item) => {
      look();
      sum += item;
    });
    return sum;
  });
  const items = Array<number>(3000).fill(2);
  const ahead = add.ahead(items);
  ahead.next();
  // The first pause comes after 500 items, which leaves 2500 for the direct call.
  const done = look.mock.calls.length;
  expect(done).toBeLessThan(1000);
  expect(add(items)).toBe(6000);
  expect([ahead.next().done, add(items)]).toEqual([true, 6000]);
  expect(look).toHaveBeenCalledTimes(3000);
});

test("a sum that fails ahead fails again for whoever needs it", () => {
  const fail = rememberPieces(function* (items: readonly number[]) {
    yield* eachInPieces(items, (item) => {
      if (item === 2) throw new Error("broken");
    });
  });
  const items = [1, 2];
  expect(() => fail.ahead(items).next()).toThrow("broken");
  // A generator that threw would report itself done without a value; a fresh one is begun instead
  // and meets the 2 again.
  expect(() => fail(items)).toThrow("broken");
});
