import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, inject } from "vitest";
import { launchChromium } from "./chromium";

/** Gives every test a fresh page with one section of the UI kit's gallery; `page()` is the current one. */
export function galleryPage(section: string): () => Page {
  let browser: Browser;
  let page: Page;

  beforeAll(async () => {
    browser = await launchChromium();
  });
  beforeEach(async () => {
    await page?.context().close();
    page = await browser.newPage({ viewport: { width: 1280, height: 840 } });
    await page.goto(`${inject("galleryUrl")}?section=${section}`);
  });
  afterAll(() => browser?.close());
  return () => page;
}
