import { formatFixed, roundMoney, roundQty, toNumber } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { slotLetter } from "../../../core/bids/bidSubjects";
import type { Money } from "../../../core/records/common";
import type { Product } from "../../../core/records/product";
import { type BidPriceRow, isUsableRow, slotTotal } from "./priceRows";

// The prices of a package's firms side by side. It only informs.

/** From so many percent between the lowest and the highest price on, a row is pointed out. */
export const PRICE_SPREAD_ALERT_PCT = 30;

export interface CompareInput extends Pick<BidPriceRow, "name" | "spec" | "unit" | "qty" | "prices"> {
  /** What the product costs the shop; absent when that is unknown or not for the user to see. */
  cost?: Money;
}

type PriceLevel = "zero" | "low" | "mid" | "high";

export interface PriceCompareRow extends Pick<CompareInput, "name" | "spec" | "unit" | "qty"> {
  /** Its place among the usable rows. */
  index: number;
  cells: { slot: number; label: string; unitPrice: Money; level: PriceLevel }[];
  /** Of the prices that were entered; 0 without any. */
  minPrice: Money;
  maxPrice: Money;
  spread: Money;
  /** Percent of the lowest price. */
  spreadPct: number;
  abnormal: boolean;
  belowCost: boolean;
  lossPerUnit: Money;
}

export interface PriceCompareSummary {
  rows: number;
  labels: readonly string[];
  totals: Money[];
  minTotal: Money;
  maxTotal: Money;
  minTotalSlot: number;
  maxTotalSlot: number;
  spreadTotal: Money;
  spreadPct: number;
  abnormalRows: number;
  belowCostRows: number;
}

/** The lowest and the highest of the amounts above 0, and how far they lie apart. */
function rangeOf(amounts: readonly Money[], round: (amount: Money) => Money) {
  const entered = amounts.filter((amount) => amount > 0);
  const [min, max] = entered.length > 0 ? [Math.min(...entered), Math.max(...entered)] : [0, 0];
  const spread = round(max - min);
  return { min, max, spread, spreadPct: min > 0 ? roundMoney((spread / min) * 100) : 0 };
}

function levelOf(price: Money, min: Money, max: Money): PriceLevel {
  if (price <= 0) return "zero";
  if (price === min) return "low";
  return price === max ? "high" : "mid";
}

export function comparePriceRow(row: CompareInput, labels: readonly string[], index: number): PriceCompareRow {
  const { name, spec, unit, qty } = row;
  const prices = labels.map((_, slot) => toNumber(row.prices[slot]));
  // Sheets may cost parts of a cent.
  const { min, max, spread, spreadPct } = rangeOf(prices, roundQty);
  const cost = toNumber(row.cost);
  const belowCost = min > 0 && min < cost;
  return {
    ...{ index, name, spec, unit, qty },
    cells: prices.map((unitPrice, slot) => ({
      ...{ slot, unitPrice, level: levelOf(unitPrice, min, max) },
      label: labels[slot] || slotLetter(slot),
    })),
    ...{ minPrice: min, maxPrice: max, spread, spreadPct },
    abnormal: spreadPct >= PRICE_SPREAD_ALERT_PCT,
    belowCost,
    lossPerUnit: belowCost ? roundQty(cost - min) : 0,
  };
}

export function comparePrices(all: readonly CompareInput[], labels: readonly string[]) {
  const usable = all.filter(isUsableRow);
  const rows = usable.map((row, index) => comparePriceRow(row, labels, index));
  const totals = labels.map((_, slot) => slotTotal(usable, slot));
  const { min, max, spread, spreadPct } = rangeOf(totals, roundMoney);
  const summary: PriceCompareSummary = {
    rows: rows.length,
    labels,
    totals,
    ...{ minTotal: min, maxTotal: max, spreadTotal: spread, spreadPct },
    minTotalSlot: totals.indexOf(min),
    maxTotalSlot: totals.indexOf(max),
    abnormalRows: rows.filter(({ abnormal }) => abnormal).length,
    belowCostRows: rows.filter(({ belowCost }) => belowCost).length,
  };
  return { rows, summary };
}

export function priceCompareText(summary: PriceCompareSummary): string {
  const { rows, minTotal, maxTotal, spreadTotal, spreadPct, abnormalRows, belowCostRows } = summary;
  if (rows === 0) return "还没有可用明细：填上项目名称和数量后这里会自动算三家价差。";
  if (minTotal === 0) return "三家单价都还没填，填完就能看出价差。";
  const firm = (slot: number, total: Money) => `${summary.labels[slot] || "—"}家 ${formatFixed(total)} 元`;
  const parts = [
    `最低${firm(summary.minTotalSlot, minTotal)}，最高${firm(summary.maxTotalSlot, maxTotal)}`,
    spreadTotal > 0 && `整体差 ${formatFixed(spreadTotal)} 元（${formatFixed(spreadPct, 1)}%）`,
    abnormalRows > 0 && `${abnormalRows} 行价差超过 ${PRICE_SPREAD_ALERT_PCT}%`,
    belowCostRows > 0 && `${belowCostRows} 行低于成本`,
  ];
  return `${parts.filter(Boolean).join("；")}。`;
}

/** What each product costs, by its name; of several with one name the last counts. */
export const costsByName = (products: readonly Product[]): ReadonlyMap<string, Money> =>
  new Map(products.filter(({ cost }) => cost > 0).map(({ name, cost }) => [trimmed(name), cost]));
