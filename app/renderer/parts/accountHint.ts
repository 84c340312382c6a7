import { hasAccounts, missingAccountName } from "../core/accounts";
import { PAY_METHOD_ACCOUNTS } from "../core/cashFlow";
import type { Account } from "../core/records/money";
import type { Order } from "../core/records/order";
import { UNASSIGNED_ACCOUNT_ID } from "../core/vocabulary";

/** What stands below a choice of accounts: `usual`, unless money moves and nobody has said on which account. */
export function accountHint(
  { payMethod, accountId }: Pick<Order, "payMethod" | "accountId">,
  usual: string,
  accounts: readonly Account[],
): string {
  if (accountId || !PAY_METHOD_ACCOUNTS[payMethod]) return usual;
  return hasAccounts(accounts)
    ? "请选账户，余额才对得上"
    : `还没有资金账户，先记到「${missingAccountName(UNASSIGNED_ACCOUNT_ID)}」`;
}
