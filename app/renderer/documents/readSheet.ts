import { type CellObject, read, SSF, set_cptable, type WorkBook } from "@e965/xlsx";
import { TOO_MUCH } from "./read/limits";

// Takes a second or more for a long list, so the window leaves it to a worker: see `readWorkbook.ts`.

export type CellValue = string | number | boolean;

/** The filled rows of a sheet; a cell that is missing is the empty text. */
export interface ReadSheet {
  name: string;
  /** Whether its own program shows it only when asked. */
  isHidden?: boolean;
  /** The number of each row as the sheet's own program shows it, the first being 1. */
  lines: number[];
  /** Cells as a person reads them, dates with the year first. */
  texts: string[][];
  /** Cells as they are stored: numbers stay numbers, and a date is its serial day. */
  values: CellValue[][];
  /** Merged cells that reach over several lines, the first of which alone holds the text. */
  tall: TallCell[];
}

export interface TallCell {
  column: number;
  line: number;
  lastLine: number;
}

// Workbooks older than Excel 97 hold their texts as bytes: in GBK those of Chinese programs, which often do not say so.
const GBK = 936;
const DECODERS: Readonly<Record<number, TextDecoder>> = {
  [GBK]: new TextDecoder("gbk"),
  950: new TextDecoder("big5"),
  1200: new TextDecoder("utf-16le"),
  65001: new TextDecoder(),
};
const WESTERN = new TextDecoder("windows-1252");
const decode = (page: number, bytes: Iterable<number>) => (DECODERS[page] ?? WESTERN).decode(Uint8Array.from(bytes));
set_cptable({ utils: { decode } });

/** Excel has 16384; a stray cell in the last one would fill the memory with empty ones. */
const MOST_COLUMNS = 500;

/** The first sheet of a file, or all. */
export async function readSheets(file: File, isWhole: boolean): Promise<ReadSheet[]> {
  const { SheetNames: names, Sheets: sheets, Workbook: facts } = await openWorkbook(file, isWhole);
  return names.slice(0, isWhole ? undefined : 1).flatMap((name, place) => {
    const sheet = sheets[name];
    const isHidden = isWhole && !!facts?.Sheets?.[place]?.Hidden;
    return sheet ? [{ ...rowsOf(name, sheet), ...(isHidden && { isHidden }) }] : [];
  });
}

function rowsOf(name: string, sheet: WorkBook["Sheets"][string]): ReadSheet {
  const rows = [...(sheet["!data"] ?? [])]
    .map((row, index) => ({
      line: index + 1,
      cells: Array.from((row ?? []).slice(0, MOST_COLUMNS), (cell: CellObject | undefined) => cell ?? EMPTY),
    }))
    .filter(({ cells }) => cells.some((cell) => String(cell.v ?? "").trim() !== ""));
  return {
    name,
    lines: rows.map(({ line }) => line),
    texts: rows.map(({ cells }) => cells.map(textOf)),
    values: rows.map(({ cells }) => cells.map(cellValue)),
    tall: (sheet["!merges"] ?? []).flatMap(({ s: { c: column, r: first }, e: { r: last } }) =>
      last > first ? { column, line: first + 1, lastLine: last + 1 } : [],
    ),
  };
}

async function openWorkbook(file: File, isWhole: boolean): Promise<WorkBook> {
  const options = { dense: true, ...(!isWhole && { sheets: 0 }), cellNF: true, cellHTML: false, cellFormula: false };
  const bytes = await file.arrayBuffer();
  const content = /\.csv$/i.test(file.name) ? "text" : contentOf(bytes);
  // The reader would take a picture for a text: hundreds of lines of signs.
  if (content === "other") throw new Error(NO_TABLE);
  // Raw, a code like 00123 keeps its zeros and a date its form.
  if (content === "text") return read(readText(bytes), { ...options, type: "string", raw: true });
  await refuseTooLarge(bytes);
  try {
    return read(bytes, { ...options, type: "array", codepage: GBK });
  } catch (error) {
    throw new Error(NO_TABLE, { cause: error });
  }
}

/** Far above a full sheet. A small file can unpack to more than the memory holds, and end the window. */
const MAX_UNPACKED_BYTES = 512 * 1024 * 1024;

/** Adds up what the directory of a packed file says. What cannot be unpacked is the reader's to refuse. */
async function refuseTooLarge(bytes: ArrayBuffer) {
  if (new Uint8Array(bytes)[0] !== 0x50) return;
  const { unzipSync } = await import("fflate");
  let total = 0;
  const add = ({ originalSize }: { originalSize: number }) => {
    total += originalSize;
    return false;
  };
  try {
    unzipSync(new Uint8Array(bytes), { filter: add });
  } catch {
    return;
  }
  if (total > MAX_UNPACKED_BYTES) throw new Error(TOO_MUCH);
}

const NO_TABLE = "文件已损坏、加了密码，或不是表格文件";

const EMPTY: CellObject = { t: "z" };

/** A formula's fault, such as #REF!, is stored as a number: read as one, it would become a price. */
function cellValue({ t, v, w }: CellObject): CellValue {
  if (t === "e") return w ?? "#ERROR!";
  return v instanceof Date ? "" : (v ?? "");
}

function textOf({ t, v, w, z }: CellObject): string {
  if (t !== "n" || typeof v !== "number") return w ?? String(v ?? "");
  if (typeof z === "string" && SSF.is_date(z)) return SSF.format(v % 1 ? "yyyy-mm-dd hh:mm" : "yyyy-mm-dd", v);
  // As general or as text, a long number, such as a tax number, would show as a power of ten.
  return !z || z === "General" || z === "@" ? String(v) : (w ?? String(v));
}

const utf16Of = (bytes: ArrayBuffer) =>
  ({ "255,254": "utf-16le", "254,255": "utf-16be" })[String(new Uint8Array(bytes.slice(0, 2)))];

/** Of zip files, compound files, older workbooks and databases. */
const FIRST_BYTES_OF_TABLES = [0x50, 0xd0, 0x09, 0x03, 0x30];

/** Spreadsheet programs have formats that are texts, too: those the reader knows by itself. */
const TABLE_AS_TEXT = /^(?:<(?!(?:!doctype html|html|head|meta|table)\b)|ID;|TABLE\s)/i;

/** What a file holds, whatever its name says: many a program writes a text, or a page with a table, and calls it xls. */
function contentOf(bytes: ArrayBuffer): "text" | "table" | "other" {
  const start = bytes.slice(0, 4096);
  const signs = new Uint8Array(start);
  if (!utf16Of(bytes) && signs.some((sign) => sign < 0x09 || (sign > 0x0d && sign < 0x1a))) {
    return FIRST_BYTES_OF_TABLES.includes(signs[0] ?? 0) ? "table" : "other";
  }
  const text = readText(start).trimStart();
  if (/^(?:%PDF|%!PS|\{\\rtf)/.test(text)) return "other";
  return TABLE_AS_TEXT.test(text) ? "table" : "text";
}

/** Spreadsheet programs save a text in Chinese as UTF-8, as GBK or, with tabs, as UTF-16. */
function readText(bytes: ArrayBuffer): string {
  const utf8 = new TextDecoder(utf16Of(bytes)).decode(bytes);
  const text = utf8.includes("\ufffd") ? new TextDecoder("gbk").decode(bytes) : utf8;
  // ="00123" is how a program keeps the zeros of a code.
  return text.replace(/"=""([^"\r\n]*)"""|(?<=^|[,\t\n])="([^"\r\n]*)"/g, (_, quoted, plain) => `"${quoted ?? plain}"`);
}
