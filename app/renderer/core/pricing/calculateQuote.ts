/*
 * Turns a price book and a job description into a total in cents with its lines, warnings and
 * margin. The book and input are checked first, then the job is measured, the work and its
 * processes are priced, and fixed charges are added. The subtotal then passes through rush factor,
 * discount and rounding step, in that order. Faults that leave no usable price throw a
 * `QuoteError`, while optional settings that cannot be used fall back to a neutral value and leave
 * a warning.
 */
import { isPlainObject } from "../basics/values";
import { baseLine, type JobSize, nameOf, processLine, type QuoteCalcLine, withLoss } from "./jobLines";
import { NORMAL_RUSH_ID, type PriceBook, type PricePolicies, type PriceRule, type RuleUnit } from "./priceBook";
import { bpToPercentText, centsToYuanText, RULE_UNIT_SYMBOLS } from "./priceTexts";
import {
  FULL_RATE_BP,
  isCents,
  isFiniteNumber,
  isRushFactor,
  isWithin,
  QuoteError,
  readBasisPoints,
  readCents,
  roundCount,
  type Warn,
} from "./priceValues";

// The window prices a job, and the service prices it again and refuses another total. So the order of the steps,
// every rounding and every fallback is an agreement between the two.

export interface QuoteCalcInput {
  ruleId: string;
  /** Pieces, pages or copies; for a rule by area, pieces of the given size. */
  qty: number;
  /**
   * In millimetres. A rule by area needs both sides; with other rules a single side is checked and
   * then has no effect.
   */
  widthMm?: number | null;
  heightMm?: number | null;
  /** Metres of one piece for processes by the metre; without it the longer side counts. */
  meterQty?: number | null;
  /** Absent: those of the rule. */
  processIds?: readonly string[];
  /** Percent of the full price that is charged. */
  discountRate?: number | null;
  /** The customer's own price for one billable unit. */
  specialUnitPriceCents?: number | null;
  /** The cost of the whole job. */
  costCents?: number | null;
  /**
   * Absent or empty means the normal level.
   */
  rushId?: string;
  /** Absent: the book's own version. */
  ruleVersion?: number | null;
}

/**
 * Amounts are in cents, and rates and factors in basis points, where 10000 stands for 100% or a
 * factor of 1.
 */
export interface QuoteCalcResult {
  ruleId: string;
  unit: RuleUnit;
  /**
   * What the base line charges for: the quantity, or the area of all pieces, with the loss
   * included.
   */
  billableQty: number;
  lossRateBp: number;
  lines: QuoteCalcLine[];
  subtotalCents: number;
  rushFactorBp: number;
  discountBp: number;
  /** Above 0 when rounding raised the total. */
  roundingCents: number;
  totalCents: number;
  costCents: number | null;
  /**
   * Null without a usable cost, and also when the total is 0, as there is nothing to divide by.
   */
  marginBp: number | null;
  warnings: string[];
  ruleVersion: number;
}

const MAX_CALC_QTY = 1_000_000;
const MAX_SIDE_MM = 100_000;

const badInput = (message: string) => new QuoteError("bad_input", message);
const badBook = (message: string) => new QuoteError("bad_book", message);
/**
 * Adds amounts that the lines already hold, so the subtotal is the sum of what is displayed.
 */
const sumOf = (lines: readonly QuoteCalcLine[]) => lines.reduce((sum, { amountCents }) => sum + amountCents, 0);

