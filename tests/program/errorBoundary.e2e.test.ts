import { expect, onTestFinished, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript } from "../support/windowScript";

test("a view that fails to render is replaced by its message until the window loads again", async () => {
  const script = await buildWindowScript(new URL("brokenPage.tsx", import.meta.url), "broken");
  const browser = await launchChromium();
  onTestFinished(() => browser.close());

  for (const [error, message] of [
    ["单据没有编号", "单据没有编号"],
    ["", "未知错误"],
  ] as const) {
    const page = await openWindowScript(browser, script, `?error=${error}`);
    expect(await page.getByRole("alert").innerText()).toContain(message);
    expect(await page.evaluate("broken.reported")).toEqual([`渲染错误：${message}`]);
    await page.getByRole("button", { name: "重新加载" }).click();
    await page.getByRole("alert").waitFor({ state: "detached" });
  }
});
