// A price book for tests: each takes what matters to the case and fills in the rest.
import { newPriceProcess, newPriceRule, type PriceBook, type PriceProcess, type PriceRule } from "./priceBook";

export const rule = (fields: Partial<PriceRule> = {}): PriceRule => ({ ...newPriceRule("rule-1"), ...fields });

export const process = (fields: Partial<PriceProcess> = {}): PriceProcess => ({
  ...newPriceProcess("process-1"),
  ...fields,
});

export const priceBook = ({
  policies,
  ...fields
}: Partial<Omit<PriceBook, "policies">> & { policies?: Partial<PriceBook["policies"]> } = {}): PriceBook => ({
  currency: "CNY",
  rules: [rule()],
  processes: [],
  ...fields,
  policies: {
    lossRateBp: 0,
    minMarginBp: 0,
    maxDiscountBp: 0,
    rounding: "none",
    rushFactors: [{ id: "normal", name: "普通", factor: 1 }],
    ...policies,
  },
});
