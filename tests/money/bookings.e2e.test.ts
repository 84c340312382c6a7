import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import type { Expense, Income } from "../../app/renderer/core/records/money";
import { account, expense, income } from "../../app/renderer/core/records/samples/money";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openCloudShop } from "../support/cloudShop";
import { press } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

const dialogOf = (page: Page) => page.getByRole("dialog");
const amountOf = (page: Page) => dialogOf(page).getByRole("textbox", { name: "金额", exact: true });
const sumsOf = (page: Page, name: string) => page.getByRole("group", { name }).innerText();

async function exportList(page: Page) {
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出 Excel" }).click();
  const file = new File([await readFile(await (await download).path())], "列表.xlsx");
  return (await readWorkbook(file))?.texts.flat() ?? [];
}

test("an expense is typed, refused while it is incomplete, booked once, and owed until it is paid", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openMenu(page, "日常支出");
  await page.getByRole("button", { name: "记一笔支出" }).click();
  await dialogOf(page).waitFor();
  await page.keyboard.type("1.2.3"); // the amount, though the day stands before it
  await press(page, "保存");
  await page.getByText("请填写大于 0 的支出金额").waitFor();
  // The field says it too, until it is mended; the cursor stands there.
  const refused = dialogOf(page).locator('.field[data-refusal="请填写大于 0 的支出金额"]');
  await refused.waitFor();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("1200。50");
  expect(await refused.count()).toBe(0);
  await dialogOf(page).getByLabel("收款方").fill("房东王先生");
  await dialogOf(page).locator("input[type=date]").fill("");
  await press(page, "保存");
  await page.getByText("请填写完整的日期，年份用四位数").waitFor();
  await dialogOf(page).locator("input[type=date]").fill(todayDate());
  await dialogOf(page).getByRole("button", { name: "保存" }).dblclick();
  await page.getByText("支出「房租 1,200.50」已记账").waitFor();
  const code = `ZC${todayDate().slice(2).replaceAll("-", "")}0001`;
  expect(await readRecords<Expense>(page, "expenses")).toMatchObject([{ code, amount: 1200.5, payee: "房东王先生" }]);

  await rowOf(page, "房东王先生").getByRole("button", { name: "编辑" }).click();
  await dialogOf(page).getByText("这笔钱已经付出去了").click();
  await press(page, "保存");
  await page.getByText("支出已更新").waitFor();
  await rowOf(page, "挂账未付").waitFor();
  expect(await sumsOf(page, "支出汇总")).toMatch(/挂账未付\s+1,200.50/);
  expect(await exportList(page)).toEqual(expect.arrayContaining([code, "挂账未付"]));
  await page.getByText("已导出 1 笔支出").waitFor();

  await rowOf(page, "房东王先生").getByRole("button", { name: "删除" }).click();
  await dialogOf(page).getByRole("button", { name: "确认删除" }).dblclick();
  await page.getByText("支出记录已删除").waitFor();
  await page.getByText("该区间还没有支出记录").waitFor();
});

test("incomes are listed by period, category and search, while their sums are those of the period", async () => {
  const date = todayDate();
  const incomes = Array.from({ length: 120 }, (_, index) =>
    income({ id: `i${index}`, date, amount: 1.1, category: index % 3 ? "废纸回收" : "其他", payer: `回收站${index}` }),
  );
  const earlier = income({ id: "old", date: "2020-01-05", amount: 9, payer: undefined });
  const { page, owner } = await openLedger({ incomes: [...incomes, earlier] });
  await signIn(page, owner);
  await openMenu(page, "其他收入");
  await page.getByText("已显示 100 / 120 笔收入").waitFor();
  expect(await page.locator(".bookings > .bar").innerText()).toMatch(/废纸回收\s*88.00\s*67%\s*其他\s*44.00\s*33%/);
  await page.getByLabel("筛选收入类别").selectOption("其他");
  await page.getByPlaceholder("搜索来源 / 备注 / 单号").fill("回收站11");
  await expect.poll(() => rowOf(page, "回收站").count()).toBe(3);
  expect(await sumsOf(page, "收入汇总")).toMatch(/132.00.*132.00.*141.00/s);

  await page.getByRole("button", { name: "记一笔收入" }).click();
  await amountOf(page).fill("12.5");
  await dialogOf(page).getByLabel("收款账户").selectOption("");
  await press(page, "保存");
  await page.getByText("请选择收款账户").waitFor();
  await dialogOf(page).getByLabel("收款账户").selectOption({ label: "现金抽屉 · 门店收银现金" });
  await press(page, "保存");
  await page.getByText("收入「废纸回收 12.50」已入账").waitFor();
  const stored = await readRecords<Income>(page, "incomes");
  expect(stored.find(({ amount }) => amount === 12.5)?.code).toMatch(/^SR\d{6}0001$/);
});

test("a page and a dialog that stay open overnight book in the morning on that day, and list it", async () => {
  const { page, owner } = await openLedger({
    expenses: [expense({ id: "rent", date: "2026-12-28", amount: 3000.5, settled: false })],
  });
  await page.clock.install({ time: new Date("2026-12-31T23:50:00+08:00") });
  await page.reload();
  await signIn(page, owner);
  await openMenu(page, "日常支出");
  await page.getByText("2026-12-01 至 2026-12-31").waitFor();
  await page.getByRole("button", { name: "记一笔支出" }).click();
  await page.clock.runFor("11:00");
  await page.getByText("2027-01-01 至 2027-01-01").waitFor();
  // Last month's rent is still to be paid.
  await page.getByText("其他日期还有 3,000.50 没付").waitFor();
  await amountOf(page).fill("7");
  await dialogOf(page).getByLabel("收款方").fill("早点铺");
  await press(page, "保存");
  await rowOf(page, "早点铺").waitFor();
  const stored = await readRecords<Expense>(page, "expenses");
  expect(stored.find(({ amount }) => amount === 7)).toMatchObject({
    date: "2027-01-01",
    code: expect.stringMatching(/^ZC270101/),
  });
});

