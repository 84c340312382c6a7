import { CloudError } from "../cloud/cloudError";
import { identityToUser } from "../cloud/cloudUsers";
import { stopLiveSync } from "../cloud/liveChannel";
import { clearOfflineVault, renewOfflineVault, suspendOfflineVault } from "../cloud/offlineVault";
import { fetchIdentity, submitLogout } from "../cloud/serverOperations";
import { currentSession, endSignIn, hasRefreshToken, isShutOut, onSignInEnd } from "../cloud/session";
import { canonicalJson } from "../core/basics/canonicalJson";
import { getDesktopBridge } from "../local/desktopBridge";
import type { StateHub } from "./stateHub";

/**
 * How long a right that was taken away lasts where nobody changes the ledger meanwhile. Also often enough for the token
 * with which a closing window ends its session.
 */
const ASK_EVERY_MS = 60_000;

/**
 * Follows what the service says about the sign-in while the ledger is open: its end, and rights that the owner gives
 * or takes. The result ends that.
 */
export function watchSignIn(hub: StateHub): () => void {
  const askForRights = async () => {
    const { currentUser, shopId, offline, online } = hub.state;
    if (!currentUser || offline || !online || !hasRefreshToken()) return;
    const session = currentSession();
    try {
      const { identity } = await fetchIdentity();
      if (session !== currentSession() || identity.shopId !== shopId) return;
      const user = identityToUser(identity);
      if (canonicalJson(user) === canonicalJson(hub.state.currentUser)) return;
      hub.set({ currentUser: user });
      if (hub.state.hasOfflineVault) await renewOfflineVault(identity);
    } catch (error) {
      if (session === currentSession() && error instanceof CloudError && isShutOut(error.code)) endSignIn(error.code);
    }
  };

  const stopEnd = onSignInEnd((code) => {
    if (!hub.state.currentUser || hub.state.offline) return;
    hub.set({ signInEnded: true });
    // What waits for its upload stays for whoever may sign in to the shop next.
    const closeVault = isShutOut(code) ? clearOfflineVault : code === "session_revoked" && suspendOfflineVault;
    if (!closeVault) return;
    hub.set({ hasOfflineVault: false });
    closeVault().catch(() => {});
  });

  let before = hub.state;
  const stopState = hub.subscribe(() => {
    const { state } = hub;
    const hasSynced = before.syncVerified && state.lastSyncOkAt > before.lastSyncOkAt;
    before = state;
    // An owner has every right.
    if (hasSynced && state.currentUser?.role === "staff") askForRights();
    if (state.signInEnded && (!state.currentUser || hasRefreshToken())) hub.set({ signInEnded: false });
  });
  const timer = setInterval(askForRights, ASK_EVERY_MS);

  /** An order on its way to the ledger is no longer unsaved a moment later. */
  const saveEnds = () =>
    new Promise<void>((resolve) => {
      const stop = hub.subscribe(look);
      function look() {
        if (hub.state.isSavingOrder) return;
        stop();
        // The page takes note of it first.
        setTimeout(resolve);
      }
      look();
    });
  const stopExit = getDesktopBridge()?.onExit?.(async (hasGivenUpOrder) => {
    await saveEnds();
    // Whoever still has an unsaved order is asked about it next, and may stay.
    const isLeaving = hasGivenUpOrder || window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
    if (!isLeaving || !hasRefreshToken()) return;
    // It would report the end of this sign-in as one that the service wanted.
    stopLiveSync();
    await submitLogout();
  });

  return () => {
    stopEnd();
    stopState();
    stopExit?.();
    clearInterval(timer);
  };
}
