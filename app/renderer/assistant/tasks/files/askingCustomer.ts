import { trimmed } from "../../../core/basics/texts";
import { findCustomerName } from "../../../core/reading/customers";
import { findNewcomers } from "../../../core/reading/learnt/roles";
import { plainText } from "../../../core/reading/plainText";
import { readSentence } from "../../../core/reading/readSentence";
import type { Customer } from "../../../core/records/customer";

export interface AskingCustomer {
  /** As the records have it, or a new one as typed; empty when the question names nobody, or somebody who could be several. */
  customerName: string;
  customer?: Customer;
}

/** Whom a question about a file is asked for. Their own prices apply, so that the beginning of two names is nobody's. */
export function findAskingCustomer(question: string, customers: readonly Customer[]): AskingCustomer {
  const names = customers.map(({ name }) => trimmed(name));
  const said = findCustomerName(question, names);
  if (!said) return { customerName: findNewcomers(readSentence(question))[0] ?? "" };
  const places = names.flatMap((name, place) => (plainText(name).startsWith(said) ? [place] : []));
  const whole = places.filter((place) => plainText(names[place] ?? "") === said);
  const [found, other] = whole.length > 0 ? whole : places;
  if (found === undefined || other !== undefined) return { customerName: "" };
  return { customerName: names[found] ?? "", customer: customers[found] };
}
