import { isSoundDay, todayDate, wrongDayText } from "../../../core/basics/dates";
import { trimmed } from "../../../core/basics/texts";
import type { Account } from "../../../core/records/money";

/** The account as it is saved, or why it cannot be. */
export function finishAccount(
  form: Account,
  accounts: readonly Account[],
  isBalanceWrong: boolean,
): { account: Account } | { refusal: string } {
  const name = trimmed(form.name);
  if (name === "") return { refusal: "请填写账户名称" };
  if (accounts.some((other) => other.id !== form.id && trimmed(other.name) === name))
    return { refusal: "已有同名账户" };
  // Counted as 0, every balance of the account would be wrong from then on.
  if (isBalanceWrong) return { refusal: "余额不是一个数字，请改成如 1250.50 的金额" };
  if (form.openingDate && !isSoundDay(form.openingDate)) return { refusal: wrongDayText("期初日期") };
  if (form.openingDate > todayDate()) return { refusal: "期初日期不能晚于今天" };
  return { account: { ...form, name } };
}
