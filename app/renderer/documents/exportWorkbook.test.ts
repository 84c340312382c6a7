import { afterEach, expect, test, vi } from "vitest";
import { exportWorkbook, XLSX_MIME } from "./exportWorkbook";

const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<void>>() }));
vi.mock("../core/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));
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
