import { nowDateTime } from "../core/basics/dates";
import { messageOf } from "../core/basics/texts";
import { buildBackup, makeBackupFileName, writeBackupFile } from "../local/backup/backupFile";
import { backupReminderText, isBackupDue } from "../local/backup/backupReminder";
import type { SettingsOperations } from "./settingsOperations";
import type { StateHub } from "./stateHub";
import type { StoreContext } from "./storeContext";

/** Does something when the ledger is open for the first time in this window, or open for the owner. */
export function onceOpen(hub: StateHub, work: () => Promise<void>, isForOwner = false): void {
  const stop = hub.subscribe(() => {
    const { booting, isReadingLedger, currentUser } = hub.state;
    if (booting || isReadingLedger || !currentUser || (isForOwner && currentUser.role !== "owner")) return;
    stop();
    work().catch((error) => console.error("[start]", error));
  });
}

/** Backs the ledger up, or reminds of it, once it is open for the first time in this window. */
export function backUpOnceOpen({ hub, toast }: StoreContext, { updateSettings }: SettingsOperations): void {
  const backUp = async (): Promise<boolean> => {
    try {
      const path = await writeBackupFile(await buildBackup(), makeBackupFileName(), hub.state.settings.backupDir);
      if (!path) return false;
      await updateSettings({ lastBackupAt: nowDateTime() });
      toast(`已自动备份到 ${path}`, "info");
      return true;
    } catch (error) {
      toast(`自动备份失败：${messageOf(error)}`, "error");
      return false;
    }
  };

  onceOpen(hub, async () => {
    if (hub.state.settings.autoBackupOnStart && (await backUp())) return;
    const { lastBackupAt, backupRemindDays } = hub.state.settings;
    const { orders, customers, expenses } = hub.state;
    // Of a new shop nothing can be lost.
    if ([orders, customers, expenses].every(({ length }) => length === 0)) return;
    if (hub.state.mode === "local" && isBackupDue(lastBackupAt, backupRemindDays)) {
      toast(backupReminderText(lastBackupAt), "info");
    }
  });
}
