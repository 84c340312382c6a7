/*
 * Checks that the balances of the accounts stay right while money is assigned, counted, searched
 * and collected, on one computer or on several. The tests act in the window and read the result
 * from the account table, the list of cash flows, or the stored records. Local ledgers serve where
 * one user is enough; where a colleague interferes, changes are made elsewhere and synchronised
 * before the test goes on. Amounts are chosen so that a wrong booking gives a different balance.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, todayDate } from "../../app/renderer/core/basics/dates";
import { keepBalance } from "../../app/renderer/core/countedMoney";
import type { Account } from "../../app/renderer/core/records/money";
import { customer, prepay } from "../../app/renderer/core/records/samples/customer";
import { account, expense } from "../../app/renderer/core/records/samples/money";
import { order, orderItem } from "../../app/renderer/core/records/samples/order";
import { purchase } from "../../app/renderer/core/records/samples/purchasing";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { openCloudShop, openComputer, synchronise } from "../support/cloudShop";
import { press } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";

/**
 * The page holds several such tables: the accounts come first and the cash flows last, and the two
 * helpers below rely on that.
 */
const tables = (page: Page) => page.locator(".accounts .list");
/**
 * Finds a row by any text in it, so the name must not occur in the row of another account.
 */
const rowOf = (page: Page, name: string) => tables(page).first().locator("tbody > tr", { hasText: name });
const flows = (page: Page) => tables(page).last().locator("tbody > tr");
const figures = (page: Page) => page.getByRole("group", { name: "资金汇总" }).innerText();

