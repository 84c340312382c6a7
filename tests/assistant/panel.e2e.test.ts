import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, todayDate } from "../../app/renderer/core/basics/dates";
import type { Account } from "../../app/renderer/core/records/money";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { account } from "../../app/renderer/core/records/samples/money";
import { order } from "../../app/renderer/core/records/samples/order";
import { product } from "../../app/renderer/core/records/samples/product";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { TRIAL_PLAY } from "../../tools/service/sampleTurns";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { openCloudShop, openComputer, synchronise } from "../support/cloudShop";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { press } from "../support/pageSteps";

const SHOP = {
  customers: [customer({ id: "cus_1", name: "启明小学" }), customer({ id: "cus_2", name: "晨光文化" })],
  products: [product({ id: "prd_1", name: "无纺布袋", category: "礼品", unit: "个", price: 6.5, spec: "35cm" })],
  orders: [order({ customerId: "cus_1", customerName: "启明小学", totalAmount: 300, unpaidAmount: 300 })],
};

const panel = (page: Page) => page.getByRole("dialog", { name: "Wrenna · 店内助手" });
const openPanel = (page: Page) => page.getByRole("button", { name: "打开Wrenna助手" }).click();
const input = (page: Page) => panel(page).getByLabel(/给Wrenna发消息/);

/** Sends a question as soon as the last one is answered. */
async function say(page: Page, text: string) {
  await input(page).fill(text);
  await panel(page).getByRole("button", { name: "发送" }).waitFor();
  await page.keyboard.press("Enter");
}

async function openShop(records: Parameters<typeof openLedger>[0] = SHOP) {
  const { page, owner } = await openLedger(records);
  await signIn(page, owner);
  return page;
}

test("an order asked for in words is checked, handed to order entry, corrected and saved by the user alone", async () => {
  const page = await openShop();
  await page.getByRole("button", { name: /助手/ }).last().click();
  await say(page, "给启明小学做20个无纺布袋");
  await panel(page).getByText("130.00").first().waitFor();
  expect(await readRecords(page, "orders")).toHaveLength(1);

  await say(page, "客户改成晨光文化");
  await panel(page)
    .getByText(/这张草稿已被后续修改替代/)
    .waitFor();
  await panel(page)
    .getByRole("button", { name: /带入开单/ })
    .click();
  await panel(page).waitFor({ state: "hidden" });
  const name = page.getByRole("combobox", { name: "客户单位" });
  await expect.poll(() => name.inputValue()).toBe("晨光文化");

  // What is typed there by now is not replaced without a question.
  await openPanel(page);
  await panel(page)
    .getByRole("button", { name: /带入开单/ })
    .click();
  await page
    .getByRole("dialog", { name: "开单页上还有一张没保存的单据" })
    .getByRole("button", { name: "取消" })
    .click();
  await page.keyboard.press("Escape");
  await panel(page).waitFor({ state: "hidden" });
  await page.getByRole("button", { name: "记账并保存" }).first().click();
  await page.getByText(/^开单成功 GD/).waitFor();
  const orders = await readRecords(page, "orders");
  expect(orders).toHaveLength(2);
  expect(orders).toContainEqual(
    expect.objectContaining({
      customerName: "晨光文化",
      totalAmount: 130,
      items: [expect.objectContaining({ qty: 20 })],
    }),
  );

  // A correction of what is saved by now makes no second order.
  await openPanel(page);
  await say(page, "客户改成启明小学");
  await panel(page).getByText("上一张草稿已经带入开单页").waitFor();
});

test("a sum for several orders is shared out under the receivables, and its card knows when it is booked", async () => {
  const orders = ["2025-03-01", "2025-03-02"].map((businessDate) =>
    order({ id: businessDate, businessDate, customerName: "启明小学", totalAmount: 80, unpaidAmount: 80 }),
  );
  const page = await openShop({ ...SHOP, orders });
  await openPanel(page);
  await say(page, "启明小学银行转了130");
  await panel(page).getByRole("button", { name: "核对各单并收款" }).click();
  await page.getByText("收后还欠 30.00").waitFor();
  await page.getByRole("button", { name: "确认收款" }).click();
  await page.getByText("已登记收款 130.00，共 2 张单").waitFor();
  await openPanel(page);
  await panel(page).getByRole("button", { name: "已登记收款" }).waitFor();
  expect(await readRecords(page, "orders")).toMatchObject([80, 50].map((receivedAmount) => ({ receivedAmount })));
});

