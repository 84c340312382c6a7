// What the service reads out of a customer's document, once it has been checked member by member.

export const DOC_TYPES = [
  "quote",
  "order",
  "delivery",
  "invoice",
  "chat",
  "handwritten",
  "price_list",
  "unknown",
] as const;
export type DocType = (typeof DOC_TYPES)[number];

export const BRIEF_CATEGORIES = [
  "drawing",
  "bid",
  "brochure",
  "poster",
  "banner",
  "card",
  "book",
  "menu",
  "packaging",
  "sticker",
  "display",
  "photo",
  "scan",
  "seal",
  "other",
  "unknown",
] as const;
export type BriefCategory = (typeof BRIEF_CATEGORIES)[number];

/** Confidences are 0 to 1, money is in whole cents; what the document does not say is null or empty. */
export interface OrderExtract {
  docType: DocType;
  customer: { name: string; phone: string; address: string; confidence: number };
  order: {
    code: string;
    /** "YYYY-MM-DD". */
    businessDate: string;
    /** "YYYY-MM-DD" or "YYYY-MM-DD HH:MM". */
    deliveryAt: string;
    title: string;
    remark: string;
    confidence: number;
  };
  items: OrderExtractItem[];
  totals: {
    amountCents: number | null;
    taxCents: number | null;
    depositCents: number | null;
    confidence: number;
  };
  /** What the document lacks, in words. */
  missing: string[];
  warnings: string[];
  source: "text" | "image";
  usage: { promptTokens: number; completionTokens: number };
  /** The service had answered the same question before. */
  cached?: true;
  brief?: ExtractBrief;
  questions?: ExtractQuestion[];
}

export interface OrderExtractItem {
  name: string;
  spec: string;
  category: string;
  unit: string;
  widthMm: number | null;
  heightMm: number | null;
  qty: number | null;
  copies: number | null;
  unitPriceCents: number | null;
  amountCents: number | null;
  /** Finishing steps. */
  processes: string[];
  confidence: number;
}

/** What the whole job is about. */
export interface ExtractBrief {
  category: BriefCategory;
  title: string;
  requirements: string[];
  /** What the shop cannot make. */
  unsupported: string[];
  confidence: number;
}

/** What the service wants to know before the order is made. */
export interface ExtractQuestion {
  id: string;
  question: string;
  options: { value: string; label: string }[];
  /** The user may answer in words of their own. */
  allowCustom: boolean;
  required: boolean;
}
