import { createFormerNames, newCustomer } from "../../../core/customers";
import { findMeantCustomers } from "../../../core/names/meantCustomers";
import { isNamesake, isReachedBy } from "../../../core/namesakes";
import { findCustomerLinks } from "../../../core/orderCustomers";
import type { Customer } from "../../../core/records/customer";
import { WALK_IN } from "../../../core/vocabulary";
import { splitContact } from "../../importCells";
import { createUniqueCodes, keyOf } from "./cells";
import type { ImportContext, PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

/** The note on a record that was made for a name alone. */
export const MADE_FOR_NAME = "旧账导入自动建档";

export interface CustomerFinder {
  find(row: ImportRow, name: string): Customer | undefined;
  /** How many customers have the name, where the row does not tell which of them it means; else 0. */
  countUnclear(row: ImportRow, name: string): number;
  /** Tells apart what customers of one name have; empty for a name that one alone has. */
  keyAmongNamesakes(name: string, id: string | undefined): string;
}

/** Orders that were deleted since may be the last that say how their customer was called. */
export const createNamesBefore = ({ customers, orders, prepays, batches = [] }: ImportContext) =>
  createFormerNames(customers, [...orders, ...prepays, ...batches.flatMap((batch) => batch.orders ?? [])]);

const reachedAt = (row: ImportRow) => splitContact(row.text("contact"), row.text("customerPhone"));

/**
 * Finds the customer of a row by name, of several by the phone as well, and makes a record for a name that the shop does not
 * know yet. Walk-ins have none: all of them, old and new, would hang on it.
 */
export function createCustomerFinder({ preview, context, now, today, warn }: PreviewBuild): CustomerFinder {
  const { customers } = preview;
  /** The one that the shop has had longest comes first, and counts where nothing tells them apart. */
  const known = new Map<string, Customer[]>();
  const add = (customer: Customer) => {
    const key = keyOf(customer.name);
    known.set(key, [...(known.get(key) ?? []), customer]);
  };
  for (const customer of [...context.customers].reverse()) add(customer);
  for (const nobody of ["", WALK_IN]) known.delete(nobody);
  const codes = createUniqueCodes(context.customers.map(({ code }) => code));
  /** Those who are made here. */
  const made = new Set<Customer>();
  const told = new Set<string>();
  const warnOnce = (row: ImportRow, text: string) => {
    if (!told.has(text)) warn(row, text);
    told.add(text);
  };

  const findRenamed = createNamesBefore(context);
  const namesakesOf = (name: string) => known.get(keyOf(name)) ?? [];
  const findByPhone = (row: ImportRow, name: string) => {
    const phone = row.text("customerPhone");
    return phone ? namesakesOf(name).find((customer) => isReachedBy(customer, phone)) : undefined;
  };
  const countUnclear = (row: ImportRow, name: string) => {
    const count = namesakesOf(name).length;
    return count > 1 && !findByPhone(row, name) ? count : 0;
  };

  const find = (row: ImportRow, name: string) => {
    const [oldest] = namesakesOf(name);
    const renamed = oldest ? undefined : findRenamed(name);
    if (renamed) {
      warnOnce(row, `「${name}」现在叫「${renamed.name.trim()}」，记在同一位客户名下`);
      return renamed;
    }
    const found = findByPhone(row, name) ?? oldest;
    const count = countUnclear(row, name);
    const phone = row.text("customerPhone");
    if (count > 0) {
      const how = phone ? `档案里都没有电话「${phone}」` : "请在表格里加一列「联系电话」";
      warnOnce(row, `有 ${count} 位客户叫「${name}」，看不出是哪一位，先记在最早建档的一位名下：${how}`);
    } else if (found && isNamesake(found, { name, phone, contact: "" })) {
      warnOnce(
        row,
        `「${name}」在这里的电话是「${phone}」，和之前的不同，仍记在同一位客户名下；如果是同名的两位，请先分别建档再导入`,
      );
    }
    if (found && made.has(found) && !found.phone) Object.assign(found, reachedAt(row));
    if (found || context.autoCreateCustomers === false || name.trim() === WALK_IN) return found;
    const [meant] = findMeantCustomers(name, { customers: context.customers, written: [context.orders] });
    const customer: Customer = {
      ...newCustomer(),
      code: codes.next("KH", today, customers.length),
      name: name.trim(),
      invoiceTitle: name.trim(),
      ...reachedAt(row),
      remark: MADE_FOR_NAME,
      createdAt: now,
      updatedAt: now,
      importSource: preview.sourceName,
    };
    customers.push(customer);
    add(customer);
    made.add(customer);
    const how = `如果就是「${meant?.name.trim()}」，请在表格里改成这个名称再导入，否则两边的账会分开`;
    if (meant) warn(row, `客户「${name}」未建档，会新建一份档案：${how}`);
    return customer;
  };
  const keyAmongNamesakes = (name: string, id = "") => (namesakesOf(name).length > 1 ? id : "");
  return { find, countUnclear, keyAmongNamesakes };
}

/** Orders stay when their customer's import is undone; the record that comes in its place is another one. */
export function warnOfStrayOrders({ preview, context }: PreviewBuild): void {
  const made = new Set(preview.customers.map(({ id }) => id));
  if (made.size === 0) return;
  const links = findCustomerLinks(context.orders, [...context.customers, ...preview.customers]);
  const strays = [...links.values()].filter((id) => made.has(id)).length;
  if (strays === 0) return;
  const how = "写入后请到「客户档案」点「从历史单据建立档案」归集，信用额度和账期才会算上它们";
  preview.warnings.unshift(`已有 ${strays} 张单据写着本批客户的名称、但没有关联档案，${how}`);
}
