import type { ImportKind } from "../../../core/vocabulary";
import type { CellValue } from "../../readWorkbook";
import type { ImportTable } from "./importTable";
import { IMPORT_KINDS } from "./kinds";

// What the service may see of a sheet: its heads, and a few cells that name nobody.

const SAMPLES_PER_COLUMN = 3;

/** Words that say what a column holds and nothing about anybody. */
const SAMPLE_KEEP_WORDS: ReadonlySet<string> = new Set([
  ...["现金", "微信", "支付宝", "银行转账", "POS刷卡", "月结挂账"],
  ...["已结清", "未结清", "部分结清", "挂账", "月结", "是", "否"],
]);

/** A day with or without a time, and nothing else: a name may follow the date. */
const DATE_ALONE = /^\d{4}[-/.]\d{1,2}[-/.]\d{1,2}(?:[T\s]+\d{1,2}:\d{2}(?::\d{2})?)?$/;
const NUMBER_ALONE = /^-?\d+(?:\.\d+)?$/;
const LONG_DIGITS = /\d{7,}/g;

const maskDigits = (digits: string) => `${digits.slice(0, 3)}****${digits.slice(-2)}`;

export function maskSampleValue(value: string): string {
  const text = value.trim();
  if (SAMPLE_KEEP_WORDS.has(text) || DATE_ALONE.test(text)) return text;
  const number = text.replace(/[,¥￥\s]/g, "");
  if (NUMBER_ALONE.test(number)) {
    const digits = number.replace(/\D/g, "");
    return digits.length >= 7 ? maskDigits(digits) : text;
  }
  if (/\d{7}/.test(text)) return text.replace(LONG_DIGITS, maskDigits);
  if (/[\u4e00-\u9fa5]/.test(text)) return text.slice(0, 1) + "*".repeat(Math.min(3, text.length - 1));
  return text.length > 6 ? `${text.slice(0, 2)}***` : text;
}

/** Up to three different samples of each column that has a head. */
export const maskedColumnSamples = (headers: readonly string[], rows: readonly (readonly CellValue[])[]): string[][] =>
  headers.map((header, column) => {
    const samples = new Set<string>();
    if (header.trim() === "") return [];
    for (const row of rows) {
      const sample = maskSampleValue(String(row[column] ?? ""));
      if (sample) samples.add(sample);
      if (samples.size === SAMPLES_PER_COLUMN) break;
    }
    return [...samples];
  });

const HINT_ALIASES = 6;

/** The fields of a kind as the service is told of them. */
export const fieldsForService = (kind: ImportKind) =>
  IMPORT_KINDS[kind].fields.map(({ key, label, required, aliases }) => ({
    key,
    label,
    ...(required && { required }),
    hint: aliases.slice(0, HINT_ALIASES).join("/"),
  }));

/** The question which column feeds which field. */
export function mappingQuestion(kind: ImportKind, { headers, rows }: Pick<ImportTable, "headers" | "rows">) {
  const samples = maskedColumnSamples(headers, rows);
  const named = headers.flatMap((header, column) => (header.trim() ? column : []));
  return {
    kind,
    headers: named.map((column) => headers[column]?.trim() ?? ""),
    samples: named.map((column) => samples[column] ?? []),
    fields: fieldsForService(kind),
  };
}
