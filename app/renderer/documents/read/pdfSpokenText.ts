import type { PDFPageProxy } from "pdfjs-dist";
import type { TextItem } from "./pdfLines";

// Browsers embed some digits of Chinese fonts without saying which character they are, and write it beside them as
// "ActualText". The PDF engine does not hand that on, so it is read from the page's own drawing operators.

/** Looking through larger files takes more memory than old computers have to spare. */
const LARGEST_FILE = 50 * 2 ** 20;
const CONTROL_CHARACTER = /\p{Cc}/u;
/** In points. Digits that were set one by one touch, give or take the rounding. */
const TOUCHING = 1;

type PageItem = TextItem | { type: string };

interface JoinedItem extends TextItem {
  isSpoken?: boolean;
}

export const isUnreadable = ({ str }: TextItem) => CONTROL_CHARACTER.test(str);

/** Gives a page's text with the characters that only stand beside it; null when the file tells of none. */
export function spokenTextReader(file: Blob) {
  let opened: Promise<PdfSource> | undefined;
  return async (page: PDFPageProxy): Promise<TextItem[] | null> => {
    if (file.size > LARGEST_FILE || !page.ref) return null;
    try {
      opened ??= readSource(file);
      const texts = markedTexts(await drawingOf(await opened, page.ref.num));
      if (texts.every((text) => text === undefined)) return null;
      const { items } = await page.getTextContent({ includeMarkedContent: true });
      return withSpokenText(items, texts);
    } catch {
      // Packed or protected files: their text stays as the engine gives it, and the user is told what is missing.
      return null;
    }
  };
}

/** Puts the texts in place of what cannot be read; null when they belong to other parts than the engine found. */
function withSpokenText(items: readonly PageItem[], texts: readonly (string | undefined)[]): TextItem[] | null {
  const spoken: JoinedItem[] = [];
  const open: (string | undefined)[] = [];
  let parts = 0;
  for (const item of items) {
    if ("str" in item) {
      const text = open.at(-1);
      if (text === undefined || !isUnreadable(item)) spoken.push(item);
      else {
        spoken.push({ ...item, str: text, isSpoken: true });
        // It stands for all characters of its part.
        open[open.length - 1] = "";
      }
    } else if (item.type === "endMarkedContent") open.pop();
    else open.push(texts[parts++]);
  }
  return parts === texts.length ? joinNumbers(spoken) : null;
}

/** "1", "2" and "0", set one by one, are one number. */
function joinNumbers(items: readonly JoinedItem[]): TextItem[] {
  const joined: JoinedItem[] = [];
  for (const item of items) {
    const last = joined.at(-1);
    if (last && (last.isSpoken || item.isSpoken) && isOneWord(last, item)) {
      joined[joined.length - 1] = {
        ...last,
        str: last.str + item.str,
        width: last.width + item.width,
        isSpoken: true,
      };
    } else joined.push(item);
  }
  return joined;
}

function isOneWord(before: TextItem, after: TextItem): boolean {
  if (!/[!-~]$/.test(before.str) || !/^[!-~]/.test(after.str)) return false;
  const [a = 1, b = 0, , , x = 0, y = 0] = before.transform;
  const [, , , , nextX = 0, nextY = 0] = after.transform;
  const share = before.width / (Math.hypot(a, b) || 1);
  return Math.hypot(nextX - x - a * share, nextY - y - b * share) < TOUCHING;
}

interface PdfSource {
  bytes: Uint8Array<ArrayBuffer>;
  /** One character for each byte, so that places in it are places in the file. */
  text: string;
}

const latin1 = new TextDecoder("latin1");

async function readSource(file: Blob): Promise<PdfSource> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  return { bytes, text: latin1.decode(bytes) };
}

async function drawingOf({ bytes, text }: PdfSource, pageNumber: number): Promise<string> {
  const page = text.slice(startOf(text, pageNumber));
  const contents = Number(/\/Contents (\d+) 0 R/.exec(page.slice(0, page.indexOf("endobj")))?.[1]);
  const start = startOf(text, contents);
  const head = text.slice(start, text.indexOf("stream", start));
  const data = start + head.length + (text.startsWith("stream\r", start + head.length) ? 8 : 7);
  const length = Number(/\/Length (\d+)\b(?! \d+ R)/.exec(head)?.[1]);
  const drawing = bytes.subarray(data, data + length);
  if (!head.includes("/Filter")) return latin1.decode(drawing);
  const inflated = new Blob([drawing]).stream().pipeThrough(new DecompressionStream("deflate"));
  return latin1.decode(await new Response(inflated).arrayBuffer());
}

/** Of the object's newest state: changed files carry the older ones before it. */
function startOf(text: string, number: number): number {
  const start = text.lastIndexOf(`\n${number} 0 obj`);
  if (start < 0) throw new Error(`PDF object ${number} is packed or missing`);
  return start;
}

const STRING = String.raw`\((?:\\[^]|[^\\()])*\)`;
const PROPERTIES = String.raw`<<(?:${STRING}|<[\da-fA-F]*>|[^()<>])*>>`;
// Strings are passed over whole: what looks like a mark in one is text.
const MARK = new RegExp(String.raw`/\w+\s*(?:(${PROPERTIES}|/\w+)\s*BDC|BMC)\b|${STRING}`, "g");
const SPOKEN = /\/ActualText\s*(?:<feff([\da-f]+)>|\(([^\\()]+)\))/i;

/** What each marked part of a page says it reads, in their order; undefined for one that does not say. */
function markedTexts(drawing: string): (string | undefined)[] {
  const marks = [...drawing.matchAll(MARK)].filter(([mark]) => mark.startsWith("/"));
  return marks.map(([, properties = ""]) => {
    const [, codes, plain] = SPOKEN.exec(properties) ?? [];
    return codes?.replace(/.{4}/g, (code) => String.fromCharCode(Number.parseInt(code, 16))) ?? plain;
  });
}
