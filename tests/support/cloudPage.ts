import type { Browser, BrowserContextOptions, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach } from "vitest";
import { type RunningService, startService } from "../../tools/service/service";
import { launchChromium } from "./chromium";
import { reachService } from "./reachService";
import { servePage } from "./servePage";

/**
 * Gives every test a fresh window with a page of the tests' own and a service to talk to. `prepare` runs in it first, as
 * to sign in.
 */
export function cloudPage(folder: string, prepare: (page: Page) => Promise<unknown>) {
  let site: Awaited<ReturnType<typeof servePage>>;
  let browser: Browser;
  let service: RunningService;
  let page: Page;

  beforeAll(async () => {
    [site, browser, service] = await Promise.all([servePage(folder, "cloud"), launchChromium(), startService()]);
  });
  beforeEach(async () => {
    page = await browser.newPage();
    await reachService(page, service, { reload: false });
    await page.goto(site.url);
    await prepare(page);
    return () => page.close();
  });
  afterAll(async () => {
    await browser?.close();
    await site?.close();
    await service?.close();
  });
  return {
    page: () => page,
    service: () => service,
    /** A window of its own, as to draw a customer's file in. */
    newPage: (options?: BrowserContextOptions) => browser.newPage(options),
  };
}
