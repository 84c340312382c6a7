import { type CellObject, utils, write } from "@e965/xlsx";
import { expect, test, vi } from "vitest";
import { todayDate } from "../../../core/basics/dates";
import { buildImportPreview } from "./buildPreview";
import { autoMapColumns, chooseColumn } from "./columns";
import { readImportSheet, sheetsFor } from "./importTable";
import { IMPORT_KIND_ORDER, IMPORT_KINDS } from "./kinds";
import { previewWith } from "./preview.samples";
import { mappingQuestion, maskSampleValue } from "./samples";
import { downloadImportTemplate } from "./template";

const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<boolean>>() }));
vi.mock("../../../local/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));

type Cell = string | number | Partial<CellObject>;
const sheetFile = (...rows: Cell[][]) =>
  new File([write(utils.book_new(utils.aoa_to_sheet(rows), "明细"), { type: "array" })], "a.xlsx");

const { fields } = IMPORT_KINDS.orders;
const HEAD = ["单号", "日期", "客户", "品名", "数量", "金额"];

test("the head is found below titles, sums are left out, and amounts are read as they are stored", async () => {
  const amount = { t: "n", v: 1234.5, z: '#,##0"元"' } as const;
  const table = await readImportSheet(
    sheetFile(
      ["晨光图文 销售明细"],
      ["日期：2025-01-01 至 2025-12-31", "制表人：小周"],
      [],
      HEAD,
      ["A1", "2025-03-01", "蓝天", "名片", 1, amount],
      ["", "", "小 计：1,234.50"],
      ["合计说明", "", "", "", 1, 1],
      ["A2", "2025-03-02", "晨光", "海报", "合计", 1],
      ["A3", "2025-03-02", "晨光", "上月结转"],
      ["以上合计", "", "", "", 2, amount],
    ),
    fields,
  );
  expect(table).toMatchObject({ sheetName: "明细", headers: HEAD, headerRowIndex: 2, skippedSummaryRows: 2 });
  expect(table.rows.map(([first]) => first)).toEqual(["A1", "合计说明", "A2", "A3"]);
  expect(table.places).toEqual(["第 5 行", "第 7 行", "第 8 行", "第 9 行"]);
  expect([table.rows[0]?.[5], table.values?.[0]?.[5]]).toEqual(["1,235元", 1234.5]);
  expect((await readImportSheet(sheetFile(["店名"], HEAD, ["A1"]))).headers[0]).toBe("店名");
  await expect(readImportSheet(sheetFile([""]), fields)).rejects.toThrow("工作表「明细」里没有可读的数据行");
});

test("sums of groups and pages are left out, and a customer whose name sounds like one stays", async () => {
  const names = [
    "承前页",
    "蓝天",
    "蓝天 汇总",
    "合计广告",
    "合计广告 小计",
    "本月生活馆",
    "12月合计",
    "汇总",
    "过次页",
    ...["当日合计", "张数合计", "今日营业额", "日 结", "总额"],
  ];
  const below = ["当日合计", "蓝天 小计", "收款合计：120"].map((day) => [day, "", 9]);
  const rows = [...names.map((name) => ["2026-01-05", name, 9]), ...below, ["", "", "合计"]];
  const table = await readImportSheet(sheetFile(["日期", "客户", "金额"], ...rows), fields);
  expect(table.rows.map(([, name]) => name)).toEqual(["蓝天", "合计广告", "本月生活馆"]);
});

test("what stands over or under a part of a price list is no product, unless it has a price", async () => {
  const rows = [
    ["一、打印复印"],
    ["A4 打印", 0.3],
    ["装订类"],
    ["【喷绘写真】"],
    ["胶装"],
    ["二、三折页", 2],
    ["以上价格含税，量大从优"],
  ];
  const table = await readImportSheet(sheetFile(["项目", "单价"], ...rows), IMPORT_KINDS.products.fields);
  expect(table.rows.map(([name]) => name)).toEqual(["A4 打印", "胶装", "二、三折页"]);
});

test("a tall cell holds for all its lines, unless it is a sum or its price", async () => {
  const sheet = utils.aoa_to_sheet([
    ["日期", "客户", "单价", "应收", "品名", "老账本", "页码", "状态"],
    ["2025-03-01", "蓝天", "500元", "1,280.00元", "名片", "红皮", "12", "已结清"],
    ["", "", "", "", "海报"],
    ["", "晨光", "2.5元/张", "35元", "画册"],
    ["", "", "", "5元", "奖状"],
  ]);
  const tall = [
    { column: 0, lines: [1, 4] },
    { column: 1, lines: [1, 2] },
    { column: 2, lines: [1, 2] },
    { column: 3, lines: [1, 2] },
    { column: 5, lines: [1, 2] },
    { column: 6, lines: [1, 2] },
    { column: 7, lines: [1, 2] },
    { column: 1, lines: [3, 4] },
    { column: 2, lines: [3, 4] },
  ];
  sheet["!merges"] = tall.map(({ column: c, lines: [first = 0, last = 0] }) => ({
    s: { r: first, c },
    e: { r: last, c },
  }));
  const file = new File([write(utils.book_new(sheet, "明细"), { type: "array" })], "a.xlsx");
  expect((await readImportSheet(file, fields)).values).toEqual([
    ["2025-03-01", "蓝天", "500元", "1,280.00元", "名片", "红皮", "12", "已结清"],
    // Nobody knows yet what two of the columns are: a word holds for each line, a figure may be a sum.
    ["2025-03-01", "蓝天", "", "", "海报", "红皮", "", "已结清"],
    ["2025-03-01", "晨光", "2.5元/张", "35元", "画册"],
    ["2025-03-01", "晨光", "2.5元/张", "5元", "奖状"],
  ]);
});

test("a head of two rows gives each column its own name", async () => {
  const lower = ["", "", "", "", "应收", "已收"];
  const table = await readImportSheet(
    sheetFile(["单号", "日期", "客户", "品名", "金额", ""], lower, ["A1", "2025-03-01", "蓝天", "名片", 9, 8]),
    fields,
  );
  expect(table.headers).toEqual(["单号", "日期", "客户", "品名", "应收", "已收"]);
  expect(table.rows).toHaveLength(1);
});

test("what was received is told apart from what was due by the head above it", async () => {
  const rows = [
    ["日期", "客户", "金额", "收款", ""],
    ["", "", "", "金额", "方式"],
    ["2025-03-01", "蓝天", 9, 8, "微信"],
  ];
  const { headers } = await readImportSheet(sheetFile(...rows), fields);
  expect(headers).toEqual(["日期", "客户", "金额", "收款金额", "收款方式"]);
});

test("a price list keeps both of its prices, whatever the second one is called", async () => {
  const sheet = utils.aoa_to_sheet([
    ["价目表"],
    ["项目", "单位", "单价（元）", "", "说明"],
    ["", "", "零售价", "老客户价", ""],
    ["蓝图", "张", 3.5, 2.85, ""],
  ]);
  const reaching = (c: number) => ({ s: { r: 1, c }, e: { r: 2, c } });
  sheet["!merges"] = [reaching(0), reaching(1), { s: { r: 1, c: 2 }, e: { r: 1, c: 3 } }, reaching(4)];
  const file = new File([write(utils.book_new(sheet, "价目"), { type: "array" })], "a.xlsx");
  const table = await readImportSheet(file, IMPORT_KINDS.products.fields);
  expect(table.headers).toEqual(["项目", "单位", "零售价", "老客户价", "说明"]);
  expect(table.rows).toHaveLength(1);
});

test("orders of several months are read together, but no copy, no other list and no debts of each month", async () => {
  const sheet = (title: string, ...rows: Cell[][]) =>
    utils.aoa_to_sheet([
      [title],
      ["序号", ...HEAD],
      ...rows.map((row, index) => [index + 1, ...row]),
      ["合计", "", "", "", "", 1, 9],
      ["制表：小周"],
    ]);
  const [november, december] = [
    ["A1", "2025-11-01", "蓝天", "名片", 1, 9],
    ["A1", "2025-12-01", "蓝天", "名片", 1, 9],
  ];
  const book = utils.book_new(utils.aoa_to_sheet([["2025 年销售明细"]]), "封面");
  utils.book_append_sheet(book, sheet("11月明细", november!), "11月");
  utils.book_append_sheet(book, sheet("报价", ["B1", "2025-12-09", "蓝天", "标书", 1, 500]), "报价");
  utils.book_append_sheet(book, sheet("未收款", december!), "未收款");
  utils.book_append_sheet(book, sheet("12月明细", december!), "12月");
  const year = sheet("全年", november!, ["A1", "2025/12/1", "蓝天", "名片", 1, { t: "n", v: 9, z: "0.00" }]);
  utils.book_append_sheet(book, year, "2025年");
  utils.book_append_sheet(
    book,
    utils.aoa_to_sheet([
      ["货品", "单价"],
      ["名片", 9],
    ]),
    "价目",
  );
  utils.book_append_sheet(book, sheet("旧", ["A0", "2025-10-01", "蓝天", "名片", 1, 9]), "停用");
  utils.book_set_sheet_visibility(book, "停用", 1);
  const table = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), fields);
  const orders = sheetsFor("orders", table);
  expect(orders).toMatchObject({
    sheetName: "11月、12月",
    unread: ["报价", "未收款", "2025年", "价目", "停用（已隐藏）"],
    skippedSummaryRows: 2,
  });
  expect(orders.values).toEqual([[1, ...november!], ["制表：小周"], [1, ...december!], ["制表：小周"]]);
  expect(sheetsFor("openingReceivable", table)).toMatchObject({ rows: [{}, {}], sheetName: "11月" });
  const nothing = {
    customers: [],
    products: [],
    suppliers: [],
    orders: [],
    purchases: [],
    prepays: [],
    accounts: [],
    ledger: [],
    users: [],
  };
  const ctx = { ...nothing, operatorId: "", operatorName: "", sourceName: "a.xlsx", openingDate: "" };
  const mapping = autoMapColumns(table.headers, fields);
  const { stats } = await buildImportPreview({ kind: "orders", table, mapping, ctx });
  expect(stats).toMatchObject({ created: 2, orderAmount: 18 });
});

