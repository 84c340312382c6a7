import { sumMoney } from "../../core/basics/numbers";
import { compareTexts, trimmed } from "../../core/basics/texts";
import { matchAnyField } from "../../core/names/searchText";
import { isUnpaid } from "../../core/orderMath";
import type { DateText, Money } from "../../core/records/common";
import type { Expense } from "../../core/records/money";
import type { Purchase, Supplier } from "../../core/records/purchasing";
import { makeAllTab, type StatusTab } from "../../ui/countedTabs";

// The lists of purchases and of suppliers, with their sums.

export const PURCHASE_STATUS_TABS: readonly StatusTab<Purchase, "all" | "unpaid" | "paid">[] = [
  makeAllTab(),
  { key: "unpaid", label: "未结", match: isUnpaid },
  { key: "paid", label: "已结", match: (purchase) => !isUnpaid(purchase) },
];

export interface PurchaseSums {
  count: number;
  amount: Money;
  paid: Money;
  unpaid: Money;
  /** What suppliers are to pay back. */
  overpaid: Money;
}

export const sumPurchases = (purchases: readonly Purchase[]): PurchaseSums => ({
  count: purchases.length,
  amount: sumMoney(purchases, ({ totalAmount }) => totalAmount),
  paid: sumMoney(purchases, ({ paidAmount }) => paidAmount),
  unpaid: sumMoney(purchases, ({ unpaidAmount }) => unpaidAmount),
  overpaid: sumMoney(purchases, ({ overpaidAmount = 0 }) => overpaidAmount),
});

/** What is still to be paid to suppliers for other things than purchases. */
export const sumOwedBills = (expenses: readonly Expense[]): Money =>
  sumMoney(expenses, ({ supplierId, settled, amount }) => (supplierId && !settled ? amount : 0));

export interface SupplierStat extends PurchaseSums {
  /** Of the latest purchase; empty without one. */
  lastDate: DateText;
}

export interface SupplierLine {
  id: string;
  supplier: Supplier;
  stat: SupplierStat;
}

/** All suppliers with what was bought from them, the largest first. One that was deleted and entered anew is the same. */
export function listSuppliers(suppliers: readonly Supplier[], purchases: readonly Purchase[]): SupplierLine[] {
  const known = new Set(suppliers.map(({ id }) => id));
  const named = new Map(suppliers.map(({ id, name }) => [trimmed(name), id]));
  const bySupplier = new Map<string, Purchase[]>();
  for (const purchase of purchases) {
    const { supplierId, supplierName } = purchase;
    const id = known.has(supplierId) ? supplierId : (named.get(trimmed(supplierName)) ?? supplierId);
    const own = bySupplier.get(id);
    if (own) own.push(purchase);
    else bySupplier.set(id, [purchase]);
  }
  return suppliers
    .map((supplier) => {
      const own = bySupplier.get(supplier.id) ?? [];
      const lastDate = own.reduce((last, { date }) => (compareTexts(date, last) > 0 ? date : last), "");
      return { id: supplier.id, supplier, stat: { ...sumPurchases(own), lastDate } };
    })
    .sort((a, b) => b.stat.amount - a.stat.amount);
}

export const findsSupplier = ({ supplier: { name, contact, phone, category } }: SupplierLine, search: string) =>
  matchAnyField(search, [name, contact, phone, category], name);
