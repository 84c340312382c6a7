import { datePart } from "../../../core/basics/dates";
import { roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { rememberLast } from "../../../core/basics/rememberLast";
import { byLatestDay } from "../../../core/basics/texts";
import {
  type AccountBalance,
  accountBalances,
  addFlow,
  type FlowSums,
  flowsOf,
  lateFlows,
} from "../../../core/cashFlow";
import { countedUntil, timeOfCount } from "../../../core/countedMoney";
import { settledWithPrepaid } from "../../../core/payments";
import { isWithin } from "../../../core/periods";
import type { DateText, Money } from "../../../core/records/common";
import type { Prepay } from "../../../core/records/customer";
import type { Account, LedgerEntry } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";

/** More rows of the cash flow are not drawn: an earlier period shows what is older. */
export const FLOW_LIST_LIMIT = 300;

/** The cash flow of the days, the latest first; of one day what was entered last. */
export const flowsBetween = rememberLast(
  (ledger: readonly LedgerEntry[], from: DateText, to: DateText): readonly LedgerEntry[] =>
    ledger.filter(({ date }) => isWithin({ from, to }, date)).sort(byLatestDay),
);

export const sumFlows = rememberLast((flows: readonly LedgerEntry[]): FlowSums => {
  const sums = { inflow: 0, outflow: 0 };
  for (const flow of flows) addFlow(sums, flow);
  return { inflow: roundMoney(sums.inflow), outflow: roundMoney(sums.outflow) };
});

export const lateFlowsBetween = rememberLast((ledger: readonly LedgerEntry[], from: DateText, to: DateText) =>
  lateFlows(ledger, { from, to }),
);

export const totalBalance = (balances: readonly AccountBalance[]): Money =>
  sumMoney(balances, ({ balance }) => balance);

export interface UnassignedMoney {
  flows: readonly LedgerEntry[];
  /** All of it came in before the accounts were counted, and so is in their balances by now. */
  isCounted: boolean;
}

/**
 * The money that still lies on no account of the shop. Not what the opening balance there takes out again: the balances of the
 * others were counted with that, and would hold it twice.
 */
export const findUnassigned = rememberLast(
  (ledger: readonly LedgerEntry[], accounts: readonly Account[], orders: readonly Order[]): UnassignedMoney => {
    const flows = ledger.filter(({ accountId }) => accountId === UNASSIGNED_ACCOUNT_ID);
    const account = accounts.find(({ id }) => id === UNASSIGNED_ACCOUNT_ID);
    const opening = toNumber(account?.openingBalance);
    if (!account || opening === 0) return { flows, isCounted: false };
    if (roundMoney(opening + flowsOf(UNASSIGNED_ACCOUNT_ID, flows)) === 0) return { flows: [], isCounted: true };
    const known = new Map(orders.map((order) => [order.id, order]));
    // Old orders may have been imported since. They bear the day of their sale, whenever they came.
    const left = flows.filter(({ sourceId, date, createdAt }) => {
      const order = known.get(sourceId);
      return date > account.openingDate || (order?.importedAt || order?.createdAt || createdAt) > account.updatedAt;
    });
    const isCounted = left.every(
      ({ sourceId, date }) => date <= countedUntil(account, !!known.get(sourceId)?.importedAt),
    );
    return { flows: left, isCounted };
  },
);

/** What another computer still booked on an account that was being deleted: no balance holds it. */
export const flowsWithoutAccount = rememberLast((ledger: readonly LedgerEntry[], accounts: readonly Account[]) => {
  const known = new Set([...accounts.map(({ id }) => id), UNASSIGNED_ACCOUNT_ID]);
  return ledger.filter(({ accountId }) => !known.has(accountId));
});

/** What lies on each account. */
export const listAccounts = rememberLast((ledger: readonly LedgerEntry[], accounts: readonly Account[]) =>
  accountBalances(accounts, ledger)
    .map((balance) => ({ ...balance, id: balance.acc.id }))
    // What collects the money of old records is nothing to a shop that has none.
    .filter(({ id, acc, count }) => id !== UNASSIGNED_ACCOUNT_ID || count > 0 || toNumber(acc.openingBalance) !== 0),
);

/** Cash that customers paid on a day and that lies where nobody counts it: the drawer agrees without it. */
export function cashElsewhere(
  { orders, prepays, accounts }: { orders: readonly Order[]; prepays: readonly Prepay[]; accounts: readonly Account[] },
  day: DateText,
): ReadonlyMap<string, Money> {
  const paid = orders
    .filter(({ updatedAt }) => datePart(updatedAt) >= day)
    .flatMap(settledWithPrepaid)
    .map(({ deduction, ...payment }) => ({ ...payment, amount: payment.amount - deduction }));
  // A wrong top-up that was taken back came in nowhere.
  const toppedUp = prepays
    .filter(({ kind, opening, reverses }) => !opening && (kind === "recharge") === !reverses)
    .map((prepay) => ({ ...prepay, amount: prepay.reverses ? -prepay.amount : prepay.amount }));
  const cash = [...paid, ...toppedUp].filter(({ payMethod, date }) => payMethod === "现金" && datePart(date) === day);
  const others = accounts.filter(
    (one) => one.id !== UNASSIGNED_ACCOUNT_ID && !(one.kind === "cash" && timeOfCount(one)),
  );
  const sums = others.map(({ id }) => {
    const own = cash.filter(({ accountId }) => accountId === id);
    return [id, sumMoney(own, ({ amount }) => amount)] as const;
  });
  return new Map(sums.filter(([, amount]) => amount > MONEY_EPSILON));
}
