import type { CapKey, UserRole } from "../vocabulary";
import type { DateText, DateTimeText, StoredRecord } from "./common";
import type { User } from "./user";

/** The names that the service gives the kinds of mirrored records. */
export type SyncEntity =
  | "orders"
  | "quotes"
  | "customers"
  | "products"
  | "suppliers"
  | "purchases"
  | "expenses"
  | "incomes"
  | "prepays"
  | "accounts"
  | "audit_logs"
  | "bid_subjects"
  | "bid_packages";

/** A whole record as it travels, without its version. */
export type RecordData = Record<string, unknown>;

/** One operation of a push. */
export interface SyncOp {
  entity: SyncEntity;
  id: string;
  op: "upsert" | "delete";
  /** The version that this device holds; 0 for a new record. */
  version: number;
  /** Absent for a delete. */
  data?: RecordData;
  reason?: string;
}

export interface SyncOpResult {
  id: string;
  /** "ok", "conflict" (another version is stored) or "missing" (the record is gone); others are unknown answers. */
  status: string;
  data?: RecordData;
  version?: number;
}

/** One result for each operation, in the order of the operations. */
export interface SyncPushResult {
  results: SyncOpResult[];
}

export interface SyncChange {
  /** A name outside `SyncEntity` is ignored. */
  entity: string;
  id: string;
  op: string;
  data?: RecordData;
  version?: number;
}

/** The shop as the service keeps it; an absent member says nothing, an empty text is a value. */
export interface ServerShop {
  name?: string;
  branch_name?: string;
  address?: string;
  phone?: string;
  email?: string;
  qq?: string;
  wechat?: string;
  receipt_title?: string;
  order_prefix?: string;
  quote_prefix?: string;
  receipt_footer?: string;
  quote_terms?: string;
  logo_image_id?: string | null;
}

export interface SyncPullPage {
  changes: SyncChange[];
  /** The revision that this page reaches; the next page is asked with it. */
  rev: number;
  hasMore: boolean;
  shop?: ServerShop;
}

/** A record as the service holds it; without data it holds none. */
export interface ServiceCopy {
  data?: RecordData;
  version: number;
}

/** An operation made while the device worked offline, waiting to be pushed. */
export interface OutboxOp extends StoredRecord {
  entity: SyncEntity | "shop";
  recordId: string;
  op: "upsert" | "delete";
  version: number;
  data?: RecordData;
  reason?: string;
  at: DateTimeText;
  /** Empty when no shop was known: then it belongs to every shop. */
  shopId: string;
  /** The service's copy that the change was made from. */
  base?: RecordData;
  /** What the service has held since another device changed the record. */
  newer?: ServiceCopy;
  /** What was uploaded of the record, this change or one before it, as long as no answer tells whether it has arrived. */
  sent?: Readonly<Record<string, RecordData>>;
  /** The version that the service had given this copy before it forgot it: of two that come back, the later one stays. */
  forgottenVersion?: number;
  /** Why the service refused this new record. As its only copy it stays, but it is not sent again by itself. */
  refusal?: string;
  /** Who made the change, and as what; absent when an older program has queued it. */
  authors?: readonly (Pick<User, "id" | "name"> & Partial<Pick<User, "role">>)[];
  /** The user who may not make this change, with their rights: it waits for other ones, or for somebody else. */
  refusedTo?: string;
}

/** A queued operation that could not be applied as it was, or that somebody else has uploaded than made it. */
export interface SyncIssue extends StoredRecord {
  at: DateTimeText;
  entity: SyncEntity | "shop";
  recordId: string;
  label: string;
  reason: "conflict" | "missing" | "rejected" | "others" | "late" | "staff";
  /** What the service said, who made the change, what late money did to a balance, or what is left of staff's offline work. */
  message?: string;
  /** Whose balances late money has changed: once they are counted again, nobody has to know. */
  accountIds?: string[];
  /** Money that was taken or paid back and is missing on the record now: each in words, with amount and pay method. */
  lostMoney?: string[];
  /** The record lies on another computer alone. Once it comes, nobody has to know. */
  isAwaited?: boolean;
  /** The record was to be deleted, and is still there. */
  isDeletion?: boolean;
  /** What somebody had changed, in words: it has to be typed again. */
  typed?: { text: string; userId: string };
  /** The shop that the change was meant for. */
  shopId?: string;
}

/** Names the shop whose data the local mirror holds; kept beside the settings record. */
export interface ShopScope extends StoredRecord {
  id: "shopScope";
  shopId: string;
}

/** The signed-in user as the service gives it. */
export interface CloudIdentity {
  userId: string;
  displayName: string;
  email: string | null;
  phone: string | null;
  role: UserRole;
  caps: CapKey[];
  shopId: string;
  shopName: string;
}

/** A staff account as the service lists it. */
export interface StaffRecord {
  id: string;
  name: string;
  email: string | null;
  phone: string | null;
  role: UserRole;
  caps: CapKey[];
  active: boolean;
  remark: string;
  createdAt: DateTimeText;
  hiredOn: DateText | null;
}
