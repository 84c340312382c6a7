import { datePart, todayDate } from "../../../core/basics/dates";
import type { DateText } from "../../../core/records/common";
import type { Prepay } from "../../../core/records/customer";
import type { Order } from "../../../core/records/order";
import type { ImportKind } from "../../../core/vocabulary";
import { readImportDate } from "./cells";
import type { ImportTable } from "./importTable";
import { isOpeningReceivable } from "./orderRecord";
import { MADE_ON } from "./sheetDays";

/** The day of more than half of them: what came in with a day of its own says nothing of the next list. */
function sharedDay(days: readonly DateText[]): DateText {
  const middle = [...days].sort()[Math.floor(days.length / 2)] ?? "";
  return days.filter((day) => day === middle).length * 2 > days.length ? middle : "";
}

const A_DAY = /20\d\d(?:年\d{1,2}月\d{1,2}|([-/.])\d{1,2}\1\d{1,2})(?!\d)/g;

/** The day that a list says its balances are of: 截至2026-12-31, or the only day in its title but that on which it was made. */
function dayInTitle({ title = "", sheetName }: Pick<ImportTable, "title" | "sheetName">): DateText | undefined {
  const text = `${title} ${sheetName}`;
  const [until] = /截[至止].*$/s.exec(text) ?? [];
  const days = (until ?? text.replace(MADE_ON, "")).match(A_DAY) ?? [];
  const day = until || days.length === 1 ? readImportDate(days[0]) : undefined;
  return day && day <= todayDate() ? day : undefined;
}

/**
 * The day that opening balances are of unless the user says otherwise: that in the title of the list, else that of those which
 * came in before, or the same file would not be known again. What lies in a drawer is counted today.
 */
export function usualOpeningDay(
  kind: ImportKind,
  { orders, prepays }: { orders: readonly Order[]; prepays: readonly Prepay[] },
  table?: Pick<ImportTable, "title" | "sheetName">,
): DateText {
  const told = table && dayInTitle(table);
  if (told) return told;
  const owed = () => sharedDay(orders.filter(isOpeningReceivable).map(({ businessDate }) => datePart(businessDate)));
  const paidIn = () => sharedDay(prepays.filter(({ opening }) => opening).map(({ date }) => datePart(date)));
  if (kind === "openingReceivable") return owed() || paidIn() || todayDate();
  if (kind === "openingPrepay") return paidIn() || owed() || todayDate();
  return todayDate();
}