/** The price of one job, with what it is made of. Throws a `QuoteError` when there is none. */
export function calculateQuote(book: PriceBook, input: QuoteCalcInput): QuoteCalcResult {
  // Comes before anything reads the rules, processes or policies, since the declared types do not
  // hold for data at run time.
  checkBook(book);
  const rule = findRule(book, input);
  const label = `计价规则「${nameOf(rule)}」`;
  // Read before the job is measured, so a faulty amount in the rule is reported ahead of a faulty
  // quantity or size.
  const basePrice = readCents(rule.basePriceCents, `${label}基础价`);
  const minCharge = readCents(rule.minChargeCents, `${label}起步价`);
  const setupFee = readCents(rule.setupFeeCents, `${label}开机费`);

  // A set, so a warning raised twice in one quote is listed once, at the place where it first came
  // up.
  const warnings = new Set<string>();
  const warn: Warn = (text) => warnings.add(text);
  const { policies } = book;
  const job: JobSize = { ...measureJob(rule, input), lossRateBp: lossRateOf(rule, policies, warn) };
  // `measureJob` has already refused a rule by area without a size, so the 0 merely satisfies the
  // type.
  const billableQty = withLoss(rule.mode === "area" ? (job.area ?? 0) * job.qty : job.qty, job.lossRateBp);
  // Still needed after the quantity check: a piece of 1 mm by 1 mm has 0.000001 ㎡, which rounds to
  // an area of 0.
  if (billableQty <= 0) throw badInput("计价数量必须大于 0");

  const lines = [baseLine(rule, billableQty, { basePrice, specialPrice: readSpecialPrice(input) }, warn)];
  for (const id of processIdsOf(rule, input)) {
    const process = book.processes.find((entry) => entry.id === id);
    // An unknown process stops the quote, as leaving it out would make the job cheaper without
    // notice.
    if (!process) throw new QuoteError("process_not_found", `找不到工艺「${id}」`);
    lines.push(processLine(process, job, warn));
  }
  // The sum is taken before the new lines are pushed, so it covers the base and process lines
  // alone.
  lines.push(...fixedLines(sumOf(lines), { setupFee, minCharge }));

  const subtotalCents = sumOf(lines);
  const rushFactorBp = Math.round(rushFactorOf(policies, input, warn) * FULL_RATE_BP);
  const discountBp = discountOf(policies, input, warn);
  // Rush and discount are rounded one after the other. 999 cents at factor 1.6 give 1598.4, so
  // 1598, and 90% of that gives 1438. Multiplying both at once would give 1438.56 and so 1439.
  const rushed = Math.round((subtotalCents * rushFactorBp) / FULL_RATE_BP);
  const discounted = Math.round((rushed * discountBp) / FULL_RATE_BP);
  const step = roundingStepOf(policies, warn);
  // Goes to the nearest step, with a half going up: 1240 cents at a step of 500 become 1000, and
  // 1250 become 1500. `roundingCents` records the difference.
  const totalCents = Math.max(0, Math.round(discounted / step) * step);
  if (totalCents === 0 && subtotalCents > 0) warn("折后金额为 0，请核对折扣");

  // Measured on the final total, so discount and rounding both lower or raise the margin.
  const margin = marginOf(totalCents, policies, input, warn);
  // The minimum is enforced before the discount, which may take the total below it again. That is
  // reported and not corrected.
  if (totalCents < minCharge) warn("折后金额低于起步价，请核对折扣");
  const ruleVersion = versionOf(book, input, warn);
  return {
    ruleId: rule.id,
    unit: rule.unit,
    billableQty,
    lossRateBp: job.lossRateBp,
    lines,
    subtotalCents,
    rushFactorBp,
    discountBp,
    roundingCents: totalCents - discounted,
    totalCents,
    ...margin,
    warnings: [...warnings],
    ruleVersion,
  };
}

/**
 * Checks the outer shape alone; a rule's own fields are checked once that rule has been found.
 */
function checkBook(book: PriceBook): void {
  if (!isPlainObject(book)) throw badBook("价目表不存在");
  if (book.currency !== "CNY") throw badBook("价目表币种只支持 CNY");
  if (!isPlainObject(book.policies)) throw badBook("价目表缺少 policies");
  if (!Array.isArray(book.rules) || !Array.isArray(book.processes)) {
    throw badBook("价目表的 rules / processes 必须是数组");
  }
}

function findRule({ rules }: PriceBook, input: QuoteCalcInput): PriceRule {
  if (!isPlainObject(input)) throw badInput("算价参数不存在");
  const { ruleId } = input;
  if (typeof ruleId !== "string" || ruleId === "") throw badInput("缺少计价规则 id");
  // Should two rules share an id, the first one counts.
  const rule = rules.find(({ id }) => id === ruleId);
  if (!rule) throw new QuoteError("rule_not_found", `找不到计价规则「${ruleId}」`);

  const label = `计价规则「${nameOf(rule)}」`;
  const { active, mode, unit } = rule;
  // Compared with `false` itself, so a rule without the field counts as active.
  if (active === false) throw new QuoteError("rule_inactive", `${label}已停用`);
  // "formula" is listed as a known mode so that the next line can answer it with its own error
  // code.
  if (!["unit", "area", "tiered", "formula"].includes(mode)) throw badBook(`${label}的计价模式不合法`);
  if (mode === "formula") throw new QuoteError("unsupported_mode", `${label}使用自由公式，v1 不支持`);
  // `Object.hasOwn` keeps inherited names such as "toString" from passing as units.
  if (!Object.hasOwn(RULE_UNIT_SYMBOLS, unit)) throw badBook(`${label}的计量单位不合法`);
  if (mode === "area" && unit !== "sqm") throw badBook(`${label}按面积计价，单位必须是平方米`);
  return rule;
}

