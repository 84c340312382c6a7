import { findActiveAccount, findDefaultAccountId } from "../../../core/cashFlow";
import type { Account } from "../../../core/records/money";
import { parseImportPayMethod, payMethodInStatus, saysHowPaid } from "./cells";
import { textIn } from "./orderCells";
import type { Place } from "./otherMoney";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

export const partsOf = (howPaid: string) => howPaid.split(/[/／、,，;；+＋\s]+/).filter(Boolean);

/** One column may hold both: "微信/老板私账". */
const accountIn = (howPaid: string, accounts: readonly Account[]) =>
  partsOf(howPaid).find((part) => accounts.some(({ name }) => name === part)) ?? "";

/** The account in use that the sheet means, also where it only says 微信; one that is out of use has no substitute. */
function findNamedAccount(name: string, accounts: readonly Account[]): string {
  if (accounts.some((account) => account.name === name && !account.active)) return "";
  const isPayMethod = saysHowPaid(name);
  return (
    findActiveAccount(name, accounts)?.id ??
    (isPayMethod ? findDefaultAccountId(parseImportPayMethod(name), accounts) : "")
  );
}

/** How money was paid, and the account that it is booked on. */
export function findPlace({ context: { accounts } }: PreviewBuild, rows: readonly ImportRow[], status: string): Place {
  const howPaid = textIn(rows, "payMethod") || payMethodInStatus(status);
  const payMethod = parseImportPayMethod(howPaid);
  const accountName = textIn(rows, "accountName") || accountIn(howPaid, accounts);
  const namedAccount = findNamedAccount(accountName, accounts);
  const accountId = namedAccount || findDefaultAccountId(payMethod, accounts);
  return { howPaid, payMethod, accountId, missingAccount: namedAccount ? "" : accountName };
}
