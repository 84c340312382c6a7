import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { readSheetNumber, withoutUnit } from "../../importCells";
import { type ColumnMapping, normalizeHeader } from "./columns";
import type { ImportTable } from "./importTable";
import type { ImportRow } from "./rows";

// Whether a figure is that of a piece, of a line or of a whole order: its head may leave it open, and the other figures of
// the sheet prove it.

export const isSame = (a: number, b: number) => Math.abs(roundMoney(a - b)) <= MONEY_EPSILON;

export const figuresOf = ({ rows, values = rows }: ImportTable, column: number | undefined): readonly number[] =>
  values.map((cells) => (column === undefined ? 0 : (readSheetNumber(withoutUnit(cells[column] ?? "")) ?? 0)));

/** What tells two orders apart. */
const OWNERS = ["code", "legacyNo", "customerName", "businessDate"];

/**
 * The rows whose 金额 is that of their whole order: it is as tall as its lines, or stands beside the first or each of them
 * and is what all of them come to.
 */
export function findWholeAmounts(table: ImportTable, mapping: ColumnMapping): ReadonlySet<number> {
  const found = new Set<number>();
  const { qty, price, amount } = mapping;
  if (price === undefined || amount === undefined) return found;
  const { rows, reachedFromAbove = [] } = table;
  const [counts, prices, amounts] = [qty, price, amount].map((column) => figuresOf(table, column));
  const costOf = (index: number) => (counts?.[index] || 1) * (prices?.[index] ?? 0);
  const isTall = (index: number) => reachedFromAbove[index]?.includes(amount) ?? false;
  const cellOf = (index: number, key: string) => String(rows[index]?.[mapping[key] ?? -1] ?? "").trim();
  const goesOn = (index: number, first: number) =>
    costOf(index) > 0 &&
    [0, amounts?.[first]].includes(amounts?.[index]) &&
    OWNERS.every((key) => ["", cellOf(first, key)].includes(cellOf(index, key)));

  for (let first = 0; first < rows.length; first++) {
    const whole = amounts?.[first] ?? 0;
    let sum = costOf(first);
    if (whole <= 0 || sum <= 0 || (isSame(sum, whole) && !isTall(first + 1))) continue;
    let next = first + 1;
    while (next < rows.length && (isTall(next) || (sum < whole - MONEY_EPSILON && goesOn(next, first)))) {
      sum += costOf(next);
      next++;
    }
    if (next === first + 1 || !(isTall(first + 1) || isSame(sum, whole))) continue;
    for (let index = first; index < next; index++) if (amounts?.[index]) found.add(index);
    first = next - 1;
  }
  return found;
}

/** Whether two lines of one order have different sums there: what the whole order comes to is the same in each of them. */
function differsByLine({ rows, tabs = [] }: ImportTable, mapping: ColumnMapping, due: readonly number[]): boolean {
  const cellOf = (index: number, key: string) => String(rows[index]?.[mapping[key] ?? -1] ?? "").trim();
  const isSameOrder = (index: number, above: number) =>
    tabs[index] === tabs[above] && OWNERS.every((key) => ["", cellOf(above, key)].includes(cellOf(index, key)));
  return rows.some((_, index) => {
    const [sum, above] = [due[index] ?? 0, due[index - 1] ?? 0];
    const isNumbered = cellOf(index, "code") !== "" || cellOf(index, "legacyNo") !== "";
    return sum > 0 && above > 0 && !isSame(sum, above) && isNumbered && isSameOrder(index, index - 1);
  });
}

/**
 * Takes 应收金额 for what each line costs, where no other column has it and the sheet itself adds it up so or lines of one order
 * differ: most lists repeat there what the whole order comes to.
 */
