import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import { findActiveAccount, findDefaultAccountId } from "../../../core/cashFlow";
import type { Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { OrderPayment } from "../../../core/records/order";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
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

/** 现金30+微信50: each sum with its own way and account; nothing where they do not come to what was `paid`. */
export function partPayment(
  { howPaid, missingAccount }: Place,
  paid: Money,
  accounts: readonly Account[],
): Pick<OrderPayment, "amount" | "payMethod" | "accountId">[] {
  const parts = partsOf(howPaid).flatMap((part) => {
    const [, way = "", sum = ""] = /^(\D+?)[:：]?(\d+(?:\.\d+)?)元?$/.exec(part) ?? [];
    const payMethod = parseImportPayMethod(way);
    return saysHowPaid(way)
      ? {
          amount: Number(sum),
          payMethod,
          accountId: findDefaultAccountId(payMethod, accounts) || UNASSIGNED_ACCOUNT_ID,
        }
      : [];
  });
  const isWhole =
    parts.length === partsOf(howPaid).length && roundMoney(sumMoney(parts, ({ amount }) => amount)) === paid;
  return parts.length > 1 && isWhole && !missingAccount ? parts : [];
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
