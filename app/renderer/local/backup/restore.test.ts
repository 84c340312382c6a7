/*
 * Fills a local ledger, makes backups of it, restores them and looks at what the stores hold
 * afterwards. Where a test needs particular accounts, settings or orders, it hands its own lists
 * to restoreFromBackup, with the meta of a parsed backup. The tests share one database, so it is
 * emptied before each; within a test the order matters, since a restore merges the backup with the
 * accounts, counters and settings that earlier lines have stored.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { emptyDatabase } from "../../../../tests/support/localDatabase";
import { DEFAULT_SETTINGS } from "../../core/defaultSettings";
import { customer, prepay } from "../../core/records/samples/customer";
import { account, expense } from "../../core/records/samples/money";
import { order, orderItem, payment } from "../../core/records/samples/order";
import type { User } from "../../core/records/user";
import { getAllRecords, putRecord, putRecords } from "../database";
import { migrateLocalData, nextLocalCode, seedLocalDatabase } from "../localStart";
import { type BackupEnvelope, buildBackup, makeBackupBlob } from "./backupFile";
import { type ParsedBackup, parseBackupText } from "./reader";
import {
  backUpBeforeRestore,
  isRestoreVerified,
  keepOwnAccounts,
  restoreAllStores,
  restoreFromBackup,
} from "./restore";

beforeEach(emptyDatabase);
afterEach(() => vi.unstubAllGlobals());

/**
 * Sends the envelope through its file text and the parser, so that a test restores what a file can
 * carry and not the objects in memory.
 */
const read = async (envelope: BackupEnvelope): Promise<ParsedBackup> => {
  const reading = await parseBackupText(await (await makeBackupBlob(envelope)).text());
  if (!reading.ok) throw new Error(reading.error);
  return reading.backup;
};

const user = (fields: Partial<User>) =>
  ({ id: "usr_1", role: "owner", active: true, passwordHash: "", ...fields }) as User;

test("a backup restored on another computer gives the same ledger, byte for byte", async () => {
  await seedLocalDatabase();
  // 10.1 has no exact binary form, so a sum over many orders may drift; isRestoreVerified allows
  // for less than 0.01. The item name holds a line separator and a character of two UTF-16 units.
  const sale = (index: number) =>
    order({
      id: `ord_${index}`,
      totalAmount: 10.1,
      items: [orderItem({ name: "海报\u2028𠮷" })],
      payments: [payment()],
    });
  // 1200 orders cross the batch limits: the restore puts 500, 500 and 200, and a read takes six
  // full batches of 200 and an empty seventh, which ends it.
  await putRecords(
    "orders",
    Array.from({ length: 1200 }, (_, index) => sale(index)),
  );
  // JSON drops an undefined property, so the restored record lacks it. Comparing both sides as
  // JSON text below makes that no difference.
  await putRecord("customers", customer({ remark: undefined }));
  await putRecord("accounts", account());
  await putRecord("expenses", expense());
  await putRecord("prepays", prepay());
  const backup = await buildBackup();
  const parsed = await read(backup);

  await emptyDatabase();
  await seedLocalDatabase();
  const result = await restoreFromBackup(parsed);
  expect(isRestoreVerified(result)).toBe(true);
  expect(result.actual).toMatchObject({ orders: 1200, users: 1, customers: 1 });
  expect(JSON.stringify((await buildBackup()).data)).toBe(JSON.stringify(backup.data));
});

test("a number that was given since the backup is not given again, also where it was the first of its day", async () => {
  const [first, next] = ["2025-03-04", "2025-03-05"];
  await nextLocalCode("GD", first);
  const backup = await read(await buildBackup());
  for (const day of [first, next]) await nextLocalCode("GD", day);
  await restoreFromBackup(backup);
  // The backup holds 1 for the first day and no counter for the next. The restore keeps max(1, 2)
  // = 2, so 3 follows; the next day's own counter is carried over with 1, so 2 follows.
  expect([await nextLocalCode("GD", first), await nextLocalCode("GD", next)]).toEqual(["GD2503040003", "GD2503050002"]);
});

test("one record that cannot be stored leaves everything as it was", async () => {
  await putRecord("customers", customer({ name: "旧" }));
  const orders = Array.from({ length: 600 }, (_, index) => ({ id: `ord_${index}` }));
  await expect(restoreAllStores({ orders: [...orders, { code: "没有编号" }] })).rejects.toThrow("缺少编号");
  // A function cannot be cloned into the database. As record 601 this one comes in the second
  // batch, when the stores are cleared and 500 orders put; the error thrown in that success
  // handler aborts the transaction and undoes both.
  await expect(restoreAllStores({ orders: [...orders, { id: "x", toString: () => "" }] })).rejects.toThrow();
  expect((await getAllRecords("customers")).map(({ name }) => name)).toEqual(["旧"]);
  expect(await getAllRecords("orders")).toEqual([]);
});

test("a backup without anyone who could sign in keeps this computer's accounts, and always its own backups", async () => {
  await putRecord("users", user({ passwordHash: "here" }));
  await putRecord("settings", { ...DEFAULT_SETTINGS, backupDir: "D:\\here", autoBackupOnStart: true });
  const backup = { ...(await buildBackup()), edition: "cloud" } as const;
  // Of two records with one id the last is stored.
  const settings = ["D:\\here", "E:\\there"].map((backupDir) => ({
    ...DEFAULT_SETTINGS,
    backupDir,
    storeName: "新店",
  }));
  const { meta } = await read(backup);

  const restore = (users: User[]) =>
    restoreFromBackup({ meta, warnings: [], data: { ...backup.data, users, settings } });
  const storedUsers = async () => (await getAllRecords("users")).map(({ id }) => id);
  const locked = [user({ id: "a", active: false, passwordHash: "x" }), user({ id: "b" })];
  // The backup brings no usable owner, so this computer's one account is written instead. The
  // counts are taken from what was written, so the restore still verifies.
  expect(isRestoreVerified(await restore(locked))).toBe(true);
  expect(await storedUsers()).toEqual(["usr_1"]);
  await restore([user({ id: "c", passwordHash: "x" }), ...locked]);
  expect(await storedUsers()).toEqual(["a", "b", "c"]);
  expect(await getAllRecords("settings")).toMatchObject([
    { storeName: "新店", backupDir: "D:\\here", autoBackupOnStart: true },
  ]);
});

