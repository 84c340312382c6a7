import { normalizeDiscountRate } from "../../core/basics/numbers";

/** The rate for an order that a draft filled: the one set by hand, else the customer's, else the page's. */
export const effectiveDiscountRate = (rates: {
  rateTouched: boolean;
  discountRate?: number | null;
  customerDiscountRate?: number | null;
}): number =>
  normalizeDiscountRate(rates.rateTouched ? rates.discountRate : (rates.customerDiscountRate ?? rates.discountRate));
