import { rememberLast } from "../../core/basics/rememberLast";
import { compareZh, trimmed } from "../../core/basics/texts";
import { asObject, asText, asTexts } from "../../core/basics/values";
import { findProducts } from "../../core/names/recordSearch";
import type { Product } from "../../core/records/product";
import type { CapKey } from "../../core/vocabulary";

// What the product list shows: columns, filters and order, which this computer remembers.

/** In the order of the table; `needs` is the right to see the column. */
export const PRODUCT_COLUMNS = [
  { key: "code", title: "货品编号" },
  { key: "name", title: "货品名称" },
  { key: "category", title: "分类" },
  { key: "spec", title: "规格" },
  { key: "unit", title: "计量单位" },
  { key: "cost", title: "成本单价", needs: "viewCost" },
  { key: "price", title: "显示价格" },
  { key: "profit", title: "毛利", needs: "viewProfit" },
  { key: "perf", title: "员工绩效", needs: "viewPerformance" },
  { key: "stock", title: "库存" },
  { key: "status", title: "状态" },
] as const satisfies readonly { key: string; title: string; needs?: CapKey }[];

export type ProductColumn = (typeof PRODUCT_COLUMNS)[number]["key"];

const SORT_KEYS = ["code", "name", "category", "price", "stock"] as const;
export interface ProductSort {
  key: (typeof SORT_KEYS)[number];
  dir: "asc" | "desc";
}

/** The columns that can be filtered by value. */
export const PRODUCT_FILTER_COLUMNS = ["category", "spec", "unit", "status"] as const;
export type FilterColumn = (typeof PRODUCT_FILTER_COLUMNS)[number];

const isOneOf =
  <Key extends string>(keys: readonly Key[]) =>
  (key: string): key is Key =>
    keys.some((each) => each === key);
export const isSortKey = isOneOf(SORT_KEYS);
export const isFilterColumn = isOneOf(PRODUCT_FILTER_COLUMNS);

export const ALL_CATEGORIES = "全部";

export interface ProductViewPrefs {
  /** As the user ticked them, whatever the user may see: another one may be signed in tomorrow. */
  columns: Partial<Record<ProductColumn, boolean>>;
  /** A column without chosen values has no entry. */
  filters: Partial<Record<FilterColumn, readonly string[]>>;
  category: string;
  onlyActive: boolean;
  /** Null for the order of the codes. */
  sort: ProductSort | null;
}

export const PRODUCT_VIEW_KEY = "velmora.products.view.v1";

/** The stored preferences; anything unreadable in them is as if never set. */
export function readProductView(stored: unknown): ProductViewPrefs {
  const { columns, filters, category, onlyActive, sort } = asObject(stored);
  const [shown, chosen, order] = [asObject(columns), asObject(filters), asObject(sort)];
  const key = SORT_KEYS.find((each) => each === order.key);
  return {
    columns: Object.fromEntries(
      PRODUCT_COLUMNS.filter((column) => typeof shown[column.key] === "boolean").map((column) => [
        column.key,
        shown[column.key],
      ]),
    ),
    filters: Object.fromEntries(
      PRODUCT_FILTER_COLUMNS.map((column) => [column, asTexts(chosen[column])] as const).filter(
        ([, values]) => values.length > 0,
      ),
    ),
    category: asText(category) || ALL_CATEGORIES,
    onlyActive: onlyActive === true,
    sort: key ? { key, dir: order.dir === "desc" ? "desc" : "asc" } : null,
  };
}

/** The columns to draw for whoever is signed in. */
export const visibleColumns = ({ columns }: ProductViewPrefs, can: (cap: CapKey) => boolean) =>
  PRODUCT_COLUMNS.filter((column) => (!("needs" in column) || can(column.needs)) && columns[column.key] !== false);

const filterValue = (product: Product, column: FilterColumn): string =>
  column === "status" ? (product.active ? "启用" : "停用") : trimmed(product[column]);

interface BaseFilters extends Pick<ProductViewPrefs, "category" | "onlyActive"> {
  search: string;
}

/** The products that the filters above the table leave. */
export const baseProducts = (products: readonly Product[], { category, onlyActive, search }: BaseFilters): Product[] =>
  findProducts(products, search).filter(
    (product) => (category === ALL_CATEGORIES || product.category === category) && (!onlyActive || product.active),
  );

/** Those that the filters in the column heads leave, one of them aside if given. */
export function filterColumns(
  products: readonly Product[],
  filters: ProductViewPrefs["filters"],
  except?: FilterColumn,
): readonly Product[] {
  const wanted = PRODUCT_FILTER_COLUMNS.filter((column) => column !== except && filters[column]?.length).map(
    (column) => [column, new Set(filters[column])] as const,
  );
  if (wanted.length === 0) return products;
  return products.filter((product) => wanted.every(([column, values]) => values.has(filterValue(product, column))));
}

/** What a column can be filtered by, with the number of products for each value; the empty one comes last. */
export function filterOptions(
  products: readonly Product[],
  filters: ProductViewPrefs["filters"],
  column: FilterColumn,
): { value: string; count: number }[] {
  const counts = new Map<string, number>();
  for (const product of filterColumns(products, filters, column)) {
    const value = filterValue(product, column);
    counts.set(value, (counts.get(value) ?? 0) + 1);
  }
  return [...counts]
    .map(([value, count]) => ({ value, count }))
    .sort((a, b) => Number(a.value === "") - Number(b.value === "") || compareZh(a.value, b.value));
}

const collator = new Intl.Collator("zh-Hans-CN");

const COMPARE: Record<ProductSort["key"], (a: Product, b: Product) => number> = {
  code: (a, b) => compareZh(a.code, b.code),
  name: (a, b) => collator.compare(a.name ?? "", b.name ?? ""),
  category: (a, b) => collator.compare(a.category ?? "", b.category ?? ""),
  price: (a, b) => a.price - b.price,
  stock: (a, b) => a.stock - b.stock,
};

/** By the chosen column; equal ones, and all without a choice, by code. */
export function compareProducts(a: Product, b: Product, sort: ProductSort | null): number {
  const order = sort ? COMPARE[sort.key](a, b) * (sort.dir === "desc" ? -1 : 1) : 0;
  return order || compareZh(a.code, b.code);
}

/** All products in the chosen order. */
export const sortProducts = rememberLast(
  (products: readonly Product[], key?: ProductSort["key"], dir: ProductSort["dir"] = "asc"): readonly Product[] =>
    [...products].sort((a, b) => compareProducts(a, b, key ? { key, dir } : null)),
);

/** What another press on a column's head does: upwards, downwards, as without a choice. */
export function nextSort(sort: ProductSort | null, key: ProductSort["key"]): ProductSort | null {
  if (sort?.key !== key) return { key, dir: "asc" };
  return sort.dir === "asc" ? { key, dir: "desc" } : null;
}
