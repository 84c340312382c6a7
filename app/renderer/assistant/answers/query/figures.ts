import { formatFixed, roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { QueryResult, QuerySpec } from "../querySpec";
import { valueText, wordOf } from "./conditions";
import { fieldLabel, type QueryField } from "./entities";
import type { QueryRow } from "./queryRows";

// Values and sums as an answer shows them.

/** Counted in pieces, not in money. */
const PLAIN_NUMBERS = ["stock", "creditDays", "discountRate", "qty"];

export function cellText(field: QueryField | undefined, value: unknown): string {
  const word = wordOf(field, value);
  if (word !== undefined) return word;
  if (typeof value !== "number") return valueText(value);
  return PLAIN_NUMBERS.includes(field?.key ?? "") ? String(roundMoney(value)) : formatFixed(value);
}

/** The title of a column's sum. */
export const totalLabel = (entity: QuerySpec["entity"], key: string) =>
  fieldLabel(entity, key).replace(/(?:合计)?$/, "合计");

export const total = (rows: readonly QueryRow[], key: string) => sumMoney(rows, (row) => row(key));

/** Money out is written below zero. Who asks for nothing else means its size. */
export function readerOf({ entity, conds }: QuerySpec) {
  const isOut =
    entity === "ledger" && conds.some(({ field, value }) => field === "direction" && String(value) === "out");
  return (value: unknown) => (isOut && typeof value === "number" ? 0 - value : value);
}

/** What a column adds up to, money or so many pieces. Sheets and boxes together are no number of anything. */
export function sumsOf(key: string, label: string, value: number, rows: readonly QueryRow[]): QueryResult["sums"] {
  if (key !== "qty") return [{ key, label, value: formatFixed(value) }];
  const [unit, other] = new Set(rows.map((row) => valueText(row("unit"))));
  return other === undefined ? [{ key, label, value: String(roundMoney(value)), unit }] : [];
}

/** With its unit where it is no money. */
export const sumValue = ({ value, unit }: QueryResult["sums"][number]) =>
  unit === undefined ? value : `${Number(value)} ${unit}`.trim();
