import { nowDateTime } from "../../core/basics/dates";
import { deviceStore } from "../../core/basics/deviceStore";
import { toNumber } from "../../core/basics/numbers";
import { isPlainObject } from "../../core/basics/values";
import { DEFAULT_SETTINGS, SETTINGS_ID } from "../../core/defaultSettings";
import type { Settings } from "../../core/records/settings";
import { LOCAL_STORES } from "../../core/records/stores";
import type { User } from "../../core/records/user";
import { getAllRecords, readStoredSettings, readStores, updateStores } from "../database";
import { upgradeRights } from "../localStart";
import { findUsername, hasActiveOwner } from "../localUsers";
import { noteLedgerRestored } from "../lostLedger";
import { buildBackup, downloadBackup, writeBackupFile } from "./backupFile";
import { type BackupCounts, type BackupLists, COUNTED_STORES, countBackupRecords, type ParsedBackup } from "./reader";

/** Few enough for the window to draw in between. */
const PUTS_AT_ONCE = 500;

/**
 * Replaces every store of the local database by the list of its name; a store without one is emptied. When
 * anything fails, nothing has changed.
 */
export async function restoreAllStores(lists: Readonly<Record<string, readonly unknown[]>>): Promise<void> {
  const puts = LOCAL_STORES.flatMap((name) =>
    (lists[name] ?? []).filter(isPlainObject).map((record) => ({ name, record })),
  );
  const nameless = puts.find(({ record }) => typeof record.id !== "string" && typeof record.id !== "number");
  if (nameless) throw new Error(`备份里有一条记录缺少编号（${nameless.name}），无法恢复`);
  await updateStores(
    LOCAL_STORES,
    (store) => {
      for (const name of LOCAL_STORES) store(name).clear();
      const putFrom = (start: number) => {
        let last: IDBRequest | undefined;
        for (const { name, record } of puts.slice(start, start + PUTS_AT_ONCE)) last = store(name).put(record as never);
        if (last) last.onsuccess = () => putFrom(start + PUTS_AT_ONCE);
      };
      putFrom(0);
    },
    "恢复事务被中止，原有数据未改动",
  );
}

/** Whether somebody could sign in with an account of the backup and run the shop. */
export const bringsOwner = ({ users }: Pick<BackupLists, "users">) =>
  hasActiveOwner(users.filter((user): user is User => isPlainObject(user) && Boolean(user.passwordHash)));

/**
 * The accounts of the backup as this computer knows them: an old backup would bring back a password that was given up, if not
 * the first one, which everybody knows, and rights that were taken away. Whoever was shut out or deleted since stays out.
 */
export function keepOwnAccounts(users: readonly unknown[], own: readonly User[]): readonly unknown[] {
  const then = users.filter(isPlainObject);
  const findHere = ({ id, username }: (typeof then)[number]) =>
    own.find((user) => user.id === id) ?? findUsername(own, String(username));
  // On a new computer, nobody has deleted them.
  const isSameLedger = own.some(({ id }) => then.some((user) => user.id === id));
  const kept = users.map((user) => {
    if (!isPlainObject(user)) return user;
    const here = findHere(user);
    if (!here) return isSameLedger ? { ...user, active: false } : user;
    if (!here.passwordHash || here.passwordHash === here.firstPasswordHash) return user;
    const { passwordHash, salt, role, caps, active } = here;
    return { ...user, passwordHash, salt, role, caps, active };
  });
  if (hasActiveOwner(kept.filter(isPlainObject) as unknown as User[])) return kept;
  // Whoever runs the shop now may have come after the backup.
  const known = new Set(then.map(findHere));
  return [...kept, ...own.filter((user) => user.role === "owner" && !known.has(user))];
}

export interface RestoreResult {
  /** What the database should hold now. */
  counts: BackupCounts;
  /** What it does hold; nothing when that could not be read. */
  actual: BackupCounts | undefined;
}

