import type { DateTimeText, StoredRecord } from "./common";

/** A picture of the shop's library; other records refer to it by id. */
export interface ImageRecord extends StoredRecord {
  keyword: string;
  /** The picture itself, as a data URL. */
  url: string;
  source: "local" | "web";
  width: number;
  height: number;
  bytes: number;
  usedCount: number;
  createdAt: DateTimeText;
  /** When the service was known to hold the picture. */
  uploadedAt?: DateTimeText;
  /** The shop that the picture was added in, and the only one that it is uploaded to; absent in the local editions. */
  shopId?: string;
}

/** The pictures that need no upload any more: reading them all to find out would take seconds. */
export interface UploadedImages extends StoredRecord {
  ids: readonly string[];
}