test("an order that was handed over, left and handed over again keeps its open points and is saved once", async () => {
  const page = await openShop();
  const take = async () => {
    await panel(page)
      .getByRole("button", { name: /带入开单/ })
      .click();
    await panel(page).waitFor({ state: "hidden" });
  };
  await openPanel(page);
  await say(page, "给启明小学做20个无纺布袋，现金付了50，微信付了20");
  await take();
  await openMenu(page, "营业概览");
  await page.getByRole("button", { name: "放弃并离开" }).click();
  await openPanel(page);
  await take();
  await page.getByText("微信的 20.00 元，请保存后到「账目单据」收。").waitFor();
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByText(/^开单成功 GD/).waitFor();
  await openMenu(page, "营业概览");
  await openMenu(page, "记账开单");
  await page.getByText(/^GD\d{10}$/).waitFor();
  expect(await page.getByRole("dialog", { name: "恢复草稿" }).count()).toBe(0);
});

test("an expense is booked once from its card, and the conversation goes on", async () => {
  const page = await openShop();
  await openPanel(page);
  await say(page, "交了电费326元");
  const payee = panel(page).getByLabel("收款方");
  await payee.fill("市供电公司");
  await panel(page).getByRole("button", { name: "确认记账" }).dblclick();
  await panel(page)
    .getByText(/^已记账：水电费 326.00 元/)
    .waitFor();
  expect(await readRecords(page, "expenses")).toMatchObject([{ amount: 326, payee: "市供电公司" }]);

  await say(page, "客人赊账怎么记");
  await panel(page)
    .getByRole("button", { name: /带我去「记账开单/ })
    .click();
  await page.locator(".assistant-hint").waitFor();
  expect(await page.locator(".assistant-hint").textContent()).toContain("记账并保存");
});

test("a half-typed order is not taken away by an answer, nor what is being typed by a suggestion", async () => {
  const page = await openShop();
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("启明小学");
  await openPanel(page);
  await say(page, "打开应收账款");
  await panel(page)
    .getByText(/^做了一部分：当前页面还有没保存的内容/)
    .waitFor();
  expect(await page.getByRole("heading", { name: "记账开单" }).count()).toBe(1);

  await input(page).fill("明天要交的");
  await panel(page).locator(".try .chip").first().click();
  await panel(page).locator(".asked").nth(1).waitFor();
  expect(await input(page).inputValue()).toBe("明天要交的");
  await panel(page).getByRole("button", { name: "新对话" }).click();
  await page.getByRole("dialog", { name: "开新对话？" }).getByText("输入框里还有没发出去的文字").waitFor();
});

test("money that was there before its account was counted leaves the balance as it is", async () => {
  const orders = SHOP.orders.map((each) => ({ ...each, businessDate: addDays(todayDate(), -9) }));
  const drawer = account({
    id: "drawer",
    name: "现金抽屉",
    openingBalance: 500,
    openingDate: addDays(todayDate(), -1),
    updatedAt: `${addDays(todayDate(), -1)} 20:00:00`,
  });
  const page = await openShop({ ...SHOP, orders, accounts: [drawer] });
  await openPanel(page);
  await say(page, "收到启明小学100，现金");
  await panel(page).getByRole("textbox", { name: "到账日期" }).fill(addDays(todayDate(), -5));
  await panel(page).getByRole("button", { name: "确认收款" }).click();
  await panel(page).getByText("已登记收款：").waitFor();
  const accounts = await readRecords<Account>(page, "accounts");
  expect(accounts.find(({ id }) => id === "drawer")?.openingBalance).toBe(400);
});

test("that this edition answers by itself is said above the first answer only", async () => {
  const page = await openShop();
  await openPanel(page);
  await say(page, "怎么登记客人付的欠款？");
  await panel(page).getByText("点「确认收款」").waitFor();
  await say(page, "怎么备份数据？");
  await panel(page)
    .getByText(/^本机回答$/)
    .waitFor();
  expect(await panel(page).getByText("本地版不联网").count()).toBe(1);
});

test("staff learn nothing from the assistant that the pages hide from them", async () => {
  const clerk = { username: "xiaolin", password: "front-desk-1" };
  const staff = await buildLocalUser({
    ...{ ...clerk, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["viewInvoices"] },
  });
  const { page } = await openLedger({ ...SHOP, users: [staff] });
  await signIn(page, clerk);
  await openPanel(page);
  for (const question of ["这个月净利润是多少", "现金抽屉余额多少"]) {
    await say(page, question);
    await panel(page)
      .getByText(/当前账号没有「/)
      .last()
      .waitFor();
    expect(await panel(page).locator(".asked").last().textContent()).toBe(question);
  }
  // What the help offers to everybody is told to everybody.
  await say(page, "怎么收款、登记客人付的欠款？");
  await panel(page).getByText("点「确认收款」").waitFor();
  await say(page, "把启明小学的折扣改成五折");
  await expect
    .poll(() =>
      panel(page)
        .getByText(/当前账号没有「/)
        .count(),
    )
    .toBe(3);
});

