import { findAccount, PAY_METHOD_ACCOUNTS } from "./cashFlow";
import { ownAccountOf } from "./payments";
import type { Account } from "./records/money";
import type { Order } from "./records/order";
import { UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

type Paid = Pick<Order, "accountId" | "payMethod">;

/** An order or a purchase. */
interface Settled extends Paid {
  payments?: Paid[];
  refunds?: Paid[];
}

function assign<Money extends Paid>(money: Money, accounts: readonly Account[]): Money {
  if (ownAccountOf(money) !== UNASSIGNED_ACCOUNT_ID) return money;
  const account = findAccount(PAY_METHOD_ACCOUNTS[money.payMethod], accounts);
  return account ? { ...money, accountId: account.id } : money;
}

/**
 * Puts the money of a record that lies on no account where its pay method goes, also what came in before the record had an
 * account. Without such money, or without such accounts, it stays the same object.
 */
export function assignAccounts<Stored extends Settled>(stored: Stored, accounts: readonly Account[]): Stored {
  const assigned = assign(stored, accounts);
  const lists = (["payments", "refunds"] as const).flatMap((list) => {
    const entries = stored[list] ?? [];
    // An entry that names no account goes with the record.
    const next = entries.map((entry) => (entry.accountId ? assign(entry, accounts) : entry));
    return next.some((entry, place) => entry !== entries[place]) ? [{ [list]: next }] : [];
  });
  return lists.length > 0 ? Object.assign({}, assigned, ...lists) : assigned;
}
