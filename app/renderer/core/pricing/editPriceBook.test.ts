/*
 * Checks the editing functions for price books on a small book with two rules and two processes.
 * The functions return changed copies, so the cases can start from the same shared constants
 * without affecting one another. Most cases compare whole values, and the draft case compares a
 * version with its edited copy.
 */
import { expect, test } from "vitest";
import {
  addTier,
  changeRuleMode,
  checkProcessForm,
  checkRuleForm,
  deleteProcess,
  draftOfVersion,
  hasUnpublishedChanges,
  processNames,
  typedHundredths,
  withTypedLossRate,
} from "./editPriceBook";
import type { PriceBookVersion } from "./priceBook";
import { priceBook, process, rule } from "./samples";

/**
 * Both rules use "film" and just the first uses "cut", so deleting "film" leaves one rule with a
 * process and one with none.
 */
const BOOK = priceBook({
  version: 3,
  rules: [rule({ processIds: ["film", "cut"], lossRateBp: 300 }), rule({ id: "rule-2", processIds: ["film"] })],
  processes: [process({ id: "film", name: "覆膜" }), process({ id: "cut", name: "裁切" })],
});

const ACTIVE: PriceBookVersion = {
  id: "v3",
  version: 3,
  status: "active",
  name: "春季",
  effectiveFrom: "",
  createdBy: "",
  createdAt: "",
  book: BOOK,
};

test("a value that was changed back is no change to publish", () => {
  const draft = draftOfVersion(ACTIVE);
  const [first = rule(), ...others] = draft.book.rules;
  const withLossRate = (typed: string) => {
    // Clearing first removes the field, and typing again puts it at the end of the object. The
    // comparison must therefore not depend on the order of keys.
    const cleared = withTypedLossRate(first, "");
    return { ...draft, book: { ...draft.book, rules: [withTypedLossRate(cleared, typed), ...others] } };
  };
  // The typed 3 percent is 300 basis points, the value the rule began with.
  expect(hasUnpublishedChanges(ACTIVE, withLossRate("3"))).toBe(false);
  expect(hasUnpublishedChanges(ACTIVE, withLossRate(""))).toBe(true);
  expect(hasUnpublishedChanges(ACTIVE, { ...draft, name: "夏季" })).toBe(true);
});

test("a deleted process leaves the rules that use it", () => {
  const book = deleteProcess(BOOK, 0);
  expect(book.rules.map((entry) => processNames(entry, book))).toEqual(["裁切", "-"]);
});

test("by area means square metres, and tiers begin with one for any quantity", () => {
  const area = changeRuleMode(rule(), "area");
  // Going back from area to "unit" keeps square metres; the earlier unit is not restored.
  expect([area.unit, changeRuleMode(area, "unit").unit]).toEqual(["sqm", "sqm"]);
  // The second change to "tiered" finds a tier and must not replace or double it.
  const tiered = changeRuleMode(changeRuleMode(rule(), "tiered"), "tiered");
  expect(tiered.tiers).toEqual([{ minQty: 1, maxQty: 999_999, unitPriceCents: 100 }]);
  // The new tier starts one above the last end, 999999 + 1, and covers that single quantity until
  // it is edited.
  expect(addTier(tiered).tiers?.[1]).toEqual({ minQty: 1_000_000, maxQty: 1_000_000, unitPriceCents: 100 });
});

test("an entry is kept trimmed, and only when it is sound by itself", () => {
  expect(checkRuleForm(rule({ name: " 海报 " }))).toEqual({ entry: rule({ name: "海报" }) });
  expect(checkRuleForm(rule({ basePriceCents: 0 })).fault).toBe("基础价必须大于 0");
  expect(checkProcessForm(process({ minChargeCents: -1 })).fault).toBe("起步价不能为负");
});

test("typed yuan are rounded to cents, not cut", () => {
  // In binary 0.29 × 100 comes out just under 29, so cutting would give 28.
  expect(["0.29", "1.5", ""].map(typedHundredths)).toEqual([29, 150, 0]);
});
