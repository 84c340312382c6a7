import { isPlainObject } from "../../core/basics/values";
import { type CatalogTerms, isAsItCame, termsOf } from "../../core/catalog";
import type { Product } from "../../core/records/product";
import { soundRecord } from "../../core/soundRecord";

/**
 * What a merge does to the built-in products, which every shop has from the beginning: those that this shop has left as
 * they came take over what the backup's shop had made of them.
 */
export interface CatalogMerge {
  /** By the product's id. */
  taken: ReadonlyMap<string, CatalogTerms>;
  /** How many both shops have changed, each in its own way: this shop's stay. */
  kept: number;
}

export function planCatalogMerge(records: unknown, products: readonly Product[]): CatalogMerge {
  const own = new Map(products.map((product) => [product.id, product]));
  const taken = new Map<string, CatalogTerms>();
  let kept = 0;
  for (const record of Array.isArray(records) ? records : []) {
    if (!isPlainObject(record) || record.deletedAt) continue;
    const product = own.get(String(record.id));
    const given = product?.builtin ? soundRecord("products", { ...product, ...record }) : undefined;
    if (!product || !given || isAsItCame(given)) continue;
    if (isAsItCame(product)) taken.set(product.id, termsOf(given));
    else if (JSON.stringify(termsOf(given)) !== JSON.stringify(termsOf(product))) kept += 1;
  }
  return { taken, kept };
}
