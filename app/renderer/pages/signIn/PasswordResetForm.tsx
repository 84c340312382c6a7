/*
 * Resets a password in two steps within one form: first a code is requested for the telephone
 * number, then the code and the new password, typed twice, are checked and sent. useSmsForm keeps
 * the draft, the messages, the busy state and the countdown, while this component keeps the step
 * and decides what a submit means in it. A successful reset ends in onBack with the account.
 */
import { type SyntheticEvent, useState } from "react";
import { requestPasswordResetCode, resetPassword } from "../../cloud/serverOperations";
import { toAccount } from "../../core/basics/texts";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { typedDigits } from "../../ui/typedDigits";
import { FormMessage } from "./FormMessage";
import { findResetFault, MIN_PHONE_LENGTH, RESET_CODE_RESEND_SECONDS } from "./passwordReset";
import { useSmsForm } from "./useSmsForm";

/**
 * Going back without a reset calls onBack with no argument, which leaves the choice of account to
 * the caller.
 */
interface PasswordResetFormProps {
  initialAccount: string;
  /** Back to the sign-in form, with the account whose password was set. */
  onBack: (account?: string) => void;
}

/** Sets a new password with a code that the account's telephone receives. */
export function PasswordResetForm({ initialAccount, onBack }: PasswordResetFormProps) {
  const { toast } = useApp();
  // Moves to "code" in the callback given to sendCode, and nothing here moves it back. The number
  // is locked from then on, so the reset goes to the number the code was asked for; to use
  // another, the user leaves the form and opens it again.
  const [step, setStep] = useState<"phone" | "code">("phone");
  const { form, draft, error, info, busy, secondsLeft, bind, refuse, run, sendCode } = useSmsForm({
    empty: { phone: initialAccount, code: "", password: "", repeat: "" },
    request: requestPasswordResetCode,
    resendSeconds: RESET_CODE_RESEND_SECONDS,
  });
  // Derived once for the length check, the heading, the reset and the way back, so these agree on
  // the number, while the field goes on showing the draft.
  const phone = toAccount(draft.phone);
  // busy is "" when idle and otherwise names the work. Whatever the work is, the buttons are
  // locked; the reset button's text changes only for "submit".
  const isBusy = busy !== "";

  const askForCode = () => {
    // Serves both the first request and the resend button. On a resend the step is "code" already,
    // so the callback changes nothing.
    if (phone.length < MIN_PHONE_LENGTH) refuse({ field: "phone", message: "请输入注册时用的手机号" });
    else sendCode(() => setStep("code"));
  };

  const reset = async () => {
    // If this throws, the toast and the way back are skipped and the form stays open; run was
    // given the fallback text for that case.
    await resetPassword({ phone, code: draft.code.trim(), password: draft.password });
    toast("密码已重置，请用新密码登录", "success");
    onBack(phone);
  };

  const submit = (event: SyntheticEvent) => {
    event.preventDefault();
    // This is false in the phone step, where the code and password fields are not on view and
    // still empty. There askForCode makes its own check of the number.
    const fault = step === "code" && findResetFault(draft);
    if (fault) refuse(fault);
    else if (step === "code") run("submit", reset, "重置失败，请稍后再试");
    else askForCode();
  };

  // With noValidate the browser shows no messages of its own, so faults reach the user through
  // refuse.
  return (
    <form ref={form} className="stack" noValidate onSubmit={submit}>
      <div className="login-head">
        <h1>找回密码</h1>
        <p>
          {step === "phone"
            ? "用注册时填的手机号收一条验证码，验证后就能设新密码"
            : `验证码已发到 ${phone}，5 分钟内有效`}
        </p>
      </div>
      <FormMessage error={error} info={info} />
      <Field label="注册手机号">
        <input
          className="input"
          type="tel"
          autoComplete="tel"
          autoFocus
          placeholder="请输入注册时填的手机号"
          {...bind("phone")}
          disabled={isBusy || step === "code"}
        />
      </Field>
      {step === "phone" ? (
        <Button type="submit" kind="primary" className="wide" icon="chat" disabled={isBusy}>
          {isBusy ? "正在发送..." : "获取验证码"}
        </Button>
      ) : (
        <>
          <Field label="短信验证码">
            <div className="login-code">
              <input
                className="input"
                inputMode="numeric"
                autoComplete="one-time-code"
                autoFocus
                placeholder="6 位数字"
                {...bind("code", (text) => typedDigits(text, 8))}
              />
              <Button disabled={isBusy || secondsLeft > 0} onClick={askForCode}>
                {secondsLeft > 0 ? `重新获取 (${secondsLeft}s)` : "重新获取"}
              </Button>
            </div>
          </Field>
          <Field label="新密码（至少 8 位）">
            <input
              className="input"
              type="password"
              autoComplete="new-password"
              placeholder="请输入新密码"
              {...bind("password")}
            />
          </Field>
          <Field label="再输一次新密码">
            <input
              className="input"
              type="password"
              autoComplete="new-password"
              placeholder="两次要一致"
              {...bind("repeat")}
            />
          </Field>
          <Button type="submit" kind="primary" className="wide" icon="save" disabled={isBusy}>
            {busy === "submit" ? "正在重置..." : "重置密码并返回登录"}
          </Button>
          <small className="muted">重置成功后，这个账号在其它设备上的登录会全部退出，需要用新密码重新登录。</small>
        </>
      )}
      <Button className="wide" disabled={isBusy} onClick={() => onBack()}>
        返回登录
      </Button>
    </form>
  );
}
