/*
 * Puts together the sign-in view: a banner, a tip, notices, and then either the account fields or
 * a choice of shops. What is shown follows from the signIn state that LoginPage owns: a filled
 * shops list replaces the fields, and a device code turns the plain error into a notice. Both ways
 * in end in signIn.submit, from the fields without a shop and from the choice with its id.
 */
import { type SyntheticEvent, useEffect, useId, useRef, useState } from "react";
import { isWaiting, listOutboxOps } from "../../cloud/outbox";
import { DEFAULT_OWNER_LOGIN } from "../../local/localUsers";
import { isLedgerLost } from "../../local/lostLedger";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { Notice } from "../../ui/Notice";
import { ReleaseBanner } from "./ReleaseBanner";
import { useFirstPassword } from "./useFirstPassword";
import type { SignInState } from "./useSignIn";

interface SignInFormProps {
  signIn: SignInState;
  onForgot: () => void;
  onRegister: () => void;
}

/** Lets somebody into the shop with account and password. */
export function SignInForm({ signIn, onForgot, onRegister }: SignInFormProps) {
  // error is shown in one place at a time: inside DeviceNotice when there is a device code,
  // otherwise in the paragraph below.
  const { error, deviceCode, shops } = signIn;
  // Ties the message to the fields for screen readers. It is handed on only while the paragraph
  // with this id is rendered, so the fields do not refer to a missing element.
  const errorId = useId();
  return (
    <>
      <ReleaseBanner variant="login" />
      <div className="login-head">
        <h1>账号登录</h1>
        <SignInTip />
      </div>
      {deviceCode && <DeviceNotice code={deviceCode} message={error} />}
      {error && !deviceCode && (
        <p className="login-message" id={errorId} role="alert">
          {error}
        </p>
      )}
      <WaitingNotice />
      {shops.length > 0 ? (
        <ShopChoice signIn={signIn} />
      ) : (
        <Credentials
          signIn={signIn}
          errorId={error && !deviceCode ? errorId : undefined}
          onForgot={onForgot}
          onRegister={onRegister}
        />
      )}
    </>
  );
}

function SignInTip() {
  const { mode } = useApp();
  const firstPasswordWorks = useFirstPassword(mode === "local");
  // The answer is still open. The blank line holds the place of the tip, so that the form below
  // moves less when the text arrives.
  if (firstPasswordWorks === undefined) return <p>&nbsp;</p>;
  if (!firstPasswordWorks) return <p>请使用店内分配的账号登录，操作记录会记入对应员工绩效</p>;
  // Shown only once the first password is known to work, so the tip does not offer a login that
  // would be refused.
  const { username, password } = DEFAULT_OWNER_LOGIN;
  return (
    <>
      <p className="first-password">
        本地版首次使用请用 <b>{username}</b> / <b>{password}</b> 登录，登录后请尽快修改密码
      </p>
      {isLedgerLost() && <LostLedgerNotice />}
    </>
  );
}

/** An empty ledger in place of the shop's own is no first start, though the same account opens it. */
const LostLedgerNotice = () => (
  <div role="alert">
    <Notice tone="bad" title="没有读到这台电脑上原来的账本">
      <p>它可能因断电或磁盘故障损坏，现在打开的是一本空账，请先不要开单。</p>
      <p>用上面的账号登录，再到「系统设置」点「从备份恢复」，选最近的备份文件。</p>
    </Notice>
  </div>
);

/** Whoever was dismissed cannot upload what they wrote offline, and would leave without a word about it. */
function WaitingNotice() {
  // Counted once when the form appears; later changes to the outbox do not alter it.
  const [count, setCount] = useState(0);
  useEffect(() => {
    // If the outbox cannot be read, the count stays 0 and no notice appears, and signing in goes
    // on undisturbed.
    listOutboxOps().then(
      (changes) => setCount(changes.filter(isWaiting).length),
      () => {},
    );
  }, []);
  if (count === 0) return null;
  return (
    <Notice tone="warn" title={`这台电脑上还有 ${count} 条离线改动没有上传`}>
      <p>登录后会自动上传。账号已停用的，请店长在这台电脑上登录一次，账目就不会少。</p>
    </Notice>
  );
}

/**
 * A code without an entry gets the general title in DeviceNotice, so an unknown one is still
 * shown.
 */
const DEVICE_TITLES: Record<string, string> = {
  device_pending: "这台设备正在等待店长授权",
  device_revoked: "这台设备的授权已被取消",
};

const DeviceNotice = ({ code, message }: { code: string; message: string }) => (
  <div role="alert">
    <Notice tone="warn" icon="lock" title={DEVICE_TITLES[code] ?? "这台设备需要店长授权"}>
      <p>{message}</p>
      <p>店长通过后，再点一次「登录」即可。</p>
    </Notice>
  </div>
);

