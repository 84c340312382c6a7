export const PASSWORD_MIN_LENGTH = 8;

/** What keeps a new password from being taken; empty when nothing does. */
export function newPasswordFault(password: string, repeat: string): string {
  if (password.length < PASSWORD_MIN_LENGTH) return "密码至少 8 位";
  return password === repeat ? "" : "两次输入的密码不一致";
}

export const OWN_PASSWORD_FIRST = "新建管理员或修改密码前，请输入你自己的登录密码确认是你本人。";
