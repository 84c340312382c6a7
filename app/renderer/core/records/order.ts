import type { AuditStatus, DiffKind, InvoiceStatus, PayStatus } from "../vocabulary";
import type { DateText, DateTimeText, ImportMarks, Money, SyncedRecord } from "./common";

export type PerformanceType = "none" | "fixed" | "rate";

/** One line of an order; lines have no id. */
export interface OrderItem {
  /** Empty for a line typed by hand. */
  productId: string;
  name: string;
  category: string;
  unit: string;
  spec: string;
  copies: number;
  /** The value of `qtyExpr`, 0 when it cannot be computed. */
  qtyPerCopy: number;
  /** As typed, such as "0.4*0.4"; absent on older lines. */
  qtyExpr?: string;
  /** copies × qtyPerCopy, 4 decimals. */
  qty: number;
  price: Money;
  /** Cost of one unit. */
  cost: Money;
  amount: Money;
  perfType: PerformanceType;
  /** Yuan per unit for "fixed", percent of the amount for "rate". */
  perfValue: number;
  performance: Money;
  imageId: string;
  imageQuery: string;
  remark: string;
  perfReviewed?: boolean;
}

/** One entry of an order's payment log. */
export interface OrderPayment {
  id: string;
  date: DateText;
  amount: Money;
  payMethod: string;
  /** Empty for none. */
  accountId: string;
  /** What the part left open by this entry is. */
  kind: DiffKind;
  /** What stayed open after this entry. */
  diff: Money;
  operatorId: string;
  operatorName: string;
  note: string;
  createdAt: DateTimeText;
  /** Of one that was read from a picture or file: what tells that from every other. */
  proofs?: string[];
}

/** Money paid back on an order; a refund is voided, never removed. */
export interface Refund {
  id: string;
  date: DateText;
  amount: Money;
  accountId: string;
  payMethod: string;
  reason: string;
  /** The part that the customer has to pay again, absent for none: they are let off the rest. */
  owedAgain?: Money;
  operatorId: string;
  operatorName: string;
  createdAt: DateTimeText;
  voidedAt?: DateTimeText;
  voidedBy?: string;
  voidReason?: string;
}

/** What goods that came back have taken off the debt of another order, without any money. */
export interface SetOff {
  /** The other one; the two name each other. */
  orderId: string;
  /** Below 0 on the order of the goods. */
  amount: Money;
}

/** One customer job: its lines, amounts, settlement, payment and invoice state. */
export interface Order extends SyncedRecord, ImportMarks {
  code: string;
  /** "散客" for a walk-in customer. */
  customerName: string;
  customerPhone: string;
  contact: string;
  taskName: string;
  projectName: string;
  requirement: string;
  /** Free text, normally "YYYY-MM-DD HH:mm". */
  deliveryAt: string;
  items: OrderItem[];
  previewImageId?: string;
  /** Percent of the price that is charged: 100 is no discount. */
  discountRate: number;
  grossAmount: Money;
  /** Taken off after the rate. */
  discountAmount: Money;
  /** Closed without money: the remainder forgiven at settlement, and `setOffs`. It never lowers `totalAmount`. */
  wipeAmount: Money;
  /** Goods that came back have an empty list once the order is gone whose debt they had lowered: they may lower another. */
  setOffs?: SetOff[];
  wipeReason?: string;
  wipeApprovedBy?: string;
  wipeApprovedAt?: DateTimeText;
  totalAmount: Money;
  /** All money that came in, before refunds, prepaid money included. */
  receivedAmount: Money;
  /** The part of `receivedAmount` taken from the customer's prepaid balance. */
  prepayAmount: Money;
  unpaidAmount: Money;
  costAmount: Money;
  perfAmount: Money;
  payMethod: string;
  /** Empty for none. */
  accountId: string;
  status: PayStatus;
  remark: string;
  operatorId: string;
  operatorName: string;
  /** "YYYY-MM-DD HH:mm", or a date alone on imported orders. */
  businessDate: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
  printCount: number;
  printedAt: DateTimeText;
  /** Tells the last print from every other. */
  printMark?: string;
  /** Empty for walk-ins and names without an archive record. */
  customerId: string;
  /** Absent on older records, as is the next: none. */
  refunds?: Refund[];
  payments?: OrderPayment[];
  refundedAmount?: Money;
  /** Only where an edit has left less than had come in. */
  mostReceived?: Money;
  /** The same of what was not prepaid. */
  mostCash?: Money;
  writeOffAmount?: Money;
  writeOffAt?: DateTimeText;
  writeOffReason?: string;
  /** Tells a second try of a write-off, also when another one came in between: the time and reason of each. */
  writeOffMarks?: string[];
  /** The id of the quote that it was made of. */
  quoteId?: string;
  /** Absent on older records: none. */
  invoiceStatus?: InvoiceStatus;
  invoiceNo: string;
  invoiceTitle: string;
  invoiceTaxNo: string;
  invoiceType: string;
  invoiceAmount: Money;
  taxRate: number;
  invoiceDate: DateText;
  /** Absent on older records: approved. */
  auditStatus?: AuditStatus;
  /** Kept as it came; nothing here reads it. */
  designFiles?: unknown;
  /** The old system's number of an imported order, where it differs from `code`. */
  legacyNo?: string;
  importedAt?: DateTimeText;
  /** False when the cost of the lines was never recorded: such orders stay out of cost and profit sums. */
  costKnown?: boolean;
}
