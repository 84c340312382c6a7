import { compareZh, sortByPreference } from "../../core/basics/texts";
import { partsOf } from "../../core/names/recordSearch";
import { isWholeName, matchAnyField } from "../../core/names/searchText";
import { codeKey, productNamed } from "../../core/products";
import type { Product } from "../../core/records/product";

const ALL_PRODUCTS = "全部";
const MOST_MEANT = 20;

export interface ProductGroup {
  name: string;
  /** By product code. */
  products: readonly Product[];
}

/** What a line can be filled with: all active products, then each category in the shop's order. */
export function groupProducts(products: readonly Product[], categoryOrder?: readonly string[]): ProductGroup[] {
  const active = products.filter((product) => product.active);
  // Before the sorting: categories that the shop has not ordered keep the order of the product list.
  const categories = [...new Set(active.map((product) => product.category))].filter(Boolean);
  active.sort((a, b) => compareZh(a.code, b.code));
  return [
    { name: ALL_PRODUCTS, products: active },
    ...sortByPreference(categories, categoryOrder).map((name) => ({
      name,
      products: active.filter((product) => product.category === name),
    })),
  ];
}

interface TypedLine {
  productId?: string;
  name: string;
  spec: string;
  price: number;
}

/** The product whose whole name or code was typed into a line; none when two have it, or when more was typed of the line before. */
export function findTypedProduct(line: TypedLine, products: readonly Product[]): Product | undefined {
  const active = products.filter((product) => product.active);
  const code = codeKey(line.name);
  const named =
    productNamed(active, line.name) ?? (code ? active.find((each) => codeKey(each.code) === code) : undefined);
  if (!named || named.id === line.productId) return undefined;
  // A line of a product becomes another one's when that one's whole name stands there.
  if (line.productId) return named;
  if (line.price !== 0) return undefined;
  return line.spec ? { ...named, spec: line.spec } : named;
}

/** Whether one change of a line's name has begun another one, and not only put some of its letters right. */
export const isTypedOver = (before: string, after: string): boolean =>
  after.trim().length < Math.min(2, before.length) || (after[0] !== before[0] && after.at(-1) !== before.at(-1));

/**
 * What may be meant by a part of the name, by initials or a code. Where nothing has that, by all that was said, in any order:
 * A4黑白 or 彩打A4 for 黑白打印，A4 and 彩色打印，A4.
 */
export function findMeantProducts(products: readonly Product[], typed: string): Product[] {
  const text = typed.trim();
  const parts = partsOf(text);
  if (parts.length === 0) return [];
  const active = products.filter((product) => product.active);
  const named = active.filter(({ name, code }) => matchAnyField(text, [name, code], name));
  if (named.length > 0) {
    const isMeant = ({ name, code }: Product) => isWholeName(text, name) || codeKey(code) === codeKey(text);
    return firstOf(named, (product) => (isMeant(product) ? -1 : Number(!product.name.startsWith(text))));
  }
  const placesIn = (name: string) => parts.map((part) => name.toLowerCase().indexOf(part));
  const said = active.filter(({ name }) => !placesIn(name).includes(-1));
  // What it is stands at the beginning of its name; 彩色 at the end is only its paper.
  return firstOf(said, ({ name }) => placesIn(name).reduce((sum, place) => sum + place, 0));
}

/** The shop's own goods come before the hundreds built in. */
const firstOf = (products: readonly Product[], placeOf: (product: Product) => number) =>
  [...products]
    .sort((a, b) => Number(a.builtin ?? false) - Number(b.builtin ?? false) || placeOf(a) - placeOf(b))
    .slice(0, MOST_MEANT);
