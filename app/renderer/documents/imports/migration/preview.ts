import { nowDateTime, todayDate } from "../../../core/basics/dates";
import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import { netReceived } from "../../../core/orderMath";
import type { DateText, DateTimeText, Money } from "../../../core/records/common";
import type { Customer, Prepay } from "../../../core/records/customer";
import type { ImportBatch } from "../../../core/records/importBatch";
import type { Account, LedgerEntry } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import type { Purchase, Supplier } from "../../../core/records/purchasing";
import type { User } from "../../../core/records/user";
import type { Repayment } from "../../../core/repayments";
import type { DebtSetOff } from "../../../core/setOffs";
import type { ImportKind } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import type { ColumnMapping } from "./columns";
import { type DiscountForm, findDiscountForm } from "./discounts";
import type { ImportTable } from "./importTable";
import { IMPORT_KINDS } from "./kinds";
import { type ImportRow, readRows } from "./rows";
import { dayInTitle } from "./sheetDays";
import { type CostBasis, findCostBasis } from "./sheetSums";
import { createSpeller } from "./spelling";
import { unreadMoneyColumns } from "./unreadMoney";

/** What an import would write, and what becomes of every row. */
export interface ImportPreview {
  kind: ImportKind;
  sheetName: string;
  sourceName: string;
  /** The rows of the file. */
  total: number;
  /** Rows that are not imported. */
  errors: string[];
  /** Rows that are there already or were understood in a certain way, and customers made by name. */
  warnings: string[];
  /** Of single rows what a warning or a figure tells of all: it stands in the list of problems alone. */
  details: string[];
  customers: Customer[];
  products: Product[];
  suppliers: Supplier[];
  orders: Order[];
  prepays: Prepay[];
  /** What lets the balances of customers hold beside old orders. */
  heldPrepays: Prepay[];
  /** What customers have paid of debts that the ledger has already. */
  repayments: Repayment[];
  /** What goods that came back take off such debts, or what those of the ledger take off new ones. */
  setOffs: DebtSetOff[];
  /** With their corrected opening balances. */
  accounts: Account[];
  accountBefore: ImportBatch["accountBefore"];
  accountTargets: AccountTarget[];
  stats: {
    created: number;
    skipped: number;
    failed: number;
    orderAmount: Money;
    receivedAmount: Money;
    unpaidAmount: Money;
  };
}

export interface AccountTarget {
  id: string;
  name: string;
  target: Money;
  /** What came and went on the account in this ledger. */
  flowSum: Money;
  beforeOpening: Money;
  nextOpening: Money;
}

export interface ImportContext {
  customers: readonly Customer[];
  products: readonly Product[];
  suppliers: readonly Supplier[];
  orders: readonly Order[];
  /** The imports before this one; without them nobody knows what was corrected since. */
  batches?: readonly ImportBatch[];
  purchases: readonly Purchase[];
  prepays: readonly Prepay[];
  accounts: readonly Account[];
  ledger: readonly LedgerEntry[];
  users: readonly Pick<User, "id" | "name">[];
  /** Who imports. */
  operatorId: string;
  operatorName: string;
  /** The file's name. */
  sourceName: string;
  /** Of opening balances whose row names none; empty for today. */
  openingDate: DateText;
  /** Whether money of an unknown customer makes a record for the name. */
  autoCreateCustomers?: boolean;
  /**
   * Whether orders without a number are left out where the ledger has the same, and other opening balances of customers who
   * have one: a book that went on, or was corrected, comes in again.
   */
  onlyNewOrders?: boolean;
}

/** What the parsers of the rows work with. */
export interface PreviewBuild {
  preview: ImportPreview;
  /** Can be gone through once. */
  rows: Iterable<ImportRow>;
  context: ImportContext;
  mapping: ColumnMapping;
  /** Columns that feed no field and may tell of money all the same, by the keys of their cells. */
  unread: ColumnMapping;
  /** What the costs of the sheet are of. */
  costBasis: CostBasis;
  discounts: DiscountForm;
  /** The shop's goods of that name. */
  findGoods(name: string): Pick<Product, "category" | "unit"> | undefined;
  /** What the sheet calls the column of a field; empty without one. */
  headOf(key: string): string;
  now: DateTimeText;
  today: DateText;
  openingDate: DateText;
  /** Until when the balances of the list were counted: one that names no day most likely says how things stand now. */
  listDay: DateText;
  /** The row cannot be imported. */
  fail(row: ImportRow, reason: string): void;
  /** The row is there already, or is none. */
  skip(row: ImportRow, reason: string): void;
  warn(row: ImportRow, text: string): void;
  /** The same where a warning tells it of all such rows. */
  note(row: ImportRow, text: string): void;
  /** The row is there already, as the user expects of a book that comes in again. */
  leaveOut(row: ImportRow, reason: string): void;
}

