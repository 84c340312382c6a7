import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { order } from "../../app/renderer/core/records/samples/order";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { signIn as signInToService } from "../../tools/service/testClient";
import { openCloudShop, synchronise } from "../support/cloudShop";
import { openLedger, openMenu, signIn } from "../support/localLedger";

const PICTURE = {
  name: "logo.png",
  mimeType: "image/png",
  buffer: Buffer.from(
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==",
    "base64",
  ),
};

const chooseLogo = (page: Page, picture = PICTURE) => page.locator("input[type=file]").first().setInputFiles(picture);
const shownLogo = (page: Page) => page.locator(".brand img");
const titles = (page: Page) => page.locator(".card-head h2").allInnerTexts();

test("the warning about the first password leads to where it is changed, and goes with it", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await page.getByRole("button", { name: "去修改" }).click();
  await expect
    .poll(() => page.getByLabel("新密码", { exact: true }).evaluate((box) => box.matches(":focus")))
    .toBe(true);
  await page.keyboard.type("a new one");
  await page.keyboard.press("Enter");
  await page.getByText("两次输入的密码不一致").waitFor();
  await page.getByLabel("确认新密码").fill("a new one");
  await page.keyboard.press("Enter");
  await page.getByText("登录密码已修改").waitFor();
  expect(await page.getByText("当前还在使用默认密码").count()).toBe(0);

  await page.getByRole("button", { name: "退出登录" }).click();
  await signIn(page, { ...owner, password: "a new one" });

  // From now on it guards other codes, and only whoever knows it may change it.
  await openMenu(page, "系统设置");
  await page.getByLabel("新密码", { exact: true }).fill("a second one");
  await page.getByLabel("确认新密码").fill("a second one");
  await page.getByRole("button", { name: "修改我的登录密码" }).click();
  const question = page.getByRole("dialog");
  await question.getByLabel("登录密码").fill("a guess");
  await page.keyboard.press("Enter");
  await question.getByText("账号或密码不正确").waitFor();
  await question.getByLabel("登录密码").fill("a new one");
  await page.keyboard.press("Enter");
  await question.waitFor({ state: "detached" });
  await page.getByText("登录密码已修改").last().waitFor();
});

test("the shop's texts outlast other settings until they are saved, and then stand everywhere", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openMenu(page, "系统设置");
  await page.getByLabel("店铺名称").fill(" 晨光图文 ");
  await page.getByLabel("单号前缀", { exact: true }).fill("cg-12");
  await page.getByText("深色主题").click();
  await expect.poll(() => page.locator("html.theme-dark").count()).toBe(1);
  await page.getByLabel("显示倍率").selectOption("150%");
  expect(await page.getByLabel("店铺名称").inputValue()).toBe(" 晨光图文 ");

  await openMenu(page, "账目单据");
  await page.getByRole("dialog", { name: "修改还没有保存" }).getByRole("button", { name: "继续填写" }).click();
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = () => {
      IDBObjectStore.prototype.put = put;
      throw new DOMException("full", "QuotaExceededError");
    };
  });
  await page.getByRole("button", { name: "保存店铺信息" }).click();
  await page.getByText(/^设置保存失败/).waitFor();
  expect(await page.getByLabel("店铺名称").inputValue()).toBe(" 晨光图文 ");
  await page.getByRole("button", { name: "保存店铺信息" }).click();
  await page.getByText("店铺信息已保存").waitFor();
  await page.getByRole("button", { name: "店铺：晨光图文" }).waitFor();
  await openMenu(page, "记账开单");
  await page.getByText(/^CG\d{10}$/).waitFor();
});

test("a backup that could not be written is no backup", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openMenu(page, "系统设置");
  await page.evaluate(() => {
    const { createObjectURL } = URL;
    URL.createObjectURL = () => {
      URL.createObjectURL = createObjectURL;
      throw new Error("磁盘已满");
    };
  });
  const backUp = page.getByRole("button", { name: "导出完整备份（JSON）" });
  await backUp.click();
  await page.getByText("备份导出失败：磁盘已满").waitFor();
  await page.getByText("尚未备份").waitFor();
  await Promise.all([page.waitForEvent("download"), backUp.click()]);
  await page.getByText("尚未备份").waitFor({ state: "detached" });

  // A slip in a password that nobody sees would make the file useless.
  await page.getByLabel("备份密码").fill("dianpu-2027");
  await page.getByLabel("再输入一次密码").fill("dianpu-2072");
  await backUp.click();
  await page.getByText("两次输入的密码不一致").waitFor();
  await page.getByLabel("再输入一次密码").fill("dianpu-2027");
  const [sealed] = await Promise.all([page.waitForEvent("download"), backUp.click()]);
  expect(sealed.suggestedFilename()).toMatch(/\.json\.enc$/);
});

