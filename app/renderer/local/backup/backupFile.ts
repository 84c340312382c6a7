import { hashCanonicalJson } from "../../core/basics/canonicalJson";
import { nowDateTime, todayDate } from "../../core/basics/dates";
import { INDENTED_JSON, jsonBytes, jsonChunks } from "../../core/basics/jsonChunks";
import { messageOf } from "../../core/basics/texts";
import { APP_VERSION, BUILD_EDITION, type Edition } from "../../core/edition";
import type { DateTimeText } from "../../core/records/common";
import { LOCAL_STORES, type StoreName, type StoreRecords } from "../../core/records/stores";
import { readStores } from "../database";
import { getDesktopBridge } from "../desktopBridge";
import { downloadBlob } from "../files";
import { encryptBackup } from "./encryption";

export const BACKUP_APP_TAG = "velmora-bookkeeping";
export const BACKUP_VERSION = 6;
export const BACKUP_SCHEMA_VERSION = 6;

/** The stores of this computer's exchange with the service; their records mean nothing elsewhere. */
type ExchangeStore = "outbox" | "syncIssues";

export type BackupStore = Exclude<StoreName, ExchangeStore>;

export const BACKUP_STORES = LOCAL_STORES.filter(
  (name): name is BackupStore => name !== "outbox" && name !== "syncIssues",
);

export type BackupData = { [Name in BackupStore]: StoreRecords[Name][] };

/** A plain backup file; the fields are written in this order. */
export interface BackupEnvelope {
  app: typeof BACKUP_APP_TAG;
  backupVersion: number;
  edition: Edition;
  appVersion: string;
  schemaVersion: number;
  exportedAt: DateTimeText;
  /** `hashCanonicalJson` of the data. */
  checksum: string;
  data: BackupData;
}

/** Everything that the local database holds of the shop, as it is at this moment. */
export async function buildBackup(): Promise<BackupEnvelope> {
  const exportedAt = nowDateTime();
  // Cash-flow entries are derived, so their store has nothing to keep.
  const data: BackupData = { ...(await readStores(BACKUP_STORES)), ledger: [] };
  return {
    app: BACKUP_APP_TAG,
    backupVersion: BACKUP_VERSION,
    edition: BUILD_EDITION,
    appVersion: APP_VERSION,
    schemaVersion: BACKUP_SCHEMA_VERSION,
    exportedAt,
    checksum: await hashCanonicalJson(data),
    data,
  };
}

/** Several editions on one computer write to the same desktop: none may replace another's file. */
const NAMES: Readonly<Record<Edition, string>> = {
  cloud: "Corvane备份",
  standalone: "Corvane备份_单机版",
  free: "Corvane备份_免费版",
};

/** Such as "Corvane备份_2025-03-05.json". */
export const makeBackupFileName = (prefix = NAMES[BUILD_EDITION]) => `${prefix}_${todayDate()}.json`;

/** The contents of a backup file, plain or encrypted. */
export const makeBackupBlob = async (backup: object) =>
  new Blob(await jsonBytes(backup, INDENTED_JSON), { type: "application/json" });

/** Hands the user the backup, encrypted when there is a password. False when the user chose not to save it. */
export async function downloadBackup(
  envelope: BackupEnvelope,
  fileName = makeBackupFileName(),
  password = "",
): Promise<boolean> {
  const secret = password.trim();
  const result = secret
    ? await downloadBlob(await makeBackupBlob(await encryptBackup(envelope, secret)), encryptedFileName(fileName))
    : await downloadBlob(await makeBackupBlob(envelope), fileName);
  if (result === "failed") throw new Error("备份文件没有写完，同名的旧备份可能也已损坏：请检查磁盘空间或换个位置再试");
  return result === "saved";
}

const encryptedFileName = (name: string) => (/\.json$/i.test(name) ? `${name.slice(0, -5)}.json.enc` : `${name}.enc`);

/** Writes the plain backup without asking. Its full path, or the empty text where no host can write it. */
export async function writeBackupFile(
  envelope: BackupEnvelope,
  fileName = makeBackupFileName(),
  folder = "",
): Promise<string> {
  const bridge = getDesktopBridge();
  if (!bridge) return "";
  const chunks: string[] = [];
  for await (const chunk of jsonChunks(envelope, INDENTED_JSON)) chunks.push(chunk);
  return bridge.writeBackup(folder, fileName, chunks.join("")).catch((error) => {
    throw new Error(findWriteFault(messageOf(error)), { cause: error });
  });
}

/** The system's own words are English and name no remedy. */
const WRITE_FAULTS: readonly (readonly [RegExp, string])[] = [
  [/ENOSPC/, "磁盘空间不足，请清理磁盘或换个文件夹"],
  [/ENOENT|ENODEV|ENXIO/, "找不到保存备份的文件夹，U 盘或移动硬盘可能没有插好"],
  [/EPERM|EACCES|EROFS/, "没有权限写入保存备份的文件夹，请换个文件夹"],
];

const findWriteFault = (message: string) => WRITE_FAULTS.find(([code]) => code.test(message))?.[1] ?? message;
