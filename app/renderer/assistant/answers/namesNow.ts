import { rememberLast } from "../../core/basics/rememberLast";
import { trimmed } from "../../core/basics/texts";
import { customerNameNow } from "../../core/customers";
import type { Contact } from "../../core/reading/names";
import type { Customer, Prepay } from "../../core/records/customer";
import type { Expense, Income, LedgerEntry } from "../../core/records/money";
import type { Order } from "../../core/records/order";
import type { Purchase, Supplier } from "../../core/records/purchasing";
import type { Quote } from "../../core/records/quote";
import type { User } from "../../core/records/user";
import { operatorsOf } from "../../core/statistics";
import { WALK_IN } from "../../core/vocabulary";
import type { QueryData } from "./askOptions";

// Records keep the names that stand on their papers. Who asks means the person or the company, however they were called then.

/** All records that names can be read from; of entries there may be none. */
export type NamedRecords = Pick<QueryData, "customers" | "suppliers" | "products" | "accounts"> & Partial<QueryData>;

/** What the copies under new names were made of. */
const stored = new WeakMap<object, object>();

/** The record as it is in the books, and on its page. */
export const asStored = (record: unknown): unknown => stored.get(record as object) ?? record;

/** The same list where nobody in it has another name by now. */
function renamed<Item extends object>(items: readonly Item[], namesOf: (item: Item) => Partial<Item>) {
  let isSame = true;
  const all = items.map((item) => {
    const names = namesOf(item);
    let isNew = false;
    for (const key in names) isNew ||= item[key] !== names[key];
    isSame &&= !isNew;
    if (!isNew) return item;
    const copy = { ...item, ...names };
    stored.set(copy, item);
    return copy;
  });
  return isSame ? items : all;
}

const nameById = (items: readonly { id: string; name: string }[]) =>
  new Map(items.map(({ id, name }) => [id, trimmed(name)]));

/** One question asks for them many times. */
const known = new WeakMap<NamedRecords, NamedRecords>();

/**
 * The records with everybody under today's name, and the names that they had before. For reading only: what is stored again
 * must keep its own.
 */
export function namesNow<Data extends NamedRecords>(data: Data): Data {
  const before = known.get(data) as Data | undefined;
  if (before) return before;
  const now = withNamesNow(data);
  known.set(data, now);
  known.set(now, now);
  return now;
}

const NONE: readonly never[] = [];

/** Most changes of the state leave these lists as they were. */
const withNamesNow = <Data extends NamedRecords>(data: Data): Data => {
  const { orders = NONE, quotes = NONE, prepays = NONE, purchases = NONE, expenses = NONE, incomes = NONE } = data;
  const { customers, suppliers, users = NONE, ledger = NONE } = data;
  return {
    ...data,
    ...readNames(orders, quotes, prepays, purchases, expenses, incomes, ledger, customers, suppliers, users),
  };
};

const readNames = rememberLast(
  (
    orders: readonly Order[],
    quotes: readonly Quote[],
    prepays: readonly Prepay[],
    purchases: readonly Purchase[],
    expenses: readonly Expense[],
    incomes: readonly Income[],
    ledger: readonly LedgerEntry[],
    customers: readonly Customer[],
    suppliers: readonly Supplier[],
    users: readonly User[],
  ) => {
    const [supplierNames, colleagues] = [nameById(suppliers), nameById(users)];
    const operatorOf = operatorsOf(orders);
    // Of those who have left, the name on their newest order.
    for (const order of orders) {
      const id = operatorOf(order);
      if (id && !colleagues.has(id)) colleagues.set(id, trimmed(order.operatorName));
    }

    const former = new Map<string, Contact>();
    const nameOf = (kind: Contact["kind"], old: string, now = "") => {
      const [name, of] = [trimmed(old), now || trimmed(old)];
      if (name !== of && name !== "" && name !== WALK_IN) former.set(`${kind} ${name} ${of}`, { kind, name, of });
      return of;
    };
    const operator = (record: Pick<Order, "operatorId" | "operatorName">) => ({
      operatorName: nameOf("colleague", record.operatorName, colleagues.get(operatorOf(record))),
    });
    const customer = (record: Pick<Order, "customerId" | "customerName">) => ({
      customerName: nameOf("customer", record.customerName, customerNameNow(customers, record)),
    });
    const supplier = ({ supplierId, supplierName }: Purchase) => ({
      supplierName: nameOf("supplier", supplierName, supplierNames.get(supplierId)),
    });
    /** The payee is typed, and may be somebody else than the supplier. Wages tell no more than a name. */
    const payeeOf = ({ payee, supplierId }: Expense) => {
      const isMeant = ({ kind, name, of }: Contact) =>
        name === trimmed(payee) && (kind === "supplier" ? supplierNames.get(supplierId) === of : kind === "colleague");
      const [meant, other] = [...former.values()].filter(isMeant);
      return meant && !other && ![...colleagues.values()].includes(meant.name) ? meant.of : payee;
    };

    const records = {
      orders: renamed(orders, (order) => ({ ...customer(order), ...operator(order) })),
      quotes: renamed(quotes, (quote) => ({ ...customer(quote), ...operator(quote) })),
      prepays: renamed(prepays, customer),
      purchases: renamed(purchases, (purchase) => ({ ...supplier(purchase), ...operator(purchase) })),
      expenses: renamed(expenses, (expense) => ({ payee: payeeOf(expense), ...operator(expense) })),
      incomes: renamed(incomes, operator),
    };
    const parties = new Map([
      ...[...records.orders, ...records.prepays].map(({ id, customerName }) => [id, customerName] as const),
      ...records.purchases.map(({ id, supplierName }) => [id, supplierName] as const),
      ...records.expenses.map(({ id, payee }) => [id, payee] as const),
    ]);
    const flows = renamed(ledger, (entry) => ({
      counterparty: parties.get(entry.sourceId) ?? entry.counterparty,
      ...operator(entry),
    }));
    return { ...records, ledger: flows, formerNames: [...former.values()] };
  },
);
