import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { expect, inject, test } from "vitest";
import { newFolder, start } from "../support/program";

test.each([
  ["cloud", "Corvane联网版", "data"],
  ["standalone", "Corvane单机版", "data-standalone"],
  ["free", "Corvane免费版", "data-free"],
] as const)("the %s edition keeps its data in a folder of its own", async (edition, installed, portable) => {
  const program = await start(edition);
  await program.page();
  expect(await readdir(join(program.home, ".config"))).toContain(installed);

  const stick = await newFolder();
  const fromStick = await start(edition, { env: { PORTABLE_EXECUTABLE_DIR: stick } });
  await fromStick.page();
  expect(await readdir(stick)).toEqual([portable]);
});

test("what the window stores is there at the next start", async () => {
  const first = await start("free");
  await (await first.page()).evaluate(() => {
    localStorage.setItem("velmora.density", "normal");
    localStorage.setItem("velmora.uiScale", "1.5");
  });
  void first.pressCloseButton();
  (await first.question()).answer("退出");
  await first.exited;

  const second = await start("free", { home: first.home });
  const root = (await second.page()).locator(":root");
  expect(await root.getAttribute("data-density")).toBe("normal");
  expect(await root.evaluate((element) => getComputedStyle(element).fontSize)).toBe("18px");
});

test("a second start brings the window of the first one forward and ends", async () => {
  const first = await start("standalone");
  await first.page();
  await first.minimize();
  const second = await start("standalone", { home: first.home });
  expect(await second.exited).toEqual({ code: 0, relaunch: false });
  await expect.poll(() => first.windowCalls).toEqual(["restore", "focus"]);
});

test("addresses outside the program open in the system's browser and nowhere else", async () => {
  const program = await start("standalone");
  const page = await program.page();
  const home = page.url();
  const follow = (address: string, target = "") =>
    page.evaluate(
      ([href, target]) => {
        const link = document.createElement("a");
        Object.assign(link, { href, target });
        document.body.append(link);
        link.click();
      },
      [address, target] as const,
    );

  await follow("https://example.com/help", "_blank");
  await follow("mailto:nobody@example.com", "_blank");
  await follow("https://example.com/download");
  await expect.poll(() => program.links).toEqual(["https://example.com/help", "https://example.com/download"]);
  expect(page.url()).toBe(home);
  expect(await page.evaluate(() => window.open("https://example.com/news"))).toBeNull();
});

test("a built edition is a folder that the desktop runtime can start", async () => {
  const files = await readdir(join(inject("editions"), "cloud"));
  expect(files.sort()).toEqual(["bridge.js", "edition.json", "host.js", "package.json", "renderer"]);
});
