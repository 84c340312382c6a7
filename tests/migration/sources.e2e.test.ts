import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { samplePdf, textLines } from "../readers/samplePdf";
import { openCloudShop } from "../support/cloudShop";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { press } from "../support/pageSteps";

/**
 * Gives the column of the file that is currently chosen for a field of the ledger.
 */
const column = (page: Page, field: string) => page.getByLabel(field, { exact: true }).locator("option:checked");

async function openMigration(page: Page) {
  await openMenu(page, "系统设置");
  await press(page, "数据迁移（导入旧账）");
}

/**
 * Only hands the file over; the caller waits for whatever should appear. Text is turned into UTF-8
 * bytes.
 */
const pick = (page: Page, name: string, buffer: Uint8Array | string) =>
  page.locator("input[type=file]").setInputFiles({ name, mimeType: "", buffer: Buffer.from(buffer) });

test("a statement in PDF becomes orders of the shop once its owner agrees to send the text", async () => {
  const { page, service, shopId } = await openCloudShop();
  await openMigration(page);
  const statement = samplePdf([
    { draw: textLines("Statement 2025", "2025-03-01\tBlue Sky\t1,200.50", "2025-03-02\tRed Sun\t99.50") },
  ]);
  // No kind has been chosen yet, and the one the page opens with takes no PDF. The file is
  // therefore picked again after changing to 期初应收.
  await pick(page, "对账单.pdf", statement);
  await page.getByText("PDF 识别目前只支持「历史单据」和「期初应收」").waitFor();

  await press(page, "6. 期初应收");
  await pick(page, "对账单.pdf", statement);
  await page.getByText("PDF 文字层已抽出").waitFor();
  expect(await page.getByRole("button", { name: "识别成明细表" }).isDisabled()).toBe(true);
  await page.getByText("我确认：这份 PDF 的文字会发送到云端 AI").click();
  // Ticking the box alone sends nothing; the text leaves only when the button is pressed.
  expect(service.requests({ path: "/ai/import-extract" })).toEqual([]);

  // The answer comes when the user has gone on to something else.
  service.answerNext({ path: "/ai/import-extract", delayMs: 500 });
  await press(page, "识别成明细表");
  await press(page, "5. 历史单据");
  await pick(page, "旧单.csv", "票号,往来单位,开单日,总计应收\nA1,蓝天,2025-03-01,50\n");
  await page.getByText("2 · 认列").waitFor();
  // Longer than the delay of 500 ms, so the late answer has arrived by now. It must not replace
  // the file or the columns chosen since.
  await page.waitForTimeout(700);
  expect(await page.getByText("旧单.csv").count()).toBe(1);
  expect(await column(page, "客户名称").textContent()).toBe("往来单位");

  // The service understands heads that the program's own rules don't know.
  await press(page, "AI 认列");
  await page.getByText("票号 →").or(page.getByText("总计应收 →")).first().waitFor();
  await press(page, "采纳全部 ≥60 分");
  await page.getByText(/已采纳 \d 条高置信度建议/).waitFor();
  // The customer in the only row of the file must not appear in what is sent to match the columns.
  expect(JSON.stringify(service.requests({ path: "/ai/import-map" })[0]?.body)).not.toContain("蓝天");

  await press(page, "6. 期初应收");
  await pick(page, "对账单.pdf", statement);
  // Consent has to be given anew for this pick. If the box were still ticked, this click would
  // clear it and lock the button.
  await page.getByText("我确认：这份 PDF 的文字会发送到云端 AI").click();
  await press(page, "识别成明细表");
  await page.getByText("识别出 2 行；请核对认列与预演").waitFor();
  await press(page, "预演这批数据");
  await page.getByText("我已核对预演结果").click();
  await press(page, "确认写入 2 条");
  // Two debts and the customers made for them, Blue Sky and Red Sun.
  await page.getByText("导入完成：写入 4 条").waitFor();
  const debts = service.records({ entity: "orders", shopId }).filter(({ data }) => String(data?.code).startsWith("QC"));
  // Sorting without a comparison goes by text, so 1200.5 comes before 99.5.
  expect(debts.map(({ data }) => data?.unpaidAmount).sort()).toEqual([1200.5, 99.5]);
});

test("staff are led to no migration", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["viewCustomers"] },
  });
  const { page } = await openLedger({ users: [user] });
  await signIn(page, staff);
  await openMenu(page, "系统设置");
  // Counting doesn't wait, so a page still loading would also give 0. The heading has to be there
  // first.
  await page.getByRole("heading", { name: "系统设置" }).waitFor();
  expect(await page.getByRole("button", { name: "数据迁移（导入旧账）" }).count()).toBe(0);
});
