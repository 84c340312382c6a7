/*
 * Drives the quote editor alone in Chromium, bundled into a window script whose exports the test
 * reaches as `editor`. Clicks go through the page, while the results are read from the `saved`
 * array in the window. Each save is told apart by its own code and by the code of the quote it was
 * based on.
 */
import { expect, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript } from "../support/windowScript";

/** Exists inside the page only. */
declare const editor: typeof import("./editorInWindow");

test("a draft that comes while a stored quote is open begins a new quote", async () => {
  const script = await buildWindowScript(new URL("editorInWindow.tsx", import.meta.url), "editor", {
    "import.meta.url": '"https://ledger/"',
  });
  await using browser = await launchChromium();
  const page = await openWindowScript(browser, script);
  const save = () => page.getByRole("button", { name: "保存报价单" }).click();
  const saved = () =>
    page.evaluate(() =>
      editor.saved.map(({ quote, base }) => [quote.code, quote.title, quote.items[0]?.name, base?.code]),
    );

  await page.getByLabel("项目名称").fill("名片");
  await page.getByLabel("报价", { exact: true }).fill("20");
  await page.getByLabel("内部备注").fill("老客户");
  await save();
  // The second save must wait for this mark, which shows that the editor now holds the stored
  // quote; that save then carries BJ1 as its base.
  await page.getByText("修改中").waitFor();
  await save();
  await expect.poll(saved).toHaveLength(2);

  await page.getByRole("button", { name: "用草稿" }).click();
  await page.getByText("修改中").waitFor({ state: "detached" });
  expect(await page.getByLabel("内部备注").inputValue()).toBe("");
  await save();
  // The draft's code is BJ3 because two saves were recorded before it, and its missing base shows
  // that it did not overwrite BJ1.
  await expect.poll(saved).toEqual([
    ["BJ1", "报价单", "名片", undefined],
    ["BJ1", "报价单", "名片", "BJ1"],
    ["BJ3", "草稿报价", "海报", undefined],
  ]);
});