test.each<[carried: string, number: string, cells: Cell[], open: number]>([
  ["as it was", "A1", [0, 100], 100],
  ["with what was paid since", "A1", [30, 70], 70],
  ["without a number", "", [30, 70], 70],
])("a debt that the next month's sheet names once more, %s, is one order", async (_name, number, cells, open) => {
  const head = ["单号", "日期", "客户", "品名", "金额", "已付", "欠款"];
  const debt = [number, "2025-11-03", "蓝天", "名片", 100];
  const months = { 11: [...debt, 0, 100], 12: [...debt, ...cells] };
  const book = utils.book_new();
  for (const [month, carried] of Object.entries(months)) {
    const own = [`B${month}`, `2025-${month}-09`, "晨光", "海报", 50, 50, 0];
    utils.book_append_sheet(book, utils.aoa_to_sheet([head, carried, own]), `${month}月`);
  }
  const table = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), fields);
  const { headers, rows, ...more } = sheetsFor("orders", table);
  const { stats } = await previewWith("orders", headers, rows, {}, more);
  expect(stats).toMatchObject({ created: 3, skipped: 1, orderAmount: 200, unpaidAmount: open });
});

test.each<[tabs: string, read: string, customers: string]>([
  ["城关一小 刘芳 支出 Sheet4", "城关一小 刘芳", ""],
  ["刘芳 王五 12月", "刘芳 王五", "王五"],
  ["刘芳 王五", "", ""],
  ["打印 广告部", "", "打印"],
])("of the sheets %s without a column for it, those of customers are %s", async (tabs, read, customers) => {
  const book = utils.book_new();
  for (const tab of tabs.split(" ")) {
    const rows = [
      ["日期", "项目", "数量", "金额", "已付"],
      ["2026-10-08", "试卷", 1, 50, 20],
      ["合计", "", "", 50, 20],
    ];
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows), tab);
  }
  const file = new File([write(book, { type: "array" })], "a.xlsx");
  const table = await readImportSheet(file, fields, [{ name: customers }]);
  const { headers, rows, values = [], ...more } = sheetsFor("orders", table);
  const { orders, warnings } = await previewWith("orders", headers, rows, {}, { ...more, values });
  expect(orders.map(({ customerName }) => customerName).join(" ")).toBe(read);
  expect(warnings.some((text) => text.includes(`已把工作表名当作客户：${read.replace(" ", "、")}。`))).toBe(
    read !== "",
  );
});

