import { datePart, todayDate } from "../../../core/basics/dates";
import type { DateText } from "../../../core/records/common";
import type { Prepay } from "../../../core/records/customer";
import type { Order } from "../../../core/records/order";
import type { ImportKind } from "../../../core/vocabulary";
import type { ImportTable } from "./importTable";
import { isOpeningReceivable } from "./orderRecord";
import { dayInTitle } from "./sheetDays";

/** The day of more than half of them: what came in with a day of its own says nothing of the next list. */
function sharedDay(days: readonly DateText[]): DateText {
  const middle = [...days].sort()[Math.floor(days.length / 2)] ?? "";
  return days.filter((day) => day === middle).length * 2 > days.length ? middle : "";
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
