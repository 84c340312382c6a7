/** A local calendar date, "2025-03-01"; some fields allow the empty text for none. */
export type DateText = string;

/** A local time, "2025-03-01 08:05:09"; some fields allow the empty text for none. */
export type DateTimeText = string;

/** Yuan, kept rounded to 2 decimals. */
export type Money = number;

/** What every stored record has. */
export interface StoredRecord {
  id: string;
}

/** A record that the cloud edition mirrors; the service adds the members below. */
export interface SyncedRecord extends StoredRecord {
  /** The service's version of the record; absent or 0 while the service has never stored it. */
  version?: number;
  shopId?: string;
  deletedAt?: DateTimeText;
}

/** Marks of a record that a data migration wrote; they let the batch be undone. */
export interface ImportMarks {
  importBatchId?: string;
  importSource?: string;
}
