import { mkdir, mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { writeBackup } from "./backup";

vi.mock("electron", () => ({}));
vi.mock("node:fs/promises", async (original) => {
  const real = await original<typeof import("node:fs/promises")>();
  return { ...real, mkdir: vi.fn(real.mkdir) };
});

test("a backup goes to the root of a drive, which Windows refuses to make anew", async () => {
  const drive = await mkdtemp(join(tmpdir(), "drive-"));
  onTestFinished(() => rm(drive, { recursive: true }));
  vi.mocked(mkdir).mockRejectedValueOnce(new Error("EPERM: operation not permitted, mkdir 'E:\\'"));
  const file = await writeBackup({ dir: drive, filename: "备份.json", content: "{}" }, "");
  expect(await readFile(file, "utf8")).toBe("{}");
  await expect(writeBackup({ dir: join(drive, "新文件夹") }, "")).rejects.toThrow("EPERM");
});

test("missing folders are made, also when two backups want them at once", async () => {
  const desktop = await mkdtemp(join(tmpdir(), "desktop-"));
  onTestFinished(() => rm(desktop, { recursive: true }));
  const dir = join(desktop, "账本", "备份");
  const files = ["一.json", "二.json"].map((filename) => writeBackup({ dir, filename, content: "{}" }, ""));
  expect(await Promise.all(files)).toEqual([join(dir, "一.json"), join(dir, "二.json")]);
});

// Linux makes no folder here and says that the one above is missing, as Windows does of a drive that was pulled out.
test.runIf(process.platform === "linux")("a drive that was pulled out is a failure, no endless wait", async () => {
  await expect(writeBackup({ dir: "/proc/drive/备份" }, "")).rejects.toThrow("ENOENT");
});

test("no page can write a file that the system would run", async () => {
  const folder = await mkdtemp(join(tmpdir(), "startup-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const name = async (filename: string) => basename(await writeBackup({ dir: folder, filename }, ""));
  expect(await name("备份.JSON")).toBe("备份.JSON");
  expect(await name("run.bat")).toBe("run.bat.json");
});
