import { expect, test } from "vitest";
import { openLocalStore } from "../../../../../tests/support/appStore";
import { prepayBalances } from "../../../core/cashFlow";
import { customer } from "../../../core/records/samples/customer";
import type { ImportKind } from "../../../core/vocabulary";
import type { CellValue } from "../../readWorkbook";
import { newBatch } from "./importBatch";
import { previewOf } from "./preview.samples";

test.each([
  ["the orders come after them", ["openingPrepay", "orders"]],
  ["the orders were there first", ["orders", "openingPrepay"]],
] as const)("what was told to be left on customers' cards holds: %s", async (_, kinds) => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const bring = async (kind: ImportKind, head: string, rows: CellValue[][]) => {
    const preview = await previewOf(kind, head, rows, { ...app(), openingDate: "2025-12-31" });
    const batch = newBatch(preview, "");
    expect(await app().bulkImport({ ...preview, batch })).toMatchObject({ created: rows.length, failed: 0 });
    return batch.id;
  };
  const balances = () => ["a", "b"].map((id) => prepayBalances(app().prepays, app().orders).get(id) ?? 0);

  await app().bulkSaveCustomers([customer({ id: "a", name: "阿芳奶茶" }), customer({ id: "b", name: "福满楼" })]);
  let book = "";
  for (const kind of kinds) {
    if (kind === "openingPrepay") await bring(kind, "客户 余额", [["阿芳奶茶", 336.5]]);
    else {
      book = await bring(kind, "日期 客户 品名 金额 已收 付款方式", [
        ["2025-12-05", "阿芳奶茶", "菜单", 63.5, 63.5, "预存"],
        ["2025-12-06", "福满楼", "菜单", 500, 500, "预存"],
        ["2026-01-01", "阿芳奶茶", "贴纸", 36.5, 36.5, "预存"],
      ]);
    }
  }
  expect(balances()).toEqual([300, 0]);
  await app().rollbackImport(book);
  expect(balances()).toEqual([336.5, 0]);
});
