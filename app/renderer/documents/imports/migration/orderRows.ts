import { sumMoney } from "../../../core/basics/numbers";
import type { DateText, Money } from "../../../core/records/common";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { isSpoiltNumber } from "../../importCells";
import { isBroughtForward, isSummaryLabel } from "../listRows";
import { normalizeHeader } from "./columns";
import { MOST_TAX, WITH_TAX } from "./kinds";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

// Which rows of a sheet are one order.

/** What a sheet says of the money of a whole order. */
export const ORDER_AMOUNTS = [
  "totalAmount",
  "discount",
  "received",
  "deposit",
  "refunded",
  "wipe",
  "writeOff",
  "prepayUsed",
] as const;

/** What else it says beside the first row of an order only. */
const SAID_ONCE = [...ORDER_AMOUNTS, "unpaid", "payMethod", "status"];

/** The rows of one order; whose it is stands in its first one. */
export interface RowGroup {
  first: ImportRow;
  rows: ImportRow[];
  /** Empty for a row without a number, which is an order by itself. */
  number: string;
  /** Empty when neither the row nor one above it names a day. */
  day: DateText | "";
  /** What stands there instead where nobody can tell which day is meant; else empty. */
  unclearDay: string;
  /** Its row names the day on which a later sheet took it over, and not `day`. */
  isCarried?: boolean;
}

/**
 * Old books begin again at 001 every day: a row that names another customer or day than the order of its number begins
 * an order of its own.
 */
export function* groupRows({ rows, skip, warn, headOf }: PreviewBuild): Generator<void, RowGroup[]> {
  const groups: RowGroup[] = [];
  const byNumber = new Map<string, RowGroup[]>();
  /** The numbered orders that rows without a number, and without a payment of their own, may go on with. */
  const continued = new Map<RowGroup, RowGroup>();
  let latest: RowGroup | undefined;
  let numbered: RowGroup | undefined;
  const mostTax = WITH_TAX.test(normalizeHeader(headOf("totalAmount"))) ? MOST_TAX : 0;
  let [day, unclearDay]: [RowGroup["day"], string] = ["", ""];
  for (const row of rows) {
    yield;
    let number = row.text("code") || row.text("legacyNo");
    // All orders of a month would be one.
    if (isSpoiltNumber(number)) {
      warn(row, `单号「${number}」已被表格软件缩写，看不出是哪一单，按单独一张单据导入`);
      number = "";
    }
    const itemName = row.text("itemName");
    const isDebt = row.text("customerName") !== "" && isBroughtForward(itemName);
    if (!number && !isDebt && isSummaryLabel(itemName)) {
      skip(row, `「${itemName}」是合计行，已跳过`);
      continue;
    }
    // Many programs write an order's number, day and customer beside its first line only.
    const isNameless = !row.text("customerName") && !row.text("businessDate");
    const lowered = number ? undefined : findLowered(row, groups);
    if (lowered) {
      lowered.rows.push(row);
      continue;
    }
    const isPart = latest && ((row.sharesSum && belongsTo(row, latest)) || isPaidWith(row, latest, mostTax));
    if (!number && latest && ((latest.number && isNameless) || isPart)) {
      latest.rows.push(row);
      continue;
    }
    const sameNumber = byNumber.get(number) ?? [];
    const found = number ? sameNumber.find((group) => belongsTo(row, group)) : undefined;
    if (found) {
      found.rows.push(row);
      latest = found;
    } else {
      if (
        row.sharesSum &&
        latest &&
        ["amount", "status", "unpaid", ...ORDER_AMOUNTS].some((key) => latest?.first.text(key))
      ) {
        warn(row, "和上一行合并的金额只记在上一行的单据上，请核对这两张单据");
      }
      // Many books write the day beside its first order only.
      const written = row.text("businessDate");
      if (written) {
        day = row.dateOrNone("businessDate") ?? "";
        unclearDay = day ? "" : written;
      }
      const group = { first: row, rows: [row], number, day, unclearDay };
      latest = group;
      groups.push(group);
      const saysNothing = !row.text("code") && SAID_ONCE.every((key) => !row.text(key));
      if (!number && numbered && saysNothing && belongsTo(row, numbered)) continued.set(group, numbered);
      // The newest first: rows that name nobody go on with it.
      if (number) byNumber.set(number, [group, ...sameNumber]);
    }
    if (number) numbered = latest;
  }
  // A cell as tall as its order fills the first row only once the list is saved as csv. One row that is an order by itself
  // shows that the shop does not number them all.
  if (groups.some((group) => !group.number && !continued.has(group))) return groups;
  for (const [{ rows: further }, order] of continued) order.rows.push(...further);
  return groups.filter((group) => !continued.has(group));
}

function belongsTo(row: ImportRow, { first, day: dayAbove }: RowGroup): boolean {
  const customer = row.text("customerName");
  const day = dayOf(row);
  const isOfCustomer = !customer || customer === first.text("customerName");
  return row.tab === first.tab && isOfCustomer && (!day || day === (dayOf(first) || dayAbove));
}

/** The last order of the same customer and day that is worth as much as the row takes off. */
function findLowered(row: ImportRow, groups: readonly RowGroup[]): RowGroup | undefined {
  if (!row.isReduction) return undefined;
  for (let index = groups.length - 1; index >= 0; index--) {
    const group = groups[index];
    if (!group || !belongsTo(row, group)) return undefined;
    if (sumMoney(group.rows, costOf) + costOf(row) >= 0) return group;
  }
  return undefined;
}

/** What all lines of an order come to, or was paid for them, may stand beside its first one: more than that one costs. */
function isPaidWith(row: ImportRow, group: RowGroup, mostTax: number): boolean {
  const [cost, sum] = [costOf(row), sumMoney(group.rows, costOf)];
  if (cost <= 0 || !belongsTo(row, group)) return false;
  const amountOf = (key: string) => group.first.numberOrNone(key) ?? 0;
  const [total, settled] = [amountOf("totalAmount"), amountOf("received") + Math.max(0, amountOf("unpaid"))];
  const says = (key: string) => row.numberOrNone(key) !== undefined;
  const withTax = (each: ImportRow) => each.numberOrNone("totalAmount") ?? 0;
  const isTaxOfLine = (each: ImportRow) => withTax(each) > 0 && withTax(each) <= costOf(each) * (1 + mostTax);
  if (mostTax > 0 && [...group.rows, row].every(isTaxOfLine)) {
    const isPaidApart = [...ORDER_AMOUNTS, "unpaid"].some((key) => key !== "totalAmount" && says(key));
    return !isPaidApart && settled > sumMoney(group.rows, withTax) + MONEY_EPSILON;
  }
  if (mostTax > 0 && Math.max(total, settled) <= sum * (1 + mostTax)) return false;
  const isWhole = total + Math.max(0, amountOf("discount")) > sum + cost - MONEY_EPSILON;
  if (![...ORDER_AMOUNTS, "unpaid"].some(says)) return isWhole || Math.max(total, settled) > sum + MONEY_EPSILON;
  // Each line may tell what was paid for it, below one total.
  return isWhole && !says("totalAmount");
}

/** What a line comes to. */
export const costOf = (row: ImportRow): Money =>
  row.numberOrNone("amount") ?? (row.numberOrNone("qty") ?? 1) * (row.numberOrNone("price") ?? 0);

const dayOf = (row: ImportRow) => row.dateOrNone("businessDate") ?? row.text("businessDate");

export const holdsNoMoney = (row: ImportRow) =>
  costOf(row) === 0 && ["totalAmount", "received", "unpaid"].every((key) => !row.numberOrNone(key));
