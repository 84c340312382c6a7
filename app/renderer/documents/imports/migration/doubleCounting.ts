import { addDays, datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { flowsOf, orderLedgerEntries, prepayBalances } from "../../../core/cashFlow";
import { countedUntil, countedWith, isCounted } from "../../../core/countedMoney";
import { findSpentBefore, keepPrepaid } from "../../../core/openingPrepay";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { bookRepayment } from "../../../core/repayments";
import { MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import { isOpeningReceivable } from "./orderRecord";
import { listOf, type PreviewBuild } from "./preview";

// An opening balance holds what was owed or left on its day. Old orders that are imported beside it may say the same
// again: nobody but the shop can tell, so it is warned.

/**
 * Gives what a customer owed at the end of a day for the orders up to it: what was paid or came back since was still open then.
 * Orders of unknown customers are found by name.
 */
export function createOldDebts(orders: readonly Order[]) {
  const found = new Map<string, Order[]>();
  const days = new Map(orders.map(({ id, businessDate }) => [id, datePart(businessDate)]));
  for (const order of orders) {
    if (isOpeningReceivable(order)) continue;
    const key = order.customerId || keyOf(order.customerName);
    const own = found.get(key) ?? [];
    own.push(order);
    found.set(key, own);
  }
  const owedOn = (until: DateText, order: Order): Money => {
    if (datePart(order.businessDate) > until) return 0;
    const { totalAmount, payments = [], setOffs = [] } = order;
    const unpaidAmount = toNumber(order.unpaidAmount);
    const paidSince = sumMoney(payments, ({ date, amount }) => (datePart(date) > until ? amount : 0));
    const backSince = sumMoney(setOffs, ({ orderId, amount }) => ((days.get(orderId) ?? "") > until ? amount : 0));
    // What came in beyond the price was never owed.
    const owed = Math.max(unpaidAmount, Math.min(totalAmount, unpaidAmount + paidSince + backSince));
    return owed > MONEY_EPSILON ? owed : 0;
  };
  return (customerId: string | undefined, name: string, until: DateText): Money => {
    const own = [customerId, keyOf(name)].flatMap((key) => (key && found.get(key)) || []);
    return sumMoney(own, (order) => owedOn(until, order));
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

/** The same seen from the old orders, where the opening balances were imported before them. */
export function warnOfOpenings({ preview, context }: PreviewBuild): void {
  const receivables = sumOpenings(
    context.orders
      .filter(isOpeningReceivable)
      .map((order) => [order.customerId || keyOf(order.customerName), order.businessDate, order.totalAmount]),
  );
  if (receivables.size === 0) return;

  const unpaid = createOldDebts(preview.orders);
  const names = new Map(
    preview.orders.map(({ customerId, customerName }) => [customerId || keyOf(customerName), customerName]),
  );
  const found = [...names].flatMap(([customer, name]) => {
    const debt = receivables.get(customer);
    const owed = debt && unpaid(customer, "", debt.day);
    if (!owed) return [];
    const sum = formatFixed(owed);
    return `客户「${name}」已有 ${debt.day} 的期初应收，本批到这天为止的单据又有未收 ${sum} 元，请核对是否重复`;
  });
  // Below thousands of rows nobody would read them.
  preview.warnings.unshift(...found);
}

/** Prepaid money is what was told to be left on its day: what old orders took of it until then is put beside it. */
export function holdPrepaid({ preview, context }: PreviewBuild): void {
  const prepays = [...context.prepays, ...preview.prepays];
  const paid = new Map(preview.repayments.map(({ orderId, payment }) => [orderId, payment]));
  const ledger = context.orders.map((order) => {
    const payment = paid.get(order.id);
    return (payment && bookRepayment(order, payment)) || order;
  });
  const known = findSpentBefore(context.prepays, context.orders);
  const told = new Set(context.prepays.filter(({ opening }) => opening).map(({ customerId }) => customerId));
  const spentBefore = [...findSpentBefore(prepays, [...ledger, ...preview.orders]).values()];
  const held = spentBefore.flatMap((spent) => {
    const { customerId } = spent;
    // What was missing beside a known balance, somebody has put right by hand.
    const corrected = told.has(customerId) ? Math.max(0, known.get(customerId)?.amount ?? 0) : 0;
    const amount = roundMoney(spent.amount - corrected);
    return amount > MONEY_EPSILON ? { ...spent, amount } : [];
  });
  // Their orders came first, and were taken for older than a balance that is told only now.
  const toldNow = new Set(preview.prepays.map(({ customerId }) => customerId));
  const spentSince = spentBefore.filter(({ customerId, amount }) => toldNow.has(customerId) && amount < -MONEY_EPSILON);
  preview.heldPrepays = [...held, ...spentSince].map((spent) => ({
    ...keepPrepaid(spent, context),
    importSource: preview.sourceName,
  }));
  if (spentSince.length > 0) {
    const since = spentSince.map((spent) => `${spent.customerName} ${formatFixed(-spent.amount)} 元`);
    preview.warnings.unshift(`填余额那天以后的旧单据又用掉了预存，会从余额里扣掉：${listOf(since)}`);
  }
  if (held.length === 0) return;
  const sum = formatFixed(sumMoney(held, ({ amount }) => amount));
  const each = listOf(held.map(({ customerName, amount }) => `${customerName} ${formatFixed(amount)} 元`));
  const until = held
    .map(({ date }) => date)
    .sort()
    .at(-1);
  preview.warnings.unshift(
    `到 ${until} 为止的旧单据用掉的预存 ${sum} 元，填余额时已经扣过，不会再扣（${each}）；没扣过的，写入后请到「客户档案」点「预存」更正`,
  );
}

/** The opposite: orders that spend prepaid money of which the ledger knows nothing yet. */
export function warnOfMissingPrepays({ preview, context }: PreviewBuild): void {
  const spent = new Map<string, { name: string; amount: Money }>();
  for (const { customerId, customerName: name, prepayAmount } of preview.orders) {
    if (prepayAmount > 0) spent.set(customerId, { name, amount: prepayAmount + (spent.get(customerId)?.amount ?? 0) });
  }
  if (spent.size === 0) return;
  const balances = prepayBalances([...context.prepays, ...preview.heldPrepays], context.orders);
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
  const ledger = preview.orders.flatMap(orderLedgerEntries);
  const told = counted.flatMap((account) => {
    const amount = countedWith(account, preview.orders);
    const received = `本批到 ${countedUntil(account, true)} 为止的已收 ${formatFixed(amount)} 元`;
    return amount > MONEY_EPSILON ? [`账户「${account.name}」的余额不变：${received}，填余额时已经有了`] : [];
  });
  // An opening balance that was entered later is what lay there before that day's money, unless it was read off at its end.
  const ofFirstDay = counted.flatMap((account) => {
    const { id, name, openingDate: day } = account;
    if (countedUntil(account, true) >= day) return [];
    const amount = roundMoney(flowsOf(id, ledger, day) - flowsOf(id, ledger, addDays(day, -1)));
    const how = `填的是 ${day} 收完钱以后的余额，请先把它的「期初日期」改成第二天再导入`;
    return amount > MONEY_EPSILON ? [`账户「${name}」会多 ${formatFixed(amount)} 元，是 ${day} 当天收的：${how}`] : [];
  });
  preview.warnings.unshift(...ofFirstDay, ...told);

  const until = counted.map((account) => countedUntil(account, true)).sort();
  const unassigned = context.accounts.find(({ id }) => id === UNASSIGNED_ACCOUNT_ID);
  if (!unassigned || isCounted(unassigned) || until.length === 0) return;
  // Nobody knows in which of the drawers it lies.
  const lost = flowsOf(unassigned.id, ledger, until.at(-1));
  if (lost <= MONEY_EPSILON) return;
  preview.warnings.unshift(
    `本批到 ${until.at(-1)} 为止有 ${formatFixed(lost)} 元收款看不出进了哪个账户，会在已有的账户余额之外再算一遍：写入后请重新导入账户余额，并加一行「${unassigned.name}」填 0`,
  );
}
