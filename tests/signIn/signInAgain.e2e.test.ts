import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { API_BASE } from "../../app/renderer/core/edition";
import { order } from "../../app/renderer/core/records/samples/order";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { serviceForTest } from "../../tools/service/testClient";
import { openBuilt } from "../support/builtPage";
import { openCloudShop, synchronise } from "../support/cloudShop";
import { openMenu } from "../support/localLedger";
import { holdRequest, reachService } from "../support/reachService";

const { account, password } = DEMO_ACCOUNTS.neighbour;
const badge = (page: Page) => page.locator(".top-bar [role=status]").innerText();

test("a sign-in that has ended hides the ledger until somebody signs in again, and what is typed stays", async () => {
  const { service, page } = await openCloudShop();
  await openMenu(page, "记账开单");
  await page.getByText(/^GD\d{10}$/).waitFor();
  await page.getByLabel("经营项目").focus();
  service.revokeSessions();
  // It comes in the middle of a word, whose rest is no password.
  const text = "roll-up stands, 80 by 200";
  await Promise.all([page.keyboard.type(text, { delay: 80 }), synchronise(page)]);
  const question = page.getByRole("dialog", { name: "登录已失效" });
  await question.waitFor();
  await question.locator("[type=password]:focus").waitFor();
  expect(await badge(page)).toBe("登录已失效");
  await page.keyboard.press("Escape");
  expect(await page.evaluate(() => document.elementFromPoint(300, 700)?.className)).toBe("modal-mask covers");

  await page.keyboard.type("wrong");
  await page.keyboard.press("Enter");
  await page.getByText("账号或密码不正确").waitFor();
  await page.getByLabel("登录密码").fill(password);
  await page.keyboard.press("Enter");
  await question.waitFor({ state: "detached" });
  expect(await page.getByLabel("经营项目").inputValue()).toBe(text);
  await page.getByLabel("实价").fill("100");
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByText("开单成功").waitFor();
});

test("whoever signs out of a sign-in that has ended is asked first about a quote that is not saved", async () => {
  const { service, page } = await openCloudShop();
  await openMenu(page, "客户报价");
  await page.getByRole("button", { name: "新建报价单" }).click();
  await page.getByLabel("报价标题").fill("校庆展板");
  service.revokeSessions();
  await synchronise(page);
  const question = page.getByRole("dialog", { name: "登录已失效" });
  await question.getByRole("button", { name: "退出登录" }).click();
  await page.getByRole("button", { name: "继续填写" }).click();
  await question.getByLabel("登录密码").fill(password);
  await page.keyboard.press("Enter");
  await question.waitFor({ state: "detached" });
  expect(await page.getByLabel("报价标题").inputValue()).toBe("校庆展板");
});

test("the question for the password also lies over an open dialog, whose text stays", async () => {
  const { service, page } = await openCloudShop();
  await page.getByRole("button", { name: /打开店铺菜单/ }).click();
  await page.getByRole("menuitem", { name: "新开店铺" }).click();
  const shop = page.getByRole("dialog", { name: "再开一家店" });
  await shop.getByLabel("店铺名称").fill("隔壁二店");
  await shop.getByLabel("省份").selectOption("北京市");
  await shop.getByLabel("区县").selectOption("朝阳区");
  await shop.getByRole("textbox", { name: "详细地址" }).fill("建国路 88 号");
  service.revokeSessions();
  await synchronise(page);
  const question = page.getByRole("dialog", { name: "登录已失效" });
  await question.locator("[type=password]:focus").waitFor();
  await page.keyboard.type(password);
  await page.keyboard.press("Enter");
  await question.waitFor({ state: "detached" });
  await shop.getByRole("button", { name: "开通并进入" }).click();
  await page.getByText("周老板 · 隔壁二店").waitFor();
});

test("a new computer says that the ledger is on its way, and shows no sums before", async () => {
  const { service, page } = await openCloudShop();
  await page.getByRole("button", { name: "退出登录" }).click();
  await page.evaluate(() => indexedDB.deleteDatabase("velmora-ledger"));
  await page.reload();
  service.answerNext({ path: "/sync/pull", status: 503, body: { error: "busy", message: "稍后再试" } });
  const letGo = await holdRequest(page, "**/sync/pull?*");
  await page.getByLabel("手机号或邮箱").fill(account);
  await page.getByLabel("登录密码").fill(password);
  await page.keyboard.press("Enter");
  await page.getByText("正在取回账本…").waitFor();
  expect(await page.getByText("0.00").count()).toBe(0);
  // Nor after the fetching has failed.
  letGo();
  await page.getByText("加载云端数据失败：稍后再试").waitFor();
  expect(await page.getByText("0.00").count()).toBe(0);
  await page.getByRole("button", { name: "重试连接" }).click();
  await page.getByText("0.00").first().waitFor();
  expect(await page.getByText("正在取回账本…").count()).toBe(0);
});

