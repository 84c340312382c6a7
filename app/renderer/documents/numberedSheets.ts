import "./paper.css";
import { PAPER_PRESETS, PIXELS_PER_MM } from "./print";

const SHEET_MM = PAPER_PRESETS.a4.heightMm;

/** They come again on every sheet. */
const FEET = ".l-foot, .q-foot, .quote-foot";

/**
 * What follows the last table of lines becomes its last row. The engine keeps a row with the one above it, but what stands
 * below a table it tears: half of a seal, or the signatures without the sum, came out on a sheet of their own.
 */
function keepEndWithTable(copy: HTMLElement): void {
  const table = [...copy.querySelectorAll<HTMLTableElement>(".lines, .entries, .receipt-paper > table")].pop();
  const row = table?.tBodies[table.tBodies.length - 1]?.insertRow();
  if (!table || !row) return;
  row.className = "paper-end with-above";
  const cell = row.insertCell();
  cell.colSpan = table.querySelectorAll("col").length;
  while (table.nextElementSibling && !table.nextElementSibling.matches(FEET)) cell.append(table.nextElementSibling);
}

/**
 * A copy of the paper for the printer with a number for each sheet. The engine cannot count sheets: the numbers lie over the
 * paper, a sheet's height apart, and those beyond its end have no height. `fromEdgeMm`: where they begin above the lower edge.
 */
export function numberedSheets(paper: HTMLElement, fromEdgeMm = 13.5): HTMLElement {
  const sheets = document.createElement("div");
  sheets.className = "numbered-sheets";
  sheets.append(paper.cloneNode(true));
  keepEndWithTable(sheets);
  // Margins, repeated heads and rows that are kept whole need more sheets than the paper's height says.
  const most = Math.ceil((paper.offsetHeight / PIXELS_PER_MM / SHEET_MM) * 1.5) + 2;
  for (let sheet = 1; sheet <= most; sheet++) {
    const number = document.createElement("span");
    number.textContent = `第 ${sheet} 页`;
    number.style.top = `calc(min(${sheet * SHEET_MM}mm, 100%) - ${fromEdgeMm}mm)`;
    number.style.height = `clamp(0mm, 100% - ${(sheet - 1) * SHEET_MM}mm, 4mm)`;
    sheets.append(number);
  }
  return sheets;
}
