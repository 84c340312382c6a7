import type { AiAnswer } from "../../assistant/client/aiOperations";
import { nowDateTime } from "../../core/dates";
import { newId } from "../../core/ids";
import { roundMoney } from "../../core/numbers";
import type { ImportBatch } from "../../core/records/importBatch";
import type { Order } from "../../core/records/order";
import { messageOf } from "../../core/texts";
import { asObject } from "../../core/values";
import { type ImportKind, MONEY_EPSILON } from "../../core/vocabulary";
import type { ColumnMapping } from "../../documents/imports/migration/columns";
import type { ImportTable } from "../../documents/imports/migration/importTable";
import { IMPORT_KINDS } from "../../documents/imports/migration/kinds";
import type { ImportPreview } from "../../documents/imports/migration/preview";
import type { CellValue } from "../../documents/readWorkbook";

// The rules of the steps by which an old ledger comes in.

/** Why the service did not answer, for the middle of a sentence. */
export const reasonOfService = (error: unknown) => messageOf(error).replace(/。$/, "") || "AI 暂时不可用";

/** Kinds that come on paper too: statements, photographs of a book. */
export const takesPaper = (kind: ImportKind) => kind === "orders" || kind === "openingReceivable";

/** Which column the service would give to which field. */
export interface ImportSuggestion {
  header: string;
  field: string;
  /** 0 to 100. */
  confidence: number;
}

/** From here on a suggestion may be taken over with others. */
export const SURE_ENOUGH = 60;

const columnOf = (headers: readonly string[], header: string) => headers.findIndex((text) => text.trim() === header);

/** The suggestions that mean a column of the sheet. */
export function readSuggestions({ mapping }: AiAnswer, headers: readonly string[]): ImportSuggestion[] {
  if (!Array.isArray(mapping)) return [];
  return mapping.flatMap((entry) => {
    const { header, field, confidence } = asObject(entry);
    if (typeof header !== "string" || typeof field !== "string" || typeof confidence !== "number") return [];
    const isUseful = field !== "" && confidence > 0 && header.trim() !== "" && columnOf(headers, header) >= 0;
    return isUseful ? { header, field, confidence } : [];
  });
}

/** A later suggestion for the same field wins. */
export const adoptSuggestions = (
  mapping: ColumnMapping,
  headers: readonly string[],
  suggestions: readonly ImportSuggestion[],
): ColumnMapping => ({
  ...mapping,
  ...Object.fromEntries(suggestions.map(({ field, header }) => [field, columnOf(headers, header)])),
});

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

/** The batch that the preview will be written as; it is the same one at a second try. */
export function newBatch(preview: ImportPreview, createdBy: string): ImportBatch {
  const { kind, sourceName, total, stats, accountBefore } = preview;
  const { skipped, failed, orderAmount, receivedAmount, unpaidAmount } = stats;
  const now = nowDateTime();
  return {
    id: newId("imp"),
    kind,
    sourceName,
    status: "writing",
    createdAt: now,
    updatedAt: now,
    createdBy,
    counts: { total, created: 0, skipped, failed },
    ...(takesPaper(kind) && { totals: { orderAmount, receivedAmount, unpaidAmount } }),
    accountBefore,
    note: IMPORT_KINDS[kind].label,
  };
}

/** How many orders forgive a rest, and how much all of them forgive. */
export const sumWipes = (orders: readonly Pick<Order, "wipeAmount">[]) => ({
  orders: orders.filter(({ wipeAmount }) => wipeAmount > MONEY_EPSILON).length,
  amount: roundMoney(orders.reduce((sum, { wipeAmount }) => sum + wipeAmount, 0)),
});
