import type { AccountKind } from "../vocabulary";
import type { DateText, DateTimeText, Money, SyncedRecord } from "./common";
import type { User } from "./user";

/** A place where the shop's money lies. */
export interface Account extends SyncedRecord {
  name: string;
  kind: AccountKind;
  /** May be negative. */
  openingBalance: Money;
  openingDate: DateText;
  /**
   * What was taken off the opening balance since the account was counted, for money that was entered late. There also when
   * it is 0: an opening balance of 0 alone doesn't tell that somebody has counted. Older accounts lack it.
   */
  keptMoney?: Money;
  /**
   * When somebody typed what lies there, which holds all that was entered until then. It counts only while it is the time of
   * the last change as well: older versions leave it behind.
   */
  countedAt?: DateTimeText;
  /** By how much that was more than the books said, less what was entered since and explains it. */
  foundMore?: Money;
  /** The opening balance that somebody typed, once a count or late money has changed it. Accounts counted earlier lack it. */
  typedOpening?: { amount: Money; date: DateText };
  /** An inactive account keeps its flows and balance but is no longer offered. */
  active: boolean;
  sortOrder: number;
  remark: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}

export interface Expense extends SyncedRecord {
  code: string;
  date: DateText;
  category: string;
  amount: Money;
  payee: string;
  supplierId: string;
  accountId: string;
  /** "账户支付" or one of the pay methods; a label only. */
  payMethod: string;
  /** False while the money is still owed: then it moves no money. */
  settled: boolean;
  /**
   * Only where it was owed at first, or where somebody was asked on which side of a count the money moved. While it is owed, the
   * day on which it was taken for paid before.
   */
  paidOn?: DateText;
  /** When that was entered, only where it was owed at first. */
  paidAt?: DateTimeText;
  /** Who entered it, likewise. */
  paidBy?: Pick<User, "id" | "name">;
  invoiceNo: string;
  remark: string;
  operatorId: string;
  operatorName: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
  /** Of one that was read from a picture or file: what tells that from every other. */
  proofs?: string[];
}

export interface Income extends SyncedRecord {
  code: string;
  date: DateText;
  category: string;
  amount: Money;
  payer: string;
  accountId: string;
  /** Only where somebody was asked on which side of a count the money moved. */
  paidOn?: DateText;
  remark: string;
  operatorId: string;
  operatorName: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}

export type LedgerSource = "order" | "purchase" | "expense" | "income" | "prepay";

/** One movement of money, derived from the record that caused it and never stored. */
export interface LedgerEntry {
  /** Source, source id and index, joined by ":"; stable for as long as the movement exists. */
  id: string;
  date: DateText;
  accountId: string;
  direction: "in" | "out";
  /** Always above zero. */
  amount: Money;
  source: LedgerSource;
  sourceId: string;
  sourceCode: string;
  category: string;
  counterparty: string;
  /** What of it moved on which day, where some did so on another day than the record's. */
  byDay?: readonly { date: DateText; amount: Money }[];
  operatorId: string;
  operatorName: string;
  remark: string;
  createdAt: DateTimeText;
}
