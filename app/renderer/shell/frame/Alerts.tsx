import { type ReactNode, useMemo, useState } from "react";
import { declineVault, hasDeclinedVault, hasLostVault } from "../../cloud/offlineVault";
import { withAccountNames } from "../../core/accounts";
import type { SyncIssue } from "../../core/records/sync";
import { OfflineVaultSetupDialog } from "../../pages/signIn/OfflineVaultSetupDialog";
import { type Go, PASSWORD_PLACE } from "../../parts/navigation";
import { isCountedSince } from "../../state/lateMoney";
import { withoutBooked } from "../../state/offlineMoney";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import { PrepayNotices } from "./PrepayNotices";
import { SignInNotice } from "./SignInNotice";
import {
  describeEarlyClock,
  describeStaleData,
  describeSyncIssues,
  describeTakenOver,
  describeWrongClock,
} from "./syncStatus";
import type { Connection } from "./useConnection";

interface AlertsProps {
  go: Go;
  /** Does what ends the present page, after asking about unsaved work. */
  leaveFor: (action: () => void) => void;
  connection: Connection;
}

/** What the user should know or do before the page below is read. */
export function Alerts({ go, leaveFor, connection }: AlertsProps) {
  const app = useApp();
  const { mode, currentUser, orders, localDefaultPwd, vaultNeedsSetup, dismissVaultSetup } = app;
  const userId = currentUser?.id ?? "";
  const earlyClock = useMemo(() => mode === "local" && describeEarlyClock(orders), [mode, orders]);
  const wrongClock = mode === "cloud" ? describeWrongClock(app) : earlyClock;
  const [isSettingUpVault, setSettingUpVault] = useState(false);

  const stopVaultPrompt = () => {
    declineVault(userId);
    dismissVaultSetup();
  };

  return (
    <div className="alerts no-print">
      {wrongClock && (
        <Notice tone="bad" title="这台电脑的日期不对">
          {wrongClock}
        </Notice>
      )}
      <SignInNotice isReached={connection.reached} leaveFor={leaveFor} />
      <StaleData connection={connection} />
      <TakenOver />
      <SyncIssues />
      <WaitingChanges />
      <PrepayNotices />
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
      {vaultNeedsSetup && connection.online && !hasDeclinedVault(userId) && (
        <Notice
          icon="lock"
          title={hasLostVault(userId) ? "离线解锁码要重新设置" : "断网时也能打开本机账本"}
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
          {hasLostVault(userId)
            ? "别人在这台电脑上登录过，你原来的解锁码已经失效；不重新设置，断网时就打不开账本。"
            : "设置离线解锁码后，断网冷启动仍能查看和开单；不设置不影响联网使用。设置页随时可以开。"}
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

/** What the offline ledger holds though its answer was lost: nobody is to enter it again. */
function TakenOver(): ReactNode {
  const { offline, takenOver } = useApp();
  const [isRead, setRead] = useState(false);
  if (!offline || takenOver.length === 0 || isRead) return null;
  return (
    <div role="status" className="sync-issues">
      <Notice
        tone="warn"
        title={`断线前没有回应的 ${takenOver.length} 笔已经记上，不用再记`}
        actions={
          <Button small onClick={() => setRead(true)}>
            知道了
          </Button>
        }
      >
        {describeTakenOver(takenOver)}
      </Notice>
    </div>
  );
}

/** Changes on this computer that stay until somebody else signs in, or until another shop is opened. */
function WaitingChanges(): ReactNode {
  const { offline, shops, waitingFor, waitingElsewhere } = useApp();
  if (offline) return null;
  const elsewhere = shops.filter(({ shopId }) => waitingElsewhere.has(shopId));
  return (
    <>
      {waitingFor && (
        <Notice tone="warn" title="这台电脑上有离线时的改动没有上传">
          {`当前账号没有权限上传，请${waitingFor}在这台电脑上登录一次；在那之前，其它电脑上看不到。`}
        </Notice>
      )}
      {elsewhere.map(({ shopId, shopName }) => (
        <Notice
          key={shopId}
          tone="warn"
          title={`「${shopName}」还有 ${waitingElsewhere.get(shopId)} 条离线改动没有上传`}
        >
          它们只存在这台电脑上；从左上角的店铺菜单切换到该店后，会自动上传。
        </Notice>
      ))}
    </>
  );
}

function SyncIssues(): ReactNode {
  const { syncIssues: told, dismissSyncIssues, currentUser, isOwner, accounts, latest } = useApp();
  const syncIssues = told.flatMap((issue) =>
    issue.entity === "orders" ? (withoutBooked(issue, latest("orders", issue.recordId)) ?? []) : issue,
  );
  const because = (wanted: SyncIssue["reason"]) => syncIssues.filter(({ reason }) => reason === wanted);
  const lost = syncIssues.filter(({ reason }) => !["others", "late", "staff"].includes(reason));
  const late = because("late").filter((issue) => !isCountedSince(issue, accounts));
  const forOwner = [
    ["店员离线记的账，有 $ 笔没有入账", because("staff")],
    ["$ 条别人离线时记的账刚上传，请核对", because("others")],
    ["数钱以后，又动了 $ 笔以前的账", late],
  ] as const;
  const notices = [["$ 条离线改动没能同步上去", lost] as const, ...(isOwner ? forOwner : [])];
  return notices.map(
    ([title, issues]) =>
      issues.length > 0 && (
        <div key={title} role="alert" className="sync-issues">
          <Notice
            tone="warn"
            title={title.replace("$", String(issues.length))}
            actions={
              <Button small onClick={() => dismissSyncIssues(issues)}>
                知道了
              </Button>
            }
          >
            {withAccountNames(describeSyncIssues(issues, currentUser), accounts)}
          </Notice>
        </div>
      ),
  );
}
