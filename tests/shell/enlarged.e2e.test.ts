import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { product } from "../../app/renderer/core/records/samples/product";
import { openLedger, openMenu, signIn } from "../support/localLedger";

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
