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

/** Records are values: one that did not change keeps its entries, so a save works out those of one record only. */
function remembered<Item extends object>(entriesOf: (record: Item) => LedgerEntry[]) {
  const known = new WeakMap<Item, LedgerEntry[]>();
  return (record: Item) => {
    let entries = known.get(record);
    if (!entries) {
      entries = entriesOf(record);
      known.set(record, entries);
    }
    return entries;
  };
}

/** Gives the shop's cash flow, worked out when somebody asks and again only after one of its lists has changed. */
export function createCashFlow(): (lists: Sources) => readonly LedgerEntry[] {
  const ofOrder = remembered(orderLedgerEntries);
  const ofPurchase = remembered(purchaseLedgerEntries);
  const ofExpense = remembered(expenseLedgerEntries);
  const ofIncome = remembered(incomeLedgerEntries);
  const ofPrepay = remembered(prepayLedgerEntries);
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
