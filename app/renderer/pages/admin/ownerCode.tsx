import { useState } from "react";
import { requestStaffPasswordCode } from "../../cloud/serverOperations";
import { messageOf } from "../../core/basics/texts";
import { useApp } from "../../state/useApp";
import { Field } from "../../ui/Field";
import { SmsCodeButton } from "../../ui/SmsCodeButton";
import { typedDigits } from "../../ui/typedDigits";

/** The code by text message with which the owner confirms a change of accounts. */
export function useOwnerCode() {
  const { toast } = useApp();
  const [code, setCode] = useState("");

  const request = async () => {
    try {
      const { devCode } = await requestStaffPasswordCode();
      if (devCode) setCode(devCode);
      toast(devCode ? `本机联调：验证码已自动填入（${devCode}）` : "验证码已发送，5 分钟内有效", "info");
    } catch (error) {
      toast(messageOf(error) || "发送失败，请稍后再试", "error");
      throw error; // or the button would count down
    }
  };
  return { code, setCode, request };
}

interface OwnerCodeFieldProps {
  ownerCode: ReturnType<typeof useOwnerCode>;
  hint: string;
  className?: string;
}

export const OwnerCodeField = ({ ownerCode: { code, setCode, request }, ...field }: OwnerCodeFieldProps) => (
  <Field label="短信验证码" {...field}>
    <input
      className="input"
      aria-label="短信验证码"
      inputMode="numeric"
      autoComplete="one-time-code"
      placeholder="6 位数字"
      value={code}
      onChange={({ target }) => setCode(typedDigits(target.value, 8))}
    />
    <SmsCodeButton onRequest={request} />
  </Field>
);
