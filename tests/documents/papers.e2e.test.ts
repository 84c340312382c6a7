import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import { order, orderItem } from "../../app/renderer/core/records/samples/order";
import { openLedger, openMenu, signIn } from "../support/localLedger";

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
