import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import { readDiscountRate } from "../../importCells";
import { wipedInText } from "./cells";
import type { ColumnMapping } from "./columns";
import type { ImportTable } from "./importTable";
import type { ImportRow } from "./rows";
import { figuresOf, isSame } from "./sheetSums";

// Discounts that a sheet tells as a share of the price.

/** A column of them: what a line without a sum costs depends on it. */
export const RATE = /^(?:折扣率?|折率|打折)$/;

/** What the figures of such a column are where they have no unit: 9 may be 9折 or nine yuan. Nothing where nothing proves it. */
type PlainFigures = "rate" | "yuan" | undefined;

/** What a discount leaves of a price, and what it takes off in yuan. */
interface Discount {
  rate: number;
  off: Money;
}

const rateIn = (text: string) => (readDiscountRate(text, roundMoney) ?? 100) / 100;
const isPlain = (text: string) => /^\d+(?:\.\d+)?$/.test(text) && Number(text) > 1;

/** 9折, 90% and 0.9 leave a share, 免10元 takes off a sum. */
export function readDiscount(text: string, plain?: PlainFigures): Discount {
  if (isPlain(text)) return { rate: plain === "rate" ? rateIn(text) : 1, off: plain === "yuan" ? Number(text) : 0 };
  const isShare = /[折%％]$/.test(text) || (Number(text) > 0 && Number(text) <= 1);
  return isShare ? { rate: rateIn(text), off: 0 } : { rate: 1, off: wipedInText(text) };
}

/** 9折 may stand below 优惠, where others have the sum. */
export const isRateInWords = (text: string) => text.endsWith("折") && readDiscount(text).rate < 1;

/** How a sheet writes its discounts. */
export interface DiscountForm {
  /** Whether the sum of a line is what it came to before its discount or after it. Nothing where no line has both. */
  basis: "before" | "after" | "unclear" | undefined;
  plain: PlainFigures;
}

/** What a discount leaves is often paid without its cents. */
const isPaidFor = (paid: number, left: Money) =>
  [left, Math.round(left), Math.floor(left)].some((due) => isSame(paid, due));

export function findDiscountForm(table: ImportTable, mapping: ColumnMapping): DiscountForm {
  const column = table.headers.findIndex((head) => RATE.test(head.trim()));
  const wordsIn = (row: ImportTable["rows"][number]) => {
    const words = String(row[mapping.discount ?? -1] ?? "").trim();
    return column < 0 ? (isRateInWords(words) ? words : "") : String(row[column] ?? "").trim();
  };
  const [counts, prices, amounts, totals, received, unpaid] = (
    ["qty", "price", "amount", "totalAmount", "received", "unpaid"] as const
  ).map((key) => figuresOf(table, mapping[key]));
  const proofs = { before: 0, after: 0, none: 0 };
  const units = { rate: 0, yuan: 0 };
  // A column of rates writes 10 or 100 beside what is not reduced, one of sums nothing.
  const isRateInEachRow = table.rows.every((row) => Number.parseFloat(wordsIn(row)) > 0);
  for (const [index, row] of table.rows.entries()) {
    const words = wordsIn(row);
    const readings = (isPlain(words) ? (["rate", "yuan"] as const) : [undefined]).map((unit) => ({
      unit,
      ...readDiscount(words, unit),
    }));
    const listed = (counts?.[index] ?? 0) * (prices?.[index] ?? 0);
    const amount = amounts?.[index] ?? 0;
    const whole = amount || listed;
    // 100 and 10 leave all of it, or are yuan.
    const isTakenOff = readings[0] && (readings[0].rate < 1 || readings[0].off > 0);
    if (whole <= 0 || !readings.some(({ rate, off }) => rate < 1 || off > 0)) continue;
    const paid = received?.[index] ?? 0;
    const due = [totals?.[index] ?? 0, paid && paid + Math.max(0, unpaid?.[index] ?? 0)].filter((sum) => sum > 0);
    const fitting = (isFit: (left: Money) => boolean, sum: Money) =>
      readings.filter(({ rate, off }) => (rate < 1 || off > 0) && isFit(roundMoney(sum * rate - off)));
    const isAfter = (left: Money) => amount > 0 && isSame(left, amount);
    const after = listed > 0 ? fitting(isAfter, listed) : [];
    const before = fitting((left) => due.some((sum) => isPaidFor(sum, left)), whole);
    const [found, other] = after.length > 0 ? after : before;
    if (found?.unit && !other) units[found.unit]++;
    if (amount <= 0) continue;
    if (after.length > 0 || due.some((sum) => isSame(sum, amount))) proofs.after += Number(isTakenOff);
    else if (before.length > 0) proofs.before++;
    else if (isTakenOff || (words !== "100" && !isRateInEachRow)) proofs.none++;
  }
  const plain = units.rate === units.yuan ? undefined : units.rate > units.yuan ? "rate" : "yuan";
  if (proofs.before !== proofs.after) return { basis: proofs.before > proofs.after ? "before" : "after", plain };
  return { basis: proofs.none + proofs.before > 0 ? "unclear" : undefined, plain };
}

/** What discounts take off lines whose sums do not hold them yet. */
export const takenByDiscounts = (rows: readonly ImportRow[], discountOf: (row: ImportRow) => Discount): Money =>
  sumMoney(rows, (row) => {
    const [qty = 0, price = 0, amount = 0] = ["qty", "price", "amount"].map((key) => row.numberOrNone(key));
    const { rate, off } = discountOf(row);
    return amount <= 0 || isSame(qty * price * rate - off, amount) ? 0 : roundMoney(amount * (1 - rate) + off);
  });
