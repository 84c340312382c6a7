import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import { readDiscountRate } from "../../importCells";
import type { ColumnMapping } from "./columns";
import type { ImportTable } from "./importTable";
import type { ImportRow } from "./rows";
import { figuresOf, isSame } from "./sheetSums";

// Discounts that a sheet tells as a share of the price.

/** A column of them: what a line without a sum costs depends on it. */
export const RATE = /^(?:折扣率?|折率|打折)$/;

/** What 9折, 90% and 0.9 leave of a price. A bare 5 may be yuan as well: it takes nothing off and is named. */
export function readRate(text: string): number {
  const isShare = /[折%％]$/.test(text) || (Number(text) > 0 && Number(text) <= 1);
  return isShare ? (readDiscountRate(text, roundMoney) ?? 100) / 100 : 1;
}

/** 9折 may stand below 优惠, where others have the sum. */
export const isRateInWords = (text: string) => text.endsWith("折") && readRate(text) < 1;

/** Whether the sum of a line is what it came to before its discount or after it. Nothing where no line has both. */
export type DiscountBasis = "before" | "after" | "unclear" | undefined;

/** What a discount leaves is often paid without its cents. */
const isPaidFor = (paid: number, left: Money) =>
  [left, Math.round(left), Math.floor(left)].some((due) => isSame(paid, due));

export function findDiscountBasis(table: ImportTable, mapping: ColumnMapping): DiscountBasis {
  const column = table.headers.findIndex((head) => RATE.test(head.trim()));
  const rateOf = (row: ImportTable["rows"][number]) => {
    const words = String(row[mapping.discount ?? -1] ?? "").trim();
    return column < 0 ? (isRateInWords(words) ? readRate(words) : 1) : readRate(String(row[column] ?? "").trim());
  };
  const rated = table.rows.flatMap((row, index) => (rateOf(row) < 1 ? { index, rate: rateOf(row) } : []));
  if (rated.length === 0) return undefined;
  const [counts, prices, amounts, totals, received, unpaid] = (
    ["qty", "price", "amount", "totalAmount", "received", "unpaid"] as const
  ).map((key) => figuresOf(table, mapping[key]));
  const proofs = { before: 0, after: 0, none: 0 };
  for (const { index, rate } of rated) {
    const amount = amounts?.[index] ?? 0;
    if (amount <= 0) continue;
    const listed = (counts?.[index] ?? 0) * (prices?.[index] ?? 0);
    const paid = received?.[index] ?? 0;
    const due = [totals?.[index] ?? 0, paid && paid + Math.max(0, unpaid?.[index] ?? 0)].filter((sum) => sum > 0);
    if (isSame(listed * rate, amount) || due.some((sum) => isSame(sum, amount))) proofs.after++;
    else if (due.some((sum) => isPaidFor(sum, roundMoney(amount * rate)))) proofs.before++;
    else proofs.none++;
  }
  if (proofs.before !== proofs.after) return proofs.before > proofs.after ? "before" : "after";
  return proofs.none + proofs.before > 0 ? "unclear" : undefined;
}

/** What shares take off lines whose sums do not hold them yet. */
export const takenByRates = (rows: readonly ImportRow[], rateOf: (row: ImportRow) => number): Money =>
  sumMoney(rows, (row) => {
    const [qty = 0, price = 0, amount = 0] = ["qty", "price", "amount"].map((key) => row.numberOrNone(key));
    return isSame(qty * price * rateOf(row), amount) ? 0 : roundMoney(amount * (1 - rateOf(row)));
  });
