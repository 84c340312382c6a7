import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, nowDateTime, todayDate } from "../../app/renderer/core/basics/dates";
import type { Account } from "../../app/renderer/core/records/money";
import type { Order } from "../../app/renderer/core/records/order";
import { account } from "../../app/renderer/core/records/samples/money";
import { order, orderItem, payment, refund } from "../../app/renderer/core/records/samples/order";
import { UNASSIGNED_ACCOUNT_ID } from "../../app/renderer/core/vocabulary";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

const businessDate = addDays(todayDate(), -3);
const drawer = account({ id: "drawer", name: "现金抽屉" });
const wechat = account({ id: "wechat", name: "微信零钱", kind: "wechat", sortOrder: 2 });
const countedToday = { openingDate: todayDate(), updatedAt: nowDateTime() };
const sums = { items: [orderItem({ name: "展架", price: 60, amount: 60 })], grossAmount: 60, totalAmount: 60 };
const old = order({ ...sums, businessDate, importedAt: `${businessDate} 09:00:00`, payMethod: "无", accountId: "" });
const paid = { ...old, receivedAmount: 60, status: "paid", payMethod: "现金", accountId: "drawer" } as const;

async function openOrders(page: Page) {
  await openMenu(page, "账目单据");
  await page.getByText("全部", { exact: true }).click();
}

test("a balance that was counted stays as it is while old orders are corrected, unless money moves now", async () => {
  const today = { date: todayDate(), createdAt: `${todayDate()} 23:59:59` };
  const payments = [
    payment({ id: "p1", amount: 60, accountId: "drawer", date: businessDate }),
    payment({ id: "p2", amount: 20, accountId: "wechat", ...today }),
  ];
  const orders = [
    { ...paid, id: "o1", code: "GD1" },
    { ...paid, id: "o2", code: "GD2", receivedAmount: 80, payments },
    { ...old, id: "o3", code: "GD3", unpaidAmount: 60, status: "unpaid" as const },
  ];
  // 500.00 were in the drawer, 120.00 of them known.
  const accounts = [
    { ...drawer, openingBalance: 380, ...countedToday },
    { ...wechat, openingBalance: 90, ...countedToday },
  ];
  const { page, owner } = await openLedger({ orders, accounts });
  await signIn(page, owner);
  const openings = async () =>
    Object.fromEntries((await readRecords<Account>(page, "accounts")).map((each) => [each.id, each.openingBalance]));

  await openOrders(page);
  await rowOf(page, "GD1").getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("实价").fill("45");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await page.getByText("这笔钱是填账户余额以前收的，账户余额不会跟着少").waitFor();
  await page.getByRole("button", { name: "当初就没收到" }).click();
  await page.getByText("单据 GD1 已更新").waitFor();
  expect(await page.getByText(/账上已减|应退客户/).count()).toBe(0);
  expect(await openings()).toMatchObject({ drawer: 395 });

  await openOrders(page);
  await rowOf(page, "GD2").getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "删除" }).click();
  await page.getByLabel(/^删除理由/).fill("重复录入");
  await page.getByText("账户余额会跟着变：「微信零钱」少 20.00。").waitFor();
  await page.getByRole("button", { name: "确认删除" }).click();
  await page.getByText("单据 GD2 已删除").waitFor();
  expect(await openings()).toMatchObject({ drawer: 455 });

  await rowOf(page, "GD3").getByRole("button", { name: "收款" }).click();
  await page.getByRole("button", { name: "确认收款" }).click();
  await page.getByText("已登记收款 60.00").last().waitFor();
  expect(await openings()).toMatchObject({ drawer: 455, wechat: 90 });
  const stored = await readRecords<Order>(page, "orders");
  expect(stored.find(({ id }) => id === "o3")?.payments).toMatchObject([{ date: todayDate(), amount: 60 }]);

  // What goes back now leaves the old day as it was.
  await page.keyboard.press("Escape");
  await openOrders(page);
  await rowOf(page, "GD3").getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("实价").fill("45");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await page.getByRole("button", { name: "现在退给客户" }).click();
  await page.getByText("已登记今天的退款 15.00 元").waitFor();
  expect(await openings()).toMatchObject({ drawer: 455, wechat: 90 });
  const refunded = (await readRecords<Order>(page, "orders")).find(({ id }) => id === "o3");
  expect(refunded).toMatchObject({
    ...{ totalAmount: 45, receivedAmount: 60, unpaidAmount: 0 },
    refunds: [{ date: todayDate(), amount: 15 }],
  });

  // Once more: what went back before is no longer there.
  await openOrders(page);
  await rowOf(page, "GD3").getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("实价").fill("40");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await page.getByText("本单原来已收 45.00 元，保存后是 40.00 元").waitFor();
});

