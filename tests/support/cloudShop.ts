import type { Page } from "playwright-core";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import type { RunningService } from "../../tools/service/service";
import { serviceForTest, signIn } from "../../tools/service/testClient";
import { openBuilt } from "./builtPage";
import { reachService } from "./reachService";

/** The cloud edition beside a service of its own, with somebody signed in to their first shop: an owner, or the clerk. */
export async function openCloudShop(login = DEMO_ACCOUNTS.neighbour) {
  const service = await serviceForTest();
  return { service, ...(await openComputer(service, login)) };
}

/** One more computer on which somebody signs in to their first shop. */
export async function openComputer(service: RunningService, login = DEMO_ACCOUNTS.neighbour) {
  const page = await openBuilt("cloud");
  await reachService(page, service);
  const [shop, ...others] = service.shopsOf(login);
  const shopId = shop?.shopId ?? "";
  if (login === DEMO_ACCOUNTS.clerk) {
    await letClerkIn(service, shopId);
    await page.evaluate(() => localStorage.setItem("velmora.device.id", "front-desk"));
  }
  await page.getByLabel("手机号或邮箱").fill(login.account);
  await page.getByLabel("登录密码").fill(login.password);
  await page.keyboard.press("Enter");
  if (shop && others.length > 0) await page.getByRole("button", { name: shop.shopName }).click();
  await page.getByRole("heading", { name: "营业概览" }).waitFor();
  return { page, shopId };
}

async function letClerkIn(service: RunningService, shopId: string) {
  const owner = await signIn(service, { ...DEMO_ACCOUNTS.owner, shopId });
  const { devices } = (await owner("GET /staff/devices")).body;
  await owner(`POST /staff/devices/${devices[0].id}/approve`);
}

/**
 * Fetches what others have changed, also while a dialog lies over the button. During a synchronisation, which may have
 * begun before the change, the button takes no press.
 */
export const synchronise = (page: Page) =>
  page.waitForFunction(() => {
    const button = document.querySelector<HTMLButtonElement>('[aria-label="重新同步云端账本"]:enabled');
    button?.click();
    return Boolean(button);
  });

/** The service gets the next change of such a record, and its answer never arrives. */
export async function loseAnswer(page: Page, service: RunningService, entity: string): Promise<void> {
  let isLost = false;
  await page.route("**/sync/push", async (route) => {
    if (isLost || !route.request().postData()?.includes(`"entity":"${entity}"`)) return route.fallback();
    isLost = true;
    await route.fetch({ url: `${service.url}/sync/push` });
    await route.abort();
  });
}
