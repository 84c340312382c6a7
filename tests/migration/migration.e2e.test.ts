/*
 * Drives the import of old books through the real window, reads the ledger back from storage and
 * takes the imports back again. A test goes from openMigration to preview, then write, then
 * undoNewest, because each step leaves the page as the next one needs it. Pictures of the stores
 * taken by ledgerOf before and after show whether an undo has left anything behind. The expected
 * sums of the order file come from the samples themselves, while other results are written out in
 * the tests.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Account } from "../../app/renderer/core/records/money";
import type { Order } from "../../app/renderer/core/records/order";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { order } from "../../app/renderer/core/records/samples/order";
import type { StoreName } from "../../app/renderer/core/records/stores";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { BALANCES, CUSTOMERS, ORDERS } from "./workbooks";

interface ImportedFile {
  name: string;
  buffer: Buffer;
}

/**
 * A name given as plain text matches every button that contains it, and a click fails if several
 * do. So 撤銷 in undoNewest asks for an exact match: 确认撤销 contains it too.
 */
const press = (page: Page, name: string) => page.getByRole("button", { name }).click();
const figure = (page: Page, name: string) => page.locator(".figure", { hasText: name }).locator("strong").innerText();

async function openMigration(records: Parameters<typeof openLedger>[0] = {}) {
  const { page, owner } = await openLedger(records);
  await signIn(page, owner);
  await openMenu(page, "系统设置");
  await press(page, "数据迁移（导入旧账）");
  return page;
}

/** As far as the preview. */
async function preview(page: Page, kind: string, { name, buffer }: ImportedFile) {
  await press(page, kind);
  await page.locator("input[type=file]").setInputFiles({ name, mimeType: "", buffer });
  await press(page, "预演这批数据");
  await page.getByText("3 · 预演与对账").waitFor();
}

/**
 * Needs a finished preview. The confirming button is locked until the box is ticked, so the tick
 * comes first. As text holds the number of rows, pressing the button also checks that number.
 */
async function write(page: Page, text: string) {
  await page.getByText("我已核对预演结果").click();
  await press(page, text);
  await page.getByText("导入结果").waitFor();
}

/**
 * Takes back the import at the top of the list, so it relies on the newest standing first. It
 * returns only once the dialog and the old result are gone, and can therefore be called several
 * times in a row.
 */
async function undoNewest(page: Page) {
  await page.getByRole("button", { name: "撤销", exact: true }).first().click();
  // Of several versions of a file, only one has to go.
  await page
    .getByRole("dialog")
    .getByText(/\d 导入的「.+」/)
    .waitFor();
  await press(page, "确认撤销");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  // It would still say how much was written.
  await page.getByText("导入结果").waitFor({ state: "detached" });
}

/**
 * Orders must stay first: the first test splits the picture into the orders and the rest by
 * position.
 */
const STORES: StoreName[] = ["orders", "customers", "products", "suppliers", "prepays", "accounts"];

/** Everything that an import may touch, but for the time of the last change. */
async function ledgerOf(page: Page) {
  // Promise.all keeps the order of STORES, however the reads finish, so two pictures can be
  // compared place by place.
  const stores = await Promise.all(STORES.map((store) => readRecords<{ id: string; updatedAt?: string }>(page, store)));
  return stores.map((records) => records.map(({ updatedAt: _, ...record }) => record));
}

