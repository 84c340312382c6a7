import { drawerDoubt } from "../core/cashFlow";
import type { DateText, Money } from "../core/records/common";
import { useApp } from "../state/useApp";

/** Tells who pays more out of a cash drawer than it holds. `amount` is what leaves it with this record and has not yet. */
export function useDrawerDoubt(accountId: string, amount: Money, day?: DateText): string | undefined {
  const app = useApp();
  const account = app.accounts.find(({ id }) => id === accountId);
  // The cash flow is worked out when it is first read: most money moves by other ways.
  if (account?.kind !== "cash" || amount <= 0 || !app.can("viewAccounts")) return undefined;
  return drawerDoubt(account, amount, app.ledger, day);
}
