import type { Money } from "../../core/records/common";
import type { ImageReport } from "../../documents/read/imageInspect";
import type { ParsedDoc } from "../../documents/read/parsedDoc";
import type { PdfReport } from "../../documents/read/pdfInspect";
import type { OrderDraft } from "../../extract/drafts/orderDraft";

// What is known of the files that the user has put into the conversation.

/** What of a file's content went to the service with a question: the picture made small, or the beginning of its text. */
export type SentContent = "picture" | "text";

export type FileReport = (PdfReport | ImageReport) & { sent?: SentContent[] };

export type SessionFileKind = "pdf" | "image" | "word" | "psd" | "sheet" | "dwg" | "file";

/** "deferred": another task takes the file, or another form of it is needed. */
export type SessionFileStatus = "parsed" | "failed" | "deferred" | "parsing";

/** What the order draft made from the file holds. */
export interface SessionFileFields {
  customer?: string;
  itemCount?: number;
  missingCount?: number;
}

export interface SessionFile {
  id: string;
  name: string;
  kind: SessionFileKind;
  /** In bytes. */
  size: number;
  status: SessionFileStatus;
  /** Files and parts of files that make one job carry the same label. */
  group: string;
  pages?: number;
  tables?: number;
  /** How sure the text recognition is, in percent. */
  ocr?: number;
  fields?: SessionFileFields;
  summary?: string;
  error?: string;
  sent?: SentContent[];
  /** Kept to read the file again; it never leaves this computer. */
  file?: File;
  doc?: ParsedDoc;
  /** Of a part of a file: its pages, counted from 1, or its tables, counted from 0. */
  splitPages?: number[];
  splitTables?: number[];
}

/** What the service sees on a picture that the user asked about. */
export interface ImageAnalysis {
  category: string;
  description: string;
  suggestions: string[];
  /** 0 to 1. */
  confidence: number;
  orderType: "report" | "image" | "poster" | "drawing" | "unknown";
  source: "ai" | "cache";
}

export interface PrintQuoteLine {
  productId: string;
  name: string;
  category: string;
  spec: string;
  unit: string;
  sheetsPerCopy: number;
  qty: number;
  price: Money;
  amount: Money;
  /** "plain": one product prices both. */
  kind: "color" | "bw" | "plain";
}

/** What printing a PDF costs at the shop's own prices. */
export interface PrintQuote {
  copies: number;
  sided: "single" | "double";
  paperSize: string;
  colorSheets: number;
  bwSheets: number;
  lines: PrintQuoteLine[];
  total: Money;
  /** Printing that no product of the shop stands for. */
  missing: string[];
  customerName: string;
  notes: string[];
  orderDraft?: OrderDraft;
}

export type DesignType = "banner" | "poster" | "card" | "signage" | "other";

/** What a design file tells of the job, and what the customer has to be asked. */
export interface DesignTask {
  fileName: string;
  widthPx: number;
  heightPx: number;
  dpi?: number;
  widthMm?: number;
  heightMm?: number;
  sizeText: string;
  designType: DesignType;
  designTypeLabel: string;
  layerCount: number;
  textLayerCount: number;
  textLayers: string[];
  thumbnail?: ParsedDoc["thumbnail"];
  colorMode?: string;
  warnings: string[];
  missing: string[];
  questions: { id: string; text: string; options: string[] }[];
}
