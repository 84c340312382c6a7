import type { Browser, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import type { PriceBook } from "../../app/renderer/core/pricing/priceBook";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import type { RunningService } from "../../tools/service/service";
import { type Reply, serviceForTest, signIn } from "../../tools/service/testClient";
import { launchChromium } from "../support/chromium";
import { holdRequest, reachService } from "../support/reachService";
import { buildWindowScript, openWindowScript, type WindowScript } from "../support/windowScript";

/** Exists inside the page only. */
declare const prices: typeof import("./priceBookInWindow");

let browser: Browser;
let script: WindowScript;
let service: RunningService;
let page: Page;
/** Another computer of the shop. */
let ask: (request: string, body?: unknown) => Promise<Reply>;

beforeAll(async () => {
  browser = await launchChromium();
  script = await buildWindowScript(new URL("priceBookInWindow.tsx", import.meta.url), "prices", {
    "import.meta.url": '"https://ledger/"',
  });
});
beforeEach(async () => {
  service = await serviceForTest();
  ask = await signIn(service, { ...DEMO_ACCOUNTS.neighbour, deviceLabel: "另一台", deviceId: "other" });
  page = await openWindowScript(browser, script);
  await reachService(page, service, { reload: false });
});
afterEach(() => page.close());
afterAll(() => browser?.close());

async function open(changes: object = {}) {
  await page.evaluate(([login, changes]) => prices.show(login, changes), [DEMO_ACCOUNTS.neighbour, changes] as const);
  await page.getByText("与当前生效版本一致").waitFor();
}

const press = (name: string | RegExp, place = 0) => page.getByRole("button", { name }).nth(place).click();
const type = (name: string, text: string) => page.getByRole("textbox", { name }).fill(text);
const row = (name: string | RegExp) => page.getByRole("row", { name });
const activeBook = async (): Promise<PriceBook> => (await ask("GET /price-books/active")).body.book;

const importFile = (text: string) =>
  page.locator("input[type=file]").setInputFiles({ name: "价目.csv", mimeType: "", buffer: Buffer.from(text) });

test("a book is filled from a spreadsheet, edited, checked and published, and the older one comes back", async () => {
  await open();
  await page.getByText("v1 · 生效中 · 4 条规则（刚创建）").waitFor();
  await press("Excel 导入");
  await importFile("名称,单价（元）,模式,工艺\n写真海报,¥38.50,面积,覆膜\n\n喷绘,面议,面积,\n");
  await page.getByText("，2 行。").waitFor();
  await press("解析并替换规则");
  await page.getByText("第 4 行「喷绘」：基础价必须大于 0").waitFor();
  await importFile("名称,单价（元）,模式,工艺\n写真海报,¥38.50,面积,覆膜\n宣传单,0.3,阶梯,\n");
  await page.getByText("，2 行。").waitFor();
  await press("解析并替换规则");
  await row("写真海报 写真喷绘 平方米 按面积 38.5 0 0 默认 覆膜").waitFor();

  await row(/宣传单/)
    .getByRole("button", { name: "编辑" })
    .click();
  await type("阶梯结束数量", "0");
  await type("阶梯单价", "0.29");
  await type("损耗率（%）", "0");
  await press("保存到草稿");
  await row("宣传单 导入 页 阶梯价 0.3 0 0 0% -").waitFor();
  await press("发布新版本");
  await page.getByRole("alert").getByText("规则「宣传单」阶梯价").waitFor();
  await row(/宣传单/)
    .getByRole("button", { name: "编辑" })
    .click();
  await type("阶梯结束数量", "999999");
  await press("保存到草稿");
  await type("版本名", "新年价");
  await press("发布新版本");
  await page.getByText("v2 · 生效中 · 2 条规则").waitFor();
  await page.getByText("与当前生效版本一致").waitFor();
  const { rules } = await activeBook();
  expect(rules).toMatchObject([
    { name: "写真海报", basePriceCents: 3850, processIds: ["film"] },
    { name: "宣传单", lossRateBp: 0, tiers: [{ minQty: 1, maxQty: 999_999, unitPriceCents: 29 }] },
  ]);

  await page.getByText("历史版本（2）").click();
  await row(/^v1 /).getByRole("button", { name: "回滚到此版本" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "回滚" }).click();
  await page.getByText("v3 · 生效中 · 4 条规则").waitFor();
  expect((await activeBook()).rules).toHaveLength(4);
});

test("a process that is deleted leaves the rules that used it, and what is changed back is no change", async () => {
  await open();
  const poster = page.getByRole("checkbox", { name: "启用 写真海报" });
  await poster.uncheck();
  await page.getByText("有未发布的修改").waitFor();
  await poster.check();
  await page.getByText("与当前生效版本一致").waitFor();

  await press("工艺（3）");
  await row(/覆膜/).getByRole("button", { name: "删除" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "删除" }).click();
  await press("规则（4）");
  await row("写真海报 写真喷绘 平方米 按面积 35 15 0 默认 -").waitFor();
  await press("撤销未发布修改");
  await row(/写真海报.*覆膜/).waitFor();
});

test("what another computer published meanwhile is not covered unasked", async () => {
  await open();
  await ask("POST /price-books", { name: "店长改的", effectiveFrom: "", data: await activeBook() });
  await press("策略");
  await type("毛利红线（%）", "25");
  await press("发布新版本");
  const question = page.getByRole("dialog", { name: "价目表已有新版本" });
  await question.getByText("v2").waitFor();
  await question.getByRole("button", { name: "取消" }).click();
  expect((await activeBook()).policies.minMarginBp).toBe(2000);
  await press("刷新");
  await page.getByRole("dialog", { name: "重新读取价目表" }).getByRole("button", { name: "取消" }).click();
  await press("发布新版本");
  await press("仍要发布");
  await page.getByText("v3 · 生效中").waitFor();
  expect((await activeBook()).policies.minMarginBp).toBe(2500);
});

test("while a book is on its way nothing in it can be changed, and one whose answer is lost is published once", async () => {
  await open();
  await type("版本名", "夏季");
  service.answerNext({ path: "/price-books", method: "POST", drop: "after" });
  const letGo = await holdRequest(page, "**/price-books");
  await press("发布新版本");
  await page.getByRole("button", { name: "正在发布…" }).waitFor();
  expect(await page.getByRole("textbox", { name: "版本名" }).isDisabled()).toBe(true);
  letGo();
  await page.getByText("发布失败：").waitFor();
  expect(await page.getByRole("textbox", { name: "版本名" }).inputValue()).toBe("夏季");
  await press("发布新版本");
  await page.getByText("v2 · 生效中").waitFor();
  expect((await ask("GET /price-books")).body.versions).toHaveLength(2);
});

test("whoever covers what a colleague publishes in the same moment is told, also when the answer came late", async () => {
  await open();
  const colleagues = { name: "店长改的", effectiveFrom: "", data: await activeBook() };
  await type("版本名", "夏季");
  service.answerNext({ path: "/price-books", method: "POST", delayMs: 1000, drop: "after" });
  await press("发布新版本");
  await expect
    .poll(() => service.requests({ path: "/price-books" }).some(({ method }) => method === "POST"))
    .toBe(true);
  await ask("POST /price-books", colleagues);
  await page.getByText("发布失败：").waitFor();
  await press("发布新版本");
  await page.getByText("另一台电脑同时发布了 v2，现在生效的是 v3，请核对").waitFor();
});

test("without the right to save, the book can be read and edited, but not published", async () => {
  await open({ canWrite: false, writeBlockReason: "当前离线，暂时不能保存" });
  await type("版本名", "夏季");
  await page.getByText("当前离线，暂时不能保存").waitFor();
  expect(await page.getByRole("button", { name: "发布新版本" }).isDisabled()).toBe(true);
  await page.getByText("还没有试点数据").waitFor();
});