/**
 * A click passes only the shop's id to submit, so account and password are not asked for again. To
 * go back it is enough to empty shops, because SignInForm shows the fields whenever the list is
 * empty.
 */
function ShopChoice({ signIn: { shops, busy, patch, submit } }: { signIn: SignInState }) {
  return (
    <>
      <p>该账号属于多家店铺，请选择要进入的店铺：</p>
      <div className="shop-choice">
        {shops.map(({ shopId, shopName, role }, index) => (
          <button key={shopId} type="button" autoFocus={index === 0} disabled={busy} onClick={() => submit(shopId)}>
            <strong>{shopName}</strong>
            <span className="tag">{role === "owner" ? "管理员" : "员工"}</span>
          </button>
        ))}
      </div>
      <Button className="wide" onClick={() => patch({ shops: [] })}>
        ← 返回重新输入账号
      </Button>
    </>
  );
}

/**
 * errorId is undefined when there is no error or when DeviceNotice shows it, so Credentials takes
 * its presence to mean that the entries were refused.
 */
type CredentialsProps = SignInFormProps & { errorId?: string };

function Credentials({ signIn, errorId, onForgot, onRegister }: CredentialsProps) {
  const { mode, hasOfflineVault, requestOfflineUnlock } = useApp();
  const { account, password, busy, patch, submit } = signIn;
  const [isVisible, setVisible] = useState(false);
  const accountField = useRef<HTMLInputElement>(null);
  const passwordField = useRef<HTMLInputElement>(null);
  const isLocal = mode === "local";
  // Spread over both fields, so a refusal marks account and password alike.
  const wrong = { "aria-invalid": errorId !== undefined, "aria-describedby": errorId };
  // Someone who comes back here goes on with what is missing or refused.
  const startsAtPassword = account !== "" && (password === "" || errorId !== undefined);

  const signInNow = async (event: SyntheticEvent) => {
    event.preventDefault();
    // The account is trimmed for this test and the password is not: three spaces count as a
    // missing account but as a given password.
    if (!account.trim() || !password) {
      // The device code is emptied too, or this message would appear inside the device notice.
      patch({ error: "请输入账号和密码", deviceCode: "" });
      // With both missing, the account field comes first; the password gets the focus only when an
      // account is there.
      (account.trim() ? passwordField : accountField).current?.focus();
      return;
    }
    // No shop is named here. If the answer brings a list of shops, ShopChoice takes the place of
    // this form and the field is gone, which the optional call below allows for.
    const { retype } = await submit();
    if (retype) passwordField.current?.select();
  };

  // autoFocus acts only when a field is mounted, so typing does not move the focus although
  // startsAtPassword changes with it. Coming back with an account and an empty password starts at
  // the password; with no account, the start is at the account.
  return (
    <form className="stack" noValidate onSubmit={signInNow}>
      <Field label={isLocal ? "用户名" : "手机号或邮箱"}>
        <input
          ref={accountField}
          className="input"
          autoFocus={!startsAtPassword}
          autoComplete="username"
          placeholder={isLocal ? "请输入用户名" : "请输入手机号或邮箱"}
          value={account}
          {...wrong}
          onChange={(event) => patch({ account: event.target.value, deviceCode: "" })}
        />
      </Field>
      <Field label="登录密码">
        <div className="input-group">
          <input
            ref={passwordField}
            className="input"
            type={isVisible ? "text" : "password"}
            autoFocus={startsAtPassword}
            autoComplete="current-password"
            placeholder="请输入密码"
            value={password}
            {...wrong}
            onChange={(event) => patch({ password: event.target.value, deviceCode: "" })}
          />
          <button
            type="button"
            aria-label={isVisible ? "隐藏密码" : "显示密码"}
            aria-pressed={isVisible}
            onMouseDown={(event) => event.preventDefault()} // the password keeps the focus
            onClick={() => setVisible(!isVisible)}
          >
            {isVisible ? "隐藏" : "显示"}
          </button>
        </div>
      </Field>
      <Button type="submit" kind="primary" className="wide" icon="lock" disabled={busy}>
        {busy ? "正在登录..." : "登 录"}
      </Button>
      {!isLocal && hasOfflineVault && (
        <Button className="wide" icon="refresh" onClick={requestOfflineUnlock}>
          离线打开本机账本（需要 6 位解锁码）
        </Button>
      )}
      <div className="login-links">
        {isLocal ? (
          <span>账号在本机，忘记密码请联系售后</span>
        ) : (
          <>
            <button type="button" className="link" onClick={onForgot}>
              忘记密码
            </button>
            <button type="button" className="link" onClick={onRegister}>
              还没有店铺？注册店铺
            </button>
          </>
        )}
      </div>
    </form>
  );
}
