import { todayDate } from "../../../core/basics/dates";
import { account } from "../../../core/records/samples/money";
import type { ImportKind } from "../../../core/vocabulary";
import type { CellValue } from "../../readWorkbook";
import { buildImportPreview } from "./buildPreview";
import { autoMapColumns } from "./columns";
import type { ImportTable } from "./importTable";
import { IMPORT_KINDS } from "./kinds";
import type { ImportContext } from "./preview";

const CONTEXT: ImportContext = {
  customers: [],
  products: [],
  suppliers: [],
  orders: [],
  purchases: [],
  prepays: [],
  accounts: [account({ id: "own", name: "老板私账" })],
  ledger: [],
  users: [],
  operatorId: "u1",
  operatorName: "陈店长",
  sourceName: "旧账.xlsx",
  openingDate: "2025-12-31",
};

/** What a sheet of orders that lacks it would be warned of, and what stands there beside a customer. */
const COLUMNS_OF_ORDERS = [
  { head: "日期", others: /日期/, cell: todayDate },
  { head: "状态", others: /状态|已收|定金/, cell: () => "" },
];

/** The preview of a sheet whose head is written in one text. Orders have a day and a blank state if none is given. */
export function previewOf(kind: ImportKind, head: string, rows: CellValue[][], context: Partial<ImportContext> = {}) {
  const added = kind === "orders" ? COLUMNS_OF_ORDERS.filter(({ others }) => !others.test(head)) : [];
  const heads = head.split(" ");
  const customer = heads.findIndex((name) => name.startsWith("客户"));
  const whole = rows.map((row) => [
    ...heads.map((_, index) => row[index] ?? ""),
    ...added.map(({ cell }) => (row[customer] ? cell() : "")),
  ]);
  return previewWith(kind, [...heads, ...added.map((column) => column.head)], whole, context);
}

export function previewWith(
  kind: ImportKind,
  headers: string[],
  rows: CellValue[][],
  context: Partial<ImportContext> = {},
  more: Partial<ImportTable> = {},
) {
  const mapping = autoMapColumns(headers, IMPORT_KINDS[kind].fields);
  const table = { sheetName: "Sheet1", headers, rows, ...more };
  return buildImportPreview({ kind, table, mapping, ctx: { ...CONTEXT, ...context } });
}
