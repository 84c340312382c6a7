import { roundMoney } from "../basics/numbers";
import type { ProcessUnit, Rounding, RuleMode, RuleUnit } from "./priceBook";

// How the price book is read out: its words and its figures.

export interface Option<Value extends string> {
  value: Value;
  label: string;
}

export const RULE_UNIT_OPTIONS: readonly Option<RuleUnit>[] = [
  { value: "page", label: "页" },
  { value: "sqm", label: "平方米" },
  { value: "meter", label: "米" },
  { value: "piece", label: "件" },
  { value: "book", label: "本" },
  { value: "box", label: "盒" },
];

/** Behind a quantity there is less room. */
export const RULE_UNIT_SYMBOLS: Readonly<Record<RuleUnit, string>> = {
  page: "页",
  sqm: "㎡",
  meter: "米",
  piece: "件",
  book: "本",
  box: "盒",
};

export const RULE_MODE_OPTIONS: readonly Option<RuleMode>[] = [
  { value: "unit", label: "单价 × 数量" },
  { value: "area", label: "按面积" },
  { value: "tiered", label: "阶梯价" },
];

export const PROCESS_UNIT_OPTIONS: readonly Option<ProcessUnit>[] = [
  { value: "per_sqm", label: "按平方米" },
  { value: "per_piece", label: "按件" },
  { value: "per_meter", label: "按米" },
  { value: "per_order", label: "按单" },
];

export const ROUNDING_OPTIONS: readonly Option<Rounding>[] = [
  { value: "none", label: "不抹零" },
  { value: "0.1", label: "抹到 0.1 元" },
  { value: "1", label: "抹到 1 元" },
  { value: "5", label: "抹到 5 元" },
];

const labelIn = (options: readonly Option<string>[]) => (value: string) =>
  options.find((option) => option.value === value)?.label ?? value;

export const ruleUnitLabel = labelIn(RULE_UNIT_OPTIONS);
export const ruleModeLabel = labelIn(RULE_MODE_OPTIONS);
export const processUnitLabel = labelIn(PROCESS_UNIT_OPTIONS);

const STATUS_LABELS = new Map([
  ["active", "生效中"],
  ["archived", "历史版本"],
]);

export const priceBookStatusLabel = (status: string) => STATUS_LABELS.get(status) ?? "草稿";

const hundredthsText = (value: number | null | undefined) => (value == null ? "" : String(roundMoney(value / 100)));

/** 1250 is "12.5"; empty for nothing. */
export const centsToYuanText = hundredthsText;

/** 350 is "3.5", without a sign; empty for nothing. */
export const bpToPercentText = hundredthsText;
