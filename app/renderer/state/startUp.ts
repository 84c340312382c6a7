import { readOfflineVault } from "../cloud/offlineVault";
import { clearTokens } from "../cloud/session";
import { messageOf } from "../core/basics/texts";
import { trimAuditLog } from "../local/auditLog";
import { resumeLocalSession } from "../local/localSession";
import { migrateLocalData, seedLocalDatabase } from "../local/localStart";
import { noteLedgerStart } from "../local/lostLedger";
import { EMPTY_LISTS } from "./appState";
import type { SessionState } from "./sessionState";
import type { StoreContext } from "./storeContext";

/** Opens the ledger for whoever is still signed in. Whatever fails, the window does not stay on its loading screen. */
export async function startUp({ hub, toast }: StoreContext, session: SessionState): Promise<void> {
  // On a full disk the engine throws away what it was never asked to keep.
  navigator.storage?.persist().catch(() => {});
  try {
    if (hub.state.mode === "local") await startLocalSession();
    else if (!(await session.restoreCloudSession())) hub.set({ hasOfflineVault: (await readOfflineVault()) !== null });
  } catch (error) {
    console.error("[start]", error);
    // A part of the ledger must not pass for all of it.
    hub.set({ ...EMPTY_LISTS, isReadingLedger: false, currentUser: null });
    toast(`账本打开失败：${messageOf(error)}`, "error");
  }
  hub.set({ booting: false });
  trimAuditLog().catch(() => {});

  async function startLocalSession() {
    // A cloud sign-in has no meaning here.
    clearTokens();
    noteLedgerStart(await seedLocalDatabase());
    await migrateLocalData().catch((error) => {
      console.error("[upgrade]", error);
      toast("本地数据升级检查失败，不影响开单；下次启动会自动重试", "info");
    });
    const signIn = await resumeLocalSession();
    if (!signIn) return;
    hub.set({ localDefaultPwd: signIn.defaultPwd });
    await session.loadLocalUserState(signIn.user);
  }
}
