import type { ImportKind } from "../vocabulary";
import type { DateText, DateTimeText, Money, StoredRecord } from "./common";

export type ImportStatus = "writing" | "done" | "failed" | "partial" | "rolledBack";

/** An order as its book had it: here it may have been corrected or deleted since. */
export interface BroughtOrder {
  id: string;
  customerId: string;
  customerName: string;
  day: DateText;
  totalAmount: Money;
  /** Its number in the book, or the goods of one without. */
  number: string;
}

/** One confirmed import, the unit in which an import is undone. It stays on this computer. */
export interface ImportBatch extends StoredRecord {
  kind: ImportKind;
  sourceName: string;
  status: ImportStatus;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
  createdBy: string;
  counts: { total: number; created: number; skipped: number; failed: number };
  /** What was left out, and why; absent on older batches. */
  problems?: string[];
  totals?: { orderAmount: Money; receivedAmount: Money; unpaidAmount: Money };
  /** Absent on older batches, and where no orders came. */
  orders?: BroughtOrder[];
  /** What had been paid later for these and for older orders. */
  repaid?: { orderId: string; date: DateText; amount: Money }[];
  /** Each corrected account as it was before, with the opening balance that it got, and when; older batches don't know that. */
  accountBefore: {
    id: string;
    openingBalance: Money;
    openingDate: DateText;
    keptMoney?: Money;
    countedAt?: DateTimeText;
    updatedAt?: DateTimeText;
    imported?: Money;
    importedAt?: DateTimeText;
  }[];
  /** Its orders have left the balances alone that were counted before they came. */
  keepsBalances?: boolean;
  note: string;
  rolledBackAt?: DateTimeText;
  /** What the last roll-back could not delete. */
  retained?: { entity: string; id: string; status: string }[];
  rollbackAttemptAt?: DateTimeText;
  /** The shop that was imported into; absent in the local editions. */
  shopId?: string;
}
