import { nowDateTime } from "../../core/basics/dates";
import { bringsNothing } from "../../core/basics/sameFields";
import { contactKey, mergeContacts, newCustomer } from "../../core/customers";
import { type Can, keepHiddenFields } from "../../core/figureRights";
import { isNamesake, isReachedBy } from "../../core/namesakes";
import type { Customer } from "../../core/records/customer";
import type { CustomerRow } from "../../documents/imports/customerSheet";
import { givenFields, type SheetImport } from "../../documents/imports/sheetImport";
import { addNotes, keepReachable } from "./archive/units";

// What a file of customers will write, worked out before anything is written.

export type ParsedCustomers = SheetImport<CustomerRow>;

export interface CustomerImportPlan {
  /** One record for each customer. */
  toSave: Customer[];
  added: number;
  updated: number;
  /** Customers of the file that are in the archive just so: nothing is written for them. */
  unchanged: number;
  errors: readonly string[];
  total: number;
  sheetName: string;
}

const keyOf = (text = "") => text.trim().toLowerCase();

/**
 * Finds stored customers by number, else by name. Of several with one name the one that `fits` counts, else who has the
 * phone, else the last: two customers may share a name.
 */
function createFinder(customers: readonly Customer[]) {
  const byCode = new Map(customers.map((customer) => [keyOf(customer.code), customer]));
  const byName = new Map<string, Customer[]>();
  for (const customer of customers) {
    const key = keyOf(customer.name);
    const namesakes = byName.get(key);
    if (namesakes) namesakes.push(customer);
    else byName.set(key, [customer]);
  }
  return (
    { code = "", name, phone = "" }: Pick<CustomerRow, "code" | "name" | "phone">,
    fits: (customer: Customer) => boolean = () => false,
  ): Customer | undefined => {
    const found = keyOf(code) ? byCode.get(keyOf(code)) : undefined;
    const namesakes = byName.get(keyOf(name)) ?? [];
    if (found || namesakes.length < 2) return found ?? namesakes[0];
    return namesakes.find(fits) ?? namesakes.find((each) => isReachedBy(each, phone)) ?? namesakes.at(-1);
  };
}

/** Finds the customer of a name that was changed here. */
type FindRenamed = (name: string) => Customer | undefined;

/** Collects the results. A second line for a customer builds on what the first one made of the record. */
function createCollection(customers: readonly Customer[], findRenamed: FindRenamed = () => undefined) {
  const results = new Map<string, { record: Customer; before?: Customer }>();
  const renamed = new Map<string, Customer>();
  return {
    /** Whether a name that nobody has any more would bring its customer in a second time; the plan tells it. */
    isRenamed: (name: string) => {
      const customer = findRenamed(name);
      if (customer) renamed.set(name.trim(), customer);
      return customer !== undefined;
    },
    find: createFinder(customers),
    soFar: (before: Customer) => results.get(before.id)?.record ?? before,
    put: (record: Customer, before?: Customer) => results.set(record.id, { record, before }),
    plan: (about: Pick<CustomerImportPlan, "errors" | "total" | "sheetName">): CustomerImportPlan => {
      const all = [...results.values()];
      const changed = all.filter(({ record, before }) => !before || !bringsNothing(record, before));
      const added = all.filter(({ before }) => !before).length;
      return {
        toSave: changed.map(({ record }) => record),
        added,
        updated: changed.length - added,
        unchanged: all.length - changed.length,
        ...about,
        errors: [
          ...[...renamed].map(([name, customer]) => `「${name}」现在叫「${customer.name.trim()}」，没有再建档，已跳过`),
          ...about.errors,
        ],
      };
    },
  };
}

type RowFields = Required<Omit<CustomerRow, "line">>;

/** What a line says whose cells are all blank. */
const BLANK: RowFields = {
  code: "",
  name: "",
  level: "normal",
  discountRate: 100,
  creditLimit: 0,
  creditDays: 0,
  contact: "",
  phone: "",
  address: "",
  invoiceTitle: "",
  taxNo: "",
  active: true,
  remark: "",
};

const filledFields = (row: Omit<CustomerRow, "line">): Partial<RowFields> =>
  Object.fromEntries(Object.entries(row).filter(([field, value]) => value !== BLANK[field as keyof RowFields]));

