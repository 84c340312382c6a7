import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import type { Order } from "../../app/renderer/core/records/order";
import { expense } from "../../app/renderer/core/records/samples/money";
import { order, orderItem } from "../../app/renderer/core/records/samples/order";
import type { CapKey } from "../../app/renderer/core/vocabulary";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { printedSheets } from "../support/printedSheets";

const TODAY = todayDate();

const sale = (index: number, fields: Partial<Order> = {}) =>
  order({
    ...{ id: `o${index}`, code: `GD${1000 + index}`, businessDate: `${TODAY} 10:00`, customerName: "启明小学" },
    ...{ items: [orderItem({ name: "名片", amount: 10 })], totalAmount: 10, receivedAmount: 4, unpaidAmount: 6 },
    ...{ costAmount: 3, perfAmount: 1, ...fields },
  });

const openReports = (page: Page) => openMenu(page, "统计报表");

async function exportedBy(page: Page, button: string) {
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: button, exact: true }).click();
  const file = await download;
  return { name: file.suggestedFilename(), content: await readFile(await file.path()) };
}

test("the report of a period is previewed, and saved with all its pages or not at all", async () => {
  const orders = Array.from({ length: 6000 }, (_, index) =>
    sale(index, index < 40 ? {} : { businessDate: "2020-01-01" }),
  );
  const { page, owner } = await openLedger({ orders, expenses: [expense({ date: TODAY, amount: 100 })] });
  await signIn(page, owner);
  await openReports(page);
  await page.getByText("40 单 · 应收 400.00 · 期间盈余 60.00").waitFor();
  const [first, preview] = [page.getByLabel("报表开始日期"), page.getByRole("button", { name: "预览并导出" })];
  await first.fill("");
  await page.getByText("请选择起止日期").waitFor();
  expect(await preview.isDisabled()).toBe(true);
  await first.fill(TODAY);
  await preview.click();
  await page.getByRole("dialog", { name: `营业报表 · ${TODAY}` }).waitFor();

  const pdf = await exportedBy(page, "导出 PDF 并打印");
  await page.getByText("营业报表 PDF 已导出").waitFor();
  expect(pdf.name).toBe(`营业报表_${TODAY}.pdf`);
  expect(pdf.content.toString("latin1").match(/\/Type\s*\/Page\b/g)?.length).toBeGreaterThan(1);
  const workbook = await exportedBy(page, "导出 Excel");
  const sheet = await readWorkbook(new File([workbook.content], workbook.name));
  expect(sheet?.texts.find(([name]) => name === "期间盈余（现金口径）")?.[1]).toBe("60.00");
  await page.getByRole("button", { name: "关闭" }).last().click();

  await first.fill("2020-01-01");
  await page.getByText(/^6000 单/).waitFor();
  // The figures below are those of the same days.
  await page.getByLabel("经营汇总").getByText("60,000.00").waitFor();
  await preview.click();
  await page.getByRole("button", { name: "导出 PDF 并打印" }).click();
  await page.getByText("PDF 导出失败：内容超过 200 页，请缩短期间，分几次导出").waitFor();
});

test("on the printer every sheet has its number and the heads of its table", async () => {
  const expenses = Array.from({ length: 60 }, (_, index) => expense({ id: `e${index}`, date: TODAY, amount: 1 }));
  const { page, owner } = await openLedger({ orders: Array.from({ length: 60 }, (_, index) => sale(index)), expenses });
  await signIn(page, owner);
  await openReports(page);
  await page.getByRole("button", { name: "预览并导出" }).click();
  const sheets = await printedSheets(page);
  expect(sheets.length).toBeGreaterThan(4);
  for (const [index, text] of sheets.entries()) {
    expect(text).toMatch(new RegExp(`第 ${index + 1} [页⻚]`));
    expect(text).toMatch(/单据编号|费用类别/);
  }
  expect(sheets.at(-1)).toContain("本表由系统生成");
});

const staff = { username: "xiaolin", password: "lin-2025" };
async function openAsStaff(caps: CapKey[]) {
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps },
  });
  const { page } = await openLedger({
    users: [user],
    orders: [sale(1)],
    expenses: [expense({ date: TODAY, amount: 1 })],
  });
  await signIn(page, staff);
  await openReports(page);
  await page.getByText("客户排行 Top 10").waitFor();
  return page;
}

test("staff who may only see reports read counts and no sum", async () => {
  const page = await openAsStaff(["viewReports"]);
  const shown = await page.locator(".reports").innerText();
  expect(shown).toMatch(/本区间开单数.*按单据数排序/s);
  expect(shown).not.toMatch(/\d\.00(?! 张)|营业额|营业报表|毛利|利润|开销|绩效|应收|欠款|未结/);
});

test("whoever may know the profit is told neither the costs nor the turnover beside it", async () => {
  const page = await openAsStaff(["viewReports", "viewProfit", "viewExpenses"]);
  const shown = await page.locator(".reports").innerText();
  expect(shown).toMatch(/毛利估算.*利润分层.*净利润/s);
  expect(shown).not.toMatch(/成本 |进货成本|营业额（|10\.00(?! 张)|3\.00/);
});

test("whoever may see the staff's performance but no turnover gets a file without it", async () => {
  const page = await openAsStaff(["viewReports", "viewPerformance"]);
  const { content, name } = await exportedBy(page, "导出员工绩效");
  await page.getByText("员工绩效已导出到 Excel").waitFor();
  const sheet = await readWorkbook(new File([content], name));
  expect(sheet?.texts).toContainEqual(["员工", "单据数", "绩效合计"]);
});
