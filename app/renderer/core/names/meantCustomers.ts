import { trimmed } from "../basics/texts";
import { findCustomerByName } from "../customers";
import type { Customer } from "../records/customer";
import { WALK_IN } from "../vocabulary";
import { matchText } from "./searchText";

/** Letters that may be somebody's initials. */
const LETTERS = /^[a-z][a-z\d]*$/i;

interface Documents {
  customers: readonly Customer[];
  /** Orders and quotes: a name that already stands on one, and is in no archive, is a name. */
  written: readonly (readonly { customerName: string; customerId?: string }[])[];
}

const hasContact = ({ contact, contacts = [] }: Customer, name: string) =>
  [contact, ...contacts.map((each) => each.name)].some((known) => trimmed(known) === name);

/**
 * The customers whom somebody may mean who typed initials, the beginning of a name, or who came for them; nobody for a name of
 * its own.
 */
export function findMeantCustomers(typed: string, { customers, written }: Documents): readonly Customer[] {
  const text = typed.trim();
  const hasLetters = LETTERS.test(text);
  if ((!hasLetters && text.length < 2) || text === WALK_IN || findCustomerByName(customers, text)) return [];
  const meant = customers.filter(
    (customer) =>
      customer.active &&
      trimmed(customer.name) !== "" &&
      (hasLetters
        ? matchText(customer.name, text)
        : customer.name.trim().startsWith(text) || hasContact(customer, text)),
  );
  const isName = () =>
    written.some((list) => list.some((each) => !each.customerId && trimmed(each.customerName) === text));
  return meant.length > 0 && !isName() ? meant : [];
}

export const hasOnlyLetters = (typed: string) => LETTERS.test(typed.trim());
