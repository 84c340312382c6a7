import type { Page, Route } from "playwright-core";
import { API_BASE } from "../../app/renderer/core/edition";
import type { RunningService } from "../../tools/service/service";

/** Leads what a built program asks of its service to the one on this computer, from the start page on. */
export async function reachService(page: Page, service: RunningService, { reload = true } = {}) {
  // On a busy computer the page of before asks only now, and would use up an answer that the test has planned.
  let isReloaded = !reload;
  page.once("framenavigated", () => {
    isReloaded = true;
  });
  await page.route(`${API_BASE}/**`, async (route) => {
    if (!isReloaded) return route.abort().catch(() => undefined);
    const url = route.request().url().replace(API_BASE, service.url);
    const response = await route.fetch({ url }).catch(() => undefined);
    // A test may end while an answer is on its way; the window that waits for it is gone then.
    await (response ? route.fulfill({ response }) : route.abort()).catch(() => undefined);
  });
  if (reload) await page.reload();
}

/** The next request to such an address waits until the test calls the result. */
export async function holdRequest(page: Page, url: string) {
  let letGo = () => {};
  const isFree = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  const hold = async (route: Route) => {
    await isFree;
    await route.fallback();
  };
  await page.route(url, hold, { times: 1 });
  return letGo;
}
