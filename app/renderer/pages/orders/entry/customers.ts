import { datePart } from "../../../core/basics/dates";
import { normalizeDiscountRate, roundMoney, sumMoney } from "../../../core/basics/numbers";
import { rememberEach } from "../../../core/basics/rememberEach";
import { rememberLast } from "../../../core/basics/rememberLast";
import { compareTexts, trimmed } from "../../../core/basics/texts";
import { describePrepaid } from "../../../core/cashFlow";
import { findCustomerByName, matchedCustomer } from "../../../core/customers";
import { unseenPhone } from "../../../core/figureRights";
import { customersFor, recentVisitors } from "../../../core/latestVisitors";
import { matchCustomer, matchText, pinyinInitials } from "../../../core/names/searchText";
import { computeOrderItem, priceForCustomer, priceForNext } from "../../../core/orderMath";
import { settledWithPrepaid } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Customer, Prepay } from "../../../core/records/customer";
import type { Order, OrderItem } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import { isOfOther } from "../../../core/setOffs";
import { MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import { changeSettlement, formOfOrder, type OrderForm } from "./orderForm";
import { type Settlement, withoutPrepay, withPrepayBack } from "./settlement";

// Who the order is for: the archive, the names that only orders know, and what follows from choosing one.

const SUGGESTIONS = 12;

export interface KnownCustomers {
  customers: readonly Customer[];
  orders: readonly Order[];
  products: readonly Product[];
  /** To tell customers of one name apart. */
  prepays?: readonly Prepay[];
  /** From whoever may not open the archive. */
  hidesPhones?: boolean;
}

/** The order's contact, when that is somebody of the customer before and nobody of the new one. */
function contactLeft(
  form: OrderForm,
  before: Customer | undefined,
  customerName: string,
  customer: Customer | undefined,
  orders: readonly Order[],
): Suggestion | undefined {
  const contact = form.contact.trim();
  if (!contact) return undefined;
  const find = (unit: string, of: Customer | undefined) =>
    contactsOf(unit, of, orders).find(({ name }) => name === contact);
  return find(customerName, customer) ? undefined : find(form.customerName, before);
}

/** The line, with what the new customer pays in place of what the one before, or a walk-in, would have paid. */
export function priceFor(
  customer: Customer | undefined,
  item: OrderItem,
  before: Customer | undefined,
  products: readonly Product[],
): OrderItem {
  const price = priceForNext(item, products, { before, next: customer });
  return price === item.price ? item : computeOrderItem({ ...item, price });
}

interface Price {
  /** Its place in the form. */
  line: number;
  name: string;
  price: Money;
  was: Money;
}

const byId = rememberEach((products: readonly Product[]) => new Map(products.map((product) => [product.id, product])));

type PriceLists = Pick<KnownCustomers, "customers" | "products">;

/** Gives what a product costs the customer of the order. */
function pricesIn({ customers, products }: PriceLists, form: OrderForm) {
  const customer = matchedCustomer(customers, form);
  return ({ productId }: OrderItem) => {
    const product = byId(products).get(productId);
    return product && priceForCustomer(product, customer);
  };
}

/** The form as it is kept for later: a price may be changed before it is taken up again. */
export function withUsualPrices(form: OrderForm, lists: PriceLists): OrderForm {
  const priceOf = pricesIn(lists, form);
  const prices = form.items.flatMap((item) => {
    const price = priceOf(item);
    return price === undefined ? [] : [[item.productId, price]];
  });
  return { ...form, usualPrices: { ...Object.fromEntries(prices), ...form.usualPrices } };
}

/** The lines of a new order that still have the price of before, and what it is now. What was typed is no such price. */
export function findNewPrices(form: OrderForm, before: PriceLists, now: PriceLists): Price[] {
  const { stored, usualPrices } = form;
  const isSame = before.products === now.products && before.customers === now.customers;
  if (stored || (isSame && !usualPrices)) return [];
  const [priceBefore, priceNow] = [pricesIn(before, form), pricesIn(now, form)];
  return form.items.flatMap((item, line) => {
    const price = priceNow(item);
    const usual = usualPrices?.[item.productId] ?? priceBefore(item);
    const isOld = price !== undefined && price !== item.price && usual === item.price;
    return isOld ? { line, name: item.name, price, was: item.price } : [];
  });
}

/** The payment when the order is another customer's, or again that of whom it is stored for. */
function paidBy(customerId: string, { stored, settlement }: OrderForm): Settlement {
  const left = withoutPrepay(settlement);
  return stored && customerId === stored.customerId ? withPrepayBack(left, formOfOrder(stored).settlement) : left;
}

/** What the customer before gets back of their prepaid money, now that the stored order is somebody else's. */
export const prepayGoingBack = ({ stored, customerId }: Pick<OrderForm, "stored" | "customerId">): Money =>
  stored && customerId !== (stored.customerId ?? "") ? roundMoney(stored.prepayAmount) : 0;

/**
 * What the customer before had paid after the order was made, and would now be the next customer's: perhaps by one transfer
 * for several orders. Who pays at the counter comes with the order, whatever name was typed.
 */
export function moneyTakenAlong(stored: Order, order: Order): Money {
  if (!isOfOther(stored, order) || (stored.customerName.trim() || WALK_IN) === WALK_IN) return 0;
  const isLater = ({ createdAt }: { createdAt: string }) => createdAt > stored.createdAt && createdAt < order.updatedAt;
  return sumMoney(settledWithPrepaid(order).filter(isLater), ({ amount, deduction }) => amount - deduction);
}

/**
 * The form for another customer: their phone, their rate, and neither the prepaid money, the people nor the prices of the
 * one before. A name that is the old one again changes nothing of that. `chosen` is the id of one among several of the name.
 */
export function enterCustomerName(
  form: OrderForm,
  customerName: string,
  known: KnownCustomers,
  chosen?: string,
): OrderForm {
  const { customers, orders, products, hidesPhones } = known;
  const recent = recentVisitors(orders, customers);
  const phoneOf = (name: string, customer: Customer | undefined) =>
    customer?.phone || recent.get(customer?.id ?? name.trim())?.phone || "";
  const customer = matchedCustomer(customers, { customerId: chosen, customerName });
  const customerId = customer?.id ?? "";
  const isSame = chosen ? form.customerId === chosen : form.customerId || !customer;
  if (customerName === form.customerName && isSame) return form;
  const isOther = customerId !== form.customerId;
  const settlement = isOther ? paidBy(customerId, form) : form.settlement;
  // Saving would put somebody of the customer before down as one of the new customer's people.
  const before = matchedCustomer(customers, form);
  const left = contactLeft(form, before, customerName, customer, orders);
  const phonesBefore = [phoneOf(form.customerName, before), left?.phone];
  const isUnseen = hidesPhones && form.customerPhone === unseenPhone(form.stored, form.customerId);
  const hasOwnPhone = !isUnseen && form.customerPhone.trim() !== "" && !phonesBefore.includes(form.customerPhone);
  const nextPhone = hidesPhones ? unseenPhone(form.stored, customerId) : phoneOf(customerName, customer);

  // What a stored order costs, or one with a price for the whole, is settled between the shop and the customer. Whoever
  // comes to the counter is often asked for their name last.
  const isSettled = form.stored !== undefined || form.temporaryPrice === "total";
  const next = {
    ...form,
    customerName,
    customerId,
    settlement,
    contact: left ? "" : form.contact,
    items: isSettled ? form.items : form.items.map((item) => priceFor(customer, item, before, products)),
    customerPhone: hasOwnPhone ? form.customerPhone : nextPhone,
  };
  if (isSettled || settlement.rateTouched) return next;
  return changeSettlement(next, { discountRate: normalizeDiscountRate(customer?.discountRate) });
}

/** Whose the order is, where somebody else has the name on it by now: typing that name again moves nothing. */
export function tellOtherOwner(form: OrderForm, customers: readonly Customer[]): string {
  const named = findCustomerByName(customers, form.customerName);
  const owner = matchedCustomer(customers, form);
  return named && owner && trimmed(owner.name) !== trimmed(named.name)
    ? `本单记在「${owner.name}」名下；要换客户，请在「客户单位」的列表里选`
    : "";
}

/** A line of a list under a field. */
export interface Suggestion {
  /** Of a customer's record. */
  id?: string;
  name: string;
  /** What tells it from others of a similar name. */
  detail: string;
  phone: string;
}

const joinDetails = (...details: (string | undefined | false)[]) => details.filter(Boolean).join(" · ");

/**
 * Of two with one name, whose money is where decides which to take. Where all else that is known of them is the same, one
 * was opened twice: only their codes tell them apart.
 */
function tellTwins(found: readonly Suggestion[], { customers, orders, prepays = [] }: KnownCustomers): Suggestion[] {
  return found.map((one) => {
    const twins = found.filter((other) => other !== one && other.name === one.name);
    const customer = one.id && twins.length > 0 && customers.find(({ id }) => id === one.id);
    if (!customer) return one;
    const isSame = twins.some(({ detail }) => detail === one.detail);
    const code = isSame && (customer.code || `${datePart(customer.createdAt)} 建档`);
    return { ...one, detail: joinDetails(describePrepaid(customer.id, prepays, orders), code, one.detail) };
  });
}

/** Two customers of one name are two suggestions: each has their own prices and prepaid money. */
export function suggestCustomers(typed: string, known: KnownCustomers): Suggestion[] {
  const { customers, orders, hidesPhones } = known;
  const recent = recentVisitors(orders, customers);
  const found: Suggestion[] = [];
  const suggest = (name: string, number: string, details: (string | undefined | false)[] = [], id?: string) => {
    const phone = hidesPhones ? "" : number;
    const detail = joinDetails(...details, phone) || pinyinInitials(name);
    const isKnown = found.some((other) => other.name === name && other.detail === detail);
    if (id || !isKnown) found.push({ id, name, phone, detail });
  };

  for (const customer of customersFor(typed, customers, orders)) {
    if (found.length === SUGGESTIONS) return tellTwins(found, known);
    const name = customer.name.trim();
    const visitor = recent.get(customer.id);
    const isMeant = matchCustomer(typed, customer);
    // Whoever types the name that a customer had before means that customer, and not somebody new.
    const former = isMeant ? undefined : visitor?.names.find((other) => matchText(other, typed));
    if (!name || !(isMeant || former)) continue;
    const contact = found.some((other) => other.name === name) && customer.contact;
    const details = [former && `原名 ${former}`, customer.group, !customer.active && "停用", contact];
    suggest(name, customer.phone || visitor?.phone || "", details, customer.id);
  }
  for (const { customer, names, phone } of recent.values()) {
    if (found.length === SUGGESTIONS) break;
    for (const name of customer ? [] : names) if (matchText(name, typed)) suggest(name, phone);
  }
  return tellTwins(found, known);
}

const isOrderOf = (order: Order, name: string, customer: Customer | undefined) =>
  customer && order.customerId ? order.customerId === customer.id : trimmed(order.customerName) === name;

/** Few orders name a contact, and they are looked through with every key. */
const withContact = rememberLast((orders: readonly Order[]) => orders.filter(({ contact }) => contact));

/** Everybody who has ordered for this unit, or who its archive names; each once, the archive first. */
export function contactsOf(
  customerName: string,
  customer: Customer | undefined,
  orders: readonly Order[],
): readonly Suggestion[] {
  const unit = customerName.trim();
  if (!customer && (!unit || unit === WALK_IN)) return [];
  const contacts = new Map<string, Suggestion>();
  const add = (givenName: string, phone: string, isArchived: boolean, ...details: string[]) => {
    const name = givenName.trim();
    if (!name || contacts.has(name)) return;
    const detail = joinDetails(...details, phone) || pinyinInitials(name);
    contacts.set(name, { name, phone, detail: joinDetails(detail, !isArchived && "历史单据") });
  };

  if (customer) add(customer.contact ?? "", customer.phone, true);
  for (const { name, phone, dept, duty } of customer?.contacts ?? []) add(name, phone, true, dept, duty);
  const own = withContact(orders).filter((order) => isOrderOf(order, unit, customer));
  own.sort((a, b) => compareTexts(b.createdAt, a.createdAt));
  for (const { contact } of own) add(contact, "", false);
  return [...contacts.values()];
}

export const suggestContacts = (typed: string, contacts: readonly Suggestion[]): readonly Suggestion[] =>
  contacts.filter(({ name }) => matchText(name, typed)).slice(0, SUGGESTIONS);

/** The order's contact. Their phone takes the place of the unit's, never of one that was typed. */
export function chooseContact(form: OrderForm, { name, phone }: Suggestion, customer: Customer | undefined): OrderForm {
  const isUnitPhone = form.customerPhone.trim() === "" || form.customerPhone === customer?.phone;
  return { ...form, contact: name, customerPhone: phone && isUnitPhone ? phone : form.customerPhone };
}

/** A new order once its contact is typed. The phone of the last visit is that of whoever came then, and not of somebody new. */
export function enterContact(
  form: OrderForm,
  contacts: readonly Suggestion[],
  { customers, orders }: Pick<KnownCustomers, "customers" | "orders">,
): OrderForm {
  const contact = form.contact.trim();
  const isNew = contact !== "" && contacts.length > 0 && !contacts.some(({ name }) => name === contact);
  const customer = matchedCustomer(customers, form);
  if (!isNew || form.stored || customer?.phone) return form;
  const last = recentVisitors(orders, customers).get(customer?.id ?? form.customerName.trim())?.phone;
  return form.customerPhone === last ? { ...form, customerPhone: "" } : form;
}

export interface CreditState {
  customerName: string;
  owes: Money;
  unpaid: Money;
  total: Money;
  limit: Money;
  days: number;
  isOver: boolean;
}

/** How far the customer's credit goes with what this order leaves unpaid. */
export function creditWith(customer: Customer, owes: Money, unpaid: Money): CreditState {
  const total = roundMoney(owes + unpaid);
  const { creditLimit: limit, creditDays: days = 30 } = customer;
  return { customerName: customer.name, owes, unpaid, total, limit, days, isOver: total > limit + MONEY_EPSILON };
}
