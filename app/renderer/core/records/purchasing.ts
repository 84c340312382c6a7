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

/** What of a purchase was paid from one account. */
export interface PurchasePayment {
  amount: Money;
  payMethod: string;
  accountId: string;
}

export interface Purchase extends SyncedRecord {
  code: string;
  supplierId: string;
  /** Copied when the supplier is chosen: renaming the supplier leaves it. */
  supplierName: string;
  date: DateText;
  items: PurchaseItem[];
  totalAmount: Money;
  paidAmount: Money;
  unpaidAmount: Money;
  payMethod: string;
  /** Where the latest money came from. */
  accountId: string;
  /** Only where money came from other accounts, too. */
  payments?: PurchasePayment[];
  invoiceNo: string;
  operatorId: string;
  operatorName: string;
  remark: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}
