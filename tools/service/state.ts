import { existsSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { deserialize, serialize } from "node:v8";
import type { PriceBookVersion } from "../../app/renderer/core/pricing/priceBook";
import type { RecordData, ServerShop, SyncEntity } from "../../app/renderer/core/records/sync";
import type { CapKey, UserRole } from "../../app/renderer/core/vocabulary";

export interface Account {
  id: string;
  /** An account signs in with its phone number or its e-mail address; one of them may be empty. */
  phone: string;
  email: string;
  name: string;
  passwordHash: string;
  createdAt: string;
}

/** What an account is in one shop. */
export interface Member {
  accountId: string;
  role: UserRole;
  caps: CapKey[];
  active: boolean;
  remark: string;
  hiredOn: string;
  createdAt: string;
}

/** A staff member on a device: the owner lets each such pair in once. */
export interface Device {
  id: string;
  accountId: string;
  deviceId: string;
  deviceLabel: string;
  appVersion: string;
  status: "pending" | "approved" | "revoked";
  createdAt: string;
  firstIp: string;
  lastIp: string;
  lastLoginAt: string;
}

export interface StoredRecord {
  entity: SyncEntity;
  id: string;
  version: number;
  /** The shop's revision at the record's last change. */
  rev: number;
  /** Absent once the record is deleted; what is left tells the other devices to delete theirs. */
  data?: RecordData;
}

export interface Picture {
  mime: string;
  bytes: Uint8Array;
}

export interface RestoreRequest {
  id: string;
  createdAt: string;
  reason: string;
  status: "pending" | "approved" | "executing" | "done" | "rejected" | "failed";
  targetShopName?: string;
  expectedAt?: string;
  rejectReason?: string;
}

/** One event of a streamed answer; `seq` counts from 1 in every turn. */
export interface HarnessEvent extends Record<string, unknown> {
  type: string;
  seq?: number;
}

export interface HarnessSession {
  id: string;
  accountId: string;
  createdAt: string;
  updatedAt: string;
  transcript: { role: "user" | "assistant"; content: string; at: string }[];
  /** The events of the last turn, kept for a client whose connection broke. */
  turn: HarnessEvent[];
  /** What is played when the user goes on with the last turn. */
  script?: HarnessEvent[][];
  /** What the last turn left open, and until when. */
  open?: { until: number; form?: Record<string, unknown>; ticket?: string };
  /** The ids of the forms that were filled in. */
  usedForms?: string[];
}

/** An assistant draft that waits for the owner; its other members are only handed on. */
export interface Approval extends Record<string, unknown> {
  id: string;
  draftId: string;
  traceId: string;
  requesterId: string;
  status: "pending" | "approved" | "rejected" | "revoked" | "expired" | "applied";
  level: string;
  expiresAt: string;
}

/** Everything that one shop owns: whoever holds a shop reaches nothing of another one. */
export interface Shop {
  id: string;
  profile: ServerShop;
  /** By account id. */
  members: Map<string, Member>;
  devices: Map<string, Device>;
  /** The suffix of offline codes, by device id. */
  deviceTags: Map<string, string>;
  rev: number;
  /** In the order of their last change. */
  records: Map<string, StoredRecord>;
  /** The last number given, by prefix and date. */
  sequences: Map<string, number>;
  pictures: Map<string, Picture>;
  priceBooks: PriceBookVersion[];
  restoreRequests: RestoreRequest[];
  harnessSessions: Map<string, HarnessSession>;
  approvals: Map<string, Approval>;
}

/** One sign-in of an account to a shop on a device. */
export interface Session {
  id: string;
  accountId: string;
  shopId: string;
  deviceId: string;
  deviceLabel: string;
  deviceTag: string;
  createdAt: string;
  lastSeenAt: string;
  refreshHash: string;
  /** The refresh token before the present one: good until the client shows that the new pair has reached it. */
  spareRefreshHash?: string;
  /** The session that a shop switch left behind: ended as soon as this one is used. */
  replaces?: string;
  ended: boolean;
}

export interface State {
  accounts: Map<string, Account>;
  shops: Map<string, Shop>;
  sessions: Map<string, Session>;
  /** By purpose and phone number. */
  smsCodes: Map<string, { code: string; expiresAt: number }>;
}

export const emptyState = (): State => ({
  accounts: new Map(),
  shops: new Map(),
  sessions: new Map(),
  smsCodes: new Map(),
});

export const readState = (file: string): State | undefined =>
  existsSync(file) ? deserialize(readFileSync(file)) : undefined;

/** Writes beside the file first, so that an interrupted write leaves the old state readable. */
export function writeState(file: string, state: State) {
  writeFileSync(`${file}.new`, serialize(state));
  renameSync(`${file}.new`, file);
}
