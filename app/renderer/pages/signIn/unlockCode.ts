import { typedDigits } from "../../ui/typedDigits";

const UNLOCK_CODE_LENGTH = 6;

/** What every box for the code that opens the ledger offline has in common. */
export const UNLOCK_CODE_INPUT = { inputMode: "numeric", autoComplete: "off", placeholder: "6 位数字" } as const;

export const unlockCodeDigits = (text: string) => typedDigits(text, UNLOCK_CODE_LENGTH);

/** What keeps a new code from being saved; empty when nothing does. */
export function unlockCodeError(code: string, repeat: string): string {
  if (code.length !== UNLOCK_CODE_LENGTH) return "请输入 6 位数字";
  return code === repeat ? "" : "两次输入的解锁码不一致";
}
