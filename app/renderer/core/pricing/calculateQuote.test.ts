/*
 * Checks whole quotes by pricing small made-up books and comparing the parts of the result that a
 * case is about. A case states what differs from the sample rule, policies, processes and input,
 * and one helper builds the book and calls `calculateQuote`. Separate tables cover the sequence
 * from subtotal to total, the split over tiers, the units of a process, and the errors. The
 * expected amounts are worked out by hand in cents, so they also pin down where rounding takes
 * place.
 */
import { expect, test } from "vitest";
import { calculateQuote, type QuoteCalcInput } from "./calculateQuote";
import type { PricePolicies, PriceProcess, PriceRule } from "./priceBook";
import { priceBook, process, rule } from "./samples";

/**
 * Fields left out keep the sample's values. Cases without a base price count on 100 cents a unit,
 * so 100 units make 10000 cents before any discount or rush.
 */
interface Case {
  rule?: Partial<PriceRule>;
  policies?: Partial<PricePolicies>;
  processes?: Partial<PriceProcess>[];
  input?: Partial<QuoteCalcInput>;
}

/**
 * The input is spread last, so a case can replace even the rule id and the quantity. Without
 * `processes` the book has none, which is how a rule that names one ends in `process_not_found`.
 */
const price = ({ rule: fields, policies, processes = [], input }: Case) =>
  calculateQuote(priceBook({ rules: [rule(fields)], processes: processes.map(process), policies }), {
    ruleId: "rule-1",
    qty: 100,
    ...input,
  });

/**
 * `as const` keeps mode and unit as literal types, which the rule's fields ask for; plain strings
 * would not fit them.
 */
const POSTER = { mode: "area", unit: "sqm", basePriceCents: 3500 } as const;
/**
 * One piece is 1 m × 0.5 m = 0.5 ㎡, three are 1.5 ㎡. With a loss of 5% that is 1.575 ㎡, and at
 * 3500 cents 5512.5, rounded to 5513.
 */
const HALF_METRE = { widthMm: 1000, heightMm: 500, qty: 3 };
/**
 * One unit at 800 stays below the minimum of 2000, while five units at 4000 pass it, so the
 * quantity decides whether a top-up line appears.
 */
const WORK = { basePriceCents: 800, minChargeCents: 2000, processIds: ["process-1"] };

// The middle type is the job and the last one a partial result. That one is a plain `object`, so a
// misspelt result field is caught by the failing match and not by the compiler.
test.each<[string, Case, object]>([
  [
    "a discount within the floor",
    { rule: { basePriceCents: 50 }, policies: { maxDiscountBp: 8000, rounding: "1" }, input: { discountRate: 90 } },
    { subtotalCents: 5000, discountBp: 9000, totalCents: 4500, roundingCents: 0 },
  ],
  [
    "an area with its loss",
    { rule: { ...POSTER, lossRateBp: 500 }, input: HALF_METRE },
    { billableQty: 1.575, totalCents: 5513, lines: [{ formula: "1.575㎡ × 35 元/㎡" }] },
  ],
  [
    "half a cent as it comes out in binary: the service prices the job again and takes no other total",
    { rule: { basePriceCents: 100 }, input: { qty: 1.005 } },
    { totalCents: 100 },
  ],
  [
    "a discount below the floor",
    { policies: { maxDiscountBp: 8000 }, input: { discountRate: 70 } },
    { discountBp: 8000, totalCents: 8000, warnings: ["折扣低于本店上限（80%），已按上限计算"] },
  ],
  [
    "rounding down to 5 yuan",
    { rule: { basePriceCents: 1240 }, policies: { rounding: "5" }, input: { qty: 1 } },
    { totalCents: 1000, roundingCents: -240 },
  ],
  [
    "rounding up to 5 yuan",
    { rule: { basePriceCents: 1260 }, policies: { rounding: "5" }, input: { qty: 1 } },
    { totalCents: 1500, roundingCents: 240 },
  ],
  [
    "a minimum charge that the processes count towards, and a setup fee that does not",
    { rule: { ...WORK, setupFeeCents: 1000 }, processes: [{ priceCents: 500 }], input: { qty: 1 } },
    {
      subtotalCents: 3000,
      lines: [
        { kind: "base", amountCents: 800 },
        { kind: "process", amountCents: 500 },
        { kind: "setup", amountCents: 1000, formula: "固定 10 元" },
        { kind: "min-charge", amountCents: 700, formula: "起步价 20 元 - 已算 13 元" },
      ],
    },
  ],
  [
    "an empty choice of processes in place of the rule's own",
    { rule: WORK, processes: [{}], input: { qty: 5, processIds: [] } },
    { totalCents: 4000, lines: [{ kind: "base" }] },
  ],
  [
    "a rush job",
    {
      policies: { rushFactors: [{ id: "now", name: "立等可取", factor: 1.6 }] },
      input: { rushId: "now" },
    },
    { rushFactorBp: 16_000, totalCents: 16_000, warnings: [] },
  ],
  [
    "a rush level that is gone",
    { input: { rushId: "express" } },
    { rushFactorBp: 10_000, warnings: ["加急档位「express」不存在，按普通处理"] },
  ],
  [
    "the customer's own price in place of tiers",
    {
      rule: { mode: "tiered", tiers: [{ minQty: 1, maxQty: 200, unitPriceCents: 90 }] },
      input: { specialUnitPriceCents: 40 },
    },
    { totalCents: 4000, lines: [{ formula: "专属价 100页 × 0.4 元/页" }] },
  ],
  [
    "a margin below the red line",
    { policies: { minMarginBp: 3000 }, input: { costCents: 8000 } },
    { costCents: 8000, marginBp: 2000, warnings: ["低于毛利红线（30%）"] },
  ],
  [
    "the same replaced value only once",
    { rule: { processIds: [] }, policies: { lossRateBp: -1, minMarginBp: -1 }, input: { ruleVersion: 7 } },
    { ruleVersion: 7, warnings: ["默认损耗率不在 0~10000 之间，按 0 处理", "毛利红线不在 0~10000 之间，按 0 处理"] },
  ],
])("%s", (_, job, result) => {
  // Object fields that a case leaves out are not compared, but arrays must agree in length. So
  // `lines: [{ kind: "base" }]` also proves that no other line was added, and `warnings: []` that
  // nothing was reported.
  expect(price(job)).toMatchObject(result);
});

