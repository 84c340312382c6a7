import { isDeletedAccount } from "../../../core/accounts";
import { datePart, isSoundDay, refuseMoneyDay, todayDate } from "../../../core/basics/dates";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { isUnpaid } from "../../../core/orderMath";
import { bookPayment, refuseForGivenUp } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { User } from "../../../core/records/user";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import type { PaymentDraft } from "../../answers/assistantReply";

export type ConfirmedPayment = Pick<
  PaymentDraft,
  "amount" | "date" | "payMethod" | "accountId" | "note" | "mark" | "proofs"
>;

interface AppliedPayment {
  order: Order;
  /** What is booked. */
  got: Money;
  /** More than was owed: it goes back to the customer and is not booked. */
  overpay: Money;
  remaining: Money;
}

/** What is to become of money beyond what the order owed: nobody gives change out of the drawer for a transfer. */
export const tellOverpaid = (payMethod: string, more: Money) =>
  payMethod === "现金"
    ? `多出的 ${formatMoney(more)} 元按找零处理，不入账。`
    : `多出的 ${formatMoney(more)} 元不入账：请到「账目单据」登记到另一张单，或到「客户档案」点「预存」存起来。`;

/** The order with the payment booked on it, or why it cannot be. */
export function applyPaymentToOrder(
  order: Order,
  { amount: given, date, payMethod: method, accountId, note, mark, proofs }: ConfirmedPayment,
  user: Pick<User, "id" | "name"> | null,
  accounts: readonly Account[],
): AppliedPayment | { refusal: string } {
  const unpaid = roundMoney(order.unpaidAmount);
  const amount = roundMoney(given);
  if (!isUnpaid({ unpaidAmount: unpaid })) return { refusal: "这张单已经结清，无需收款" };
  if (!(amount > 0)) return { refusal: "收款金额必须大于 0" };
  const got = Math.min(amount, unpaid);
  const overpay = roundMoney(amount - got);
  const givenUp = refuseForGivenUp(order, overpay);
  if (givenUp) return { refusal: givenUp };
  const day = isSoundDay(date) ? datePart(date) : todayDate();
  const wrongDay = refuseMoneyDay(day, "到账日期", order.businessDate);
  if (wrongDay) return { refusal: wrongDay };
  const remaining = roundMoney(unpaid - got);
  const payMethod = method || order.payMethod || "微信";
  // The order's account holds the money that came the same way, no other; it may have been deleted while nothing was paid.
  const isOwnWay = order.payMethod === payMethod && !isDeletedAccount(order.accountId, accounts);
  const payment = {
    ...mark,
    date: day,
    amount: got,
    payMethod,
    accountId: accountId || (isOwnWay ? order.accountId : ""),
    kind: "" as const,
    diff: remaining > MONEY_EPSILON ? remaining : 0,
    note: note.slice(0, 120),
    ...(proofs && { proofs }),
  };
  return { order: bookPayment(order, payment, user), got, overpay, remaining };
}
