import { compareZh, sortByPreference } from "../../core/basics/texts";
import { productNamed } from "../../core/products";
import type { Product } from "../../core/records/product";

const ALL_PRODUCTS = "全部";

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

/** The product whose whole name was typed into a line; none when two have it, or when more was typed of the line before. */
export function findTypedProduct(line: TypedLine, products: readonly Product[]): Product | undefined {
  const named = productNamed(
    products.filter(({ active }) => active),
    line.name,
  );
  if (!named || named.id === line.productId) return undefined;
  // A line of a product becomes another one's when that one's whole name stands there.
  if (line.productId) return named;
  if (line.price !== 0) return undefined;
  return line.spec ? { ...named, spec: line.spec } : named;
}
