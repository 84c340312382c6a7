import { sumMoney } from "./basics/numbers";
import { orderLedgerEntries } from "./cashFlow";
import { findBuyers, findLaterCorrections } from "./importRollback";
import type { Money } from "./records/common";
import type { Customer } from "./records/customer";
import type { ImportBatch } from "./records/importBatch";
import type { Order } from "./records/order";
import type { Product } from "./records/product";
import type { Purchase } from "./records/purchasing";
import { IMPORT_PAYMENT_NOTE } from "./vocabulary";

/** The money that customers paid on the orders of an import since: undoing it would delete that too. */
export function findLaterPayments(orders: readonly Order[], batchId: string) {
  const paid = orders
    .filter(({ importBatchId }) => importBatchId === batchId)
    .map(({ payments }) => (payments ?? []).filter(({ note }) => note !== IMPORT_PAYMENT_NOTE))
    .filter((payments) => payments.length > 0);
  return { orders: paid.length, amount: sumMoney(paid.flat(), ({ amount }) => amount) };
}

/** The customers of an import who have other orders than its own: undoing it leaves them. */
export function findLaterBuyers(customers: readonly Customer[], orders: readonly Order[], batchId: string): Customer[] {
  const buyers = findBuyers(
    customers,
    orders.filter((order) => order.importBatchId !== batchId),
  );
  return customers.filter(({ id, importBatchId }) => importBatchId === batchId && buyers.has(id));
}

/** The goods of an import that were sold or came in since: undoing it takes their prices and what is in stock. */
export function findLaterGoods(
  products: readonly Product[],
  orders: readonly Order[],
  purchases: readonly Purchase[],
  batchId: string,
): Product[] {
  const sold = orders.filter(({ importBatchId }) => !importBatchId);
  const moved: readonly { items?: readonly { productId: string }[] }[] = [...sold, ...purchases];
  const ids = new Set(moved.flatMap(({ items = [] }) => items.map(({ productId }) => productId)));
  return products.filter(({ id, importBatchId }) => importBatchId === batchId && ids.has(id));
}

/**
 * The money of an import's orders on accounts whose balance was imported after them. The opening balances were worked out
 * with these orders in the ledger: without them the accounts hold that much less.
 */
export function findCountedMoney(orders: readonly Order[], batchId: string, batches: readonly ImportBatch[]): Money {
  const batch = batches.find(({ id }) => id === batchId);
  if (!batch) return 0;
  const corrected = new Set(
    findLaterCorrections(batch, batches).flatMap(({ accountBefore }) => accountBefore.map(({ id }) => id)),
  );
  const entries = orders
    .filter(({ importBatchId }) => importBatchId === batchId)
    .flatMap(orderLedgerEntries)
    .filter(({ accountId }) => corrected.has(accountId));
  return sumMoney(entries, ({ direction, amount }) => (direction === "in" ? amount : -amount));
}
