import { holdsNoMoney } from "./orderRows";
import { goodsIn } from "./otherMoney";
import type { ImportRow } from "./rows";

const OF_ORDER: readonly string[] = ["customerName", "businessDate"];

/** The row with the customer and day of the one above. */
const continueOrder = (row: ImportRow, above: ImportRow): ImportRow => {
  const rowOf = (key: string) => (OF_ORDER.includes(key) ? above : row);
  return {
    ...row,
    text: (key) => rowOf(key).text(key),
    value: (key) => rowOf(key).value(key),
    date: (key, fallback) => rowOf(key).date(key, fallback),
    dateOrNone: (key) => rowOf(key).dateOrNone(key),
  };
};

/**
 * Goods below an order are the same customer's where neither customer nor day stands beside them. In a book that has its days once,
 * or its walk-ins without a name, they may be anybody's, and beside numbers they are lines of one order. `continued` gets the places.
 */
export function nameContinuedRows(rows: readonly ImportRow[], continued: string[]): readonly ImportRow[] {
  const isNamed = (row: ImportRow) => row.text("customerName") !== "";
  const isTogether = rows.every(
    (row) => !row.text("code") && !row.text("legacyNo") && isNamed(row) === (row.text("businessDate") !== ""),
  );
  if (!isTogether) return rows;
  let above: ImportRow | undefined;
  return rows.map((row) => {
    if (isNamed(row)) above = row;
    if (isNamed(row) || !above || above.tab !== row.tab || !goodsIn(row) || holdsNoMoney(row)) return row;
    continued.push(row.place);
    return continueOrder(row, above);
  });
}
