import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, nowDateTime, todayDate } from "../../app/renderer/core/basics/dates";
import type { Product } from "../../app/renderer/core/records/product";
import type { Purchase } from "../../app/renderer/core/records/purchasing";
import { account } from "../../app/renderer/core/records/samples/money";
import { product } from "../../app/renderer/core/records/samples/product";
import { purchase, purchaseItem, supplier } from "../../app/renderer/core/records/samples/purchasing";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { loseAnswer, openCloudShop, openComputer, synchronise } from "../support/cloudShop";
import { press } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

const paper = product({ id: "paper", code: "ZZ1", name: "雪山牌铜版纸", unit: "张", stock: 100, cost: 1 });
const ink = product({ id: "ink", code: "ZZ2", name: "雪山牌墨粉", unit: "盒", stock: 1, cost: 50 });
const mill = supplier({ id: "mill", name: "宏达纸业" });

const box = (page: Page, name: string) => page.getByRole("dialog").getByRole("textbox", { name, exact: true });

/** Types a line, whose product is found by a part of its name. */
async function typeLine(page: Page, index: number, [name, qty, unitCost]: [string, string, string]) {
  await page.getByRole("combobox", { name: "货品名称" }).nth(index).fill(name);
  await page.getByRole("option", { name }).click();
  await box(page, "数量").nth(index).fill(qty);
  await box(page, "进货单价").nth(index).fill(unitCost);
}

async function save(page: Page) {
  await press(page, "保存进货单");
  await page.getByRole("dialog").waitFor({ state: "detached" });
}

test("a delivery is typed with Enter alone, and its supplier and goods are known by name", async () => {
  const { page, owner } = await openLedger({ products: [paper, ink], suppliers: [mill] });
  await signIn(page, owner);
  await openMenu(page, "进货录入");
  await page.getByRole("button", { name: "新增进货单" }).click();
  const lines = [
    ["雪山牌铜版纸", "500", "1.2", ""],
    ["雪山牌墨粉", "2", "60", ""],
    // No product, though the name of one has its words: its quantity is typed where the unit stands
    ["铜版", "１０", "3", ""],
  ];
  const type = async (texts: string[]) => {
    for (const text of texts) {
      await page.keyboard.type(text);
      await page.keyboard.press("Enter");
    }
  };
  const from = page.getByRole("combobox", { name: "供货商" });
  // Initials that nobody has make no supplier.
  await type(["cjym"]);
  await expect.poll(() => from.inputValue()).toBe("");
  await from.click();
  // The first time that this firm delivers, and then it was another one
  await type(["长江油墨"]);
  await expect.poll(() => from.inputValue()).toBe("长江油墨");
  await from.click();
  await type(["宏达", ...lines.flat()]);
  // One Escape too many, and another that takes it back
  for (const _ of [1, 2]) await page.keyboard.press("Escape");
  await type(["", "100"]);
  await page.keyboard.press("Enter");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await readRecords<Purchase>(page, "purchases")).toMatchObject([
    { supplierName: mill.name, totalAmount: 750, paidAmount: 100 },
  ]);
  const stocks = async () =>
    (await readRecords<Product>(page, "products"))
      .filter(({ id }) => [paper.id, ink.id].includes(id))
      .map(({ stock, cost }) => [stock, cost]);
  expect(await stocks()).toEqual([
    [3, 60],
    [600, 1.2],
  ]);

  // The goods may be on the shelf; their price is no longer what was paid last.
  await rowOf(page, "×500").getByRole("button", { name: "删除" }).click();
  await press(page, "确认删除");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await stocks()).toEqual([
    [3, 50],
    [600, 1],
  ]);
});

