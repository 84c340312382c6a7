import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { flowsOf, orderLedgerEntries, prepayBalances } from "../../../core/cashFlow";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import { isOpeningReceivable } from "./orderRecord";
import type { PreviewBuild } from "./preview";

// An opening balance holds what was owed or left on its day. Old orders that are imported beside it may say the same
// again: nobody but the shop can tell, so it is warned.

/**
 * Gives what a customer's orders up to a day come to, as a text; empty for nothing. Orders of unknown customers are
 * found by name.
 */
export function createOldMoney(orders: readonly Order[], amountOf: (order: Order) => Money) {
  const found = new Map<string, { date: DateText; amount: Money }[]>();
  for (const order of orders) {
    const amount = toNumber(amountOf(order));
    if (amount <= MONEY_EPSILON || isOpeningReceivable(order)) continue;
    const key = order.customerId || keyOf(order.customerName);
    const entries = found.get(key) ?? [];
    entries.push({ date: datePart(order.businessDate), amount });
    found.set(key, entries);
  }
  return (customerId: string | undefined, name: string, until: DateText): string => {
    const entries = [customerId, keyOf(name)].flatMap((key) => (key && found.get(key)) || []);
    const sum = entries.reduce((total, { date, amount }) => total + (date <= until ? amount : 0), 0);
    return sum > 0 ? formatFixed(roundMoney(sum)) : "";
  };
}

/**
 * Gives once for each customer what an earlier import brought in for them. Another day makes the same sum another
 * opening balance, and the day is today's where the sheet has none.
 */
export function createEarlierOpenings(openings: readonly (readonly [customer: string, amount: Money])[]) {
  const sums = new Map<string, Money>();
  for (const [customer, amount] of openings) sums.set(customer, (sums.get(customer) ?? 0) + toNumber(amount));
  return (customer: string): string => {
    const sum = roundMoney(sums.get(customer));
    sums.delete(customer);
    return sum > 0 ? formatFixed(sum) : "";
  };
}

/** The same seen from the old orders, where the opening balances were imported before them. */
export function warnOfOpenings({ preview, context }: PreviewBuild): void {
  const latest = (entries: readonly (readonly [customer: string, day: DateText])[]) => {
    const days = new Map<string, DateText>();
    for (const [customer, day] of entries) if (day > (days.get(customer) ?? "")) days.set(customer, datePart(day));
    return days;
  };
  const receivables = latest(
    context.orders
      .filter(isOpeningReceivable)
      .map((order) => [order.customerId || keyOf(order.customerName), order.businessDate]),
  );
  const prepays = latest(context.prepays.filter(({ opening }) => opening).map((each) => [each.customerId, each.date]));
  if (receivables.size === 0 && prepays.size === 0) return;

  const unpaid = createOldMoney(preview.orders, ({ unpaidAmount }) => unpaidAmount);
  const used = createOldMoney(preview.orders, ({ prepayAmount }) => prepayAmount);
  const names = new Map(
    preview.orders.map(({ customerId, customerName }) => [customerId || keyOf(customerName), customerName]),
  );
  const found: string[] = [];
  for (const [customer, name] of names) {
    const [owedOn, leftOn] = [receivables.get(customer), prepays.get(customer)];
    const owed = owedOn && unpaid(customer, "", owedOn);
    if (owed) {
      found.push(`客户「${name}」已有 ${owedOn} 的期初应收，本批到这天为止的单据又有未收 ${owed} 元，请核对是否重复`);
    }
    const spent = leftOn && used(customer, "", leftOn);
    if (spent) {
      found.push(`客户「${name}」已有 ${leftOn} 的期初预存，本批到这天为止的单据又要从中扣除 ${spent} 元，请核对`);
    }
  }
  // Below thousands of rows nobody would read them.
  preview.warnings.unshift(...found);
}

/** The opposite: orders that spend prepaid money of which the ledger knows nothing yet. */
export function warnOfMissingPrepays({ preview, context }: PreviewBuild): void {
  const spent = new Map<string, { name: string; amount: Money }>();
  for (const { customerId, customerName: name, prepayAmount } of preview.orders) {
    if (prepayAmount > 0) spent.set(customerId, { name, amount: prepayAmount + (spent.get(customerId)?.amount ?? 0) });
  }
  if (spent.size === 0) return;
  const balances = prepayBalances(context.prepays, context.orders);
  const missing = [...spent].flatMap(([id, { name, amount }]) => {
    const lack = roundMoney(amount - Math.max(0, balances.get(id) ?? 0));
    return lack > 0 ? { name, lack } : [];
  });
  if (missing.length === 0) return;
  const sum = formatFixed(sumMoney(missing, ({ lack }) => lack));
  preview.warnings.unshift(
    `有 ${sum} 元预存抵扣找不到对应的预存（如「${missing[0]?.name}」）：请先导入「期初预存」，否则客户的预存余额会变成负数`,
  );
}

/** What is in an account on its opening day holds the money of the orders before it. */
export function warnOfBalances({ preview, context }: PreviewBuild): void {
  const ledger = preview.orders.flatMap(orderLedgerEntries);
  const receivedOn = (account: string, until: DateText) => {
    const received = until && flowsOf(account, ledger, until);
    return received && received > MONEY_EPSILON ? formatFixed(received) : "";
  };
  const counted = context.accounts.filter(({ openingBalance }) => toNumber(openingBalance));
  const until =
    counted
      .map(({ openingDate }) => openingDate)
      .sort()
      .at(-1) ?? "";
  const unassigned = context.accounts.find(({ id }) => id === UNASSIGNED_ACCOUNT_ID);
  // Nobody knows in which of the drawers it lies.
  const lost = unassigned && receivedOn(UNASSIGNED_ACCOUNT_ID, until);
  if (lost) {
    preview.warnings.unshift(
      `本批到 ${until} 为止有 ${lost} 元收款看不出进了哪个账户，会在已有的账户余额之外再算一遍：写入后请重新导入账户余额，并加一行「${unassigned.name}」填 0`,
    );
  }
  for (const { id, name, openingDate } of counted) {
    const amount = id === UNASSIGNED_ACCOUNT_ID ? "" : receivedOn(id, openingDate);
    if (!amount) continue;
    preview.warnings.unshift(
      `账户「${name}」已有 ${openingDate} 的期初余额，本批到这天为止的已收 ${amount} 元会再加进去，写入后请重新导入账户余额`,
    );
  }
}
