import { formatFixed, formatMoney, roundMoney } from "../../../core/basics/numbers";
import type { QuoteCalcResult } from "../../../core/pricing/calculateQuote";

// How the result of a calculation is read out.

const yuan = (cents: number) => formatMoney(cents / 100);

/** From the sum of the lines to the total. */
export function stepsText({ subtotalCents, rushFactorBp, discountBp, roundingCents }: QuoteCalcResult): string {
  const steps = [
    `折前小计 ${yuan(subtotalCents)}`,
    rushFactorBp !== 10_000 && `加急 ×${roundMoney(rushFactorBp / 10_000)}`,
    discountBp !== 10_000 && `折扣 ${roundMoney(discountBp / 100)}%`,
    roundingCents !== 0 && `抹零 ${roundingCents > 0 ? "+" : ""}${formatFixed(roundingCents / 100)} 元`,
  ];
  return steps.filter(Boolean).join(" · ");
}

/** What the job earns; nothing without a cost. */
export function marginText({ costCents, marginBp }: QuoteCalcResult, minMarginBp: number) {
  if (costCents === null || marginBp === null) return undefined;
  const isLow = marginBp < minMarginBp;
  const redLine = isLow ? ` · 低于毛利红线 ${formatFixed(minMarginBp / 100)}%` : "";
  return { cost: yuan(costCents), margin: `${formatFixed(marginBp / 100)}%`, redLine, isLow };
}

const MOST_WARNINGS = 6;

/** The red line is told beside the margin, and only to those who may see it. */
export const shownWarnings = ({ warnings }: QuoteCalcResult, showsProfit: boolean) =>
  warnings
    .filter((text) => !text.startsWith("低于毛利红线") && (showsProfit || !text.includes("毛利")))
    .slice(0, MOST_WARNINGS);
