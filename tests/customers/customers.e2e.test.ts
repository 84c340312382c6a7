import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Customer } from "../../app/renderer/core/records/customer";
import type { Order } from "../../app/renderer/core/records/order";
import { customer, prepay } from "../../app/renderer/core/records/samples/customer";
import { account } from "../../app/renderer/core/records/samples/money";
import { order } from "../../app/renderer/core/records/samples/order";
import { product } from "../../app/renderer/core/records/samples/product";
import type { CapKey } from "../../app/renderer/core/vocabulary";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { signIn as signInToService } from "../../tools/service/testClient";
import { openCloudShop, openComputer, synchronise } from "../support/cloudShop";
import { fill, press } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

const openList = (page: Page) => openMenu(page, "客户档案");
const pressInRow = (page: Page, name: string, button: string) =>
  rowOf(page, name).getByRole("button", { name: button }).click();

async function exportList(page: Page) {
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出 Excel" }).click();
  const file = await readFile(await (await download).path());
  const sheet = await readWorkbook(new File([file], "客户.xlsx"));
  return { file, texts: sheet?.texts ?? [] };
}

/** Hands the file to the list's import button. */
const importFile = (page: Page, name: string, buffer: Buffer) =>
  page.locator('.customers input[type="file"]').setInputFiles({ name, mimeType: "", buffer });

test("a contract customer pays in advance, orders at its price, gets another name and stays one customer", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openList(page);
  await page.getByRole("button", { name: "新增客户" }).click();
  await fill(page, "客户名称", " 恒远设计院 ");
  await fill(page, "协议折扣率（%）", "90");
  await fill(page, "信用额度", "2000");
  await page.getByLabel("搜索货品").fill("黑白打印，A4，单面");
  await page.getByRole("option", { name: "70g" }).first().click();
  await page.keyboard.type("0.15"); // the price of what was picked comes next
  await fill(page, "新标签", "急件"); // without Enter
  await press(page, "保存");
  await rowOf(page, "恒远设计院").getByText("专属价 1 项").waitFor();
  await rowOf(page, "恒远设计院").getByText("急件").waitFor();

  await pressInRow(page, "恒远设计院", "预存");
  await fill(page, "金额", "500");
  await page.getByRole("dialog").getByRole("button", { name: "确认充值" }).dblclick();
  await rowOf(page, "恒远设计院").getByText("500.00").waitFor();

  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("恒远");
  await page.getByRole("option", { name: "恒远设计院" }).click();
  await page.getByLabel("经营项目").press("ArrowDown");
  await page.getByRole("listbox", { name: "货品" }).press("Enter");
  await page.getByLabel("份数").fill("1000");
  await page.getByRole("textbox", { name: "本单用预存抵扣" }).fill("100");
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByText(/^开单成功 /).waitFor();

  await openList(page);
  await pressInRow(page, "恒远设计院", "编辑");
  await fill(page, "客户名称", "恒远建筑设计集团");
  await press(page, "保存");
  await page.getByText("历史客户名已全部建档").waitFor();
  await page.getByRole("button", { name: "从历史单据建立档案" }).click();
  await page.getByText("历史单据里的客户都已建过档案").waitFor();
  await rowOf(page, "恒远建筑设计集团").getByText("1 单").waitFor();
  await rowOf(page, "恒远建筑设计集团").getByText("400.00").waitFor();

  await pressInRow(page, "恒远建筑设计集团", "删除");
  await press(page, "确认删除");
  await page.getByText("该客户预存余额为 400.00 元，不能删除；请先退款或冲正").waitFor();

  const customers = await readRecords<Customer>(page, "customers");
  const [sold] = await readRecords<Order>(page, "orders");
  expect(customers).toMatchObject([{ discountRate: 90, creditLimit: 2000, prices: [{ price: 0.15 }] }]);
  expect(sold).toMatchObject({ customerId: customers[0]!.id, items: [{ price: 0.15 }], prepayAmount: 100 });
  expect(await readRecords(page, "prepays")).toHaveLength(1);
});

