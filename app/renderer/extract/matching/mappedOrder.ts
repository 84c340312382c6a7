import type { OrderDraft } from "../drafts/orderDraft";
import type { OrderExtract } from "../orderExtract";
import type { ArchiveMatch } from "./archiveMatch";

/** A value of a document with the words it was taken from. */
export interface ExtractField<Value extends string | number> {
  value: Value | null;
  /** 0 to 1. */
  confidence: number;
  source: { kind: "text" };
  evidence: string;
}

export type TextField = ExtractField<string>;
export type NumberField = ExtractField<number>;

/** Money is in yuan. */
export interface MappedItem {
  name: TextField;
  spec: TextField;
  quantity: NumberField;
  unit: TextField;
  unitPrice: NumberField;
  amount: NumberField;
  remark: TextField;
  /** Square metres of one piece, where its size is known. */
  pieceSqm: number | null;
  evidence: string;
  confidence: number;
}

export interface MappedOrder {
  customerName: TextField;
  orderNo: TextField;
  orderDate: TextField;
  deliveryDate: TextField;
  notes: TextField;
  totalAmount: NumberField;
  items: MappedItem[];
  missing: string[];
  warnings: string[];
  parser: "rule";
  confidence: number;
}

/** A document as an order draft, with the shop's records that it may mean. */
export interface MappedExtract {
  draft: OrderDraft;
  archive: ArchiveMatch;
  /** What the document itself lacks. */
  missingPaths: string[];
  warnings: string[];
  extract: OrderExtract;
}
