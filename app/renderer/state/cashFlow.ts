import { eachInPieces, type Pieces, rememberPieces } from "../core/basics/pieces";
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

/**
 * Gives the shop's cash flow, worked out when somebody asks and again only after one of its lists has changed; `ahead` works
 * it out in pieces before.
 */
export function createCashFlow() {
  // A save works out the entries of one record only.
  const ofOrder = rememberEach(orderLedgerEntries);
  const ofPurchase = rememberEach(purchaseLedgerEntries);
  const ofExpense = rememberEach(expenseLedgerEntries);
  const ofIncome = rememberEach(incomeLedgerEntries);
  const ofPrepay = rememberEach(prepayLedgerEntries);
  const flowOf = rememberPieces(function* (
    orders: Sources["orders"],
    purchases: Sources["purchases"],
    expenses: Sources["expenses"],
    incomes: Sources["incomes"],
    prepays: Sources["prepays"],
  ): Pieces<readonly LedgerEntry[]> {
    const flow: LedgerEntry[] = [];
    yield* eachInPieces(orders, (order) => flow.push(...ofOrder(order)));
    return flow.concat(
      purchases.flatMap(ofPurchase),
      expenses.flatMap(ofExpense),
      incomes.flatMap(ofIncome),
      prepays.flatMap(ofPrepay),
    );
  });
  const listsOf = ({ orders, purchases, expenses, incomes, prepays }: Sources) =>
    [orders, purchases, expenses, incomes, prepays] as const;
  return Object.assign((sources: Sources) => flowOf(...listsOf(sources)), {
    ahead: (sources: Sources) => flowOf.ahead(...listsOf(sources)),
  });
}
