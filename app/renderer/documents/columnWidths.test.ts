import { expect, test } from "vitest";
import { fitColumns } from "./columnWidths";
import { styleSheet } from "./sheetStyle";

test("no amount, no date and no label of a total is wider than its column", async () => {
  const sheet = styleSheet({
    name: "应收",
    rows: [
      ["客户", "未结金额", "最早未结"],
      ["一家名字很长的客户单位", 1298547.3, "2025-06-10 10:00"],
      ["合计", 1298547.3],
      ["期间盈余（现金口径）", -200],
    ],
    totalRows: [3],
  });
  // The name of a customer may go on in a second line, 1,298,547.30 may not.
  expect(await fitColumns([14, 10, 6], sheet)).toEqual([22, 15.5, 18]);
  expect(await fitColumns([30, 20, 20], sheet)).toEqual([30, 20, 20]);
});
