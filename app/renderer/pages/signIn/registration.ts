import { toAccount } from "../../core/basics/texts";
import type { RegistrationInput } from "../../state/sessionOperations";
import {
  type AddressCheck,
  type AddressValue,
  EMPTY_ADDRESS_VALUE,
  INITIAL_ADDRESS_CHECK,
} from "../../ui/address/address";
import type { Fault } from "./useSmsForm";

export const REGISTER_CODE_RESEND_SECONDS = 60;
/** The service takes no shorter one. */
export const MIN_PASSWORD_LENGTH = 8;

/** The registration form as it is filled in. */
export interface RegistrationDraft {
  shopName: string;
  ownerName: string;
  address: AddressValue;
  addressCheck: AddressCheck;
  phone: string;
  code: string;
  email: string;
  password: string;
  repeat: string;
}

export const EMPTY_REGISTRATION: RegistrationDraft = {
  shopName: "",
  ownerName: "",
  address: EMPTY_ADDRESS_VALUE,
  addressCheck: INITIAL_ADDRESS_CHECK,
  phone: "",
  code: "",
  email: "",
  password: "",
  repeat: "",
};

export const isMobileNumber = (phone: string) => /^1[0-9]{10}$/.test(toAccount(phone));

/** The first thing that keeps the shop from being registered. */
export function findRegistrationFault(draft: RegistrationDraft): Fault<RegistrationDraft> | undefined {
  if (!draft.shopName.trim()) return { field: "shopName", message: "请填写店铺名称" };
  if (!draft.addressCheck.valid) return { field: "address", message: draft.addressCheck.error || "请填写门店地址" };
  if (!isMobileNumber(draft.phone)) return { field: "phone", message: "请填写 11 位手机号" };
  if (!draft.code.trim()) return { field: "code", message: "请先获取并填写短信验证码" };
  if (draft.password.length < MIN_PASSWORD_LENGTH) return { field: "password", message: "登录密码至少 8 位" };
  if (draft.password !== draft.repeat) return { field: "repeat", message: "两次输入的密码不一致" };
  return undefined;
}

/** What is sent of it. What was left empty is left out. */
export const toRegistration = (draft: RegistrationDraft): RegistrationInput => ({
  shopName: draft.shopName.trim(),
  address: draft.addressCheck.text,
  displayName: draft.ownerName.trim() || undefined,
  phone: toAccount(draft.phone),
  code: draft.code.trim(),
  email: draft.email.trim() || undefined,
  password: draft.password,
});
