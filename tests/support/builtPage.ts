import { readFile } from "node:fs/promises";
import { extname, join } from "node:path";
import type { Browser, Route } from "playwright-core";
import { afterAll, inject, onTestFinished } from "vitest";
import type { Edition } from "../../app/renderer/core/edition";
import { launchChromium } from "./chromium";

const ORIGIN = "https://ledger";

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript",
  ".mjs": "text/javascript",
  ".css": "text/css",
  ".svg": "image/svg+xml",
  ".json": "application/json",
};

let browser: Promise<Browser> | undefined;

/**
 * A built edition in a fresh window of a browser that all tests of the file share, without its host: for tests of pages.
 * Those of the host, of backups and of crashes `start` a program of their own.
 */
export async function openBuilt(edition: Edition, size = { width: 1366, height: 768 }) {
  if (!browser) {
    browser = launchChromium();
    afterAll(async () => (await browser)?.close());
  }
  const context = await (await browser).newContext({ viewport: size, timezoneId: "Asia/Shanghai", locale: "zh-CN" });
  onTestFinished(() => context.close());
  const root = join(inject("editions"), edition, "renderer");
  await context.route(`${ORIGIN}/**`, async (route: Route) => {
    const path = decodeURIComponent(new URL(route.request().url()).pathname);
    const file = join(root, path === "/" ? "index.html" : path);
    const body = await readFile(file).catch(() => undefined);
    if (!body) return route.fulfill({ status: 404 });
    return route.fulfill({ body, contentType: TYPES[extname(file)] ?? "application/octet-stream" });
  });
  const page = await context.newPage();
  await page.goto(`${ORIGIN}/`);
  return page;
}
