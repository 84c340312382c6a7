import type { CustomerLevel, PrepayKind } from "../vocabulary";
import type { DateText, DateTimeText, ImportMarks, Money, SyncedRecord } from "./common";

export interface CustomerContact {
  id: string;
  name: string;
  phone: string;
  dept: string;
  duty: string;
  remark: string;
}

/** A customer's own price for one product; it replaces the product's price. */
export interface CustomerPrice {
  productId: string;
  price: Money;
}

export interface Customer extends SyncedRecord, ImportMarks {
  /** The shop's own customer number, free text. */
  code: string;
  /** Orders point to a customer by the exact trimmed name. */
  name: string;
  level: CustomerLevel;
  /** Percent of the price that is charged; absent: 100. */
  discountRate?: number;
  /** 0 or less: no limit. */
  creditLimit: Money;
  /** Days an order may stay unpaid; absent: 30. */
  creditDays?: number;
  /** Buys on account. */
  creditCustomer?: boolean;
  group?: string;
  tags?: string[];
  contacts?: CustomerContact[];
  prices?: CustomerPrice[];
  contact: string;
  phone: string;
  address: string;
  invoiceTitle: string;
  taxNo: string;
  active: boolean;
  remark: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}

/** One movement of a customer's prepaid money; a wrong one is corrected by its opposite. */
export interface Prepay extends SyncedRecord, ImportMarks {
  customerId: string;
  customerName: string;
  kind: PrepayKind;
  /** Always above zero; `kind` gives the direction. */
  amount: Money;
  accountId: string;
  payMethod: string;
  date: DateText;
  /** Only where somebody was asked on which side of a count the money moved. */
  paidOn?: DateText;
  remark: string;
  operatorId: string;
  operatorName: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
  /** An opening balance brought in by a migration: it counts in the balance and moves no money. */
  opening?: boolean;
  /** The movement that was entered wrongly and that this one takes back, by its id. */
  reverses?: string;
}
