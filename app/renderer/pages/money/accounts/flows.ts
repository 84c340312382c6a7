import { roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { rememberLast } from "../../../core/basics/rememberLast";
import { byLatestDay } from "../../../core/basics/texts";
import { type AccountBalance, accountBalances, flowsOf } from "../../../core/cashFlow";
import { isWithin } from "../../../core/periods";
import type { DateText, Money } from "../../../core/records/common";
import type { Account, LedgerEntry } from "../../../core/records/money";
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
 * How many movements of money still lie on no account of the shop. None where its opening balance takes them out again: then
 * the balances of the others were counted with that money, and would hold it twice.
 */
export const countUnassigned = rememberLast((ledger: readonly LedgerEntry[], accounts: readonly Account[]): number => {
  const opening = toNumber(accounts.find(({ id }) => id === UNASSIGNED_ACCOUNT_ID)?.openingBalance);
  if (opening !== 0 && roundMoney(opening + flowsOf(UNASSIGNED_ACCOUNT_ID, ledger)) === 0) return 0;
  return ledger.filter(({ accountId }) => accountId === UNASSIGNED_ACCOUNT_ID).length;
});

/** What another computer still booked on an account that was being deleted: no balance holds it. */
export const flowsWithoutAccount = rememberLast((ledger: readonly LedgerEntry[], accounts: readonly Account[]) => {
  const known = new Set([...accounts.map(({ id }) => id), UNASSIGNED_ACCOUNT_ID]);
  return ledger.filter(({ accountId }) => !known.has(accountId));
});

/** What lies on each account. */
export const listAccounts = rememberLast((ledger: readonly LedgerEntry[], accounts: readonly Account[]) =>
  accountBalances(accounts, ledger).map((balance) => ({ ...balance, id: balance.acc.id })),
);
