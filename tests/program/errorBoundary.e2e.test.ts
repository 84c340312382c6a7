import { fileURLToPath } from "node:url";
import { build, type Rollup } from "vite";
import { expect, onTestFinished, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { forProduction } from "../support/production";

test("a view that fails to render is replaced by its message, which is also reported", async () => {
  const entry = fileURLToPath(new URL("brokenPage.tsx", import.meta.url));
  const [bundle] = (await forProduction(() =>
    build({
      configFile: false,
      logLevel: "warn",
      define: { "process.env.NODE_ENV": '"production"' },
      build: { write: false, target: "chrome108", lib: { entry, formats: ["iife"], name: "broken" } },
    }),
  )) as Rollup.RollupOutput[];
  const browser = await launchChromium();
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  const reports: string[] = [];
  await page.route(/^https:/, (route) => {
    if (route.request().url().endsWith("/reports")) reports.push(route.request().postDataJSON().message);
    return route.fulfill({ contentType: "text/html", body: "<!doctype html>" });
  });

  for (const [error, shown] of [
    ["单据没有编号", "单据没有编号"],
    ["", "未知错误"],
  ] as const) {
    await page.goto(`https://ledger/?error=${error}`);
    await page.evaluate(() => localStorage.setItem("velmora.cloud.refresh", "token"));
    await page.addScriptTag({ content: bundle?.output[0].code ?? "" });
    expect(await page.getByRole("alert").innerText()).toContain(shown);
    await expect.poll(() => reports.pop()).toBe(`渲染错误：${shown}`);
  }
  await page.getByRole("button", { name: "重新加载" }).click();
  await page.getByRole("alert").waitFor({ state: "detached" });
});
