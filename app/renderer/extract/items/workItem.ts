import type { FileRole } from "../fileRoles";

// What the user checks line by line before an order is opened.

/** Where a value came from: the order note, the file, the shop's archives, the service's guess, nowhere. */
export type FieldSource = "note" | "file" | "archive" | "ai" | "empty";

export const FIELD_SOURCE_LABELS: Readonly<Record<FieldSource, string>> = {
  note: "说明",
  file: "文件",
  archive: "档案",
  ai: "AI 推断",
  empty: "空",
};

/** A customer's file as work items and checks see it. */
export interface ExtractFileRef {
  id: string;
  fileName: string;
  role: FileRole;
  sizeBytes: number;
  kindLabel: string;
  pageCount?: number;
  hash?: string;
}

/** The pages, counted from 1, that a work item is made of; both null for the whole file. */
export interface FileUse {
  fileId: string;
  pageFrom: number | null;
  pageTo: number | null;
}

export interface ProductChoice {
  productId: string;
  name: string;
  spec: string;
  unit: string;
  /** Yuan. */
  price: number;
  /** 0 to 1. */
  confidence: number;
  reason: string;
}

/** `pending`: the user leaves the price open for now. */
export type PriceStatus = "ok" | "missing" | "pending";

export interface WorkItem {
  id: string;
  /** A key of `PRODUCT_GROUPS`. */
  groupKey: string;
  /** A mark of the user's own that holds items together, such as 标书. */
  groupLabel: string;
  name: string;
  spec: string;
  unit: string;
  qty: number | null;
  unitPriceCents: number | null;
  amountCents: number | null;
  /** The strongest of the field sources. */
  source: FieldSource;
  fieldSources: Readonly<Record<"name" | "spec" | "qty" | "price", FieldSource>>;
  /** 0 to 1. */
  confidence: number;
  needsSource: boolean;
  fileUses: FileUse[];
  /** Empty for none. */
  productId: string;
  productCandidates: ProductChoice[];
  priceStatus: PriceStatus;
  /** Somebody typed the price for this line. */
  isPriceTyped?: boolean;
  /** Where the price came from, in words. */
  priceNote?: string;
  /** Square metres of one piece, where its size is known. */
  pieceSqm: number | null;
  /** What does not add up in this line, such as a quantity in another unit than the price. Always shown in the line. */
  warnings: string[];
}

/** The order note and the file differ; the user says which one holds. */
export interface NoteConflict {
  id: string;
  itemId: string;
  field: "qty" | "spec";
  noteValue: string;
  fileValue: string;
  message: string;
}
