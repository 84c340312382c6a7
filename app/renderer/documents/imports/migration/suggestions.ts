import type { AiAnswer } from "../../../cloud/ai/aiOperations";
import { asObject } from "../../../core/basics/values";
import { type ColumnMapping, chooseColumn } from "./columns";

// Which column holds which field, as the service sees it. Nobody has to follow it.

/** Which column the service would give to which field. */
export interface ImportSuggestion {
  header: string;
  field: string;
  /** 0 to 100. */
  confidence: number;
}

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
): ColumnMapping =>
  suggestions.reduce((chosen, { field, header }) => chooseColumn(chosen, field, columnOf(headers, header)), mapping);
