// Which of the shop's customers and products a document means.

/** Sure, to be chosen by the user, or not found. */
export type MatchStatus = "matched" | "ambiguous" | "missing";

export interface CustomerCandidate {
  customerId: string;
  name: string;
  /** 0 to 1. */
  confidence: number;
  reason: string;
}

export interface CustomerMatch {
  status: MatchStatus;
  /** Null when the document names none. */
  extractedName: string | null;
  /** The best first, at most 4. */
  candidates: CustomerCandidate[];
  /** Only of a sure match. */
  selectedId?: string;
  reason: string;
}

export interface ProductCandidate {
  productId: string;
  name: string;
  spec: string;
  unit: string;
  category: string;
  /** Yuan, the customer's own price where the customer is sure. */
  price: number;
  confidence: number;
  reason: string;
}

export interface ItemMatch {
  /** Place of the line, from 0. */
  index: number;
  extractedName: string;
  status: MatchStatus;
  candidates: ProductCandidate[];
  selectedProductId?: string;
  reason: string;
  suggestedSpec?: string;
  suggestedUnit?: string;
  suggestedUnitPrice?: number;
  priceSource: "document" | "archive" | "none";
  documentUnitPrice: number | null;
  archiveUnitPrice: number | null;
  priceConflict: boolean;
  priceNote?: string;
}

/** A question for the user. */
export interface Clarification {
  target: "customer" | "item";
  itemIndex?: number;
  title: string;
  question: string;
  candidates: { id: string; label: string; confidence: number; reason: string }[];
  allowCustom: true;
}

export interface ArchiveMatch {
  customer: CustomerMatch;
  items: ItemMatch[];
  /** Words such as 客户 and 单价. */
  missing: string[];
  warnings: string[];
  clarifications: Clarification[];
  needsClarification: boolean;
  newCustomerDraft?: { name: string; reason: string };
  parser: "rule";
}
