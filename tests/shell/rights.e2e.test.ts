import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import { auditEntry } from "../../app/renderer/core/records/samples/audit";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { account, expense, income } from "../../app/renderer/core/records/samples/money";
import { order, orderItem } from "../../app/renderer/core/records/samples/order";
import { product } from "../../app/renderer/core/records/samples/product";
import { purchase } from "../../app/renderer/core/records/samples/purchasing";
import { quote, quoteItem } from "../../app/renderer/core/records/samples/quote";
import type { CapKey } from "../../app/renderer/core/vocabulary";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { press } from "../support/pageSteps";

const date = todayDate();
const businessDate = `${date} 09:00`;
const items = [orderItem({ name: "名片", cost: 41.37, performance: 7.77 })];
const paid = {
  businessDate,
  customerId: "c1",
  customerName: "启明小学",
  customerPhone: "13800138000",
  totalAmount: 1111.11,
  receivedAmount: 1000,
  unpaidAmount: 111.11,
};
const sale = (id: string) => order({ id, code: id, ...paid, costAmount: 41.37, perfAmount: 7.77, items });
const limit = { label: "信用额度", from: "0.00", to: "7654.32" };
const SHOP = {
  orders: [sale("GD1"), sale("GD2"), order({ id: "GD3", businessDate, customerName: "启明小学", unpaidAmount: 9000 })],
  customers: [customer({ id: "c1", name: "启明小学", phone: "13800138000", creditLimit: 7654.32 })],
  products: [product({ id: "p1", code: "A1", name: "名片", cost: 41.37 })],
  expenses: [expense({ date, amount: 2468.13 })],
  incomes: [income({ date, amount: 1357.91 })],
  purchases: [purchase({ date, totalAmount: 9753.57, unpaidAmount: 9753.57 })],
  accounts: [account({ openingBalance: 3579.13 })],
  auditLogs: [
    auditEntry({ id: "l1", at: `${date} 09:00:00`, entity: "expense", summary: "登记支出「房租」2,468.13 元" }),
    auditEntry({
      id: "l2",
      at: `${date} 09:00:00`,
      entity: "customer",
      summary: "信用额度 0.00 → 7654.32",
      changes: [limit],
    }),
  ],
};

/** What stands for nothing else in this shop. */
const FIGURES: Readonly<Record<string, RegExp>> = {
  turnover: /2,222\.22|2,000\.00/,
  cost: /41\.37|82\.74/,
  commission: /7\.77|15\.54/,
  phone: /13800138000/,
  "credit limit": /7,?654\.32/,
  expense: /2,468\.13/,
  income: /1,357\.91/,
  purchase: /9,753\.57/,
  balance: /3,579\.13/,
};

async function openAsClerk(caps: CapKey[], shop: Parameters<typeof openLedger>[0]) {
  const clerk = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...clerk, name: "小林", role: "staff", phone: "", remark: "", active: true, caps },
  });
  const { page } = await openLedger({ ...shop, users: [user] });
  await signIn(page, clerk);
  return page;
}

test.each<[CapKey[], told: string[]]>([
  [["deleteRecords"], []],
  [["viewReports", "viewProfit", "viewExpenses"], ["expense"]],
  [["viewReceivables", "viewAudit", "viewCustomers"], ["phone"]],
  [["viewInvoices", "viewIncomes", "manageProducts"], ["income"]],
  [
    ["viewCustomers", "viewProfit", "viewAudit", "viewCost", "manageProducts"],
    ["cost", "phone", "credit limit"],
  ],
])("of all the shop's figures the menu's pages tell staff with the rights %j: %j", async (caps, told) => {
  const page = await openAsClerk(caps, SHOP);
  const menu = page.getByRole("navigation", { name: "页面导航" }).getByRole("button");
  let text = "";
  for (let index = 0; index < (await menu.count()); index++) {
    const title = ((await menu.nth(index).innerText()).match(/^[^\n]+/) ?? [""])[0];
    await menu.nth(index).click();
    await page.getByRole("heading", { name: title, exact: true }).waitFor();
    await page.getByRole("status", { name: "页面加载中" }).waitFor({ state: "detached" });
    const row = page.locator("main tbody tr").first();
    if (await row.count()) await row.click({ position: { x: 5, y: 5 } });
    text += await page.locator("main").innerText();
  }
  expect(Object.keys(FIGURES).filter((figure) => FIGURES[figure]?.test(text))).toEqual(told);
});

test("staff without the customers' archive change an order and a quote without seeing or losing the phone", async () => {
  const party = { customerId: "c1", customerName: "启明小学", contact: "" };
  const lines = [orderItem({ name: "展架", price: 60, amount: 60 })];
  const sums = { items: lines, grossAmount: 60, totalAmount: 60, receivedAmount: 60, status: "paid" } as const;
  const page = await openAsClerk(["viewAudit"], {
    customers: SHOP.customers,
    orders: [order({ id: "GD1", businessDate, ...party, ...sums, customerPhone: "13800138000" })],
    quotes: [quote({ id: "BJ1", ...party, phone: "13800138000", items: [quoteItem({ name: "画册", price: 5 })] })],
  });
  const phone = page.getByLabel("联系电话");
  const shown = () => page.locator("main").innerText();

  await openMenu(page, "账目单据");
  await press(page, "预览");
  await page.getByText("本单联络：").first().waitFor();
  expect(await shown()).not.toContain("13800138000");
  await press(page, "修改单据");
  expect(await phone.inputValue()).toBe("");
  // Somebody begins to write a number, and leaves it.
  await phone.fill("139");
  await phone.fill("");
  await page.getByLabel("制作任务").fill("校刊");
  await page.getByRole("button", { name: "记账并保存" }).first().click();
  await expect
    .poll(() => readRecords(page, "orders"))
    .toMatchObject([{ taskName: "校刊", customerPhone: "13800138000" }]);

  await openMenu(page, "客户报价");
  await press(page, "修改");
  expect(await phone.inputValue()).toBe("");
  await page.getByLabel("报价标题").fill("画册报价");
  await press(page, "生成报价预览");
  await page.getByRole("button", { name: "修改报价" }).waitFor();
  expect(await shown()).not.toContain("13800138000");
  expect(await readRecords(page, "quotes")).toMatchObject([{ title: "画册报价", phone: "13800138000" }]);
});