test("an account is opened with what lies in it, gets what was never assigned, and stays while money has moved", async () => {
  const today = todayDate();
  // An empty accountId means that the money was received, but not yet put on an account.
  const paid = { totalAmount: 50, receivedAmount: 50, businessDate: today, accountId: "" };
  const { page, owner } = await openLedger({
    orders: [order({ payMethod: "微信", customerName: "启明小学", ...paid })],
    purchases: [purchase({ date: today, totalAmount: 20, paidAmount: 20, payMethod: "月结挂账" })],
  });
  await signIn(page, owner);
  await openMenu(page, "资金账户");
  await page.getByRole("button", { name: "新增账户" }).click();
  // A locator is looked up afresh at each use, so this one also serves the dialogs opened later
  // for other accounts.
  const balance = page.getByRole("dialog").getByRole("textbox", { name: "期初余额" });
  expect(await balance.inputValue()).toBe("0");
  // The spaces around the name are dropped on saving, as the message and the stored name show.
  await page.getByRole("dialog").getByLabel("账户名称").fill(" 备用金 ");
  // A text that is no number is refused and the dialog stays open, so the next amount can be typed
  // straight into it.
  await balance.fill("50-00");
  await press(page, "保存");
  await page.getByText("余额不是一个数字").waitFor();
  // The Chinese full stop counts as a decimal point, which gives -12.50.
  await balance.fill("-12。50");
  // A double click must not open the account twice; the list of saved accounts below has room for
  // just one.
  await page.getByRole("dialog").getByRole("button", { name: "保存" }).dblclick();
  await page.getByText("账户「备用金」已保存").waitFor();
  expect(await rowOf(page, "备用金").innerText()).toContain("-12.50");
  const saved = (await readRecords<Account>(page, "accounts")).filter(({ name }) => name === "备用金");
  expect(saved).toMatchObject([{ openingBalance: -12.5, sortOrder: 50 }]);

  // What was never paid by a method with an account of its own is left to the user.
  await page.getByRole("button", { name: "一键按结算方式归集" }).click();
  // Only the order moves, as 微信 has an account of its own. The purchase paid by 月结挂账 stays behind,
  // so a second press finds nothing to assign.
  await page.getByText("已按结算方式归集 1 张单据的资金流水").waitFor();
  await expect.poll(() => rowOf(page, "微信零钱").innerText()).toContain("50.00");
  await page.getByRole("button", { name: "一键按结算方式归集" }).click();
  await page.getByText("没有可自动归集的单据，请手工指定账户").waitFor();
  // Nor has anybody to choose for each old document whose money is gone.
  await page.getByRole("button", { name: "把「待分配账户」的当前余额改成 0" }).click();
  await page.getByRole("dialog").getByRole("textbox", { name: "当前余额" }).fill("0");
  await press(page, "保存");
  await page.getByText("待归集流水").waitFor({ state: "detached" });

  // Somebody has counted what really lies there.
  await rowOf(page, "微信零钱").getByRole("button", { name: "编辑" }).click();
  await page.getByRole("dialog").getByRole("textbox", { name: "当前余额" }).fill("62.5");
  // 50 came in through the order, so a count of 62.50 means that 12.50 lay there at first. The
  // dialog works out the opening balance from the typed one.
  expect(await balance.inputValue()).toBe("12.5");
  await press(page, "保存");
  await expect.poll(() => rowOf(page, "微信零钱").innerText()).toContain("62.50");
  // Here the count agrees.
  await rowOf(page, "备用金").getByRole("button", { name: "编辑" }).click();
  // Saving without a change still records a count, here one with no difference.
  await press(page, "保存");
  await page.getByText("账户「备用金」已保存，盘点 -12.50 元").waitFor();
  // Nobody counts twice within a second, by which counts are told apart.
  await page.waitForTimeout(1000);
  await rowOf(page, "备用金").getByRole("button", { name: "编辑" }).click();
  await page.getByRole("dialog").getByRole("textbox", { name: "当前余额" }).fill("-20");
  await press(page, "保存");
  // From -12.50 to -20.00 is a difference of -7.50. It is booked beside the opening balance, which
  // stays as it was.
  await page.getByText("盘点 -20.00 元，比账上少 7.50 元").waitFor();
  // What lay there at first is told, and typing it back can't undo the count.
  expect(await rowOf(page, "备用金").innerText()).toMatch(/-12\.50\s+盘点、补记 -7\.50/);
  await rowOf(page, "备用金").getByRole("button", { name: "编辑" }).click();
  // Once a count has been booked, the opening balance can be read but no longer changed.
  expect([await balance.isDisabled(), await balance.inputValue()]).toEqual([true, "-12.5"]);
  await press(page, "取消");

  // The 50 from the order lies on this account, so it can only be put out of use. The other
  // account has been counted but no money moved on it, and so it may go.
  await rowOf(page, "微信零钱").getByRole("button", { name: "删除" }).click();
  await press(page, "确认删除");
  await page.getByText("该账户已有收付流水，不能删除。如果不打算继续使用，可以改为「停用」").waitFor();
  await rowOf(page, "备用金").getByRole("button", { name: "删除" }).click();
  await press(page, "确认删除");
  await page.getByText("账户「备用金」已删除").waitFor();

  // The wait begins before the click and is awaited only later; a download that started sooner
  // would be missed.
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出对账单" }).click();
  const file = new File([await readFile(await (await download).path())], "对账.xlsx");
  // The program's own reader opens the file, which proves that it is a readable workbook and not
  // merely that something was saved.
  expect((await readWorkbook(file))?.texts.flat()).toContain("微信零钱");
  await page.getByText("资金账户对账单已导出").waitFor();
});

test("a new cloud shop opens its usual accounts at once, and what came in before is booked on them", async () => {
  const paid = { totalAmount: 50, receivedAmount: 50, businessDate: todayDate(), accountId: "" };
  const { service, page, shopId } = await openCloudShop({ orders: [order({ payMethod: "微信", ...paid })] });
  const { page: office } = await openComputer(service);
  // Both computers open the page before either creates accounts, so both still offer the button.
  for (const each of [page, office]) await openMenu(each, "资金账户");
  await expect.poll(() => flows(page).innerText()).toContain("待分配账户");
  // The other computer has not heard of them yet when somebody presses there, too.
  service.silenceLive();
  for (const each of [page, office]) {
    await each.getByRole("button", { name: "一次建好 5 个常用账户" }).click();
    await each.getByText("已建好 现金抽屉、微信零钱、支付宝、对公账户、老板私账").waitFor();
  }
  await page.getByRole("button", { name: "一键按结算方式归集" }).click();
  await expect.poll(() => rowOf(page, "微信零钱").innerText()).toContain("50.00");
  // Both computers report five accounts made, yet the shop has five and not ten: the second press
  // must end up on the same records as the first.
  expect(service.records({ shopId, entity: "accounts" })).toHaveLength(5);
});

