import { movedMoney } from "./cashFlow";
import { entriesOf } from "./countedMoney";
import { mayCorrectMoney } from "./payments";
import type { Expense, Income } from "./records/money";
import type { Purchase } from "./records/purchasing";
import type { User } from "./records/user";
import { MONEY_EPSILON } from "./vocabulary";

/**
 * Why the user may not save an expense, an income or a purchase that says something else of money which has moved; empty when
 * they may. Whoever takes the difference would leave it under the name of another. What is still owed anybody may pay.
 */
export function refuseOtherMoney<Booked extends Expense | Income | Purchase>(
  stored: Booked,
  changed: Booked,
  user: Pick<User, "id" | "role"> | null,
): string {
  const before = entriesOf(stored);
  if (before.length === 0 || mayCorrectMoney(stored, user)) return "";
  const moved = [...movedMoney(before, entriesOf(changed)).values()];
  if (!("totalAmount" in stored && "totalAmount" in changed)) {
    return moved.length > 0 ? "已入账的金额和账户，只有经手人当天能改；现在要改需店长操作" : "";
  }
  // Paying the rest is daily work; but what was paid in full could first be made dearer.
  const isDearer = changed.totalAmount > stored.totalAmount + MONEY_EPSILON;
  const isLess = moved.some((amount) => amount > 0);
  if (isDearer) return "已付过款的进货单，加货或加价需店长操作；新到的货请另开一张进货单";
  return isLess ? "已付的钱，只有经手人当天能改；现在要改需店长操作" : "";
}
