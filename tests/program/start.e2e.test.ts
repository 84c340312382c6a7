import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { expect, inject, test } from "vitest";
import { newFolder, start } from "../support/program";

test("editions side by side keep their data apart", async () => {
  const home = await newFolder();
  const editions = ["cloud", "standalone", "free"] as const;
  const kept = await Promise.all(
    editions.map(async (edition) => {
      const page = await (await start(edition, { home })).page();
      return page.evaluate((key) => {
        localStorage.setItem(key, "");
        return Object.keys(localStorage).filter((other) => other.startsWith("test."));
      }, `test.${edition}`);
    }),
  );
  expect(kept).toEqual([["test.cloud"], ["test.standalone"], ["test.free"]]);
  const folders = await readdir(join(home, ".config"));
  expect(folders).toEqual(expect.arrayContaining(["Corvane联网版", "Corvane单机版", "Corvane免费版"]));
});

test("what the window stores is there at the next start of a portable program", async () => {
  const stick = await newFolder();
  const env = { PORTABLE_EXECUTABLE_DIR: stick };
  const first = await start("free", { env });
  await (await first.page()).evaluate(() => {
    localStorage.setItem("velmora.density", "normal");
    localStorage.setItem("velmora.uiScale", "1.5");
  });
  void first.pressCloseButton();
  (await first.question()).answer("退出");
  await first.exited;

  expect(await readdir(stick)).toEqual(["data-free"]);

  const second = await start("free", { env });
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
