import type { AuditAction, AuditEntity } from "../vocabulary";
import type { DateTimeText, SyncedRecord } from "./common";

/** One changed field, as the texts that the log shows. */
export interface AuditChange {
  label: string;
  from: string;
  to: string;
}

/** How a change can be undone: the page, the record to open there, and a sentence for the user. */
export interface AuditUndo {
  page: string;
  id?: string;
  hint: string;
}

/** One entry of the audit log: who changed which record, when and how. */
export interface AuditEntry extends SyncedRecord {
  at: DateTimeText;
  userId: string;
  userName: string;
  action: AuditAction;
  entity: AuditEntity;
  entityId: string;
  entityLabel: string;
  summary: string;
  changes?: AuditChange[];
  undo?: AuditUndo;
  /** What the owner has to do about it: told at once, on each of their computers. */
  forOwner?: string;
  /** Set when the change came from an assistant draft. */
  traceId?: string;
  draftId?: string;
  diffHash?: string;
  approvalId?: string;
  /** What the service adds once the change was taken back: its own log of that, whether the owner has looked at it. */
  undoId?: string;
  undoReview?: string;
  undoBefore?: AuditChange[];
  undoAfter?: AuditChange[];
}
