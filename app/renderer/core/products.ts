import { nowDateTime } from "./basics/dates";
import { newId } from "./basics/ids";
import { trimmed } from "./basics/texts";
import type { Product } from "./records/product";
import { PRODUCT_CATEGORIES, UNITS } from "./vocabulary";

/** What a stock does not show. */
export const STOCK_NOTE = "开单不扣库存，以盘点为准";

const CODE_PREFIX = "2535";

/** The code of a product that the shop adds itself. */
export const productCode = (sequence: number) => CODE_PREFIX + String(sequence).padStart(4, "0");

/** Codes are compared in this form: blanks around them and letter case do not matter. */
export const codeKey = (code: string | null | undefined) => trimmed(code).toLowerCase();

/** The product of exactly that name; none when two have it. */
export function productNamed(products: readonly Product[], name: string): Product | undefined {
  const wanted = trimmed(name);
  const [product, another] = wanted ? products.filter((each) => trimmed(each.name) === wanted) : [];
  return another ? undefined : product;
}

/** The codes of the products, as `codeKey` gives them. */
export const takenCodes = (products: readonly Pick<Product, "code">[]) =>
  new Set(products.map(({ code }) => codeKey(code)).filter((key) => key !== ""));

/** The first number from this one on whose code is not taken. */
export function freeProductSequence(from: number, taken: ReadonlySet<string>): number {
  let sequence = from;
  while (taken.has(productCode(sequence))) sequence++;
  return sequence;
}

/** The number of the next product whose code nobody has yet. */
export function nextProductSequence(products: readonly Pick<Product, "code">[]): number {
  const numbers = products.map(({ code }) => Number(trimmed(code).replace(/\D/g, "").slice(-4)));
  const largest = numbers.reduce((number, each) => Math.max(number, each), 0);
  return freeProductSequence(largest + 1, takenCodes(products));
}

export function createBlankProduct(sequence: number): Product {
  const now = nowDateTime();
  return {
    id: newId("prd"),
    code: productCode(sequence),
    name: "",
    category: PRODUCT_CATEGORIES[0],
    spec: "",
    unit: UNITS[0],
    cost: 0,
    price: 0,
    perfType: "fixed",
    perfValue: 0,
    stock: 0,
    active: true,
    remark: "",
    createdAt: now,
    updatedAt: now,
  };
}
