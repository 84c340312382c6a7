import { PHONE, toHalfWidth, trimmed } from "./basics/texts";
import type { Customer } from "./records/customer";

// Two customers may share a name. Their phones tell them apart, where a list has any.

type Reachable = Pick<Customer, "phone"> & Partial<Pick<Customer, "contacts">>;

const digitsOf = (text: string) => text.replace(/\D/g, "");

/** The numbers in a cell that may hold several; one of another form counts as it is written. */
function numbersIn(text: string | undefined): string[] {
  const plain = toHalfWidth(trimmed(text));
  const found = plain.match(new RegExp(PHONE, "g")) ?? [plain];
  return found.map(digitsOf).filter(Boolean);
}

const phonesOf = ({ phone, contacts = [] }: Reachable) =>
  [phone, ...contacts.map((each) => each.phone)].flatMap(numbersIn);

/** Whether the customer has one of the numbers; a local one may stand without its area code. */
export const isReachedBy = (customer: Reachable, phone: string): boolean => {
  const known = phonesOf(customer);
  const isSame = (one: string, other: string) => one === other || (other.length > 6 && one.endsWith(other));
  return numbersIn(phone).some((number) => known.some((each) => isSame(each, number) || isSame(number, each)));
};

const ORGANISATION = /[馆楼站院所室部科队局委厂店司团心会校学社行吧网厅铺坊城府]|图文|广告|印务/;

/** Whether the text can be the name of a person, and not only of a firm, whose people have a phone each. */
export const isPersonal = (name: string): boolean => /^\p{Script=Han}{2,4}$/u.test(name) && !ORGANISATION.test(name);

/** Whether a line of a list means somebody else than the customer of the same name. */
export const isNamesake = (
  customer: Reachable,
  { name, phone, contact }: Pick<Customer, "name" | "phone" | "contact">,
): boolean =>
  isPersonal(name) &&
  ["", name].includes(trimmed(contact)) &&
  numbersIn(phone).length > 0 &&
  phonesOf(customer).length > 0 &&
  !isReachedBy(customer, phone);
