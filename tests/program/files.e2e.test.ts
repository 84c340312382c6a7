import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { newFolder, start } from "../support/program";

test("the window writes a backup to the desktop or to the folder that the user chose", async () => {
  const program = await start("standalone");
  const page = await program.page();
  const write = (dir: string, name: string, content: string) =>
    page.evaluate(([...values]) => window.velmoraDesktop?.writeBackup(...values), [dir, name, content] as const);

  const desktop = join(program.home, "Desktop");
  expect(await write("", "", "{}")).toBe(join(desktop, "Corvane备份.json"));

  const chosen = page.evaluate(() => window.velmoraDesktop?.pickFolder());
  const question = await program.question();
  expect(question).toMatchObject({ title: "选择备份保存的文件夹", buttonLabel: "用这个文件夹", defaultPath: desktop });
  const folder = join(await newFolder(), "新文件夹");
  question.answer(folder);
  expect(await chosen).toBe(folder);

  const file = await write(folder, "../账本:1.json", "账目");
  expect(await readFile(file ?? "", "utf8")).toBe("账目");
  expect(await readdir(folder)).toEqual([".._账本_1.json"]);

  await expect(write(join(file ?? "", "inside"), "a.json", "")).rejects.toThrow(/^page.evaluate: Error: ENOTDIR/);
});

test("the page learns whether a download was saved, cancelled or failed", async () => {
  const program = await start("cloud");
  const page = await program.page();
  const folder = await newFolder();
  const file = join(folder, "对账单.txt");

  for (const [result, path] of [
    ["saved", file],
    ["cancelled", ""],
    ["failed", folder],
  ] as const) {
    const end = download(page, "对账单.txt", "金额");
    const question = await program.question();
    expect(question).toMatchObject({ title: "保存文件", defaultPath: "对账单.txt" });
    question.answer(path);
    expect(await end).toBe(result);
  }
  expect(await readFile(file, "utf8")).toBe("金额");
});

/** Starts a download as the application does, and gives how the host says it ended. */
const download = (page: Page, fileName: string, content: string) =>
  page.evaluate(
    ([name, text]) =>
      new Promise((resolve) => {
        const link = document.createElement("a");
        link.href = URL.createObjectURL(new Blob([text]));
        link.download = name;
        window.velmoraDesktop?.onDownloadEnd((end) => end.url === link.href && resolve(end.result));
        link.click();
      }),
    [fileName, content] as const,
  );

test("the vault can be read on this computer alone", async () => {
  const program = await start("cloud");
  const page = await program.page();
  const vault = () => page.evaluate(() => window.velmoraDesktop?.readVault());
  expect(await vault()).toBe("");

  await page.evaluate(() => window.velmoraDesktop?.writeVault("店铺密钥"));
  expect(await vault()).toBe("店铺密钥");
  expect(await page.evaluate(() => window.velmoraDesktop?.writeVault(""))).toBe(false);
  expect(await vault()).toBe("店铺密钥");

  await page.evaluate(() => window.velmoraDesktop?.clearVault());
  expect(await vault()).toBe("");
});
