import { accountNameOf } from "../core/accounts";
import { movedMoney } from "../core/cashFlow";
import type { Account, LedgerEntry } from "../core/records/money";
import { tellMoved } from "./useCountedQuestion";

/** What the accounts hold more, or less, once a record with these entries is deleted; empty when it moves none. */
export function tellDeletion(entries: readonly LedgerEntry[], accounts: readonly Account[]): string {
  const moved = [...movedMoney(entries, [])].map(([id, amount]) => ({ name: accountNameOf(id, accounts), amount }));
  return moved.length > 0 ? `账户余额会跟着变：${tellMoved(moved)}。` : "";
}
