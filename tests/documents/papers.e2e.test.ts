import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import { order, orderItem } from "../../app/renderer/core/records/samples/order";
import { quote, quoteItem } from "../../app/renderer/core/records/samples/quote";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { printedSheets } from "../support/printedSheets";

const openPaper = async (page: Page, button: string) => {
  await page.getByRole("row").getByRole("button", { name: button }).first().click();
  await page.locator(".paper").first().waitFor();
};

test("the work sheet breaks no figure and lets none run into the next column", async () => {
  const big = orderItem({
    name: "导视系统",
    price: 2_345_678.9,
    copies: 1_000_000,
    qty: 1_000_000,
    amount: 23_456_789,
  });
  const today = todayDate();
  const { page, owner } = await openLedger({ orders: [order({ items: [big], businessDate: `${today} 10:00` })] });
  await signIn(page, owner);
  await openMenu(page, "账目单据");
  await openPaper(page, "预览");
  for (const paper of ["三联单", "A4 排版"]) {
    await page.getByText(paper, { exact: true }).click();
    const faults = await page.locator(".receipt-paper tbody tr:first-child td:nth-child(n + 4) span").evaluateAll(
      (all) =>
        all.filter((figure) => {
          const cell = figure.parentElement as HTMLElement;
          return figure.getClientRects().length > 1 || figure.getBoundingClientRect().width > cell.clientWidth;
        }).length,
    );
    expect(faults).toBe(0);
  }
});

test("an account of ten open orders takes one sheet with its seals", async () => {
  const orders = Array.from({ length: 10 }, (_, index) =>
    order({
      id: `ord_${index}`,
      code: `GD250301000${index}`,
      customerName: "启明小学",
      totalAmount: 5,
      unpaidAmount: 5,
    }),
  );
  const { page, owner } = await openLedger({ orders });
  await signIn(page, owner);
  await openMenu(page, "应收账款");
  await openPaper(page, "对账单");
  expect(await page.locator(".entries tbody tr").count()).toBe(11);
  expect(await page.locator(".statement-paper[data-flows]").count()).toBe(0);
});

test("on the printer the seals of a long statement stay whole and beside the sum", async () => {
  const counts = [31, 33, 35, 37];
  const orders = counts.flatMap((count) =>
    Array.from({ length: count }, (_, index) =>
      order({ id: `o${count}_${index}`, customerName: `客户${count}`, totalAmount: 5, unpaidAmount: 5 }),
    ),
  );
  const { page, owner } = await openLedger({ orders });
  await signIn(page, owner);
  for (const count of counts) {
    await openMenu(page, "应收账款");
    await page
      .getByRole("row", { name: `客户${count}` })
      .getByRole("button", { name: "对账单" })
      .click();
    await page.getByText(`未结笔数：${count} 笔`).waitFor();
    expect((await printedSheets(page)).at(-1)).toMatch(/合计.*核对签章.*日期:____/);
  }
});

test("on the printer nobody signs a sheet of a quote that does not show the sum", async () => {
  const items = Array.from({ length: 45 }, (_, index) => quoteItem({ id: `qi_${index}`, name: `展板 ${index + 1}` }));
  const counts = [24, 26, 28, 30];
  const quotes = counts.map((count) =>
    quote({ id: `q${count}`, title: `${count} 行`, items: items.slice(0, count), layout: "slate" }),
  );
  const { page, owner } = await openLedger({ quotes });
  await signIn(page, owner);
  for (const count of counts) {
    await openMenu(page, "客户报价");
    await page
      .getByRole("row", { name: `${count} 行` })
      .getByRole("button", { name: "预览" })
      .click();
    await page.getByRole("heading", { name: `${count} 行` }).waitFor();
    const sheets = await printedSheets(page);
    expect(sheets.length).toBeGreaterThan(1);
    expect(sheets.at(-1)).toMatch(/报价合计.*签字.*BJ2503010001/);
  }
});

test("a quote gives up its blank rows before it takes a second sheet", async () => {
  const terms = Array.from({ length: 18 }, (_, index) => `${index + 1}. 含税`).join("\n");
  const { page, owner } = await openLedger({ quotes: [quote({ layout: "magenta", terms })] });
  await signIn(page, owner);
  await openMenu(page, "客户报价");
  await openPaper(page, "预览");
  expect(await printedSheets(page)).toHaveLength(1);
});

test("on the printer no sheet of a work sheet holds nothing but its foot", async () => {
  const items = Array.from({ length: 40 }, (_, index) => orderItem({ name: `展板 ${index + 1}` }));
  const counts = [24, 25, 26, 27, 28, 29];
  const businessDate = `${todayDate()} 10:00`;
  const orders = counts.map((count) =>
    order({ id: `o${count}`, code: `GD${count}`, businessDate, items: items.slice(0, count) }),
  );
  const { page, owner } = await openLedger({ orders });
  await signIn(page, owner);
  for (const count of counts) {
    await openMenu(page, "账目单据");
    await page
      .getByRole("row", { name: `GD${count}` })
      .getByRole("button", { name: "预览" })
      .click();
    await page.getByText("A4 排版", { exact: true }).click();
    await page.locator(".receipt-paper.a4").waitFor();
    expect((await printedSheets(page)).at(-1)).toMatch(new RegExp(`应收金额.*签字.*GD${count} · 打印人`));
  }
});
