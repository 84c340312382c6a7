/*
 * Collects the names in the shop's records, so that a sentence can be read against them. shopWords
 * looks for a list already made for the same records object; otherwise it sends the records
 * through namesNow and readShopWords and keeps the result. The lists of names go through distinct,
 * which trims them and drops blanks, repeats and the walk-in customer.
 */
import { trimmed } from "../../core/basics/texts";
import type { Contact } from "../../core/reading/names";
import type { ShopWords } from "../../core/reading/readSentence";
import { EXPENSE_CATEGORIES, WALK_IN } from "../../core/vocabulary";
import { type NamedRecords, namesNow } from "./namesNow";

// All that the shop knows by name.

const distinct = (texts: Iterable<string | undefined>) => [
  ...new Set([...texts].map(trimmed).filter((text) => text && text !== WALK_IN)),
];

/** Everybody who ever had an order, filed or not. */
export const customerNamesOf = ({ customers, orders = [], quotes = [] }: NamedRecords) =>
  distinct([...customers.map(({ name }) => name), ...[...orders, ...quotes].map(({ customerName }) => customerName)]);

/**
 * Includes suppliers that appear only in purchases, behind those on file.
 */
export const supplierNamesOf = ({ suppliers, purchases = [] }: NamedRecords) =>
  distinct([...suppliers.map(({ name }) => name), ...purchases.map((each) => each.supplierName)]);

/**
 * The firm's name is trimmed like the names in the other lists, so that the two can be matched.
 */
const contactsAt = (kind: Contact["kind"], of: string, names: readonly (string | undefined)[]): Contact[] =>
  distinct(names).map((name) => ({ name, kind, of: of.trim() }));

/** One question asks for them many times. */
const known = new WeakMap<NamedRecords, ShopWords>();

export function shopWords(data: NamedRecords): ShopWords {
  // Found by the object itself, not by its content: records changed in place would still give the
  // old words, so a change needs a new object.
  const words = known.get(data) ?? readShopWords(namesNow(data));
  known.set(data, words);
  return words;
}

function readShopWords(data: NamedRecords): ShopWords {
  // Accounts and products have no default and must be there; the lists with one may be missing.
  const { orders = [], purchases = [], expenses = [], incomes = [], users = [], accounts, products } = data;
  // Whoever once entered a record stays known, even without a user any more.
  const colleagueNames = distinct([
    ...[orders, purchases, expenses, incomes].flatMap((each) => each.map((one) => one.operatorName)),
    ...users.map(({ name }) => name),
  ]);
  const [customerNames, supplierNames] = [customerNamesOf(data), supplierNamesOf(data)];
  // A name already taken by a colleague, customer or supplier is left out of the former names and
  // the payees, so that it does not stand for two.
  const others = new Set([...colleagueNames, ...customerNames, ...supplierNames]);
  return {
    products: products.filter(({ active }) => active !== false),
    customerNames,
    contacts: [
      // Somebody else may be called so by now.
      ...(data.formerNames ?? []).filter(({ name }) => !others.has(name)),
      ...data.customers.flatMap(({ name, contact, contacts = [] }) =>
        contactsAt("customer", name, [contact, ...contacts.map((each) => each.name)]),
      ),
      ...data.suppliers.flatMap(({ name, contact }) => contactsAt("supplier", name, [contact])),
    ],
    supplierNames,
    colleagueNames,
    payeeNames: distinct([...expenses.map(({ payee }) => payee), ...incomes.map(({ payer }) => payer)]).filter(
      (name) => !others.has(name),
    ),
    boughtNames: distinct(purchases.flatMap(({ items = [] }) => items.map(({ name }) => name))),
    accountNames: distinct(accounts.map(({ name }) => name)),
    expenseCategories: distinct([...EXPENSE_CATEGORIES, ...expenses.map(({ category }) => category)]),
  };
}