test("the list goes out as a workbook, comes in again unchanged, and a changed line is written", async () => {
  const customers = [
    customer({
      id: "a",
      name: "启明小学",
      discountRate: 85,
      creditLimit: 800,
      creditDays: 0,
      taxNo: "0012",
      active: false,
    }),
    customer({ id: "b", name: "晨光广告", level: "trade", phone: "010-5555 0101" }),
  ];
  const { page, owner } = await openLedger({ customers });
  await signIn(page, owner);
  await openList(page);
  const { file } = await exportList(page);
  await page.getByText("已导出 2 位客户").waitFor();
  await importFile(page, "客户.xlsx", file);
  await page.getByText("文件里的 2 位客户与现有档案完全一致").waitFor();
  expect(await page.getByRole("button", { name: "确认写入 0 位" }).isDisabled()).toBe(true);
  await press(page, "取消");

  await importFile(page, "客户.csv", Buffer.from("客户名称,协议折扣率\n晨光广告,面议\n启明小学,80\n新程科技,\n"));
  await page.getByText("第 2 行：「协议折扣率」的内容「面议」无法识别，已跳过").waitFor();
  await press(page, "确认写入 2 位");
  await page.getByText("批量导入完成：新增 1 位，更新 1 位").waitFor();
  await rowOf(page, "启明小学").getByText("8 折").waitFor();
});

test("an archive of 20,000 lines is read beside the window, merged by unit and written", async () => {
  const { page, owner } = await openLedger({ customers: [customer({ name: "客户0001公司", discountRate: 85 })] });
  await signIn(page, owner);
  await openList(page);
  const lines = Array.from({ length: 20_000 }, (_, index) => {
    const unit = `客户${String(Math.floor(index / 10)).padStart(4, "0")}公司`;
    return `${unit}${index % 10 === 9 ? "财务部" : ""} - 王${"甲乙丙丁戊己庚辛壬癸"[index % 10]},月结,0105555${10_000 + index}`;
  });
  const reader = page.waitForEvent("worker");
  await importFile(page, "档案.csv", Buffer.from(["名称,分组,电话", ...lines].join("\n")));
  await reader;
  await page.getByRole("progressbar", { name: "正在读取客户文件" }).waitFor();

  await page.getByText("近似单位 · 2000 组，需人工确认").waitFor();
  await press(page, "全部并入短名");
  await press(page, "确认写入 2000 个单位");
  await page.getByText("客户档案归并导入完成：新增 1999 位，更新 1 位").waitFor();
  const stored = await readRecords<Customer>(page, "customers");
  expect(stored).toHaveLength(2000);
  expect(stored.find(({ name }) => name === "客户0001公司")).toMatchObject({ id: "cus_1", discountRate: 85 });
});

test("staff see and change only what their rights allow, also through a file", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true },
    caps: ["viewCustomers", "manageCustomers"],
  });
  const agreed = { discountRate: 85, creditLimit: 800, creditDays: 60, creditCustomer: true };
  const { page } = await openLedger({ users: [user], customers: [customer({ name: "启明小学", ...agreed })] });
  await signIn(page, staff);
  await openList(page);
  await rowOf(page, "启明小学").waitFor();
  expect(await page.locator(".customers").innerText()).not.toMatch(/折扣|额度|账期|预存$|删除|欠款合计/m);
  expect((await exportList(page)).texts[0]).toEqual(expect.not.arrayContaining(["协议折扣", "信用额度", "账期(天)"]));

  await pressInRow(page, "启明小学", "编辑");
  expect(await page.getByRole("dialog").innerText()).not.toMatch(/折扣率|信用额度|专属单价/);
  await fill(page, "联系人", "李主任");
  await press(page, "保存");
  await rowOf(page, "启明小学").getByText("李主任").waitFor();
  await importFile(page, "客户.csv", Buffer.from("客户名称,协议折扣率,联系人\n启明小学,10,王老师\n"));
  await press(page, "确认写入 1 位");
  await rowOf(page, "启明小学").getByText("王老师").waitFor();
  expect(await readRecords(page, "customers")).toMatchObject([agreed]);
});

