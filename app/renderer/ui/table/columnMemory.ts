import { deviceStore } from "../../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { asObject } from "../../core/basics/values";

export const COLUMN_WIDTH_KEY_PREFIX = "velmora.cols.v4.";

/** Width in rem by column key. */
export type ColumnWidths = Readonly<Record<string, number>>;

/** Makes repeated names unique: 金额, 金额#2, 金额#3. */
export function columnKeys(names: readonly string[]): string[] {
  const seen = new Map<string, number>();
  return names.map((name) => {
    const count = (seen.get(name) ?? 0) + 1;
    seen.set(name, count);
    return count === 1 ? name : `${name}#${count}`;
  });
}

/** 32-bit FNV-1a over the text's 16-bit code units, in base 36. */
export function hashColumnSignature(signature: string): string {
  let hash = 2166136261;
  for (let index = 0; index < signature.length; index++) {
    hash = Math.imul(hash ^ signature.charCodeAt(index), 16777619);
  }
  return (hash >>> 0).toString(36);
}

const isWidth = (entry: [string, unknown]): entry is [string, number] =>
  typeof entry[1] === "number" && Number.isFinite(entry[1]) && entry[1] > 0;

/** The widths that the user chose for a set of columns; entries that are no widths are left out. */
export const readColumnWidths = (storageKey: string): ColumnWidths =>
  Object.fromEntries(Object.entries(asObject(readStoredJson(storageKey))).filter(isWidth));

export const writeColumnWidths = (storageKey: string, widths: ColumnWidths) => storeJson(storageKey, widths);

export const forgetColumnWidths = (storageKey: string) => deviceStore.remove(storageKey);
