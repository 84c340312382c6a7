import { datePart, parseDate } from "../../core/basics/dates";
import { asObject } from "../../core/basics/values";
import { newCustomer } from "../../core/customers";
import { type Can, keepHiddenFields } from "../../core/figureRights";
import { createBlankProduct, nextProductSequence } from "../../core/products";
import type { Customer } from "../../core/records/customer";
import type { Expense } from "../../core/records/money";
import type { PerformanceType } from "../../core/records/order";
import type { Product } from "../../core/records/product";
import { CUSTOMER_LEVELS } from "../../core/vocabulary";

// How drafts become the editors' forms of products, expenses and customers. The user checks the form and saves it.

/** The value in the kind that the form holds; nothing when it is empty or of another kind. */
function readAs(held: unknown, value: unknown): unknown {
  const given = typeof value === "string" ? value.trim() : value;
  if (given === "") return undefined;
  if (typeof held !== "number") return typeof given === typeof held ? given : undefined;
  const number = typeof given === "string" ? Number(given) : given;
  return Number.isFinite(number) ? number : undefined;
}

/**
 * The form with these fields of the draft, in the kind that `kinds` holds them in. What the draft leaves open stays as
 * the form has it.
 */
function takeFields<Form extends object>(
  form: Form,
  draft: unknown,
  fields: readonly (keyof Form & string)[],
  kinds: Form = form,
): Form {
  const values = asObject(draft);
  const taken = fields
    .map((field) => [field, readAs(kinds[field], values[field])])
    .filter(([, value]) => value !== undefined);
  return { ...form, ...Object.fromEntries(taken) };
}

const PRODUCT_FIELDS = ["name", "price", "spec", "unit", "category", "cost", "stock", "remark"] as const;

const EXPENSE_FIELDS = [
  "date",
  "category",
  "amount",
  "payee",
  "supplierId",
  "accountId",
  "payMethod",
  "settled",
  "invoiceNo",
  "remark",
] as const;

const CUSTOMER_FIELDS = [
  "name",
  "contact",
  "phone",
  "address",
  "group",
  "remark",
  "level",
  "discountRate",
  "creditLimit",
  "creditDays",
  "invoiceTitle",
  "taxNo",
] as const;

/** What an assistant may propose to change in a stored record: what its editor shows, lists aside. */
const EDITED_PRODUCT_FIELDS = [...PRODUCT_FIELDS, "code", "perfType", "perfValue", "active"] as const;
const EDITED_CUSTOMER_FIELDS = [...CUSTOMER_FIELDS, "creditCustomer", "active"] as const;

const PERFORMANCE_TYPES: readonly PerformanceType[] = ["none", "fixed", "rate"];

const isBlank = (text: string | undefined) => !text?.trim();

/** A new product with a free code and what the draft says of it. */
export const productFromDraft = (draft: unknown, products: readonly Product[]): Product =>
  takeFields(createBlankProduct(nextProductSequence(products)), draft, PRODUCT_FIELDS);

export const productFormHasContent = (form?: Product | null) => !!form && (!isBlank(form.name) || form.price > 0);

const withRealDate = (merged: Expense, form: Expense): Expense => {
  const date = datePart(merged.date);
  return { ...merged, date: parseDate(date) ? date : form.date };
};

const withKnownLevel = (merged: Customer, form: Customer): Customer => ({
  ...merged,
  level: CUSTOMER_LEVELS.includes(merged.level) ? merged.level : form.level,
});

const withKnownPerformance = (merged: Product, form: Product): Product => ({
  ...merged,
  perfType: PERFORMANCE_TYPES.includes(merged.perfType) ? merged.perfType : form.perfType,
});

/** The expense with what the draft says of it. */
export const mergeExpenseDraft = (form: Expense, draft: unknown): Expense =>
  withRealDate(takeFields(form, draft, EXPENSE_FIELDS), form);

export const expenseFormHasContent = (form?: Expense | null) =>
  !!form && (form.amount > 0 || !isBlank(form.payee) || !isBlank(form.remark));

/** The customer with what the draft says of it. */
export const mergeCustomerDraft = (form: Customer, draft: unknown): Customer =>
  withKnownLevel(takeFields(form, draft, CUSTOMER_FIELDS), form);

export const customerFormHasContent = (form?: Customer | null) =>
  !!form && (!isBlank(form.name) || !isBlank(form.phone));

/**
 * The stored records with the values of an edit request, as far as the editor has them and `can` lets its user see
 * them: nobody can check what is hidden.
 */
export const takeEditRequest = {
  product: (stored: Product, values: unknown, can: Can): Product => {
    const merged = takeFields(stored, values, EDITED_PRODUCT_FIELDS, createBlankProduct(0));
    return keepHiddenFields("product", withKnownPerformance(merged, stored), stored, can);
  },
  customer: (stored: Customer, values: unknown, can: Can): Customer => {
    const merged = takeFields(stored, values, EDITED_CUSTOMER_FIELDS, newCustomer());
    return keepHiddenFields("customer", withKnownLevel(merged, stored), stored, can);
  },
  expense: mergeExpenseDraft,
} as const;