// The user types 170 while 210 comes in from elsewhere, and only they know whether the 210 was in
// the drawer when they counted. If it was, the balance is 170; if not, it is 170 + 210 = 380.
test("what somebody counts stays as it is typed while a colleague takes money, and may hold that already", async () => {
  // Nobody counts one drawer twice in a second.
  const answers = [
    ["前台", "在里面", "170.00"],
    ["后台", "不在", "380.00"],
  ] as const;
  // The name serves as the id too, so one value finds the row, books the order on the account and
  // keeps the two orders apart.
  const accounts = answers.map(([name]) => account({ id: name, name }));
  const { page, changeElsewhere } = await openCloudShop({ accounts });
  await openMenu(page, "资金账户");
  for (const [accountId, answer, balance] of answers) {
    await rowOf(page, accountId).getByRole("button", { name: "编辑" }).click();
    const counted = page.getByRole("dialog").getByRole("textbox", { name: "当前余额" });
    // Typed before the change arrives; the synchronisation must neither overwrite the field nor
    // let the new money slip in unnoticed on saving.
    await counted.fill("170");
    const sums = { totalAmount: 210, receivedAmount: 210, accountId, payMethod: "现金" };
    changeElsewhere({ orders: [order({ id: accountId, businessDate: todayDate(), ...sums })] });
    await synchronise(page);
    expect(await counted.inputValue()).toBe("170");
    await press(page, "保存");
    await page.getByText("你填的是 170.00 元。这会儿账上又多了 210.00 元。").waitFor();
    await page.getByRole("button", { name: answer, exact: true }).click();
    await page.getByText(`盘点 ${balance} 元`).waitFor();
    await expect.poll(() => rowOf(page, accountId).innerText()).toContain(balance);
  }
});

// The bill is dated nine days before the account was opened, so entering it must not alter the
// present balance. The other computer raises the opening balance from 500 to 530 to make up for
// the 30 paid.
test("an old bill that is entered elsewhere while somebody counts changes neither what they see nor what they save", async () => {
  const [opened, later] = [addDays(todayDate(), -9), `${addDays(todayDate(), -9)} 10:00:00`];
  const drawer = account({
    id: "drawer",
    name: "现金抽屉",
    openingBalance: 500,
    openingDate: opened,
    updatedAt: later,
  });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ accounts: [drawer] });
  await openMenu(page, "资金账户");
  await rowOf(page, "现金抽屉").getByRole("button", { name: "编辑" }).click();
  const counted = page.getByRole("dialog").getByRole("textbox", { name: "当前余额" });
  const bill = expense({ date: addDays(opened, -9), amount: 30, accountId: "drawer", settled: true });
  changeElsewhere({ expenses: [bill], accounts: [keepBalance(drawer, -30)] });
  await synchronise(page);
  expect(await counted.inputValue()).toBe("500");
  await counted.fill("480");
  await press(page, "保存");
  await page.getByText("盘点 480.00 元，比账上少 20.00 元").waitFor();
  // The count of 480 is 20 below the 500 on the books, so 530 becomes 510, and 510 - 30 gives 480.
  // Starting from the 500 that the dialog was opened with would lose the colleague's correction.
  expect(service.records({ shopId, entity: "accounts" })).toMatchObject([{ data: { openingBalance: 510 } }]);
});

