import { datePart } from "../core/basics/dates";
import { formatMoney } from "../core/basics/numbers";
import { dayOf, entriesOf, type MoneyRecord } from "../core/countedMoney";
import { prepayLabel } from "../core/customers";
import { moneyPaid } from "../core/purchasing";
import type { Product } from "../core/records/product";
import type { EntityRecord } from "../core/syncEntities";
import { describeLineChanges } from "../core/typedChanges";
import type { AuditEntity } from "../core/vocabulary";

/** How the audit log speaks of a kind of record. */
interface RecordKind<Stored> {
  audit: AuditEntity;
  label: (record: Stored) => string;
  /** What the log says of a new one. */
  created: (record: Stored) => string;
  /** What it says of one that is deleted, where money is gone with it: nobody can look it up any more. */
  deleted?: (record: Stored) => string;
}

/** The day of what was entered later: the pages show it with the money of that day. */
function onOtherDay(record: MoneyRecord): string {
  const day = dayOf(record);
  return day === datePart(record.createdAt) ? "" : `，日期 ${day}`;
}

/** The accounts by their ids: whoever reads the log sees their names. */
function onAccounts(record: MoneyRecord): string {
  const ids = new Set(entriesOf(record).map(({ accountId }) => accountId));
  return ids.size > 0 ? `（${[...ids].join("、")}）` : "";
}

export type AuditedEntity =
  | "orders"
  | "purchases"
  | "quotes"
  | "products"
  | "suppliers"
  | "customers"
  | "accounts"
  | "expenses"
  | "incomes"
  | "prepays";

export const RECORD_KINDS: { readonly [Entity in AuditedEntity]: RecordKind<EntityRecord<Entity>> } = {
  orders: {
    audit: "order",
    label: ({ code, customerName }) => `${code} · ${customerName}`,
    created: (order) => `新建单据，应收 ${formatMoney(order.totalAmount)} 元${onOtherDay(order)}`,
    deleted: (order) => {
      const money = `应收 ${formatMoney(order.totalAmount)} 元，已收 ${formatMoney(order.receivedAmount)} 元`;
      const lines = describeLineChanges(order, { ...order, items: [] });
      return [money + onAccounts(order), lines].filter(Boolean).join("；");
    },
  },
  purchases: {
    audit: "purchase",
    label: ({ code, supplierName }) => `${code} · ${supplierName}`,
    created: (purchase) => `新建进货单，金额 ${formatMoney(purchase.totalAmount)} 元${onOtherDay(purchase)}`,
    deleted: (purchase) =>
      `金额 ${formatMoney(purchase.totalAmount)} 元，已付 ${formatMoney(moneyPaid(purchase))} 元${onAccounts(purchase)}`,
  },
  quotes: {
    audit: "quote",
    label: ({ code, title, customerName }) => `${code} · ${title || customerName}`,
    created: ({ title, customerName, totalAmount }) =>
      `新建报价单「${title || customerName}」，合计 ${formatMoney(totalAmount)} 元`,
  },
  products: {
    audit: "product",
    label: ({ code, name }) => `${code} ${name}`,
    created: ({ name }) => `新增货品「${name}」`,
  },
  suppliers: { audit: "supplier", label: ({ name }) => name, created: ({ name }) => `新增供货商「${name}」` },
  customers: { audit: "customer", label: ({ name }) => name, created: ({ name }) => `新增客户「${name}」` },
  accounts: {
    audit: "account",
    label: ({ name }) => name,
    created: ({ name, openingBalance }) => `新增资金账户「${name}」，期初余额 ${formatMoney(openingBalance)} 元`,
    deleted: ({ openingBalance }) => `期初余额 ${formatMoney(openingBalance)} 元`,
  },
  expenses: {
    audit: "expense",
    label: ({ code, category }) => `${code} · ${category}`,
    created: (expense) => `登记支出「${expense.category}」${formatMoney(expense.amount)} 元${onOtherDay(expense)}`,
    deleted: (expense) => `金额 ${formatMoney(expense.amount)} 元${onAccounts(expense)}`,
  },
  incomes: {
    audit: "income",
    label: ({ code, category }) => `${code} · ${category}`,
    created: (income) => `登记收入「${income.category}」${formatMoney(income.amount)} 元${onOtherDay(income)}`,
    deleted: (income) => `金额 ${formatMoney(income.amount)} 元${onAccounts(income)}`,
  },
  prepays: {
    audit: "prepay",
    label: (prepay) => `${prepay.customerName} · ${prepayLabel(prepay)}`,
    created: (prepay) => `${prepayLabel(prepay)}预存 ${formatMoney(prepay.amount)} 元${onOtherDay(prepay)}`,
  },
};

/** The name and category of a catalog row are fixed, whatever a form or a file says. */
export const keepCatalogRow = (product: Product, before: Product | undefined): Product =>
  before?.builtin ? { ...product, builtin: true, name: before.name, category: before.category } : product;

export const isAudited = (entity: string): entity is AuditedEntity => Object.hasOwn(RECORD_KINDS, entity);
