import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Order } from "../../app/renderer/core/records/order";
import { customer, prepay } from "../../app/renderer/core/records/samples/customer";
import { product } from "../../app/renderer/core/records/samples/product";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";

/** A small laptop at 150 %, as many who wear glasses use it. */
async function enlarge(page: Page) {
  await page.setViewportSize({ width: 1366, height: 768 });
  await page.evaluate(() => document.documentElement.style.setProperty("--ui-scale", "1.5"));
}

test("an enlarged list shows what its page is for, beside the buttons of its rows", async () => {
  const { page, owner } = await openLedger({ customers: [customer()], products: [product()] });
  await signIn(page, owner);
  await enlarge(page);
  for (const [menu, ...titles] of [
    ["资金账户", "当前余额"],
    ["客户档案", "未结金额", "预存余额"],
    ["货品管理", "显示价格", "库存"],
    ["供货商管理", "未付金额"],
    ["客户报价", "报价合计", "状态"],
  ] as const) {
    await openMenu(page, menu);
    const heads = page.locator(".list-scroll").first().locator("thead th");
    const buttons = (await heads.filter({ hasText: "操作" }).boundingBox())!;
    for (const title of titles) {
      const { x, width } = (await heads.filter({ hasText: title }).boundingBox())!;
      expect(x + width, `${menu}: ${title}`).toBeLessThanOrEqual(buttons.x + 1);
    }
  }
});

test("the choice of the size stays in sight when the page grows", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await page.setViewportSize({ width: 1366, height: 768 });
  await openMenu(page, "系统设置");
  const choice = page.getByLabel("显示倍率");
  await choice.focus();
  await choice.selectOption("2");
  await expect.poll(() => page.evaluate(() => document.documentElement.style.getPropertyValue("--ui-scale"))).toBe("2");
  await expect
    .poll(async () => {
      const { y, height } = (await choice.boundingBox())!;
      return y > 60 && y + height < 768;
    })
    .toBe(true);
});

test("the way to pay and a customer's deposit are chosen beside the buttons that save, while the rail lies below", async () => {
  const { page, owner } = await openLedger({
    customers: [customer({ id: "cus_1", name: "王建国" })],
    prepays: [prepay({ customerId: "cus_1", amount: 20 })],
  });
  await signIn(page, owner);
  await enlarge(page);
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("王建国");
  await page.getByRole("combobox", { name: "经营项目" }).fill("名片");
  await page.getByLabel("实价").fill("30");
  await page.getByLabel("收款方式").selectOption("现金");
  await page.getByRole("button", { name: "用预存付" }).click();
  await page.getByRole("status").filter({ hasText: "现金收款" }).getByText("10.00").waitFor();
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await expect.poll(() => readRecords<Order>(page, "orders")).toHaveLength(1);
  const [saved] = await readRecords<Order>(page, "orders");
  expect(saved).toMatchObject({ payMethod: "现金", prepayAmount: 20, receivedAmount: 30, unpaidAmount: 0 });
});
