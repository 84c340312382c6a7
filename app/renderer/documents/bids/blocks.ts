import { formatQty } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import type { BidDocBlock, BidDocRun } from "./bidDoc";

// Short ways to write the blocks that most pages are made of.

/** A second line that says the same is left out. */
export const title = (text: string, sub?: string): BidDocBlock => ({
  type: "title",
  text,
  ...(sub && sub !== text && { sub }),
});

export const heading = (text: string): BidDocBlock => ({ type: "heading", text });

export const spacer = (mm: number): BidDocBlock => ({ type: "spacer", mm });

type ParagraphLook = Omit<Extract<BidDocBlock, { type: "paragraph" }>, "type" | "runs"> & Omit<BidDocRun, "text">;

/** A paragraph in one hand. */
export const line = (text: string, { bold, size, color, ...look }: ParagraphLook = {}): BidDocBlock => ({
  type: "paragraph",
  runs: [{ text, ...(bold && { bold }), ...(size && { size }), ...(color && { color }) }],
  ...look,
});

type LabelledRow = readonly [label: string, value: string | null | undefined];

/** Labels and values; "—" stands for a missing one. */
export const facts = (...rows: readonly LabelledRow[]): BidDocBlock => ({
  type: "kv",
  rows: rows.map(([label, value]) => ({ label, value: orDash(value) })),
});

export const orDash = (text: string | null | undefined) => trimmed(text) || "—";

/** Sheets may cost parts of a cent, and the price that is signed must come to the amount beside it. */
export const yuanEach = (price: number) => formatQty(price);

const NUMBER = /^[¥￥]?[-\d.,]+$/;
const MM_PER_POINT = 25.4 / 72;
/** In sizes of their type, in the widest of the usual fonts. */
const [DIGIT_WIDTH, SIGN_WIDTH] = [0.64, 1];

/** The size of type, in points, in which a number stays on one line of its cell: half an amount is another amount. */
export function cellTextSize(text: string, roomMm: number, usual: number): number {
  if (!NUMBER.test(text)) return usual;
  const signs = /^[¥￥]/.test(text) ? 1 : 0;
  const width = ((text.length - signs) * DIGIT_WIDTH + signs * SIGN_WIDTH) * MM_PER_POINT;
  return Math.min(usual, Math.floor((roomMm / width) * 2) / 2);
}

/** What a sheet has left under the heading of a certificate: a taller picture would need one of its own, or a smaller text. */
const TALLEST_PICTURE_MM = 178;

/** The picture's size on the sheet, in its own proportions. */
export function fitOnSheet({
  widthMm,
  heightMm,
}: Pick<Extract<BidDocBlock, { type: "image" }>, "widthMm" | "heightMm">) {
  const scale = Math.min(1, TALLEST_PICTURE_MM / heightMm);
  return { widthMm: widthMm * scale, heightMm: heightMm * scale };
}
