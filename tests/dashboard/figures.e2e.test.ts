import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import type { Account } from "../../app/renderer/core/records/money";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { expense, income } from "../../app/renderer/core/records/samples/money";
import { order } from "../../app/renderer/core/records/samples/order";
import { purchase } from "../../app/renderer/core/records/samples/purchasing";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { fill } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn, writeRecords } from "../support/localLedger";

const dialogOf = (page: Page) => page.getByRole("dialog");
const press = (page: Page, name: string) => dialogOf(page).getByRole("button", { name }).click();
const rowOf = (page: Page, text: string) => page.locator(".records tbody tr", { hasText: text }).last();

interface Sale {
  customer: string;
  goods: string;
  qty: string;
  price: string;
}

/** Types an order of one line; how it is paid is left to the caller. */
async function typeOrder(page: Page, sale: Sale) {
  await openMenu(page, "记账开单");
  await page.getByText(/^GD\d{10}$/).waitFor();
  await page.getByRole("combobox", { name: "客户单位" }).fill(sale.customer);
  await page.getByLabel("经营项目").fill(sale.goods);
  await page.getByLabel("计量明细").fill(sale.qty);
  await page.getByLabel("实价").fill(sale.price);
}

async function saveOrder(page: Page, button: string) {
  await page.getByRole("button", { name: button }).last().click();
  await page
    .getByText(/^开单成功/)
    .last()
    .waitFor();
}

