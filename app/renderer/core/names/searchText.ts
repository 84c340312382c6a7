import { rememberEach } from "../basics/rememberEach";
import { toAccount, toHalfWidth } from "../basics/texts";
import type { Customer } from "../records/customer";
import { PINYIN } from "./pinyin.data";

type Field = string | number | null | undefined;

/** By character code: the letter or digit that a character adds to the initials; 0 for none. */
const INITIALS = new Uint8Array(0x10000);
// In this order a numeral reads as its letter: 一号店 is found as yhd.
for (const [initial, chars] of Object.entries(PINYIN)) {
  for (let index = 0; index < chars.length; index++) INITIALS[chars.charCodeAt(index)] = initial.charCodeAt(0);
}
for (const char of "abcdefghijklmnopqrstuvwxyz0123456789") INITIALS[char.charCodeAt(0)] = char.charCodeAt(0);

/** What a quick typist enters for a name: A4彩色打印 gives a4csdy. */
export function pinyinInitials(text: Field): string {
  const lower = String(text ?? "").toLowerCase();
  let initials = "";
  for (let index = 0; index < lower.length; index++) {
    const initial = INITIALS[lower.charCodeAt(index)];
    if (initial) initials += String.fromCharCode(initial);
  }
  return initials;
}

/** Part of a telephone number, which people write in groups, with dashes or in full width. */
const SEVERAL_DIGITS = /^\d{4,}$/;
const asDialled = (text: Field) => toAccount(String(text ?? "")).replace(/-/g, "");

/** The ways in which a typed text is looked for. */
function readQuery(typed: string) {
  const wanted = typed.trim().toLowerCase();
  const digits = asDialled(wanted);
  return {
    typed,
    wanted,
    digits: SEVERAL_DIGITS.test(digits) ? digits : "",
    mayBeInitials: /^[a-z0-9]+$/.test(wanted),
    bracketed: /[()（）]/.test(wanted) ? toHalfWidth(wanted) : "",
  };
}

/** （ and ( are typed with one key. */
const hasBracketed = (text: string, bracketed: string) => toHalfWidth(text).toLowerCase().includes(bracketed);

/** A list asks each of its thousands of records for the same text. */
const queryOf = (typed: string) => {
  if (typed !== lastQuery.typed) lastQuery = readQuery(typed);
  return lastQuery;
};
let lastQuery = readQuery("");

/**
 * Whether one of the fields holds what was typed; a blank query matches everything. Letters and digits are also
 * looked for in the initials of one name: the first field that is filled, unless another is given.
 */
export function matchAnyField(query: string, fields: readonly Field[], name?: string): boolean {
  const { wanted, digits, mayBeInitials, bracketed } = queryOf(query);
  if (!wanted) return true;
  for (const field of fields) {
    if (field != null && String(field).toLowerCase().includes(wanted)) return true;
  }
  if (bracketed && fields.some((field) => hasBracketed(String(field ?? ""), bracketed))) return true;
  if (digits && fields.some((field) => asDialled(field).includes(digits))) return true;
  if (!mayBeInitials) return false;
  return pinyinInitials(name ?? fields.find((field) => field != null && field !== "")).includes(wanted);
}

/** Whether the whole of a name was typed, or all of its initials. */
export function isWholeName(typed: string, name: string): boolean {
  const { wanted, mayBeInitials } = queryOf(typed);
  return wanted === name.trim().toLowerCase() || (mayBeInitials && wanted === pinyinInitials(name));
}

/** Whether a name begins with what was typed, or its initials do. */
export function isNameBegun(typed: string, name: string): boolean {
  const { wanted, mayBeInitials } = queryOf(typed);
  return name.trim().toLowerCase().startsWith(wanted) || (mayBeInitials && pinyinInitials(name).startsWith(wanted));
}

export const matchText = (text: string | null | undefined, query: string) => matchAnyField(query, [text]);

/** What a customer is found by, made ready once: thousands are looked through with every key. */
const textsOf = rememberEach(({ name, code, phone, contact, group, tags }: Customer) => ({
  text: [name, code, phone, contact, group, ...(tags ?? [])].join("|").toLowerCase(),
  initials: pinyinInitials(name),
}));

export function matchCustomer(query: string, customer: Customer): boolean {
  const { wanted, digits, mayBeInitials, bracketed } = queryOf(query);
  const { text, initials } = textsOf(customer);
  if (bracketed && hasBracketed(text, bracketed)) return true;
  if (text.includes(wanted) || (mayBeInitials && initials.includes(wanted))) return true;
  return digits !== "" && asDialled(text).includes(digits);
}
