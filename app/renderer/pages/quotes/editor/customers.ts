import { normalizeDiscountRate } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { findCustomerByName, matchedCustomer } from "../../../core/customers";
import { unseenPhone, withoutPhones } from "../../../core/figureRights";
import { priceForNext } from "../../../core/orderMath";
import { draftedQuoteTitle, quoteTitle, titleForCustomer } from "../../../core/quoteLines";
import { computeQuoteItem } from "../../../core/quoteMath";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import type { QuoteItem } from "../../../core/records/quote";
import type { QuoteForm } from "./quoteForm";

// Whom the quote is for, and what follows from choosing them.

const REACHED_BY = ["contact", "phone", "address"] as const;

/** Fills in how the customer is reached. What was typed stays; what belongs to the customer before does not. */
export function fillFromCustomer(
  form: QuoteForm,
  customer: Customer | undefined,
  before: Customer | undefined,
): QuoteForm {
  const filled = REACHED_BY.map((field) => {
    const isOwn = trimmed(form[field]) !== "" && form[field] !== before?.[field];
    return [field, isOwn ? form[field] : (customer?.[field] ?? "")];
  });
  return { ...form, ...Object.fromEntries(filled) };
}

/** The title that the quote keeps: one that was made up from a customer's name is no other customer's. */
function titleFor(form: QuoteForm, customerName: string): string {
  const name = trimmed(form.customerName);
  if (trimmed(customerName) === name) return form.title;
  // By the editor, or by who drafted the quote; a copy carries its mark behind it.
  const madeUp = [quoteTitle({ title: "", customerName: name }), draftedQuoteTitle(name)];
  return madeUp.includes(titleForCustomer(form)) ? "" : form.title;
}

/** The lines, with what the new customer pays in place of what the one before, or a walk-in, would have paid. */
export const priceLines = (
  items: readonly QuoteItem[],
  products: readonly Product[],
  customers: { before: Customer | undefined; next: Customer | undefined },
): QuoteItem[] =>
  items.map((item) => {
    const price = priceForNext(item, products, customers);
    return price === item.price ? item : computeQuoteItem({ ...item, price });
  });

interface KnownCustomers {
  customers: readonly Customer[];
  products: readonly Product[];
  /** From whoever may not open the archive. */
  hidesPhones?: boolean;
}

/** `chosen` is the id of one among several customers of the name. */
export function enterCustomerName(
  form: QuoteForm,
  customerName: string,
  { customers, products, hidesPhones }: KnownCustomers,
  chosen?: string,
): QuoteForm {
  const before = matchedCustomer(customers, form);
  const customer = customers.find(({ id }) => id === chosen) ?? findCustomerByName(customers, customerName);
  const title = titleFor(form, customerName);
  // A price for the whole was agreed on with whoever is named last.
  const isSettled = form.hasTemporaryTotal;
  const items = isSettled ? form.items : priceLines(form.items, products, { before, next: customer });
  // Their rate, too: an order takes it by itself. One that was typed for this quote stays.
  const isUsualRate = !isSettled && form.discountRate === normalizeDiscountRate(before?.discountRate);
  // Whoever corrects the name of a stored quote leaves the rate that its customer was told.
  const asked = customer && customer.id === form.stored?.customerId ? form.stored : customer;
  const discountRate = isUsualRate ? normalizeDiscountRate(asked?.discountRate) : form.discountRate;
  const named = { ...form, title, customerName, customerId: customer?.id ?? "", items, discountRate };
  if (customer === before) return named;
  if (!hidesPhones) return fillFromCustomer(named, customer, before);
  const isUnseen = form.phone === unseenPhone(form.stored, form.customerId);
  const filled = fillFromCustomer(named, customer && withoutPhones(customer), before);
  const typed = isUnseen ? "" : filled.phone;
  return { ...filled, phone: typed || unseenPhone(form.stored, named.customerId) };
}
