import { PAY_METHOD_ACCOUNTS } from "./cashFlow";
import { ownAccountOf } from "./payments";
import type { Account } from "./records/money";
import type { Order } from "./records/order";
import { UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

/** Puts money that lies on no account where its pay method goes. Without such an account it stays the same object. */
export function assignAccount<Paid extends Pick<Order, "accountId" | "payMethod">>(
  paid: Paid,
  accounts: readonly Account[],
): Paid {
  if (ownAccountOf(paid) !== UNASSIGNED_ACCOUNT_ID) return paid;
  const account = accounts.find(({ name }) => name === PAY_METHOD_ACCOUNTS[paid.payMethod]);
  return account ? { ...paid, accountId: account.id } : paid;
}

/** The same for an order and for its payments and refunds, which may have come before the order had an account. */
export function assignOrderAccounts(order: Order, accounts: readonly Account[]): Order {
  const assigned = assignAccount(order, accounts);
  const assignEntries = <Entry extends Pick<Order, "accountId" | "payMethod">>(entries: readonly Entry[] = []) => {
    // An entry that names no account goes with the order.
    const next = entries.map((entry) => (entry.accountId ? assignAccount(entry, accounts) : entry));
    return next.some((entry, index) => entry !== entries[index]) ? next : undefined;
  };
  const payments = assignEntries(order.payments);
  const refunds = assignEntries(order.refunds);
  return payments || refunds ? { ...assigned, ...(payments && { payments }), ...(refunds && { refunds }) } : assigned;
}
