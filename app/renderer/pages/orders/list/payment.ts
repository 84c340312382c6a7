import { refuseMoneyDay, todayDate } from "../../../core/basics/dates";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { choosePayMethod, findDefaultAccountId } from "../../../core/cashFlow";
import {
  checkWipeWriteOff,
  forgivenAmount,
  isPending,
  isWithinWipeCap,
  netReceived,
  WIPE_CAP,
} from "../../../core/orderMath";
import { bookPayment, moneyByMethod, movesNoMoney, type PaymentMark, refuseForGivenUp } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { User } from "../../../core/records/user";
import { DIFF_KIND_OPTIONS, type DiffKind, MONEY_EPSILON, PAY_METHODS } from "../../../core/vocabulary";

// Collecting what is left of a stored order.

/** How the money moves, as an order proposes it. */
export interface PayChoice {
  payMethod: string;
  accountId: string;
}

/** The order's own way of paying; one that was on credit has none yet, however another program called that. */
export function proposePayChoice(order: Order, accounts: readonly Account[]): PayChoice {
  const isKnown = PAY_METHODS.some((method) => method === order.payMethod);
  const hasNone = movesNoMoney(order.payMethod) || (!isKnown && netReceived(order) <= MONEY_EPSILON);
  const payMethod = hasNone ? "微信" : order.payMethod;
  const own = accounts.find(({ id, active }) => active && id === order.accountId)?.id ?? "";
  // The account of an order on credit is the one of whatever was chosen before that.
  if (hasNone) return choosePayMethod({ payMethod, accountId: own }, payMethod, accounts);
  return { payMethod, accountId: own || findDefaultAccountId(payMethod, accounts) };
}

/** What can be paid back, by each way in which the money came, the latest first: one refund leaves one account. */
export function refundParts(order: Order, accounts: readonly Account[]): (PayChoice & { amount: Money })[] {
  const received = netReceived(order);
  const ways = [...moneyByMethod(order)].filter(([, amount]) => amount > MONEY_EPSILON);
  const [[latest] = [order.payMethod]] = ways;
  const parts = ways.length > 1 ? ways : [[latest, received] as const];
  return parts.map(([payMethod, amount]) => {
    const isOwn = payMethod === order.payMethod;
    const paid = isOwn ? order : order.payments?.filter((payment) => payment.payMethod === payMethod).at(-1);
    const accountId = paid?.accountId ?? "";
    const choice = proposePayChoice({ ...order, payMethod, accountId }, accounts);
    return { ...choice, amount: Math.min(amount, received) };
  });
}

export interface CollectForm extends PayChoice {
  amount: Money;
  /** When it came in: perhaps before the drawer was counted. */
  date: DateText;
  /** The user has chosen the account: it no longer follows the pay method. */
  isAccountChosen: boolean;
  /** What becomes of the difference that the amount leaves open. */
  decision: "wipe" | "keep" | null;
  kind: DiffKind;
  wipeReason: string;
  note: string;
}

export const collectForm = (order: Order, accounts: readonly Account[]): CollectForm => ({
  amount: order.unpaidAmount,
  date: todayDate(),
  ...proposePayChoice(order, accounts),
  isAccountChosen: false,
  decision: null,
  kind: "",
  wipeReason: "",
  note: "",
});

/** Another amount leaves another difference: what was forgiven was the one before. */
export const enterAmount = (form: CollectForm, amount: Money): CollectForm => ({
  ...form,
  amount,
  decision: form.decision === "wipe" ? null : form.decision,
});

/** What an amount does to the open part of the order, and whether the rest may be forgiven. */
export function splitAmount(
  order: Order,
  { amount, decision }: Pick<CollectForm, "amount" | "decision">,
  isOwner: boolean,
) {
  const unpaid = order.unpaidAmount;
  const given = roundMoney(amount);
  const rest = roundMoney(unpaid - given);
  const paid = Math.min(Math.max(given, 0), unpaid);
  // Small remainders forgiven one after another count together.
  const needsReason = !isWithinWipeCap(forgivenAmount(order) + rest);
  return {
    /** Negative when the customer gives more than is open. */
    rest,
    /** What is booked. */
    paid,
    /** Goes back to the customer and is never booked. */
    change: Math.max(0, roundMoney(given - unpaid)),
    unpaidAfter: decision === "wipe" ? 0 : Math.max(0, rest),
    needsReason,
    wipeAllowed: paid > MONEY_EPSILON && (!needsReason || isOwner),
    wipeBlockedHint:
      paid <= MONEY_EPSILON
        ? "实收为 0 时不能抹零结清；请选择「算欠款」或先登记部分收款"
        : `差额超过 ${formatMoney(WIPE_CAP)} 元，需店长操作才能抹零；当前只能记为欠款`,
  };
}

export const NO_DECISION = "请先选好这笔差额怎么算：算抹零 还是 算欠款";

/** What becomes of the rest. Whoever may not forgive it has nothing to choose: it stays a debt. */
export const decisionOf = (
  { decision }: Pick<CollectForm, "decision">,
  { paid, wipeAllowed }: Pick<ReturnType<typeof splitAmount>, "paid" | "wipeAllowed">,
): CollectForm["decision"] => decision ?? (paid > MONEY_EPSILON && !wipeAllowed ? "keep" : null);

