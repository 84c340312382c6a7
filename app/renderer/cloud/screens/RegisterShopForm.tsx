import { type SyntheticEvent, useState } from "react";
import { useApp } from "../../core/state/useApp";
import { AddressPicker } from "../../shell/ui/address/AddressPicker";
import { Button } from "../../shell/ui/Button";
import { Field } from "../../shell/ui/Field";
import { requestRegistrationCode } from "../serverOperations";
import { FormMessage, messageOf } from "./FormMessage";
import {
  EMPTY_REGISTRATION,
  isMobileNumber,
  REGISTER_CODE_RESEND_SECONDS,
  type RegistrationDraft,
  registrationError,
  toRegistration,
} from "./registration";
import { typedDigits } from "./typedDigits";
import { useSmsCode } from "./useSmsCode";

interface RegisterShopFormProps {
  /** Back to the sign-in form; with an account when that exists by now and only has to sign in. */
  onBack: (account?: string, error?: string) => void;
}

/** Opens a new shop on the service and signs its owner in. */
export function RegisterShopForm({ onBack }: RegisterShopFormProps) {
  const { registerShop } = useApp();
  const [draft, setDraft] = useState(EMPTY_REGISTRATION);
  const [error, setError] = useState("");
  const [busy, setBusy] = useState<"" | "code" | "register">("");
  const { secondsLeft, info, requestCode } = useSmsCode(requestRegistrationCode, REGISTER_CODE_RESEND_SECONDS);
  const isWaiting = secondsLeft > 0;
  const edit = (change: Partial<RegistrationDraft>) => setDraft((current) => ({ ...current, ...change }));

  const sendCode = async () => {
    if (!isMobileNumber(draft.phone)) {
      setError("请先填写 11 位手机号");
      return;
    }
    setBusy("code");
    setError("");
    try {
      const code = await requestCode(draft.phone.trim());
      if (code) edit({ code });
    } catch (failure) {
      setError(messageOf(failure, "发送失败，请稍后再试"));
    }
    setBusy("");
  };

  const register = async (event: SyntheticEvent) => {
    event.preventDefault();
    const fault = registrationError(draft);
    setError(fault);
    if (fault) return;
    setBusy("register");
    const result = await registerShop(toRegistration(draft));
    setBusy("");
    if (result.ok) return;
    const message = result.message || "注册失败";
    // The shop is there and its code is spent: what is left is to sign in.
    if (result.created) onBack(draft.phone.trim(), message);
    else setError(message);
  };

  return (
    <form className="stack" noValidate onSubmit={register}>
      <div className="login-head">
        <h1>注册店铺</h1>
        <p>开通一家新店并设置店主账号，注册成功后即可开始记账</p>
      </div>
      <FormMessage error={error} info={info} />
      <Field label="店铺名称">
        <input
          className="input"
          autoFocus
          placeholder="如：图文快印旗舰店"
          value={draft.shopName}
          onChange={(event) => edit({ shopName: event.target.value })}
        />
      </Field>
      <Field label="店主姓名" hint="开单时会记入经手人，可留空">
        <input
          className="input"
          placeholder="请输入姓名"
          value={draft.ownerName}
          onChange={(event) => edit({ ownerName: event.target.value })}
        />
      </Field>
      <Field label="门店地址" hint="必填：先选省 / 市 / 区，再填街道与门牌号（方便以后在地图上找到这家店）">
        <AddressPicker
          value={draft.address}
          disabled={busy !== ""}
          onChange={(address, addressCheck) => edit({ address, addressCheck })}
        />
      </Field>
      <Field label="手机号" hint="必填：11 位数字，用于登录与找回密码（会收到一条验证码）">
        <input
          className="input"
          type="tel"
          autoComplete="tel"
          placeholder="11 位手机号"
          value={draft.phone}
          disabled={busy !== "" || isWaiting}
          onChange={(event) => edit({ phone: typedDigits(event.target.value, 11) })}
        />
      </Field>
      <Field label="短信验证码" hint="点右侧「获取验证码」，输入收到的 6 位数字">
        <div className="login-code">
          <input
            className="input"
            inputMode="numeric"
            autoComplete="one-time-code"
            placeholder="6 位数字"
            value={draft.code}
            onChange={(event) => edit({ code: typedDigits(event.target.value, 8) })}
          />
          <Button disabled={busy !== "" || isWaiting} onClick={sendCode}>
            {isWaiting ? `重新获取 (${secondsLeft}s)` : "获取验证码"}
          </Button>
        </div>
      </Field>
      <Field label="邮箱" hint="选填：用于登录与通知（找回密码走手机短信，不再需要邮箱）">
        <input
          className="input"
          type="email"
          autoComplete="email"
          placeholder="选填"
          value={draft.email}
          onChange={(event) => edit({ email: event.target.value })}
        />
      </Field>
      <Field label="登录密码" hint="至少 8 位">
        <input
          className="input"
          type="password"
          autoComplete="new-password"
          placeholder="至少 8 位"
          value={draft.password}
          onChange={(event) => edit({ password: event.target.value })}
        />
      </Field>
      <Field label="确认密码">
        <input
          className="input"
          type="password"
          autoComplete="new-password"
          placeholder="请再次输入密码"
          value={draft.repeat}
          onChange={(event) => edit({ repeat: event.target.value })}
        />
      </Field>
      <Button type="submit" kind="primary" className="wide" icon="store" disabled={busy !== ""}>
        {busy === "register" ? "正在注册..." : "注册并进入"}
      </Button>
      <Button className="wide" disabled={busy !== ""} onClick={() => onBack()}>
        已有店铺？返回登录
      </Button>
    </form>
  );
}
