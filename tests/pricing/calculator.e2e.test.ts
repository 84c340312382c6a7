import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { product } from "../../app/renderer/core/records/samples/product";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { signIn as signInAt } from "../../tools/service/testClient";
import { openCloudShop } from "../support/cloudShop";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { holdRequest } from "../support/reachService";

async function openCalculator(page: Page) {
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "算价" }).click();
  const dialog = page.getByRole("dialog", { name: "算价" });
  await dialog.getByText("合计").waitFor();
  const type = (name: string, text: string) => dialog.getByRole("textbox", { name }).fill(text);
  const choose = (label: string, option: string) => dialog.getByLabel(label).selectOption({ label: option });
  const find = async (label: string, typed: string, option: string) => {
    await dialog.getByRole("combobox", { name: label }).fill(typed);
    await page.getByRole("option", { name: option }).click();
  };
  const total = () => dialog.locator(".due strong").innerText();
  return { dialog, type, choose, find, total };
}

test("a laminated poster in a hurry has its price at once, and becomes an order at that price", async () => {
  const regular = customer({ id: "cus_1", name: "启明小学", discountRate: 90 });
  const cloth = product({ id: "prd_1", name: "自备布料", unit: "平方米", cost: 20 });
  const sheet = product({ id: "prd_2", name: "自备相纸", unit: "张", cost: 20 });
  const { service, page, shopId } = await openCloudShop({ customers: [regular], products: [cloth, sheet] });
  const { dialog, type, choose, find, total } = await openCalculator(page);

  await choose("计价规则", "A4 彩色打印（页）");
  await type("数量", "120");
  // With 3 % of loss: 50 at 1.50 and 73.6 at 1.00.
  expect(await total()).toBe("148.60");

  await choose("计价规则", "写真海报（㎡）");
  await type("宽（mm）", "１２００");
  await type("高（mm）", "2400");
  await type("数量", "");
  await dialog.getByText("数量必须大于 0").waitFor();
  expect(await dialog.getByRole("button", { name: "带入开单" }).isDisabled()).toBe(true);
  await type("数量", "4");
  expect(await dialog.getByRole("checkbox", { name: "覆膜" }).isChecked()).toBe(true);
  await choose("加急", "当天取（×1.3）");
  expect(await total()).toBe("663.30");
  await find("客户", "qmxx", "启明小学");
  await find("关联货品", "自备相纸", "自备相纸");
  await dialog.getByText("「自备相纸」按张计，成本没有算进来。").waitFor();
  await find("关联货品", "自备布料", "自备布料");
  // 11.8656 ㎡ × (35 + 8) × 1.3 × 0.9
  expect(await total()).toBe("597.00");
  await dialog.getByText("成本 237.31 · 毛利 60.25%").waitFor();

  await dialog.getByRole("button", { name: "带入开单" }).click();
  await page.getByText("开单草稿已带入，请核对后保存").waitFor();
  await expect.poll(() => page.getByRole("combobox", { name: "客户单位" }).inputValue()).toBe("启明小学");
  await page.getByText(/^GD\d{10}$/).waitFor();
  await page.getByRole("button", { name: "记账并保存" }).first().click();
  await expect.poll(() => service.records({ shopId, entity: "orders" })).toHaveLength(1);
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([
    { data: { totalAmount: 597, costAmount: 237.31, projectName: "写真海报 1200×2400mm" } },
  ]);
});

test("staff without the right to see costs price the same job and learn nothing of what it earns", async () => {
  const products = [product({ id: "prd_1", name: "自备纸张", cost: 24 })];
  const { page } = await openCloudShop({ products }, DEMO_ACCOUNTS.clerk);
  const { dialog, choose, find, total } = await openCalculator(page);
  await choose("计价规则", "名片（盒）");
  await find("关联货品", "自备纸张", "自备纸张");
  expect(await total()).toBe("35.80");
  expect(await dialog.innerText()).not.toMatch(/毛利|成本 \d/);
});

test("a price book published meanwhile is noticed: the job gets its new price before it becomes a quote", async () => {
  const { service, page } = await openCloudShop();
  const ask = await signInAt(service, { ...DEMO_ACCOUNTS.neighbour, deviceLabel: "另一台", deviceId: "other" });
  const { dialog, type, choose, total } = await openCalculator(page);
  await choose("计价规则", "名片（盒）");
  await type("数量", "2");
  expect(await total()).toBe("61.50");

  const { book } = (await ask("GET /price-books/active")).body;
  const rules = book.rules.map((rule: { id: string }) =>
    rule.id === "card" ? { ...rule, basePriceCents: 3000 } : rule,
  );
  await ask("POST /price-books", { name: "涨价", effectiveFrom: "", data: { ...book, rules } });
  await dialog.getByRole("button", { name: "带入报价单" }).click();
  await page.getByText("算价记录失败：价目表已更新，请重新打开算价").waitFor();
  await dialog.getByText("价目表刚更新为 v2，已按新价重算，请核对后再带入").waitFor();
  expect(await total()).toBe("71.80");
  expect(await page.getByRole("heading", { name: "账目单据" }).isVisible()).toBe(true);

  await dialog.getByRole("button", { name: "带入报价单" }).click();
  await page.getByText("报价草稿已带入，请核对后保存").waitFor();
  await page.getByRole("heading", { name: "报价单编辑" }).waitFor();
  await expect.poll(() => page.locator(".due strong").innerText()).toBe("71.80");
});

test("whoever closes the calculator while the service still checks the price gets no draft", async () => {
  const { page } = await openCloudShop();
  const { dialog } = await openCalculator(page);
  const letGo = await holdRequest(page, "**/price-books/calc-logs");
  const answered = page.waitForResponse(/calc-logs/);
  await dialog.getByRole("button", { name: "带入开单" }).click();
  await expect.poll(() => dialog.getByRole("button", { name: "记录中…" }).count()).toBe(2);
  await page.keyboard.press("Escape");
  letGo();
  await answered;
  await openMenu(page, "记账开单");
  await page.getByText(/^GD\d{10}$/).waitFor();
  expect(await page.getByLabel("制作任务").inputValue()).toBe("");
});

test("a price book that cannot be read says so, and can be asked for again", async () => {
  const { service, page } = await openCloudShop();
  service.answerNext({ path: "/price-books/active", status: 500, body: { error: "internal", message: "服务繁忙" } });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "算价" }).click();
  await page.getByText("读取价目表失败：服务繁忙").waitFor();
  await page.getByRole("button", { name: "重试" }).click();
  await page.getByRole("dialog").getByText("合计").waitFor();
});

test("the local editions have no price book, and so no calculator", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "新开一单" }).waitFor();
  expect(await page.getByRole("button", { name: "算价" }).count()).toBe(0);
});
