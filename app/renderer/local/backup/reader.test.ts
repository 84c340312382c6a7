/*
 * Checks the reading of plain backups from their text. One sound file is built up front, and most
 * tests pass it on whole, cut short or with single fields replaced, so that a refusal can be
 * traced to that change.
 */
import { beforeAll, expect, test } from "vitest";
import { hashCanonicalJson } from "../../core/basics/canonicalJson";
import { countBackupRecords, parseBackupText } from "./reader";

/**
 * The null entry and the amount given as text are there on purpose: the first must keep its place
 * in the list, the second must become a number.
 */
const data = { users: [{ id: "usr_1" }], orders: [{ id: "o", totalAmount: 10 }, null, { id: "p", totalAmount: "20" }] };
let sound: Record<string, unknown>;

beforeAll(async () => {
  sound = {
    app: "velmora-bookkeeping",
    backupVersion: 6,
    edition: "standalone",
    appVersion: "1.40.0",
    schemaVersion: 6,
    exportedAt: "2025-03-05 09:30:00",
    checksum: await hashCanonicalJson(data),
    data,
  };
});

test("a sound backup is read with all its lists, and its records in the types that pages expect", async () => {
  const reading = await parseBackupText(JSON.stringify(sound));
  expect(reading).toMatchObject({
    ok: true,
    backup: { meta: { edition: "standalone", legacy: false, checksumVerified: true }, warnings: [] },
  });
  if (!reading.ok) return;
  const [first, none, last] = reading.backup.data.orders;
  expect([first, none, last]).toMatchObject([{ id: "o", customerName: "", items: [] }, null, { totalAmount: 20 }]);
  expect(reading.backup.data).toMatchObject({ users: data.users, quotes: [], bidPackages: [] });
  // The null entry counts as one of the 3 orders but adds nothing to the sum: 10 + 0 + 20 = 30.
  expect(countBackupRecords(reading.backup.data)).toMatchObject({ orders: 3, users: 1, images: 0, totalAmount: 30 });
});

// Checks run in a fixed order, so a row must pass all those before its own. "No accounts" is
// therefore marked version 5, for which no checksum is compared; under version 6 its changed data
// would be refused first. An undefined `backupVersion` vanishes from the JSON, which lets
// `version` be read instead.
test.each<[string, unknown, string]>([
  ["null", null, "备份内容为空或格式不正确"],
  ["a number", 7, "备份内容为空或格式不正确"],
  ["a list", [], "这不是Corvane的备份文件"],
  ["another program's file", { app: "other" }, "这不是Corvane的备份文件"],
  ["no version", { backupVersion: null }, "备份文件缺少版本号"],
  ["a newer backup", { backupVersion: 7 }, "备份来自更新的客户端（备份版本 7），请先升级本软件再恢复"],
  ["a backup too old", { backupVersion: undefined, version: 4 }, "不支持的备份版本 4（本机支持 v5 / v6）"],
  ["a newer structure", { schemaVersion: 7 }, "备份结构版本 7 高于本机支持的 6，请升级客户端"],
  ["no data", { data: null }, "备份缺少账目数据"],
  ["no checksum", { checksum: "" }, "备份缺少校验和"],
  ["changed data", { data: { ...data, orders: [] } }, "备份校验和不匹配"],
  ["no accounts", { backupVersion: 5, data: { orders: [] } }, "备份里没有账号信息"],
])("%s is refused", async (_case, changes, message) => {
  // Null, a number or a list stands for the whole file; an object only replaces fields of the
  // sound one.
  const isWhole = typeof changes !== "object" || changes === null || Array.isArray(changes);
  const reading = await parseBackupText(JSON.stringify(isWhole ? changes : { ...sound, ...changes }));
  expect(reading).toEqual({ ok: false, error: expect.stringContaining(message) });
});

test("a cut file is refused", async () => {
  const reading = await parseBackupText(JSON.stringify(sound).slice(0, -1));
  expect(reading).toEqual({ ok: false, error: "文件不是有效的 JSON：可能不是Corvane备份，或文件已损坏" });
});

test("an old backup of the cloud edition comes without checksum and accounts, and with both warnings", async () => {
  // Without a `schemaVersion` the backup version, 5, serves for both. The missing users are
  // accepted only because the edition is cloud.
  const old = { app: sound.app, version: 5, edition: "cloud", data: { orders: [] } };
  const reading = await parseBackupText(JSON.stringify(old));
  expect(reading).toMatchObject({
    ok: true,
    backup: {
      meta: { backupVersion: 5, schemaVersion: 5, legacy: true, checksumVerified: false, exportedAt: "" },
      warnings: [expect.stringContaining("旧版（v5）备份"), expect.stringContaining("备份来自联网版")],
    },
  });
});
