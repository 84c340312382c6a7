import type { AuditEntry } from "./audit";
import type { BidPackage, BidSubject } from "./bids";
import type { StoredRecord } from "./common";
import type { Customer, Prepay } from "./customer";
import type { ImageRecord, UploadedImages } from "./image";
import type { ImportBatch } from "./importBatch";
import type { Account, Expense, Income } from "./money";
import type { Order } from "./order";
import type { Product } from "./product";
import type { Purchase, Supplier } from "./purchasing";
import type { Quote } from "./quote";
import type { Settings } from "./settings";
import type { OutboxOp, ShopScope, SyncIssue } from "./sync";
import type { User } from "./user";

/** A numbering counter: the last number handed out under its key. */
export interface Counter extends StoredRecord {
  value: number;
}

/** The local database: the name of each store and what it holds. */
export interface StoreRecords {
  users: User;
  products: Product;
  suppliers: Supplier;
  purchases: Purchase;
  orders: Order;
  quotes: Quote;
  images: ImageRecord;
  settings: Settings | ShopScope | UploadedImages;
  counters: Counter;
  accounts: Account;
  expenses: Expense;
  incomes: Income;
  prepays: Prepay;
  customers: Customer;
  /** Always empty: cash-flow entries are derived. The store stays because backups name it. */
  ledger: never;
  auditLogs: AuditEntry;
  importBatches: ImportBatch;
  bidSubjects: BidSubject;
  bidPackages: BidPackage;
  outbox: OutboxOp;
  syncIssues: SyncIssue;
}

export type StoreName = keyof StoreRecords;

export const LOCAL_STORES: readonly StoreName[] = [
  "users",
  "products",
  "suppliers",
  "purchases",
  "orders",
  "quotes",
  "images",
  "settings",
  "counters",
  "accounts",
  "expenses",
  "incomes",
  "prepays",
  "customers",
  "ledger",
  "auditLogs",
  "importBatches",
  "bidSubjects",
  "bidPackages",
  "outbox",
  "syncIssues",
];
