import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import { order } from "../../app/renderer/core/records/samples/order";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { openCloudShop } from "../support/cloudShop";
import { fill } from "../support/dialogSteps";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

const save = (page: Page) => page.getByRole("dialog").getByRole("button", { name: "保存开票信息" }).click();

test("an order waits for its invoice, gets it and goes to the accountant", async () => {
  const businessDate = `${todayDate()} 10:00`;
  const orders = [
    order({
      id: "a",
      code: "GD1",
      customerName: "启明小学",
      totalAmount: 1200,
      businessDate,
      invoiceStatus: undefined,
    }),
    order({ id: "b", code: "GD2", totalAmount: 30, businessDate }),
    order({ id: "old", code: "GD0", totalAmount: 7, businessDate: "2020-01-05", invoiceStatus: "pending" }),
  ];
  const { page, owner } = await openLedger({ orders });
  await signIn(page, owner);
  await openMenu(page, "开票台账");
  await page.getByRole("tab", { name: "全部 2" }).waitFor();
  expect(await page.getByRole("tab").allInnerTexts()).toEqual(["全部\n2", "未开票\n0", "已开票\n0"]);
  await page.getByText("应开 0.00 元 · 其他日期还有 1 张").waitFor();
  await rowOf(page, "启明小学").getByRole("button", { name: "去开票" }).click();
  await save(page);
  await page.getByText("GD1 的开票信息已保存").waitFor();
  await page.getByText("应开 1,200.00 元").waitFor();

  await page.getByRole("tab", { name: "未开票" }).click();
  await rowOf(page, "启明小学").getByRole("button", { name: "去开票" }).click();
  await save(page);
  await page.getByText("已开票的单据必须填写发票号，方便日后查账").waitFor();
  await fill(page, "发票号码", "04412345");
  await fill(page, "开票金额", "1000。5");
  await fill(page, "税率（%）", "6");
  await save(page);
  await page.getByText("该条件下没有单据").waitFor();
  await page.getByRole("button", { name: "导出给会计" }).click();
  await page.getByText("当前筛选条件下没有可导出的单据").waitFor();

  await page.getByRole("tab", { name: "已开票" }).click();
  await rowOf(page, "04412345").getByText("增值税普通发票 · 1,000.50 元 · 税率 6% · 启明小学").waitFor();
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出给会计" }).click();
  const file = new File([await readFile(await (await download).path())], "台账.xlsx");
  expect((await readWorkbook(file))?.texts.flat()).toEqual(expect.arrayContaining(["GD1", "04412345"]));

  await rowOf(page, "04412345").getByRole("button", { name: "改发票" }).click();
  await fill(page, "开票日期", "2020-01-06");
  await save(page);
  await page.getByText("日期是 2020-01-06，列表现在没有显示这一天").waitFor();
});

test("money that another computer collects while an invoice is registered stays collected, and its invoice is named", async () => {
  const owed = order({ customerName: "启明小学", totalAmount: 80, unpaidAmount: 80, businessDate: todayDate() });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ orders: [owed] });
  await openMenu(page, "开票台账");
  await rowOf(page, "启明小学").getByRole("button", { name: "去开票" }).click();
  await page.getByRole("dialog").getByLabel("开票状态").selectOption("已开票");
  await fill(page, "发票号码", "04412345");
  const paid = { ...owed, receivedAmount: 80, unpaidAmount: 0, status: "paid" } as const;
  changeElsewhere({ orders: [{ ...paid, invoiceStatus: "issued", invoiceNo: "04410001" }] });
  await save(page);
  await page.getByText("另一台设备刚改过这张单，已刷新为最新，请重新操作").waitFor();
  await page.getByText("另一台设备刚给这张单登记了发票 04410001").waitFor();
  await page.getByRole("button", { name: "仍要保存" }).click();
  await page.getByText("的开票信息已保存").waitFor();
  const registered = { receivedAmount: 80, unpaidAmount: 0, invoiceStatus: "issued", invoiceNo: "04412345" };
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: registered }]);
});
