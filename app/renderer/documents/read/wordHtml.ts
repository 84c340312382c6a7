import type { ParsedTable, TableSpan } from "./parsedDoc";

// The Word reader's HTML comes from a stranger's file: it is taken apart as text and never becomes part of a page.

const LINE_ENDS = /<br\s*\/?>|<\/(p|tr|li|h[1-6])\s*>/gi;
/** A list inside a list item begins right behind the item's own text. */
const INNER_LIST = /([^>\s])\s*(?=<[uo]l[\s>])/gi;

const NAMED: Readonly<Record<string, string>> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'", nbsp: " " };
const LAST_CODE_POINT = 0x10ffff;

function decode(reference: string, name: string): string {
  if (!name.startsWith("#")) return NAMED[name.toLowerCase()] ?? reference;
  const code = /^#x/i.test(name) ? Number.parseInt(name.slice(2), 16) : Number.parseInt(name.slice(1), 10);
  return code >= 1 && code <= LAST_CODE_POINT ? String.fromCodePoint(code) : "";
}

export const htmlToPlainText = (html: string) =>
  html
    .replace(INNER_LIST, "$1\n")
    .replace(LINE_ENDS, "\n")
    .replace(/<[^>]*>/g, " ")
    .replace(/&(#x[\da-f]+|#\d+|[a-z]+);/gi, decode)
    .replace(/\u00a0/g, " ")
    .replace(/[ \t]{2,}/g, " ")
    .replace(/[ \t]+\n/g, "\n")
    .replace(/\n{3,}/g, "\n\n")
    .trim();

/** The tables of a document; a merged cell stands once, with its reach among the spans. */
export function readHtmlTables(html: string): ParsedTable[] {
  return [...html.matchAll(/<table[\s>][\s\S]*?<\/table\s*>/gi)].flatMap(([table]) => {
    const rows: string[][] = [];
    const spans: TableSpan[] = [];
    for (const [row] of table.matchAll(/<tr[\s>][\s\S]*?<\/tr\s*>/gi)) {
      const cells: string[] = [];
      let col = 0;
      for (const [, attributes = "", inner = ""] of row.matchAll(/<t[dh](\s[^>]*)?>([\s\S]*?)<\/t[dh]\s*>/gi)) {
        const [rowSpan, colSpan] = [spanOf(attributes, "rowspan"), spanOf(attributes, "colspan")];
        if (rowSpan > 1 || colSpan > 1) spans.push({ row: rows.length, col, rowSpan, colSpan });
        cells.push(htmlToPlainText(inner));
        col += colSpan;
      }
      if (cells.length > 0) rows.push(cells);
    }
    return rows.length > 0 ? [{ rows, confidence: 0.9, ...(spans.length > 0 && { spans }) }] : [];
  });
}

function spanOf(attributes: string, name: "rowspan" | "colspan"): number {
  const [, , digits] = new RegExp(`\\s${name}\\s*=\\s*(["'])(\\d+)\\1`, "i").exec(attributes) ?? [];
  return Math.max(1, Number(digits ?? 1));
}
