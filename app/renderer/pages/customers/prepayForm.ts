import { firstAccountId } from "../../core/accounts";
import { datePart, nowDateTime, refuseMoneyDay, todayDate } from "../../core/basics/dates";
import { newId } from "../../core/basics/ids";
import { formatMoney, roundMoney, sumMoney, toNumber } from "../../core/basics/numbers";
import { byLatestDay } from "../../core/basics/texts";
import { findDefaultAccountId } from "../../core/cashFlow";
import { prepayLabel } from "../../core/customers";
import { findOpenings } from "../../core/openingPrepay";
import { movesNoMoney } from "../../core/payments";
import type { DateText, Money } from "../../core/records/common";
import type { Customer, Prepay } from "../../core/records/customer";
import type { Account } from "../../core/records/money";
import type { Order } from "../../core/records/order";
import type { User } from "../../core/records/user";
import { MONEY_EPSILON, type PrepayKind } from "../../core/vocabulary";

// Money that a customer pays in advance or gets back.

/**
 * No money moves for the last two: a correction says what the opening balance should have been, a reversal takes back what was
 * entered wrongly.
 */
export type PrepayDeed = PrepayKind | "correction" | "reversal";

export interface PrepayForm {
  /** One for each opened form: a second try is the same movement, of which only the answer may have been lost. */
  id: string;
  kind: PrepayDeed;
  amount: Money;
  date: DateText;
  accountId: string;
  payMethod: string;
  remark: string;
  /** What a reversal takes back. */
  wrong?: Prepay;
}

const FIRST_PAY_METHOD = "微信";

export const prepayForm = (accounts: readonly Account[]): PrepayForm => ({
  id: newId("pp"),
  kind: "recharge",
  amount: 0,
  date: todayDate(),
  accountId: findDefaultAccountId(FIRST_PAY_METHOD, accounts) || firstAccountId(accounts),
  payMethod: FIRST_PAY_METHOD,
  remark: "",
});

/** For what should have been entered instead: on that day, since the drawer may have been counted after it. */
export const replacementForm = (wrong: Prepay, accounts: readonly Account[]): PrepayForm => {
  const { kind, date, accountId, payMethod } = wrong;
  return { ...prepayForm(accounts), kind, date, accountId, payMethod };
};

/** The movement with what is left of it once others have taken some back. */
export const withoutReversed = (wrong: Prepay, prepays: readonly Prepay[]): Prepay => ({
  ...wrong,
  amount: roundMoney(
    wrong.amount -
      sumMoney(
        prepays.filter(({ reverses }) => reverses === wrong.id),
        ({ amount }) => amount,
      ),
  ),
});

/** The same money on the same day: a colleague may have entered it just now. */
export function doubtPrepaidTwice(form: PrepayForm, movements: readonly Prepay[]): string {
  const amount = roundMoney(form.amount);
  const isSameMoney = (each: Prepay) =>
    !each.opening && !each.reverses && each.kind === form.kind && each.date === form.date;
  const other = movements.find(
    (each) => each.id !== form.id && isSameMoney(each) && withoutReversed(each, movements).amount === amount,
  );
  if (!other || amount <= 0) return "";
  const what = `${prepayLabel(other)} ${formatMoney(amount)}（${other.payMethod}）`;
  return `${other.operatorName || "别人"}已在 ${other.date} 记过${what}：是同一笔，点「取消」。`;
}

/** Takes a movement back, all that is left of it unless the user types less. */
export const reversalForm = (
  wrong: Prepay,
  accounts: readonly Account[],
  prepays: readonly Prepay[] = [],
): PrepayForm => ({
  ...replacementForm(wrong, accounts),
  // The same on every computer: whoever takes back what a colleague is just taking back comes too late.
  id: `${wrong.id}_r${prepays.filter(({ reverses }) => reverses === wrong.id).length}`,
  kind: "reversal",
  amount: withoutReversed(wrong, prepays).amount,
  remark: "冲正",
  wrong,
});

