import { formatFixed } from "../../../core/basics/numbers";
import { compareTexts, foldName, trimmed } from "../../../core/basics/texts";
import { isA, type Piece, textOf } from "../../../core/reading/pieces";
import type { Expense } from "../../../core/records/money";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { costIn, findAmount, tellsAmount } from "../../answers/intents/spendingText";

// Which of the booked expenses a sentence speaks of.

export const newestFirst = (expenses: readonly Expense[]) =>
  [...expenses].sort((a, b) => compareTexts(b.createdAt, a.createdAt));

/** As the user knows it. */
export const nameOf = ({ payee, category, date, amount }: Expense) =>
  trimmed(`${payee} ${category} ${date} ${formatFixed(amount)} 元`);

/** Those of this cost or payee, the newest first. */
function expensesNamed(pieces: readonly Piece[], expenses: readonly Expense[]): Expense[] {
  const text = textOf(pieces);
  const category = costIn(text);
  const isPaidTo = ({ payee }: Expense) => trimmed(payee) !== "" && foldName(text).includes(foldName(payee));
  const paidTo = expenses.filter(isPaidTo);
  return newestFirst(paidTo.length > 0 ? paidTo : expenses.filter((expense) => expense.category === category));
}

const daysIn = (pieces: readonly Piece[]) => pieces.flatMap((piece) => ("range" in piece && piece.range) || []);

/** What is searched where nothing fits: 设备维修 2027-02 for last month's. Empty where the words name neither cost nor days. */
export function searchedAs(pieces: readonly Piece[]): string {
  const [{ from = "", to = "" } = {}] = daysIn(pieces);
  const common = [...from].findIndex((character, place) => character !== to[place]);
  return trimmed(`${costIn(textOf(pieces)) ?? ""} ${common < 0 ? from : from.slice(0, common).replace(/-$/, "")}`);
}

/** 昨天文具店那笔五十六的 */
export function findExpense(pieces: readonly Piece[], expenses: readonly Expense[]): Expense | undefined {
  // 三月份的水电费今天付清了
  const [days] = daysIn(pieces);
  const named = expensesNamed(pieces, expenses).filter(({ date }) => !days || (days.from <= date && date <= days.to));
  const sums = pieces.filter(isA("money", "number", "count"));
  // 那笔快递费是26，不是36 is none of 83.
  return sums.length === 0 ? named[0] : named.find(({ amount }) => sums.some(({ value }) => value === amount));
}

/**
 * 供电公司那笔今天付掉了: the bills that were booked and not paid yet. A later day is the one on which they were paid, and an
 * earlier one speaks of another bill.
 */
export function findBills(pieces: readonly Piece[], expenses: readonly Expense[]): Expense[] {
  const paid = findAmount(pieces);
  const supplier = pieces.find(isA("supplier"));
  const open = expenses.filter(
    ({ settled, amount, date, payee }) =>
      settled === false &&
      (!supplier || supplier.meant.includes(payee)) &&
      ((paid === null && !tellsAmount(pieces)) || (paid !== null && Math.abs(amount - paid) <= MONEY_EPSILON)) &&
      daysIn(pieces).every(({ to }) => date <= to),
  );
  return expensesNamed(pieces, open);
}
