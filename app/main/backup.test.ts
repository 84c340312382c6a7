import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { writeBackup } from "./backup";

vi.mock("electron", () => ({}));
vi.mock("node:fs/promises", async (original) => ({
  ...(await original<object>()),
  mkdir: () => Promise.reject(new Error("EPERM: operation not permitted, mkdir 'E:\\'")),
}));

test("a backup goes to the root of a drive, which Windows refuses to make anew", async () => {
  const drive = await mkdtemp(join(tmpdir(), "drive-"));
  onTestFinished(() => rm(drive, { recursive: true }));
  const file = await writeBackup({ dir: drive, filename: "备份.json", content: "{}" }, "");
  expect(await readFile(file, "utf8")).toBe("{}");
  await expect(writeBackup({ dir: join(drive, "新文件夹") }, "")).rejects.toThrow("EPERM");
});

test("no page can write a file that the system would run", async () => {
  const folder = await mkdtemp(join(tmpdir(), "startup-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const name = async (filename: string) => basename(await writeBackup({ dir: folder, filename }, ""));
  expect(await name("备份.JSON")).toBe("备份.JSON");
  expect(await name("run.bat")).toBe("run.bat.json");
});
