import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { servePage } from "../support/servePage";

let site: Awaited<ReturnType<typeof servePage>>;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [site, browser] = await Promise.all([servePage("tests/assistant/receipts"), launchChromium()]);
  page = await browser.newPage();
  await page.goto(site.url);
});
afterAll(async () => {
  await browser?.close();
  await site?.close();
});

/** A picture as a telephone takes it of its own screen. */
async function draw(body: string): Promise<string> {
  const screen = await browser.newPage({ viewport: { width: 390, height: 500 }, deviceScaleFactor: 2 });
  await screen.setContent(`<style>
    body { margin: 0; padding: 24px; background: #fff; font: 16px "Noto Sans CJK SC", sans-serif }
    h1 { text-align: center; font-size: 40px } p { text-align: center }
    dl { display: grid; grid-template-columns: 1fr auto; gap: 16px 0 } dd { margin: 0 } dt { color: #888 }
  </style>${body}`);
  const picture = await screen.screenshot();
  await screen.close();
  return picture.toString("base64");
}

const rows = (texts: Record<string, string>) =>
  `<dl>${Object.entries(texts)
    .map(([name, text]) => `<dt>${name}</dt><dd>${text}</dd>`)
    .join("")}</dl>`;

test.each([
  [
    "a transfer by chat",
    `<p>你已收款，资金已存入零钱</p><h1>¥1,480.00</h1>${rows({ 转账时间: "2026年12月30日 18:22:31", 收款时间: "2026年12月31日 09:03:12" })}`,
    { amount: 1480, date: "2026-12-31", payMethod: "微信", accountId: "wechat", selectedOrderId: "noodles" },
  ],
  [
    "an entry of a list of payments",
    `<p>启明小学</p><h1>+360.00</h1><p>交易成功</p>${rows({ 付款方式: "余额宝", 付款方: "启明小学", 创建时间: "2026-12-29 14:20:05" })}`,
    {
      amount: 360,
      date: "2026-12-29",
      payerName: "启明小学",
      payMethod: "支付宝",
      accountId: "alipay",
      selectedOrderId: "school",
    },
  ],
  [
    "a receipt of a bank",
    `<p>银行电子回单</p>${rows({ 付款人户名: "滨江设计院", 收款人户名: "晨光图文快印店", "金额（小写）": "￥5,600.00", 交易日期: "2026-12-30" })}`,
    {
      amount: 5600,
      date: "2026-12-30",
      payerName: "滨江设计院",
      payMethod: "银行转账",
      accountId: "bank",
      selectedOrderId: "institute",
    },
  ],
])("%s is read off its picture and finds its order", async (_, body, draft) => {
  const picture = await draw(body);
  const { paymentDraft } = await page.evaluate((picture) => window.analyze(picture, "payment"), picture);
  expect(paymentDraft).toMatchObject({ ...draft, unsure: [] });
});

test("a shop's receipt is read off its photograph; the name that nobody knows is to be checked", async () => {
  const picture = await draw(
    `<p>晨光文具店</p>${rows({ 日期: "2026-12-30 15:22", "A4复印纸 2 包": "36.00", 记号笔: "9.00", 合计: "45.00", 实收: "50.00", 找零: "5.00", 支付方式: "现金" })}`,
  );
  const { expenseDraft } = await page.evaluate((picture) => window.analyze(picture, "expense"), picture);
  expect(expenseDraft).toMatchObject({
    amount: 45,
    date: "2026-12-30",
    payee: "晨光文具店",
    category: "办公耗材",
    payMethod: "现金",
    accountId: "drawer",
    unsure: ["party"],
  });
});