test("a new computer counts the unpaid orders in its menu only once it has them all", async () => {
  const service = await serviceForTest();
  const [shop] = service.shopsOf(DEMO_ACCOUNTS.neighbour);
  for (let place = 0; place < 1200; place++) {
    const data = order({ id: `ord_${place}`, code: `GD-${place}`, totalAmount: 10, unpaidAmount: 10 });
    service.changeRecord({ shopId: shop?.shopId ?? "", entity: "orders", id: data.id, data: { ...data } });
  }
  const page = await openBuilt("cloud");
  await reachService(page, service);
  const counts = page.evaluate(
    () =>
      new Promise<string[]>((resolve) => {
        const seen = new Set<string>();
        new MutationObserver(() => {
          const count = document.querySelector("nav b")?.textContent;
          if (count) seen.add(count);
          if (document.querySelector(".top-bar [role=status]")?.textContent === "已同步") resolve([...seen]);
        }).observe(document.body, { subtree: true, childList: true, characterData: true });
      }),
  );
  await page.getByLabel("手机号或邮箱").fill(account);
  await page.getByLabel("登录密码").fill(password);
  await page.keyboard.press("Enter");
  expect(await counts).toEqual(["1200"]);
});

test("back from the offline ledger, what waits is counted and uploaded after a sign-in", async () => {
  const { service, page, shopId } = await openCloudShop();
  await page.getByRole("button", { name: "现在设置" }).click();
  await page.getByLabel("离线解锁码", { exact: true }).fill("135790");
  await page.getByLabel("再次输入离线解锁码").fill("135790");
  await page.getByLabel("登录密码").fill(password);
  await page.keyboard.press("Enter");
  await page.getByText("离线解锁码已保存").waitFor();
  await page.getByRole("button", { name: "退出登录" }).click();

  await page.unroute(`${API_BASE}/**`);
  await page.route(`${API_BASE}/**`, (route) => route.abort());
  await page.reload();
  await page.getByRole("button", { name: "离线打开本机账本" }).click();
  await page.getByLabel("离线解锁码").fill("135790");
  await page.keyboard.press("Enter");
  await openMenu(page, "记账开单");
  expect(await page.getByText(/^网络已恢复/).count()).toBe(0);
  await page.getByLabel("经营项目").fill("展架");
  await page.getByLabel("实价").fill("100");
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByText("开单成功").waitFor();
  await expect.poll(() => badge(page)).toMatch(/^离线模式 · 待传 \d$/);

  await page.getByRole("button", { name: "退出登录" }).click();
  await page.getByRole("dialog", { name: "退出登录" }).getByText("条改动没有上传").waitFor();
  await page.keyboard.press("Escape");

  await reachService(page, service, { reload: false });
  await page.getByRole("button", { name: "重新同步云端账本" }).click();
  await page.getByText(/^网络已恢复，还有 \d 条没有上传$/).waitFor();
  expect(service.records({ shopId, entity: "orders" })).toEqual([]);
  await page.getByRole("alert").getByRole("button", { name: "登录" }).click();
  expect(await page.getByLabel("手机号或邮箱").inputValue()).toBe(account);
  const signInNow = async () => {
    await page.getByLabel("手机号或邮箱").fill(account.replace(/(...)(....)/, "$1 $2 "));
    await page.getByLabel("登录密码").fill(password);
    await page.keyboard.press("Enter");
  };
  // Whoever was dismissed meanwhile learns that somebody else has to upload it.
  const dismissed = { error: "account_disabled", message: "该账号已停用，请联系店长" };
  service.answerNext({ path: "/auth/login", status: 403, body: dismissed });
  await signInNow();
  await page.getByText(/^这台电脑上还有 \d 条离线改动没有上传$/).waitFor();
  await signInNow();
  await expect.poll(() => service.records({ shopId, entity: "orders" }).length).toBe(1);
  await expect.poll(() => badge(page)).toBe("已同步");
});