function measureJob(rule: PriceRule, input: QuoteCalcInput): Omit<JobSize, "lossRateBp"> {
  // Rounded before the comparison, so a tiny amount that rounds to 0 is refused like 0 itself.
  // Anything that is not a finite number takes the same way.
  const qty = isFiniteNumber(input.qty) ? roundCount(input.qty) : 0;
  if (qty <= 0) throw badInput("数量必须大于 0");
  if (qty > MAX_CALC_QTY) throw badInput("数量不能超过 1000000");

  // Both sides are read whatever the mode, because processes by area or metre may need them under
  // any rule.
  const [width, height] = [readSide(input.widthMm, "宽"), readSide(input.heightMm, "高")];
  const hasSize = width !== null && height !== null;
  if (rule.mode === "area" && !hasSize) {
    throw badInput(`计价规则「${nameOf(rule)}」按面积计价，需要同时提供宽和高（毫米）`);
  }
  // Sizes here are for one piece. 1000 mm × 500 mm gives a longer side of 1 m and an area of 0.5
  // ㎡; the quantity comes in later.
  const longerSide = hasSize ? roundCount(Math.max(width, height) / 1000) : null;
  return {
    qty,
    meters: readMeters(input.meterQty) ?? longerSide,
    area: hasSize ? roundCount((width / 1000) * (height / 1000)) : null,
  };
}

function readSide(side: number | null | undefined, name: string): number | null {
  if (side === undefined || side === null) return null;
  if (!isWithin(1, side, MAX_SIDE_MM)) throw badInput(`${name}必须是 1~100000 毫米之间的数`);
  return side;
}

function readMeters(meters: number | null | undefined): number | null {
  if (meters === undefined || meters === null) return null;
  // `isWithin` is given 0 as its lower end, so 0 itself has to be excluded separately. It is
  // refused and does not fall back to the longer side.
  if (!isWithin(0, meters, MAX_CALC_QTY) || meters === 0) throw badInput("米数必须大于 0");
  return roundCount(meters);
}

const lossRateOf = (rule: PriceRule, policies: PricePolicies, warn: Warn) =>
  rule.lossRateBp === undefined
    ? readBasisPoints(policies.lossRateBp, 0, "默认损耗率", warn)
    : readBasisPoints(rule.lossRateBp, 0, `计价规则「${nameOf(rule)}」损耗率`, warn);

function readSpecialPrice({ specialUnitPriceCents: price }: QuoteCalcInput): number | null {
  if (price === undefined || price === null) return null;
  // Throws where a bad cost merely warns, since this price decides the total and the cost does
  // not.
  if (!isCents(price)) throw badInput("客户专属单价不合法");
  return Math.round(price);
}

function processIdsOf(rule: PriceRule, { processIds }: QuoteCalcInput): Iterable<string> {
  // An empty array is a choice of no processes and does not bring back the rule's own. The set
  // drops repeated ids and keeps the order of their first mention.
  if (Array.isArray(processIds)) return new Set(processIds.filter((id) => typeof id === "string" && id !== ""));
  return new Set(Array.isArray(rule.processIds) ? rule.processIds : []);
}

/** The minimum charge is for the work and its processes; the setup fee comes on top. */
function fixedLines(workCents: number, { setupFee, minCharge }: { setupFee: number; minCharge: number }) {
  const lines: QuoteCalcLine[] = [];
  if (setupFee > 0) {
    const formula = `固定 ${centsToYuanText(setupFee)} 元`;
    lines.push({ kind: "setup", name: "开机 / 制版费", formula, amountCents: setupFee });
  }
  // With a minimum of 2000 and work of 800 + 500 = 1300, the line adds 700. Work that just reaches
  // the minimum gets no line.
  if (minCharge > workCents) {
    const formula = `起步价 ${centsToYuanText(minCharge)} 元 - 已算 ${centsToYuanText(workCents)} 元`;
    lines.push({ kind: "min-charge", name: "起步价补差", formula, amountCents: minCharge - workCents });
  }
  return lines;
}

