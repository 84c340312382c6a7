import { addDays } from "./basics/dates";
import { rateDiscount, roundMoney, roundQty, toNumber } from "./basics/numbers";
import { evaluateQtyExpr } from "./orderMath";
import type { DateText, Money } from "./records/common";
import type { Quote, QuoteItem } from "./records/quote";

const VALID_DAYS = 30;

const qtyPerCopyOf = (item: QuoteItem): number => {
  if (item.qtyPerCopy !== undefined) return toNumber(item.qtyPerCopy);
  return item.qtyExpr === undefined ? 0 : (evaluateQtyExpr(item.qtyExpr) ?? 0);
};

/** The line with its quantity and amount computed anew; older lines know only their quantity. */
export function computeQuoteItem(item: QuoteItem): QuoteItem {
  const isOldForm = item.copies === undefined && item.qtyPerCopy === undefined && item.qtyExpr === undefined;
  const copies = isOldForm || item.copies === undefined ? 1 : toNumber(item.copies);
  const qtyPerCopy = isOldForm ? roundQty(item.qty) : qtyPerCopyOf(item);
  const qty = roundQty(copies * qtyPerCopy);
  const price = toNumber(item.price);
  return { ...item, copies, qtyPerCopy, qty, cost: toNumber(item.cost), price, amount: roundMoney(qty * price) };
}

/** A share of the price in percent with one decimal; 0 when there is no price. */
const percentOf = (part: number, whole: number) => (whole > 0 ? Math.round((part / whole) * 1000) / 10 : 0);

export interface QuoteTotals {
  grossAmount: Money;
  rateAmount: Money;
  costAmount: Money;
  discountAmount: Money;
  /** Not held at 0: a discount larger than what remains gives a negative total. */
  totalAmount: Money;
  profitAmount: Money;
  marginRate: number;
  totalQty: number;
}

export function quoteTotals(
  items: readonly Pick<QuoteItem, "amount" | "qty" | "cost">[],
  discount: Money = 0,
  discountRate?: number,
  /** The quote as it is stored. */
  stored?: Quote,
): QuoteTotals {
  let [gross, cost, qty] = [0, 0, 0];
  for (const item of items) {
    gross += toNumber(item.amount);
    cost += toNumber(item.qty) * toNumber(item.cost);
    qty += toNumber(item.qty);
  }
  const grossAmount = roundMoney(gross);
  const costAmount = roundMoney(cost);
  const rateAmount = rateDiscount(grossAmount, discountRate, stored);
  const discountAmount = roundMoney(discount);
  const totalAmount = roundMoney(grossAmount - rateAmount - discountAmount);
  const profitAmount = roundMoney(totalAmount - costAmount);
  return {
    grossAmount,
    rateAmount,
    costAmount,
    discountAmount,
    totalAmount,
    profitAmount,
    marginRate: percentOf(profitAmount, totalAmount),
    totalQty: roundMoney(qty),
  };
}

/** The margin of one line in percent; negative when it is sold below cost. */
export const itemMarginRate = (item: { price?: Money; cost?: Money }): number =>
  percentOf(toNumber(item.price) - toNumber(item.cost), toNumber(item.price));

/** The limits, in percent, between a good margin, a thin one and one to be warned of. */
const MARGIN_GOOD_RATE = 30;
export const MARGIN_WARN_RATE = 15;

export type MarginLevel = "good" | "thin" | "poor";

export function marginLevel(rate: number): MarginLevel {
  if (rate >= MARGIN_GOOD_RATE) return "good";
  return rate >= MARGIN_WARN_RATE ? "thin" : "poor";
}

export const quoteValidUntil = (date: DateText): DateText => addDays(date, VALID_DAYS);
