/*
 * Gathers the names that a question can mention from the data of the shop. Files and records are
 * read together, so a supplier who stands only on a purchase is known as well as one on file.
 * Every list goes through distinct, which leaves out blanks, repetitions and WALK_IN.
 */
import { trimmed } from "../../../core/basics/texts";
import { EXPENSE_CATEGORIES, WALK_IN } from "../../../core/vocabulary";
import type { QueryData } from "../askOptions";
import { customerNameOf } from "./queryRows";

/** The names that a question may hold. */
export interface ParseContext {
  customerNames: readonly string[];
  supplierNames: readonly string[];
  accountNames: readonly string[];
  operatorNames: readonly string[];
  productCategories: readonly string[];
  productNames: readonly string[];
  expenseCategories: readonly string[];
}

/**
 * Trimming comes before the set, or the same name with a space behind it would count twice. The
 * first mention keeps its place, so names on file stand before those from records.
 */
const distinct = (texts: Iterable<string | undefined>) => [
  ...new Set([...texts].map(trimmed).filter((text) => text && text !== WALK_IN)),
];

/** Everybody who ever had an order, filed or not. */
export function customerNamesOf({ customers, orders, quotes }: QueryData): string[] {
  // An order whose customer is not on file gets undefined from this map, and customerNameOf has
  // only the order to go by.
  const customerById = new Map(customers.map((customer) => [customer.id, customer]));
  return distinct([
    ...customers.map(({ name }) => name),
    ...orders.map((order) => customerNameOf(order, customerById.get(order.customerId))),
    ...quotes.map(({ customerName }) => customerName),
  ]);
}

export const supplierNamesOf = ({ suppliers, purchases }: QueryData) =>
  distinct([...suppliers.map(({ name }) => name), ...purchases.map((each) => each.supplierName)]);

export function parseContext(data: QueryData): ParseContext {
  const { orders, purchases, expenses, incomes, accounts, products } = data;
  // Only active === false takes a product's name out; a product without the field stays.
  // Categories come from all products, also from inactive ones.
  return {
    customerNames: customerNamesOf(data),
    supplierNames: supplierNamesOf(data),
    accountNames: distinct(accounts.map(({ name }) => name)),
    operatorNames: distinct(
      [orders, purchases, expenses, incomes].flatMap((each) => each.map((one) => one.operatorName)),
    ),
    productCategories: distinct(products.map(({ category }) => category)),
    productNames: distinct(products.filter(({ active }) => active !== false).map(({ name }) => name)),
    expenseCategories: distinct([...EXPENSE_CATEGORIES, ...expenses.map(({ category }) => category)]),
  };
}
