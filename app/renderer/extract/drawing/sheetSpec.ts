import { readNumeral } from "../../core/basics/numerals";
import { toHalfWidth } from "../../core/basics/texts";
import { type PaperBase, type PaperSpec, paperLabel, paperSpecOf } from "../../documents/read/paperSizes";

// The sheet that a product's name or an order's line speaks of.

const NUMBER = "[\\d一二两三四五六七八九十]+";

const plainText = (text: string) =>
  toHalfWidth(text)
    .replace(/[×✕✖*]/g, "x")
    .toUpperCase();

/** Each with what it says of how much longer the sheet is; the first that is found counts. */
const EXTENSIONS: readonly [pattern: RegExp, read: (first: string, second: string) => number | null][] = [
  [/加长\s*(\d+)\s*\/\s*(\d+)/, fraction],
  [/加长\s*(\d*\.\d+)/, Number],
  [new RegExp(`加长\\s*(${NUMBER})\\s*分之\\s*(${NUMBER})`), (parts, count) => fraction(count, parts)],
  [new RegExp(`加长\\s*(${NUMBER})\\s*倍`), (times) => readNumeral(times) ?? null],
  [/\+\s*(\d+)\s*\/\s*(\d+)/, fraction],
  [/^\s*(\d+)\s*\/\s*(\d+)/, fraction],
  // "A0 + 1" is twice as long; "A0 + 1 张" is another sheet.
  [/^\s*\+\s*(1)(?!\s*[\d./份张页套本])/, Number],
];

function fraction(count: string, parts: string): number | null {
  const divisor = readNumeral(parts) ?? 0;
  return divisor > 0 ? (readNumeral(count) ?? 0) / divisor : null;
}

/** How much longer than its base a sheet is, as the text behind the base says it; null when it says nothing readable. */
export function parseExtensionFraction(text: string): number | null {
  const plain = plainText(text);
  for (const [pattern, read] of EXTENSIONS) {
    const [found, first = "", second = ""] = pattern.exec(plain) ?? [];
    if (found !== undefined) return read(first, second);
  }
  return null;
}

const LARGEST_ERROR = 0.03;

/** The A size that a text names, such as "A1加长1/4", "2号" or "594×841"; null for none, or one that cannot be read. */
export function parseSheetSpec(text: string): PaperSpec | null {
  const plain = plainText(text);
  const [, width, height] = /(?<!\d)(\d{3,4})\s*X\s*(\d{3,4})(?!\d)/.exec(plain) ?? [];
  const measured = paperSpecOf(Number(width ?? 0), Number(height ?? 0));
  if (measured) return measured;

  const named = /(?<![A-Z\d])A([0-4])(?!\d)/.exec(plain) ?? /(?<!\d)([0-4])号/.exec(plain);
  if (!named) return null;
  const base = `A${named[1]}` as PaperBase;
  const rest = plain.slice(named.index + named[0].length);
  const extension = parseExtensionFraction(rest);
  if (extension === null) return rest.includes("加长") ? null : { base, ext: 0, label: base };
  const eighths = Math.round(extension * 8);
  if (eighths < 2 || eighths > 8 || Math.abs(extension - eighths / 8) > LARGEST_ERROR) return null;
  return { base, ext: eighths / 8, label: paperLabel(base, eighths / 8) };
}

export const isSameSheet = (a: Pick<PaperSpec, "ext"> & { base: string }, b: typeof a) =>
  a.base === b.base && Math.abs(a.ext - b.ext) <= 0.001;
