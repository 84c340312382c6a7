import type { Customer } from "../../../core/records/customer";
import { trimmed } from "../../../core/texts";
import { findCustomerName } from "../../drafts/draftCustomers";

export interface AskingCustomer {
  /** As the records have it; empty when the question names nobody, or somebody who could be several. */
  customerName: string;
  customer?: Customer;
}

/** Where a name begins with one of these, its beginning speaks of the work. */
const WORK = /^(?:彩色|黑白|打印|复印|彩印|双面|单面|图文|图纸|蓝图|海报|名片|文件)/;

/** Whom a question about a file is asked for. Their own prices apply, so that the beginning of two names is nobody's. */
export function findAskingCustomer(question: string, customers: readonly Customer[]): AskingCustomer {
  const known = customers
    .map((customer) => ({ customer, name: trimmed(customer.name) }))
    .filter(({ name }) => name && (!WORK.test(name) || question.includes(name)));
  const said = findCustomerName(
    question,
    known.map(({ name }) => name),
  );
  if (!said) return { customerName: "" };
  const whole = known.find(({ name }) => name === said);
  const [found, other] = whole ? [whole] : known.filter(({ name }) => name.startsWith(said));
  return found && !other ? { customerName: found.name, customer: found.customer } : { customerName: "" };
}
