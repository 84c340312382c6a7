import type { AiAnswer } from "../../cloud/ai/aiOperations";
import { sumMoney } from "../../core/basics/numbers";
import { messageOf } from "../../core/basics/texts";
import { asObject } from "../../core/basics/values";
import { forgivenAmount } from "../../core/orderMath";
import type { Order } from "../../core/records/order";
import { type ImportKind, MONEY_EPSILON } from "../../core/vocabulary";
import type { ColumnMapping } from "../../documents/imports/migration/columns";
import type { ImportTable } from "../../documents/imports/migration/importTable";
import { IMPORT_KINDS } from "../../documents/imports/migration/kinds";
import type { CellValue } from "../../documents/readWorkbook";

// The rules of the steps by which an old ledger comes in.

/** Why the service did not answer, for the middle of a sentence. */
export const reasonOfService = (error: unknown) => messageOf(error).replace(/。$/, "") || "AI 暂时不可用";

/** From here on a suggestion may be taken over with others. */
export const SURE_ENOUGH = 60;

export const labelOfField = (kind: ImportKind, key: string) =>
  IMPORT_KINDS[kind].fields.find((field) => field.key === key)?.label ?? key;

/** The rows that the service has read out of a text, with a column for each field; nothing when it found none. */
export function tableOfAnswer(
  kind: ImportKind,
  { rows }: AiAnswer,
  sheetName: string,
): { table: ImportTable; mapping: ColumnMapping } | undefined {
  if (!Array.isArray(rows) || rows.length === 0) return undefined;
  const { fields } = IMPORT_KINDS[kind];
  const table = {
    sheetName,
    headers: fields.map(({ label }) => label),
    rows: rows.map((row) => fields.map(({ key }) => toCell(asObject(row)[key]))),
  };
  return { table, mapping: Object.fromEntries(fields.map(({ key }, column) => [key, column])) };
}

const toCell = (value: unknown): CellValue =>
  typeof value === "string" || typeof value === "number" || typeof value === "boolean" ? value : "";

/** How many orders forgive a rest, and how much all of them forgive. */
export function sumWipes(orders: readonly Pick<Order, "wipeAmount" | "setOffs">[]) {
  const wiped = orders.filter((order) => forgivenAmount(order) > MONEY_EPSILON);
  return { orders: wiped.length, amount: sumMoney(wiped, forgivenAmount) };
}
