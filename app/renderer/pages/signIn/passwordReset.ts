import { MIN_PASSWORD_LENGTH } from "./registration";
import type { Fault } from "./useSmsForm";

export const RESET_CODE_RESEND_SECONDS = 60;
/** What is a number is for the service to say; shorter texts are slips. */
export const MIN_PHONE_LENGTH = 5;

export interface ResetDraft {
  phone: string;
  code: string;
  password: string;
  repeat: string;
}

/** The first thing that keeps the new password from being set. */
export function findResetFault({ code, password, repeat }: ResetDraft): Fault<ResetDraft> | undefined {
  if (!code.trim()) return { field: "code", message: "请填写短信里的验证码" };
  if (password.length < MIN_PASSWORD_LENGTH) return { field: "password", message: "新密码至少 8 位" };
  if (password !== repeat) return { field: "repeat", message: "两次输入的新密码不一致" };
  return undefined;
}
