import { newCustomer } from "../../../core/customers";
import { findCustomerLinks } from "../../../core/orderCustomers";
import type { Customer } from "../../../core/records/customer";
import { WALK_IN } from "../../../core/vocabulary";
import { codeDate, createUniqueCodes, keyOf, sequence } from "./cells";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

/** The note on a record that was made for a name alone. */
export const MADE_FOR_NAME = "旧账导入自动建档";

export type FindCustomer = (row: ImportRow, name: string) => Customer | undefined;

/**
 * Finds the customer of a row by name, and makes a record for a name that the shop does not know yet. Walk-ins have
 * none: all of them, old and new, would hang on it.
 */
export function createCustomerFinder({ preview, context, now, today, warn }: PreviewBuild): FindCustomer {
  const { customers } = preview;
  const known = new Map(context.customers.map((customer) => [keyOf(customer.name), customer]));
  for (const nobody of ["", WALK_IN]) known.delete(nobody);
  const uniqueCode = createUniqueCodes(context.customers.map(({ code }) => code));
  return (row, name) => {
    const found = known.get(keyOf(name));
    if (found || context.autoCreateCustomers === false || name.trim() === WALK_IN) return found;
    const customer: Customer = {
      ...newCustomer(),
      code: uniqueCode(`KH${codeDate(today)}${sequence(customers.length)}`),
      name: name.trim(),
      invoiceTitle: name.trim(),
      remark: MADE_FOR_NAME,
      createdAt: now,
      updatedAt: now,
      importSource: preview.sourceName,
    };
    customers.push(customer);
    known.set(keyOf(name), customer);
    warn(row, `客户「${name}」未建档，已按名称自动建档`);
    return customer;
  };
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