test("paper comes in two purchases and is paid in parts: stock, cost and money are booked once", async () => {
  const { page, owner } = await openLedger({ products: [paper], suppliers: [mill] });
  await signIn(page, owner);
  await openMenu(page, "进货录入");
  const stock = async () => {
    const stored = (await readRecords<Product>(page, "products")).find(({ id }) => id === paper.id);
    return [stored?.stock, stored?.cost];
  };

  await page.getByRole("button", { name: "新增进货单" }).click();
  await press(page, "保存进货单");
  await page.getByText("请至少录入一项进货货品").waitFor();
  await typeLine(page, 0, ["雪山牌铜版纸", "500", "1.2"]);
  await save(page);
  await page.getByRole("button", { name: "新增进货单" }).click();
  await typeLine(page, 0, ["雪山牌铜版纸", "200", "1.5"]);
  await press(page, "增加一行");
  await page.keyboard.type("运费");
  await box(page, "进货单价").nth(1).fill("20");
  await press(page, "全额已付");
  await save(page);
  expect(await stock()).toEqual([800, 1.5]);

  // Both parts of the money are entered by editing the first purchase.
  for (const [before, paid] of [
    ["0.00", "250"],
    ["250.00", "600"],
  ] as const) {
    await rowOf(page, "×500").getByRole("button", { name: "编辑" }).click();
    await page.getByText(`之前付的 ${before} 也算在内`).waitFor();
    if (before === "250.00") {
      // This payment alone was typed: the first one would be gone.
      await box(page, "累计已付金额").fill("200");
      await press(page, "保存进货单");
      await page.getByText("请取消，把累计已付改成 450.00").waitFor();
      await page.getByRole("dialog", { name: "已付的钱会变少" }).getByRole("button", { name: "取消" }).click();
    }
    await box(page, "累计已付金额").fill(paid);
    await save(page);
  }
  expect(await stock()).toEqual([800, 1.5]);
  await page.getByRole("tab", { name: "未结 0" }).waitFor();
  const purchases = await readRecords<Purchase>(page, "purchases");
  expect(purchases.map(({ totalAmount, paidAmount }) => [totalAmount, paidAmount]).sort()).toEqual([
    [320, 320],
    [600, 600],
  ]);
  expect(new Set(purchases.map(({ code }) => code)).size).toBe(2);

  await openMenu(page, "供货商管理");
  await rowOf(page, "宏达纸业").getByText("920.00").waitFor();
});

test("who chooses the drawer for a purchase and types no sum is asked whether it was paid", async () => {
  const { page, owner } = await openLedger({ products: [paper], suppliers: [mill] });
  await signIn(page, owner);
  await openMenu(page, "进货录入");
  for (const [answer, paid] of [
    ["还没付，记欠款", 0],
    ["已付 180.00", 180],
  ] as const) {
    await page.getByRole("button", { name: "新增进货单" }).click();
    await typeLine(page, 0, ["雪山牌铜版纸", "180", "1"]);
    await page.getByLabel("付款账户").selectOption({ label: "现金抽屉 · 门店收银现金" });
    await press(page, "保存进货单");
    await press(page, answer);
    await page.getByRole("dialog").waitFor({ state: "detached" });
    const stored = await readRecords<Purchase>(page, "purchases");
    expect(stored.map(({ paidAmount }) => paidAmount)).toContain(paid);
  }
});

test("money that comes back from a supplier is told with the sum that each answer books", async () => {
  const [first, counted, second] = [-5, -3, -1].map((days) => addDays(todayDate(), days)) as [string, string, string];
  const at = `${counted} 20:00:00`;
  const drawer = account({ id: "drawer", name: "现金抽屉", openingBalance: 900, openingDate: counted });
  const pay = (amount: number, date: string) => ({
    ...{ amount, date, createdAt: `${date} 10:00:00` },
    ...{ payMethod: "现金", accountId: "drawer" },
  });
  const bought = purchase({
    ...{ supplierId: mill.id, supplierName: mill.name, payMethod: "现金", accountId: "drawer" },
    ...{ date: first, createdAt: `${first} 10:00:00`, totalAmount: 530, paidAmount: 530 },
    items: [purchaseItem({ name: "运费", qty: 1, unitCost: 530, amount: 530 })],
    payments: [pay(500, first), pay(30, second)],
  });
  const accounts = [{ ...drawer, countedAt: at, updatedAt: at }];
  const { page, owner } = await openLedger({ accounts, suppliers: [mill], purchases: [bought] });
  await signIn(page, owner);
  await openMenu(page, "进货录入");
  await page.getByRole("button", { name: "全部", exact: true }).last().click();
  await rowOf(page, mill.name).getByRole("button", { name: "编辑" }).click();
  await box(page, "进货单价").fill("430");
  await box(page, "累计已付金额").fill("430");
  await press(page, "保存进货单");
  const question = page.getByRole("dialog", { name: "已付的钱会变少" });
  await question.getByText(/供货商现在退了钱.*「现金抽屉」多 100\.00/).waitFor();
  await question.getByText(/当初就没付.*「现金抽屉」多 30\.00/).waitFor();
});

test("money that a supplier pays back on the same day comes into a drawer that was counted in between", async () => {
  const today = todayDate();
  const countedAt = `${today} 00:00:02`;
  // 900 were counted, without what the goods had cost.
  const drawer = account({ id: "drawer", name: "现金抽屉", openingBalance: 1000, openingDate: today });
  const bought = purchase({
    ...{ supplierId: mill.id, supplierName: mill.name, payMethod: "现金", accountId: "drawer" },
    ...{ date: today, createdAt: `${today} 00:00:01`, totalAmount: 100, paidAmount: 100 },
    items: [purchaseItem({ name: "运费", qty: 1, unitCost: 100, amount: 100 })],
  });
  const accounts = [{ ...drawer, countedAt, updatedAt: countedAt }];
  const { page, owner } = await openLedger({ accounts, suppliers: [mill], purchases: [bought] });
  await signIn(page, owner);
  await openMenu(page, "进货录入");
  await rowOf(page, mill.name).getByRole("button", { name: "编辑" }).click();
  await box(page, "累计已付金额").fill("60");
  await press(page, "保存进货单");
  const question = page.getByRole("dialog", { name: "已付的钱会变少" });
  await question.getByText(/供货商现在退了钱.*「现金抽屉」多 40\.00/).waitFor();
  await question.getByRole("button", { name: "供货商现在退了钱" }).click();
  await question.waitFor({ state: "hidden" });
  await openMenu(page, "资金账户");
  await page.getByText("940.00").first().waitFor();
});