// The ledger already holds a customer and an order that clash with the files: 东方广告 is in the
// customer file as well, and the number 002 in the order file.
test("three files of other programs come in to the fen, and undone they leave the ledger as it was", async () => {
  const page = await openMigration({
    customers: [customer({ id: "c1", name: "东方广告", code: "0003" })],
    orders: [order({ id: "o1", code: "002", totalAmount: 50, receivedAmount: 50, payMethod: "微信" })],
  });
  const before = await ledgerOf(page);

  await preview(page, "1. 客户档案", CUSTOMERS);
  await page.getByText("第 3 行：客户「东方广告」").or(page.getByText("客户「东方广告」已存在")).first().waitFor();
  // Four customers stand in the file. The second 蓝天设计院 and the known 东方广告 drop out, which leaves 2
  // to write; 晨光中学 stays although it shares the number 0001.
  await page.getByText("客户「蓝天设计院」在文件内重复，已跳过").waitFor();
  expect(await page.getByRole("button", { name: "确认写入 2 条" }).isDisabled()).toBe(true);
  await write(page, "确认写入 2 条");

  await preview(page, "5. 历史单据", ORDERS);
  const { owed, received, wiped, unpaid } = ORDERS.sums;
  // The four figures don't add up to each other, because the return of -80 lowers what is owed but
  // not what is unpaid: 1,545.50 - 560.00 - 0.50 is 985.00, while 85 and 980 are still open, which
  // makes 1,065.00.
  expect(await Promise.all(["本批应收", "本批已收", "本批抹零", "本批未收"].map((name) => figure(page, name)))).toEqual(
    ["1,545.50", "560.00", "0.50", "1,065.00"],
  );
  // Order 002 is marked as settled with 30 received of 30.50, so 0.50 is wiped off and nothing
  // stays unpaid.
  await page.getByText("状态为已结清但已收少于应收，差额按抹零处理").waitFor();
  await write(page, `确认写入 ${ORDERS.orders} 条`);
  // The order that was there before has no batch id, so it stays out of the sums.
  const imported = (await readRecords<Order>(page, "orders")).filter(({ importBatchId }) => importBatchId);
  const sum = (key: "totalAmount" | "receivedAmount" | "wipeAmount" | "unpaidAmount") =>
    imported.reduce((total, made) => total + made[key], 0);
  // Exact comparison works here, since whole and half yuan have no rounding error in floating
  // point.
  expect([sum("totalAmount"), sum("receivedAmount"), sum("wipeAmount"), sum("unpaidAmount")]).toEqual([
    ...[owed, received, wiped, unpaid],
  ]);
  // The second 001 becomes 001-2, and 002 gives way to the order already in the ledger. The row
  // without a number gets one made from its date, 2025-03-04.
  expect(imported.map(({ code }) => code).sort()).toEqual(["001", "001-2", "002-2", "003", "IMP2503040005"]);

  await preview(page, "7. 账户余额", BALANCES);
  await page.getByText("账户「支付宝」的余额没有填，已跳过").waitFor();
  await write(page, "确认写入 2 条");
  await openMenu(page, "资金账户");
  await page.getByText("12,000.00").first().waitFor();
  await page.getByText("860.50").first().waitFor();

  await openMenu(page, "系统设置");
  await press(page, "数据迁移（导入旧账）");
  // What a preview found to be there already may be gone after an undo.
  await preview(page, "5. 历史单据", ORDERS);
  // Three imports were written, so the undo buttons left go down from 2 to 0. The newest goes
  // first: balances, then orders, then customers.
  for (const count of [2, 1, 0]) {
    await undoNewest(page);
    await page.getByText("3 · 预演与对账").waitFor({ state: "detached" });
    await expect.poll(() => page.getByRole("button", { name: "撤销", exact: true }).count()).toBe(count);
  }
  // The balances were counted with the old order's money on its account: there it stays.
  const [wechat] = (await readRecords<Account>(page, "accounts")).filter(({ name }) => name === "微信零钱");
  const [orders = [], ...others] = before;
  expect(await ledgerOf(page)).toEqual([orders.map((each) => ({ ...each, accountId: wechat?.id })), ...others]);
});

// The box is cleared under the orders and the kind is changed afterwards, so the choice is still
// off when the prepaid money is imported. The list must match in length, so exactly one customer
// is made.
test("customers are made for prepaid money, whatever was chosen for orders", async () => {
  const page = await openMigration();
  await press(page, "5. 历史单据");
  await page.getByLabel("未建档客户按名称自动建档").uncheck();
  await preview(page, "4. 期初预存", { name: "预存.csv", buffer: Buffer.from("客户,余额\n蓝天,100") });
  await write(page, "确认写入 1 条");
  expect(await readRecords(page, "customers")).toMatchObject([{ name: "蓝天" }]);
});

