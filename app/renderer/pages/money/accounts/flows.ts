import { roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { rememberLast } from "../../../core/basics/rememberLast";
import { byLatestDay } from "../../../core/basics/texts";
import { type AccountBalance, accountBalances, flowsOf } from "../../../core/cashFlow";
import { isWithin } from "../../../core/periods";
import type { DateText, Money } from "../../../core/records/common";
import type { Account, LedgerEntry } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";

/** More rows of the cash flow are not drawn: an earlier period shows what is older. */
export const FLOW_LIST_LIMIT = 300;

/** The cash flow of the days, the latest first; of one day what was entered last. */
export const flowsBetween = rememberLast(
  (ledger: readonly LedgerEntry[], from: DateText, to: DateText): readonly LedgerEntry[] =>
    ledger.filter(({ date }) => isWithin({ from, to }, date)).sort(byLatestDay),
);

export interface FlowSums {
  inflow: Money;
  outflow: Money;
}

export const sumFlows = rememberLast((flows: readonly LedgerEntry[]): FlowSums => {
  const sumOf = (direction: LedgerEntry["direction"]) =>
    sumMoney(flows, (flow) => (flow.direction === direction ? flow.amount : 0));
  return { inflow: sumOf("in"), outflow: sumOf("out") };
});

export const totalBalance = (balances: readonly AccountBalance[]): Money =>
  sumMoney(balances, ({ balance }) => balance);

/**
 * The movements of money that still lie on no account of the shop. None that its opening balance takes out again: the balances
 * of the others were counted with that money, and would hold it twice.
 */
export const findUnassigned = rememberLast(
  (ledger: readonly LedgerEntry[], accounts: readonly Account[], orders: readonly Order[]): readonly LedgerEntry[] => {
    const flows = ledger.filter(({ accountId }) => accountId === UNASSIGNED_ACCOUNT_ID);
    const account = accounts.find(({ id }) => id === UNASSIGNED_ACCOUNT_ID);
    const opening = toNumber(account?.openingBalance);
    if (!account || opening === 0) return flows;
    if (roundMoney(opening + flowsOf(UNASSIGNED_ACCOUNT_ID, flows)) === 0) return [];
    // Old orders may have been imported since. They bear the day of their sale, whenever they came.
    const entered = new Map(orders.map(({ id, importedAt, createdAt }) => [id, importedAt || createdAt]));
    return flows.filter(
      ({ sourceId, date, createdAt }) =>
        date > account.openingDate || (entered.get(sourceId) ?? createdAt) > account.updatedAt,
    );
  },
);

/** Whether all of that money came in before an account was counted, and so is in its balance by now. */
export function areCounted(flows: readonly LedgerEntry[], accounts: readonly Account[]): boolean {
  const counted = accounts.filter(({ id, openingBalance }) => id !== UNASSIGNED_ACCOUNT_ID && toNumber(openingBalance));
  return flows.every(({ date }) => counted.some(({ openingDate }) => date <= openingDate));
}

/** What another computer still booked on an account that was being deleted: no balance holds it. */
export const flowsWithoutAccount = rememberLast((ledger: readonly LedgerEntry[], accounts: readonly Account[]) => {
  const known = new Set([...accounts.map(({ id }) => id), UNASSIGNED_ACCOUNT_ID]);
  return ledger.filter(({ accountId }) => !known.has(accountId));
});

/** What lies on each account. */
export const listAccounts = rememberLast((ledger: readonly LedgerEntry[], accounts: readonly Account[]) =>
  accountBalances(accounts, ledger).map((balance) => ({ ...balance, id: balance.acc.id })),
);