test("a stock update that breaks off is finished when the purchase is opened again, and nothing comes in twice", async () => {
  const { service, page, shopId } = await openCloudShop({ products: [paper, ink], suppliers: [mill] });
  const stocks = () =>
    service
      .records({ shopId, entity: "products" })
      .filter(({ id }) => [paper.id, ink.id].includes(id))
      .map(({ data }) => [data?.name, data?.stock, data?.cost]);
  await openMenu(page, "进货录入");
  await page.getByRole("button", { name: "新增进货单" }).click();
  await page.getByRole("combobox", { name: "供货商" }).fill("宏达纸业");
  await typeLine(page, 0, ["雪山牌铜版纸", "500", "1.2"]);
  await press(page, "增加一行");
  await typeLine(page, 1, ["雪山牌墨粉", "3", "60"]);

  // The ink never arrives; of the paper only the answer is lost.
  let isCut = true;
  await page.route("**/sync/push", async (route) => {
    const body = route.request().postData() ?? "";
    if (!isCut || !body.includes('"products"')) return route.fallback();
    if (body.includes("雪山牌铜版纸"))
      await route.fetch({
        url: route
          .request()
          .url()
          .replace(/^https?:\/\/[^/]+/, service.url),
      });
    await route.fulfill({ status: 500 });
  });
  await press(page, "保存进货单");
  await page.getByRole("alert").first().waitFor();
  isCut = false;
  // The button has the focus again, though it was disabled meanwhile.
  const saveButton = page.getByRole("button", { name: "保存进货单" });
  await expect.poll(() => saveButton.evaluate((button) => button === document.activeElement)).toBe(true);
  await press(page, "取消");
  await rowOf(page, "成本与库存没有更新完").getByRole("button", { name: "编辑" }).click();
  await save(page);
  await page.getByText("成本与库存没有更新完").waitFor({ state: "detached" });
  await expect.poll(stocks).toEqual([
    [paper.name, 600, 1.2],
    [ink.name, 4, 60],
  ]);
  expect(service.records({ shopId, entity: "purchases" })).toHaveLength(1);
});

test("two deliveries that are entered on two computers at once get numbers of their own", async () => {
  const { service, page, shopId } = await openCloudShop({ suppliers: [mill] });
  const pages = [page, (await openComputer(service)).page];
  for (const each of pages) {
    await openMenu(each, "进货录入");
    await each.getByRole("button", { name: "新增进货单" }).click();
    await each.getByRole("combobox", { name: "供货商" }).fill("宏达纸业");
    await each.getByRole("combobox", { name: "货品名称" }).fill("收据本");
    await box(each, "进货单价").fill("12");
  }
  await Promise.all(pages.map(save));
  const codes = service.records({ shopId, entity: "purchases" }).map(({ data }) => String(data?.code).slice(-4));
  expect(codes.sort()).toEqual(["0001", "0002"]);
});

test("a purchase that two people pay at once keeps both payments, once it is known that they are two", async () => {
  const [drawer, wechat] = [account({ id: "drawer", name: "现金抽屉" }), account({ id: "wechat", name: "微信零钱" })];
  const sums = { totalAmount: 100, paidAmount: 0, unpaidAmount: 100, payMethod: "微信", accountId: "wechat" };
  const items = [purchaseItem({ qty: 1, unitCost: 100, amount: 100 })];
  const open = purchase({ supplierId: mill.id, date: todayDate(), items, ...sums });
  const records = { accounts: [drawer, wechat], suppliers: [mill], purchases: [open] };
  const { service, page, shopId, changeElsewhere } = await openCloudShop(records);
  await openMenu(page, "进货录入");
  await page.getByRole("button", { name: "编辑" }).click();
  await page.getByRole("dialog").getByRole("textbox", { name: "累计已付金额" }).fill("60");
  const inCash = { amount: 40, payMethod: "现金", accountId: "drawer", createdAt: nowDateTime(), operatorName: "小林" };
  const part = { paidAmount: 40, unpaidAmount: 60, payMethod: "现金", accountId: "drawer", payments: [inCash] };
  changeElsewhere({ purchases: [{ ...open, ...part }] });
  await press(page, "保存进货单");
  await page.getByText("小林刚付了 40.00（现金抽屉），你填了 60.00。").waitFor();
  // Waved away, the question comes back.
  await page.keyboard.press("Escape");
  await press(page, "保存进货单");
  await page.getByRole("button", { name: "不是，都记上" }).click();
  await save(page);
  const payments = [inCash, { amount: 60, payMethod: "微信", accountId: "wechat" }];
  const [stored] = service.records({ shopId, entity: "purchases" });
  expect(stored).toMatchObject({ data: { paidAmount: 100, unpaidAmount: 0, payments } });
});