test.each([
  ["借方", "贷方"],
  ["欠款", "还款"],
])("the accounts of customers, each on its own sheet with %s and %s, come in together", async (due, paid) => {
  const book = utils.book_new();
  for (const tab of ["宏远公司", "老马"]) {
    const account = [
      ["日期", "摘要", due, paid, "余额"],
      ["", "上年结转", "", "", 30],
      ["2025-11-05", "画册", 100, "", 130],
      ["2025-11-09", "支票", "", 60, 70],
      ["2025-11-30", "上月结转", "", "", 70],
    ];
    utils.book_append_sheet(book, utils.aoa_to_sheet(account), tab);
  }
  const table = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), fields);
  const { headers, rows, ...more } = sheetsFor("orders", table);
  const { orders, errors } = await previewWith("orders", headers, rows, {}, more);
  expect(orders.map((order) => `${order.customerName} ${order.totalAmount} ${order.unpaidAmount}`)).toEqual([
    "宏远公司 100 40",
    "老马 100 40",
  ]);
  // What was owed before stands nowhere else.
  expect(errors).toEqual(Array(2).fill(expect.stringContaining("以前的欠款没有导入")));
});

test.each([
  ["华信地产 对账", "华信地产", ["客户名称", "华信地产"]],
  ["宏图图文12月往来 对账单", "12月往来", ["余额", "180"]],
  ["宏图图文 月结结算", "结算", ["余额", "180"]],
])("a statement that names its customer above the head and on its tab is theirs: %s", async (title, tab, last) => {
  const heads = ["日期", "内容", "数量", "金额", "已付", "余额"];
  const sheet = utils.aoa_to_sheet([[title], heads, ["2026-12-03", "图纸", 1, 180, "", 180]]);
  const file = new File([write(utils.book_new(sheet, tab), { type: "array" })], "a.xlsx");
  const { headers, rows } = await readImportSheet(file, fields);
  expect([headers.at(-1), rows[0]?.at(-1)]).toEqual(last);
});

test("a sheet that a program has numbered goes on with the book unless its rows are the same", async () => {
  const day = (text: string) =>
    utils.aoa_to_sheet([
      ["日期", "客户", "品名", "金额"],
      ...["名片", "海报"].map((goods) => [text, "蓝天", goods, 9]),
    ]);
  const book = utils.book_new(day("2026-01-05"), "流水账");
  for (const [index, text] of ["2026-01-09", "2026-01-05"].entries()) {
    utils.book_append_sheet(book, day(text), `流水账 (${index + 2})`);
  }
  const table = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), fields);
  expect(sheetsFor("orders", table)).toMatchObject({ sheetName: "流水账、流水账 (2)", unread: ["流水账 (3)"] });
});

