import { type SyntheticEvent, useState } from "react";
import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";
import { Field } from "../ui/Field";
import { Modal } from "../ui/Modal";

const FORM = "sign-in-again";

interface SignInAgainDialogProps {
  onClose: () => void;
  /**
   * Signs out instead. Given when the service has ended the sign-in, perhaps since it was taken away: nobody reads on
   * without a new one.
   */
  onSignOut?: () => void;
  /** Why somebody who is signed in has to show that it is them; then `onSignedIn` goes on. */
  reason?: string;
  onSignedIn?: () => void;
}

/** Signs in to the shop that is open, over the page and what is typed there. */
export function SignInAgainDialog({ onClose, onSignOut, reason, onSignedIn }: SignInAgainDialogProps) {
  const { mode, offline, currentUser, shopId, login } = useApp();
  const hasEnded = onSignOut !== undefined;
  const occasion = reason ? "确认身份" : "重新登录";
  const known = currentUser?.username ?? "";
  const [account, setAccount] = useState(known);
  const [password, setPassword] = useState("");
  const [error, setError] = useState("");
  const [isBusy, setBusy] = useState(false);

  const signIn = async (event: SyntheticEvent) => {
    event.preventDefault();
    if (!account.trim() || !password) return setError("请输入账号和密码");
    setError("");
    setBusy(true);
    const result = await login(account, password, shopId);
    setBusy(false);
    if (!result.ok) return setError(result.message || "登录失败");
    onClose();
    onSignedIn?.();
  };

  const footer = (
    <>
      <Button disabled={isBusy} onClick={onSignOut ?? onClose}>
        {hasEnded ? "退出登录" : "取消"}
      </Button>
      <Button type="submit" form={FORM} kind="primary" disabled={isBusy}>
        {isBusy ? "正在登录..." : reason ? "确认" : "登录"}
      </Button>
    </>
  );
  return (
    <Modal title={hasEnded ? "登录已失效" : occasion} size="narrow" covers={hasEnded} onClose={onClose} footer={footer}>
      <form id={FORM} className="stack" noValidate onSubmit={signIn}>
        <p>{reason ?? "登录后回到现在这一页，已填的内容都还在。要换人使用，请先退出登录。"}</p>
        <Field label={mode === "local" ? "用户名" : "手机号或邮箱"}>
          <input
            className="input"
            autoComplete="username"
            // The unlock code opens the ledger also when the phone number has changed since.
            readOnly={known !== "" && !offline}
            value={account}
            onChange={(event) => setAccount(event.target.value)}
          />
        </Field>
        <Field label="登录密码">
          <input
            className="input"
            type="password"
            autoComplete="current-password"
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </Field>
        {error && (
          <p className="bad" role="alert">
            {error}
          </p>
        )}
      </form>
    </Modal>
  );
}
