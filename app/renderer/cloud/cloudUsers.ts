import type { CloudIdentity, StaffRecord } from "../core/records/sync";
import type { User } from "../core/records/user";

// The service checks its accounts itself, so their copies here hold no password.

const PASSWORDLESS = { passwordHash: "", salt: "" };

export const identityToUser = ({ userId, displayName, email, phone, role, caps }: CloudIdentity): User => ({
  id: userId,
  name: displayName,
  username: email || phone || "",
  role,
  caps,
  active: true,
  phone: phone || "",
  remark: "",
  createdAt: "",
  lastLoginAt: "",
  hiredOn: "",
  ...PASSWORDLESS,
});

export const staffToUser = ({ email, phone, hiredOn, ...staff }: StaffRecord): User => ({
  id: staff.id,
  name: staff.name,
  username: email || phone || "",
  role: staff.role,
  caps: staff.caps,
  active: staff.active,
  phone: phone || "",
  remark: staff.remark,
  createdAt: staff.createdAt,
  lastLoginAt: "",
  hiredOn: hiredOn || "",
  ...PASSWORDLESS,
});