test.each(["元月", "一月", "1月 (2)"])(
  "the sheet %s goes on with that of December, also where only days stand in it",
  async (tab) => {
    const month = (day: number, goods: string) =>
      utils.aoa_to_sheet([
        ["日", "客户", "品名", "金额"],
        [day, "蓝天", goods, 9],
      ]);
    const book = utils.book_new(month(30, "名片"), "12月");
    utils.book_append_sheet(book, month(2, "海报"), tab);
    const table = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), fields);
    const { rows, unread } = sheetsFor("orders", table);
    expect([rows.map(([day]) => day), unread]).toEqual([["12月30日", "1月2日"], []]);
  },
);

test.each([
  ["2024年账.xlsx", "12月 1月", "2024年12月5日 2025年1月5日"],
  ["2024年账.xlsx", "12月 11月 1月", "2024年12月5日 2024年11月5日 2024年1月5日"],
  ["2024年账.xlsx", "1月 12月", "2024年1月5日 2024年12月5日"],
])("in %s, the sheets %s are of %s", async (name, tabs, days) => {
  const book = utils.book_new();
  for (const tab of tabs.split(" ")) {
    const rows = [
      ["日期", "客户", "品名", "金额"],
      [`${Number.parseInt(tab, 10)}.5`, "蓝天", `名片${tab}`, 9],
    ];
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows), tab);
  }
  const table = await readImportSheet(new File([write(book, { type: "array" })], name), fields);
  expect(
    sheetsFor("orders", table)
      .rows.map(([day]) => day)
      .join(" "),
  ).toBe(days);
});

test("what is sold every month makes no copy of a month whose days stand beside their first sale only", async () => {
  const month = (name: string, day: string) => {
    const rows = [
      ["日期", "客户", "品名", "金额"],
      [day, "蓝天", `名片${name}`, 9],
      ["", "散客", "复印", 0.5],
    ];
    return [utils.aoa_to_sheet([...rows, ["", "晨光", `海报${name}`, 8]]), name] as const;
  };
  const book = utils.book_new(...month("1月", "2026-01-05"));
  utils.book_append_sheet(book, ...month("2月", "2026-02-05"));
  const table = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), fields);
  expect(sheetsFor("orders", table)).toMatchObject({ sheetName: "1月、2月", unread: [] });
});

test("the list of a month that names its days alone has whole days", async () => {
  const rows = [["2026年2月流水"], ["日", "客户", "品名", "金额"], [5, "蓝天", "名片", 9], ["16号", "晨光", "海报", 8]];
  const table = await readImportSheet(sheetFile(...rows), fields);
  expect(table.values?.map(([day]) => day)).toEqual(["2026年2月5日", "2026年2月16日"]);
});

test("year and month of a day may stand on the tab, or once in columns beside it", async () => {
  const tab = utils.book_new(
    utils.aoa_to_sheet([
      ["日", "客户", "金额"],
      [30, "蓝天", 9],
    ]),
    "2025.12",
  );
  const byTab = await readImportSheet(new File([write(tab, { type: "array" })], "a.xlsx"), fields);
  const sheet = utils.aoa_to_sheet([
    ["2025年", "", "客户", "金额"],
    ["月", "日", "", ""],
    [11, 29, "蓝天", 9],
    ["", 30, "蓝天", 9],
  ]);
  sheet["!merges"] = [2, 3].map((c) => ({ s: { r: 0, c }, e: { r: 1, c } }));
  const file = new File([write(utils.book_new(sheet, "账"), { type: "array" })], "a.xlsx");
  const byColumn = await readImportSheet(file, fields);
  const rows = [byTab.rows[0]?.[0], byColumn.rows[0]?.[1], byColumn.rows[1]?.[1]];
  expect(rows).toEqual(["2025年12月30日", "2025年11月29日", "2025年11月30日"]);
});

test("a book below one year that goes on in January names the next one, also where months have a column of their own", async () => {
  const lines = [
    [12, 30, "蓝天", 9],
    ["", 31, "晨光", 8],
    [1, 2, "蓝天", 7],
    ["", 3, "晨光", 6],
  ];
  const file = sheetFile(["2024年", "", "", ""], ["月", "日", "客户", "金额"], ...lines);
  const { rows } = await readImportSheet(file, fields);
  expect(rows.map((row) => row[1])).toEqual(["2024年12月30日", "2024年12月31日", "2025年1月2日", "2025年1月3日"]);
});

test.each([
  ["2024年3月", "流水", "a.csv", "2024年3月15日"],
  ["流水", "2024年度 制表：2025年1月2日", "a.csv", "2024年3月15日"],
  ["Sheet1", "流水", "2023年订单.csv", "2023年3月15日"],
  ["Sheet1", "流水", "订单_20240105.csv", "3.15"],
  ["Sheet1", "2023年10月至2024年5月", "a.csv", "2024年3月15日"],
  ["Sheet1", "2023年3月至2024年5月", "a.csv", "3.15"],
  ["2999年", "流水", "a.csv", "3.15"],
])("3.15 in the list %s, %s, %s is %s", async (sheetName, title, fileName, date) => {
  const sheet = utils.aoa_to_sheet([[title], ["日期", "客户", "金额"], ["3.15", "蓝天", 9]]);
  const file = new File([write(utils.book_new(sheet, sheetName), { type: "array" })], fileName.replace("csv", "xlsx"));
  const { rows } = await readImportSheet(file, fields);
  expect(rows.map(([day]) => day)).toEqual([date]);
});