/** Why no payment of this user goes on the order: the owner has approved it, perhaps since the dialog was opened. */
export const refuseApproved = (order: Order, isOwner: boolean): string =>
  isOwner || isPending(order) ? "" : `单据 ${order.code} 已审核，员工不能再收款；钱已经收了的，请店长来登记`;

export interface Collected {
  order: Order;
  paid: Money;
  /** What goes back to the customer. */
  change: Money;
  /** For the log. */
  reason: string;
  /** For the user. */
  done: string;
}

/** The order with the payment booked on it, or why it cannot be. */
export function collect(
  order: Order,
  form: CollectForm,
  user: User | null,
  mark: PaymentMark,
): Collected | { refusal: string } {
  const isOwner = user?.role === "owner";
  const split = splitAmount(order, form, isOwner);
  const { rest, paid, change } = split;
  const approved = refuseApproved(order, isOwner);
  if (approved) return { refusal: approved };
  if (form.amount < 0) return { refusal: "结算金额不能为负" };
  const wrongDay = refuseMoneyDay(form.date, "收款日期", order.businessDate);
  if (wrongDay) return { refusal: wrongDay };
  if (order.unpaidAmount <= MONEY_EPSILON) return { refusal: "该单据已结清，无需收款" };
  const givenUp = refuseForGivenUp(order, change);
  if (givenUp) return { refusal: givenUp };
  if (movesNoMoney(form.payMethod) && paid > MONEY_EPSILON) {
    return { refusal: `结算方式是「${form.payMethod}」，没有钱进账；请选择实际到账方式` };
  }
  const decision = rest > MONEY_EPSILON ? decisionOf(form, split) : "none";
  if (!decision) return { refusal: NO_DECISION };
  if (decision === "wipe" && paid <= MONEY_EPSILON) {
    return { refusal: "实收为 0 时不能抹零结清，请选择「算欠款」或先登记部分收款" };
  }

  const wiped = decision === "wipe" ? rest : 0;
  const receivedAmount = roundMoney(order.receivedAmount + paid);
  const previousWipeAmount = roundMoney(order.wipeAmount);
  const wipeAmount = roundMoney(previousWipeAmount + wiped);
  const check = checkWipeWriteOff({
    totalAmount: order.totalAmount,
    receivedAmount,
    wipeAmount,
    previousWipeAmount,
    writeOffAmount: order.writeOffAmount,
    previousWriteOffAmount: order.writeOffAmount,
    setOffs: order.setOffs,
    refunds: order.refunds,
  });
  const wipeReason = form.wipeReason.trim();
  if (!check.ok) return { refusal: check.error };
  if (check.requiresOwner && !isOwner) return { refusal: "抹零超过 1 元需店长操作；当前只能记为欠款" };
  if (check.requiresWipeReason && !wipeReason) return { refusal: "抹零超过 1 元请填写原因" };

  const { createdAt } = mark;
  const payment = {
    ...mark,
    date: form.date,
    amount: paid,
    payMethod: form.payMethod,
    accountId: form.accountId,
    kind: decision === "keep" ? form.kind : "",
    diff: decision === "keep" ? rest : 0,
    note: form.note.trim(),
  };
  const collected: Order = {
    ...bookPayment(order, payment, user, wiped),
    wipeAmount,
    ...(wiped > MONEY_EPSILON && wipeReason && { wipeReason }),
    ...(user && check.requiresWipeReason && { wipeApprovedBy: user.id, wipeApprovedAt: createdAt }),
  };
  const { unpaidAmount } = collected;
  return { order: collected, paid, change, ...tell(decision, { paid, wiped, unpaidAmount, kind: form.kind, order }) };
}

interface Told {
  paid: Money;
  wiped: Money;
  unpaidAmount: Money;
  kind: DiffKind;
  order: Order;
}

function tell(decision: "wipe" | "keep" | "none", told: Told): Pick<Collected, "reason" | "done"> {
  const paid = formatMoney(told.paid);
  const wiped = formatMoney(told.wiped);
  const unpaid = formatMoney(told.unpaidAmount);
  const kind = DIFF_KIND_OPTIONS.find(({ value }) => value === told.kind)?.label;
  const chosenKind = told.kind && `（${kind}）`;
  switch (decision) {
    case "wipe":
      return {
        reason: `登记收款 ${paid} 元，自动抹零 ${wiped} 元（应收不变）`,
        done: `已收款 ${paid}，自动抹零 ${wiped}，单据已结清（应收仍为 ${formatMoney(told.order.totalAmount)}）`,
      };
    case "keep":
      return {
        reason: `登记收款 ${paid} 元（部分结算 · ${kind}，未结 ${unpaid} 元）`,
        done: `已收款 ${paid}${chosenKind}，还剩未结 ${unpaid}`,
      };
    case "none":
      return { reason: `登记收款 ${paid} 元，未结 ${unpaid} 元`, done: `已登记收款 ${paid}，未结 ${unpaid}` };
  }
}
