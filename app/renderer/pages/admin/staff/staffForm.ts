import { isSoundDay, todayDate, wrongDayText } from "../../../core/basics/dates";
import { DEFAULT_STAFF_CAPS } from "../../../core/permissions";
import type { User } from "../../../core/records/user";
import { findUsername, type UserInput } from "../../../local/localUsers";
import { PASSWORD_MIN_LENGTH } from "../passwords";

export type StaffForm = Required<UserInput>;

export const EMPTY_STAFF_FORM: StaffForm = {
  username: "",
  name: "",
  phone: "",
  password: "",
  hiredOn: "",
  remark: "",
  role: "staff",
  active: true,
  caps: [...DEFAULT_STAFF_CAPS],
};

/** The account as the editor begins with it. Without a password it keeps its own. */
export const staffFormOf = ({ username, name, phone, hiredOn, remark, role, active, caps }: User): StaffForm => ({
  ...{ username, name, phone, remark, role, active },
  password: "",
  hiredOn: hiredOn || "",
  caps: caps?.length ? [...caps] : [...DEFAULT_STAFF_CAPS],
});

/** Whether the owner has to show that it is them: whoever becomes an owner may do everything, and so may a known password. */
export const needsOwnerCode = (form: StaffForm, stored: User | undefined) =>
  (form.role === "owner" && stored?.role !== "owner") || (stored !== undefined && form.password !== "");

/** What keeps the account from being saved; empty when nothing does. */
export function staffFormFault(form: StaffForm, stored: User | undefined, users: readonly User[]): string {
  const { password, hiredOn } = form;
  const username = form.username.trim();
  if (!username || !form.name.trim()) return "请填写登录账号与姓名";
  // The name of an account stays as it was made, also by an older program.
  if (!stored && /^\d+$/.test(username) && !/^1\d{10}$/.test(username)) return "手机号必须是 11 位数字";
  if (!stored && password.length < PASSWORD_MIN_LENGTH) return "新员工的初始密码至少 8 位";
  if (password && password.length < PASSWORD_MIN_LENGTH) return "密码至少 8 位";
  const others = users.filter(({ id }) => id !== stored?.id);
  if (findUsername(others, username)) return "该登录账号已存在";
  if (hiredOn && !isSoundDay(hiredOn)) return wrongDayText("入职时间");
  return hiredOn > todayDate() ? "入职时间不能是未来日期" : "";
}