test("a stop only stops; an answer that comes after a sign-out reaches nobody, and the next user finds an empty conversation", async () => {
  const { page, service } = await openCloudShop();
  const token = { type: "token" as const, text: "利润是 8000 元。" };
  service.playHarness({ events: [token, token, { type: "done", result: {} }], paceMs: 1500 });
  await openPanel(page);
  await say(page, "对比一下这个月和上个月的支出");
  await input(page).fill("下一个问题");
  await panel(page).getByRole("button", { name: "停止" }).click();
  await panel(page).getByText("已停止这次任务。").first().waitFor();
  expect(await input(page).inputValue()).toBe("下一个问题");

  await say(page, "对比一下这个月和上个月的利润");
  await panel(page).getByRole("button", { name: "停止" }).waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "退出登录" }).click();

  await page.getByLabel("手机号或邮箱").fill(DEMO_ACCOUNTS.owner.account);
  await page.getByLabel("登录密码").fill(DEMO_ACCOUNTS.owner.password);
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: /高新店/ }).click();
  await page.getByRole("heading", { name: "营业概览" }).waitFor();
  await openPanel(page);
  await panel(page).getByText("老板，我是店里的AI助手Wrenna").waitFor();
  await new Promise((resolve) => setTimeout(resolve, 4500));
  expect(
    await panel(page)
      .getByText(/利润|上次对话/)
      .count(),
  ).toBe(0);
});

test("a conversation that no task of the service took part in is found again after a restart", async () => {
  const { page } = await openCloudShop();
  await openPanel(page);
  await say(page, "今天收了多少钱");
  await panel(page).getByText("今天还没收钱").waitFor();
  // The answer appears letter by letter: only a whole one is kept.
  await panel(page).getByRole("button", { name: "发送" }).waitFor();
  await page.reload();
  await openPanel(page);
  await panel(page).getByText("上次对话 · 3 条（仅本机文本）").waitFor();
  await panel(page).getByRole("button", { name: "继续" }).click();
  await panel(page).getByText("今天还没收钱").waitFor();
});

test("what the clerk had drafted waits for the owner, is left in order entry and taken up again, and is saved once", async () => {
  const { page, service, shopId } = await openCloudShop({}, DEMO_ACCOUNTS.clerk);
  service.playHarness({ ...TRIAL_PLAY, paceMs: 0 });
  const owner = await openComputer(service, DEMO_ACCOUNTS.owner);
  await openPanel(page);
  await say(page, "哪些客户欠款超过 5000");
  await page.getByText("当前账号没有查看该页面的权限").waitFor();
  expect(await page.getByRole("heading", { name: "营业概览" }).count()).toBe(1);

  await say(page, "给晨光开一张名片单");
  await panel(page)
    .getByText(/待店主复核/)
    .first()
    .waitFor();
  const confirm = panel(page).getByRole("button", { name: "确认并带入" });
  expect(await confirm.isDisabled()).toBe(true);
  await openMenu(owner.page, "审批复核");
  await owner.page.getByText(/^开单 · (.* · )?小林/).click();
  await synchronise(owner.page);
  await owner.page.getByText("名片 · 2 盒 · 单价 25.00，小计 50.00").waitFor();
  await press(owner.page, "批准");
  await synchronise(page);
  await page.getByText(/店主已批准，可以带入了/).waitFor();
  // Nor is it lost with the window.
  await page.reload();
  await openPanel(page);
  await panel(page).getByRole("button", { name: "查看" }).click();
  await panel(page).getByText("审批：已批准").first().waitFor();
  await panel(page).getByLabel("高危确认输入").fill("确认");
  await confirm.dblclick();
  await panel(page).waitFor({ state: "hidden" });

  await openMenu(page, "账目单据");
  await press(page, "放弃并离开");
  await openMenu(page, "记账开单");
  await press(page, "恢复");
  await page.getByRole("button", { name: "记账并保存" }).first().dblclick();
  await page.getByText(/^开单成功 GD/).waitFor();
  const saved = service.records({ shopId, entity: "orders" }).map(({ data }) => data);
  expect(saved).toMatchObject([{ customerName: "晨光文化传播有限公司", totalAmount: 50 }]);
  await owner.page.getByRole("tab", { name: "已结束" }).click();
  // On a busy computer the news of it may be late: the owner asks for it.
  const landed = async () => {
    await synchronise(owner.page);
    return owner.page.getByText(/已落库/).count();
  };
  await expect.poll(landed, { interval: 500 }).toBeGreaterThan(0);
});
