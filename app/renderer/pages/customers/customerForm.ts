import { newId } from "../../core/basics/ids";
import { normalizeDiscountRate, roundQty, toNumber } from "../../core/basics/numbers";
import { refuseRate } from "../../core/discountRates";
import type { Money } from "../../core/records/common";
import type { Customer, CustomerContact, CustomerPrice } from "../../core/records/customer";

// A customer while it is being edited, and what of it is saved.

/** A customer as the editor holds it: what older records lack is there, empty. */
export type CustomerForm = Customer & Required<Pick<Customer, "group" | "tags" | "contacts">>;

export const openCustomer = (customer: Customer): CustomerForm => ({
  ...customer,
  group: customer.group ?? "",
  tags: [...(customer.tags ?? [])],
  contacts: (customer.contacts ?? []).map((contact) => ({ ...contact })),
});

/** A whole number of days, none below 0. */
export const readCreditDays = (typed: unknown) => Math.max(0, Math.round(toNumber(typed)));

export const newContact = (): CustomerContact => ({
  id: newId("ct"),
  name: "",
  phone: "",
  dept: "",
  duty: "",
  remark: "",
});

/** The tags with those of a typed text that are new: "老客户，急件" holds two. */
export const addTags = (tags: readonly string[], typed: string): string[] => [
  ...new Set([
    ...tags,
    ...typed
      .split(/[,，、]/)
      .map((tag) => tag.trim())
      .filter(Boolean),
  ]),
];

export const toggleTag = (tags: readonly string[], tag: string): string[] =>
  tags.includes(tag) ? tags.filter((each) => each !== tag) : [...tags, tag];

/** The customer's own prices with this one, as fine as the product's: a copy may cost 0.085. A product has at most one. */
export function setPrice(prices: readonly CustomerPrice[] = [], productId: string, price: Money): CustomerPrice[] {
  const entry = { productId, price: roundQty(price) };
  return prices.some((each) => each.productId === productId)
    ? prices.map((each) => (each.productId === productId ? entry : each))
    : [...prices, entry];
}

/** The customer as it is saved, or why it cannot be. */
export function finishCustomer(
  form: CustomerForm,
  stored: Pick<Customer, "discountRate"> | null = null,
): { customer: Customer } | { refusal: string } {
  const name = form.name.trim();
  if (!name) return { refusal: "请填写客户名称" };
  const refusal = refuseRate(form.discountRate || 100, stored);
  if (refusal) return { refusal };
  const { prices, ...fields } = form;
  return {
    customer: {
      ...fields,
      name,
      // An emptied field counts 0 and would make every order free.
      discountRate: normalizeDiscountRate(form.discountRate || 100),
      // An emptied price would give the product away.
      ...(prices && { prices: prices.filter(({ price }) => price > 0) }),
    },
  };
}