test("a dialog ends when the right to it is taken away, and what the assistant told goes with it", async () => {
  const records = { customers: [customer({ name: "启明小学" })] };
  const { service, page, shopId } = await openCloudShop(records, DEMO_ACCOUNTS.clerk);
  const owner = await signInToService(service, { ...DEMO_ACCOUNTS.owner, shopId });
  const { staff } = (await owner("GET /staff")).body;
  const { id, name } = staff.find(({ role }: { role: string }) => role === "staff");
  const told = page.getByText("客户档案 · 「启明小学」");
  const give = async (...caps: CapKey[]) => {
    await owner(`PATCH /staff/${id}`, { name, role: "staff", caps, remark: "", active: true, hiredOn: "" });
    await synchronise(page);
  };
  const all = ["viewCustomers", "manageCustomers", "managePrepay", "deleteRecords"] as const;
  await openList(page);
  await give(...all);
  for (const [button, cap] of [
    ["预存", "managePrepay"],
    ["编辑", "manageCustomers"],
    ["删除", "deleteRecords"],
  ] as const) {
    await pressInRow(page, "启明小学", button);
    await page.getByRole("dialog").waitFor();
    await give(...all.filter((each) => each !== cap));
    await page.getByRole("dialog").waitFor({ state: "detached" });
    await page.getByText("当前账号没有这项权限了").first().waitFor();
    await rowOf(page, "启明小学").waitFor();
    await give(...all);
  }

  await page.getByRole("button", { name: "打开Wrenna助手" }).click();
  await page.getByLabel(/给Wrenna发消息/).fill("启明小学的电话");
  await page.keyboard.press("Enter");
  await told.first().waitFor();
  await give("viewInvoices");
  await told.first().waitFor({ state: "detached" });
});

test("Enter leads from field to field, and saves only on the button", async () => {
  const { page, owner } = await openLedger({
    products: [product({ id: "a4", name: "A4 复印", price: 0.2 }), product({ id: "a0", name: "过塑 A4" })],
  });
  await signIn(page, owner);
  await openList(page);
  await page.getByRole("button", { name: "新增客户" }).click();
  // The shop has groups in letters, too: they are not looked for by initials.
  for (const text of ["恒远设计院", "", "周敏", "138 0000 5521", "VIP"]) {
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  }
  await page.keyboard.type("急件");
  await page.keyboard.press("Enter"); // adds the tag
  await page.getByRole("dialog").getByRole("button", { name: "急件" }).waitFor();
  await page.getByLabel("搜索货品").fill("A4");
  await page.keyboard.press("Enter"); // takes the first one found, whose price comes next
  await page.getByLabel("A4 复印的专属单价").waitFor();
  await page.keyboard.type("0.15");
  await page.keyboard.press("Escape"); // by mistake: all this is not thrown away for it
  await page.getByRole("dialog", { name: "填的内容还没有保存" }).getByRole("button", { name: "继续填写" }).click();
  const save = page.getByRole("dialog").getByRole("button", { name: "保存" });
  const isReached = () => save.evaluate((button) => button === document.activeElement);
  for (let presses = 0; presses < 20 && !(await isReached()); presses++) await page.keyboard.press("Enter");
  expect(await readRecords<Customer>(page, "customers")).toEqual([]);
  await page.keyboard.press("Enter");
  await rowOf(page, "恒远设计院").waitFor();
  expect(await readRecords<Customer>(page, "customers")).toMatchObject([
    {
      name: "恒远设计院",
      contact: "周敏",
      phone: "138 0000 5521",
      group: "VIP",
      tags: ["急件"],
      prices: [{ productId: "a4", price: 0.15 }],
      invoiceTitle: "",
    },
  ]);
});