test.each([
  ["2024年流水账", "12.28 12.30 1.2 1.3", "2024 2024 2025 2025"],
  ["2024年12月—2025年1月流水", "12.28 12.30 1.2 1.3", "2024 2024 2025 2025"],
  ["2024年12月流水", "12.28 12.30 1.2 1.3", "2024 2024 2025 2025"],
  ["2025年1月流水", "12.28 12.30 1.2 1.3", "2024 2024 2025 2025"],
  ["2024年流水账", "1.3 1.2 12.30 12.28", "2025 2025 2024 2024"],
  ["流水", "2024-12-27 12.30 1.2 1.3", "2024 2024 2025 2025"],
  ["2024年流水账", "1.5 1.20 11.3 12.4", "2024 2024 2024 2024"],
  ["2024年流水账", "12.4 1.5 12.9 2.1 11.3", "2024 2024 2024 2024 2024"],
])("below %s, the days %s are of the years %s", async (title, days, years) => {
  const rows = days.split(" ").map((day) => [day, "蓝天", 9]);
  const { rows: read } = await readImportSheet(sheetFile([title], ["日期", "客户", "金额"], ...rows), fields);
  expect(read.map(([day]) => String(day).slice(0, 4)).join(" ")).toBe(years);
});

test.each<[string, Cell[], string[]]>([
  ["as the rows go on", [12.3, 12.8, 12.1, 12.15, 12.2, 12.25, 12.3], ["3", "8", "10", "15", "20", "25", "30"]],
  ["the newest first", ["12.25", 12.2, 12.15, 12.1, 12.1, 12.8, 12.3], ["25", "20", "15", "10", "10", "8", "3"]],
  ["from month to month", [12.28, 12.29, 12.3, 1.1, 1.2, 1.4], ["28", "29", "30", "1", "2", "4"]],
  ["or open", [12.1, 12.15, 12.16], ["1|10", "15", "16"]],
  ["or open in a list without order", [12.9, 12.4, 12.1, 12.8], ["9", "4", "1|10", "8"]],
])("the number 12.1 is the day that it must be, %s", async (_name, cells, days) => {
  const rows = cells.map((cell) => [cell, "蓝天", 9]);
  const table = await readImportSheet(sheetFile(["日期", "客户", "金额"], ...rows), fields);
  const { orders, warnings } = await previewWith("orders", table.headers, table.rows, {}, table);
  const doubts = warnings.flatMap(
    (text) => /可能是 \d+月(\d+)日，也可能是 \d+月(\d+)日/.exec(text)?.slice(1).join("|") ?? [],
  );
  expect(orders.map(({ businessDate }) => String(Number(businessDate.slice(8))))).toEqual(
    days.map((day) => day.split("|")[0]),
  );
  expect(doubts).toEqual(days.filter((day) => day.includes("|")));
});

test("the list is read, and not the instructions before it, also where it goes on beside itself", async () => {
  const book = utils.book_new(
    utils.aoa_to_sheet([
      ["品名", "单价"],
      ["必填", "选填"],
    ]),
    "填写说明",
  );
  const [list, note] = [["品名", "单价", "", "品名", "单价"], ["注：以上价格不含税"]];
  const rows = [
    ["晨光图文价目表"],
    list,
    ["名片", 15, "", "胶装", 5],
    ["同上", 25, "", "覆膜", 3],
    note,
    list,
    ["海报", 9],
  ];
  utils.book_append_sheet(book, utils.aoa_to_sheet(rows), "价目");
  const { fields: columns } = IMPORT_KINDS.products;
  const table = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), columns);
  expect(table).toMatchObject({ sheetName: "价目", headers: ["品名", "单价", ""], unread: ["填写说明"] });
  const goods = ["名片 15", "名片 25", "注：以上价格不含税", "海报 9", "胶装 5", "覆膜 3"];
  expect(table.values?.map((row) => row.join(" ").trim())).toEqual(goods);
});

test("where no column has a known name, the head is below the titles all the same", async () => {
  const head = ["序号", "单位/姓名", "手机", "还欠多少"];
  const rows = [["往来欠款"], ["制表：杨姐"], head, [1, "蓝天", "", 12.5]];
  expect((await readImportSheet(sheetFile(...rows), IMPORT_KINDS.openingReceivable.fields)).headers).toEqual(head);
});

