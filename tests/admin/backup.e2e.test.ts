import type { Browser, Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { DEFAULT_SETTINGS } from "../../app/renderer/core/defaultSettings";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { order } from "../../app/renderer/core/records/samples/order";
import type { User } from "../../app/renderer/core/records/user";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript, type WindowScript } from "../support/windowScript";

/** Exists inside the page only. */
declare const backup: typeof import("./backupInWindow");

let browser: Browser;
let script: WindowScript;
let page: Page;

const owner = { id: "usr_1", role: "owner", active: true, passwordHash: "x" } as User;

beforeAll(async () => {
  browser = await launchChromium();
  script = await buildWindowScript(new URL("backupInWindow.tsx", import.meta.url), "backup");
});
beforeEach(async () => {
  page = await openWindowScript(browser, script);
  await put("users", owner);
  await put("orders", order({ totalAmount: 80 }));
});
afterEach(() => page.close());
afterAll(() => browser?.close());

const put = (store: "users" | "orders" | "customers" | "settings", record: object) =>
  page.evaluate(([store, record]) => backup.putRecord(store, record as never), [store, record] as const);

const choose = (name: string, text: string) =>
  page.locator("input[type=file]").setInputFiles({ name, mimeType: "", buffer: Buffer.from(text) });

const orderIds = () => page.evaluate(async () => (await backup.getAllRecords("orders")).map(({ id }) => id));

test("an encrypted backup takes the ledger's place, which is saved before, and the window starts anew", async () => {
  await put("settings", DEFAULT_SETTINGS);
  const file = await page.evaluate(() => backup.backUp("密码"));
  await put("orders", order({ id: "ord_2" }));
  // As much as a small screen shows at 150 %.
  await page.setViewportSize({ width: 911, height: 512 });
  await page.evaluate(() => backup.show("restore"));
  await choose("账本.json.enc", file);
  await page.getByLabel("备份密码").fill("密碼");
  await page.keyboard.press("Enter");
  await page.getByRole("alert").getByText("密码不正确或备份文件已损坏").waitFor();
  await page.getByLabel("备份密码").fill("密码 ");
  await page.keyboard.press("Enter");

  const confirm = page.getByRole("button", { name: "覆盖本机账本并恢复" });
  await page.getByText("80.00 元").waitFor();
  const lost = page.getByText("本机有 1 张单据（合计 30.00 元）、1 笔支出（合计 9,000.00 元）不在这份备份里");
  await lost.waitFor();
  const top = async (part: Locator) => (await part.boundingBox())?.y;
  expect(await top(lost)).toBeGreaterThanOrEqual((await top(page.locator(".modal-body"))) ?? Number.NaN);
  await page.getByText("1 张单据后来又收了 20.00 元").waitFor();
  await page.getByLabel("确认操作").fill("恢 复");
  expect(await confirm.isDisabled()).toBe(true);
  await page.getByLabel("确认操作").fill(" 恢复 ");
  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(60_000);
  const [saved] = await Promise.all([page.waitForEvent("download"), confirm.click()]);
  expect(saved.suggestedFilename()).toMatch(/^Corvane-恢复前自动备份-\d{8}-\d{4}\.json$/);
  await page.getByText("恢复完成：条数与金额已与备份预览逐项核对一致。").waitFor();
  await Promise.all([page.waitForEvent("load"), page.clock.runFor(2000)]);
  for (const file of script) if (file.type === "chunk") await page.addScriptTag({ content: file.code });
  expect(await orderIds()).toEqual(["ord_1"]);
  // What came after the backup is gone from the log as well, but not that.
  const log = await page.evaluate(() => backup.getAllRecords("auditLogs"));
  expect(log).toMatchObject([{ userName: "店长", summary: expect.stringContaining("整本账已换成") }]);
  // The ledger lies in that file: nobody is told that there is no backup.
  const [settings] = await page.evaluate(() => backup.getAllRecords("settings"));
  expect(settings).toMatchObject({ lastBackupAt: expect.stringMatching(/^\d{4}-/) });
});

test("a backup of another shop is warned of; one that cannot be stored changes nothing, and says so", async () => {
  await page.evaluate(() => backup.show("restore"));
  const settings = [
    { id: "app", storeName: "晨光图文" },
    { id: "shopScope", shopId: "shop_1" },
  ];
  const data = { users: [owner], orders: [{ code: "GD1" }], settings };
  await choose("旧账本.json", JSON.stringify({ app: "velmora-bookkeeping", version: 5, data }));
  await page.getByText("这是旧版（v5）备份").waitFor();
  await page.getByText("这是「晨光图文」的备份，现在打开的是「图文快印（旗舰店）」的账本").waitFor();
  await page.getByLabel("确认操作").fill("恢复");
  await page.keyboard.press("Tab");
  await page.getByRole("button", { name: "覆盖本机账本并恢复" }).click();
  await page.getByRole("alert").getByText("（原有数据未被修改）").waitFor();
  expect(await page.getByLabel("确认操作").inputValue()).toBe("恢复");
  expect(await orderIds()).toEqual(["ord_1"]);
});

test("without a copy of the ledger before it, nothing is restored", async () => {
  await page.evaluate(() => backup.show("restore"));
  const data = { users: [owner], orders: [order({ id: "old" })] };
  await choose("旧账本.json", JSON.stringify({ app: "velmora-bookkeeping", version: 5, data }));
  await page.getByLabel("确认操作").fill("恢复");
  await page.evaluate(() => {
    URL.createObjectURL = () => {
      throw new Error("磁盘已满");
    };
  });
  await page.getByRole("button", { name: "覆盖本机账本并恢复" }).click();
  await page.getByRole("alert").getByText("磁盘已满").waitFor();
  expect(await orderIds()).toEqual(["ord_1"]);
});

test("a ledger that did not come back as its preview said is no success: the window waits for the user", async () => {
  await page.evaluate(() => backup.show("restore"));
  const data = { users: [owner], orders: [order({ totalAmount: 10 }), order({ totalAmount: 20 })] };
  await choose("旧账本.json", JSON.stringify({ app: "velmora-bookkeeping", version: 5, data }));
  await page.getByLabel("确认操作").fill("恢复");
  await page.clock.install();
  await Promise.all([page.waitForEvent("download"), page.getByRole("button", { name: "覆盖本机账本并恢复" }).click()]);
  const warning = page.getByText("写入后的条数 / 金额与备份预览不一致，请用下面的「恢复前自动备份」还原后联系客服。");
  await warning.waitFor();
  await page.clock.runFor(10_000);
  expect(await warning.isVisible()).toBe(true);
  expect(await page.getByText("恢复完成").count()).toBe(0);
  await Promise.all([
    page.waitForEvent("load"),
    page.getByRole("button", { name: "关闭", exact: true }).last().click(),
  ]);
});

test("a merge shows first what it would add, then what came of it", async () => {
  await put("customers", customer());
  const file = await page.evaluate(() => backup.backUp());
  await page.evaluate(() => backup.show("merge"));
  await choose("账本.json", file.slice(1));
  await page.getByText("文件不是有效的 JSON").waitFor();
  await choose("账本.json", file);
  await page.getByRole("row", { name: "客户档案 0 1 —" }).waitFor();
  await page.getByRole("button", { name: "确认新增 1 条" }).click();
  await page.getByText("正在写入：单据 1 / 2").waitFor();
  await page.evaluate(() => window.dispatchEvent(new Event("merge-end")));
  await page.getByText("合并完成：新增 1 条，云端已有跳过 1 条，失败 12 条。").waitFor();
  await page.getByText("…另有 2 条").waitFor();
});