test("after a day of sales, refunds and payments in parts every page shows the same sums", async () => {
  const school = customer({ id: "school", name: "启明小学", discountRate: 95 });
  const builder = customer({ id: "builder", name: "恒达建筑" });
  const { page, owner } = await openLedger({ customers: [school, builder] });
  const accounts = await readRecords<Account>(page, "accounts");
  const idOf = (name: string) => accounts.find((account) => account.name === name)?.id;
  const date = todayDate();
  const [wechat, alipay, bank] = [idOf("微信零钱"), idOf("支付宝"), idOf("对公账户")];
  await writeRecords(page, "expenses", [
    expense({ date, amount: 86.4, accountId: wechat }),
    expense({ id: "owed", date, amount: 1200.5, accountId: bank, settled: false }),
  ]);
  await writeRecords(page, "incomes", [income({ date, amount: 35.5, accountId: alipay })]);
  await writeRecords(page, "purchases", [
    purchase({ date, totalAmount: 155, paidAmount: 100, unpaidAmount: 55, accountId: bank }),
  ]);
  await page.reload();
  await signIn(page, owner);

  await openMenu(page, "客户档案");
  await rowOf(page, "启明小学").getByRole("button", { name: "预存" }).click();
  await fill(page, "金额", "200");
  await press(page, "确认充值");
  await page.getByText("充值 200.00 元已登记").waitFor();

  // 129.67 after the discount, of which 79.67 stay open.
  await typeOrder(page, { customer: "启明小学", goods: "开学海报", qty: "3", price: "45.5" });
  await page.getByRole("textbox", { name: /^已收金额/ }).fill("50");
  await saveOrder(page, "收款并保存");
  // 86.45, all of it paid in advance.
  await typeOrder(page, { customer: "启明小学", goods: "楼道海报", qty: "2", price: "45.5" });
  await page.getByRole("button", { name: "全部抵扣" }).click();
  await saveOrder(page, "收款并保存");
  await typeOrder(page, { customer: "恒达建筑", goods: "标书打印", qty: "10", price: "38.8" });
  await saveOrder(page, "记账并保存");

  await openMenu(page, "账目单据");
  await rowOf(page, "标书打印").getByRole("button", { name: "收款" }).click();
  await fill(page, "本次结算金额（客户实付）", "188");
  await dialogOf(page).getByLabel("结算方式").selectOption("银行转账");
  await dialogOf(page)
    .getByLabel("收款账户")
    .selectOption(alipay ?? "");
  await press(page, "算欠款");
  await press(page, "确认收款");
  await dialogOf(page).getByText("剩余未结").waitFor();
  await page.keyboard.press("Escape");
  await rowOf(page, "楼道海报").getByRole("button", { name: "更多" }).click();
  await press(page, "退款");
  await fill(page, "本次退款金额", "20");
  await dialogOf(page).getByLabel("退款方式").selectOption("现金");
  await press(page, "确认退款");
  await page.getByText("已登记退款 20.00").waitFor();

  await openMenu(page, "应收账款");
  await rowOf(page, "恒达建筑").getByRole("button", { name: "明细" }).click();
  await rowOf(page, "标书打印").getByRole("button", { name: "核销" }).click();
  await fill(page, "核销金额", "50");
  await fill(page, "核销原因", "质量争议");
  await press(page, "确认核销");
  await page.getByText("已核销 50.00，未结 150.00").waitFor();

  await openMenu(page, "开票台账");
  await rowOf(page, "恒达建筑").getByRole("button", { name: "去开票" }).click();
  await dialogOf(page).getByLabel("开票状态").selectOption("已开票");
  await fill(page, "发票号码", "24110001");
  await press(page, "保存开票信息");
  await page.getByText("的开票信息已保存").waitFor();

  const [sold, received, owed] = ["604.12", "304.45", "229.67"];
  for (const [menu, label, sums] of [
    ["营业概览", "今日经营数据", [sold, received, owed]],
    ["账目单据", "单据汇总", [sold, received, owed]],
    ["应收账款", "应收汇总", [owed]],
    ["客户档案", "客户汇总", [owed]],
    ["统计报表", "经营汇总", [sold, received, owed, "1,286.90"]],
    ["开票台账", "开票汇总", ["388.00"]],
    // 250 by WeChat without the expense, 35.50, 188 without the paid purchase, and the refund from the drawer
    ["资金账户", "资金汇总", ["267.10", "473.50", "206.40"]],
  ] as const) {
    await openMenu(page, menu);
    const text = page.getByRole("group", { name: label });
    for (const sum of sums) await expect.poll(() => text.innerText(), { message: `${menu} ${sum}` }).toContain(sum);
  }
  for (const [account, balance] of [
    ["现金抽屉", "-20.00"],
    ["微信零钱", "163.60"],
    ["支付宝", "223.50"], // where the 188 were collected, though by transfer
    ["对公账户", "-100.00"],
  ] as const) {
    expect(await page.locator(".records tbody tr", { hasText: account }).first().innerText()).toContain(balance);
  }

  await openMenu(page, "营业概览");
  await page.getByText("70.00）").waitFor();
  await openMenu(page, "客户档案");
  expect(await rowOf(page, "启明小学").innerText()).toMatch(/216\.12\s+79\.67\s+113\.55/);
  await openMenu(page, "应收账款");
  await rowOf(page, "恒达建筑").getByRole("button", { name: "对账单" }).click();
  await page.getByText("（大写：壹佰伍拾元整）").waitFor();

  await page.getByRole("button", { name: "助手" }).last().click();
  for (const [question, answer] of [
    ["本月退款多少钱", "已退款合计 20.00"],
    // Of the orders of the question before, none is open.
    ["启明小学欠多少", "未结合计 79.67"],
    ["本月开票多少", "开票金额合计 388.00"],
  ] as const) {
    await page.getByRole("textbox", { name: /发消息/ }).fill(question);
    // It is there once the last answer has been told to its end.
    await page.getByRole("button", { name: "发送" }).click();
    await page.getByText(answer).last().waitFor();
  }
});

test("the dashboard leads a clerk to no page that their rights close", async () => {
  const login = { username: "13800000009", password: "lin-2025" };
  const clerk = await buildLocalUser({
    ...{ ...login, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["viewRevenue"] },
  });
  const businessDate = `${todayDate()} 09:00`;
  const { page } = await openLedger({
    users: [clerk],
    orders: [
      order({ businessDate, operatorId: clerk.id, totalAmount: 90, unpaidAmount: 90 }),
      order({ id: "other", businessDate, operatorId: "boss", receivedAmount: 10, unpaidAmount: 0 }),
    ],
  });
  await signIn(page, login);
  await page.getByText("本月绩效").waitFor();
  await page.getByText("你本月经手 1 单", { exact: true }).waitFor();
  const links = page.locator("main").getByRole("button", { name: /去对账|看报表|^全部 ›/ });
  expect(await links.count()).toBe(0);
  expect(await page.getByRole("button", { name: "单据待审核" }).count()).toBe(0);
  await page.getByRole("button", { name: "客户待收款" }).click();
  await page.getByRole("heading", { name: "账目单据" }).waitFor();
  await page.getByText("合计（1 张）").waitFor();
});
