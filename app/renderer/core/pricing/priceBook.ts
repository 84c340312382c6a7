// The shop's price book. Money is in whole cents and rates are in basis points (10000 = 100 %), unlike the ledger.

export type RuleMode = "unit" | "area" | "tiered" | "formula";
export type RuleUnit = "page" | "sqm" | "meter" | "piece" | "book" | "box";
export type ProcessUnit = "per_sqm" | "per_piece" | "per_meter" | "per_order";
export type Rounding = "none" | "0.1" | "1" | "5";

/** A stretch of the quantity that has a price of its own, both ends included. */
export interface PriceTier {
  minQty: number;
  maxQty: number;
  unitPriceCents: number;
}

export interface PriceRule {
  id: string;
  name: string;
  category: string;
  active: boolean;
  /** `formula` is kept for later: nothing prices it yet. */
  mode: RuleMode;
  unit: RuleUnit;
  basePriceCents: number;
  /** The least that a job costs, processes included. */
  minChargeCents: number;
  /** Once for each job, on top of everything else. */
  setupFeeCents: number;
  /** Absent: the book's own. */
  lossRateBp?: number;
  tiers?: PriceTier[];
  /** What a job of this rule gets unless the user chooses otherwise. */
  processIds: string[];
  productId?: string;
  remark: string;
}

export interface PriceProcess {
  id: string;
  name: string;
  unit: ProcessUnit;
  priceCents: number;
  minChargeCents: number;
  /** Absent: that of the rule. */
  lossRateBp?: number;
  active: boolean;
  remark: string;
}

export interface RushFactor {
  id: string;
  name: string;
  /** Multiplies the price: 1 is no surcharge. */
  factor: number;
}

export interface PricePolicies {
  lossRateBp: number;
  /** A job that earns less is flagged. */
  minMarginBp: number;
  /** The lowest share of the full price that may be charged: 8000 is 20 % off at the most. */
  maxDiscountBp: number;
  rounding: Rounding;
  rushFactors: RushFactor[];
}

export interface PriceBook {
  currency: "CNY";
  policies: PricePolicies;
  rules: PriceRule[];
  processes: PriceProcess[];
  /** Given by the service. */
  version?: number;
}

export interface PriceBookVersion {
  id: string;
  version: number;
  status: "active" | "archived" | "draft";
  name: string;
  /** A date, or empty. */
  effectiveFrom: string;
  createdBy: string;
  createdAt: string;
  book: PriceBook;
  /** True when the service has just made the shop's first book from its template. */
  created?: boolean;
}

/** The rush level of a job that is in no hurry. */
export const NORMAL_RUSH_ID = "normal";

/** A copy to edit. The next version gets a number of its own. */
export function priceBookWorkingCopy(book: PriceBook): PriceBook {
  const { version: _, ...copy } = structuredClone(book);
  return copy;
}

function nextId(prefix: string, entries: readonly { id: string }[]): string {
  let number = entries.length + 1;
  while (entries.some(({ id }) => id === `${prefix}-${number}`)) number++;
  return `${prefix}-${number}`;
}

export const nextRuleId = ({ rules }: Pick<PriceBook, "rules">) => nextId("rule", rules);

export const nextProcessId = ({ processes }: Pick<PriceBook, "processes">) => nextId("process", processes);

export const newPriceRule = (id: string): PriceRule => ({
  id,
  name: "新规则",
  category: "其他服务",
  active: true,
  mode: "unit",
  unit: "page",
  basePriceCents: 100,
  minChargeCents: 0,
  setupFeeCents: 0,
  processIds: [],
  remark: "",
});

/** The tier that a rule begins with: any quantity at one price. */
export const wholeRangeTier = (unitPriceCents: number): PriceTier => ({ minQty: 1, maxQty: 999_999, unitPriceCents });

export const newPriceProcess = (id: string): PriceProcess => ({
  id,
  name: "新工艺",
  unit: "per_piece",
  priceCents: 100,
  minChargeCents: 0,
  active: true,
  remark: "",
});
