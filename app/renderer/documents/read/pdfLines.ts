import { withOrdinaryCharacters } from "./ordinaryCharacters";

/** A piece of a page's text with its place as it is read, in points; y grows downwards. */
export interface TextPiece {
  text: string;
  x: number;
  y: number;
  width: number;
}

/** As the PDF engine gives it: the place is that on the page before it is turned, and y grows upwards. */
export interface TextItem {
  str: string;
  transform: number[];
  width: number;
  /** The same for the whole document. */
  fontName?: string;
}

/** How far below the first piece of a line another one may stand and still belong to it. */
const LINE_HEIGHT = 3;
/** A wider gap parts two columns. */
const COLUMN_GAP = 8;
/** Characters that were set one by one touch, give or take the rounding. */
const TOUCHING = 1;

// What a font without a table of letters gives in their place.
const NO_LETTERS = /\p{Cc}|\p{Co}/gu;
const CHINESE = "[\\p{Script=Han}\\u3001-\\u303f\\uff01-\\uff60]";
const CHINESE_END = new RegExp(`${CHINESE}$`, "u");
const CHINESE_START = new RegExp(`^${CHINESE}`, "u");

/** A sound text may hold two or three kinds of them. */
const MANY_CONTROL_CHARACTERS = 5;

/** Whether a font's text is only the numbers of its letters. 0 stands for a single letter that a sound font does not tell. */
function isNumbered(text: string): boolean {
  const controls = new Set(text.match(/\p{Cc}/gu));
  controls.delete("\0");
  return controls.size >= MANY_CONTROL_CHARACTERS && !/\p{Script=Han}/u.test(text);
}

/**
 * The pages without what old printer drivers write in place of text: the numbers of its letters. The first ones are control
 * characters, but the others pass for letters: "CD @.B3" for 合计 8,460.
 */
export function withoutLetterNumbers<Item extends TextItem>(pages: readonly (readonly Item[])[]): Item[][] {
  const texts = new Map<string | undefined, string>();
  for (const { fontName, str } of pages.flat()) texts.set(fontName, (texts.get(fontName) ?? "") + str);
  const numbered = new Set([...texts.keys()].filter((fontName) => isNumbered(texts.get(fontName) ?? "")));
  return pages.map((items) => items.filter(({ fontName }) => !numbered.has(fontName)));
}

/** The directions in which text runs, as cosine and sine. */
const DIRECTIONS = [
  [1, 0],
  [0, 1],
  [-1, 0],
  [0, -1],
] as const;

/** The direction of most of the text: pages lie on their side, with and without a word about it in the file. */
function directionOf(items: readonly TextItem[]): readonly [cos: number, sin: number] {
  const characters = DIRECTIONS.map(([cos, sin]) =>
    items
      .filter(({ transform: [a = 1, b = 0] }) => a * cos + b * sin > Math.hypot(a, b) * Math.SQRT1_2)
      .reduce((sum, { str }) => sum + str.length, 0),
  );
  return DIRECTIONS[characters.indexOf(Math.max(...characters))] ?? DIRECTIONS[0];
}

/** The pieces of a page that hold text. */
export function piecesOf(items: readonly TextItem[]): TextPiece[] {
  const [cos, sin] = directionOf(items);
  return items.flatMap(({ str, transform: [a = 1, b = 0, , , x = 0, y = 0], width }) => {
    const text = withOrdinaryCharacters(str.replace(NO_LETTERS, ""));
    if (text.trim() === "") return [];
    // Of a text that runs another way, only what it covers of the line.
    const share = Math.abs(a * cos + b * sin) / (Math.hypot(a, b) || 1);
    return [{ text, x: x * cos + y * sin, y: x * sin - y * cos, width: (width || 0) * share }];
  });
}

/** In characters. */
const LONGEST_STAMP = 40;

/** True where a scanning program has only written its name under the picture of a page. */
export function isScanStamp(lines: readonly string[]): boolean {
  const text = lines.join("");
  return text.length <= LONGEST_STAMP && /扫描|scan/i.test(text);
}

/** What stands in one column of a line. */
interface Cell {
  text: string;
  x: number;
  end: number;
}

interface OpenTable {
  /** Those that its head names, each as wide as what stands in it. */
  columns: Cell[];
}

/**
 * The lines of a page from top to bottom; a tab stands between columns, and for each cell of a table that is empty. `table` is
 * what the pages before left of theirs, which may go on here.
 */
export function linesOf(pieces: readonly TextPiece[], table: OpenTable = { columns: [] }): string[] {
  const lines: TextPiece[][] = [];
  let lineY = Number.NEGATIVE_INFINITY;
  for (const piece of [...pieces].sort((a, b) => a.y - b.y)) {
    if (piece.y - lineY > LINE_HEIGHT) {
      lines.push([]);
      lineY = piece.y;
    }
    lines.at(-1)?.push(piece);
  }
  return lines.map((line) => textOfLine(cellsOfLine(line), table)).filter((line) => line !== "");
}

function cellsOfLine(pieces: TextPiece[]): Cell[] {
  const cells: Cell[] = [];
  for (const { text, x, width } of pieces.sort((a, b) => a.x - b.x)) {
    const cell = cells.at(-1);
    if (!cell || x - cell.end > COLUMN_GAP) cells.push({ text, x, end: x + width });
    else {
      cell.text += blankBetween(cell.text, text, x - cell.end) + text;
      cell.end = x + width;
    }
  }
  return cells;
}

const blankBetween = (before: string, after: string, gap: number) =>
  gap < TOUCHING && CHINESE_END.test(before) && CHINESE_START.test(after) ? "" : " ";

function textOfLine(cells: readonly Cell[], table: OpenTable): string {
  const { columns } = table;
  const isHead = cells.length > 2 && cells.every(isName) && cells.some(({ text }) => HEAD.test(text));
  if (isHead) table.columns = cells.map((cell) => ({ ...cell }));
  else if (cells.length === columns.length) {
    for (const [place, column] of columns.entries()) {
      column.x = Math.min(column.x, cells[place]?.x ?? column.x);
      column.end = Math.max(column.end, cells[place]?.end ?? column.end);
    }
  } else if (cells.length > 1 && cells.length < columns.length) {
    const places = cells.map((cell) => placeOf(cell, columns));
    // Two in one column: the line is none of the table's.
    if (places.every((place, index) => index === 0 || place > (places[index - 1] ?? 0))) {
      return cells
        .map(({ text }, index) => "\t".repeat((places[index] ?? 0) - (places[index - 1] ?? 0)) + text)
        .join("");
    }
  }
  return cells.map(({ text }) => text).join("\t");
}

/** What at least one column of a table is called. */
const HEAD = /数量|单价|金额|名称|品名|货品|项目|日期|单号/;
const isName = ({ text }: Cell) => !/\d/.test(text);

/** The column that the cell shares most with, or is nearest to. */
function placeOf({ x, end }: Cell, columns: readonly Cell[]): number {
  const shared = columns.map((column) => Math.min(end, column.end) - Math.max(x, column.x));
  return shared.indexOf(Math.max(...shared));
}
