import { unzipSync } from "fflate";
import { afterEach, expect, test, vi } from "vitest";
import { readExportShare, subscribeToExport } from "./exportProgress";
import { exportWorkbook, XLSX_MIME } from "./exportWorkbook";

const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<void>>() }));
vi.mock("../local/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));
afterEach(() => save.mockReset());

const sheet = { name: "2025/03 的单据：一份名字长得超过了三十一个字符的工作表说明", rows: [["单号"], ["GD\u0001"]] };

test("a workbook is saved under a name that Windows can hold", async () => {
  await exportWorkbook([sheet], "A/B:C.xlsx");
  const [file, name] = save.mock.calls[0]!;
  expect([name, file.type]).toEqual(["A_B_C.xlsx", XLSX_MIME]);
  expect(new TextDecoder().decode(await file.slice(0, 2).arrayBuffer())).toBe("PK");
});

test.each([
  [new RangeError("Invalid string length"), "数据量过大，Excel 导出失败；请缩小时间范围，或分批次导出"],
  [new Error("Array buffer Allocation failed"), "数据量过大，Excel 导出失败；请缩小时间范围，或分批次导出"],
  [new Error("磁盘已满"), "磁盘已满"],
])("%s is reported as %s", async (failure, message) => {
  save.mockRejectedValue(failure);
  await expect(exportWorkbook([sheet], "a.xlsx")).rejects.toThrow(message);
});

/** The texts of the files that the last workbook is made of. */
async function writtenFiles() {
  const bytes = new Uint8Array(await save.mock.calls[0]![0].arrayBuffer());
  const files = Object.entries(unzipSync(bytes));
  return Object.fromEntries(files.map(([path, contents]) => [path, new TextDecoder().decode(contents)]));
}

test("the head stays in sight, stands on every printed page, and the page holds all columns", async () => {
  const list = {
    name: "三月's",
    rows: [["统计区间", "三月"], [], ["单号", "金额", "备注"], ["GD1", 5, ""]],
    headerRows: [2],
  };
  const wide = { name: "明细", rows: [["单号", "客户", "备注"]], widths: [18, 28, 60] };
  const report = { name: "报表", rows: [["甲", "乙"], [], ["丙", "丁"]], headerRows: [0, 2] };
  await exportWorkbook([list, wide, report], "a.xlsx");
  const files = await writtenFiles();
  const sheets = [1, 2, 3].map((number) => files[`xl/worksheets/sheet${number}.xml`] ?? "");
  expect(sheets.map((sheet) => sheet.match(/ySplit="(\d)" topLeftCell="A(\d)"/)?.slice(1))).toEqual([
    ["3", "4"],
    ["1", "2"],
    undefined,
  ]);
  expect(sheets.map((sheet) => sheet.match(/orientation="(\w+)"/)?.[1])).toEqual(["portrait", "landscape", "portrait"]);
  for (const sheet of sheets) expect(sheet).toMatch(/<pageSetUpPr fitToPage="1"\/>.*<pageSetup [^>]*fitToHeight="0"/);
  expect(files["xl/workbook.xml"]?.match(/(?<=localSheetId=)[^<]+/g)).toEqual([
    `"0">'三月''s'!$3:$3`,
    `"1">'明细'!$1:$1`,
  ]);
});

test("no two tabs have one name, also when only their ends differ or a letter is small", async () => {
  const long = "给滨江大学的那份名字长得超过三十一个字符的报价单里的工作表明细";
  const names = ["明细", "明细", "A/B", "a_b", `${long}一`, `${long}二`];
  await exportWorkbook(
    names.map((name) => ({ name, rows: [["单号"]] })),
    "a.xlsx",
  );
  const tabs = (await writtenFiles())["xl/workbook.xml"]?.match(/(?<=<sheet name=")[^"]+/g);
  expect(tabs).toEqual(["明细", "明细 (2)", "A_B", "a_b (2)", long.slice(0, 31), `${long.slice(0, 27)} (2)`]);
});

test("the window answers while a long list is written, and is told how far it is", async () => {
  const rows = Array.from({ length: 30_000 }, (_, row) => [`GD${row}`, "滨江一中", row * 1.5, "2025-03-09"]);
  const shares = new Set<number | undefined>();
  const stop = subscribeToExport(() => shares.add(readExportShare()));
  let answers = 0;
  const timer = setInterval(() => answers++, 1);
  await exportWorkbook([{ name: "单据", rows: [["单号", "客户", "金额", "日期"], ...rows] }], "a.xlsx");
  clearInterval(timer);
  stop();
  expect(answers).toBeGreaterThan(5);
  expect(shares.size).toBeGreaterThan(20);
  expect(readExportShare()).toBeUndefined();
});