test.each([
  ["customers", "客户名称 名称 账期 状态 备注 备注", { name: 0, creditDays: 2, active: 3, remark: 4 }],
  ["orders", "金额 应收金额 项目 客户", { amount: 0, totalAmount: 1, projectName: 2, customerName: 3 }],
  [
    "orders",
    "日期 客户 做什么 金额 收了 怎么付",
    { businessDate: 0, customerName: 1, itemName: 2, amount: 3, received: 4, payMethod: 5 },
  ],
  ["openingPrepay", "客户 存了 用掉 还剩", { customerName: 0, amount: 3 }],
  ["orders", "月份 客户 金额", { businessDate: 0, customerName: 1, amount: 2 }],
  ["orders", "项目 项目名称 编号", { itemName: 0, projectName: 1, code: 2 }],
  ["accountBalance", "账户 余额（元）", { name: 0, balance: 1 }],
  ["accountBalance", "账户 期初余额 收入 支出 期末余额", { name: 0, balance: 4 }],
  ["openingReceivable", "客户 应收金额 已收金额 未收金额", { customerName: 0, amount: 3 }],
  ["orders", "客户 应收金额 已结金额 未结金额", { customerName: 0, totalAmount: 1, received: 2, unpaid: 3 }],
  ["orders", "客户 小计 优惠后金额 成本金额", { customerName: 0, amount: 1, totalAmount: 2, cost: 3 }],
  ["openingReceivable", "客户 期初应收 本期收款 期末余额", { customerName: 0, amount: 3 }],
  ["orders", "日期 客户编号 客户全称 应收日期 金额", { businessDate: 0, customerName: 2, amount: 4 }],
  ["customers", "客户地址 客户住址 电话", { address: 0, phone: 2 }],
  ["suppliers", "供应商编号 供应商全称", { name: 1 }],
  ["customers", "序号 姓名 手机", { name: 1, phone: 2 }],
  ["orders", "日期 姓名 客户 金额", { businessDate: 0, customerName: 2, amount: 3 }],
  ["customers", "单位编号 单位全名 地区全名", { code: 0, name: 1 }],
  ["products", "品名 库存上限 当前库存 库存金额", { name: 0, stock: 2 }],
  ["products", "产品 产品规格 产品单价", { name: 0, spec: 1, price: 2 }],
  ["products", "序号 项目 商品单价", { name: 1, price: 2 }],
  ["openingReceivable", "单位 上年结转 欠款合计", { customerName: 0, amount: 2 }],
  [
    "orders",
    "收货单位 品名 单位 张数 应付款 预付款",
    { customerName: 0, itemName: 1, unit: 2, qty: 3, totalAmount: 4, received: 5 },
  ],
  ["orders", "日期 单位 业务 数量 金额", { businessDate: 0, customerName: 1, itemName: 2, qty: 3, amount: 4 }],
  ["products", "品名规格 单位 单价", { name: 0, unit: 1, price: 2 }],
  ["orders", "日期 客户 产品 商品数量 金额", { businessDate: 0, customerName: 1, itemName: 2, qty: 3, amount: 4 }],
  ["orders", "客户 金额 定金（元） 余款", { customerName: 0, amount: 1, received: 2, status: 3 }],
  ["orders", "客户 金额 订金 尾款 尾款已付", { customerName: 0, amount: 1, received: 2, status: 4 }],
  ["orders", "客户 总计 未收款金额", { customerName: 0, totalAmount: 1, unpaid: 2 }],
  ["orders", "客户 应收 已收 累计欠款", { customerName: 0, totalAmount: 1, received: 2 }],
  ["orders", "客户 销售金额 成本合计 毛利", { customerName: 0, amount: 1, cost: 2 }],
  ["orders", "客户 订单金额 优惠金额 应付金额", { customerName: 0, discount: 2, totalAmount: 3 }],
  ["orders", "客户 折前单价 折后单价 折后金额 税额 价税合计", { customerName: 0, price: 2, amount: 3, totalAmount: 5 }],
  ["orders", "客户 数量 单价 金额 折扣 优惠后", { customerName: 0, qty: 1, price: 2, amount: 3, totalAmount: 5 }],
  ["orders", "客户 单价 折后 数量 金额", { customerName: 0, price: 2, qty: 3, amount: 4 }],
  ["orders", "客户 品名 折后 已付", { customerName: 0, itemName: 1, totalAmount: 2, received: 3 }],
  ["orders", "收货单位 货物名称 含税金额", { customerName: 0, itemName: 1, amount: 2 }],
  ["orders", "客户 不含税金额 税额 含税金额", { customerName: 0, amount: 1, totalAmount: 3 }],
  ["orders", "会员名 商品总额 实收", { customerName: 0, totalAmount: 1, received: 2 }],
  ["accountBalance", "账户 上月余额 收入 支出 本月余额", { name: 0, balance: 4 }],
  ["openingPrepay", "客户 本金余额 赠送余额 总余额", { customerName: 0, amount: 3 }],
  ["openingPrepay", "客户 手机 折扣 欠款 预存", { customerName: 0, customerPhone: 1, amount: 4 }],
  ["openingPrepay", "客户 预存日期 储值金额", { customerName: 0, amount: 2 }],
  ["openingPrepay", "姓名 卡内余额 办卡日期 到期日期 最近消费时间", { customerName: 0, amount: 1 }],
  ["openingPrepay", "姓名 卡内余额 办卡日期 余额日期", { customerName: 0, amount: 1, date: 3 }],
  ["accountBalance", "账户 开户日期 余额", { name: 0, balance: 2 }],
  ["openingReceivable", "客户 折扣 欠账 预存", { customerName: 0, amount: 2 }],
  ["openingReceivable", "客户 应收 预收 净应收", { customerName: 0, amount: 3 }],
  ["products", "品名 卖价 最低库存", { name: 0, price: 1 }],
  ["products", "品名 原价 现价", { name: 0, price: 2 }],
  ["products", "品名 同行 熟客 散客", { name: 0, price: 3 }],
  [
    "orders",
    "客户 金额 定金 已收 坏账 结清",
    { customerName: 0, amount: 1, deposit: 2, received: 3, writeOff: 4, status: 5 },
  ],
  ["openingPrepay", "会员 充值金额 卡内余额", { customerName: 0, amount: 2 }],
  ["openingReceivable", "客户 欠款金额 剩余欠款", { customerName: 0, amount: 2 }],
  ["openingReceivable", "客户 欠款金额 已还金额 剩余", { customerName: 0, amount: 3 }],
  ["openingReceivable", "客户 总金额 已付 未付", { customerName: 0, amount: 3 }],
  ["openingReceivable", "客户 上期欠款 本期应收 本期已收 本期欠款", { customerName: 0, amount: 4 }],
  ["orders", "客户 品名 单价 订单金额", { customerName: 0, itemName: 1, price: 2, totalAmount: 3 }],
  ["openingReceivable", "客户 欠款（元） 预存余额", { customerName: 0, amount: 1 }],
  ["openingReceivable", "客户 未结合计 逾期未结 信用额度", { customerName: 0, amount: 1 }],
  ["openingReceivable", "客户 欠款 余额", { customerName: 0, amount: 1 }],
  ["openingReceivable", "客户 1月欠款 2月欠款 合计", { customerName: 0, amount: 3 }],
  ["customers", "单位名称 赊账额度 账期", { name: 0, creditLimit: 1, creditDays: 2 }],
  ["orders", "开单日期 开单人 客户 金额", { businessDate: 0, operatorName: 1, customerName: 2, amount: 3 }],
  ["suppliers", "单位 联系人 电话 主营", { name: 0, contact: 1, phone: 2, category: 3 }],
  ["openingPrepay", "客户 预存金额 已用金额 余额", { customerName: 0, amount: 3 }],
] as const)("of %s, the columns %s are told apart", (kind, headers, mapping) => {
  expect(autoMapColumns(headers.split(" "), IMPORT_KINDS[kind].fields)).toEqual(mapping);
});

