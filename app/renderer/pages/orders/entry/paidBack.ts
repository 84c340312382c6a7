import { datePart } from "../../../core/basics/dates";
import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import { recomputeOrderPayment } from "../../../core/orderMath";
import { cashIn, movesNoMoney, ownAccountOf, settledPayments } from "../../../core/payments";
import type { DateText } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order, Refund } from "../../../core/records/order";
import type { User } from "../../../core/records/user";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { type PayChoice, refundParts } from "../list/payment";
import { withoutReleased } from "./buildOrder";

// An edit that leaves less money on an order of an earlier day: paid back now, it leaves today's books and not that day's.

/** How money would go back to the customer now. */
export interface ProposedPayBack extends PayChoice {
  /** On which it came in. */
  day: DateText;
  /** Rather than that it never came in. */
  isLikely: boolean;
}

/** The first day whose money the edit would make less: an order may have been paid long after its own day. */
function dayOfLess(before: Order, edited: Order): DateText {
  const { businessDate } = before;
  const sumOn = (order: Order, day: DateText) =>
    sumMoney(settledPayments(order, ""), ({ date, amount }) => (date === day ? amount : 0));
  const stored = withoutReleased(before, edited);
  const days = settledPayments(stored, "").map(({ date }) => date);
  const isLess = (day: DateText) => sumOn(stored, day) > sumOn({ ...edited, businessDate }, day) + MONEY_EPSILON;
  return days.filter(isLess).sort()[0] || datePart(businessDate);
}

/** How the money of the edit would go back: the way that was chosen with it, else one by which as much came in. */
export function proposePayBack(stored: Order, edited: Order, accounts: readonly Account[]): ProposedPayBack {
  const { payMethod, accountId } = edited;
  const isChosen = !movesNoMoney(payMethod) && accountId !== "" && ownAccountOf(edited) !== ownAccountOf(stored);
  const less = roundMoney(cashIn(stored) - cashIn(edited));
  const parts = refundParts(stored, accounts);
  const part = parts.find(({ amount }) => amount >= less) ?? parts[0];
  return {
    payMethod: isChosen || !part ? payMethod : part.payMethod,
    accountId: isChosen || !part ? accountId : part.accountId,
    day: dayOfLess(stored, edited),
    isLikely: edited.unpaidAmount <= stored.unpaidAmount + MONEY_EPSILON,
  };
}

/**
 * The edited order with the money that it would hold less paid back now: what came in stays on its day and account. The
 * customer owes what they would owe without it.
 */
export function payBackNow(
  stored: Order,
  edited: Order,
  how: PayChoice & Pick<Refund, "id">,
  user: Pick<User, "id" | "name"> | null,
): Order {
  const amount = roundMoney(cashIn(stored) - cashIn(edited));
  const { updatedAt: createdAt } = edited;
  const refund: Refund = {
    id: how.id,
    date: datePart(createdAt),
    amount,
    accountId: how.accountId,
    payMethod: how.payMethod,
    reason: edited.totalAmount < stored.totalAmount ? "改单减价" : "改单退款",
    // Where the lower price leaves nothing open, the customer is let off it also if another computer's order wins over the edit.
    ...(edited.unpaidAmount > MONEY_EPSILON && { owedAgain: amount }),
    operatorId: user?.id ?? edited.operatorId,
    operatorName: user?.name ?? edited.operatorName,
    createdAt,
  };
  const paidBack = recomputeOrderPayment(edited, {
    payMethod: stored.payMethod,
    accountId: stored.accountId,
    payments: withoutReleased(stored, edited).payments,
    refunds: [...(edited.refunds ?? []), refund],
    receivedAmount: edited.receivedAmount + amount,
  });
  return { ...paidBack, updatedAt: createdAt };
}
