import { roundMoney, toNumber } from "./numbers";
import type { Order } from "./records/order";
import { IMPORT_PAYMENT_NOTE } from "./vocabulary";

/** The money that customers paid on the orders of an import since: undoing it would delete that too. */
export function findLaterPayments(orders: readonly Order[], batchId: string) {
  const paid = orders
    .filter(({ importBatchId }) => importBatchId === batchId)
    .map(({ payments }) => (payments ?? []).filter(({ note }) => note !== IMPORT_PAYMENT_NOTE))
    .filter((payments) => payments.length > 0);
  return { orders: paid.length, amount: roundMoney(paid.flat().reduce((sum, each) => sum + toNumber(each.amount), 0)) };
}