test("what another computer has changed meanwhile is neither lost nor hidden", async () => {
  const school = customer({ name: "启明小学" });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ customers: [school] });
  await openList(page);
  await pressInRow(page, "启明小学", "编辑");
  await fill(page, "联系人", "李主任");
  changeElsewhere({ customers: [{ ...school, phone: "88206000", address: "城南大道 8 号" }] });
  await synchronise(page);
  await rowOf(page, "启明小学").getByText("88206000").waitFor();
  // What touches nothing that is typed here stands in the form at once.
  await expect.poll(() => page.getByRole("dialog").getByLabel("地址").inputValue()).toBe("城南大道 8 号");
  changeElsewhere({ customers: [{ ...school, phone: "88206000", address: "城南大道 8 号", contact: "王老师" }] });
  await synchronise(page);
  await rowOf(page, "启明小学").getByText("王老师").waitFor();
  // Whoever presses twice has not read yet why the first press saved nothing.
  await page.getByRole("dialog").getByRole("button", { name: "保存" }).dblclick();
  await page.getByText(/那边填的是：.*王老师/).waitFor();
  await press(page, "保存");
  await page.getByText("客户「启明小学」已保存").waitFor();
  const saved = { contact: "李主任", address: "城南大道 8 号" };
  expect(service.records({ shopId, entity: "customers" })).toMatchObject([{ data: saved }]);

  // Both pay the same prepaid money back before they hear of each other.
  for (const [id, kind] of [
    ["in", "recharge"],
    ["here", "refund"],
    ["there", "refund"],
  ] as const) {
    changeElsewhere({ prepays: [prepay({ id, kind, amount: 100 })] });
    await synchronise(page);
  }
  await page.getByText("「启明小学」的预存超支 100.00 元").waitFor();
});

test("what is typed over a top-up that arrived unanswered is booked too, and not taken for it", async () => {
  const customers = [customer({ id: "a", name: "城南小学" })];
  const { service, page, shopId } = await openCloudShop({ accounts: [account()], customers });
  await openList(page);
  await pressInRow(page, "城南小学", "预存");
  const dialog = page.getByRole("dialog");
  const amount = dialog.getByRole("textbox", { name: "金额" });
  await amount.fill("1000");
  await dialog.getByLabel("资金账户").selectOption("acc_1");
  service.answerNext({ path: "/sync/push", drop: "after" });
  await press(page, "确认充值");
  await page.locator(".save-failure", { hasText: "结果未知" }).waitFor();
  await page.getByRole("button", { name: "重试连接" }).press("Enter");
  await page.locator(".save-failure", { hasText: "刚才的充值 1,000.00 元其实已经登记" }).waitFor();

  await dialog.getByLabel("类型").selectOption("refund");
  await amount.fill("400");
  await press(page, "确认退款");
  await page.locator(".save-failure", { hasText: "现在填的还没有登记" }).waitFor();
  await press(page, "确认退款");
  await page.getByText("退款 400.00 元已登记").waitFor();
  expect(service.records({ shopId, entity: "prepays" }).map(({ data }) => data)).toMatchObject([
    { kind: "recharge", amount: 1000 },
    { kind: "refund", amount: 400 },
  ]);
});

test("a wrong top-up that two computers take back at once goes once", async () => {
  const { service, page, shopId } = await openCloudShop({
    customers: [customer({ id: "a", name: "城南小学" })],
    prepays: [prepay({ id: "wrong", customerId: "a", amount: 100 })],
  });
  const { page: office } = await openComputer(service);
  service.silenceLive();
  for (const each of [page, office]) {
    await openList(each);
    await pressInRow(each, "城南小学", "预存");
    await each.getByRole("dialog").getByRole("button", { name: "冲正", exact: true }).click();
  }
  for (const each of [page, office]) {
    await press(each, "确认冲正");
    await each.getByText("已冲正 100.00 元").waitFor();
  }
  // The form is there for what should have been entered instead, and empty.
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(service.records({ shopId, entity: "prepays" })).toHaveLength(2);
});

test("an opening balance that two computers correct at once is corrected once", async () => {
  const { service, page, shopId } = await openCloudShop({
    customers: [customer({ id: "a", name: "城南小学" })],
    prepays: [prepay({ id: "old", customerId: "a", amount: 500, opening: true, accountId: "" })],
  });
  const { page: office } = await openComputer(service);
  service.silenceLive();
  for (const each of [page, office]) {
    await openList(each);
    await pressInRow(each, "城南小学", "预存");
    await each.getByRole("dialog").getByLabel("类型").selectOption("correction");
  }
  await fill(page, "期初预存应为", "300");
  await press(page, "确认更正");
  await page.getByText("期初预存已改为 300.00 元").waitFor();
  await fill(office, "期初预存应为", "350");
  await press(office, "确认更正");
  await office.locator(".save-failure", { hasText: "刚在另一台设备上改过" }).waitFor();
  await press(office, "确认更正");
  await office.getByText("期初预存已改为 350.00 元").waitFor();
  expect(service.records({ shopId, entity: "prepays" }).map(({ data }) => [data?.kind, data?.amount])).toEqual([
    ["recharge", 500],
    ["refund", 200],
    ["recharge", 50],
  ]);
});