test("another supplier's delivery does not take the place of one that arrived unanswered, whose goods come in", async () => {
  const suppliers = [mill, supplier({ id: "office", name: "得力办公" })];
  const { service, page, shopId } = await openCloudShop({ suppliers, products: [paper] });
  await openMenu(page, "进货录入");
  await page.getByRole("button", { name: "新增进货单" }).click();
  const from = page.getByRole("combobox", { name: "供货商" });
  await from.fill("宏达纸业");
  await typeLine(page, 0, [paper.name, "60", "1"]);
  service.answerNext({ path: "/sync/push", drop: "after" });
  await press(page, "保存进货单");
  await page.locator(".save-failure", { hasText: "结果未知" }).waitFor();
  await page.getByRole("button", { name: "重试连接" }).press("Enter");
  await page.getByRole("button", { name: "重试连接" }).waitFor({ state: "detached" });

  await from.fill("得力办公");
  await box(page, "数量").fill("10");
  await press(page, "保存进货单");
  await page.locator(".save-failure", { hasText: "刚才那张（宏达纸业）其实已经保存为 JH" }).waitFor();
  await save(page);
  const purchases = service.records({ shopId, entity: "purchases" }).map(({ data }) => data);
  expect(purchases).toMatchObject([
    { supplierName: "宏达纸业", totalAmount: 60 },
    { supplierName: "得力办公", totalAmount: 10 },
  ]);
  expect(new Set(purchases.map((each) => each?.code)).size).toBe(2);
  const held = service.records({ shopId, entity: "products" }).find(({ id }) => id === paper.id);
  expect(held?.data).toMatchObject({ stock: 170 });
});

test("what a colleague adds to a new supplier whose answer was lost outlasts the second try", async () => {
  const { service, page, shopId } = await openCloudShop();
  await openMenu(page, "供货商管理");
  await page.getByRole("button", { name: "新增供货商" }).click();
  await box(page, "供货商名称").fill("华东纸业");
  await loseAnswer(page, service, "suppliers");
  await press(page, "保存");
  await page.getByRole("alert").getByText("结果未知，请核对后再试").first().waitFor();
  const held = () => service.records({ shopId, entity: "suppliers" }).map(({ id, data }) => ({ id, ...data }));
  const [made] = held();
  service.changeRecord({ shopId, entity: "suppliers", id: made?.id ?? "", data: { ...made, phone: "13800000001" } });
  await synchronise(page);

  await press(page, "保存");
  await expect.poll(() => box(page, "联系电话").inputValue()).toBe("13800000001");
  await press(page, "保存");
  await page.getByText("供货商「华东纸业」已保存").waitFor();
  expect(held()).toMatchObject([{ name: "华东纸业", phone: "13800000001" }]);
});

test("who may see purchases but not delete them finds no button for it; boxes change no stock of sheets", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["viewPurchases"] },
  });
  const bought = purchase({
    ...{ supplierId: mill.id, supplierName: mill.name, date: todayDate(), totalAmount: 30, unpaidAmount: 30 },
    operatorId: user.id,
    items: [purchaseItem({ name: "装订夹", qty: 3, unitCost: 10, amount: 30 })],
  });
  const { page } = await openLedger({ users: [user], products: [paper], suppliers: [mill], purchases: [bought] });
  await signIn(page, staff);
  expect(await page.getByRole("navigation").getByRole("button", { name: "货品管理" }).count()).toBe(0);
  await openMenu(page, "进货录入");
  await rowOf(page, "装订夹").getByRole("button", { name: "编辑" }).click();
  await typeLine(page, 0, ["雪山牌铜版纸", "5", "120"]);
  await box(page, "计量单位").fill("箱");
  await page.getByText("不更新成本与库存：第 1 行按「箱」进货，货品按「张」计").waitFor();
  await save(page);
  expect(await page.getByRole("button", { name: "删除" }).count()).toBe(0);
  expect((await readRecords<Product>(page, "products")).find(({ id }) => id === paper.id)).toMatchObject({
    ...{ stock: 100, cost: 1 },
  });
});
