import { execFileSync } from "node:child_process";
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { replaceFile } from "./replaceFile";

async function newFolder() {
  const folder = await mkdtemp(join(tmpdir(), "replace-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  return folder;
}

test("writes at the same time leave one whole file and nothing else", async () => {
  const folder = await newFolder();
  const file = join(folder, "备份.json");
  const contents = ["旧".repeat(50_000), "新".repeat(80_000)];
  await writeFile(file, "");
  await Promise.all(contents.map((content) => replaceFile(file, content)));
  expect(contents).toContain(await readFile(file, "utf8"));
  expect(await readdir(folder)).toEqual(["备份.json"]);
});

test("a program that ends in the middle of a write leaves no draft", async () => {
  const folder = await newFolder();
  const end = `
    const { watch } = require("node:fs");
    const { replaceFile } = require("./app/main/replaceFile.ts");
    watch(${JSON.stringify(folder)}, () => process.exit());
    replaceFile(${JSON.stringify(join(folder, "备份.json"))}, Buffer.alloc(50_000_000));
  `;
  execFileSync(process.execPath, ["--import", "tsx", "-e", end]);
  expect(await readdir(folder)).toEqual([]);
});

test.skipIf(process.platform === "win32")("a disk that is full half-way leaves the old file whole", async () => {
  const folder = await newFolder();
  const file = join(folder, "备份.json");
  await writeFile(file, "旧");
  const write = `
    const { replaceFile } = require("./app/main/replaceFile.ts");
    replaceFile(${JSON.stringify(file)}, Buffer.alloc(20_000_000)).catch(({ code }) => console.log(code));
  `;
  // No file may grow beyond some 4 MB here, and whoever tries is told instead of ended.
  const limited = `ulimit -f 4000; trap "" XFSZ; exec "$0" --import tsx -e "$1"`;
  expect(execFileSync("sh", ["-c", limited, process.execPath, write], { encoding: "utf8" })).toBe("EFBIG\n");
  expect(await readFile(file, "utf8")).toBe("旧");
  expect(await readdir(folder)).toEqual(["备份.json"]);
});

test("a write that fails leaves what was there, and no draft", async () => {
  const folder = await newFolder();
  const occupied = join(folder, "occupied");
  await mkdir(join(occupied, "inside"), { recursive: true });
  await expect(replaceFile(occupied, "content")).rejects.toThrow();
  expect(await readdir(folder)).toEqual(["occupied"]);
});