test("Enter leads from the amount to the category, and an expense of another month is told where it went", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openMenu(page, "日常支出");
  await page.getByRole("button", { name: "记一笔支出" }).click();
  await dialogOf(page).locator("input[type=date]").fill("2020-11-28");
  await amountOf(page).fill("23");
  for (const key of ["Enter", "End", "Enter"]) await page.keyboard.press(key);
  await page.keyboard.type("顺丰快递");
  await press(page, "保存");
  await page.getByText("支出「其他 23.00」已记账。日期是 2020-11-28，列表现在没有显示这一天").waitFor();
});

test("a clerk who may see the expenses books and exports them, and deletes nothing", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const person = { ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true } as const;
  const user = await buildLocalUser({ ...person, caps: ["viewExpenses", "viewInvoices"] });
  const { page } = await openLedger({
    users: [user],
    accounts: [account({ active: false, name: "旧收款码" })],
    expenses: [expense({ date: todayDate(), amount: 80, accountId: "acc_1", category: "停车费" })],
  });
  await signIn(page, staff);
  const menu = await page.getByRole("navigation").innerText();
  expect(menu).toMatch(/日常支出.*开票台账/s);
  expect(menu).not.toMatch(/资金账户|其他收入/);
  await openMenu(page, "日常支出");
  await rowOf(page, "旧收款码").waitFor();
  expect(await page.getByRole("button", { name: "删除" }).count()).toBe(0);
  expect(await exportList(page)).toContain("停车费");

  // The record's own account and category stay, though neither is offered for new ones.
  await rowOf(page, "停车费").getByRole("button", { name: "编辑" }).click();
  expect(await dialogOf(page).getByLabel("付款账户").locator("option:checked").innerText()).toBe("旧收款码");
  await dialogOf(page).getByLabel("备注").fill("十二月");
  await press(page, "保存");
  await rowOf(page, "十二月").waitFor();
  expect(await readRecords(page, "expenses")).toMatchObject([{ accountId: "acc_1", category: "停车费", amount: 80 }]);
});

test("an expense that was changed on another computer is not overwritten, and what is typed stays", async () => {
  const stored = expense({ date: todayDate(), amount: 80, accountId: "acc_1" });
  const records = { accounts: [account()], expenses: [stored] };
  const { service, page, shopId, changeElsewhere } = await openCloudShop(records);
  await openMenu(page, "日常支出");
  await rowOf(page, "房东").getByRole("button", { name: "编辑" }).click();
  await dialogOf(page).getByLabel("备注").fill("十二月");
  changeElsewhere({ expenses: [{ ...stored, amount: 95 }] });
  await press(page, "保存");
  await page.getByText("另一台设备刚改过这条记录，已刷新为最新，请重新操作").waitFor();
  await expect.poll(() => amountOf(page).inputValue()).toBe("95");
  await press(page, "保存");
  await page.getByText("支出已更新").waitFor();
  expect(service.records({ shopId, entity: "expenses" })).toMatchObject([{ data: { amount: 95, remark: "十二月" } }]);
});

test("an expense that a colleague has just paid keeps that payment, and whoever paid it, too, reads what to do", async () => {
  const accounts = [account({ id: "drawer", name: "现金抽屉" }), account({ id: "wechat", name: "微信零钱" })];
  const owed = { ...expense({ date: todayDate(), amount: 90, accountId: "wechat" }), settled: false };
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ accounts, expenses: [owed] });
  await openMenu(page, "日常支出");
  await rowOf(page, "房东").getByRole("button", { name: "编辑" }).click();
  await dialogOf(page).getByText("这笔钱已经付出去了").click();
  const paid = { settled: true, accountId: "drawer", payMethod: "现金", paidBy: { id: "usr_2", name: "小林" } };
  changeElsewhere({ expenses: [{ ...owed, ...paid }] });
  await press(page, "保存");
  await page.getByText("小林刚付了 90.00（现金抽屉），你也付了，就另记一笔").waitFor();
  await press(page, "保存");
  await page.getByText("支出已更新").waitFor();
  expect(service.records({ shopId, entity: "expenses" })).toMatchObject([{ data: paid }]);
});

test("the next expense does not take the place of one that arrived unanswered", async () => {
  const { service, page, shopId } = await openCloudShop({ accounts: [account()] });
  await openMenu(page, "日常支出");
  await page.getByRole("button", { name: "记一笔支出" }).first().click();
  const type = async (amount: string, payee: string) => {
    await amountOf(page).fill(amount);
    await dialogOf(page).getByLabel("收款方").fill(payee);
  };
  await type("45", "中通快递");
  service.answerNext({ path: "/sync/push", drop: "after" });
  await press(page, "保存");
  await page.locator(".save-failure", { hasText: "结果未知，请核对后再试" }).waitFor();
  await page.getByRole("button", { name: "重试连接" }).press("Enter");
  await rowOf(page, "中通快递").waitFor();

  await type("380", "自来水公司");
  await press(page, "保存");
  await page.getByText(/^支出「.* 380.00」已记账/).waitFor();
  const stored = service.records({ shopId, entity: "expenses" }).map(({ data }) => data);
  expect(stored).toMatchObject([
    { amount: 45, payee: "中通快递" },
    { amount: 380, payee: "自来水公司" },
  ]);
  expect(new Set(stored.map((each) => each?.code)).size).toBe(2);
});
