import { setTimeout as pause } from "node:timers/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { send, serviceForTest } from "../../tools/service/testClient";
import { openMenu } from "../support/localLedger";
import { start } from "../support/program";
import { reachService } from "../support/reachService";

const REFRESH_TOKEN = "velmora.cloud.refresh";

test("closing the window asks first, and staying is the default", async () => {
  const program = await start("cloud");
  const page = await program.page();

  void program.pressCloseButton();
  const exit = await program.question();
  expect(exit).toMatchObject({
    title: "Corvane联网版",
    message: "确定要退出吗？",
    detail: "退出后需要重新输入账号密码登录（登录需要联网）。",
    buttons: ["退出", "取消"],
    defaultId: 1,
    cancelId: 1,
  });
  exit.answer("取消");
  await page.getByRole("heading").first().waitFor();

  void program.pressCloseButton();
  (await program.question()).answer("退出");
  expect(await program.exited).toEqual({ code: 0, relaunch: false });
});

test("an unsaved order is lost only when the user says so, and the sign-in is forgotten only on leaving", async () => {
  const program = await start("cloud");
  const page = await program.page();
  await page.evaluate((key) => {
    localStorage.setItem(key, "token");
    window.addEventListener("beforeunload", (event) => {
      event.preventDefault();
      event.returnValue = "";
    });
    window.addEventListener("pagehide", () => localStorage.setItem("left with", String(localStorage.getItem(key))));
  }, REFRESH_TOKEN);

  void program.pressCloseButton();
  (await program.question()).answer("退出");
  const unsaved = await program.question();
  expect(unsaved).toMatchObject({ message: "这张单据还没保存", buttons: ["放弃并离开", "继续填写"], defaultId: 1 });
  unsaved.answer("继续填写");
  expect(await page.evaluate((key) => localStorage.getItem(key), REFRESH_TOKEN)).toBe("token");

  void program.pressCloseButton();
  (await program.question()).answer("退出");
  const again = await program.question();
  await pause(5500); // longer than the runtime waits for a page that hangs
  again.answer("放弃并离开");
  expect(await program.exited).toEqual({ code: 0, relaunch: false });

  const next = await start("cloud", { home: program.home });
  expect(await (await next.page()).evaluate(() => localStorage.getItem("left with"))).toBe("null");
});

test("ending the program ends its session with the service, also over an unsaved order, which stays as the ledger does", async () => {
  const service = await serviceForTest();
  const program = await start("cloud");
  const page = await program.page();
  const enterShop = async (window: Page) => {
    await reachService(window, service);
    await window.getByLabel("手机号或邮箱").fill(DEMO_ACCOUNTS.neighbour.account);
    await window.getByLabel("登录密码").fill(DEMO_ACCOUNTS.neighbour.password);
    await window.keyboard.press("Enter");
    await window.getByRole("heading", { name: "营业概览" }).waitFor();
  };
  await enterShop(page);
  await page.evaluate(() => window.velmoraDesktop?.writeVault("店铺密钥"));
  const refreshToken = await page.evaluate((key) => sessionStorage.getItem(key), REFRESH_TOKEN);
  await openMenu(page, "记账开单");
  await page.getByLabel("经营项目").fill("展架");
  service.expireTokens(); // as after a quiet hour

  void program.pressCloseButton();
  (await program.question()).answer("退出");
  (await program.question()).answer("放弃并离开");
  expect(await program.exited).toEqual({ code: 0, relaunch: false });
  expect(await send(service, "POST /auth/refresh", { refreshToken })).toMatchObject({ status: 401 });
  const next = await (await start("cloud", { home: program.home })).page();
  expect(await next.evaluate(() => window.velmoraDesktop?.readVault())).toBe("店铺密钥");
  await enterShop(next);
  await openMenu(next, "记账开单");
  await next.getByRole("dialog", { name: "恢复草稿" }).getByText("展架").waitFor();
});

test("a page that hangs cannot keep the program open", async () => {
  const program = await start("standalone");
  const page = await program.page();
  await page.evaluate(() => {
    setTimeout(() => {
      for (;;);
    });
  });

  void program.pressCloseButton();
  (await program.question()).answer("退出");
  expect(await program.exited).toEqual({ code: 0, relaunch: false });
});