/** Puts the backup in place of the whole ledger of this computer. When it fails, nothing has changed. */
export async function restoreFromBackup({ data }: ParsedBackup): Promise<RestoreResult> {
  const { ledger: _derived, ...lists } = data;
  const keepsUsers = !bringsOwner(data);
  const own = await getAllRecords("users");
  const version = toNumber(settingsOf(data)?.schemaVersion);
  const then = data.users.map((user) => (isPlainObject(user) ? upgradeRights(user as unknown as User, version) : user));
  const users = keepsUsers ? own : keepOwnAccounts(then, own);
  const counters = await withOwnCounters(data.counters);
  const written = { ...lists, users, counters, settings: await withOwnSettings(data.settings) };
  await restoreAllStores(written);
  noteLedgerRestored();
  // The ledger has changed by now: a failure to read it is no failure to restore it.
  const actual = await readStores(COUNTED_STORES).then(countBackupRecords, () => undefined);
  return { counts: countBackupRecords(written), actual };
}

/** Whether the ledger came back as the backup said. */
export const isRestoreVerified = ({ counts, actual }: RestoreResult) =>
  actual !== undefined &&
  actual.orders === counts.orders &&
  actual.users === counts.users &&
  Math.abs(actual.totalAmount - counts.totalAmount) < 0.01;

const isSettings = (entry: unknown): entry is Partial<Settings> => isPlainObject(entry) && entry.id === SETTINGS_ID;

/** The backup's settings. Those of a cloud shop have other records beside them; of two with one id the last is stored. */
export const settingsOf = ({ settings }: Pick<BackupLists, "settings">) => settings.filter(isSettings).at(-1);

/**
 * The backup's settings, but this computer's backups keep going, to where it can write them. The version tells what the accounts
 * went through: they would else be upgraded once more, and staff get a right that the owner has taken away.
 */
async function withOwnSettings(settings: unknown[]): Promise<readonly unknown[]> {
  const app = settingsOf({ settings });
  const stored = (await readStoredSettings()) ?? {};
  const { backupDir = "", autoBackupOnStart = false, schemaVersion = app?.schemaVersion }: Partial<Settings> = stored;
  const others = settings.filter((entry) => !isSettings(entry));
  const isOne = settings.length - others.length < 2;
  const own = { backupDir, autoBackupOnStart: autoBackupOnStart || app?.autoBackupOnStart === true };
  const isSame = (app?.backupDir ?? "") === backupDir && (app?.autoBackupOnStart ?? false) === own.autoBackupOnStart;
  if (isOne && isSame && schemaVersion === app?.schemaVersion) return settings;
  return [...others, { ...(app ?? DEFAULT_SETTINGS), ...own, schemaVersion }];
}

/** The counters of both: a number that was given since the backup stands on paper that a customer has. */
async function withOwnCounters(counters: readonly unknown[]): Promise<readonly unknown[]> {
  const values = new Map((await getAllRecords("counters")).map(({ id, value }) => [id, value]));
  const then = counters.filter(isPlainObject).map((counter) => {
    const id = String(counter.id);
    const own = values.get(id);
    values.delete(id);
    return own === undefined ? counter : { ...counter, value: Math.max(toNumber(counter.value), toNumber(own)) };
  });
  return [...then, ...[...values].map(([id, value]) => ({ id, value }))];
}

const NAMED_MINUTE_KEY = "velmora.backup.beforeRestore";

/** Saves the ledger as it is now, so that a restore can be taken back. Tells the user where the file is. */
export async function backUpBeforeRestore(folder: string): Promise<string> {
  const envelope = await buildBackup();
  const name = `Corvane-恢复前自动备份-${timeForName()}.json`;
  const path = await writeBackupFile(envelope, name, folder);
  if (path) return path;
  if (!(await downloadBackup(envelope, name))) throw new Error("恢复前的备份没有保存，恢复已停止");
  return "已通过下载 / 分享保存（请确认收到了该文件）";
}

/** Date and minute; from the second backup in a minute on with seconds, or it would replace the first. */
function timeForName(): string {
  const digits = nowDateTime().replace(/\D/g, "");
  const minute = digits.slice(0, 12);
  const isTaken = deviceStore.read(NAMED_MINUTE_KEY) === minute;
  deviceStore.write(NAMED_MINUTE_KEY, minute);
  return `${digits.slice(0, 8)}-${digits.slice(8, isTaken ? 14 : 12)}`;
}
