import { formatFixed, formatMoney } from "./numbers";

export type ValueKind = "money" | "percent" | "number";

/** A figure as the screens write it: 1,234.50, 35.0% or 12.00. */
export function formatValueByKind(value: number, kind: ValueKind, digits: 0 | 1 | 2 | 3 = 2): string {
  if (kind === "percent") return `${formatFixed(value, digits)}%`;
  return kind === "number" ? formatFixed(value, digits) : formatMoney(value, digits);
}