/** Two computers can spend the same money while one has no line: then the customer owes it. */
export function prepaidTone(balance: Money): "ok" | "bad" | undefined {
  if (Math.abs(balance) <= MONEY_EPSILON) return undefined;
  return balance > 0 ? "ok" : "bad";
}

/** What a customer's prepaid money is made of. */
export interface PrepaySums {
  recharged: Money;
  refunded: Money;
  /** Spent on orders. */
  used: Money;
  balance: Money;
}

export function prepaySums(
  customerId: string,
  prepays: readonly Prepay[],
  orders: readonly Pick<Order, "customerId" | "prepayAmount">[],
): PrepaySums {
  let [recharged, refunded, used] = [0, 0, 0];
  for (const { customerId: id, kind, amount, opening, reverses } of prepays) {
    if (id !== customerId) continue;
    // What corrects an opening balance or a wrong entry was never paid.
    if (kind === "refund" && (opening || reverses)) recharged -= toNumber(amount);
    else if (reverses) refunded -= toNumber(amount);
    else if (kind === "refund") refunded += toNumber(amount);
    else recharged += toNumber(amount);
  }
  for (const order of orders) if (order.customerId === customerId) used += toNumber(order.prepayAmount);
  return {
    recharged: roundMoney(recharged),
    refunded: roundMoney(refunded),
    used: roundMoney(used),
    balance: roundMoney(recharged - refunded - used),
  };
}

/** The customer's movements, the latest first. */
export const prepayMovements = (customerId: string, prepays: readonly Prepay[]): Prepay[] =>
  prepays.filter((prepay) => prepay.customerId === customerId).sort(byLatestDay);

/** A line of what the customer paid in advance, got back and spent. */
export type PrepayLine = Pick<
  Prepay,
  "id" | "date" | "kind" | "amount" | "accountId" | "operatorName" | "remark" | "createdAt"
> & {
  /** Nothing where an order took the money. */
  movement?: Prepay;
};

/** The customer's movements and the orders that used the money, the latest first. */
export const prepayLines = (movements: readonly Prepay[], customerId: string, orders: readonly Order[]): PrepayLine[] =>
  [
    ...movements.map((movement) => ({ ...movement, movement })),
    ...orders
      .filter((order) => order.customerId === customerId && toNumber(order.prepayAmount) > MONEY_EPSILON)
      .map(({ id, businessDate, prepayAmount, operatorName, code, createdAt }) => ({
        ...{ id, operatorName, createdAt, accountId: "", remark: code },
        ...{ date: datePart(businessDate), kind: "refund" as const, amount: prepayAmount },
      })),
  ].sort(byLatestDay);

/** How the ids of corrected opening balances begin. */
const correctionOf = (customerId: string) => `${customerId}_o`;

/**
 * What the customer had paid in before this ledger began, corrections included, its day and how often it was corrected. Nothing
 * where nobody told it and nobody `mayTell` it now.
 */
export function openingPrepay(customerId: string, prepays: readonly Prepay[], mayTell = false) {
  const openings = prepays.filter((prepay) => prepay.opening && prepay.customerId === customerId);
  const amount = sumMoney(findOpenings(openings), ({ kind, amount: moved }) => (kind === "refund" ? -moved : moved));
  const corrections = openings.filter(({ id }) => id.startsWith(correctionOf(customerId))).length;
  const [first] = openings;
  if (!first) return mayTell ? { amount, date: todayDate(), corrections } : undefined;
  return { amount, date: first.date, corrections };
}

type Opening = ReturnType<typeof openingPrepay>;
type Finished = { prepay: Prepay } | { refusal: string };
type Payer = Pick<Customer, "id" | "name">;
type Operator = Pick<User, "id" | "name"> | null | undefined;

