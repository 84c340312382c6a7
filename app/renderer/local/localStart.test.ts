/*
 * Exercises the start of the local edition through the database: seeding an empty ledger, then
 * repairing and upgrading one that already holds data. The tests write records, run a start
 * function and read the stores back, so what counts is the stored state and not only the return
 * value. Seeding comes before migration, as it would on a first start. Document numbering and the
 * trimming of the audit log are checked at the end.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { emptyDatabase } from "../../../tests/support/localDatabase";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import type { AuditEntry } from "../core/records/audit";
import { account } from "../core/records/samples/money";
import type { User } from "../core/records/user";
import { UNASSIGNED_ACCOUNT_ID } from "../core/vocabulary";
import { trimAuditLog } from "./auditLog";
import { deleteRecord, getAllRecords, getRecord, loadAllStores, putRecord, putRecords } from "./database";
import {
  ensureDefaultAccounts,
  migrateLocalData,
  nextLocalCode,
  saveLocalSettings,
  seedLocalDatabase,
} from "./localStart";
import { buildLocalUser, DEFAULT_OWNER_LOGIN, defaultOwnerLoginWorks, passwordFields } from "./localUsers";

// Seeding returns false as soon as one user is stored, so records left by an earlier test would
// change the result.
beforeEach(emptyDatabase);

/**
 * The role matters: upgradeRights passes over owners. The result is a promise because the password
 * gets hashed.
 */
const staff = (caps: string[]) =>
  buildLocalUser({
    username: "li",
    password: "12345678",
    name: "小李",
    role: "staff",
    phone: "",
    remark: "",
    active: true,
    caps,
  });

describe("the first start", () => {
  test("an empty computer gets an owner, accounts, the price list and a shop without a name", async () => {
    // Both calls must share one run. Each run builds an owner with a new id, so two separate runs
    // could store two owners.
    expect(await Promise.all([seedLocalDatabase(), seedLocalDatabase()])).toEqual([true, true]);
    await migrateLocalData();
    const { users, accounts, products, settings } = await loadAllStores();
    expect(users).toMatchObject([{ username: "admin", name: "店长", role: "owner", active: true }]);
    expect(accounts.map(({ sortOrder }) => sortOrder).sort((a, b) => a - b)).toEqual([1, 2, 3, 4, 5, 99]);
    expect(products).toHaveLength(337);
    expect(settings).toEqual({ ...DEFAULT_SETTINGS, storeName: "", branchName: "", schemaVersion: 5 });
    expect(await seedLocalDatabase()).toBe(false);
  });

  test("settings that are there already stay", async () => {
    // Settings without a user still count as an unfinished first start, so seeding runs in full
    // and skips only the settings.
    await saveLocalSettings({ ...DEFAULT_SETTINGS, storeName: "蓝天图文" });
    await seedLocalDatabase();
    expect((await loadAllStores()).settings.storeName).toBe("蓝天图文");
  });
});

describe("every start", () => {
  test("what is missing comes back and what the shop changed stays", async () => {
    await seedLocalDatabase();
    const [first, second] = await getAllRecords("products");
    if (!first || !second) throw new Error("no price list");
    await putRecord("products", { ...first, price: 99 });
    await deleteRecord("products", second.id);
    // Five accounts remain here, so the ledger is not empty and only the unassigned one is added
    // again, which makes six.
    await deleteRecord("accounts", UNASSIGNED_ACCOUNT_ID);
    await migrateLocalData();
    expect(await getRecord("products", first.id)).toMatchObject({ price: 99 });
    expect(await getRecord("products", second.id)).toMatchObject({ price: second.price });
    expect(await getAllRecords("accounts")).toHaveLength(6);
  });

  test("a ledger with accounts of its own gets only the unassigned one", async () => {
    await putRecord("accounts", account());
    expect((await ensureDefaultAccounts()).map(({ id }) => id)).toEqual(["acc_1", UNASSIGNED_ACCOUNT_ID]);
  });

  // Columns are the stored version, the capabilities before and after, and the version afterwards.
  // Only versions below 4 gain viewCustomers, and an account without capabilities gains nothing.
  // Version 7 is above 5 and is not lowered.
  test.each([
    [3, ["viewReports"], ["viewReports", "viewCustomers"], 5],
    [3, [], [], 5],
    [4, ["viewReports"], ["viewReports"], 5],
    [7, ["viewReports"], ["viewReports"], 7],
  ])("from version %i, staff with %j then hold %j", async (version, before, after, newVersion) => {
    await saveLocalSettings({ ...DEFAULT_SETTINGS, schemaVersion: version });
    await putRecord("users", await staff(before));
    await migrateLocalData();
    const { users, settings } = await loadAllStores();
    expect([users[0]?.caps, settings.schemaVersion]).toEqual([after, newVersion]);
  });

  test("an update with another first-run password brings it to an owner who chose none, and to no other", async () => {
    await seedLocalDatabase();
    const [owner] = (await getAllRecords("users")) as [User];
    const shipped = await passwordFields("of the last version");
    // Equal hashes mark an owner who never chose a password, so the migration replaces this one
    // with the current first-run password.
    await putRecord("users", { ...owner, ...shipped, firstPasswordHash: shipped.passwordHash });
    await migrateLocalData();
    expect(await defaultOwnerLoginWorks(await getAllRecords("users"))).toBe(true);
    // Here passwordHash differs from firstPasswordHash, which means a chosen password, and the
    // migration must leave it alone.
    await putRecord("users", { ...owner, ...(await passwordFields("his own")) });
    await migrateLocalData();
    expect(await defaultOwnerLoginWorks(await getAllRecords("users"))).toBe(false);
    expect(DEFAULT_OWNER_LOGIN.password.length).toBeGreaterThan(7);
  });
});

test("document codes count by prefix and day", async () => {
  const codes = [
    await nextLocalCode("GD", "2025-01-01"),
    await nextLocalCode("GD", "2025-01-01"),
    await nextLocalCode("GD", "2025-01-02"),
    await nextLocalCode("BJ", "2025-01-01"),
  ];
  expect(codes).toEqual(["GD2501010001", "GD2501010002", "GD2501020001", "BJ2501010001"]);
  // Four digits are a minimum width: after 9999 the code grows to five digits instead of starting
  // over.
  await putRecord("counters", { id: "GD-250101", value: 9999 });
  expect(await nextLocalCode("GD", "2025-01-01")).toBe("GD25010110000");
});

test("the audit log keeps its newest entries", async () => {
  const entry = (id: string, at: string) => ({ id, at }) as AuditEntry;
  await putRecords("auditLogs", [entry("a", "2025-03-03 10:00:00"), entry("b", "2025-03-01 10:00:00")]);
  // Written last but dated between the other two, so trimming to two entries must go by time and
  // drop "b".
  await putRecord("auditLogs", entry("c", "2025-03-02 10:00:00"));
  await trimAuditLog(2);
  expect((await getAllRecords("auditLogs")).map(({ id }) => id)).toEqual(["a", "c"]);
});
