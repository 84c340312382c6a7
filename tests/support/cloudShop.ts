import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import type { RunningService } from "../../tools/service/service";
import { serviceForTest, signIn } from "../../tools/service/testClient";
import { openBuilt } from "./builtPage";
import { reachService } from "./reachService";

/** The cloud edition beside a service of its own, with the owner of one shop signed in. */
export const openCloudShop = async () => openAs(await serviceForTest(), DEMO_ACCOUNTS.neighbour);

/** The same with somebody who may do little there, on a computer that the shop's owner has approved. */
export async function openCloudShopAsClerk() {
  const service = await serviceForTest();
  const [shop] = service.shopsOf(DEMO_ACCOUNTS.clerk);
  const owner = await signIn(service, { ...DEMO_ACCOUNTS.owner, shopId: shop?.shopId, deviceLabel: "店长的电脑" });
  const { devices } = (await owner("GET /staff/devices")).body;
  await owner(`POST /staff/devices/${devices[0].id}/approve`);
  return openAs(service, DEMO_ACCOUNTS.clerk, "front-desk");
}

async function openAs(service: RunningService, login: { account: string; password: string }, deviceId?: string) {
  const page = await openBuilt("cloud");
  if (deviceId) await page.evaluate((id) => localStorage.setItem("velmora.device.id", id), deviceId);
  await reachService(page, service);
  await page.getByLabel("手机号或邮箱").fill(login.account);
  await page.getByLabel("登录密码").fill(login.password);
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { name: "营业概览" }).waitFor();
  const [shop] = service.shopsOf(login);
  return { service, page, shopId: shop?.shopId ?? "" };
}
