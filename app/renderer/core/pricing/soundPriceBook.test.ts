import { expect, test } from "vitest";
import type { PriceBookVersion } from "./priceBook";
import { priceBook, process } from "./samples";
import { soundPriceBookVersion } from "./soundPriceBook";

const version = (book: unknown) =>
  ({ id: "b", version: 3, status: "active", name: "春季", effectiveFrom: "", book }) as unknown as PriceBookVersion;

test("a sound book stays as it is", () => {
  const sound = version(priceBook({ processes: [process()] }));
  expect(soundPriceBookVersion(sound)).toEqual(sound);
});

test("a book without its lists can still be shown, and no price is made up for it", () => {
  expect(soundPriceBookVersion(version(null)).book).toEqual({
    policies: { rushFactors: [] },
    rules: [],
    processes: [],
  });
  const { rules } = soundPriceBookVersion(version({ rules: [{ id: "a" }, null] })).book;
  expect(rules).toEqual([
    { id: "a", name: "", processIds: [] },
    { id: "entry-2", name: "", processIds: [] },
  ]);
});
