import { findAccount, orderLedgerEntries, PAY_METHOD_ACCOUNTS, purchaseLedgerEntries } from "./cashFlow";
import { ownAccountOf } from "./payments";
import type { Account, LedgerEntry } from "./records/money";
import type { Order } from "./records/order";
import type { Purchase } from "./records/purchasing";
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

/** The cash flow as it is once the money of all orders and purchases lies where its pay method goes. */
export function assignedLedger(
  ledger: readonly LedgerEntry[],
  orders: readonly Order[],
  purchases: readonly Purchase[],
  accounts: readonly Account[],
): readonly LedgerEntry[] {
  if (ledger.every(({ accountId }) => accountId !== UNASSIGNED_ACCOUNT_ID)) return ledger;
  const changed = new Set<string>();
  const assigned = <Stored extends Order | Purchase>(records: readonly Stored[], source: LedgerEntry["source"]) =>
    records.flatMap((record) => {
      const next = assignAccounts(record, accounts);
      if (next === record) return [];
      changed.add(`${source}:${record.id}`);
      return [next];
    });
  const moved = [
    ...assigned(orders, "order").flatMap(orderLedgerEntries),
    ...assigned(purchases, "purchase").flatMap(purchaseLedgerEntries),
  ];
  return [...ledger.filter(({ source, sourceId }) => !changed.has(`${source}:${sourceId}`)), ...moved];
}
