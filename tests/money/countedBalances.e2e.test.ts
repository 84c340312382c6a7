import { expect, test } from "vitest";
import { addDays, nowDateTime, todayDate } from "../../app/renderer/core/basics/dates";
import type { Account } from "../../app/renderer/core/records/money";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { account, expense } from "../../app/renderer/core/records/samples/money";
import { order } from "../../app/renderer/core/records/samples/order";
import { supplier } from "../../app/renderer/core/records/samples/purchasing";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

test("what was forgotten before the drawer was counted leaves its balance alone, whichever page books it", async () => {
  const date = addDays(todayDate(), -3);
  const today = { openingDate: todayDate(), updatedAt: nowDateTime() };
  const { page, owner } = await openLedger({
    accounts: [account({ id: "drawer", name: "前台现金", openingBalance: 500, ...today })],
    expenses: [
      expense({ id: "twice", date, payee: "重复的房东", amount: 70, accountId: "drawer" }),
      expense({ id: "wages", date, payee: "小林", amount: 40, accountId: "drawer", settled: false }),
    ],
    customers: [customer({ name: "蓝天设计院" })],
    orders: [
      order({
        customerName: "欠着的客户",
        businessDate: `${addDays(date, -1)} 09:00`,
        accountId: "drawer",
        ...{ payMethod: "现金", totalAmount: 90, unpaidAmount: 90, status: "unpaid" },
      }),
    ],
    suppliers: [supplier({ id: "s1", name: "恒达纸业" })],
  });
  await signIn(page, owner);
  const dialog = page.getByRole("dialog").first();
  const press = (name: string) => page.getByRole("button", { name, exact: true }).last().click();
  const question = page.getByRole("dialog", { name: "这笔钱是什么时候收付的？" });
  const dayBox = dialog.locator("input[type=date]").first();
  const amountBox = dialog.getByRole("textbox", { name: "金额", exact: true });
  /** Answers as proposed, and gives the opening balance. */
  const keep = async (told: string, done: string) => {
    await question.getByText(`「前台现金」${told}`).waitFor();
    await question.locator("button.primary", { hasText: "填余额以前" }).click();
    await page.getByText(done).waitFor();
    return (await readRecords<Account>(page, "accounts")).find(({ id }) => id === "drawer")?.openingBalance;
  };

  await openMenu(page, "日常支出");
  await press("记一笔支出");
  await amountBox.fill("120");
  await dialog.getByLabel("收款方").fill("房东");
  await dialog.getByLabel("付款账户").last().selectOption("drawer");
  await dayBox.fill(date);
  await press("保存");
  await question.getByRole("button", { name: "取消" }).click();
  await dialog.getByRole("button", { name: "保存" }).click();
  expect(await keep("少 120.00", "支出「房租 120.00」已记账")).toBe(620);

  // The next of such bills is the same.
  await press("记一笔支出");
  await amountBox.fill("30");
  await dialog.getByLabel("收款方").fill("水厂");
  await dialog.getByLabel("付款账户").last().selectOption("drawer");
  await dayBox.fill(date);
  await press("保存");
  await page.getByText("「前台现金」的余额不变：这是填余额以前的账，和刚才一样").waitFor();

  await page.locator("input[type=date]").first().fill(date);
  await rowOf(page, "重复的房东").getByRole("button", { name: "删除" }).click();
  await press("确认删除");
  // Known when the drawer was counted.
  await page.getByText("支出记录已删除").waitFor();
  await page.getByText("「前台现金」的余额不变：这是填余额以前的账", { exact: true }).waitFor();
  const openingBalance = async () =>
    (await readRecords<Account>(page, "accounts")).find(({ id }) => id === "drawer")?.openingBalance;
  expect(await openingBalance()).toBe(580);

  await openMenu(page, "客户档案");
  await rowOf(page, "蓝天设计院").getByRole("button", { name: "预存" }).click();
  await dialog.getByLabel("金额").last().fill("200");
  await dialog.getByLabel("资金账户").last().selectOption("drawer");
  await dayBox.fill(date);
  await press("确认充值");
  expect(await keep("多 200.00", "充值 200.00 元已登记")).toBe(380);
  // Taken back, it moves nothing either, and what should have been entered is asked about like the first.
  await rowOf(page, "蓝天设计院").getByRole("button", { name: "预存" }).click();
  await press("冲正");
  await press("确认冲正");
  await page.getByText("已冲正 200.00 元").waitFor();
  expect(await openingBalance()).toBe(580);
  await dialog.getByLabel("金额").last().fill("20");
  await press("确认充值");
  expect(await keep("多 20.00", "充值 20.00 元已登记")).toBe(560);

  await openMenu(page, "账目单据");
  await press("全部");
  await rowOf(page, "欠着的客户").getByRole("button", { name: "收款" }).click();
  await dayBox.fill(date);
  await press("确认收款");
  await page.getByRole("dialog", { name: "收款完成" }).waitFor();
  expect(await openingBalance()).toBe(470);
  await page.keyboard.press("Escape");

  await openMenu(page, "进货录入");
  await press("新增进货单");
  await page.getByRole("combobox", { name: "供货商" }).fill("恒达纸业");
  await dayBox.fill(date);
  await dialog.getByRole("combobox", { name: "货品名称" }).fill("铜版纸");
  await dialog.getByLabel("进货单价").last().fill("90");
  await press("全额已付");
  await dialog.getByLabel("付款账户").last().selectOption("drawer");
  await press("保存进货单");
  expect(await keep("少 90.00", "已保存，金额 90.00 元")).toBe(560);

  // Whoever counts the drawer in the evening finds mistakes of the same day: mended, they leave what was counted.
  const balance = () => rowOf(page, "前台现金").first().innerText();
  const book = async (payee: string, amount: string, answer?: string) => {
    await openMenu(page, "日常支出");
    await press("记一笔支出");
    await amountBox.fill(amount);
    await dialog.getByLabel("收款方").fill(payee);
    await dialog.getByLabel("付款账户").last().selectOption("drawer");
    await press("保存");
    if (answer) await question.getByRole("button", { name: answer }).click();
    await page.getByText(`支出「房租 ${amount}.00」已记账`).waitFor();
  };
  await book("记重的", "55");
  await openMenu(page, "资金账户");
  await rowOf(page, "前台现金").getByRole("button", { name: "编辑" }).click();
  await dialog.getByRole("textbox", { name: "当前余额" }).fill("300");
  await press("保存");
  await page.getByText("账户「前台现金」已保存").waitFor();
  // Nobody is so fast that both fall into one second.
  await page.waitForTimeout(1000);
  // The drawer was short of more than that: it may have been paid before.
  await book("数完才付的", "6", "填余额以后");
  await openMenu(page, "日常支出");
  await page.locator("input[type=date]").last().fill(todayDate());
  await rowOf(page, "记重的").getByRole("button", { name: "删除" }).click();
  await press("确认删除");
  await page.getByText("「前台现金」的余额不变").last().waitFor();
  await openMenu(page, "资金账户");
  expect(await balance()).toContain("294.00");

  // Today's money is nobody's question.
  await openMenu(page, "其他收入");
  await press("记一笔收入");
  await amountBox.fill("30");
  await dialog.getByLabel("收款账户").last().selectOption("drawer");
  await press("保存");
  await page
    .getByText("收入「废品回收 30.00」")
    .or(page.getByText(/已入账/))
    .first()
    .waitFor();

  // Last month's wages may have been paid before the count: whoever ticks them off reads what that takes away now.
  await openMenu(page, "日常支出");
  await page.locator("input[type=date]").first().fill(date);
  await rowOf(page, "小林").getByRole("button", { name: "编辑" }).click();
  await dialog.getByText("这笔钱已经付出去了").click();
  await press("保存");
  await page.getByText("「前台现金」少 40.00：按现在付的算").waitFor();

  // Goods of before the count go back: whether their money came as well is asked once.
  await openMenu(page, "进货录入");
  await press("全部");
  for (const [box, saved] of [
    ["进货单价", "多付的 30.00 元等供货商退"],
    ["累计已付金额", "账上已加回 30.00 元"],
  ] as const) {
    await rowOf(page, "恒达纸业").getByRole("button", { name: "编辑" }).click();
    await dialog.getByLabel(box).last().fill("60");
    await press("保存进货单");
    if (box === "累计已付金额") await press("退了或抵了别的货款");
    await page.getByText(saved).waitFor();
  }
});
