import { EditionUpdateDialog } from "../pages/signIn/EditionUpdateDialog";
import { ForcedUpgradeGate } from "../pages/signIn/ForcedUpgradeGate";
import { LoginPage } from "../pages/signIn/LoginPage";
import { OfflineUnlockScreen } from "../pages/signIn/OfflineUnlockScreen";
import { UpdateReminder } from "../pages/signIn/UpdateReminder";
import { useApp } from "../state/useApp";
import { AppShell } from "./frame/AppShell";
import "./root.css";
import { ToastHost } from "../ui/ToastHost";
import { useColumnAutoFit } from "../ui/table/useColumnAutoFit";
import { useAppearance } from "./useAppearance";

/** What the window shows, with the messages that lie over all of it. */
export function AppRoot() {
  useAppearance();
  useColumnAutoFit();
  return (
    <>
      <Screen />
      <Toasts />
    </>
  );
}

function Toasts() {
  const { toasts, dismissToast } = useApp();
  return <ToastHost toasts={toasts} onDismiss={dismissToast} />;
}

function Screen() {
  const { booting, mode, currentUser, offlineUnlockRequired, cancelOfflineUnlock } = useApp();
  if (booting) {
    return (
      <main className="root-screen" role="status">
        <span className="spinner" />
        {mode === "local" ? "正在加载本机账本..." : "正在同步云端账本..."}
      </main>
    );
  }
  if (mode === "cloud" && offlineUnlockRequired && !currentUser) {
    return <OfflineUnlockScreen onUseLogin={cancelOfflineUnlock} />;
  }
  return (
    <>
      {currentUser ? <AppShell /> : <LoginPage />}
      <ForcedUpgradeGate />
      {currentUser && <UpdateReminder />}
      {mode === "local" && <EditionUpdateDialog />}
    </>
  );
}
