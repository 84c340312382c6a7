import type { ParsedTable } from "./parsedDoc";

const MOST_ROWS = 100;
const MOST_TABLES = 20;

/** A number as quotes and lists write it: ¥1,200.50, -5%, 3张, 2.5m². */
const NUMERIC = /^[¥￥$]?[+-]?\d[\d,]*(\.\d+)?(%|元|张|个|件|本|页|份|米|㎡|m²|m2)?$/i;
const isNumeric = (cell: string) => NUMERIC.test(cell.replace(/\s/g, ""));

/** Text recognition reads what is left of a table's upright lines as "|". */
const withoutRules = (cell: string) => cell.replace(/^[|｜\s]+|[|｜\s]+$/g, "");

const cellsOf = (line: string) =>
  line
    .replace(/^[ \u3000]+|\s+$/g, "")
    .split(/[ \u3000]*\t[ \u3000]*|[ \u3000]{2,}/)
    .flatMap((cell) => withoutRules(cell) || (cell === "" ? cell : []));

/** The tables in a text whose columns stand apart by tabs or several blanks. */
export function inferTextTables(text: string, page?: number): ParsedTable[] {
  const tables: ParsedTable[] = [];
  let rows: string[][] = [];
  /** The table before is full, and the rows go on with it. */
  let goesOn = false;
  const close = () => {
    const isTable = goesOn ? rows.length > 0 : rows.length >= 2 && rows.some((row) => row.some(isNumeric));
    if (isTable) tables.push({ ...(page !== undefined && { page }), rows, confidence: 0.55 });
    goesOn = isTable && rows.length === MOST_ROWS;
    rows = [];
  };
  for (const line of text.split(/\r?\n/)) {
    if (line.trim() === "") continue;
    const cells = cellsOf(line);
    if (cells.length >= 2) rows.push(cells);
    if (cells.length < 2 || rows.length === MOST_ROWS) close();
    if (tables.length === MOST_TABLES) return tables;
  }
  close();
  return tables;
}