/**
 * Lays each line over the customer of its number, else of its name; a blank cell empties the field, but for the days to
 * pay: none would make each debt overdue at once. What `can` does not let the user see stays as it is stored.
 */
export function mapCustomerImport(
  { rows, errors, total, sheetName, absent }: ParsedCustomers,
  customers: readonly Customer[],
  can: Can = () => true,
  findRenamed?: FindRenamed,
): CustomerImportPlan {
  const collection = createCollection(customers, findRenamed);
  const now = nowDateTime();
  const lay = (row: Partial<RowFields>, customer: Customer): Customer => {
    const fields = givenFields(row, absent);
    const invoiceTitle = fields.invoiceTitle || customer.invoiceTitle;
    const laid = { ...customer, ...fields, invoiceTitle, updatedAt: now };
    // A sheet names whole percents, also the program's own.
    if (laid.discountRate === Math.round(customer.discountRate ?? 100)) laid.discountRate = customer.discountRate;
    return keepHiddenFields("customer", laid, customer, can);
  };
  const seen = new Set<string>();
  const repeated = new Set(rows.map(({ name }) => keyOf(name)).filter((name) => seen.size === seen.add(name).size));
  /** Of two lines with one name and two phones, only one can be the stored customer. */
  const isOther = (before: Customer, { code = "", name, phone = "", contact = "" }: Omit<CustomerRow, "line">) =>
    repeated.has(keyOf(name)) &&
    !(keyOf(code) && keyOf(code) === keyOf(before.code)) &&
    isNamesake(before, { name, phone, contact });
  for (const { line: _, ...row } of rows) {
    const before = collection.find(row, (customer) => bringsNothing(lay(row, customer), customer));
    if (!before && collection.isRenamed(row.name)) continue;
    if (!before || isOther(before, row)) {
      collection.put({
        ...newCustomer(),
        // Without a figure a new customer has the usual days to pay.
        ...givenFields(row, absent),
        invoiceTitle: row.invoiceTitle || row.name,
      });
      continue;
    }
    const current = collection.soFar(before);
    // A second line for the customer must not empty what the first one brought.
    const record = lay(current === before ? row : filledFields(row), current);
    if (!bringsNothing(record, before)) record.invoiceTitle ||= before.name;
    collection.put(record, before);
  }
  return collection.plan({ errors, total, sheetName });
}

/**
 * Lays each unit of another program's archive over the customer of its number, else of its name. What the shop itself
 * keeps about a customer stays: level, discount, credit, tags, people and notes.
 */
export function mapArchiveUnits(
  units: readonly Customer[],
  customers: readonly Customer[],
  fileName: string,
  findRenamed?: FindRenamed,
): CustomerImportPlan {
  const collection = createCollection(customers, findRenamed);
  const now = nowDateTime();
  for (const unit of units) {
    const before = collection.find(unit);
    if (!before && collection.isRenamed(unit.name)) continue;
    if (!before) {
      collection.put({ ...unit, invoiceTitle: unit.invoiceTitle || unit.name, updatedAt: now });
      continue;
    }
    const current = collection.soFar(before);
    // The shop may have noted a person's position: whom it knows already stays as it is.
    const known = new Set(current.contacts?.map(contactKey));
    const newContacts = (unit.contacts ?? []).filter((contact) => !known.has(contactKey(contact)));
    const record = {
      ...current,
      // The archive's own number counts, also none, but not against one that another unit brought.
      code: unit.code || (current === before ? "" : current.code),
      name: unit.name,
      group: unit.group || current.group,
      contact: unit.contact || current.contact,
      phone: unit.phone || current.phone,
      address: unit.address || current.address,
      taxNo: unit.taxNo || current.taxNo,
      invoiceTitle: unit.invoiceTitle || current.invoiceTitle || unit.name,
      tags: current.tags ?? [],
      contacts:
        current.contacts && newContacts.length === 0 ? current.contacts : mergeContacts(current.contacts, newContacts),
      remark: addNotes(current.remark, unit.remark),
      importSource: unit.importSource,
      updatedAt: now,
    };
    keepReachable(record, current);
    collection.put(record, before);
  }
  return collection.plan({ errors: [], total: units.length, sheetName: fileName });
}
