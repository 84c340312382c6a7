import { expect, test } from "vitest";
import { type DesignFile, guessFileType, parseDesignFile, toConfirmed, withDpi } from "./designFiles";
import { sizeLabelOf } from "./paperSizes";

test.each([
  [297, 210, "A4"],
  [220, 297, "A4"],
  [221, 297, ""],
  [594, 1051, "A1+1/4"],
  [594, 946, ""],
  [297, 840, "A3+1"],
  [841, 2390, "A0+1"],
  [841, 2395, ""],
  [1189, 2378, ""],
  [148, 262.5, ""],
  [0, 297, ""],
])("a sheet of %s by %s mm is %j", (width, height, label) => {
  expect(sizeLabelOf(width, height)).toBe(label);
});

const measured = (name: string, facts: Partial<DesignFile> = {}): DesignFile => ({
  file: new File([], name),
  name,
  format: "pdf",
  kind: "pdf",
  ...facts,
});

test.each([
  ["图纸说明报告.pdf", {}, "drawing"],
  ["展架和图纸.pdf", {}, "poster"],
  ["Site-cad.pdf", {}, "drawing"],
  ["02-水施.pdf", { widthMm: 297, heightMm: 420 }, "drawing"],
  ["机电施工合同.pdf", { widthMm: 210, heightMm: 297 }, "report"],
  ["合同.png", { kind: "image" }, "image"],
  ["1.pdf", { widthMm: 594, heightMm: 419.9996 }, "drawing"],
  ["1.pdf", { widthMm: 419, heightMm: 900 }, "report"],
] as const)("%s %j is taken for a %s", (name, facts, type) => {
  expect(guessFileType(measured(name, facts))).toBe(type);
});

test.each([
  [
    "施工图.pdf",
    { pages: 10, widthMm: 594, heightMm: 841 },
    { unit: "平方米", qtyExpr: "0.594*0.841", copies: 10, sizeLabel: "A1", sizeText: "594*841mm" },
  ],
  ["年度报告.pdf", { pages: 30, widthMm: 210, heightMm: 297 }, { unit: "张", qtyExpr: "30", copies: 1 }],
  ["合同扫描件.pdf", { pages: 3, widthMm: 210, heightMm: 297 }, { unit: "张", qtyExpr: "3", copies: 1 }],
  ["海报.pdf", {}, { unit: "张", qtyExpr: "1", copies: 1, pages: 1, sizeText: "" }],
])("%s %j becomes an order line", (name, facts, line) => {
  expect(toConfirmed(measured(name, facts))).toMatchObject(line);
});

test.each([
  ["logo.bmp", "暂不支持 .bmp 格式，本期只认 PDF / JPG / PNG / TIF"],
  ["logo", "暂不支持 .未知 格式，本期只认 PDF / JPG / PNG / TIF"],
  ["logo.PNG", "读不出这个文件的尺寸信息（文件可能不完整或已损坏）"],
])("%s that cannot be measured says why", async (name, reason) => {
  expect(await parseDesignFile(new File(["?"], name))).toMatchObject({ reason });
});

test("a large TIFF file is measured by the directory behind its picture", async () => {
  const picture = new Uint8Array(2 * 1024 * 1024);
  const long = (value: number) => [value & 255, (value >> 8) & 255, (value >> 16) & 255, value >>> 24];
  const entry = (tag: number, type: number, value: number) => [...long(tag + type * 65536), ...long(1), ...long(value)];
  const directory = 8 + picture.length;
  const values = directory + 2 + 4 * 12 + 4;
  const bytes = [
    ...[4, 0, ...entry(256, 4, 2480), ...entry(257, 4, 3508), ...entry(282, 5, values), ...entry(296, 3, 2)],
    ...[...long(0), ...long(300), ...long(1)],
  ];
  const head = Uint8Array.from([0x49, 0x49, 42, 0, ...long(directory)]);
  const file = new File([head, picture, Uint8Array.from(bytes)], "扫描.tif");
  expect(await parseDesignFile(file)).toMatchObject({ widthPx: 2480, heightPx: 3508, dpi: 300, widthMm: 209.9733 });
});

test("a picture gets its size in mm from the resolution that the user names", () => {
  const picture = measured("a.png", { kind: "image", widthPx: 2480, heightPx: 3508 });
  expect(withDpi(picture, 300)).toMatchObject({ dpi: 300, widthMm: 209.9733, heightMm: 297.0107 });
  expect(withDpi(withDpi(picture, 300), 0).widthMm).toBeUndefined();
});
