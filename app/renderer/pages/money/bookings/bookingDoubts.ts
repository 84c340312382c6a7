import { formatMoney, roundMoney, sumMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { type Booking, partyOf } from "../../../core/bookings";
import { customerNameNow } from "../../../core/customers";
import { isUnpaid } from "../../../core/orderMath";
import type { Customer } from "../../../core/records/customer";
import type { Expense, Income } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { Purchase } from "../../../core/records/purchasing";
import { WALK_IN } from "../../../core/vocabulary";

// What makes a new expense or income look like money that belongs elsewhere, or that is booked already.

/** Whether a party is called so in short: 得力 for 得力纸业. */
const isCalled = (party: string, typed: string) => typed.length > 1 && trimmed(party).startsWith(typed);

/** The names and what they owe or are owed together. */
const tellOwed = (owed: readonly { party: string; unpaidAmount: number }[]) => ({
  names: [...new Set(owed.map(({ party }) => party))].join("、"),
  sum: formatMoney(sumMoney(owed, ({ unpaidAmount }) => unpaidAmount)),
});

/** The same sum for the same party on the same day: rent is often entered again, and the first one stands in another month. */
export function doubtTwice(form: Booking, bookings: readonly Booking[]): string[] {
  const amount = roundMoney(form.amount);
  const other = bookings.find(
    (each) =>
      each.id !== form.id &&
      each.date === form.date &&
      roundMoney(each.amount) === amount &&
      partyOf(each) === partyOf(form),
  );
  if (!other || amount <= 0) return [];
  const party = partyOf(other) && `「${partyOf(other)}」的`;
  return [`${other.date} 已经记过${party}${other.category} ${formatMoney(amount)}（${other.code}），请核对。`];
}

/** Goods are booked as they are bought: paid as an expense, they cost twice and stay owed. */
export function doubtPayee(form: Expense, purchases: readonly Purchase[]): string[] {
  const payee = trimmed(form.payee);
  const isMeant = ({ supplierId, supplierName }: Purchase) =>
    (supplierId !== "" && supplierId === form.supplierId) || isCalled(supplierName, payee);
  const owed = purchases
    .filter((purchase) => isUnpaid(purchase) && isMeant(purchase))
    .map(({ supplierName, unpaidAmount }) => ({ party: supplierName, unpaidAmount }));
  if (owed.length === 0) return [];
  const { names, sum } = tellOwed(owed);
  return [`还欠「${names}」货款 ${sum}。付货款请记在「进货录入」的那张单上：记在这里，货款还是欠着。`];
}

/** A customer who pays a debt pays an order. `tellsSum` is for those who may know what is owed. */
export function doubtPayer(
  form: Income,
  orders: readonly Order[],
  customers: readonly Customer[],
  tellsSum: boolean,
): string[] {
  const payer = trimmed(form.payer);
  if (payer === WALK_IN) return [];
  const owed = orders
    .filter(isUnpaid)
    .map((order) => ({ party: customerNameNow(customers, order), unpaidAmount: order.unpaidAmount }))
    .filter(({ party }) => isCalled(party, payer));
  if (owed.length === 0) return [];
  const { names, sum } = tellOwed(owed);
  return [
    `「${names}」还有没结清的单据${tellsSum ? `，共 ${sum}` : ""}。收欠款请到「账目单据」点「收款」：记在这里，客户还是欠着。`,
  ];
}
