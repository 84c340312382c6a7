import { checkServerHealth } from "../cloud/client";
import { clearSyncIssues, releaseRefusedOps } from "../cloud/outbox";
import { messageOf } from "../core/basics/texts";
import { refreshRelease } from "./refreshRelease";
import type { SessionState } from "./sessionState";
import type { StoreContext } from "./storeContext";

/** What the user can do about the connection to the service. */
export function createSyncOperations({ hub, toast }: StoreContext, session: SessionState) {
  /** Tries to reach the service and catch up with it; a silent try shows nothing. */
  const retrySync = async (silent = false): Promise<boolean> => {
    const tell: typeof toast = silent ? () => {} : toast;
    if (hub.state.mode === "local") return true;
    if (!(await checkServerHealth())) {
      hub.set({ syncFailed: true });
      tell("还是连不上服务器，请检查网络或稍后再试", "error");
      return false;
    }
    if (hub.state.offline) {
      const { pendingCount } = hub.state;
      const rest = pendingCount > 0 ? `，还有 ${pendingCount} 条没有上传` : "";
      tell(`网络已恢复${rest}；请登录云端账号`, "info");
      return true;
    }
    if (!session.isShopOpen()) {
      if (!(await session.restoreCloudSession(silent))) return false;
    } else {
      try {
        await session.catchUp();
      } catch (error) {
        tell(`重新同步失败：${messageOf(error)}`, "error");
        return false;
      }
      session.flushOutbox();
    }
    if (hub.state.offline) tell("网络已恢复，登录后继续同步", "info");
    else tell("已重新连接云端");
    return true;
  };

  /** Deletes notices that somebody has read; others that have come since are shown next. */
  const dismissSyncIssues = async (read = hub.state.syncIssues) => {
    await clearSyncIssues(read);
    await session.refreshSyncCounters();
  };

  /** Sends a new record once more that the service had refused. False when only this computer has it still. */
  const retryUpload = async (recordId: string): Promise<boolean> => {
    await releaseRefusedOps(new Set([recordId]));
    await session.flushOutbox();
    return !hub.state.notUploaded.has(recordId);
  };

  const releaseRefresh = (force?: boolean) => refreshRelease({ hub, toast }, force);

  return { retrySync, retryUpload, dismissSyncIssues, releaseRefresh };
}