test("a logo whose end is missing is not taken", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openMenu(page, "系统设置");
  await chooseLogo(page, { ...PICTURE, buffer: Buffer.from((await page.screenshot()).subarray(0, 9000)) });
  await page.getByText("LOGO 读取失败：图片不完整").waitFor();
});

test("a logo that the shop refuses changes nothing, here or at the service", async () => {
  const { service, page, changeElsewhere } = await openCloudShop();
  await openMenu(page, "系统设置");
  await chooseLogo(page);
  await page.getByText("LOGO 已更新").waitFor();
  const logo = await shownLogo(page).getAttribute("src");

  service.answerNext({ path: "/shop", method: "PATCH", status: 422, body: { error: "invalid", message: "稍后再试" } });
  await chooseLogo(page);
  await page.getByText("店铺信息保存失败：稍后再试").waitFor();
  await expect.poll(() => page.getByRole("button", { name: "更换 LOGO" }).isEnabled()).toBe(true);
  expect(await shownLogo(page).getAttribute("src")).toBe(logo);
  const removals = () => service.requests().filter(({ method }) => method === "DELETE");
  expect(removals()).toEqual([]);

  // A colleague's record brings the shop along, and leaves alone what is typed.
  await page.getByLabel("门店地址").fill("大学路 22 号");
  changeElsewhere({ orders: [order()] });
  await synchronise(page);
  await page.getByText("1 张", { exact: true }).waitFor();
  expect(await page.getByLabel("门店地址").inputValue()).toBe("大学路 22 号");
  // So does a change of another text; only one of the same text takes its place, and says so.
  const colleague = await signInToService(service, DEMO_ACCOUNTS.neighbour);
  await colleague("PATCH /shop", { phone: "029-1" });
  await synchronise(page);
  await expect.poll(() => page.getByLabel("联系电话").inputValue()).toBe("029-1");
  expect(await page.getByLabel("门店地址").inputValue()).toBe("大学路 22 号");
  await colleague("PATCH /shop", { address: "大学路 24 号" });
  await synchronise(page);
  await page.getByText("这里没保存的修改已换成最新内容").waitFor();
  expect(await page.getByLabel("门店地址").inputValue()).toBe("大学路 24 号");

  await page.getByRole("button", { name: "删除 LOGO" }).click();
  await page.getByRole("dialog", { name: "删除 LOGO" }).getByRole("button", { name: "删除" }).click();
  await page.getByText("LOGO 已删除").waitFor();
  await expect.poll(() => removals().length).toBe(1);
});

test("staff change their own password and this computer, and nothing of the shop", async () => {
  const { page } = await openCloudShop({}, DEMO_ACCOUNTS.clerk);
  await openMenu(page, "系统设置");
  await page.getByText("只有店主可以申请云端恢复").waitFor();
  expect(await titles(page)).toEqual([
    "显示",
    "账号安全",
    "云端备份与恢复",
    "断网继续使用",
    "软件更新",
    "登录设备",
    "遇到问题？反馈",
  ]);
  expect(await page.getByText("当前账目合计金额参考").count()).toBe(0);
  await page.getByLabel("新密码", { exact: true }).fill("a new one");
  await page.getByLabel("确认新密码").fill("a new one");
  await page.getByRole("button", { name: "修改我的登录密码" }).click();
  await page.getByRole("dialog").getByLabel("登录密码").fill(DEMO_ACCOUNTS.clerk.password);
  await page.keyboard.press("Enter");
  await page.getByText("登录密码已修改").waitFor();
});

test("whoever is no owner any more has no dialog left for the shop's data", async () => {
  const { service, page, shopId } = await openCloudShop();
  await page.clock.install();
  await page.reload();
  await openMenu(page, "系统设置");
  await page.getByRole("button", { name: "从备份合并导入" }).click();
  const dialog = page.getByRole("dialog");
  await dialog.waitFor();
  const identity = { userId: "u", displayName: "周老板", role: "staff", caps: [], shopId };
  service.answerNext({ path: "/auth/me", status: 200, body: { identity } });
  await page.clock.runFor("01:05");
  await dialog.waitFor({ state: "detached" });
});