/** The difference between the opening balance and what it should have been, as a movement that touches no account. */
function correctOpening(
  { amount, remark }: PrepayForm,
  customer: Payer,
  balance: Money,
  currentUser: Operator,
  opening: Opening,
): Finished {
  if (!opening) return { refusal: "这位客户没有期初预存" };
  const missing = roundMoney(amount - opening.amount);
  if (Math.abs(missing) <= MONEY_EPSILON) return { refusal: `期初预存已经是 ${formatMoney(opening.amount)} 元` };
  if (balance + missing < -MONEY_EPSILON) {
    return { refusal: `已经用掉了一部分，期初预存不能少于 ${formatMoney(opening.amount - balance)} 元` };
  }
  const kind = missing > 0 ? "recharge" : "refund";
  const movement = { kind, amount: Math.abs(missing), date: opening.date, accountId: "", payMethod: "无" } as const;
  // The same on every computer: two that correct it at once would both add what was missing.
  const id = `${correctionOf(customer.id)}${opening.corrections}`;
  return {
    prepay: {
      ...recordOf({ ...movement, id, remark: remark || (opening.amount ? "更正期初预存" : "") }, customer, currentUser),
      opening: true,
    },
  };
}

/** Why money cannot have moved then, there and so; empty when it can. */
function refusePlace({ date, accountId, payMethod }: PrepayForm): string {
  const wrongDay = date && refuseMoneyDay(date);
  if (wrongDay) return wrongDay;
  if (!accountId) return "请选择资金账户：钱从哪儿进、从哪儿出要对得上";
  return movesNoMoney(payMethod) ? `结算方式是「${payMethod}」，没有钱进出；请选择实际的收付方式` : "";
}

/** The movement as it is recorded, or why it cannot be. */
export function finishPrepay(
  form: PrepayForm,
  customer: Payer,
  balance: Money,
  currentUser?: Operator,
  opening?: Opening,
): Finished {
  const { id, kind: deed, amount: typed, date, accountId, payMethod, remark, wrong } = form;
  if (deed === "correction") return correctOpening(form, customer, balance, currentUser, opening);
  const kind = deed === "refund" || (deed === "reversal" && wrong?.kind === "recharge") ? "refund" : "recharge";
  const amount = roundMoney(typed);
  if (amount <= MONEY_EPSILON) return { refusal: "请填写大于 0 的金额" };
  // A reversal goes where the wrong entry stands, whatever is wrong with that.
  const refusal = wrong ? "" : refusePlace(form);
  if (refusal) return { refusal };
  if (wrong && amount > wrong.amount) return { refusal: `这笔只剩 ${formatMoney(wrong.amount)} 元，冲正不能更多` };
  if (kind === "refund" && amount > balance + MONEY_EPSILON) {
    return { refusal: `${wrong ? "冲正" : "退款"}不能超过当前余额 ${formatMoney(balance)} 元` };
  }
  const movement = { id, kind, amount, date: date || todayDate(), accountId, payMethod, remark } as const;
  const prepay = recordOf(movement, customer, currentUser);
  if (!wrong) return { prepay };
  return { prepay: { ...prepay, reverses: wrong.id, ...(wrong.paidOn && { paidOn: wrong.paidOn }) } };
}

/** What a customer has paid beyond their debts, kept for them; `amount` is the whole sum that came in. */
export const keepBeyond = (
  id: string,
  { beyond, amount }: Record<"beyond" | "amount", Money>,
  { date, payMethod, accountId }: Pick<PrepayForm, "date" | "payMethod" | "accountId">,
  customer: Payer,
  currentUser: Operator,
): Finished => {
  const remark = `合收 ${formatMoney(amount)} 元里多出的`;
  const movement = { id, kind: "recharge", amount: beyond, date, accountId, payMethod, remark } as const;
  return finishPrepay(movement, customer, 0, currentUser);
};

function recordOf(
  { remark, ...movement }: Omit<PrepayForm, "kind" | "wrong"> & Pick<Prepay, "kind">,
  customer: Payer,
  currentUser: Operator,
): Prepay {
  const now = nowDateTime();
  return {
    ...movement,
    customerId: customer.id,
    customerName: customer.name.trim(),
    remark: remark.trim(),
    operatorId: currentUser?.id ?? "",
    operatorName: currentUser?.name ?? "",
    createdAt: now,
    updatedAt: now,
  };
}
