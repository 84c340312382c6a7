import type { RefObject } from "react";
import { PAGE_TITLES, type PageKey } from "../../core/pageTitles";
import type { Go } from "../../parts/navigation";
import { frameSubtitle } from "../../parts/shopName";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import { useNow } from "../../ui/useNow";
import { describeOfflineMode, describeSyncStatus } from "./syncStatus";
import type { Connection } from "./useConnection";

interface TopBarProps {
  page: PageKey;
  go: Go;
  connection: Connection;
  isDrawerOpen: boolean;
  openDrawer: () => void;
  menuButton: RefObject<HTMLButtonElement | null>;
}

export function TopBar({ page, go, connection, isDrawerOpen, openDrawer, menuButton }: TopBarProps) {
  const { mode, currentUser, settings, canWrite, writeBlockReason } = useApp();
  return (
    <header className="top-bar no-print">
      <Button
        kind="ghost"
        icon="menu"
        className="menu-button"
        title="打开菜单"
        aria-label="打开菜单"
        aria-expanded={isDrawerOpen}
        aria-controls="app-sidebar"
        ref={menuButton}
        onClick={openDrawer}
      />
      <div className="top-title">
        <h1>{PAGE_TITLES[page]}</h1>
        <small className="ellipsis">{frameSubtitle(currentUser?.name ?? "", settings)}</small>
      </div>
      <span className="spacer" />
      {mode === "cloud" && <SyncChip connection={connection} />}
      <Clock />
      <Button
        kind="quick"
        icon="plus"
        aria-label="记一笔"
        title={writeBlockReason || undefined}
        disabled={!canWrite}
        onClick={() => go("new")}
      >
        <span className="top-label">记一笔</span>
      </Button>
      {mode === "cloud" && page !== "receipt" && <RefreshButton connection={connection} />}
    </header>
  );
}

const Clock = () => (
  <span className="chip num clock">
    <Icon name="clock" size={14} />
    {useNow()}
  </span>
);

function SyncChip({ connection: { online, busy } }: { connection: Connection }) {
  const app = useApp();
  if (app.offline) {
    const { text, label } = describeOfflineMode(app.lastSyncOkAt, app.pendingCount);
    return (
      <span
        className="chip badge-offline"
        role="status"
        aria-label={label}
        title="断网冷启动：当前打开的是本机缓存的账本，写入会先存本机，联网登录后自动补传"
      >
        <Icon name="clock" size={14} />
        <span className="top-label">{text}</span>
      </span>
    );
  }
  const {
    signInEnded,
    syncActive,
    syncIncomplete,
    syncFailed,
    syncVerified: verified,
    pendingCount,
    lastSyncOkAt,
  } = app;
  const sync = {
    signInEnded,
    syncActive,
    syncIncomplete,
    syncFailed,
    verified,
    pendingCount,
    lastSyncAt: lastSyncOkAt,
  };
  const { text, icon, cls, tip } = describeSyncStatus({ online, busy, ...sync });
  return (
    <span className={`chip ${cls}`} role="status" aria-label={`同步状态：${text}`} title={tip}>
      <Icon name={icon} size={14} />
      <span className="top-label">{text}</span>
    </span>
  );
}

function RefreshButton({ connection: { online, isRetrying, retry } }: { connection: Connection }) {
  const { syncActive } = useApp();
  return (
    <Button
      kind="ghost"
      icon="refresh"
      aria-label="重新同步云端账本"
      title={online ? "重新同步云端账本" : "当前离线，点击重试连接"}
      disabled={isRetrying || syncActive}
      onClick={() => retry()}
    />
  );
}
