import type { QuoteStatus } from "../vocabulary";
import type { DateText, DateTimeText, Money, SyncedRecord } from "./common";

export interface QuoteItem {
  id: string;
  /** Empty for a free line. */
  productId: string;
  /** The section that the line prints under. */
  group: string;
  name: string;
  spec: string;
  unit: string;
  /** `copies`, `qtyPerCopy` and `qtyExpr` are all absent on older lines: then only `qty` counts. */
  copies?: number;
  qtyPerCopy?: number;
  qtyExpr?: string;
  qty: number;
  cost: Money;
  price: Money;
  amount: Money;
  imageId: string;
  imageQuery: string;
  remark: string;
}

/** The letterhead of a bidding entity, copied when a quote is issued under it; later edits do not reach it. */
export interface QuoteIssuer {
  subjectId: string;
  name: string;
  legalName: string;
  creditCode: string;
  address: string;
  phone: string;
  legalPerson: string;
  /** Bank and branch. */
  bankName: string;
  bankAccount: string;
}

export interface Quote extends SyncedRecord {
  /** Empty until the first save. */
  code: string;
  title: string;
  customerName: string;
  customerId: string;
  contact: string;
  phone: string;
  address: string;
  date: DateText;
  validUntil: DateText;
  items: QuoteItem[];
  discountRate: number;
  grossAmount: Money;
  /** Taken off after the rate; a negative amount raises the total. */
  discountAmount: Money;
  totalAmount: Money;
  costAmount: Money;
  terms: string;
  /** Never printed. */
  remark: string;
  operatorId: string;
  operatorName: string;
  status: QuoteStatus;
  layout: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
  exportCount: number;
  exportedAt: DateTimeText;
  /** Tells the last export from every other. */
  exportMark?: string;
  nextFollowUpAt: DateText;
  followUpNote: string;
  lastFollowUpAt: DateText;
  issuer?: QuoteIssuer;
}
