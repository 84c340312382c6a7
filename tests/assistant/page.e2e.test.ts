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
