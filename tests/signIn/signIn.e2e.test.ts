import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { User } from "../../app/renderer/core/records/user";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import type { RunningService } from "../../tools/service/service";
import { serviceForTest, signIn as signInToService } from "../../tools/service/testClient";
import { readRecords, writeRecords } from "../support/localLedger";
import { start } from "../support/program";
import { reachService } from "../support/reachService";

const dashboard = (page: Page) => page.getByRole("heading", { name: "营业概览" });

/** A window of the cloud edition whose service answers. */
async function openCloud(service: RunningService, home?: string) {
  const program = await start("cloud", { home });
  const page = await program.page();
  await reachService(page, service);
  return { program, page };
}

async function signIn(page: Page, account: string, password: string) {
  await page.getByLabel("手机号或邮箱").fill(account);
  await page.getByLabel("登录密码").fill(password);
  await page.keyboard.press("Enter");
}

test("the owner of an empty computer finds the first password on the sign-in page, for as long as it works", async () => {
  const program = await start("standalone");
  const page = await program.page();
  const tip = page.getByText("本地版首次使用请用");
  const [, username = "", password = ""] = (await tip.innerText()).match(/请用 (\S+) \/ (\S+) 登录/) ?? [];

  await page.getByLabel("用户名").fill(username);
  await page.keyboard.press("Enter");
  await page.getByText("请输入账号和密码").waitFor();
  await page.keyboard.type(`${password}x`);
  await page.keyboard.press("Enter");
  await page.getByText("账号或密码不正确").waitFor();
  await page.keyboard.type(password); // the wrong one is selected
  await page.keyboard.press("Enter");
  await dashboard(page).waitFor();
  await page.getByText("当前还在使用默认密码").waitFor();
  expect(await page.getByText(password).count()).toBe(0);

  const users = await readRecords<User>(page, "users");
  await writeRecords(
    page,
    "users",
    users.map((user) => ({ ...user, passwordHash: "another" })),
  );
  await page.getByRole("button", { name: "退出登录" }).click();
  await page.getByText("请使用店内分配的账号登录").waitFor();
  expect(await page.getByLabel("用户名").inputValue()).toBe(username);
  expect(await page.getByText(password).count()).toBe(0);
});

test("a new owner registers a shop, and gets back in with a new password after forgetting the first", async () => {
  const service = await serviceForTest({ seed: "empty" });
  const { page } = await openCloud(service);
  await page.getByRole("button", { name: "注册店铺" }).click();
  await page.keyboard.type("晨光图文");
  await page.getByLabel("省份").getByRole("option", { name: "江苏省" }).waitFor({ state: "attached" });
  await page.keyboard.press("Enter");
  await page.getByRole("alert").getByText("请选择省份").waitFor();
  await page.getByLabel("省份").selectOption({ label: "江苏省" });
  await page.getByLabel("城市").selectOption({ label: "苏州市" });
  await page.getByLabel("区县").selectOption({ label: "姑苏区" });
  await page.getByLabel("详细地址").fill("人民路 88 号");
  await page.getByLabel("手机号").fill("139-0000-0001 转 2");
  await page.getByRole("button", { name: "获取验证码" }).click();
  await page.getByText("验证码已自动填入").waitFor();
  expect(await page.getByLabel("手机号").inputValue()).toBe("13900000001");
  expect(await page.evaluate(() => document.activeElement?.getAttribute("name"))).toBe("code");
  await page.getByRole("button", { name: /^重新获取 \(\d\ds\)$/ }).waitFor();
  expect(await page.getByLabel("手机号").isDisabled()).toBe(true);
  await page.getByLabel("登录密码").fill("first-password");
  await page.getByLabel("确认密码").fill("first-password");
  // The account is made, but its shop cannot be loaded: the code is spent, so nobody may be sent back to the form.
  service.answerNext({ path: "/auth/me", status: 503, body: { error: "busy", message: "服务忙" } });
  await page.keyboard.press("Enter");
  await page.getByText("注册成功，但加载店铺数据失败").waitFor();
  expect(await page.getByLabel("手机号或邮箱").inputValue()).toBe("13900000001");

  await page.getByRole("button", { name: "忘记密码" }).click();
  await page.keyboard.press("Enter");
  await page.getByText("验证码已自动填入").waitFor();
  await page.getByLabel("新密码（至少 8 位）").fill("second-password");
  await page.getByLabel("再输一次新密码").fill("second-password");
  await page.keyboard.press("Enter");
  await page.getByText("密码已重置，请用新密码登录").waitFor();
  await page.keyboard.type("second-password");
  await page.keyboard.press("Enter");
  await dashboard(page).waitFor();
  await page.getByText("晨光图文").first().waitFor();
});

