/*
 * Takes a new unlock code twice together with the login password, and stores the code only after
 * the password has passed a login. save first checks what needs no network, then store signs in
 * and sets up the vault. Putting it off and closing the window both go through leave, while a
 * successful save calls onClose without dismissVaultSetup.
 */
import { useState } from "react";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { FormModal } from "../../ui/FormModal";
import { UNLOCK_CODE_INPUT, unlockCodeDigits, unlockCodeError } from "./unlockCode";

/**
 * The save button is in the footer, outside the form element. Its form attribute names this id,
 * and without that link neither a click nor Enter in a field would submit.
 */
const FORM = "offline-vault-setup";

/** Lets the user choose the code that opens this computer's copy of the ledger without a network. */
export function OfflineVaultSetupDialog({ onClose }: { onClose?: () => void }) {
  const { currentUser, shopId, offline, login, setupOfflineVault, dismissVaultSetup, toast } = useApp();
  const [password, setPassword] = useState("");
  const [code, setCode] = useState("");
  const [repeat, setRepeat] = useState("");
  const [error, setError] = useState("");
  const [isSaving, setSaving] = useState(false);

  // onClose may be absent; then dismissVaultSetup is all that happens here.
  const leave = () => {
    dismissVaultSetup();
    onClose?.();
  };

  // Gives back the text of the failure, or "" for success. The order matters: setupOfflineVault is
  // called only after login has answered ok, so a refused password never reaches it.
  const store = async (): Promise<string> => {
    if (!password) return "请输入登录密码";
    // Whoever passes by an unattended computer would make themselves a lasting key to the ledger.
    const signIn = await login(currentUser?.username ?? "", password, shopId);
    if (!signIn.ok) return signIn.message || "登录失败";
    const result = await setupOfflineVault(code);
    return result.ok ? "" : result.error || "设置失败";
  };

  const save = async () => {
    // A fault in the codes wins over being offline, so the network is mentioned only when the two
    // entries are in order. Being offline stops the save here, because store cannot do without a
    // login.
    const fault = unlockCodeError(code, repeat) || (offline ? "请先联网登录，再设置离线解锁码" : "");
    setError(fault);
    if (fault) return;
    setSaving(true);
    const failure = await store();
    setSaving(false);
    // The fields keep what was typed, so after a wrong password the code need not be entered
    // again.
    if (failure) return setError(failure);
    toast("离线解锁码已保存", "success");
    onClose?.();
  };

  const footer = (
    <>
      <Button onClick={leave}>稍后再说</Button>
      <Button type="submit" form={FORM} kind="primary" disabled={isSaving}>
        {isSaving ? "保存中…" : "保存解锁码"}
      </Button>
    </>
  );
  return (
    <FormModal title="设置离线解锁码" size="narrow" onClose={leave} footer={footer}>
      <form
        id={FORM}
        className="stack"
        onSubmit={(event) => {
          event.preventDefault();
          save();
        }}
      >
        <p>
          设置一个 <strong>6 位数字</strong>解锁码。断网时打开软件要输入它，才能查看本机账本 （最后在线验证后 7
          天内还可以继续记账）。
        </p>
        <p>解锁码只保存在本机（Windows 用系统加密存储），不联网、不上传云端； 请记牢，忘记时需联网登录后重设。</p>
        <p>
          <strong>不设置也可以：</strong>联网使用完全不受影响；只是断网冷启动时打不开本机账本，
          要等恢复网络重新登录后才能继续看账、开单。
        </p>
        <Field label="离线解锁码">
          <input
            className="input"
            {...UNLOCK_CODE_INPUT}
            value={code}
            onChange={(event) => setCode(unlockCodeDigits(event.target.value))}
          />
        </Field>
        <Field label="再输入一次">
          <input
            className="input"
            aria-label="再次输入离线解锁码"
            {...UNLOCK_CODE_INPUT}
            value={repeat}
            onChange={(event) => setRepeat(unlockCodeDigits(event.target.value))}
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
    </FormModal>
  );
}
