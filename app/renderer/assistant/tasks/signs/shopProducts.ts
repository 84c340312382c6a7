import { hasCatalogPrice } from "../../../core/catalog";
import type { Product } from "../../../core/records/product";

// The shop's own products that price a part of a sign.

export type UnitKind = "area" | "meter" | "cm" | "char" | "day" | "shift" | "trip" | "item" | "unknown";

const KINDS: readonly [UnitKind, RegExp][] = [
  ["area", /㎡|平方米|m2|m²|平米/],
  ["meter", /^(?:米|m|延米)$/],
  ["cm", /厘米|cm/],
  ["char", /[个字只]/],
  ["day", /工日|天/],
  ["shift", /台班|次/],
  ["trip", /趟/],
  ["item", /[项套]/],
];

export function unitKind(unit: string): UnitKind {
  const plain = unit.replace(/\s/g, "").toLowerCase();
  return KINDS.find(([, words]) => words.test(plain))?.[0] ?? "unknown";
}

const fold = (text: string) => text.toLowerCase().replace(/[\s（）()【】[\]，,。.\-_/\\]/g, "");

/**
 * A price that was never filled in gives the work away. The built-in list sells materials, not signs: its 灯箱软膜 is the
 * film alone. One of its rows counts once the shop has set its own price.
 */
const isOwnPrice = (product: Product) => product.active !== false && product.price > 0 && !hasCatalogPrice(product);

/** The product whose name holds most of the words; the earlier one of two that fit equally. */
export function findShopProduct(
  products: readonly Product[],
  words: readonly string[],
  kind?: UnitKind,
): Product | undefined {
  let best: { product: Product; score: number } | undefined;
  for (const product of products) {
    if (!isOwnPrice(product) || (kind && unitKind(product.unit) !== kind)) continue;
    const name = fold(product.name);
    const score = words.reduce((sum, word) => sum + (name.includes(fold(word)) ? word.length : 0), 0);
    if (score > (best?.score ?? 0)) best = { product, score };
  }
  return best?.product;
}
