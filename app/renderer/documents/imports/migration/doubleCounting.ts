import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { flowsOf, orderLedgerEntries, prepayBalances } from "../../../core/cashFlow";
import { countedWith, isCounted } from "../../../core/countedMoney";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import { isOpeningReceivable } from "./orderRecord";
import { type ImportContext, listOf, type PreviewBuild } from "./preview";

// An opening balance holds what was owed or left on its day. Old orders that are imported beside it may say the same
// again: nobody but the shop can tell, so it is warned.

/** Gives what a customer's orders up to a day come to. Orders of unknown customers are found by name. */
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
  return (customerId: string | undefined, name: string, until: DateText): Money => {
    const entries = [customerId, keyOf(name)].flatMap((key) => (key && found.get(key)) || []);
    return sumMoney(entries, ({ date, amount }) => (date <= until ? amount : 0));
  };
}

/** What an earlier import brought in for a customer. */
export type Opening = readonly [customer: string, date: DateText, amount: Money];

/** By the customer, with the latest day. */
export function sumOpenings(openings: readonly Opening[]): Map<string, { day: DateText; sum: Money }> {
  const sums = new Map<string, { day: DateText; sum: Money }>();
  for (const [customer, date, amount] of openings) {
    const { day, sum } = sums.get(customer) ?? { day: "", sum: 0 };
    sums.set(customer, { day: [day, datePart(date)].sort()[1] ?? "", sum: roundMoney(sum + toNumber(amount)) });
  }
  return sums;
}

export const findOpeningPrepays = ({ prepays }: Pick<ImportContext, "prepays">): Opening[] =>
  prepays
    .filter(({ opening }) => opening)
    .map(({ customerId, date, kind, amount }) => [customerId, date, kind === "refund" ? -amount : amount]);

/** The same seen from the old orders, where the opening balances were imported before them. */
export function warnOfOpenings({ preview, context }: PreviewBuild): void {
  const receivables = sumOpenings(
    context.orders
      .filter(isOpeningReceivable)
      .map((order) => [order.customerId || keyOf(order.customerName), order.businessDate, order.totalAmount]),
  );
  const prepays = sumOpenings(findOpeningPrepays(context));
  if (receivables.size === 0 && prepays.size === 0) return;

  const unpaid = createOldMoney(preview.orders, ({ unpaidAmount }) => unpaidAmount);
  const used = createOldMoney(preview.orders, ({ prepayAmount }) => prepayAmount);
  const names = new Map(
    preview.orders.map(({ customerId, customerName }) => [customerId || keyOf(customerName), customerName]),
  );
  const found: string[] = [];
  for (const [customer, name] of names) {
    const [debt, prepaid] = [receivables.get(customer), prepays.get(customer)];
    const owed = debt && unpaid(customer, "", debt.day);
    if (owed) {
      const sum = formatFixed(owed);
      found.push(`客户「${name}」已有 ${debt.day} 的期初应收，本批到这天为止的单据又有未收 ${sum} 元，请核对是否重复`);
    }
    const spent = prepaid && used(customer, "", prepaid.day);
    if (spent) {
      const [left, off, whole] = [prepaid.sum, spent, prepaid.sum + spent].map((sum) => formatFixed(sum));
      const how = `如果 ${left} 元是扣过以后剩下的，写入后请到「客户档案」点「预存」，把期初预存更正为 ${whole} 元`;
      found.push(`客户「${name}」的期初预存 ${left} 元会被本批到 ${prepaid.day} 为止的单据扣掉 ${off} 元：${how}`);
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
    `有 ${sum} 元预存抵扣找不到对应的预存，客户的预存余额会变成负数：请先导入「期初预存」；已经用完、余额是 0 的，写入后请到「客户档案」点「预存」，更正期初预存：${listOf(missing.map(({ name, lack }) => `${name} ${formatFixed(lack)} 元`))}`,
  );
}

/** What was in an account on its opening day holds the money of the orders before it. */
export function warnOfBalances({ preview, context }: PreviewBuild): void {
  const counted = context.accounts.filter(isCounted);
  const told = counted.flatMap((account) => {
    const amount = countedWith(account, preview.orders);
    const received = `本批到 ${account.openingDate} 为止的已收 ${formatFixed(amount)} 元`;
    return amount > MONEY_EPSILON ? [`账户「${account.name}」的余额不变：${received}，填余额时已经有了`] : [];
  });
  preview.warnings.unshift(...told);

  const until = counted.map(({ openingDate }) => openingDate).sort();
  const unassigned = context.accounts.find(({ id }) => id === UNASSIGNED_ACCOUNT_ID);
  const ledger = preview.orders.flatMap(orderLedgerEntries);
  if (!unassigned || isCounted(unassigned) || until.length === 0) return;
  // Nobody knows in which of the drawers it lies.
  const lost = flowsOf(unassigned.id, ledger, until.at(-1));
  if (lost <= MONEY_EPSILON) return;
  preview.warnings.unshift(
    `本批到 ${until.at(-1)} 为止有 ${formatFixed(lost)} 元收款看不出进了哪个账户，会在已有的账户余额之外再算一遍：写入后请重新导入账户余额，并加一行「${unassigned.name}」填 0`,
  );
}
