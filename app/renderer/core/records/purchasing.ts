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
  accountId: string;
  invoiceNo: string;
  operatorId: string;
  operatorName: string;
  remark: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}
