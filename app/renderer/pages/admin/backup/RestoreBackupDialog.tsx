import { type ReactNode, useState } from "react";
import { messageOf } from "../../../core/basics/texts";
import type { EncryptedBackup } from "../../../local/backup/encryption";
import type { ParsedBackup } from "../../../local/backup/reader";
import { clearLocalSession } from "../../../local/localSession";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import { FileButton } from "../../../ui/FileButton";
import { Modal } from "../../../ui/Modal";
import { RestoreOutcomeView, RestorePreview } from "./RestoreViews";
import { openBackupFile, type RestoreOutcome, type RestoreStep, runRestore, unlockBackup } from "./restoring";

const CONFIRMATION = "恢复";
/** Long enough to read that the ledger is back. */
const RELOAD_AFTER_MS = 1600;

/** Puts a backup in place of this computer's whole ledger, after saving the ledger as it is. */
export function RestoreBackupDialog({ onClose }: { onClose: () => void }) {
  const { settings, currentUser, toast } = useApp();
  const [step, setStep] = useState<RestoreStep>({ name: "pick" });
  const [fileName, setFileName] = useState("");
  const [password, setPassword] = useState("");
  const [confirmation, setConfirmation] = useState("");
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState("");

  /** Goes to the step that the work leads to, or stays and says why not. */
  const goOn = async (work: Promise<RestoreStep>) => {
    setError("");
    setBusy(true);
    try {
      setStep(await work);
    } catch (failure) {
      setError(messageOf(failure));
    }
    setBusy(false);
  };

  const unlock = (encrypted: EncryptedBackup) => {
    if (password.trim() && !isBusy) goOn(unlockBackup(encrypted, password));
  };

  const restore = async (backup: ParsedBackup) => {
    setError("");
    setStep({ name: "restoring" });
    let outcome: RestoreOutcome;
    try {
      outcome = await runRestore(backup, settings.backupDir, currentUser);
    } catch (failure) {
      setError(`恢复失败：${messageOf(failure)}（原有数据未被修改）`);
      setStep({ name: "preview", backup });
      return;
    }
    setStep({ name: "done", outcome });
    if (!outcome.isVerified) return;
    clearLocalSession();
    toast(`恢复完成，正在重新加载，请用${outcome.hasNewAccounts ? "备份里" : "本机原来"}的账号登录`);
    setTimeout(() => location.reload(), RELOAD_AFTER_MS);
  };

  const leave = () => {
    if (step.name === "restoring") return;
    // The window still holds the records of before, which must not be written back.
    if (step.name === "done") location.reload();
    else onClose();
  };

  const draw = (): { body: ReactNode; footer?: ReactNode } => {
    switch (step.name) {
      case "pick":
        return {
          body: (
            <>
              <p>
                选择之前导出的<b>完整备份</b>（<code>.json</code> / <code>.velmorabackup</code>）。恢复会用备份里的数据
                <b>覆盖本机全部账目</b>，操作前会自动给你留一份当前账本的备份。
              </p>
              <Field label="备份文件" hint="支持免费版 / 单机版的 v6 备份，也兼容旧版 v5 备份与加密备份（.json.enc）">
                <FileButton
                  icon="file"
                  accept=".json,.velmorabackup,.enc,application/json"
                  disabled={isBusy}
                  onFiles={([file]) => {
                    if (!file) return;
                    setFileName(file.name);
                    setPassword("");
                    goOn(openBackupFile(file));
                  }}
                >
                  {isBusy ? "正在读取…" : "选择文件"}
                </FileButton>
              </Field>
              {fileName && <p className="muted">已选：{fileName}</p>}
            </>
          ),
          footer: <Button onClick={leave}>关闭</Button>,
        };

      case "unlock":
        return {
          body: (
            <>
              <p>
                这份备份是<b>加密文件</b>（{fileName}）。请输入导出时设置的备份密码；
                密码只用于本次解密，不会保存到本机。
              </p>
              <Field label="备份密码">
                <input
                  className="input"
                  type="password"
                  autoComplete="off"
                  autoFocus
                  value={password}
                  onChange={(event) => {
                    setPassword(event.target.value);
                    setError("");
                  }}
                  onKeyDown={(event) => {
                    if (event.key === "Enter") unlock(step.encrypted);
                  }}
                />
              </Field>
            </>
          ),
          footer: (
            <>
              <Button onClick={leave}>取消</Button>
              <Button kind="primary" disabled={!password.trim() || isBusy} onClick={() => unlock(step.encrypted)}>
                {isBusy ? "正在解密…" : "解密并预览"}
              </Button>
            </>
          ),
        };

      case "preview":
        return {
          body: (
            <>
              <RestorePreview backup={step.backup} />
              <Field label="确认操作" hint="请输入「恢复」两个字，确认要覆盖本机账本">
                <input
                  className="input"
                  autoFocus
                  placeholder={CONFIRMATION}
                  value={confirmation}
                  onChange={(event) => setConfirmation(event.target.value)}
                />
              </Field>
            </>
          ),
          footer: (
            <>
              <Button onClick={leave}>取消</Button>
              <Button
                kind="danger"
                icon="warn"
                disabled={confirmation.trim() !== CONFIRMATION}
                onClick={() => restore(step.backup)}
              >
                覆盖本机账本并恢复
              </Button>
            </>
          ),
        };

      case "restoring":
        return {
          body: (
            <div role="status" className="stack">
              <strong>正在恢复，请勿关闭软件…</strong>
              <p className="muted">正在一个事务里替换全部账目；中途失败会整体回滚，原有数据不受影响。</p>
            </div>
          ),
        };

      case "done":
        return {
          body: <RestoreOutcomeView outcome={step.outcome} />,
          footer: <Button onClick={leave}>关闭</Button>,
        };
    }
  };

  const { body, footer } = draw();
  return (
    <Modal title="从备份恢复" size="narrow" onClose={leave} footer={footer}>
      <div key={step.name} className="stack">
        {body}
        {error && (
          <p className="bad" role="alert">
            {error}
          </p>
        )}
      </div>
    </Modal>
  );
}