test("staff take money out of their own orders of the day alone, without a say in opening balances", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true });
  const accounts = [{ ...drawer, openingBalance: 380, ...countedToday }];
  const entered = { operatorId: user.id, operatorName: user.name, createdAt: nowDateTime() };
  const orders = [
    { ...paid, id: "o1", code: "GD1" },
    { ...paid, ...entered, id: "o2", code: "GD2" },
  ];
  const { page } = await openLedger({ users: [user], orders, accounts });
  await signIn(page, staff);
  const lowerPrice = async (code: string) => {
    await openOrders(page);
    await rowOf(page, code).getByRole("button", { name: "修改", exact: true }).click();
    await page.getByLabel("实价").fill("45");
    await page.getByRole("button", { name: "记账并保存" }).last().click();
  };
  await lowerPrice("GD2");
  await page.getByRole("button", { name: "减少并保存" }).click();
  await page.getByText("「现金抽屉」少 15.00。").waitFor();
  const counted = (await readRecords<Account>(page, "accounts")).find(({ id }) => id === "drawer");
  expect(counted?.openingBalance).toBe(380);

  await lowerPrice("GD1");
  await page.getByText("减少已收需店长操作").first().waitFor();
});

test("all money of an old order can be given an account, and a return as well", async () => {
  const items = [orderItem({ name: "展架", price: -70, amount: -70 })];
  const back = { ...old, items, grossAmount: -70, totalAmount: -70, unpaidAmount: 0, status: "paid" } as const;
  const payments = [
    payment({ id: "p1", amount: 40, accountId: UNASSIGNED_ACCOUNT_ID, payMethod: "无" }),
    payment({ id: "p2", amount: 20, accountId: "drawer", payMethod: "现金" }),
  ];
  const orders = [
    { ...back, id: "o1", code: "GD1", refundedAmount: 70, refunds: [refund({ amount: 70, accountId: "" })] },
    { ...paid, id: "o2", code: "GD2", payments },
    { ...old, id: "o3", code: "GD3", unpaidAmount: 60, status: "unpaid" as const },
  ];
  const { page, owner } = await openLedger({ orders, accounts: [drawer, wechat] });
  await signIn(page, owner);
  const edit = async (code: string) => {
    await openOrders(page);
    await rowOf(page, code).getByRole("button", { name: "修改", exact: true }).click();
  };
  const stored = async (id: string) => (await readRecords<Order>(page, "orders")).find((each) => each.id === id);

  await edit("GD1");
  await page.getByLabel("结算方式").selectOption("现金");
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText("单据 GD1 已更新").waitFor();
  expect(await stored("o1")).toMatchObject({ totalAmount: -70, accountId: "drawer", unpaidAmount: 0 });

  await edit("GD2");
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByLabel("这笔钱的账户").selectOption("wechat");
  await page.getByRole("button", { name: "选好了，保存" }).click();
  await page.getByText("单据 GD2 已更新").waitFor();
  expect((await stored("o2"))?.payments).toMatchObject([{ accountId: "wechat" }, { accountId: "drawer" }]);

  // Nobody has said how this money came: it would lie on no account.
  await edit("GD3");
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByText("请先选「结算方式」").first().waitFor();
  expect(await stored("o3")).toMatchObject({ receivedAmount: 0 });
});
