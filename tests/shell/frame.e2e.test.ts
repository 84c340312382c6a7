import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { order } from "../../app/renderer/core/records/samples/order";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { type RunningService, startService } from "../../tools/service/service";
import { signIn as signInToService } from "../../tools/service/testClient";
import { launchChromium } from "../support/chromium";
import { enterShop } from "../support/cloudShop";
import { buildWindowScript, openWindowScript, type WindowScript } from "../support/windowScript";

let service: RunningService;
let browser: Browser;
let script: WindowScript;

beforeAll(async () => {
  [service, browser] = await Promise.all([startService(), launchChromium()]);
  script = await buildWindowScript(new URL("frameInWindow.tsx", import.meta.url), "frame", {
    __EDITION__: '"cloud"',
    "import.meta.env.VITE_API_BASE": JSON.stringify(service.url),
  });
});
afterAll(async () => {
  await browser?.close();
  await service?.close();
});

interface Place {
  /** For those who have several shops. */
  shop?: string;
  deviceId?: string;
}

/** Signs somebody in on a computer of their own. */
async function signIn(login: { account: string; password: string }, { shop, deviceId }: Place = {}): Promise<Page> {
  const page = await openWindowScript(browser, script);
  onTestFinished(() => page.close());
  if (deviceId) await page.evaluate((id) => localStorage.setItem("velmora.device.id", id), deviceId);
  await enterShop(page, login, shop);
  return page;
}

const menu = (page: Page, name: string) => page.getByRole("navigation").getByRole("button", { name });

async function chooseShop(page: Page, name: string) {
  await page.getByRole("button", { name: /打开店铺菜单/ }).click();
  await page.getByRole("menuitem", { name }).click();
}

test("every way out of an unsaved order asks first, and staying keeps what was typed", async () => {
  const page = await signIn(DEMO_ACCOUNTS.owner, { shop: "大学路店" });
  await menu(page, "账目单据").click();
  await page.getByRole("button", { name: "修改旧单" }).click();
  await page.getByLabel("任务名称").fill("画册");

  const waysOut: Record<string, () => Promise<void>> = {
    "another page": () => menu(page, "营业概览").click(),
    "a new order": () => page.getByRole("button", { name: "记一笔" }).click(),
    "signing out": () => page.getByRole("button", { name: "退出登录" }).click(),
    "another shop": () => chooseShop(page, "高新店"),
  };
  const question = page.getByRole("dialog", { name: "这张单据还没保存" });
  for (const [way, leave] of Object.entries(waysOut)) {
    await leave();
    await question.getByText("现在离开会丢失").waitFor();
    await page.keyboard.press("Enter"); // "继续填写" has the focus
    await question.waitFor({ state: "detached" });
    expect(await page.getByLabel("任务名称").inputValue(), way).toBe("画册");
  }

  // What closing the window asks as well.
  const refusal = page.waitForEvent("dialog");
  void page.evaluate(() => location.reload());
  expect((await refusal).type()).toBe("beforeunload");
  await (await refusal).dismiss();

  await waysOut["a new order"]?.();
  await question.getByRole("button", { name: "放弃并离开" }).click();
  await page.getByText("正在编辑 新单").waitFor();
  expect(await page.getByLabel("任务名称").inputValue()).toBe("");

  await page.getByLabel("任务名称").fill("名片");
  await waysOut["signing out"]?.();
  await question.getByRole("button", { name: "放弃并离开" }).click();
  await page.getByRole("heading", { name: "账号登录" }).waitFor();
});

test("what is marked on one page does not mark all of the next", async () => {
  const page = await signIn(DEMO_ACCOUNTS.owner, { shop: "大学路店" });
  const marked = () => page.evaluate(() => String(getSelection()));
  await page.getByRole("main").evaluate((main) => getSelection()?.selectAllChildren(main));
  expect(await marked()).not.toBe("");
  await menu(page, "账目单据").click();
  await page.getByRole("button", { name: "修改旧单" }).waitFor();
  expect(await marked()).toBe("");
});

test("the shop menu is walked with the arrow keys and gives the focus back", async () => {
  const page = await signIn(DEMO_ACCOUNTS.owner, { shop: "大学路店" });
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  const button = page.getByRole("button", { name: /打开店铺菜单/ });
  await button.press("Enter");
  expect(await focused()).toContain("高新店"); // the shop that is open cannot be chosen
  await page.keyboard.press("ArrowUp");
  expect(await focused()).toBe("新开店铺");
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "再开一家店" }).waitFor();
  await page.keyboard.press("Escape");
  expect(await focused()).toBe(await button.textContent());
});

test("another shop starts afresh: nothing typed, no record of the shop before", async () => {
  const page = await signIn(DEMO_ACCOUNTS.owner, { shop: "大学路店" });
  await menu(page, "账目单据").click();
  await page.getByLabel("搜索单据").fill("蓝天");
  await chooseShop(page, "高新店");
  await page.getByText("陈店长 · 晨光图文（高新店）").waitFor();
  expect(await page.getByLabel("搜索单据").inputValue()).toBe("");

  await page.getByRole("button", { name: "修改旧单" }).click();
  await chooseShop(page, "大学路店");
  await page.getByText("陈店长 · 晨光图文（大学路店）").waitFor();
  await page.getByRole("heading", { name: "营业概览" }).waitFor();
});

