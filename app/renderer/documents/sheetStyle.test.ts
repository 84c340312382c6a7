import { describe, expect, test } from "vitest";
import { type SheetSpec, styleSheet } from "./sheetStyle";

const style = (rows: SheetSpec["rows"], more: Partial<SheetSpec> = {}) => {
  const sheet = styleSheet({ name: "表", rows, ...more });
  return { ...sheet, rows: [...sheet.rows] };
};
const cellOf = (sheet: ReturnType<typeof style>, row: number, column: number) => sheet.rows[row]!.cells[column]!;

/** The look of a row in one word. */
function lookOf(sheet: ReturnType<typeof style>, row: number) {
  const { cells, merged, height } = sheet.rows[row]!;
  const { fill, border, font } = cells[0]?.style ?? {};
  if (merged) return height === 24 ? "title" : "section";
  if (fill === "388E3C") return "header";
  if (fill === "EEEEEE" && border?.top.style === "medium" && font?.bold) return "total";
  if (fill === "FAFAFA") return "striped";
  return border ? "data" : "plain";
}

test("every row is dressed as what it is", () => {
  const sheet = style(
    [
      ["图文快印 营业报表"],
      ["统计期间：2025-03", "单据数：", 2],
      [],
      ["收款方式汇总"],
      ["结算方式", "笔数", "应收金额"],
      ["微信", 1, 20],
      ["现金", 1, 30],
      ["合计", 2, 50],
      ["说明：盈余等于实收加上其他收入再减去已付的全部支出。"],
      ["期间盈余", 12],
    ],
    { headerRows: [4], totalRows: [9] },
  );
  expect(sheet.rows.map((_, row) => lookOf(sheet, row))).toEqual([
    "title",
    "plain",
    "plain",
    "section",
    "header",
    "data",
    "striped",
    "total",
    "plain",
    "total",
  ]);
  expect(sheet.width).toBe(3);
});

test("a first row with fewer than three filled cells is no header", () => {
  const sheet = style([
    ["姓名", "金额"],
    ["张三", 5],
  ]);
  expect([lookOf(sheet, 0), lookOf(sheet, 1)]).toEqual(["plain", "plain"]);
  expect(cellOf(sheet, 1, 1).style?.align).toBe("right");
});

test("a record with nothing but a name stays a record of its table", () => {
  const sheet = style([["供货商名称", "联系人", "备注"], ["恒达纸业", "", ""], ["宏图耗材", "", ""], ["第二组"]]);
  expect([1, 2, 3].map((row) => lookOf(sheet, row))).toEqual(["data", "striped", "section"]);
});

test("a lone text that does not stand first is never merged away", () => {
  expect(style([["", "", "制表人：李四"]]).rows[0]).toMatchObject({ merged: false });
});

test.each([
  ["显示价格", true],
  ["已退款", true],
  ["协议折让", true],
  ["营业额", true],
  ["账龄 0–30 天", true],
  ["最长账龄(天)", false],
  ["折扣率", false],
  ["税率(%)", false],
  ["结算方式", false],
  ["费用类别", false],
  ["优惠让利", true],
  ["坏账核销", true],
  ["信用额度", true],
  ["额度使用率", false],
])("numbers under %s are money: %s", (header, isMoney) => {
  const sheet = style([
    ["单号", "客户", header],
    ["GD1", "散客", 12],
  ]);
  expect(cellOf(sheet, 1, 2).style?.numberFormat).toBe(isMoney ? "#,##0.00" : undefined);
});

test("a label above the table makes the next column money, one that ends with a colon does not", () => {
  const sheet = style(
    [
      ["营业额（应收）", 10, "单据数：", 3],
      ["甲", "乙", "丙", "丁"],
    ],
    { headerRows: [1] },
  );
  expect([1, 3].map((column) => cellOf(sheet, 0, column).style?.numberFormat)).toEqual(["#,##0.00", undefined]);
});

test("a price of part of a cent is shown whole", () => {
  const sheet = style([
    ["货品", "单价"],
    ["复印", 0.035],
    ["名片", 30.1],
  ]);
  expect([1, 2].map((row) => cellOf(sheet, row, 1).style?.numberFormat)).toEqual(["#,##0.00##", "#,##0.00"]);
});

test("a count is no amount, even where amounts stand under it", () => {
  const sheet = style(
    [
      ["营业额（应收）", 10],
      ["单据数：", 3],
      ["结算方式", "笔数", "金额"],
      ["微信", 3, 10],
    ],
    { headerRows: [2] },
  );
  expect([0, 1, 3].map((row) => cellOf(sheet, row, 1).style?.numberFormat)).toEqual(["#,##0.00", undefined, undefined]);
});

test.each([
  ["日期", "2025-03-09", "yyyy-mm-dd"],
  ["业务日期", "2025-03-09 12:05", "yyyy-mm-dd hh:mm"],
  ["时间", "2025-03-09 12:05:59", "yyyy-mm-dd hh:mm:ss"],
  ["日期", "2025-02-30", undefined],
  ["最近登录", "从未登录", undefined],
  ["规格", "2025-03-09", undefined],
])("under %s, %s has the format %s", (header, text, format) => {
  const sheet = style([
    ["单号", "客户", header],
    ["GD1", "散客", text],
  ]);
  expect(cellOf(sheet, 1, 2).style?.numberFormat).toBe(format);
});

test("a customer whose name begins like a sum is dressed as any other", () => {
  const sheet = style([
    ["客户", "未结金额", "最早未结"],
    ["蓝天", 5, "2026-01-05"],
    ["合计广告", 5, "2026-01-05"],
    ["合计", 10, ""],
  ]);
  expect([1, 2, 3].map((row) => lookOf(sheet, row))).toEqual(["data", "striped", "total"]);
});

test("states stand out in data rows only", () => {
  const sheet = style([
    ["单号", "客户", "状态"],
    ["1", "散客", "挂账未付"],
    ["2", "散客", "已付"],
    ["3", "散客", "部分结清"],
    ["合计", "", "未付 3.00"],
  ]);
  expect([1, 2, 3, 4].map((row) => cellOf(sheet, row, 2).style?.font?.color)).toEqual([
    "C62828",
    "00796B",
    undefined,
    undefined,
  ]);
});

test("fills and borders run across short rows of a table, a total after a gap keeps its own width", () => {
  const sheet = style([["单号", "客户", "金额"], ["2", "散客"], [], ["合计", 5]], { headerRows: [0] });
  expect(sheet.rows.map(({ cells }) => cells.length)).toEqual([3, 3, 0, 2]);
});

describe("a sheet of more than 20000 rows", () => {
  const sheetOf = (count: number) =>
    style([["单号", "客户", "金额"], ...Array.from({ length: count - 1 }, () => ["1", "散客", 5])]);

  test("does without stripes, data borders and row heights", () => {
    const sheet = sheetOf(20_001);
    expect([lookOf(sheet, 0), lookOf(sheet, 2), sheet.rows[0]!.height]).toEqual(["header", "plain", undefined]);
    expect(cellOf(sheet, 2, 2).style?.numberFormat).toBe("#,##0.00");
  });

  test("one of exactly 20000 keeps them", () => {
    const sheet = sheetOf(20_000);
    expect([lookOf(sheet, 2), sheet.rows[0]!.height]).toEqual(["striped", 20]);
  });
});