test("the cash flow of a period is searched and filtered, and its sums stay those of the period", async () => {
  const today = todayDate();
  // One more than the list shows at a time, so the number of entries and the sums must come from
  // all of them and not from the visible rows.
  const bookings = Array.from({ length: 301 }, (_, index) =>
    expense({ id: `e${index}`, date: today, amount: 1, accountId: "acc_unassigned", payee: `收款方${index}` }),
  );
  // Lies outside the period shown at first, and on an account that doesn't exist.
  const old = expense({ id: "old", date: addDays(today, -400), amount: 5, payee: "老房东", accountId: "gone" });
  const { page, owner } = await openLedger({ expenses: [...bookings, old] });
  await signIn(page, owner);
  await openMenu(page, "资金账户");
  await page.getByText("共 301 条").waitFor();
  await page.getByText("仅显示最近 300 条").waitFor();
  // Matches the payees numbered 30 and 300. The sums still say 301.00, as the search narrows the
  // list alone.
  await page.getByPlaceholder("搜索单号 / 往来对象 / 类别").fill("收款方30");
  await page.getByText("共 2 条").waitFor();
  expect(await figures(page)).toContain("301.00");
  await page.getByPlaceholder("搜索单号 / 往来对象 / 类别").fill("");
  await page.getByLabel("筛选账户").selectOption({ label: "现金抽屉 · 门店收银现金" });
  await page.getByText("该区间没有资金流水").waitFor();

  await page.getByLabel("筛选账户").selectOption("全部账户");
  // Without a first day the period reaches back to the beginning, which adds the old expense: 301
  // + 1.
  await page.getByLabel("开始日期").fill("");
  await page.getByText("共 302 条").waitFor();
  // Leaves only the expense from 400 days ago. Its account is unknown, so the row names a deleted
  // account instead of disappearing.
  await page.getByLabel("结束日期").fill(addDays(today, -300));
  await expect.poll(() => flows(page).innerText()).toContain("已删除账户");
  expect(await figures(page)).toContain("5.00");
});

// The 190 is paid in three parts: 100 by bank, 60 by 微信 and 30 from prepaid money. The last part
// came in on 微信零钱 when it was prepaid, so using it must not book it a second time.
test("an order paid on two computers, and the rest with prepaid money, leaves each sum where it came in", async () => {
  const today = todayDate();
  const items = [orderItem({ name: "标书", qtyPerCopy: 1, qtyExpr: "1", qty: 1, price: 190, amount: 190 })];
  const sums = { items, grossAmount: 190, totalAmount: 190, unpaidAmount: 190 };
  const school = { customerId: "school", customerName: "启明小学" };
  const { service, page } = await openCloudShop({
    accounts: [account({ id: "wechat", name: "微信零钱" }), account({ id: "bank", name: "对公账户" })],
    customers: [customer({ id: "school", name: "启明小学" })],
    prepays: [prepay({ ...school, amount: 30, accountId: "wechat", date: today })],
    orders: [order({ code: "GD1", ...school, ...sums, accountId: "wechat", businessDate: today })],
  });
  // Pays a part of the one open order on the given computer. What is missing is kept as debt, so
  // the next payment finds it: 90 after the first, 30 after the second.
  const collect = async (computer: Page, amount: string, payMethod: string) => {
    await openMenu(computer, "账目单据");
    await computer.getByRole("button", { name: "收款", exact: true }).click();
    await computer.getByRole("textbox", { name: "本次结算金额" }).fill(amount);
    await computer.getByRole("dialog").getByLabel("结算方式").selectOption(payMethod);
    await computer.getByRole("button", { name: "算欠款" }).click();
    await press(computer, "确认收款");
    await computer.getByRole("dialog", { name: "收款完成" }).waitFor();
    await computer.keyboard.press("Escape");
  };
  await collect(page, "100", "银行转账");
  const { page: other } = await openComputer(service);
  await collect(other, "60", "微信");

  await page.getByRole("button", { name: "重新同步云端账本" }).click();
  // The edit must start from the order with both payments on it, so the test waits for 100 + 60 to
  // show before opening it.
  await page.getByText("160.00").first().waitFor();
  await page.getByRole("button", { name: "修改" }).click();
  await page.getByRole("button", { name: "全部抵扣" }).click();
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText("单据 GD1 已更新").waitFor();
  await openMenu(page, "资金账户");
  expect(await rowOf(page, "对公账户").innerText()).toContain("100.00");
  // 30 prepaid and 60 collected. Counting the deduction again would give 120, and letting the last
  // method claim the whole order would move the 100 here from the bank.
  expect(await rowOf(page, "微信零钱").innerText()).toContain("90.00");
});
