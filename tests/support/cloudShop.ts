import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { serviceForTest } from "../../tools/service/testClient";
import { openBuilt } from "./builtPage";
import { reachService } from "./reachService";

/** The cloud edition beside a service of its own, with the owner of one shop signed in. */
export async function openCloudShop() {
  const service = await serviceForTest();
  const page = await openBuilt("cloud");
  await reachService(page, service);
  await page.getByLabel("手机号或邮箱").fill(DEMO_ACCOUNTS.neighbour.account);
  await page.getByLabel("登录密码").fill(DEMO_ACCOUNTS.neighbour.password);
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { name: "营业概览" }).waitFor();
  const [shop] = service.shopsOf(DEMO_ACCOUNTS.neighbour);
  return { service, page, shopId: shop?.shopId ?? "" };
}
