/*
 * Checks how backups are built, named, saved and encrypted, against a local database that is
 * emptied before each test. The save dialog is replaced by the shared `save` mock, so tests read
 * the finished Blob and its file name back from the recorded calls. The desktop host is played by
 * a stubbed `window`. Both are reset after each test: a leftover result, call or bridge would send
 * the next test down another path.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { emptyDatabase } from "../../../../tests/support/localDatabase";
import { canonicalJson } from "../../core/basics/canonicalJson";
import { sha256Hex } from "../../core/basics/sha256";
import { customer } from "../../core/records/samples/customer";
import { order, orderItem } from "../../core/records/samples/order";
import { putRecord, putRecords } from "../database";
import type { DownloadResult } from "../desktopBridge";
import { buildBackup, downloadBackup, makeBackupBlob, writeBackupFile } from "./backupFile";
import { decryptBackup, type EncryptedBackup, encryptBackup, isEncryptedBackup } from "./encryption";

/**
 * `vi.mock` is moved above the imports, so the mock that its factory uses has to be created by
 * `vi.hoisted` to exist by then.
 */
const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<DownloadResult>>() }));
vi.mock("../files", async (original) => ({ ...(await original<object>()), downloadBlob: save }));

beforeEach(emptyDatabase);
afterEach(() => {
  save.mockReset();
  vi.unstubAllGlobals();
});

test("no edition's backup has the name of another's", async () => {
  const names = new Set<string>();
  for (const edition of ["cloud", "standalone", "free"]) {
    vi.stubGlobal("__EDITION__", edition);
    // The module is already loaded by the import above. Without the reset all three imports would
    // give that same copy, and the set would end with one name.
    vi.resetModules();
    names.add((await import("./backupFile")).makeBackupFileName());
  }
  expect(names.size).toBe(3);
});

test("the file is the envelope's indented JSON, and its checksum covers the data", async () => {
  // A lone surrogate cannot be written as UTF-8, so it survives only as the escape that
  // `JSON.stringify` makes of it. The empty list is a case of its own, as indented JSON keeps it
  // on one line.
  await putRecord("customers", customer({ name: "𠮷 \n\ud800", tags: [] }));
  await putRecords(
    "orders",
    Array.from({ length: 250 }, (_, index) => order({ id: `ord_${index}`, items: [orderItem()] })),
  );
  const backup = await buildBackup();
  expect([backup.data.orders.length, backup.data.ledger]).toEqual([250, []]);
  expect(await (await makeBackupBlob(backup)).text()).toBe(JSON.stringify(backup, null, 2));
  expect(backup.checksum).toBe(await sha256Hex(canonicalJson(backup.data)));
});

test.each(["", "一"])(
  "a long text after %j keeps every character, also where the file is written in parts",
  async (lead) => {
    // Each "𠮷" is two UTF-16 units, 80,000 in all. The one-unit lead shifts every pair, so a cut
    // at a fixed offset falls inside a pair in one of the two cases; half a pair encoded alone
    // would turn into a replacement character.
    const file = { text: lead + "𠮷".repeat(40_000) };
    expect(await (await makeBackupBlob(file)).text()).toBe(JSON.stringify(file, null, 2));
  },
);

test("a password counts without the blanks around it", async () => {
  const backup = await buildBackup();
  save.mockResolvedValue("saved");
  // The ending is matched in any case and its five characters are cut off before ".json.enc" is
  // added. Decryption does not trim, so opening the file with the bare word proves that the blanks
  // were gone before the key was made.
  expect(await downloadBackup(backup, "账本.JSON", " 密码 ")).toBe(true);
  const [file, name] = save.mock.calls[0]!;
  expect(name).toBe("账本.json.enc");
  expect(await decryptBackup(JSON.parse(await file.text()), "密码")).toEqual(backup);
});

// Two blanks trim to no password, so the file stays plain and keeps its name. An ending other than
// ".json" is kept, with ".enc" after it.
test.each([
  ["备份.json", "", "备份.json"],
  ["备份.json", "  ", "备份.json"],
  ["备份.bak", "1", "备份.bak.enc"],
])("%s with the password “%s” is saved as %s", async (wanted, password, name) => {
  save.mockResolvedValue("saved");
  await downloadBackup(await buildBackup(), wanted, password);
  expect(save.mock.calls[0]![1]).toBe(name);
});

test("a cancelled save dialog is no backup, and a file that broke off is an error", async () => {
  // The results are used up in order: the first save is cancelled, the second fails.
  save.mockResolvedValueOnce("cancelled").mockResolvedValueOnce("failed");
  const backup = await buildBackup();
  expect(await downloadBackup(backup)).toBe(false);
  await expect(downloadBackup(backup)).rejects.toThrow("备份文件没有写完");
});

test("the silent backup needs the host, which is given the folder as it is", async () => {
  const backup = await buildBackup();
  // Has to come before the stub below: with no bridge the answer is the empty text.
  expect(await writeBackupFile(backup, "a.json", "")).toBe("");
  const writeBackup = vi.fn(async () => "D:\\备份\\a.json");
  vi.stubGlobal("window", { velmoraDesktop: { writeBackup } });
  expect(await writeBackupFile(backup, "a.json", "")).toBe("D:\\备份\\a.json");
  expect(writeBackup).toHaveBeenCalledWith("", "a.json", JSON.stringify(backup, null, 2));
});

const DAMAGED = "密码不正确或备份文件已损坏";

test("a wrong password and a damaged file look the same", async () => {
  const sound = await encryptBackup({ a: "中" }, "密码");
  const attempt = (changes: Partial<EncryptedBackup>, password = "密码") =>
    decryptBackup({ ...sound, ...changes }, password);
  // The unchanged copy must open first; only then do the failures below come from the one thing
  // that each changes.
  expect(await attempt({})).toEqual({ a: "中" });
  await expect(attempt({}, "密碼")).rejects.toThrow(DAMAGED);
  await expect(attempt({ cipher: sound.cipher.slice(1) })).rejects.toThrow(DAMAGED);
  // Counts that would hold the computer for minutes, or that no key can be made with.
  for (const iterations of [0, 1.5, -1, 10_000_001]) await expect(attempt({ iterations })).rejects.toThrow(DAMAGED);
});

test("a blank password encrypts nothing; another version is no encrypted backup", async () => {
  await expect(encryptBackup({}, "  ")).rejects.toThrow("加密密码不能为空");
  const backup = await encryptBackup({}, "1");
  // The count as text has the right digits but the wrong type, which is enough to be refused.
  expect([backup, { ...backup, version: 2 }, { ...backup, iterations: "210000" }].map(isEncryptedBackup)).toEqual([
    true,
    false,
    false,
  ]);
});

// The code is found anywhere in the message; a message without a known code reaches the user
// unchanged.
test.each([
  ["ENOSPC: no space left on device, write", "磁盘空间不足"],
  ["ENOENT: no such file or directory, mkdir 'E:\\'", "U 盘"],
  ["磁盘已坏", "磁盘已坏"],
])("“%s” is told as %s", async (message, told) => {
  vi.stubGlobal("window", { velmoraDesktop: { writeBackup: () => Promise.reject(new Error(message)) } });
  await expect(writeBackupFile(await buildBackup())).rejects.toThrow(told);
});
