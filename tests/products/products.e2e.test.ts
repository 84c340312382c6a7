import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Product } from "../../app/renderer/core/records/product";
import { product } from "../../app/renderer/core/records/samples/product";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openCloudShop } from "../support/cloudShop";
import { press } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

const shown = (page: Page) => page.locator(".records > tbody > tr td:nth-child(2)").allInnerTexts();

async function openProducts(products: Product[]) {
  const { page, owner } = await openLedger({ products });
  await signIn(page, owner);
  await openMenu(page, "货品管理");
  const stored = async (id: string) => (await readRecords<Product>(page, "products")).find((each) => each.id === id);
  return { page, owner, stored };
}

/** Hands the page a file, as the system's dialog does. */
async function importFile(page: Page, name: string, buffer: Buffer) {
  await page.locator("input[type=file]").setInputFiles({ name, mimeType: "", buffer });
  await page.getByRole("dialog", { name: "确认批量导入" }).waitFor();
}

test("a new product is found by search, column and order, whose choice outlasts the page", async () => {
  const { page } = await openProducts([
    product({ id: "a", code: "25359001", name: "硫酸纸", category: "纸张", spec: "", price: 9 }),
    product({ id: "b", code: "25359002", name: "牛皮纸", category: "纸张", spec: "120g", price: 5 }),
  ]);
  await page.getByRole("button", { name: "新增货品" }).click();
  await page.getByLabel("货品名称", { exact: true }).fill("珠光纸");
  await page.getByRole("combobox", { name: "分类", exact: true }).fill("纸张");
  await page.getByRole("textbox", { name: "显示价格" }).fill("1,200");
  await page.getByLabel("货品编号").fill("25359002 ");
  await press(page, "保存货品");
  await page.getByText("已被「牛皮纸」占用，请换一个编号").waitFor();
  await page.getByLabel("货品编号").fill("25359003");
  await press(page, "保存货品");
  await page.getByText("货品「珠光纸」已保存").waitFor();

  await page.getByLabel("筛选货品分类").selectOption("纸张");
  await page.getByRole("button", { name: "新增货品" }).click();
  expect(await page.getByRole("combobox", { name: "分类", exact: true }).inputValue()).toBe("纸张");
  await page.keyboard.press("Escape");
  await page.getByTitle("按显示价格排序").click();
  await expect.poll(() => shown(page)).toEqual(["牛皮纸", "硫酸纸", "珠光纸"]);
  await page.getByRole("button", { name: "筛选规格" }).click();
  await page.getByLabel("（未填）").check();
  await page.getByRole("button", { name: "完成" }).click();
  await page.reload();
  await page
    .getByLabel("登录密码")
    .or(page.getByRole("heading", { name: "营业概览" }))
    .waitFor();
  await openMenu(page, "货品管理");
  await page.getByRole("button", { name: "规格：未填" }).waitFor();
  expect(await shown(page)).toEqual(["硫酸纸", "珠光纸"]);
  await page.getByPlaceholder("搜索货品名称").fill("zgz");
  await expect.poll(() => shown(page)).toEqual(["珠光纸"]);
  await rowOf(page, "珠光纸").getByText("1200.00").waitFor();
  await page.getByRole("button", { name: "全部清除" }).click();
  await page.getByRole("button", { name: "加载更多" }).waitFor();
});

test("the price list goes out and comes in unchanged; one with a wrong cell says which line is left out", async () => {
  const { page, stored } = await openProducts([product({ id: "a", code: "00123", name: "硫酸纸", price: 9 })]);
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出 Excel" }).click();
  await page.getByText("已导出 338 条货品档案").waitFor();
  await importFile(page, "货品.xlsx", await readFile(await (await download).path()));
  await page.getByText("文件里的 338 条货品与现有档案完全一致").waitFor();
  expect(await page.getByRole("button", { name: "确认写入 0 条" }).isDisabled()).toBe(true);
  await press(page, "取消");

  const lines = ["货品名称,货品编号,显示价格", "硫酸纸,00123,十元", "牛皮纸,,5", "硫酸纸,SP0001,7"];
  await importFile(page, "价目.csv", Buffer.from(lines.join("\n")));
  await page.getByText("第 2 行：「显示价格」的内容「十元」无法识别，已跳过").waitFor();
  await press(page, "确认写入 2 条");
  await page.getByText("批量导入完成：新增 1 条，更新 1 条").waitFor();
  expect((await stored("a"))?.price).toBe(9);
  expect(await stored("syscat0001")).toMatchObject({ price: 7, category: "黑白打印" });
});

