import { isA, type Piece } from "./pieces";

const MEANT = isA(
  ...(["count", "pages", "size", "length", "area", "money", "rate", "number", "code", "groups"] as const),
  ...(["trait", "goods", "customer", "supplier"] as const),
);

/**
 * What a sentence says and its answer has no place for, word for word. Whatever writes or tells a figure names it: nobody
 * may think that it was understood.
 */
export const leftOver = (pieces: readonly Piece[], isUsed: (piece: Piece) => boolean): string[] =>
  pieces.filter((piece) => MEANT(piece) && !isUsed(piece)).map(({ text }) => text.trim());

/** The words that were left out, in bold; empty for none. */
export function leftOutText(words: readonly string[], after: string): string {
  const isFigure = words.some((word) => /[\d一二两三四五六七八九十百千]/.test(word));
  const what = isFigure ? "请核对数量" : "请看一下";
  return words.length > 0 ? `**「${[...new Set(words)].join("、")}」没有算进去，${after}${what}。**` : "";
}
