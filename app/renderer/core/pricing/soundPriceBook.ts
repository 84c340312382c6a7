import { isPlainObject } from "../values";
import type { PriceBook, PriceBookVersion } from "./priceBook";

type Fields = Record<string, unknown>;

const recordOf = (value: unknown): Fields => (isPlainObject(value) ? value : {});
const textOf = (value: unknown) => (typeof value === "string" ? value : "");
const listOf = (value: unknown) => (Array.isArray(value) ? value : []);

const soundEntry = (entry: unknown, index: number): Fields => {
  const fields = recordOf(entry);
  return { ...fields, id: textOf(fields.id) || `entry-${index + 1}`, name: textOf(fields.name) };
};

/**
 * The version as its pages may rely on it, whoever wrote it: lists are lists, names are texts. Prices stay as they came,
 * since one that is missing must be refused and not be taken for 0.
 */
export function soundPriceBookVersion(version: PriceBookVersion): PriceBookVersion {
  const { name, effectiveFrom, book } = version;
  const { policies, rules, processes, ...rest } = recordOf(book);
  const rates = recordOf(policies);
  const sound = {
    ...rest,
    policies: { ...rates, rushFactors: listOf(rates.rushFactors).map(soundEntry) },
    rules: listOf(rules).map((rule, index) => ({
      ...soundEntry(rule, index),
      processIds: listOf(recordOf(rule).processIds),
    })),
    processes: listOf(processes).map(soundEntry),
  };
  return { ...version, name: textOf(name), effectiveFrom: textOf(effectiveFrom), book: sound as unknown as PriceBook };
}
