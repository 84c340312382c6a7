import { datePart, nowDateTime, parseDate } from "../../core/dates";
import { newId } from "../../core/ids";
import type { Customer } from "../../core/records/customer";
import type { Expense } from "../../core/records/money";
import type { Product } from "../../core/records/product";
import { asObject } from "../../core/values";
import { CUSTOMER_LEVELS, PRODUCT_CATEGORIES, UNITS } from "../../core/vocabulary";

// How drafts become the editors' forms of products, expenses and customers. The user checks the form and saves it.

/** The value in the kind that the form holds; nothing when it is empty or of another kind. */
function readAs(held: unknown, value: unknown): unknown {
  const given = typeof value === "string" ? value.trim() : value;
  if (given === "") return undefined;
  if (typeof held !== "number") return typeof given === typeof held ? given : undefined;
  const number = typeof given === "string" ? Number(given) : given;
  return Number.isFinite(number) ? number : undefined;
}

/** The form with these fields of the draft. What the draft leaves open stays as the form has it. */
function takeFields<Form extends object>(form: Form, draft: unknown, fields: readonly (keyof Form & string)[]): Form {
  const values = asObject(draft);
  const taken = fields.map((field) => [field, readAs(form[field], values[field]) ?? form[field]]);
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
] as const;

const isBlank = (text: string | undefined) => !text?.trim();

const CODE_PREFIX = "2535";
const productCode = (sequence: number) => CODE_PREFIX + String(sequence).padStart(4, "0");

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

/** The number of the next product whose code nobody has yet. */
export function nextProductSequence(products: readonly Pick<Product, "code">[]): number {
  const codes = new Set(products.map(({ code }) => code));
  const numbers = [...codes].map((code) => Number(code.replace(/\D/g, "").slice(-4)));
  let sequence = numbers.reduce((largest, number) => Math.max(largest, number), 0) + 1;
  while (codes.has(productCode(sequence))) sequence++;
  return sequence;
}

/** A new product with a free code and what the draft says of it. */
export const productFromDraft = (draft: unknown, products: readonly Product[]): Product =>
  takeFields(createBlankProduct(nextProductSequence(products)), draft, PRODUCT_FIELDS);

export const productFormHasContent = (form?: Product | null) => !!form && (!isBlank(form.name) || form.price > 0);

/** The expense with what the draft says of it. */
export function mergeExpenseDraft(form: Expense, draft: unknown): Expense {
  const merged = takeFields(form, draft, EXPENSE_FIELDS);
  const date = datePart(merged.date);
  return { ...merged, date: parseDate(date) ? date : form.date };
}

export const expenseFormHasContent = (form?: Expense | null) =>
  !!form && (form.amount > 0 || !isBlank(form.payee) || !isBlank(form.remark));

/** The customer with what the draft says of it. */
export function mergeCustomerDraft(form: Customer, draft: unknown): Customer {
  const merged = takeFields(form, draft, CUSTOMER_FIELDS);
  return { ...merged, level: CUSTOMER_LEVELS.includes(merged.level) ? merged.level : form.level };
}

export const customerFormHasContent = (form?: Customer | null) =>
  !!form && (!isBlank(form.name) || !isBlank(form.phone));
