/*
 * Collects the data of a new shop and its owner, confirms the mobile number with a code and
 * registers everything in one call. The draft, the countdown and the busy state come from
 * useSmsForm, and the checks and the conversion of the draft from the registration module. If the
 * shop was created but the call still did not succeed, the form goes back to sign-in with the
 * account and the message; otherwise a failure keeps the user here.
 */
import type { SyntheticEvent } from "react";
import { requestRegistrationCode } from "../../cloud/serverOperations";
import { useApp } from "../../state/useApp";
import { AddressPicker } from "../../ui/address/AddressPicker";
import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { typedDigits } from "../../ui/typedDigits";
import { FormMessage } from "./FormMessage";
import {
  EMPTY_REGISTRATION,
  findRegistrationFault,
  isMobileNumber,
  REGISTER_CODE_RESEND_SECONDS,
  toRegistration,
} from "./registration";
import { useSmsForm } from "./useSmsForm";

/**
 * When the user goes back by choice, onBack gets no argument, and the login page then leaves its
 * sign-in data alone.
 */
interface RegisterShopFormProps {
  /** Back to the sign-in form; with an account when that exists by now and only has to sign in. */
  onBack: (account?: string, error?: string) => void;
}

/** Opens a new shop on the service and signs its owner in. */
export function RegisterShopForm({ onBack }: RegisterShopFormProps) {
  const { registerShop } = useApp();
  // bind ties one text field to the draft by its name, with an optional function that filters the
  // typed text. edit can change several entries in one go, which the address needs: the picker
  // reports the address and its check together.
  const { form, draft, error, info, busy, secondsLeft, edit, bind, refuse, run, sendCode } = useSmsForm({
    empty: EMPTY_REGISTRATION,
    request: requestRegistrationCode,
    resendSeconds: REGISTER_CODE_RESEND_SECONDS,
  });
  const isBusy = busy !== "";
  // While the countdown runs, the number is locked along with the button, so it cannot be changed
  // right after a code was sent to it. At 0 both open again, unless other work is going on.
  const isWaiting = secondsLeft > 0;

  // Only the number has to be right for this; the rest of the form may still be empty, as it is
  // checked on submit. sendCode needs no callback here, since the code field is on view from the
  // start.
  const askForCode = () => {
    if (isMobileNumber(draft.phone)) sendCode();
    else refuse({ field: "phone", message: "请先填写 11 位手机号" });
  };

  // Tells three outcomes apart. With ok there is nothing left to do here; created without ok leads
  // to the sign-in form; neither of them is thrown as an error, so that run handles it like any
  // other failure of the call.
  const register = async () => {
    const result = await registerShop(toRegistration(draft));
    if (result.ok) return;
    // The shop is there and its code is spent: what is left is to sign in.
    if (result.created) onBack(draft.phone.trim(), result.message);
    else throw new Error(result.message);
  };

  const submit = (event: SyntheticEvent) => {
    event.preventDefault();
    // A fault stops the submit before anything is sent, and refuse is told which field it belongs
    // to.
    const fault = findRegistrationFault(draft);
    // "submit" is the name the button compares busy with; other work disables the button but
    // leaves its text alone.
    if (fault) refuse(fault);
    else run("submit", register, "注册失败");
  };

  // noValidate leaves the checks to findRegistrationFault, although the browser would otherwise
  // test the email field. The fieldset gives the address a named element in the form, since the
  // picker is not tied to the draft by bind.
  return (
    <form ref={form} className="stack" noValidate onSubmit={submit}>
      <div className="login-head">
        <h1>注册店铺</h1>
        <p>开通一家新店并设置店主账号，注册成功后即可开始记账</p>
      </div>
      <FormMessage error={error} info={info} />
      <div className="login-pair">
        <Field label="店铺名称">
          <input className="input" autoFocus placeholder="如：图文快印旗舰店" {...bind("shopName")} />
        </Field>
        <Field label="店主姓名" hint="开单时会记入经手人，可留空">
          <input className="input" placeholder="请输入姓名" {...bind("ownerName")} />
        </Field>
      </div>
      <fieldset name="address">
        <Field label="门店地址" hint="必填：先选省 / 市 / 区，再填街道与门牌号（方便以后在地图上找到这家店）">
          <AddressPicker
            value={draft.address}
            disabled={isBusy}
            onChange={(address, addressCheck) => edit({ address, addressCheck })}
          />
        </Field>
      </fieldset>
      <Field label="手机号" hint="必填：11 位数字，用于登录与找回密码（会收到一条验证码）">
        <input
          className="input"
          type="tel"
          autoComplete="tel"
          placeholder="11 位手机号"
          {...bind("phone", (text) => typedDigits(text, 11))}
          disabled={isBusy || isWaiting}
        />
      </Field>
      <Field label="短信验证码" hint="点右侧「获取验证码」，输入收到的 6 位数字">
        <div className="login-code">
          <input
            className="input"
            inputMode="numeric"
            autoComplete="one-time-code"
            placeholder="6 位数字"
            {...bind("code", (text) => typedDigits(text, 8))}
          />
          <Button disabled={isBusy || isWaiting} onClick={askForCode}>
            {isWaiting ? `重新获取 (${secondsLeft}s)` : "获取验证码"}
          </Button>
        </div>
      </Field>
      <Field label="邮箱" hint="选填：用于登录与通知（找回密码走手机短信，不再需要邮箱）">
        <input className="input" type="email" autoComplete="email" placeholder="选填" {...bind("email")} />
      </Field>
      <div className="login-pair">
        <Field label="登录密码" hint="至少 8 位">
          <input
            className="input"
            type="password"
            autoComplete="new-password"
            placeholder="至少 8 位"
            {...bind("password")}
          />
        </Field>
        <Field label="确认密码">
          <input
            className="input"
            type="password"
            autoComplete="new-password"
            placeholder="请再次输入密码"
            {...bind("repeat")}
          />
        </Field>
      </div>
      <Button type="submit" kind="primary" className="wide" icon="store" disabled={isBusy}>
        {busy === "submit" ? "正在注册..." : "注册并进入"}
      </Button>
      <Button className="wide" disabled={isBusy} onClick={() => onBack()}>
        已有店铺？返回登录
      </Button>
    </form>
  );
}
