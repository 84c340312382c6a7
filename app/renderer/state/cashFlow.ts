import { rememberEach } from "../core/basics/rememberEach";
import {
  expenseLedgerEntries,
  incomeLedgerEntries,
  orderLedgerEntries,
  prepayLedgerEntries,
  purchaseLedgerEntries,
} from "../core/cashFlow";
import type { LedgerEntry } from "../core/records/money";
import type { RecordLists } from "./appState";

type Sources = Pick<RecordLists, "orders" | "purchases" | "expenses" | "incomes" | "prepays">;

/** Gives the shop's cash flow, worked out when somebody asks and again only after one of its lists has changed. */
export function createCashFlow(): (lists: Sources) => readonly LedgerEntry[] {
  // A save works out the entries of one record only.
  const ofOrder = rememberEach(orderLedgerEntries);
  const ofPurchase = rememberEach(purchaseLedgerEntries);
  const ofExpense = rememberEach(expenseLedgerEntries);
  const ofIncome = rememberEach(incomeLedgerEntries);
  const ofPrepay = rememberEach(prepayLedgerEntries);
  let last: Sources | undefined;
  let cashFlow: readonly LedgerEntry[] = [];

  return (lists) => {
    const { orders, purchases, expenses, incomes, prepays } = lists;
    const isSame =
      last?.orders === orders &&
      last.purchases === purchases &&
      last.expenses === expenses &&
      last.incomes === incomes &&
      last.prepays === prepays;
    if (isSame) return cashFlow;
    last = { orders, purchases, expenses, incomes, prepays };
    cashFlow = [
      ...orders.flatMap(ofOrder),
      ...purchases.flatMap(ofPurchase),
      ...expenses.flatMap(ofExpense),
      ...incomes.flatMap(ofIncome),
      ...prepays.flatMap(ofPrepay),
    ];
    return cashFlow;
  };
}
