import { utils, write } from "@e965/xlsx";
import { zipSync } from "fflate";
import { expect, test, vi } from "vitest";
import { exportWorkbook } from "./exportWorkbook";
import { readWorkbook } from "./readWorkbook";

const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<void>>() }));
vi.mock("../local/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));

test("what the program writes, it reads again", async () => {
  const rows = [
    ["单号", "客户", "金额", "日期"],
    ["GD1", "滨江\n一中", 1234.5, "2025-03-09 12:00"],
    ["<_x1080_&\u0001>", "constructor", -0.5, "2025-03-09"],
    [],
    ["合计", "", 20],
  ];
  await exportWorkbook(
    [
      { name: "单据/三月", rows },
      { name: "二", rows: [["x"]] },
    ],
    "单据.xlsx",
  );
  const [file, name] = save.mock.calls[0]!;
  expect(await readWorkbook(new File([file], name))).toEqual({
    name: "单据_三月",
    lines: [1, 2, 3, 5],
    texts: [
      ["单号", "客户", "金额", "日期"],
      ["GD1", "滨江\n一中", "1,234.50", "2025-03-09 12:00"],
      ["<_x1080_&>", "constructor", "-0.50", "2025-03-09"],
      ["合计", "", "20.00"],
    ],
    values: [
      ["单号", "客户", "金额", "日期"],
      ["GD1", "滨江\n一中", 1234.5, 45725.5],
      ["<_x1080_&>", "constructor", -0.5, 45725],
      ["合计", "", 20],
    ],
    tall: [],
  });
});

// 单号,日期 in GBK
const GBK_HEADER = [0xb5, 0xa5, 0xba, 0xc5, 0x2c, 0xc8, 0xd5, 0xc6, 0xda, 0x0a];

test.each([
  ["UTF-8", new TextEncoder().encode("\ufeff单号,日期\n")],
  ["GBK", new Uint8Array(GBK_HEADER)],
])("a csv in %s keeps its Chinese, the zeros of its codes and its dates", async (_, header) => {
  const sheet = await readWorkbook(new File([header, "00123,2025-3-1\n\n"], "旧单据.CSV"));
  expect(sheet?.texts).toEqual([
    ["单号", "日期"],
    ["00123", "2025-3-1"],
  ]);
});

test.each([
  [
    "a text with tabs in GBK",
    [new Uint8Array(GBK_HEADER.map((byte) => (byte === 0x2c ? 9 : byte))), "00123\t2025-3-1\n"],
  ],
  [
    "a text with tabs in UTF-16",
    [
      new Uint8Array(
        new Uint16Array([..."\ufeff单号\t日期\n00123\t2025-3-1"].map((each) => each.charCodeAt(0))).buffer,
      ),
    ],
  ],
  ["a text with commas", [new Uint8Array(GBK_HEADER), "00123,2025-3-1\n"]],
  ["codes written as formulas", ['单号\t日期\n="00123"\t"=""2025-3-1"""\n']],
  [
    "a page",
    ["<html><table><tr><th>单号</th><th>日期</th></tr><tr><td>00123</td><td>2025-3-1</td></tr></table></html>"],
  ],
])("%s that is called xls reads like a csv", async (_, parts) => {
  const sheet = await readWorkbook(new File(parts, "旧单据.xls"));
  expect(sheet?.texts).toEqual([
    ["单号", "日期"],
    ["00123", "2025-3-1"],
  ]);
});

test.each(["xlsx", "biff8"] as const)(
  "dates, long numbers, codes and faults of an old %s file read as people see them",
  async (bookType) => {
    const sheet = utils.aoa_to_sheet([
      [{ t: "n", v: 45717, z: "m/d/yy" }, { t: "n", v: 45717.5, z: "m月d日" }, 913301087654321],
      [
        { t: "n", v: 913301087654321, z: "@" },
        { t: "n", v: 123, z: "00000" },
        { t: "e", v: 23 },
      ],
    ]);
    sheet["!merges"] = [utils.decode_range("A1:A2"), utils.decode_range("B1:C1")];
    const workbook = utils.book_new(sheet, "一");
    const file = new File([write(workbook, { type: "array", bookType })], "a.xls");
    expect(await readWorkbook(file)).toEqual({
      name: "一",
      lines: [1, 2],
      texts: [
        ["2025-03-01", "2025-03-01 12:00", "913301087654321"],
        ["913301087654321", "00123", "#REF!"],
      ],
      values: [
        [45717, 45717.5, 913301087654321],
        [913301087654321, 123, "#REF!"],
      ],
      tall: [{ column: 0, line: 1, lastLine: 2 }],
    });
  },
);

test("a stray cell in Excel's last column does not fill the memory with empty ones", async () => {
  const sheet = { "!ref": "A1:XFD1", A1: { t: "s", v: "名片" }, XFD1: { t: "n", v: 1 } } as const;
  const file = new File([write(utils.book_new(sheet, "一"), { type: "array" })], "a.xlsx");
  const [row = []] = (await readWorkbook(file))?.texts ?? [];
  expect([row[0], row.length]).toEqual(["名片", 500]);
});

test.each([
  ["half a workbook", "PK\u0003\u0004 half a file"],
  ["a drawing", "%PDF-1.5\n1 0 obj\n<</Type\t/Catalog>>"],
  ["a picture", "8BPS\u0000\u0001\n,"],
])("%s is refused in the user's words", async (_name, content) => {
  await expect(readWorkbook(new File([content], "a.xlsx"))).rejects.toThrow("文件已损坏、加了密码，或不是表格文件");
});

test("a workbook older than Excel 97 that names no code page is in Chinese", async () => {
  const [begin, end] = [
    [9, 8, 8, 0, 0, 0, 16, 0, 0, 0, 0, 0],
    [10, 0, 0, 0],
  ];
  const cell = [4, 2, 12, 0, 0, 0, 0, 0, 0, 0, 4, 0, 0xbf, 0xcd, 0xbb, 0xa7];
  const file = new File([Uint8Array.from([...begin, ...cell, ...end])], "旧账.xls");
  expect((await readWorkbook(file))?.texts).toEqual([["客户"]]);
});

test("a small workbook that unpacks to gigabytes is not unpacked", async () => {
  const zip = zipSync({ "xl/workbook.xml": new Uint8Array(9) }, { level: 0 });
  const view = new DataView(zip.buffer);
  const directory = view.getUint32(zip.length - 6, true);
  const unpackedSize = directory + 24;
  view.setUint32(unpackedSize, 2 ** 31, true);
  await expect(readWorkbook(new File([zip], "报价.xlsx"))).rejects.toThrow("内容太多，请拆分后再上传");
});
