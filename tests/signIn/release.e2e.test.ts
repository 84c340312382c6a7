import { expect, test } from "vitest";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { serviceForTest } from "../../tools/service/testClient";
import { start } from "../support/program";
import { reachService } from "../support/reachService";

const INSTALLER = "https://example.com/corvane-99.exe";
const RELEASE = {
  latest: { version: "99.0.0", notes: ["报价单可以直接转成工作单。"] },
  policy: { force: false, minVersion: "" },
  banner: { enabled: true, id: "news", level: "info", text: "新版本已经可以安装" },
  downloads: { windows: { installer: INSTALLER } },
};

test("a version that may no longer be used is stopped until the service lets it go on", async () => {
  const service = await serviceForTest();
  const body = { ...RELEASE, policy: { force: true, minVersion: "99.0.0" } };
  // On a busy computer the page asks once before it is loaded anew, and once after.
  service.answerNext({ path: "/release/latest", status: 200, body, times: 9 });
  const program = await start("cloud");
  const page = await program.page();
  await reachService(page, service);

  const gate = page.getByRole("alertdialog");
  await gate.getByText("已停止使用").waitFor();
  await page.keyboard.press("Escape");
  await page.keyboard.press("Enter"); // the download has the focus
  await expect.poll(() => program.links).toEqual([INSTALLER]);
  await gate.getByRole("button", { name: "退出软件" }).click();
  (await program.question()).answer("取消");

  service.answerNormally();
  await gate.getByRole("button", { name: "重新检查" }).click();
  await gate.waitFor({ state: "detached" });
  await page.getByRole("heading", { name: "账号登录" }).waitFor();
});

test("a newer version is offered after signing in, and its notice stays closed", async () => {
  const service = await serviceForTest();
  service.answerNext({ path: "/release/latest", status: 200, body: RELEASE, times: 9 });
  const program = await start("cloud");
  const page = await program.page();
  await reachService(page, service);
  const notice = page.getByText("新版本已经可以安装");
  await notice.waitFor();
  await page.getByLabel("手机号或邮箱").fill(DEMO_ACCOUNTS.neighbour.account);
  await page.getByLabel("登录密码").fill(DEMO_ACCOUNTS.neighbour.password);
  await page.keyboard.press("Enter");

  const reminder = page.getByRole("dialog", { name: "软件有新版本 v99.0.0" });
  await reminder.getByText("报价单可以直接转成工作单。").waitFor();
  await reminder.getByRole("button", { name: "立即下载" }).click();
  await expect.poll(() => program.links).toEqual([INSTALLER]);

  await notice.waitFor();
  await page.getByRole("button", { name: "关闭公告" }).click();
  await page.getByRole("button", { name: "退出登录" }).click();
  await page.getByRole("heading", { name: "账号登录" }).waitFor();
  expect(await notice.count()).toBe(0);
});
