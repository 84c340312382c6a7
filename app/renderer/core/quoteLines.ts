import { newId } from "./basics/ids";
import { roundQty } from "./basics/numbers";
import { trimmed } from "./basics/texts";
import { computeQuoteItem } from "./quoteMath";
import type { Money } from "./records/common";
import type { Product } from "./records/product";
import type { Quote, QuoteItem } from "./records/quote";
import { QUOTE_GROUPS } from "./vocabulary";

/** An empty line to fill in. */
export const blankQuoteItem = (group: string = QUOTE_GROUPS[0]): QuoteItem =>
  computeQuoteItem({
    id: newId("qi"),
    productId: "",
    group,
    name: "",
    spec: "",
    unit: "份",
    copies: 1,
    qtyPerCopy: 1,
    qtyExpr: "1",
    qty: 1,
    cost: 0,
    price: 0,
    amount: 0,
    imageId: "",
    imageQuery: "",
    remark: "",
  });

/** A line for the product, at its own price unless another one is given, and in its category without a group. */
export function quoteItemFromProduct(product: Product, group = "", price?: Money | null): QuoteItem {
  const { id, category, name, spec, unit, cost } = product;
  return computeQuoteItem({
    ...blankQuoteItem(group || category),
    ...{ productId: id, name, spec, unit, cost },
    price: price ?? product.price,
    imageQuery: name,
  });
}

/** The line as one piece of the quantity: what counts is typed into the expression. */
export function withQuantity(item: QuoteItem, qty: number): QuoteItem {
  const qtyPerCopy = roundQty(qty);
  return computeQuoteItem({ ...item, copies: 1, qtyPerCopy, qtyExpr: String(qtyPerCopy) });
}

/** A stored line as it is edited: older ones know only their quantity. */
export const normalizeStoredQuoteItem = (item: QuoteItem): QuoteItem =>
  item.qtyExpr === undefined ? keepingAmount(withQuantity(item, item.qty), item) : item;

const keepingAmount = (next: QuoteItem, { amount }: QuoteItem) => (amount ? { ...next, amount } : next);

/** Whether the line is part of the quote, stored and counted; the others are places for lines to come. */
export const isFilledQuoteItem = ({ name, qty }: Pick<QuoteItem, "name" | "qty">) => trimmed(name) !== "" && qty > 0;

/** The heading of the printed quote, made up from the customer when none was typed. */
export const quoteTitle = ({ title, customerName }: Pick<Quote, "title" | "customerName">) =>
  trimmed(title) || `${trimmed(customerName)}报价单`;

/** The title without what tells a copy from its source in the shop's own list. */
export const titleForCustomer = ({ title }: Pick<Quote, "title">) => title.replace(/(?:（副本）)+$/, "");

/** What a drafted quote is called until somebody gives it a title. */
export const draftedQuoteTitle = (customerName: string) => `${customerName || "客户"} 报价`;