test("a column that is chosen for a field feeds no other any more", () => {
  expect(chooseColumn({ unit: 1, qty: 2 }, "customerName", 1)).toEqual({ customerName: 1, qty: 2 });
  expect(chooseColumn({ unit: 1, qty: 2 }, "unit", undefined)).toEqual({ qty: 2 });
});

test.each(IMPORT_KIND_ORDER)("the template of %s is understood, and its examples are not imported", async (kind) => {
  await downloadImportTemplate(kind);
  const [contents, name] = save.mock.lastCall!;
  const spec = IMPORT_KINDS[kind];
  expect(name).toBe(`${spec.label}导入模板.xlsx`);
  const table = await readImportSheet(new File([contents], name), spec.fields);
  const mapping = autoMapColumns(table.headers, spec.fields);
  expect(Object.values(mapping)).toHaveLength(spec.fields.length);
  // Whoever overwrites the sums alone means those of today.
  if (mapping.date !== undefined) expect(table.rows[0]?.[mapping.date]).toBe(todayDate());
  const nothing = {
    customers: [],
    products: [],
    suppliers: [],
    orders: [],
    purchases: [],
    prepays: [],
    accounts: [],
    ledger: [],
    users: [],
  };
  const ctx = { ...nothing, operatorId: "", operatorName: "", sourceName: name, openingDate: "" };
  const { stats, warnings } = await buildImportPreview({ kind, table, mapping, ctx });
  expect(stats).toMatchObject({ created: 0, skipped: 2, failed: 0 });
  expect(warnings[0]).toContain("是模板自带的示例，已跳过");
});

test.each([
  [" 已结清 ", "已结清"],
  ["2025-12-31 08:30", "2025-12-31 08:30"],
  ["2025-12-31 张三", "2***"],
  ["2025-12-31 张三 13800138000", "2025-12-31 张三 138****00"],
  ["13800138000", "138****00"],
  ["1,234.50", "1,234.50"],
  ["12,345,678", "123****78"],
  ["张三", "张*"],
  ["江城第一医院", "江***"],
  ["zhang@example.com", "zh***"],
])("the service sees %s as %s", (value, masked) => {
  expect(maskSampleValue(value)).toBe(masked);
});

