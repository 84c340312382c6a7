import { nowDateTime } from "./basics/dates";
import { PRICE_CATALOG } from "./priceCatalog";
import type { Product } from "./records/product";

const CATALOG_REMARK = "系统默认价目：可改单价 / 停用，名称与分组不可改、不可删除";

/** The built-in products. Their ids are the same in every ledger. */
export function buildCatalogProducts(): Product[] {
  const now = nowDateTime();
  return PRICE_CATALOG.map(({ category, name, spec, unit, price }, index) => {
    const position = String(index + 1).padStart(4, "0");
    return {
      id: `syscat${position}`,
      code: `SP${position}`,
      name,
      category,
      spec,
      unit,
      cost: 0,
      price,
      perfType: "none",
      perfValue: 0,
      stock: 0,
      active: true,
      remark: CATALOG_REMARK,
      builtin: true,
      createdAt: now,
      updatedAt: now,
    };
  });
}

/** Whether the shop has left a built-in product at the price that it came with. */
export const hasCatalogPrice = ({ id, builtin, price }: Pick<Product, "id" | "builtin" | "price">) =>
  builtin === true && PRICE_CATALOG[Number(id.slice("syscat".length)) - 1]?.price === price;

/** What a shop sets on the built-in products: their names and categories are fixed. */
export type CatalogTerms = Pick<Product, "price" | "cost" | "unit" | "stock">;
export const termsOf = ({ price, cost, unit, stock }: CatalogTerms): CatalogTerms => ({ price, cost, unit, stock });

/** Whether the shop has left a built-in product as it came. */
export const isAsItCame = (product: Product) =>
  hasCatalogPrice(product) &&
  !product.cost &&
  !product.stock &&
  PRICE_CATALOG[Number(product.id.slice("syscat".length)) - 1]?.unit === product.unit;

/** The built-in products that the ledger does not hold yet; what the shop changed on the others stays. */
export function missingCatalogProducts(stored: readonly string[]): Product[] {
  const known = new Set(stored);
  return buildCatalogProducts().filter((product) => !known.has(product.id));
}
