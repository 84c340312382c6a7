import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Order } from "../../app/renderer/core/records/order";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { product } from "../../app/renderer/core/records/samples/product";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import type { RunningService } from "../../tools/service/service";
import { openCloudShop, synchronise } from "../support/cloudShop";
import { openMenu } from "../support/localLedger";
import { damagedPdf, documentOf, drawingsOf } from "./customerFiles";

type SampleFile = ReturnType<typeof documentOf>;

const press = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).last().click();
const tick = async (page: Page, ...labels: string[]) => {
  for (const label of labels) await page.getByLabel(label, { exact: true }).check();
};

/** Opens the dialog from the order list and has the files read. */
async function readFiles(page: Page, ...files: SampleFile[]) {
  await openMenu(page, "账目单据");
  await press(page, "识别开单");
  await page.locator(".extract input[type=file]").setInputFiles(files);
  await page.getByText("排队").first().waitFor();
  await press(page, "开始识别");
}

const EXTRACT = { path: "/ai/order-extract", method: "POST" };

interface Shop {
  service: RunningService;
  shopId: string;
}

const goodsOf = (goods: readonly [name: string, spec: string, unit: string, price: number][]) =>
  goods.map(([name, spec, unit, price], index) => {
    const id = `goods-${index}`;
    return product({ id, code: id, name, spec, unit, price, cost: price / 2, category: "测试" });
  });

const savedOrder = ({ service, shopId }: Shop) =>
  service.records({ shopId, entity: "orders" }).map(({ data }) => data as unknown as Order)[0];

const GOODS = goodsOf([
  ["晒图纸袋", "", "个", 3],
  ["会议桌牌", "", "个", 12.5],
  ["工作证卡套", "", "个", 1.2],
]);

test("a quotation of twelve lines becomes an order at the customer's own prices, with one sum all the way", async () => {
  const school = customer({ id: "school", name: "启明小学", prices: [{ productId: "goods-0", price: 2.5 }] });
  const shop = await openCloudShop({ products: GOODS, customers: [school] });
  const { page } = shop;
  const others = Array.from({ length: 9 }, (_, index) => `横幅${"甲乙丙丁戊己庚辛壬"[index]}|${index + 1}m|2条|0.35`);
  await readFiles(
    page,
    documentOf(
      "物料.pdf",
      ...["客户：启明小学", "项目：开学物料", "交期：2027-01-04"],
      // The first has the customer's own price, the others what the document says.
      ...["晒图纸袋||7个|", "会议桌牌||3个|12.50", "工作证卡套||11个|1.10", ...others],
    ),
  );
  // 7 × 2.50 + 3 × 12.50 + 11 × 1.10 + 9 × 2 × 0.35
  const sum = "73.40";
  await page.getByText(`合计 ${sum} 元`).waitFor();
  expect(await page.getByLabel("第 1 行单价").inputValue()).toBe("2.5");
  const use = page.getByRole("button", { name: "带入开单（我确认后再保存）" });
  expect(await use.isDisabled()).toBe(true);
  await tick(page, "我已核对客户名称", "我已核对每行数量", "我已核对单价与合计金额", "我确认重复使用这些页");
  await use.click();

  await page.getByText("已带入 12 项开单草稿").waitFor();
  expect(await page.getByRole("combobox", { name: "客户单位" }).inputValue()).toBe("启明小学");
  await page.getByText(/^GD\d{10}$/).waitFor();
  await press(page, "保存并预览单据");
  await press(page, "还没收，记欠款");
  await expect.poll(() => savedOrder(shop)).toMatchObject({ customerId: "school", totalAmount: Number(sum) });
  await page.getByText(sum).first().waitFor();
});

test("three copies of 300 drawings are charged by the sheet, for the customer who was typed before", async () => {
  const products = goodsOf([
    ["蓝图 A0", "A0", "张", 12.01],
    ["蓝图 A1", "A1", "张", 6.03],
    ["蓝图 A1 + 1/4", "A1 + 1/4", "张", 7.5],
    ["蓝图 A2", "A2", "张", 3.1],
    ["蓝图 A3", "A3", "张", 1.55],
  ]);
  const shop = await openCloudShop({ products });
  const { page } = shop;
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("蓝天设计院");
  await page.locator(".file-zone input[type=file]").setInputFiles(
    drawingsOf("综合楼施工图.pdf", [
      [841, 1189, 10],
      [594, 841, 200],
      [594, 1051, 30],
      [420, 594, 40],
      [297, 420, 20],
    ]),
  );
  await page.getByLabel("下单说明").fill("打 3 份");
  await press(page, "开始识别");
  await page.getByText("5 种图幅 · 300 张 × 3 份").waitFor();
  await press(page, "带入开单");

  // The page holds something typed: nothing is lost before the user has agreed.
  await page.getByText("开单页上还有一张没保存的单据").waitFor();
  await press(page, "取消");
  expect(await page.locator(".stepper input").inputValue()).toBe("3");
  await press(page, "带入开单");
  await press(page, "换成这份草稿");
  await page.getByText("已带入 5 项开单草稿").waitFor();
  expect(await page.getByRole("combobox", { name: "客户单位" }).inputValue()).toBe("蓝天设计院");
  await press(page, "记账并保存");
  // 3 × (10 × 12.01 + 200 × 6.03 + 30 × 7.50 + 40 × 3.10 + 20 × 1.55)
  await expect.poll(() => savedOrder(shop)?.totalAmount).toBe(5118.3);
  expect(savedOrder(shop)?.items[1]).toMatchObject({ copies: 3, qtyPerCopy: 200, qty: 600, unit: "张" });
});

