import { missingAccountName } from "../core/accounts";
import { PAY_METHOD_ACCOUNTS } from "../core/cashFlow";
import type { Order } from "../core/records/order";
import { UNASSIGNED_ACCOUNT_ID } from "../core/vocabulary";

/** What stands below a choice of accounts: `usual`, unless money moves and nobody has said on which account. */
export const accountHint = ({ payMethod, accountId }: Pick<Order, "payMethod" | "accountId">, usual: string) =>
  accountId || !PAY_METHOD_ACCOUNTS[payMethod]
    ? usual
    : `请选账户，不选会记到「${missingAccountName(UNASSIGNED_ACCOUNT_ID)}」`;
