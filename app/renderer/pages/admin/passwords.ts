export const PASSWORD_MIN_LENGTH = 8;

/** What keeps a new password from being taken; empty when nothing does. */
export function newPasswordFault(password: string, repeat: string): string {
  if (password.length < PASSWORD_MIN_LENGTH) return "密码至少 8 位";
  return password === repeat ? "" : "两次输入的密码不一致";
}
