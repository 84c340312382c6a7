import { askAiImportMapping } from "../../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../../cloud/session";
import type { ImportKind } from "../../../core/vocabulary";
import {
  autoMapColumns,
  type ColumnMapping,
  missingFields,
  normalizeHeader,
} from "../../../documents/imports/migration/columns";
import type { ImportTable } from "../../../documents/imports/migration/importTable";
import { IMPORT_KIND_ORDER, IMPORT_KINDS, type ImportField } from "../../../documents/imports/migration/kinds";
import { mappingQuestion } from "../../../documents/imports/migration/samples";
import { adoptSuggestions, readSuggestions } from "../../../documents/imports/migration/suggestions";
import type { ImportDetection } from "./importRecords";

// What kind of old records a sheet holds, by the words in its head.

/** Whether the head is exactly the field's own name or another one that it goes by. */
const isNamed = (header: string | undefined, { label, aliases, remainders = [] }: ImportField) =>
  header !== undefined && [label, ...aliases, ...remainders].map(normalizeHeader).includes(normalizeHeader(header));

const hasColumn = (mapping: ColumnMapping, ...keys: string[]) => keys.some((key) => mapping[key] !== undefined);

/** Old orders say what was made; money alone is a list of debts. */
function orderScore(mapping: ColumnMapping): number {
  const saysWhat = hasColumn(mapping, "itemName", "projectName", "taskName");
  if (!saysWhat && !hasColumn(mapping, "code")) return -30;
  return hasColumn(mapping, "itemName", "projectName", "taskName", "businessDate") &&
    hasColumn(mapping, "qty", "price", "amount")
    ? 30
    : 0;
}

/** Whoever sells something writes down when and for what sum: no list of goods, customers or suppliers does. */
function tellsSales(headers: readonly string[]): boolean {
  const { fields } = IMPORT_KINDS.orders;
  const mapping = autoMapColumns(headers, fields);
  // "更新日期" and "库存金额" are said of goods.
  const isSaid = (key: string) => {
    const header = headers[mapping[key] ?? -1] ?? "";
    const field = fields.find((each) => each.key === key);
    return (
      field !== undefined && (isNamed(header, field) || [field.otherwise].flat().some((part) => part?.test(header)))
    );
  };
  return isSaid("businessDate") && (isSaid("amount") || isSaid("totalAmount"));
}

const ARCHIVES: readonly ImportKind[] = ["customers", "products", "suppliers"];

function detect(kind: ImportKind, place: number, headers: readonly string[]): ImportDetection {
  const { fields } = IMPORT_KINDS[kind];
  const mapping = autoMapColumns(headers, fields);
  const missing = missingFields(fields, mapping);
  const named = fields.filter((field) => field.required && isNamed(headers[mapping[field.key] ?? -1], field));
  const mapped = Object.keys(mapping).length;
  const score =
    mapped * 10 +
    (missing.length > 0 ? -80 : 60) +
    named.length * 20 +
    (kind === "orders" ? orderScore(mapping) : 0) -
    (ARCHIVES.includes(kind) && tellsSales(headers) ? 200 : 0) +
    // Of equal ones the earlier kind wins.
    (IMPORT_KIND_ORDER.length - place) / 100;
  return { kind, mapping, mapped, missingRequired: missing.map(({ label }) => label), score };
}

/** How well a sheet with these heads fits each kind, the best first. */
export const detectImportKind = (headers: readonly string[]): ImportDetection[] =>
  IMPORT_KIND_ORDER.map((kind, place) => detect(kind, place, headers)).sort(
    (a, b) => b.score - a.score || b.mapped - a.mapped,
  );

/** The labels of required fields without a column. */
export const missingRequiredColumns = (kind: ImportKind, mapping: ColumnMapping) =>
  missingFields(IMPORT_KINDS[kind].fields, mapping).map(({ label }) => label);

/**
 * Lets the service fill in fields that no column was found for. It sees heads and masked samples. A column that has its
 * field already keeps it: a guess must not make a debt of a payment.
 */
export async function refineImportMapping(
  kind: ImportKind,
  table: ImportTable,
  mapping: ColumnMapping,
): Promise<{ mapping: ColumnMapping; isChanged: boolean }> {
  const question = mappingQuestion(kind, table);
  if (question.headers.length === 0) return { mapping, isChanged: false };
  const answer = await askAiImportMapping({ ...question, deviceTag: getDeviceTag() });
  const { fields } = IMPORT_KINDS[kind];
  let refined = mapping;
  for (const suggestion of readSuggestions(answer, table.headers).sort((a, b) => b.confidence - a.confidence)) {
    const isOpen = fields.some(({ key }) => key === suggestion.field) && !hasColumn(refined, suggestion.field);
    const next = isOpen ? adoptSuggestions(refined, table.headers, [suggestion]) : refined;
    const column = next[suggestion.field];
    if (isOpen && !Object.values(refined).includes(column ?? -1)) refined = next;
  }
  return { mapping: refined, isChanged: refined !== mapping };
}
