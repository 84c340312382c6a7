import type { DateText, DateTimeText, ImportMarks, Money, SyncedRecord } from "./common";

export interface Supplier extends SyncedRecord, ImportMarks {
  name: string;
  contact: string;
  phone: string;
  address: string;
  category: string;
  remark: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}

export interface PurchaseItem {
  /** Empty for a line typed by hand. */
  productId: string;
  name: string;
  unit: string;
  qty: number;
  unitCost: Money;
  amount: Money;
  remark: string;
}

/** Money that went to the supplier in one go. */
export interface PurchasePayment {
  /** Below 0 where the supplier paid back to an account that had not paid it. */
  amount: Money;
  payMethod: string;
  accountId: string;
  /** Only of money that went later than on the day of the purchase, or where somebody was asked about the day. */
  date?: DateText;
  /** Only of money that was entered later than the purchase, as who entered it. */
  createdAt?: DateTimeText;
  operatorId?: string;
  operatorName?: string;
}

export type StockLine = Pick<PurchaseItem, "productId" | "unit" | "qty" | "unitCost">;

/** What the products hold of a purchase, or are to hold since an update that has begun. */
export interface StockUpdate {
  /** Also on each product that the update has reached. Empty for what all of them hold. */
  mark: string;
  lines: StockLine[];
}

export interface Purchase extends SyncedRecord {
  code: string;
  supplierId: string;
  /** Copied when the supplier is chosen: renaming the supplier leaves it. */
  supplierName: string;
  date: DateText;
  items: PurchaseItem[];
  totalAmount: Money;
  /** What is paid of the total. */
  paidAmount: Money;
  /** What was paid beyond the total, such as for goods that went back: the supplier owes it. */
  overpaidAmount?: Money;
  unpaidAmount: Money;
  payMethod: string;
  /** Where the latest money came from. */
  accountId: string;
  /** The earliest first. Only where some of it was not paid as the purchase says. */
  payments?: PurchasePayment[];
  /** The earliest first; more than one only while an update has not reached all products. */
  stockUpdates?: StockUpdate[];
  invoiceNo: string;
  operatorId: string;
  operatorName: string;
  remark: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}
