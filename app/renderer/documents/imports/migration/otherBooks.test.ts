import { expect, test } from "vitest";
import { findOtherBook } from "./otherBooks";
import { previewWith } from "./preview.samples";

test.each([
  ["2026年12月支出明细", "日期 单位 用途 金额", "12月.xlsx", "店里的支出"],
  ["", "姓名 底薪 提成 合计", "12月.xlsx", "店里发的工资"],
  ["我店欠别人的货款", "单位 欠款金额", "欠款.xlsx", "店里欠别人的钱"],
  ["", "日期 供应商 品名 金额 欠款", "12月.xlsx", "店里的进货"],
  ["", "日期 单位 用途 金额", "日常开支.xlsx", "店里的支出"],
  ["", "日期 客户 品名 金额", "收入支出.xlsx", undefined],
  ["12月收支流水", "日期 单位 内容 金额", "支出.xlsx", undefined],
  ["王姐奶茶店欠款", "日期 内容 金额", "12月.xlsx", undefined],
])("a list called %j with %s in %s holds %s", (title, heads, file, what) => {
  const table = { title, sheetName: "12月", headers: heads.split(" ") };
  expect(findOtherBook("openingReceivable", table, file)?.what).toBe(what);
  // Names and telephones may come in.
  expect(findOtherBook("suppliers", table, file)).toBeUndefined();
});

test("whoever brings such a list in as debts of customers is told before anything is written", async () => {
  const { warnings } = await previewWith("openingReceivable", ["单位", "金额"], [["房东老周", 3000]], {
    sourceName: "12月支出.xlsx",
  });
  expect(warnings[0]).toContain("这张表像是店里的支出，不是客户的账，请不要写入");
});
