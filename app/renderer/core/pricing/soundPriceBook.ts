import { asObject, asText } from "../basics/values";
import type { PriceBook, PriceBookVersion } from "./priceBook";

type Fields = Record<string, unknown>;

const listOf = (value: unknown) => (Array.isArray(value) ? value : []);

const soundEntry = (entry: unknown, index: number): Fields => {
  const fields = asObject(entry);
  return { ...fields, id: asText(fields.id) || `entry-${index + 1}`, name: asText(fields.name) };
};

/**
 * The version as its pages may rely on it, whoever wrote it: lists are lists, names are texts. Prices stay as they came,
 * since one that is missing must be refused and not be taken for 0.
 */
export function soundPriceBookVersion(version: PriceBookVersion): PriceBookVersion {
  const { name, effectiveFrom, book } = version;
  const { policies, rules, processes, ...rest } = asObject(book);
  const rates = asObject(policies);
  const sound = {
    ...rest,
    policies: { ...rates, rushFactors: listOf(rates.rushFactors).map(soundEntry) },
    rules: listOf(rules).map((rule, index) => ({
      ...soundEntry(rule, index),
      processIds: listOf(asObject(rule).processIds),
    })),
    processes: listOf(processes).map(soundEntry),
  };
  return { ...version, name: asText(name), effectiveFrom: asText(effectiveFrom), book: sound as unknown as PriceBook };
}
