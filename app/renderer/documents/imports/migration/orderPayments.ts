import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import { MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import {
  isCancelled,
  isGift,
  isPaymentRemark,
  isSettledStatus,
  isUnpaidStatus,
  isVoidStatus,
  owedInText,
  paidInStatus,
  paidOnTop,
  saysRestPaid,
  wipedInText,
} from "./cells";
import { normalizeHeader } from "./columns";
import { DEPOSIT, HOW_OR_WHETHER, LEFT_TO_PAY } from "./kinds";
import { forgivenIn, type OrderAmounts, saysNoDebt, saysOwed, textIn, typedIn, wordIn } from "./orderCells";
import { addsWays } from "./paymentColumns";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

// What was paid for an order, forgiven and given up, from all that the sheet says of it.

/** What was paid for an order in a row of its own. */
export interface Deposit {
  amount: Money;
  /** Whether it names the goods. */
  isNamed: boolean;
}

/** What the sheet says of an order's payments besides its amounts. */
export interface Payments {
  isSettled: boolean;
  /** What is still owed; nothing where the sheet does not say. */
  owed: Money | undefined;
  /** All that was paid, and not only a deposit; nothing where the sheet does not say. */
  paid: Money | undefined;
  /** What became of the rest where no sum says it. */
  forgiven: ReturnType<typeof forgivenIn>;
  /** The sum that settled the order, as far as the sheet says so. */
  closing: Money;
}

const isHeadOf = (heads: RegExp, { headOf }: PreviewBuild, key: string) => heads.test(normalizeHeader(headOf(key)));

/** Whether the sheet tells of a deposit and of no other payment. */
export const hasOnlyDeposits = (build: PreviewBuild) => isHeadOf(DEPOSIT, build, "received");

/** The column whose words say whether an order was paid: that of the state, else the sums' own. */
export const wordKeyIn = (
  build: PreviewBuild,
  rows: readonly ImportRow[],
): "status" | "received" | "payMethod" | undefined => {
  if (textIn(rows, "status")) return "status";
  if (!hasOnlyDeposits(build) && wordIn(rows)) return "received";
  const howPaid = textIn(rows, "payMethod");
  const isWord = isHeadOf(HOW_OR_WHETHER, build, "payMethod") && (isUnpaidStatus(howPaid) || isPaymentRemark(howPaid));
  return isWord ? "payMethod" : undefined;
};

/** A tick below 定金 says nothing of the rest. Where no column tells it, many shops write 付清 or 抹零5 beside the order. */
export function statusIn(build: PreviewBuild, rows: readonly ImportRow[]): string {
  const key = wordKeyIn(build, rows);
  const remark = textIn(rows, "remark");
  // Beside a further line, it is that one which was given up.
  const isOfAll = rows[0]?.text("remark") === remark;
  const isVoid = isCancelled(remark) && (remark.includes("作废") || !isSettledStatus(textIn(rows, "status")));
  if (isOfAll && isVoid) return remark;
  // Other lines of the order were sold.
  if (isGift(remark) && !rows.every((row) => isGift(row.text("remark")))) return textIn(rows, "status");
  if (key || textIn(rows, "unpaid")) return key === "received" ? wordIn(rows) : textIn(rows, key ?? "status");
  return isPaymentRemark(remark) || forgivenIn([], remark) || (isOfAll && remark.length < 4 && isVoidStatus(remark))
    ? remark
    : "";
}

/** The column that says what was left to pay, where none says whether it was paid since. */
export const findSilentRest = (build: PreviewBuild, rows: readonly ImportRow[]): string | undefined =>
  typedIn(rows, "unpaid") === undefined
    ? ["status", ...(textIn(rows, "status") ? [] : Object.keys(build.unread))].find(
        (key) => isHeadOf(LEFT_TO_PAY, build, key) && !!typedIn(rows, key),
      )
    : undefined;

/** The sum below 结清 or 尾款已付; a 1 there is a tick. */
function closingPaymentIn(build: PreviewBuild, rows: readonly ImportRow[]): Money {
  const sum = isHeadOf(LEFT_TO_PAY, build, "status") ? 0 : (typedIn(rows, "status") ?? 0);
  return sum > 1 ? sum : 0;
}

/**
 * Reads the payments and adds up what was received: beside 已付, a deposit may be a part of it or have come before it. `due`
 * is what the customer had to pay.
 */
export function readPayments(
  build: PreviewBuild,
  { first, rows }: { first: ImportRow; rows: readonly ImportRow[] },
  amounts: OrderAmounts,
  due: Money,
  status: string,
  { isDebtless, typedDebt }: { isDebtless: boolean; typedDebt: Money | undefined },
): Payments {
  const { warn, headOf } = build;
  const owing = textIn(rows, "unpaid");
  const isFree = isDebtless || saysNoDebt(owing);
  const owed = typedDebt ?? (isFree ? 0 : (owedInText(owing) ?? owedInText(status)));
  if (owing && owed === undefined && !saysOwed(owing)) {
    warn(first, `「${headOf("unpaid")}」写的「${owing}」看不出还欠多少，请核对`);
  }

  // 优惠20 may be off the sum already, unless it settles the order.
  const wiped = wipedInText(status);
  const isLast = [amounts.received, amounts.received + amounts.deposit].some(
    (paid) => roundMoney(due - paid) === wiped,
  );
  if (wiped > 0 && isLast) amounts.wipe ||= wiped;
  const most = roundMoney(due - Math.max(0, amounts.wipe) - Math.max(0, amounts.writeOff));
  // What was paid back may be taken off what came in: then both leave what is owed.
  const paidAtFirst = roundMoney(amounts.received + Math.max(0, amounts.refunded));
  if (paidAtFirst === roundMoney(most - Math.max(0, owed ?? 0))) amounts.received = paidAtFirst;

  const onlyDeposits = hasOnlyDeposits(build);
  const [deposit, received] = onlyDeposits ? [amounts.received, 0] : [amounts.deposit, amounts.received];
  if (onlyDeposits && deposit === 0 && isSettledStatus(textIn(rows, "received"))) {
    warn(first, `「${headOf("received")}」写的「${textIn(rows, "received")}」看不出收了多少，请核对`);
  }
  const open = roundMoney(most - Math.max(0, deposit) - Math.max(0, received));
  const isPaidOff = deposit + received > 0 && open > 0 && saysRestPaid(status, open, build.today);
  const lastPayment = isPaidOff ? 0 : closingPaymentIn(build, rows);
  const told = paidOnTop(status, due) || (received === 0 ? paidInStatus(status, due) : 0);
  const closing = isPaidOff ? open : lastPayment || told;
  const isSettled = isPaidOff || isSettledStatus(status);
  const forgiven = forgivenIn(rows, status);
  if (received === 0 && closing === 0 && (onlyDeposits || deposit > 0)) {
    // The rest was paid, too, and not forgiven.
    amounts.received = isSettled ? 0 : deposit;
    return { isSettled, owed, paid: undefined, forgiven, closing: 0 };
  }
  const expected = [0, amounts.discount, owed ?? 0].map((less) => roundMoney(most - Math.max(0, less)));
  const before = joinPayments(deposit, received, expected);
  if (before === undefined) {
    const [one, other] = [deposit, received].map((amount) => formatFixed(amount));
    const sum = formatFixed(received);
    warn(
      first,
      `「${headOf("deposit")}」${one} 和「${headOf("received")}」${other} 看不出是不是分开收的，按共收 ${sum} 元记，请核对`,
    );
  }
  const earlier = before ?? received;
  amounts.received =
    closing > 0 && earlier + closing > most + MONEY_EPSILON
      ? Math.max(earlier, closing)
      : roundMoney(earlier + closing);
  const paid = closing > 0 || (typedIn(rows, "received") !== undefined && !onlyDeposits) ? amounts.received : undefined;
  return { isSettled, owed, paid, forgiven, closing: lastPayment };
}

/** What both come to. Nothing where nobody can tell; `expected` are the sums that would leave no question. */
function joinPayments(deposit: Money, received: Money, expected: readonly Money[]): Money | undefined {
  if (deposit <= 0 || received <= 0) return roundMoney(deposit + received);
  const sum = roundMoney(deposit + received);
  const isExpected = (amount: Money) => expected.some((each) => Math.abs(each - amount) <= MONEY_EPSILON);
  if (isExpected(received) || sum > Math.max(...expected) + MONEY_EPSILON) return Math.max(deposit, received);
  return isExpected(sum) || received < deposit ? sum : undefined;
}

/**
 * What was paid, forgiven and given up, and what was paid beyond the order. The status counts where the sheet does not say how much.
 * A deposit in a row of its own pays what is left open for it.
 */
export function settle(
  { warn, headOf }: PreviewBuild,
  first: ImportRow,
  totalAmount: Money,
  amounts: OrderAmounts,
  { isSettled, owed, paid, forgiven }: Payments,
  deposit: Deposit | undefined,
) {
  const prepayAmount = roundMoney(Math.min(Math.max(0, amounts.prepayUsed), Math.max(0, totalAmount)));
  let receivedAmount = amounts.received;
  let wipeAmount = Math.max(0, amounts.wipe);
  const due = Math.max(0, totalAmount);
  let writeOffAmount = Math.min(Math.max(0, amounts.writeOff), due);
  // What was forgiven was not paid, nor was an order that is settled with nothing paid and nothing owed: a bad debt.
  const isWrittenOff = paid === 0 && owed === 0;
  if (receivedAmount === 0 && isSettled && !isWrittenOff && !forgiven) {
    receivedAmount = roundMoney(totalAmount - Math.min(wipeAmount + writeOffAmount, due));
  }
  const excess = Math.max(0, roundMoney(receivedAmount - due));
  receivedAmount = roundMoney(receivedAmount - excess);
  // Some programs count prepaid money among what was received, others beside it.
  const payable = roundMoney(totalAmount - wipeAmount - writeOffAmount);
  const withPrepaid = roundMoney(Math.max(0, receivedAmount) + prepayAmount);
  // What is still owed, or that nothing is, proves which.
  const isProven =
    (isSettled || owed !== undefined) &&
    Math.abs(roundMoney(withPrepaid + Math.max(0, owed ?? 0) - payable)) <= MONEY_EPSILON;
  const isBeside = isProven || receivedAmount < prepayAmount || addsWays(headOf("received"));
  if (prepayAmount > 0) {
    receivedAmount = Math.max(prepayAmount, isBeside ? Math.min(withPrepaid, payable) : receivedAmount);
  }
  const paidAhead = deposit?.amount ?? 0;
  const missing = roundMoney(due - Math.max(0, receivedAmount) - wipeAmount - writeOffAmount - Math.max(0, owed ?? 0));
  // Beside what is still owed, the row may say again what was paid ahead.
  const isSaidTwice = owed !== undefined && receivedAmount >= paidAhead && missing <= MONEY_EPSILON;
  // Nobody pays all of it ahead: that is another order's, unless it names the goods.
  const isInReceived = isSaidTwice && (deposit?.isNamed || (receivedAmount === paidAhead && paidAhead < due));
  if (isInReceived) receivedAmount = roundMoney(receivedAmount - paidAhead);
  const isLeftOut = (owed !== undefined || isSettled) && missing >= paidAhead;
  const leftForDeposit = isInReceived || isLeftOut ? paidAhead : 0;
  const restOf = (open = 0) =>
    roundMoney(due - Math.max(0, receivedAmount) - wipeAmount - writeOffAmount - leftForDeposit - open);
  if (forgiven && restOf() > MONEY_EPSILON) {
    const rest = restOf();
    if (forgiven === "wipe") wipeAmount = roundMoney(wipeAmount + rest);
    else writeOffAmount = roundMoney(writeOffAmount + rest);
    warn(first, `没收的 ${formatFixed(rest)} 元按${forgiven === "wipe" ? "抹零" : "坏账核销"}处理`);
  }
  // Nobody comes back for the 0.50 that a walk-in was let off.
  const isChange = first.text("customerName") === WALK_IN && owed === undefined && restOf() < 1;
  if (wipeAmount === 0 && (isSettled || isChange) && receivedAmount > 0 && restOf() > MONEY_EPSILON) {
    wipeAmount = restOf();
    warn(first, `${isSettled ? "状态为已结清" : "散客已付款"}但已收少于应收，差额按抹零处理`);
  }
  // Where the customer owes less than that leaves, more was paid than the deposit, or something was given back or forgiven.
  const gone = owed === undefined || owed < 0 ? 0 : restOf(owed);
  if (gone > MONEY_EPSILON && paid === undefined) {
    receivedAmount = roundMoney(receivedAmount + gone);
    if (amounts.received > 0)
      warn(first, `未结只有 ${formatFixed(owed)} 元，已收按 ${formatFixed(receivedAmount)} 元计`);
  } else if (gone > MONEY_EPSILON) {
    wipeAmount = roundMoney(wipeAmount + gone);
    warn(first, `未结只有 ${formatFixed(owed)} 元，差额 ${formatFixed(gone)} 元按抹零处理`);
  }
  // Some programs give the total without what was forgiven: the customer has not paid that on top.
  const unpaid = Math.max(0, due - Math.max(0, receivedAmount));
  writeOffAmount = roundMoney(Math.min(writeOffAmount, unpaid));
  // Of goods that came back, it is what they have taken off other orders.
  wipeAmount =
    totalAmount < 0
      ? Math.max(totalAmount, Math.min(0, amounts.wipe))
      : roundMoney(Math.min(wipeAmount, unpaid - writeOffAmount));
  const refundedAmount = Math.min(Math.max(0, amounts.refunded), Math.max(0, receivedAmount));
  return { receivedAmount, refundedAmount, prepayAmount, wipeAmount, writeOffAmount, excess, leftForDeposit };
}