test("the owner of two shops chooses one; a clerk's new device waits for the owner", async () => {
  const service = await serviceForTest();
  const { page } = await openCloud(service);
  await signIn(page, DEMO_ACCOUNTS.clerk.account, DEMO_ACCOUNTS.clerk.password);
  const notice = page.getByText("这台设备正在等待店长授权");
  await notice.waitFor();
  await page.getByLabel("登录密码").press("End");
  await page.keyboard.type("x");
  await notice.waitFor({ state: "detached" });
  await page.getByRole("alert").getByText("请等店长").waitFor(); // the same message, now as an ordinary one
  await page.keyboard.press("Backspace");

  const [shop] = service.shopsOf(DEMO_ACCOUNTS.clerk);
  const owner = await signInToService(service, { ...DEMO_ACCOUNTS.owner, shopId: shop?.shopId });
  const { devices } = (await owner("GET /staff/devices")).body;
  for (const { id } of devices) await owner(`POST /staff/devices/${id}/approve`);
  await page.getByRole("button", { name: "登 录" }).click();
  await dashboard(page).waitFor();
  await page.getByRole("button", { name: "退出登录" }).click();

  await signIn(page, DEMO_ACCOUNTS.owner.account, DEMO_ACCOUNTS.owner.password);
  const choice = page.getByText("请选择要进入的店铺");
  await choice.waitFor();
  service.answerNext({ path: "/auth/login", status: 403, body: { error: "closed", message: "这家店铺已停用" } });
  await page.keyboard.press("Enter"); // the first shop has the focus
  await page.getByText("这家店铺已停用").waitFor();
  await page.keyboard.press("Enter");
  await choice.waitFor();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await page.getByText("晨光图文（高新店）").first().waitFor();
});

test("without a network the unlock code opens the ledger, and five wrong ones lock it", async () => {
  const service = await serviceForTest();
  const online = await openCloud(service);
  await signIn(online.page, DEMO_ACCOUNTS.neighbour.account, DEMO_ACCOUNTS.neighbour.password);
  await online.page.getByRole("button", { name: "现在设置" }).click();
  await online.page.getByLabel("离线解锁码", { exact: true }).fill("13x5790");
  await online.page.getByLabel("再次输入离线解锁码").fill("135790");
  await online.page.getByLabel("登录密码").fill("wrong");
  await online.page.keyboard.press("Enter");
  await online.page.getByText("账号或密码不正确").waitFor();
  await online.page.getByLabel("登录密码").fill(DEMO_ACCOUNTS.neighbour.password);
  await online.page.keyboard.press("Enter");
  await online.page.getByText("离线解锁码已保存").waitFor();
  await online.program.stop();

  const offline = await start("cloud", { home: online.program.home });
  const page = await offline.page();
  const code = page.getByLabel("离线解锁码");
  const open = () => page.getByRole("button", { name: "离线打开" }).click();
  await open();
  await code.fill("13579");
  await page.keyboard.press("Enter");
  expect(await page.getByRole("button", { name: "离线打开" }).isDisabled()).toBe(true);
  await code.fill("135790");
  await page.keyboard.press("Enter");
  await dashboard(page).waitFor();
  await page.getByRole("button", { name: "退出登录" }).click();

  await open();
  for (let tries = 0; tries < 5; tries++) {
    await code.fill("000000");
    await page.keyboard.press("Enter");
    await page.getByText("离线解锁码不正确").waitFor();
  }
  await code.fill("135790");
  await page.keyboard.press("Enter");
  await page.getByText("请 15 分钟后再试").waitFor();
});