test("a photo is read on this computer, and what is doubtful is mended where it stands", async () => {
  const { page, service } = await openCloudShop();
  const items = [
    { name: "海报", spec: "A2", unit: "张", qty: 2, unitPriceCents: 6000, confidence: 0.95 },
    { name: "传单", spec: "A5", unit: "K", qty: 50, unitPriceCents: null, confidence: 0.95 },
  ];
  service.answerNext({ ...EXTRACT, status: 200, body: { items, source: "text" } });
  const photo = await readFile(new URL("../readers/photographedQuote.jpg", import.meta.url));
  await readFiles(page, { name: "报价.jpg", mimeType: "image/jpeg", buffer: photo });

  await page.getByLabel("第 2 行数量").fill("500");
  expect(await page.getByTitle("把握不大，请核对").count()).toBe(2);
  const [asked] = service.requests({ path: EXTRACT.path });
  expect(asked?.body).toMatchObject({ text: expect.stringContaining("175.00") });
  expect(asked?.body).not.toHaveProperty("image");

  await page.getByLabel("第 2 行单位").fill("张");
  await page.getByLabel("第 2 行确认待定价").check();
  await page.getByText("缺价 / 待定价，暂不显示最终合计").waitFor();
  await tick(page, "我已核对每行数量", "我已核对单价与合计金额", "我确认重复使用这些页");
  expect(await page.getByTitle("把握不大，请核对").count()).toBe(0);
  await press(page, "带入开单（我确认后再保存）");
  await page.getByText("已带入 2 项开单草稿，其中 1 项还没有单价").waitFor();
});

test("whatever fails says what to do, and neither files nor what was typed are lost", async () => {
  const { page, service } = await openCloudShop();
  const alert = page.locator(".extract [role=alert]");
  const order = documentOf(
    "订单.pdf",
    "客户：蓝天设计院",
    "胶装||2本|10.00",
    "彩色封面|A4|2张|1.50",
    "横幅|8m|2条|48.00",
    "会议桌牌|双面|3个|12.50",
  );
  service.answerNext({ ...EXTRACT, drop: "before" });
  await readFiles(page, order, damagedPdf("坏了.pdf"));
  await alert.getByText("连不上服务器，无法识别。请检查网络后重试，或手工开单。").waitFor();
  await page.getByLabel("下单说明").fill("周五下午取");

  service.answerNext({ ...EXTRACT, status: 200, body: [] });
  await press(page, "重试失败 / 已取消的文件");
  await alert.getByText("识别结果格式不对，没法生成草稿。").first().waitFor();

  // Closed in the middle, and opened again
  service.answerNext({ ...EXTRACT, delayMs: 4000 });
  await press(page, "重试失败 / 已取消的文件");
  await page.getByText("已等待 1 秒").waitFor();
  await page.keyboard.press("Escape");
  await press(page, "识别开单");
  expect(await page.getByLabel("下单说明").inputValue()).toBe("周五下午取");
  await press(page, "开始识别");

  // One file of the two is read; the other says why not.
  await page.getByText(/^坏了\.pdf：/).waitFor();
  await page.getByLabel("第 1 行数量").fill("25");
  await page.keyboard.press("Escape");
  await press(page, "取消");
  expect(await page.getByLabel("第 1 行数量").inputValue()).toBe("25");
  await page.keyboard.press("Escape");
  await press(page, "放弃并关闭");
  await press(page, "识别开单");
  await page.getByRole("button", { name: "选择文件" }).waitFor();
  expect(await page.getByLabel("下单说明").inputValue()).toBe("");
});

test("whoever has to sign in again goes on with the order as it was checked", async () => {
  const { page, service } = await openCloudShop();
  await readFiles(page, documentOf("木牌.pdf", "客户：蓝天设计院", "定做木牌|双面|3个|12.50"));
  await page.getByLabel("第 1 行数量").fill("7");
  service.revokeSessions();
  await synchronise(page);
  const question = page.getByRole("dialog", { name: "登录已失效" });
  await question.getByLabel("登录密码").fill(DEMO_ACCOUNTS.neighbour.password);
  await page.keyboard.press("Enter");
  await question.waitFor({ state: "detached" });
  await page.getByText("合计 87.50 元").waitFor();
  await tick(page, "我已核对客户名称", "我已核对每行数量", "我已核对单价与合计金额");
  await press(page, "带入开单（我确认后再保存）");
  await page.getByText("已带入 1 项开单草稿").waitFor();
});

test("staff open orders with files too, and see no cost", async () => {
  const { page } = await openCloudShop({ products: GOODS }, DEMO_ACCOUNTS.clerk);
  await readFiles(
    page,
    documentOf("桌牌.pdf", "会议桌牌|双面|3个|12.50", "客户：无名小店，地址请看下面这一行，谢谢老板帮忙安排一下"),
  );
  await page.getByText("合计 37.50 元").waitFor();
  await press(page, "查看细节");
  expect(await page.locator(".extract").innerText()).not.toMatch(/成本|毛利/);
});