test("the service is asked with heads and a few samples alone", () => {
  const rows = [
    ["张三", "x", 5],
    ["张三", "", 5],
    ["李四", "", 6],
  ];
  expect(mappingQuestion("openingReceivable", { headers: [" 客户 ", "", "欠款"], rows })).toMatchObject({
    headers: ["客户", "欠款"],
    samples: [
      ["张*", "李*"],
      ["5", "6"],
    ],
    fields: [
      { key: "customerName", required: true, hint: "客户名称/客户单位/客户/单位名称/往来单位/欠款单位" },
      {},
      {},
      {},
      {},
    ],
  });
});

test.each<[string, Cell[][], string[]]>([
  [
    "names and sums",
    [
      ["钱师傅", "350元"],
      ["孙师傅", 80],
    ],
    ["客户名称", "期初应收"],
  ],
  ["a title above them", [["欠条"], ["钱师傅", 120], ["孙师傅", 80]], ["客户名称", "期初应收"]],
  [
    "numbered lines with telephones",
    [
      [1, "钱师傅", "13800001111", 120],
      [2, "孙师傅", "", 80],
    ],
    ["第 1 列", "客户名称", "联系电话", "期初应收"],
  ],
  [
    "two sums, of which the user has to choose",
    [
      ["钱师傅", 120, 60],
      ["孙师傅", 80, 0],
    ],
    ["客户名称", "第 2 列", "第 3 列"],
  ],
])("a list of debts without a head keeps its first line: %s", async (_, rows, headers) => {
  const table = await readImportSheet(sheetFile(...rows), IMPORT_KINDS.openingReceivable.fields);
  expect(table.headers).toEqual(headers);
  expect(table.rows).toHaveLength(2);
});

test("of a list without a head whose kind is open, nobody knows what the sums are", async () => {
  const all = Object.values(IMPORT_KINDS).flatMap((kind) => kind.fields);
  const { headers } = await readImportSheet(sheetFile(["钱师傅", 350], ["孙师傅", 80]), all);
  expect(headers).toEqual(["第 1 列", "第 2 列"]);
});

test("a list of names and telephones keeps its first line, too", async () => {
  const table = await readImportSheet(sheetFile(["王芳", "13600066677"], ["李强", ""]), IMPORT_KINDS.customers.fields);
  expect([table.headers, table.rows.length]).toEqual([["客户名称", "联系电话"], 2]);
});

test.each<[string, Cell[][], number[]]>([
  [
    "in their heads",
    [
      ["客户", "金额（分）", "已收(角)"],
      ["蓝天", 3550, 205],
    ],
    [35.5, 20.5],
  ],
  ["in the title", [["单位：分"], ["客户", "金额", "已收"], ["蓝天", 3550, "20.5元"]], [35.5, 20.5]],
  [
    "by a column for each digit",
    [
      ["客户", "元", "角", "分", "已收"],
      ["蓝天", 35, 5, "", 20.5],
    ],
    [35.5, 20.5],
  ],
  [
    "by such columns with their units",
    [
      ["客户", "元", "角", "已收"],
      ["蓝天", "35元", "5角", 20.5],
    ],
    [35.5, 20.5],
  ],
  [
    "by such columns of two sums",
    [
      ["客户", "应收", "", "已收", ""],
      ["", "元", "角", "元", "角"],
      ["蓝天", 35, 5, 20, 5],
    ],
    [35.5, 20.5],
  ],
])("sums that a sheet has in another unit, %s, come in as yuan", async (_, rows, [due, paid]) => {
  const table = await readImportSheet(sheetFile(...rows), fields);
  const { orders } = await previewWith("orders", table.headers, table.rows, {}, table);
  expect(orders).toMatchObject([{ totalAmount: due, receivedAmount: paid }]);
});

test("telephones and prices for ten thousand pieces are no sums in another unit", async () => {
  const rows = [
    ["品名", "联系电话", "单价（万）", "成本（角）"],
    ["宣传单", 13800001111, 300, 5],
  ];
  const valuesOf = async (...above: Cell[][]) =>
    (await readImportSheet(sheetFile(...above, ...rows), IMPORT_KINDS.products.fields)).values;
  expect(await valuesOf()).toEqual([["宣传单", 13800001111, 300, 0.5]]);
  expect(await valuesOf(["金额单位：角"])).toEqual([["宣传单", 13800001111, 30, 0.5]]);
});

test.each([
  ["12月30日 12月31日 1月2日", "2025年日记账.xlsx", "2025-12-30 2025-12-31 2026-01-02"],
  ["12.30 12.31", "2024年日记账.xlsx", "2024-12-30 2024-12-31"],
  ["30日 31日", "2025年12月日记账.xlsx", "2025-12-30 2025-12-31"],
])("the orders of a book with the sheets %s are of those days", async (tabs, name, days) => {
  const book = utils.book_new();
  for (const tab of tabs.split(" ")) {
    const rows = [
      ["客户", "摘要", "金额", "已收"],
      ["散客", `复印${tab}`, 5, 5],
    ];
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows), tab);
  }
  const table = await readImportSheet(new File([write(book, { type: "array" })], name), fields);
  const { headers, rows, ...more } = sheetsFor("orders", table);
  const { orders } = await previewWith("orders", headers, rows, {}, more);
  expect(orders.map(({ businessDate }) => businessDate).join(" ")).toBe(days);
});
