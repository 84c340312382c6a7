import { clearImageCache } from "../../../cloud/imageLibrary";
import { nowDateTime } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { compareTexts, messageOf } from "../../../core/basics/texts";
import type { AuditEntry } from "../../../core/records/audit";
import type { User } from "../../../core/records/user";
import { decryptBackup, type EncryptedBackup, isEncryptedBackup } from "../../../local/backup/encryption";
import { type ParsedBackup, parseJson, readBackup } from "../../../local/backup/reader";
import {
  backUpBeforeRestore,
  bringsOwner,
  isRestoreVerified,
  type RestoreResult,
  restoreFromBackup,
} from "../../../local/backup/restore";
import { putRecord, readStoredSettings } from "../../../local/database";

export interface RestoreOutcome extends RestoreResult {
  isVerified: boolean;
  /** Where the ledger as it was before lies now. */
  savedAt: string;
  /** The accounts come from the backup; else this computer has kept its own. */
  hasNewAccounts: boolean;
}

/** Where the dialog stands. */
export type RestoreStep =
  | { name: "pick" }
  | { name: "unlock"; encrypted: EncryptedBackup }
  | { name: "preview"; backup: ParsedBackup }
  | { name: "restoring" }
  | { name: "done"; outcome: RestoreOutcome };

/** Looks into a chosen file. Fails with the reason why it cannot be used. */
export async function openBackupFile(file: File): Promise<RestoreStep> {
  const text = await readText(file);
  const value = parseJson(text);
  return isEncryptedBackup(value) ? { name: "unlock", encrypted: value } : previewOf(value);
}

export async function readText(file: File): Promise<string> {
  try {
    return await file.text();
  } catch (error) {
    throw new Error(`读取文件失败：${messageOf(error)}`);
  }
}

export const unlockBackup = async (encrypted: EncryptedBackup, password: string): Promise<RestoreStep> =>
  previewOf(await decryptBackup(encrypted, password.trim()));

async function previewOf(value: unknown): Promise<RestoreStep> {
  const reading = await readBackup(value);
  if (!reading.ok) throw new Error(reading.error);
  return { name: "preview", backup: reading.backup };
}

/** The log goes back to the backup's day with all else: this tells whoever misses what came after it. */
function restoreEntry({ meta }: ParsedBackup, savedAt: string, user: Pick<User, "id" | "name"> | null): AuditEntry {
  const id = newId("log");
  return {
    ...{ id, at: nowDateTime(), userId: user?.id ?? "", userName: user?.name ?? "" },
    ...{ action: "update", entity: "system", entityId: id, entityLabel: "从备份恢复" },
    summary: `整本账已换成${meta.exportedAt ? ` ${meta.exportedAt} 的` : ""}备份；恢复前的账本存在：${savedAt}`,
  };
}

/** The ledger lies in the file that it came from: its settings, which are older, knew of none or of an earlier one. */
async function noteBackup({ meta }: ParsedBackup) {
  const settings = await readStoredSettings();
  if (settings && compareTexts(meta.exportedAt, settings.lastBackupAt) > 0) {
    await putRecord("settings", { ...settings, lastBackupAt: meta.exportedAt });
  }
}

/** Saves the ledger and puts the backup in its place. When this fails, the ledger is what it was. */
export async function runRestore(
  backup: ParsedBackup,
  backupFolder: string,
  user: Pick<User, "id" | "name"> | null,
): Promise<RestoreOutcome> {
  const savedAt = await backUpBeforeRestore(backupFolder);
  const result = await restoreFromBackup(backup);
  clearImageCache();
  await Promise.all([putRecord("auditLogs", restoreEntry(backup, savedAt, user)), noteBackup(backup)]).catch((error) =>
    console.error("[restore]", error),
  );
  return { ...result, isVerified: isRestoreVerified(result), savedAt, hasNewAccounts: bringsOwner(backup.data) };
}
