// A bidding document before it is drawn: sheets of A4 with typed blocks, the same for window, PDF and Word. Lengths are in
// mm, text sizes in points, colours "#" and six digits.

type Align = "left" | "center" | "right";

/** Without a size or colour of its own it takes the paragraph's. */
export interface BidDocRun {
  text: string;
  bold?: boolean;
  size?: number;
  color?: string;
}

export interface BidDocColumn {
  label: string;
  widthMm: number;
  align?: Align;
}

/** Where a party puts its seal and signature; an empty line leaves room to write on. */
export interface BidSignSide {
  title: string;
  lines: string[];
}

export type BidDocBlock =
  | { type: "title"; text: string; sub?: string }
  | { type: "heading"; text: string }
  | { type: "paragraph"; runs: BidDocRun[]; align?: Align; spaceAfterMm?: number; size?: number }
  | { type: "kv"; rows: { label: string; value: string }[] }
  | { type: "table"; columns: BidDocColumn[]; rows: string[][]; footer?: string[] }
  | { type: "image"; dataUrl: string; widthMm: number; heightMm: number; caption?: string }
  | { type: "sign"; left: BidSignSide; right: BidSignSide }
  | { type: "spacer"; mm: number };

export interface BidDocPage {
  role: "cover" | "toc" | "quote" | "cert" | "contract";
  /** Its name in a table of contents. */
  entry?: string;
  blocks: BidDocBlock[];
}

export interface BidDoc {
  /** Without its ending. */
  filename: string;
  pages: BidDocPage[];
}

export interface BidTocEntry {
  label: string;
  pageNo: number;
}
