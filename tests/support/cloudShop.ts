import type { Page } from "playwright-core";
import { buildCatalogProducts } from "../../app/renderer/core/catalog";
import type { SyncEntity } from "../../app/renderer/core/records/sync";
import type { EntityRecord } from "../../app/renderer/core/syncEntities";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import type { RunningService } from "../../tools/service/service";
import { serviceForTest, signIn } from "../../tools/service/testClient";
import { openBuilt } from "./builtPage";
import { reachService } from "./reachService";

type Records = { [Entity in SyncEntity]?: readonly EntityRecord<Entity>[] };

/**
 * The cloud edition beside a service of its own, with somebody signed in to their first shop: an owner, or the clerk. The
 * shop has these records before the window opens, which hears of what is changed elsewhere later only when it synchronises.
 */
export async function openCloudShop(records: Records = {}, login = DEMO_ACCOUNTS.neighbour) {
  const service = await serviceForTest();
  const shopId = service.shopsOf(login)[0]?.shopId;
  const changeElsewhere = (changed: Records) => {
    for (const [entity, stored] of Object.entries(changed)) {
      for (const data of stored) {
        service.changeRecord({ shopId, entity: entity as SyncEntity, id: data.id, data: { ...data } });
      }
    }
  };
  // The window would upload its own price list otherwise, and use up an answer that the test has planned.
  changeElsewhere({ products: buildCatalogProducts() });
  changeElsewhere(records);
  return { service, changeElsewhere, ...(await openComputer(service, login)) };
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
  await enterShop(page, login, others.length > 0 ? shop?.shopName : undefined);
  return { page, shopId };
}

/** Signs in, to the shop of that name where there are several, and waits until its ledger is there. */
export async function enterShop(page: Page, login: { account: string; password: string }, shop?: string) {
  await page.getByLabel("手机号或邮箱").fill(login.account);
  await page.getByLabel("登录密码").fill(login.password);
  await page.keyboard.press("Enter");
  if (shop) await page.getByRole("button", { name: shop }).click();
  await page.getByRole("status", { name: "同步状态：已同步" }).waitFor();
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
export async function synchronise(page: Page) {
  const button = '[aria-label="重新同步云端账本"]:enabled';
  await page.waitForFunction((button) => {
    const found = document.querySelector<HTMLButtonElement>(button);
    found?.click();
    return Boolean(found);
  }, button);
  await page.locator(button).waitFor();
}

/** The service gets the next change of such a record, and its answer never arrives. */
export async function loseAnswer(page: Page, service: RunningService, entity: string, id = ""): Promise<void> {
  let isLost = false;
  await page.route("**/sync/push", async (route) => {
    const sent = route.request().postData() ?? "";
    if (isLost || !sent.includes(`"entity":"${entity}"`) || !sent.includes(id)) return route.fallback();
    isLost = true;
    await route.fetch({ url: `${service.url}/sync/push` });
    await route.abort();
  });
}