test("the next new customer does not take the place of one that arrived unanswered", async () => {
  const { service, page, shopId } = await openCloudShop();
  await openList(page);
  await page.getByRole("button", { name: "新增客户" }).first().click();
  await fill(page, "客户名称", "东方律所");
  service.answerNext({ path: "/sync/push", drop: "after" });
  await press(page, "保存");
  await page.locator(".save-failure", { hasText: "结果未知" }).waitFor();
  await page.getByRole("button", { name: "重试连接" }).press("Enter");
  await rowOf(page, "东方律所").waitFor();
  await fill(page, "客户名称", "西山诊所");
  await press(page, "保存");
  await page.getByText("客户「西山诊所」已保存").waitFor();
  const names = service.records({ shopId, entity: "customers" }).map(({ data }) => data?.name);
  expect(names).toEqual(["东方律所", "西山诊所"]);
});

test("a customer who was deleted with money on their balance and is entered anew has it again", async () => {
  const { page, owner } = await openLedger({
    prepays: [prepay({ customerId: "gone", customerName: "蓝天", amount: 600 })],
  });
  await signIn(page, owner);
  await openList(page);
  await page.getByRole("button", { name: "新增客户" }).click();
  await fill(page, "客户名称", "蓝天");
  await fill(page, "协议折扣率（%）", "9.5");
  await press(page, "保存");
  await page.getByText("9.5 折请填 95").last().waitFor();
  await fill(page, "客户名称", "白云");
  await fill(page, "协议折扣率（%）", "95");
  await press(page, "保存");
  await page.getByText("客户「白云」已保存").waitFor();
  await page.getByRole("button", { name: "新增客户" }).click();
  await fill(page, "客户名称", "蓝天");
  await press(page, "保存");
  await rowOf(page, "蓝天").getByText("600.00").waitFor();
  await page.getByText("已删除，但还有预存").waitFor({ state: "detached" });
  expect(await readRecords<Customer>(page, "customers")).toContainEqual(
    expect.objectContaining({ id: "gone", name: "蓝天" }),
  );
});

test("a list of 250 customers is drawn by the page, searched by initials and filtered by group and tag", async () => {
  const customers = Array.from({ length: 250 }, (_, index) =>
    customer({
      id: `c${index}`,
      name: `客户${index}`,
      group: index % 2 ? "月结" : "",
      tags: index % 5 ? [] : ["急件"],
    }),
  );
  const orders = [
    order({ customerId: "c7", totalAmount: 90, unpaidAmount: 90 }),
    order({ id: "x", customerName: "新客", totalAmount: 30, unpaidAmount: 30 }),
  ];
  const { page, owner } = await openLedger({ customers, orders, prepays: [prepay({ customerId: "c8", amount: 20 })] });
  await signIn(page, owner);
  await openList(page);
  await page.getByText("还有 1 个历史客户名未建档").waitFor();
  // An enlarged interface has no room for words, but without these the debts would seem to be all.
  await page.setViewportSize({ width: 1093, height: 614 });
  await page.getByText("未建档的客户另欠 30.00").waitFor();
  await page.setViewportSize({ width: 1366, height: 768 });
  expect(await rowOf(page, "客户").first().innerText()).toContain("客户7");
  await page.getByRole("button", { name: "加载更多（还有 150 位客户）" }).click();
  await page.getByText("已显示 200 / 250 位客户").waitFor();
  await page.getByLabel("按分组筛选").selectOption("月结");
  await page.getByLabel("按标签筛选").selectOption("急件");
  await page.getByRole("tab", { name: "全部 25" }).waitFor();
  await page.getByPlaceholder("搜索客户名称").fill("kh24");
  await expect.poll(() => rowOf(page, "客户").count()).toBe(1);
  expect(await page.getByRole("group", { name: "客户汇总" }).innerText()).toContain("0.00");

  await page.getByRole("button", { name: "从历史单据建立档案" }).click();
  await page.getByText("新建 1 个客户档案，归集 1 张单据").waitFor();
  await page.getByText("历史客户名已全部建档").waitFor();
});
