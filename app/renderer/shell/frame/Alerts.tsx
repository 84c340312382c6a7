import { type ReactNode, useState } from "react";
import { deviceStore } from "../../core/deviceStore";
import { OfflineVaultSetupDialog } from "../../pages/signIn/OfflineVaultSetupDialog";
import { type Go, PASSWORD_PLACE } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import { SignInNotice } from "./SignInNotice";
import { describeStaleData, describeSyncIssues } from "./syncStatus";
import type { Connection } from "./useConnection";

const VAULT_PROMPT_KEY = "velmora.vaultSetup.dismissed";

interface AlertsProps {
  go: Go;
  connection: Connection;
}

/** What the user should know or do before the page below is read. */
export function Alerts({ go, connection }: AlertsProps) {
  const { mode, localDefaultPwd, vaultNeedsSetup, dismissVaultSetup } = useApp();
  const [isSettingUpVault, setSettingUpVault] = useState(false);
  const [isVaultPromptOff, setVaultPromptOff] = useState(() => deviceStore.read(VAULT_PROMPT_KEY) === "1");

  const stopVaultPrompt = () => {
    setVaultPromptOff(true);
    deviceStore.write(VAULT_PROMPT_KEY, "1");
    dismissVaultSetup();
  };

  return (
    <div className="alerts no-print">
      <SignInNotice isReached={connection.reached} />
      <StaleData connection={connection} />
      <SyncIssues />
      {mode === "local" && localDefaultPwd && (
        <Notice
          tone="warn"
          title="当前还在使用默认密码"
          actions={
            <Button small kind="primary" onClick={() => go("settings", { id: PASSWORD_PLACE })}>
              去修改
            </Button>
          }
        >
          默认密码是公开的，被他人知道就能打开这台电脑上的全部账目。建议尽快修改登录密码。
        </Notice>
      )}
      {vaultNeedsSetup && !isVaultPromptOff && (
        <Notice
          icon="lock"
          title="断网时也能打开本机账本"
          actions={
            <>
              <Button small kind="primary" onClick={() => setSettingUpVault(true)}>
                现在设置
              </Button>
              <Button small onClick={stopVaultPrompt}>
                不再提醒
              </Button>
            </>
          }
        >
          设置离线解锁码后，断网冷启动仍能查看和开单；不设置不影响联网使用。设置页随时可以开。
        </Notice>
      )}
      {isSettingUpVault && <OfflineVaultSetupDialog onClose={() => setSettingUpVault(false)} />}
    </div>
  );
}

function StaleData({ connection: { online, isRetrying, retry } }: { connection: Connection }): ReactNode {
  const { mode, offline, signInEnded, hasOfflineVault, syncIncomplete, syncFailed, syncActive, lastSyncOkAt } =
    useApp();
  if (mode === "local" || offline || signInEnded || (online && !syncIncomplete && !syncFailed)) return null;
  const { title, text } = describeStaleData(online, lastSyncOkAt, hasOfflineVault);
  const isRunning = isRetrying || syncActive;
  return (
    <div role="status">
      <Notice
        tone="warn"
        title={title}
        actions={
          <Button small disabled={isRunning} onClick={() => retry()}>
            {isRunning ? "重试中…" : "重试连接"}
          </Button>
        }
      >
        {text}
      </Notice>
    </div>
  );
}

function SyncIssues(): ReactNode {
  const { syncIssues, dismissSyncIssues } = useApp();
  if (syncIssues.length === 0) return null;
  return (
    <div role="alert">
      <Notice
        tone="warn"
        title={`${syncIssues.length} 条离线改动没能同步上去`}
        actions={
          <Button small onClick={dismissSyncIssues}>
            知道了
          </Button>
        }
      >
        {describeSyncIssues(syncIssues)}
      </Notice>
    </div>
  );
}
