import { hashCanonicalJson } from "../../core/basics/canonicalJson";
import { asText, isPlainObject } from "../../core/basics/values";
import type { Edition } from "../../core/edition";
import { soundRecords } from "../../core/soundRecord";
import { BACKUP_APP_TAG, BACKUP_SCHEMA_VERSION, BACKUP_STORES, BACKUP_VERSION, type BackupStore } from "./backupFile";

/** Without a checksum; the records are the same. */
const OLD_BACKUP_VERSIONS = [5];

/** The lists of a backup. Their records can be relied on; an entry that is none is left as the file gives it. */
export type BackupLists = Record<BackupStore, unknown[]>;

export interface ParsedBackup {
  meta: {
    backupVersion: number;
    schemaVersion: number;
    edition: Edition;
    appVersion: string;
    exportedAt: string;
    /** An old backup, which has no checksum. */
    legacy: boolean;
    checksumVerified: boolean;
  };
  data: BackupLists;
  /** To be read before the user goes on. */
  warnings: string[];
}

export type BackupReading = { ok: true; backup: ParsedBackup } | { ok: false; error: string };

/** Of a cloud shop's backup that takes the place of a ledger on this computer. */
export const NO_CLOUD_ACCOUNTS = "备份来自联网版：恢复后员工账号需要重新创建（云端账号与套餐不会进入本机）";

const refuse = (error: string): BackupReading => ({ ok: false, error });

/** The value of a file's text; nothing when that is not JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Checks the text of a plain backup file. Nothing is written. */
export const parseBackupText = (text: string) => readBackup(parseJson(text));

/** Checks what `parseJson` gave: a large file should be parsed once only. */
export async function readBackup(file: unknown): Promise<BackupReading> {
  if (file === undefined) return refuse("文件不是有效的 JSON：可能不是Corvane备份，或文件已损坏");
  if (typeof file !== "object" || file === null) return refuse("备份内容为空或格式不正确");
  if (!isPlainObject(file) || file.app !== BACKUP_APP_TAG) return refuse("这不是Corvane的备份文件（文件头标识不匹配）");

  const version = Number(file.backupVersion ?? file.version ?? Number.NaN);
  const schemaVersion = Number(file.schemaVersion ?? version);
  const versionFault = findVersionFault(version, schemaVersion);
  if (versionFault) return refuse(versionFault);

  const { data } = file;
  if (!isPlainObject(data)) return refuse("备份缺少账目数据（data 字段为空）");
  const legacy = OLD_BACKUP_VERSIONS.includes(version);
  if (!legacy) {
    if (typeof file.checksum !== "string" || !file.checksum) return refuse("备份缺少校验和（checksum），可能已损坏");
    if ((await hashCanonicalJson(data)) !== file.checksum) {
      return refuse("备份校验和不匹配：文件已损坏或被修改，未写入任何数据");
    }
  }

  const edition = file.edition === "cloud" || file.edition === "standalone" ? file.edition : "free";
  const lists = Object.fromEntries(
    BACKUP_STORES.map((name) => [name, Array.isArray(data[name]) ? soundRecords(name, data[name]) : []]),
  ) as BackupLists;
  // A cloud shop's accounts live on the service: its backups may well hold none.
  if (lists.users.length === 0 && edition !== "cloud") {
    return refuse("备份里没有账号信息，恢复后将无法登录；已拒绝写入");
  }
  return {
    ok: true,
    backup: {
      meta: {
        backupVersion: version,
        schemaVersion: Number.isFinite(schemaVersion) ? schemaVersion : version,
        edition,
        appVersion: asText(file.appVersion),
        exportedAt: asText(file.exportedAt),
        legacy,
        checksumVerified: !legacy,
      },
      data: lists,
      warnings: [
        ...(legacy ? ["这是旧版（v5）备份，没有校验和；只做了结构校验，建议恢复后逐项核对金额"] : []),
        ...(edition === "cloud" ? [NO_CLOUD_ACCOUNTS] : []),
      ],
    },
  };
}

function findVersionFault(version: number, schemaVersion: number): string | undefined {
  if (!Number.isFinite(version)) return "备份文件缺少版本号，无法确认兼容性";
  if (version > BACKUP_VERSION) return `备份来自更新的客户端（备份版本 ${version}），请先升级本软件再恢复`;
  if (version !== BACKUP_VERSION && !OLD_BACKUP_VERSIONS.includes(version)) {
    return `不支持的备份版本 ${version}（本机支持 v5 / v6）`;
  }
  if (schemaVersion > BACKUP_SCHEMA_VERSION) {
    return `备份结构版本 ${schemaVersion} 高于本机支持的 ${BACKUP_SCHEMA_VERSION}，请升级客户端`;
  }
  return undefined;
}

/** The stores whose records are counted, before a restore and after it. */
export const COUNTED_STORES = [
  "orders",
  "customers",
  "products",
  "suppliers",
  "purchases",
  "quotes",
  "images",
  "accounts",
  "users",
] as const satisfies readonly BackupStore[];

type CountedStore = (typeof COUNTED_STORES)[number];

export type BackupCounts = Record<CountedStore | "totalAmount", number>;

export function countBackupRecords(lists: Readonly<Record<CountedStore, readonly unknown[]>>): BackupCounts {
  const counts = Object.fromEntries(COUNTED_STORES.map((name) => [name, lists[name].length]));
  const amountOf = (order: unknown) =>
    isPlainObject(order) && typeof order.totalAmount === "number" ? order.totalAmount : 0;
  return {
    ...counts,
    totalAmount: lists.orders.reduce<number>((sum, order) => sum + amountOf(order), 0),
  } as BackupCounts;
}
