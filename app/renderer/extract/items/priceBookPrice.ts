import type { PriceBook, PriceRule } from "../../core/pricing/priceBook";
import { ruleUnitLabel } from "../../core/pricing/priceTexts";
import { normalizeMatchText } from "../matching/matchText";

// A price from the shop's price book, for lines that neither the file nor the product list has one for.

interface PricedLine {
  productId?: string;
  name: string;
  groupLabel: string;
}

/** The rule of the line's product, else the one whose name is the most like the line's. */
export function findPriceBookRule(
  book: Pick<PriceBook, "rules"> | null | undefined,
  { productId, name, groupLabel }: PricedLine,
): PriceRule | null {
  const active = (book?.rules ?? []).filter((rule) => rule.active);
  const own = productId ? active.find((rule) => rule.productId === productId) : undefined;
  if (own) return own;
  const [wanted, group] = [normalizeMatchText(name), normalizeMatchText(groupLabel)];
  const scoreOf = (rule: PriceRule): number => {
    const [ruleName, category] = [normalizeMatchText(rule.name), normalizeMatchText(rule.category)];
    if (ruleName && wanted.includes(ruleName)) return ruleName.length * 10 + 10;
    if (wanted && ruleName.includes(wanted)) return wanted.length * 8;
    return group && (ruleName.includes(group) || category.includes(group)) ? 8 : 0;
  };
  let best: { rule: PriceRule | null; score: number } = { rule: null, score: 0 };
  for (const rule of active) {
    const score = scoreOf(rule);
    if (score > best.score) best = { rule, score };
  }
  return best.rule;
}

/** Cents for one unit at this quantity. */
export function tierUnitPrice({ mode, tiers = [], basePriceCents }: PriceRule, qty: number | null): number {
  const tier =
    mode === "tiered" && qty !== null && qty > 0
      ? tiers.find(({ minQty, maxQty }) => minQty <= qty && qty <= maxQty)
      : undefined;
  return tier?.unitPriceCents ?? basePriceCents;
}

export interface PriceBookPrice {
  ruleId: string;
  ruleName: string;
  unitPriceCents: number;
  minChargeCents: number;
  setupFeeCents: number;
  lossRateBp: number;
  /** 0 for a book without one. */
  version: number;
  tiered: boolean;
  /** What the price is for, such as 平方米. */
  unit: string;
}

/** `countIn` gives the line's quantity in the unit that the rule charges by. */
export function lookupPriceBookPrice(
  book: PriceBook | null | undefined,
  { qty, countIn, ...line }: PricedLine & { qty: number | null; countIn?: (unit: string) => number | null },
): PriceBookPrice | null {
  const rule = findPriceBookRule(book, line);
  if (!book || !rule) return null;
  const unit = ruleUnitLabel(rule.unit);
  return {
    ruleId: rule.id,
    ruleName: rule.name,
    unitPriceCents: tierUnitPrice(rule, countIn?.(unit) ?? qty),
    minChargeCents: rule.minChargeCents,
    setupFeeCents: rule.setupFeeCents,
    lossRateBp: rule.lossRateBp ?? book.policies.lossRateBp ?? 0,
    version: book.version ?? 0,
    tiered: rule.mode === "tiered",
    unit,
  };
}

export const priceBookNote = ({ ruleName, version, tiered, minChargeCents, setupFeeCents }: PriceBookPrice) =>
  `参考价目「${ruleName}」v${version}` +
  (tiered ? "（阶梯价）" : "") +
  (minChargeCents > 0 ? "，有起步价" : "") +
  (setupFeeCents > 0 ? "，有开机费" : "");