function rushFactorOf({ rushFactors }: PricePolicies, { rushId }: QuoteCalcInput, warn: Warn): number {
  const isNamed = typeof rushId === "string" && rushId !== "";
  const id = isNamed ? rushId : NORMAL_RUSH_ID;
  // The normal level is looked up too, so a factor the book gives it applies to jobs that name no
  // level. If the book has no such level, the factor is 1 without a warning.
  const level = Array.isArray(rushFactors) ? rushFactors.find((entry) => entry.id === id) : undefined;
  if (!level) {
    if (isNamed) warn(`加急档位「${id}」不存在，按普通处理`);
    return 1;
  }
  if (isRushFactor(level.factor)) return level.factor;
  warn(`加急系数不合法（${id}），按普通处理`);
  return 1;
}

/** The share of the price that is charged, never below what the shop allows. */
function discountOf({ maxDiscountBp }: PricePolicies, { discountRate }: QuoteCalcInput, warn: Warn): number {
  // Read before the input, so an unusable limit is reported even when no discount is asked for.
  // The fallback is the full rate, which allows no discount at all.
  const floor = readBasisPoints(maxDiscountBp, FULL_RATE_BP, "折扣上限", warn);
  if (discountRate === undefined || discountRate === null) return FULL_RATE_BP;
  if (!isFiniteNumber(discountRate) || discountRate <= 0) {
    warn("折扣率不合法，按不打折处理");
    return FULL_RATE_BP;
  }
  if (discountRate > 100) {
    warn("折扣率高于 100%，按不打折处理");
    return FULL_RATE_BP;
  }
  // Percent to basis points: 90 becomes 9000. With a floor of 8000, 70 becomes 7000 and is raised
  // to 8000.
  const discountBp = Math.round(discountRate * 100);
  if (discountBp >= floor) return discountBp;
  warn(`折扣低于本店上限（${bpToPercentText(floor)}%），已按上限计算`);
  return floor;
}

/**
 * Steps in cents under the names the policies use, which are yuan: "5" is 500 cents.
 */
const ROUNDING_STEPS = new Map<string, number>([
  ["none", 1],
  ["0.1", 10],
  ["1", 100],
  ["5", 500],
]);

function roundingStepOf({ rounding }: PricePolicies, warn: Warn): number {
  const step = ROUNDING_STEPS.get(rounding);
  if (step === undefined) warn("抹零档位不合法，按不抹零处理");
  // A step of 1 changes nothing, because the discounted amount is already in whole cents.
  return step ?? 1;
}

function marginOf(totalCents: number, { minMarginBp }: PricePolicies, { costCents: cost }: QuoteCalcInput, warn: Warn) {
  // Also read when no cost is given, so a bad red line still gives its warning.
  const redLine = readBasisPoints(minMarginBp, 0, "毛利红线", warn);
  if (cost === undefined || cost === null) return { costCents: null, marginBp: null };
  if (!isCents(cost)) {
    warn("成本数据不合法，未计算毛利");
    return { costCents: null, marginBp: null };
  }
  const costCents = Math.round(cost);
  if (totalCents === 0) return { costCents, marginBp: null };
  // A total of 10000 with a cost of 8000 gives 2000, or 20%. A cost above the total gives a
  // negative margin, which falls below any red line.
  const marginBp = Math.round(((totalCents - costCents) / totalCents) * FULL_RATE_BP);
  if (marginBp < redLine) warn(`低于毛利红线（${bpToPercentText(redLine)}%）`);
  return { costCents, marginBp };
}

function versionOf({ version }: PriceBook, { ruleVersion }: QuoteCalcInput, warn: Warn): number {
  const isNumber = (value: unknown): value is number => isFiniteNumber(value) && value >= 0;
  // A book without a usable version counts as 0 silently; the warning below is for a version the
  // caller passed in.
  if (ruleVersion === undefined || ruleVersion === null) return isNumber(version) ? Math.round(version) : 0;
  if (isNumber(ruleVersion)) return Math.round(ruleVersion);
  warn("规则版本不合法，按 0 处理");
  return 0;
}
