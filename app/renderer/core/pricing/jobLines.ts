import type { PriceProcess, PriceRule, PriceTier, ProcessUnit } from "./priceBook";
import { centsToYuanText, RULE_UNIT_SYMBOLS } from "./priceTexts";
import { FULL_RATE_BP, QuoteError, readBasisPoints, readCents, roundCount, type Warn } from "./priceValues";

// What a job is charged for: the work itself and its processes, each with the sum that led to it.

export interface QuoteCalcLine {
  kind: "base" | "process" | "setup" | "min-charge";
  name: string;
  /** For display. */
  formula: string;
  amountCents: number;
}

/** How much there is to do. */
export interface JobSize {
  /** Pieces, pages or copies. */
  qty: number;
  /** Square metres of one piece; null without a size. */
  area: number | null;
  /** Metres of one piece for what is charged by the metre; null when unknown. */
  meters: number | null;
  lossRateBp: number;
}

/** The quantity with what is lost on the way. */
export const withLoss = (qty: number, lossRateBp: number) => roundCount(qty * (1 + lossRateBp / FULL_RATE_BP));

/** An entry as messages name it. */
export const nameOf = ({ name, id }: { name: string; id: string }) => name || id;

interface Portion {
  qty: number;
  cents: number;
}

const amountOf = (portions: readonly Portion[]) =>
  Math.round(portions.reduce((sum, { qty, cents }) => sum + qty * cents, 0));

export function baseLine(
  rule: PriceRule,
  billableQty: number,
  { basePrice, specialPrice }: { basePrice: number; specialPrice: number | null },
  warn: Warn,
): QuoteCalcLine {
  const unit = RULE_UNIT_SYMBOLS[rule.unit];
  const textOf = ({ qty, cents }: Portion) => `${roundCount(qty)}${unit} × ${centsToYuanText(cents)} 元/${unit}`;
  const line = (portions: readonly Portion[], heading = ""): QuoteCalcLine => ({
    kind: "base",
    name: nameOf(rule),
    formula: heading + portions.map(textOf).join(" + "),
    amountCents: amountOf(portions),
  });

  if (specialPrice !== null) {
    if (specialPrice === 0) warn("客户专属价为 0，请核对");
    return line([{ qty: billableQty, cents: specialPrice }], "专属价 ");
  }
  if (rule.mode === "tiered") return line(tieredPortions(rule, billableQty, basePrice, warn), "阶梯价 ");
  return line([{ qty: billableQty, cents: basePrice }]);
}

/** Below this a rest is only the noise of the arithmetic. */
const NOISE = 1e-9;

/** Each tier prices its own stretch of the quantity, so that more never costs less; the rest has the base price. */
function tieredPortions(rule: PriceRule, billableQty: number, basePrice: number, warn: Warn): Portion[] {
  const portions: Portion[] = [];
  let covered = 0;
  let remaining = billableQty;
  const take = (qty: number, cents: number) => {
    if (qty <= NOISE) return;
    portions.push({ qty, cents });
    covered += qty;
    remaining -= qty;
  };
  for (const { minQty, maxQty, unitPriceCents } of readTiers(rule, warn)) {
    take(Math.min(remaining, minQty - 1 - covered), basePrice);
    const start = Math.max(covered + 1, minQty);
    take(Math.min(covered + remaining, maxQty) - start + 1, unitPriceCents);
  }
  take(remaining, basePrice);
  return portions;
}

/** The tiers by quantity; none when they cannot be relied on. */
function readTiers(rule: PriceRule, warn: Warn): PriceTier[] {
  const none = (text: string): PriceTier[] => {
    warn(`${text}，按基础价计算`);
    return [];
  };
  const stored = Array.isArray(rule.tiers) ? rule.tiers : [];
  if (stored.length === 0) return none(`计价规则「${nameOf(rule)}」没有阶梯价`);
  const tiers = stored
    .map((tier) => ({
      minQty: Number(tier.minQty),
      maxQty: Number(tier.maxQty),
      unitPriceCents: Number(tier.unitPriceCents),
    }))
    .sort((a, b) => a.minQty - b.minQty);
  let covered = 0;
  for (const { minQty, maxQty, unitPriceCents } of tiers) {
    const isSound = [minQty, maxQty, unitPriceCents].every(Number.isFinite) && minQty >= 1 && maxQty >= minQty;
    if (!isSound || unitPriceCents < 0) return none("阶梯价配置不合法");
    if (minQty <= covered) return none("阶梯价区间有重叠");
    covered = maxQty;
  }
  return tiers;
}

interface Measure {
  /** Null when the job lacks what it takes. */
  count(job: JobSize, lossRateBp: number): number | null;
  formula(count: number, price: string): string;
  lacks?: string;
}

const MEASURES: Readonly<Record<ProcessUnit, Measure>> = {
  per_sqm: {
    count: ({ area, qty }, lossRateBp) => (area === null ? null : withLoss(area * qty, lossRateBp)),
    formula: (count, price) => `${count}㎡ × ${price} 元/㎡`,
    lacks: "按平方米计价，需要同时提供宽和高（毫米）",
  },
  per_meter: {
    count: ({ meters, qty }, lossRateBp) => (meters === null ? null : withLoss(meters * qty, lossRateBp)),
    formula: (count, price) => `${count} 米 × ${price} 元/米`,
    lacks: "按米计价，需要米数或宽高",
  },
  // What is done to each finished piece is not done to the waste.
  per_piece: { count: ({ qty }) => qty, formula: (count, price) => `${count} 件 × ${price} 元/件` },
  per_order: { count: () => 1, formula: (count, price) => `${count} 单 × ${price} 元` },
};

export function processLine(process: PriceProcess, job: JobSize, warn: Warn): QuoteCalcLine {
  const name = nameOf(process);
  const label = `工艺「${name}」`;
  if (!process.id) throw new QuoteError("bad_book", "工艺缺少 id");
  if (process.active === false) throw new QuoteError("process_inactive", `${label}已停用`);
  if (!Object.hasOwn(MEASURES, process.unit)) throw new QuoteError("bad_book", `${label}的计价单位不合法`);
  const price = readCents(process.priceCents, `${label}单价`);
  const minCharge = readCents(process.minChargeCents, `${label}起步价`);
  const lossRateBp = readBasisPoints(process.lossRateBp, job.lossRateBp, `${label}损耗率`, warn);

  const measure = MEASURES[process.unit];
  const count = measure.count(job, lossRateBp);
  if (count === null) throw new QuoteError("bad_input", label + measure.lacks);
  const amountCents = Math.round(count * price);
  const formula = measure.formula(count, centsToYuanText(price));
  if (amountCents >= minCharge) return { kind: "process", name, formula, amountCents };
  const raised = `${formula}；起步价 ${centsToYuanText(minCharge)} 元`;
  return { kind: "process", name, formula: raised, amountCents: minCharge };
}
