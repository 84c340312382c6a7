/*
 * Counts how often the wrapped work runs as the list or the factor changes.
 */
import { expect, test, vi } from "vitest";
import { rememberLast } from "./rememberLast";

test("a sum is worked out again only for another list or another question", () => {
  const work = vi.fn((list: readonly number[], factor = 1) => list.map((value) => value * factor));
  const times = rememberLast(work);
  const list = [1, 2];
  const [first, again] = [times(list, 3), times(list, 3)];
  expect(again).toBe(first);
  expect(times(list, 4)).toEqual([4, 8]);
  expect(times(list)).toEqual([1, 2]);
  expect(times([...list], 3)).toEqual(first);
  // Factor 3, factor 4, no factor at all and the copied list make four runs.
  expect(work).toHaveBeenCalledTimes(4);
});