/** Goes through the rows; between two steps the window may draw and answer. */
export type RowParser = (build: PreviewBuild) => Generator<void>;

/** Of whom the rows of a kind may speak. */
function* knownNames(kind: ImportKind, context: ImportContext): Generator<string> {
  const { customers, orders, suppliers, accounts } = context;
  if (kind === "suppliers") for (const { name } of suppliers) yield name;
  else if (kind === "accountBalance") for (const { name } of accounts) yield name;
  else {
    for (const { name } of customers) yield name;
    for (const { customerName } of orders) yield customerName;
  }
}

export function beginPreview(
  kind: ImportKind,
  table: ImportTable,
  mapping: ColumnMapping,
  context: ImportContext,
): PreviewBuild {
  const preview: ImportPreview = {
    kind,
    sheetName: table.sheetName,
    sourceName: context.sourceName,
    total: table.rows.length,
    errors: [],
    warnings: [],
    details: [],
    customers: [],
    products: [],
    suppliers: [],
    orders: [],
    prepays: [],
    heldPrepays: [],
    repayments: [],
    setOffs: [],
    accounts: [],
    accountBefore: [],
    accountTargets: [],
    stats: { created: 0, skipped: 0, failed: 0, orderAmount: 0, receivedAmount: 0, unpaidAmount: 0 },
  };
  const { errors, warnings, details, stats } = preview;
  const at = ({ place }: ImportRow, text: string) => `${place}：${text}`;
  const told = new Set<string>();
  const warn = (row: ImportRow, text: string) => {
    const warning = at(row, text);
    // A cell may be read more than once.
    if (!told.has(warning)) warnings.push(warning);
    told.add(warning);
  };
  const note = (row: ImportRow, text: string) => void details.push(at(row, text));
  const today = todayDate();
  const toldDay = dayInTitle(table);
  const unread = unreadMoneyColumns(kind, table.headers, mapping);
  const columns = { ...mapping, ...unread };
  // 1 2寸 and 12寸 are other goods.
  const spell = kind === "products" ? (name: string) => name : createSpeller(knownNames(kind, context));
  // Of several specifications the first one counts.
  const goods = new Map([...context.products].reverse().map((product) => [keyOf(product.name), product]));
  return {
    preview,
    rows: readRows(table, columns, IMPORT_KINDS[kind], warn, spell),
    context,
    mapping,
    unread,
    costBasis: kind === "orders" ? findCostBasis(table, mapping) : "piece",
    discounts: kind === "orders" ? findDiscountForm(table, mapping) : { basis: undefined, plain: undefined },
    findGoods: (name) => goods.get(keyOf(name)),
    headOf: (key) => table.headers[columns[key] ?? -1] ?? "",
    now: nowDateTime(),
    today,
    openingDate: context.openingDate || today,
    listDay: toldDay ? context.openingDate || toldDay : today,
    warn,
    note,
    leaveOut: (row, reason) => {
      note(row, reason);
      stats.skipped++;
    },
    fail: (row, reason) => {
      errors.push(at(row, reason));
      stats.failed++;
    },
    skip: (row, reason) => {
      warn(row, reason);
      stats.skipped++;
    },
  };
}

/** More in one warning would hide the others. */
export const MOST_WORDS = 8;

export const listOf = (texts: readonly string[]) =>
  texts.slice(0, MOST_WORDS).join("；") + (texts.length > MOST_WORDS ? ` 等 ${texts.length} 个` : "");

/** Counts an order that will be written. */
export function addOrder({ orders, stats }: ImportPreview, order: Order): void {
  orders.push(order);
  stats.created++;
  stats.orderAmount = roundMoney(stats.orderAmount + order.totalAmount);
  stats.receivedAmount = roundMoney(stats.receivedAmount + netReceived(order));
  stats.unpaidAmount = roundMoney(stats.unpaidAmount + order.unpaidAmount);
}

/** What customers had paid in in advance, of all that will be written. */
export const prepaidSum = ({ prepays }: Pick<ImportPreview, "prepays">): Money =>
  sumMoney(prepays, ({ amount }) => amount);
