import type { User } from "../user";
import { AT } from "./common";

/** A member of the staff who could not sign in; `buildLocalUser` makes one who can. */
export const user = (fields: Partial<User> = {}): User => ({
  id: "usr_1",
  username: "xiaoli",
  passwordHash: "",
  salt: "",
  name: "小李",
  role: "staff",
  phone: "",
  remark: "",
  active: true,
  caps: [],
  createdAt: AT,
  lastLoginAt: "",
  hiredOn: "",
  ...fields,
});