// In the first row 600 units split into 100 × 50 + 400 × 40 + 100 × 30 = 24000. In the second, 11
// units fall into the tier and 14 outside it: 11 × 40 + 14 × 60 = 1280.
test.each([
  [
    "every stretch at its own tier",
    [
      [1, 100, 50],
      [101, 500, 40],
      [501, 999_999, 30],
    ],
    600,
    24_000,
  ],
  ["what lies outside the tiers at the base price", [[10, 20, 40]], 25, 1280],
  [
    "part of a unit behind the last tier",
    [
      [1, 5, 100],
      [6, 10, 80],
    ],
    10.5,
    930,
  ],
  [
    "tiers in any order",
    [
      [6, 10, 80],
      [1, 5, 100],
    ],
    7,
    660,
  ],
  [
    "all at the base price while they overlap",
    [
      [1, 10, 50],
      [10, 20, 40],
    ],
    15,
    900,
  ],
])("tiers price %s", (_, rows, qty, totalCents) => {
  // Each row above has three numbers, so the zeros are never used as values.
  const tiers = rows.map(([minQty = 0, maxQty = 0, unitPriceCents = 0]) => ({ minQty, maxQty, unitPriceCents }));
  // The base price of 60 differs from every tier price, so units charged outside the tiers show in
  // the total. Half a unit behind the last tier adds 30: 500 + 400 + 30 = 930.
  expect(price({ rule: { mode: "tiered", basePriceCents: 60, tiers }, input: { qty } }).totalCents).toBe(totalCents);
});

// The third entry is the expected formula text, the fourth the amount in cents.
test.each<[string, Partial<PriceProcess>, string, number]>([
  ["by area with the rule's loss", { unit: "per_sqm" }, "1.65㎡ × 10 元/㎡", 1650],
  ["by area with its own loss", { unit: "per_sqm", lossRateBp: 0 }, "1.5㎡ × 10 元/㎡", 1500],
  ["along the longer side", { unit: "per_meter" }, "3.3 米 × 10 元/米", 3300],
  ["for each piece without loss", { unit: "per_piece" }, "3 件 × 10 元/件", 3000],
  ["once", { unit: "per_order", minChargeCents: 1500 }, "1 单 × 10 元；起步价 15 元", 1500],
])("a process is charged %s", (_, fields, formula, amountCents) => {
  // The rule's loss is 10%, so 1.5 ㎡ become 1.65 ㎡, and three longer sides of 1 m become 3.3 m. A
  // process with a loss rate of 0 shows that its own zero wins over the rule's rate.
  const job = { rule: { ...POSTER, lossRateBp: 1000, processIds: ["process-1"] }, input: HALF_METRE };
  // The case's fields come after the common price of 1000 cents and could replace it.
  const { lines } = price({ ...job, processes: [{ priceCents: 1000, ...fields }] });
  // The rule's base line is at index 0, so the one process is at index 1.
  expect(lines[1]).toMatchObject({ formula, amountCents });
});

// The quantity 0.00001 is above zero as typed and is refused because the check follows the
// rounding. A width of 0.5 is refused although the sample rule is not priced by area.
test.each<[string, string, Case]>([
  ["bad_input", "数量必须大于 0", { input: { qty: 0.00001 } }],
  ["bad_input", "宽必须是 1~100000 毫米之间的数", { input: { widthMm: 0.5 } }],
  ["bad_input", "计价规则「新规则」按面积计价，需要同时提供宽和高（毫米）", { rule: POSTER, input: { widthMm: 9 } }],
  ["bad_input", "工艺「新工艺」按米计价，需要米数或宽高", { rule: WORK, processes: [{ unit: "per_meter" }] }],
  ["rule_inactive", "计价规则「新规则」已停用", { rule: { active: false } }],
  ["rule_not_found", "找不到计价规则「rule-9」", { input: { ruleId: "rule-9" } }],
  ["unsupported_mode", "计价规则「新规则」使用自由公式，v1 不支持", { rule: { mode: "formula" } }],
  ["process_not_found", "找不到工艺「process-1」", { rule: WORK }],
  ["bad_book", "计价规则「新规则」起步价不合法", { rule: { minChargeCents: -1 } }],
])("%s: %s", (code, message, job) => {
  // The call is wrapped in a function so that `expect` can catch the error. Code and message are
  // both compared, the message word for word.
  expect(() => price(job)).toThrow(expect.objectContaining({ name: "QuoteError", code, message }));
});
