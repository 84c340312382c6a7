import { newId } from "../../core/basics/ids";

/** A customer's file as every reader returns it. */
export interface ParsedDoc {
  fileName: string;
  ext: "pdf" | "image" | "word" | "psd";
  bytes: number;
  /** One for each page of a PDF, else exactly one. */
  pages: ParsedPage[];
  tables: ParsedTable[];
  /** Of a PSD file, groups before what they hold. */
  layers?: ParsedLayer[];
  /** Figures about the file; flags are 1 and 0. */
  metadata: Record<string, number | string>;
  /** Notes for the user. */
  warnings: string[];
  parser: string;
  /** How far the text can be trusted, 0 to 1. */
  confidence: number;
  thumbnail?: ParsedThumbnail;
  text?: string;
  id?: string;
}

export interface ParsedPage {
  /** Counted from 1. */
  index: number;
  width?: number;
  height?: number;
  unit?: "mm" | "px";
  /** The paper's name, such as A3. */
  sizeLabel?: string;
  text?: string;
}

export interface ParsedTable {
  page?: number;
  /** Rows may differ in length. */
  rows: string[][];
  confidence: number;
  spans?: TableSpan[];
}

/** A merged cell. Places are counted from 0. */
export interface TableSpan {
  row: number;
  col: number;
  rowSpan: number;
  colSpan: number;
}

export interface Bounds {
  top: number;
  left: number;
  bottom: number;
  right: number;
}

export interface ParsedLayer {
  name: string;
  type: "group" | "text" | "pixel";
  depth: number;
  visible: boolean;
  opacity?: number;
  text?: string;
  fontSize?: number;
  fontName?: string;
  width?: number;
  height?: number;
  pixelBounds?: Bounds;
  textBounds?: Bounds;
}

export interface ParsedThumbnail {
  width: number;
  height: number;
  mime: string;
  dataUrl: string;
}

/** A file that a reader cannot take, in words for the user. */
export class FileParseError extends Error {
  override name = "FileParseError";

  constructor(
    readonly code: "oversize" | "parse_failed",
    message: string,
    /** What the user can do about it. */
    readonly guidance?: string,
  ) {
    super(message);
  }
}

export const withDocId = (doc: ParsedDoc): ParsedDoc & { id: string } => ({ ...doc, id: doc.id || newId("doc") });

/** The characters of a text that are not blank. */
export const countChars = (text: string) => text.replace(/\s/g, "").length;

const SIGNATURES: readonly [mime: string, ...bytes: number[]][] = [
  ["image/jpeg", 0xff, 0xd8],
  ["image/png", 0x89, 0x50, 0x4e, 0x47],
  ["image/bmp", 0x42, 0x4d],
];

/** A picture's type as its first bytes tell it. */
export function sniffImageMime(bytes: Uint8Array): string {
  const found = SIGNATURES.find(([, ...signature]) => signature.every((byte, index) => bytes[index] === byte));
  return found ? found[0] : "application/octet-stream";
}