test("a shop that could not be opened takes no orders until it is open", async () => {
  const page = await signIn(DEMO_ACCOUNTS.owner, { shop: "大学路店" });
  // Asked by the menu for the list of shops, then for the rights in the new one.
  for (const status of [500, 500]) service.answerNext({ path: "/auth/me", status });
  await chooseShop(page, "高新店");
  await page.getByText("已切换到该店铺，但数据加载失败").waitFor();
  const newOrder = page.getByRole("button", { name: "记一笔" });
  expect(await newOrder.isDisabled()).toBe(true);
  await page.getByRole("button", { name: "重试连接" }).click();
  await page.getByText("陈店长 · 晨光图文（高新店）").waitFor();
  await expect.poll(() => newOrder.isEnabled()).toBe(true);
});

test("a new shop that could not be entered stands in the menu and is not opened a second time", async () => {
  const page = await signIn(DEMO_ACCOUNTS.owner, { shop: "大学路店" });
  await page.getByRole("button", { name: /打开店铺菜单/ }).click();
  await page.getByRole("menuitem", { name: "新开店铺" }).click();
  const dialog = page.getByRole("dialog", { name: "再开一家店" });
  await dialog.getByLabel("店铺名称").fill("晨光三店");
  await dialog.getByLabel("省份").selectOption("北京市");
  await dialog.getByLabel("区县").selectOption("朝阳区");
  await dialog.getByRole("textbox", { name: "详细地址" }).fill("建国路 88 号");
  service.answerNext({ path: "/auth/switch-shop", status: 500 });
  await dialog.getByRole("button", { name: "开通并进入" }).click();
  await page.getByText("新店已开通，但暂时没能进入").waitFor();
  await dialog.waitFor({ state: "detached" });
  await chooseShop(page, "晨光三店");
  await page.getByText("陈店长 · 晨光三店").waitFor();
});

test("a page says so when the right to it was taken away", async () => {
  const [shop] = service.shopsOf(DEMO_ACCOUNTS.clerk);
  const owner = await signInToService(service, {
    ...DEMO_ACCOUNTS.owner,
    shopId: shop?.shopId,
    deviceLabel: "店长的电脑",
  });
  const { devices } = (await owner("GET /staff/devices")).body;
  await owner(`POST /staff/devices/${devices[0].id}/approve`);

  const page = await signIn(DEMO_ACCOUNTS.clerk, { deviceId: "front-desk" });
  await menu(page, "客户档案").click();
  await page.getByRole("heading", { name: "客户档案" }).waitFor();
  const { staff } = (await owner("GET /staff")).body;
  const { id } = staff.find(({ role }: { role: string }) => role === "staff");
  const rights = { name: "小林", role: "staff", caps: ["viewInvoices"], remark: "", active: true, hiredOn: "" };
  expect((await owner(`PATCH /staff/${id}`, rights)).status).toBeLessThan(300);
  // With the next change of the shop the window learns of it.
  service.changeRecord({ shopId: shop?.shopId, entity: "orders", id: "o", data: { ...order({ id: "o" }) } });
  await page.getByText("当前账号没有查看该页面的权限").waitFor();
});

test("a page that fails leaves the others and signing out in reach", async () => {
  const page = await signIn(DEMO_ACCOUNTS.neighbour);
  await menu(page, "客户档案").click();
  await page.getByRole("alert").getByText("客户没有名称").waitFor();
  await menu(page, "账目单据").click();
  await page.getByLabel("搜索单据").waitFor();
  await menu(page, "客户档案").click();
  await page.getByRole("button", { name: "退出登录" }).click();
  await page.getByRole("heading", { name: "账号登录" }).waitFor();
});

test("the whole menu is in sight on a small screen with the interface enlarged", async () => {
  const page = await signIn(DEMO_ACCOUNTS.owner, { shop: "大学路店" });
  await page.setViewportSize({ width: 1366, height: 768 });
  await page.evaluate(() => document.documentElement.style.setProperty("--ui-scale", "1.25"));
  const list = page.getByRole("navigation");
  expect(await list.evaluate((nav) => nav.scrollHeight - nav.clientHeight)).toBe(0);
});

test("in a narrow window the menu is a drawer that keeps the keys and gives the focus back", async () => {
  const page = await signIn(DEMO_ACCOUNTS.neighbour);
  await page.setViewportSize({ width: 820, height: 640 });
  const focused = () => page.evaluate(() => document.activeElement?.textContent || document.activeElement?.ariaLabel);
  const button = page.getByRole("button", { name: "打开菜单" });
  await menu(page, "账目单据").waitFor({ state: "hidden" });

  await button.click();
  expect(await focused()).toBe("营业概览");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Tab");
  expect(await focused()).toContain("隔壁快印");
  await page.keyboard.press("Escape");
  expect([await focused(), await button.getAttribute("aria-expanded")]).toEqual(["打开菜单", "false"]);

  await button.click();
  await menu(page, "账目单据").click();
  await page.getByLabel("搜索单据").click();
});

test("going back with Tab never leads under the top bar", async () => {
  const page = await signIn(DEMO_ACCOUNTS.neighbour);
  await page.setViewportSize({ width: 960, height: 400 });
  await page.getByRole("button", { name: "有问题，找Wrenna" }).focus();
  const hidden: string[] = [];
  for (let presses = 0; presses < 12; presses++) {
    await page.keyboard.press("Shift+Tab");
    const name = await page.evaluate(() => {
      const [bar, focused] = [document.querySelector(".top-bar"), document.activeElement];
      const isUnder = bar && focused && focused.getBoundingClientRect().top < bar.getBoundingClientRect().bottom;
      return isUnder ? focused.textContent : null;
    });
    if (name) hidden.push(name);
  }
  expect(hidden).toEqual([]);
});

test("a question to the assistant waits until its panel is there", async () => {
  const page = await signIn(DEMO_ACCOUNTS.neighbour);
  await menu(page, "统计报表").click();
  await page.getByRole("button", { name: "问助手" }).click();
  await page.getByText("有什么可以帮你？").waitFor();
});
