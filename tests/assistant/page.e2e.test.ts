import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript } from "../support/windowScript";

/** Exists inside the page only. */
declare const orders: typeof import("./pageInWindow");

let browser: Browser;
let page: Page;

beforeAll(async () => {
  browser = await launchChromium();
  const script = await buildWindowScript(new URL("pageInWindow.tsx", import.meta.url), "orders", {
    "process.env.NODE_ENV": '"development"',
  });
  page = await openWindowScript(browser, script);
});
afterAll(() => browser?.close());

/** What the assistant knows of the page, in both forms. */
const told = async () => [
  await page.locator("output").textContent(),
  await page.evaluate(() => orders.getPageSnapshot("orders")?.tab?.id ?? null),
];

test("a page takes what waited for it, answers from its present state and leaves nothing behind", async () => {
  const selectTab = (tab: string, timeoutMs = 10_000) =>
    page.evaluate(
      ([tab, timeoutMs]) => {
        const action = orders.createLocalAction("selectTab", { page: "orders", tab });
        return orders.actionBus.request("orders", action, timeoutMs);
      },
      [tab, timeoutMs] as const,
    );
  const waiting = selectTab("unpaid");
  await page.evaluate(() => orders.showOrders(true));
  expect(await waiting).toBe("done");
  expect(await told()).toEqual(["unpaid", "unpaid"]);

  expect(await selectTab("paid")).toBe("done");
  expect(await selectTab("all")).toBe("blocked");
  expect(await told()).toEqual(["paid", "paid"]);

  await page.evaluate(() => orders.showOrders(false));
  expect(await told()).toEqual(["undefined", null]);
  expect(await selectTab("all", 0)).toBe("unsupported");
});

test("points at one place at a time, never at its own words", async () => {
  await page.evaluate(() => {
    document.body.innerHTML = `
      <div data-assistant-panel><b data-ai-anchor="wipe-row">抹零</b><span>应收 金额</span></div>
      <b data-ai-anchor="wipe-row" hidden>抹零</b>
      <b data-ai-anchor="orders-search">搜索</b>
      <div class="field" id="due"><label>应收 金额</label></div>`;
  });
  const point = (anchor: string, label?: string) =>
    page.evaluate(([anchor, label]) => orders.highlightAnchor(anchor, label, 2, 10), [anchor, label] as const);
  const marked = () =>
    page.locator(".assistant-hint").evaluateAll((all) => all.map((each) => each.id || each.textContent));

  expect([await point("wipe-row"), await marked()]).toEqual([false, []]);
  expect([await point("orders-search"), await marked()]).toEqual([true, ["搜索"]]);
  expect([await point("receivable-block", "应收金额"), await marked()]).toEqual([true, ["due"]]);
  await expect.poll(marked).toEqual([]);
});
