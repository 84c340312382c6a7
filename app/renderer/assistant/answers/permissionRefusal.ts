import { CAP_INFO } from "../../core/permissions";
import type { CapKey } from "../../core/vocabulary";

/** What a user reads who may not know or do what they ask for. */
export const permissionRefusal = (capability: string, what: string) =>
  `当前账号没有「${capability}」权限，不能查看或操作${what}。如果需要使用，请让店长在「员工账号」里给这个账号授权。`;

export const refusalOf = (cap: CapKey, what: string) => permissionRefusal(CAP_INFO[cap].label, what);