// Changing the day has to throw the preview away. Otherwise a preview made for one day could be
// confirmed with another day on the screen.
test("a preview goes with the day that it was made for", async () => {
  const page = await openMigration();
  await preview(page, "4. 期初预存", { name: "预存.csv", buffer: Buffer.from("客户,余额\n蓝天,100") });
  await page.getByRole("textbox", { name: "期初日期" }).fill("2026-01-31");
  await page.getByText("3 · 预演与对账").waitFor({ state: "detached" });
  await press(page, "预演这批数据");
  await write(page, "确认写入 1 条");
  expect(await readRecords(page, "prepays")).toMatchObject([{ date: "2026-01-31" }]);
});

test("20,000 rows are checked and written while the window goes on answering; what a crash leaves is undone", async () => {
  const page = await openMigration();
  // Rows have different numbers A0 to A19999, but share 300 customers and the days 01 to 28. Index
  // 8 gives 2025-03-09 and index 9 gives 2025-03-10, so the zero is added only below 10.
  const lines = Array.from(
    { length: 20_000 },
    (_, index) =>
      `A${index},2025-03-${(index % 28) + 1 < 10 ? "0" : ""}${(index % 28) + 1},客户${index % 300},名片,1.01`,
  );
  const file = { name: "旧账.csv", buffer: Buffer.from(["单号,日期,客户,品名,金额", ...lines].join("\n")) };
  /** The longest time for which the window could not have answered. */
  await page.evaluate(() => {
    // A timer can't run while the page is busy, so the gap between two ticks shows how long it was
    // blocked. The figure lives in the window and is lost on reload, so it is read before that.
    const watch = { last: performance.now(), longest: 0 };
    Object.assign(window, { watch });
    setInterval(() => {
      watch.longest = Math.max(watch.longest, performance.now() - watch.last);
      watch.last = performance.now();
    }, 20);
  });
  const longest = () => page.evaluate(() => (window as unknown as { watch: { longest: number } }).watch.longest);

  await preview(page, "5. 历史单据", file);
  // 20,000 rows of 1.01 each.
  expect(await figure(page, "本批应收")).toBe("20,200.00");
  // The steps of write are done by hand here, since that helper waits for the end of the import
  // and this test must break it off halfway.
  await page.getByText("我已核对预演结果").click();
  await press(page, "确认写入 20000 条");
  // The total is 20,000 orders and the 300 customers made for them. The first digit can't be 0, so
  // something has been written by then.
  await page.getByText(/正在写入：[1-9]\d*\/20300 · 历史单据/).waitFor();
  expect(await page.getByRole("button", { name: "1. 客户档案" }).isDisabled()).toBe(true);
  // A computer with other work needs longer, but all rows at once would take many seconds.
  expect(await longest()).toBeLessThan(2000);

  // The program ends in the middle.
  await page.reload();
  // After a reload either the login or the start page may appear; both mean that the program is up
  // again.
  await page
    .getByLabel("登录密码")
    .or(page.getByRole("heading", { name: "营业概览" }))
    .waitFor();
  const written = (await readRecords<Order>(page, "orders")).length;
  expect(written).toBeGreaterThan(0);
  expect(written).toBeLessThan(20_000);
  await openMenu(page, "系统设置");
  await press(page, "数据迁移（导入旧账）");
  // The gap is counted in orders: with 6,000 written, 14,000 would be missing.
  await page.getByText(`还差 ${20_000 - written} 条，请再导入一次`).waitFor();
  await undoNewest(page);
  await page.getByText("已撤销", { exact: true }).waitFor();
  expect(await readRecords<Order>(page, "orders")).toEqual([]);
  // The undo removes the orders of the broken import, yet leaves accounts in the ledger.
  expect((await readRecords<Account>(page, "accounts")).length).toBeGreaterThan(0);
});
