import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import { isBroughtForward, tellNoRecord } from "../listRows";
import { keyOf } from "./cells";
import { costOf } from "./orderRows";
import { goodsIn } from "./otherMoney";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

// Shops sum up a day or a month between its orders, under any word or none: the figures prove it.

const FIGURES = ["amount", "totalAmount", "received", "unpaid"] as const;

const figureOf = (row: ImportRow, key: (typeof FIGURES)[number]) =>
  (key === "amount" ? costOf(row) : row.numberOrNone(key)) ?? 0;

const numberOf = (row: ImportRow) => row.text("code") || row.text("legacyNo");

/** How many orders right above the row come to all that it says; 0 where none do. */
function countSummed(row: ImportRow, above: readonly ImportRow[]): number {
  const told = FIGURES.filter((key) => row.numberOrNone(key) !== undefined);
  const left = told.map((key) => figureOf(row, key));
  const due = told.findIndex((key) => figureOf(row, key) > 0);
  if (due < 0) return 0;
  let orders = 0;
  for (let index = above.length - 1; index >= 0 && (left[due] ?? 0) > MONEY_EPSILON; index--) {
    const other = above[index];
    if (!other || other.tab !== row.tab) return 0;
    for (const [place, key] of told.entries()) left[place] = roundMoney((left[place] ?? 0) - figureOf(other, key));
    if (!other.text("customerName") && !numberOf(other)) continue;
    orders++;
    if (left.every((rest) => Math.abs(rest) <= MONEY_EPSILON)) return orders;
  }
  return 0;
}

/** A customer whom no other row names may be the word for a sum, beside orders that say more. */
function mayBeWord(row: ImportRow, last: ImportRow | undefined, buyers: ReadonlySet<string>): boolean {
  const day = row.text("businessDate");
  const isOfDay = last && (!day || day === last.text("businessDate"));
  return !!isOfDay && saysMore(last) && !goodsIn(row) && !buyers.has(keyOf(row.text("customerName")));
}

const saysMore = (row: ImportRow) => !!(goodsIn(row) || numberOf(row));

const isLabel = (goods: string) => tellNoRecord(goods) !== "" && !isBroughtForward(goods);

/** Gives the rows without those that sum up others, which the user is told of. */
export function* leaveOutTotals({ rows: given, context, skip, fail }: PreviewBuild): Generator<void, ImportRow[]> {
  const rows: ImportRow[] = [];
  const buyers = new Set([WALK_IN, ...context.customers.map(({ name }) => name)].map(keyOf));
  for (const row of given) {
    yield;
    const emptiness = row.findEmptiness();
    if (emptiness) {
      skip(row, emptiness);
      continue;
    }
    rows.push(row);
    if (saysMore(row)) buyers.add(keyOf(row.text("customerName")));
  }
  const kept: ImportRow[] = [];
  /** What the sheet calls its sums. */
  const words = new Set([""]);
  for (const row of rows) {
    yield;
    const [customer, goods] = [row.text("customerName"), goodsIn(row)];
    const name = goods || customer;
    const sum = formatFixed(figureOf(row, "amount") || figureOf(row, "totalAmount"));
    // A sum has no price of a piece.
    const mayBeTotal =
      !numberOf(row) && !row.numberOrNone("price") && (!customer || mayBeWord(row, kept.at(-1), buyers));
    const summed = mayBeTotal ? countSummed(row, kept) : 0;
    // Beside goods, it may be another line of the order above, where that has no price either.
    const mayBeLine = !!goods && !kept.at(-1)?.numberOrNone("price");
    const isLine = mayBeLine && summed === 1 && !row.text("businessDate");
    const isSum = (summed > 0 && words.has(name)) || (summed > 1 && !mayBeLine);
    if (mayBeTotal && (isSum || isLabel(goods))) {
      words.add(name);
      skip(row, `${name ? `「${name}」` : `${sum} 元`}是合计行，已跳过`);
    } else if (summed > 0 && !isLine) {
      const how = "不是合计的，请把客户、品名和单价写全再导入";
      const same = summed > 1 ? `正好是上面 ${summed} 单加起来` : "和上面一单一样";
      fail(row, `「${name}」的 ${sum} 元${same}，看不出是不是合计，没有导入；${how}`);
    } else {
      kept.push(row);
    }
  }
  return kept;
}
