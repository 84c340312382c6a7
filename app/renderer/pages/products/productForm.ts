import { formatFixed, formatMoney, roundMoney } from "../../core/basics/numbers";
import { performanceAmount } from "../../core/orderMath";
import { codeKey, nextProductSequence, productCode } from "../../core/products";
import type { Money } from "../../core/records/common";
import type { Product } from "../../core/records/product";
import { keepCatalogRow } from "../../state/recordKinds";
import { cleanName } from "./nameLists";

// What a product earns the shop and its staff, and what the editor checks before it is saved.

type Priced = Pick<Product, "price" | "cost">;

export const marginOf = ({ price, cost }: Priced): Money => roundMoney(price - cost);

/** Percent of the price; nothing without one. */
export const marginRate = ({ price, cost }: Priced): number | undefined =>
  price > 0 ? ((price - cost) / price) * 100 : undefined;

/** The mean over all products with a price; 0 when there is none. */
export function averageMarginRate(products: readonly Priced[]): number {
  const rates = products.map(marginRate).filter((rate) => rate !== undefined);
  return rates.length > 0 ? rates.reduce((sum, rate) => sum + rate, 0) / rates.length : 0;
}

type Rewarded = Pick<Product, "perfType" | "perfValue" | "unit">;

/** The commission as the list shows it. */
export function performanceText({ perfType, perfValue, unit }: Rewarded): string {
  if (perfType === "none") return "不计绩效";
  return perfType === "rate" ? `金额 ${perfValue}%` : `${formatFixed(perfValue)} 元/${unit}`;
}

/** What somebody earns on an everyday sale, as the editor shows it. */
export function performancePreview({ perfType, perfValue, unit }: Rewarded): string {
  const earned = formatMoney(performanceAmount(perfType, perfValue, 10, 100));
  return perfType === "rate" ? `单笔 100 元绩效 ${earned} 元` : `卖出 10 ${unit} 绩效 ${earned} 元`;
}

/** The product as it is saved, or why it cannot be. A `proposed` code that somebody else has taken since gives way to the next. */
export function finishProduct(
  typed: Product,
  products: readonly Product[],
  proposed?: string,
): { product: Product } | { refusal: string } {
  if (typed.name.trim() === "") return { refusal: "请填写货品名称" };
  const findOther = (code: string) =>
    code && products.find((product) => product.id !== typed.id && codeKey(product.code) === code);
  const isGone = typed.code === proposed && findOther(codeKey(proposed));
  const form = isGone ? { ...typed, code: productCode(nextProductSequence(products)) } : typed;
  const other = findOther(codeKey(form.code));
  if (other) return { refusal: `编号 ${form.code} 已被「${other.name}」占用，请换一个编号` };
  // A blank that nobody sees would make a second group of the same name, which no list can merge.
  const names = { category: cleanName(form.category), unit: cleanName(form.unit) };
  return {
    product: keepCatalogRow(
      { ...form, ...names },
      products.find(({ id }) => id === form.id),
    ),
  };
}