test("names are put in order, merged and renamed, and the products follow", async () => {
  const { page, stored } = await openProducts([product({ id: "a", code: "Z1", category: "刻字", unit: "平米" })]);
  await page.getByRole("button", { name: "分组 / 单位管理" }).click();
  const list = page.getByRole("list", { name: "分组列表，可拖动排序" });
  const names = () => list.locator("li > .ellipsis").allInnerTexts();

  await page.getByRole("button", { name: "合并" }).click();
  await page.getByText("有 50 个货品在使用「平米」").waitFor();
  await press(page, "确认改名");
  await page.getByText("已把「平米」合并进「平方米」").waitFor();

  await page.getByRole("button", { name: "刻字 的更多操作" }).click();
  await page.getByRole("menuitem", { name: "改名…" }).click();
  await page.getByLabel("把「刻字」改名").fill("激光刻字");
  await page.keyboard.press("Enter");
  await press(page, "确认改名");
  await page.getByText("已改名为「激光刻字」").waitFor();

  const handle = page.getByRole("button", { name: "拖动排序：激光刻字" });
  const drag = async () => {
    const [from, to] = [(await handle.boundingBox())!, (await list.boundingBox())!];
    await page.mouse.move(from.x + 5, from.y + 5);
    await page.mouse.down();
    await page.mouse.move(from.x + 5, from.y - 20);
    await page.mouse.move(from.x + 5, to.y + 3);
    await expect.poll(async () => (await names())[0]).toBe("激光刻字");
  };
  await drag();
  await page.keyboard.press("Escape");
  await page.getByText("已取消排序").waitFor();
  await page.mouse.up();
  expect((await names()).at(-1)).toBe("激光刻字");
  await drag();
  await page.mouse.up();
  await handle.press("ArrowDown");
  expect(await names()).toMatchObject({ 0: "黑白打印", 1: "激光刻字" });
  // Typed and not added
  await page.getByLabel("新增分组").fill("烫金");
  await press(page, "保存");
  await page.getByText("分组与单位已保存").waitFor();

  const chips = page.getByRole("group", { name: "按分组筛选" }).getByRole("button");
  const offered = await chips.allInnerTexts();
  expect([...offered.slice(0, 3), offered.at(-1)]).toEqual(["全部", "黑白打印", "激光刻字", "烫金"]);
  expect(await stored("a")).toMatchObject({ category: "激光刻字", unit: "平方米" });
});

test("a price that was changed on another computer meanwhile stays, and so does what was typed here", async () => {
  const paper = product({ id: "a", code: "0001", name: "硫酸纸", cost: 3, price: 9 });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ products: [paper] });
  await openMenu(page, "货品管理");
  await rowOf(page, "硫酸纸").getByRole("button", { name: "编辑" }).click();
  await page.getByLabel("规格 / 描述").fill("A3");
  changeElsewhere({ products: [{ ...paper, price: 12 }] });
  await press(page, "保存货品");
  await expect.poll(() => page.getByRole("textbox", { name: "显示价格" }).inputValue()).toBe("12");
  await press(page, "保存货品");
  await page.getByText("货品「硫酸纸」已保存").waitFor();
  const stored = service.records({ shopId, entity: "products" }).find(({ id }) => id === paper.id);
  expect(stored?.data).toMatchObject({ spec: "A3", price: 12, cost: 3 });
});

test("staff see neither cost nor margin, change neither, and leave the owner's columns alone", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["manageProducts"] },
  });
  const paper = product({ id: "a", code: "0001", name: "硫酸纸", cost: 3, price: 9 });
  const { page, owner } = await openLedger({ products: [paper], users: [user] });
  const heads = () => page.locator(".records th").allInnerTexts();
  await signIn(page, staff);
  await openMenu(page, "货品管理");
  await rowOf(page, "硫酸纸").waitFor();
  expect(await heads()).toEqual("货品编号 货品名称 分类 规格 计量单位 显示价格 库存 状态 操作".split(" "));
  expect(await page.getByRole("button", { name: "删除" }).count()).toBe(0);
  await page.getByRole("button", { name: "列设置" }).click();
  expect(await page.getByLabel("成本单价（无权限）").isDisabled()).toBe(true);
  await press(page, "完成");

  await rowOf(page, "硫酸纸").getByRole("button", { name: "编辑" }).click();
  expect(await page.getByText("成本单价").count()).toBe(0);
  await page.getByRole("textbox", { name: "显示价格" }).fill("10");
  await press(page, "保存货品");
  await page.getByText("货品「硫酸纸」已保存").waitFor();
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出 Excel" }).click();
  const exported = await readFile(await (await download).path());
  const sheet = await readWorkbook(new File([exported], "货品.xlsx"));
  expect(sheet?.texts.flat().join()).not.toMatch(/成本|毛利|绩效/);
  await importFile(page, "货品.xlsx", exported);
  await page.getByText("与现有档案完全一致").waitFor();
  await press(page, "取消");
  const [stored] = (await readRecords<Product>(page, "products")).filter(({ id }) => id === "a");
  expect(stored).toMatchObject({ price: 10, cost: 3 });

  await page.getByRole("button", { name: "退出登录" }).click();
  await signIn(page, owner);
  await openMenu(page, "货品管理");
  await rowOf(page, "硫酸纸").waitFor();
  expect(await heads()).toEqual(expect.arrayContaining(["成本单价", "毛利", "员工绩效"]));
});
