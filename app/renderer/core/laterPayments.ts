import { formatMoney, roundMoney, sumMoney } from "./basics/numbers";
import { findBuyers } from "./importRollback";
import { activeRefunds } from "./orderMath";
import { settledPayments } from "./payments";
import type { Money } from "./records/common";
import type { Customer } from "./records/customer";
import type { Order, OrderPayment } from "./records/order";
import type { Product } from "./records/product";
import type { Purchase } from "./records/purchasing";
import { isRepayment } from "./repayments";
import { IMPORT_PAYMENT_NOTE } from "./vocabulary";

/** The money that customers paid on the orders of an import since: undoing it would delete that too. */
export function findLaterPayments(orders: readonly Order[], batchId: string) {
  const isLater = ({ id, amount, note }: OrderPayment) =>
    id && amount > 0 && (isRepayment({ id }) || !note?.startsWith(IMPORT_PAYMENT_NOTE));
  const paid = orders.flatMap((order) => {
    if (order.importBatchId !== batchId) return [];
    // What was taken back since is in the log of payments still.
    const amount = sumMoney(settledPayments(order, "").filter(isLater), (payment) => payment.amount);
    return amount > 0 ? { name: order.customerName, amount } : [];
  });
  const payers = new Map<string, Money>();
  for (const { name, amount } of paid) payers.set(name, roundMoney((payers.get(name) ?? 0) + amount));
  return { orders: paid.length, amount: sumMoney(paid, ({ amount }) => amount), payers };
}

const MOST_PAYERS = 5;

/** Whose money that is, and how much of each. */
export function tellPayers({ payers }: Pick<ReturnType<typeof findLaterPayments>, "payers">): string {
  const told = [...payers].slice(0, MOST_PAYERS).map(([name, amount]) => `${name} ${formatMoney(amount)} 元`);
  return told.join("、") + (payers.size > MOST_PAYERS ? `等 ${payers.size} 位` : "");
}

/** What customers got back since for the orders of an import, and the orders that an invoice was issued for. */
export function findLaterPapers(orders: readonly Order[], batchId: string) {
  const own = orders.filter(({ importBatchId }) => importBatchId === batchId);
  const refunded = own
    .map((order) => activeRefunds(order).filter(({ reason }) => !reason.includes(IMPORT_PAYMENT_NOTE)))
    .filter((refunds) => refunds.length > 0);
  return {
    refunds: { orders: refunded.length, amount: sumMoney(refunded.flat(), ({ amount }) => amount) },
    invoiced: own.filter(({ invoiceStatus }) => invoiceStatus === "issued"),
  };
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