export function readDueOfLines(table: ImportTable, mapping: ColumnMapping): ColumnMapping {
  const { totalAmount, ...others } = mapping;
  const { amount, price, code = -1, legacyNo = -1 } = mapping;
  const { rows, tabs = [], sums = [] } = table;
  if (totalAmount === undefined || (amount ?? price) !== undefined) return mapping;
  const due = figuresOf(table, totalAmount);
  const numbers = rows.map((row) => String(row[code] || row[legacyNo] || "").trim());
  const starts = new Set([0, ...sums.map(({ above }) => above)]);
  const proofs = { line: 0, order: 0 };
  for (const { above, cells } of sums) {
    const told = readSheetNumber(withoutUnit(cells[totalAmount] ?? "")) ?? 0;
    let [ofLines, ofOrders] = [0, 0];
    for (let index = above - 1; index >= 0 && told > 0 && tabs[index] === tabs[above - 1]; index--) {
      ofLines += due[index] ?? 0;
      if (!numbers[index] || numbers[index] !== numbers[index - 1]) ofOrders += due[index] ?? 0;
      if (isSame(ofLines, ofOrders) || !(starts.has(index) || tabs[index] !== tabs[index - 1])) continue;
      if (isSame(ofLines, told)) proofs.line++;
      if (isSame(ofOrders, told)) proofs.order++;
    }
  }
  const isOfLine = proofs.line === proofs.order ? differsByLine(table, mapping, due) : proofs.line > proofs.order;
  return isOfLine ? { ...others, amount: totalAmount } : mapping;
}

/**
 * Finds lines that cost more than quantity times price, where most others do not: one of the figures is mistyped. A sheet in
 * which most do has a measure that counts, too.
 */
export function watchOddSums() {
  const odd: { place: string; written: string }[] = [];
  let even = 0;
  return {
    look(rows: readonly ImportRow[]): void {
      for (const row of rows) {
        const [qty = 0, price = 0, amount = 0] = ["qty", "price", "amount"].map((key) => row.numberOrNone(key));
        const product = qty * price;
        if (product <= 0 || amount <= 0) continue;
        if (amount <= product + 1) even++;
        else odd.push({ place: row.place, written: `${qty} × ${price} 写的是 ${formatFixed(amount)}` });
      }
    },
    *tell(): Generator<string> {
      const [first] = odd;
      if (!first || odd.length >= even) return;
      yield `${odd.length} 行的金额比数量乘单价多（如${first.place}：${first.written}），按写的金额记，请核对`;
    },
  };
}

/** What a cost is of; nobody can tell where it is "unclear". */
export type CostBasis = "piece" | "line" | "unclear";

const PROFIT = /^(?!.*率).*(?:利润|毛利|盈利)/;
const COST_OF_LINE = /^总|(?:金额|合计|小计|总额|总计|总价)$/;
const COST_OF_PIECE = /价$|单位成本|每/;
/** A cost that were that of so many pieces would be next to nothing. */
const MANY = 10;

/** Many books write what the whole line cost below 成本: times the quantity, it would be a loss of thousands. */
export function findCostBasis(table: ImportTable, mapping: ColumnMapping): CostBasis {
  const head = normalizeHeader(table.headers[mapping.cost ?? -1] ?? "");
  const profit = table.headers.findIndex((text) => PROFIT.test(normalizeHeader(text)));
  const [costs, counts, prices, amounts, totals, profits] = [
    ...[mapping.cost, mapping.qty, mapping.price, mapping.amount, mapping.totalAmount],
    ...[profit < 0 ? undefined : profit],
  ].map((column) => figuresOf(table, column));
  const proofs = { piece: 0, line: 0 };
  const hints = { piece: 0, line: 0 };
  for (const [index, cost = 0] of costs?.entries() ?? []) {
    const count = counts?.[index] ?? 0;
    if (cost <= 0 || count <= 0 || count === 1) continue;
    const due = amounts?.[index] || count * (prices?.[index] ?? 0) || (totals?.[index] ?? 0);
    const earned = profits?.[index];
    if (earned) {
      const leaves = (spent: number) => [due, totals?.[index] ?? 0].some((sum) => isSame(sum - spent, earned));
      if (leaves(cost)) proofs.line++;
      else if (leaves(cost * count)) proofs.piece++;
    }
    if (cost * count > due + MONEY_EPSILON) hints.line++;
    else if (count >= MANY) hints.piece++;
  }
  if (proofs.piece !== proofs.line) return proofs.line > proofs.piece ? "line" : "piece";
  if (COST_OF_LINE.test(head)) return "line";
  if (COST_OF_PIECE.test(head)) return "piece";
  if (hints.piece !== hints.line) return hints.line > hints.piece ? "line" : "piece";
  const isOpen = costs?.some((cost, index) => cost > 0 && ![0, 1].includes(counts?.[index] ?? 0));
  return isOpen ? "unclear" : "piece";
}