test("an older backup brings back no password that was given up, and nobody who was shut out", async () => {
  const [username, firstPasswordHash] = ["admin", "public"];
  const users = (owner: string, isWorking: boolean) => [
    user({ username, firstPasswordHash, passwordHash: owner }),
    user({ id: "usr_2", username: "li", role: "staff", active: isWorking, passwordHash: "li" }),
  ];
  const { meta, data } = await read({ ...(await buildBackup()), edition: "cloud" });
  const restore = async (then: User[], now: User[]) => {
    await putRecords("users", now);
    await restoreFromBackup({ meta, warnings: [], data: { ...data, users: then } });
    return (await getAllRecords("users")).map(({ passwordHash, active }) => `${passwordHash} ${active}`);
  };
  // The hash here, "chosen", differs from the first one, "public", so the password and state of
  // this computer win. The staff account likewise stays inactive.
  expect(await restore(users("public", true), users("chosen", false))).toEqual(["chosen true", "li false"]);
  // On a new computer nobody has chosen one yet.
  expect(await restore(users("chosen", true), users("public", true))).toEqual(["chosen true", "li true"]);
});

test("restoring an older backup lets no deleted account in, and gives nobody back the rights that were taken away", () => {
  const [owner, li, chen] = ["admin", "li", "chen"].map((id) => user({ id, username: id, passwordHash: "x" })) as [
    User,
    User,
    User,
  ];
  const rightsOf = (own: User[]) =>
    (keepOwnAccounts([owner, li, chen], own) as User[]).map(({ id, role, active }) => active && `${id} ${role}`);
  // The renamed owner is found by id. That shared id marks both lists as one ledger, so li, who is
  // missing here, comes back inactive, while chen takes the role held here.
  expect(
    rightsOf([
      { ...owner, username: "boss" },
      { ...chen, role: "staff" },
    ]),
  ).toEqual(["admin owner", false, "chen staff"]);
  // Another computer has accounts of its own.
  expect(rightsOf([user({ id: "new", username: "new" })])).toEqual(["admin owner", "li owner", "chen owner"]);
  const successor = user({ id: "wang", username: "wang", passwordHash: "x" });
  // The backup leaves no active owner: admin is inactive here, li and chen are gone. So wang is
  // added; admin was already matched and is not added twice.
  expect(rightsOf([{ ...owner, active: false }, successor])).toEqual([false, false, false, "wang owner"]);
});

test("staff get no right that the owner had taken away, and keep those that an old program gave to all", async () => {
  await seedLocalDatabase();
  await migrateLocalData();
  const caps = ["viewPurchases"];
  const clerk = user({ id: "usr_staff", username: "li", role: "staff", passwordHash: "li", caps });
  await putRecord("users", clerk);
  const { meta, data } = await read({ ...(await buildBackup()), edition: "cloud" });
  const settings = [DEFAULT_SETTINGS];
  // The migration runs again after the restore. Had the restore stored the backup's lower schema
  // version, this would upgrade the caps a second time.
  const restore = async (users: User[]) => {
    await restoreFromBackup({ meta, warnings: [], data: { ...data, users, settings } });
    await migrateLocalData();
    return (await getAllRecords("users")).flatMap((stored) => (stored.role === "staff" ? [stored.caps] : []));
  };
  expect(await restore([])).toEqual([caps]);
  const owner = user({ id: "usr_boss", username: "boss", passwordHash: "boss" });
  expect(await restore([owner, clerk])).toEqual([caps]);
  // This account is unknown here, so its caps come from the backup and are upgraded from the
  // version in the backup's settings.
  expect(await restore([owner, { ...clerk, id: "usr_wang", username: "wang" }])).toEqual([[...caps, "viewCustomers"]]);
});

test("two orders with one id do not verify", async () => {
  const { meta, data } = await read({ ...(await buildBackup()), edition: "cloud" });
  // The written list counts 2, but the second put replaces the first under the same id.
  const result = await restoreFromBackup({ meta, warnings: [], data: { ...data, orders: [order(), order()] } });
  expect([result.counts.orders, result.actual?.orders, isRestoreVerified(result)]).toEqual([2, 1, false]);
});

test("a second backup in the same minute does not replace the first", async () => {
  // Months count from 0, so this is 5 March, 09:30:15. Real timers go on, so awaited work that
  // needs them does not hang.
  vi.useFakeTimers({ now: new Date(2025, 2, 5, 9, 30, 15), toFake: ["Date"] });
  const kept = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => kept.get(key),
    setItem: (key: string, text: string) => kept.set(key, text),
  });
  vi.stubGlobal("window", { velmoraDesktop: { writeBackup: async (dir: string, name: string) => `${dir}/${name}` } });
  expect(await backUpBeforeRestore("D:")).toBe("D:/Corvane-恢复前自动备份-20250305-0930.json");
  // The first call noted the minute 202503050930. This one finds it taken and uses 14 digits of
  // the time, which adds the seconds 15.
  expect(await backUpBeforeRestore("D:")).toBe("D:/Corvane-恢复前自动备份-20250305-093015.json");
  vi.useRealTimers();
});
