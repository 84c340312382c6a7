import { datePart, todayDate } from "../../../core/basics/dates";
import type { DateText } from "../../../core/records/common";
import type { Prepay } from "../../../core/records/customer";
import type { Order } from "../../../core/records/order";
import type { ImportKind } from "../../../core/vocabulary";
import { isOpeningReceivable } from "./orderRecord";

const latest = (days: readonly DateText[]) => [...days].sort().at(-1) ?? "";

/**
 * The day that opening balances are of unless somebody says otherwise: that of those which came in before, or the same file
 * would not be known again. What lies in a drawer is counted today.
 */
export function usualOpeningDay(
  kind: ImportKind,
  { orders, prepays }: { orders: readonly Order[]; prepays: readonly Prepay[] },
): DateText {
  const owed = () => latest(orders.filter(isOpeningReceivable).map(({ businessDate }) => datePart(businessDate)));
  const paidIn = () => latest(prepays.filter(({ opening }) => opening).map(({ date }) => datePart(date)));
  if (kind === "openingReceivable") return owed() || paidIn() || todayDate();
  if (kind === "openingPrepay") return paidIn() || owed() || todayDate();
  return todayDate();
}
