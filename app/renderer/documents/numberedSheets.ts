import "./paper.css";
import { PAPER_PRESETS, PIXELS_PER_MM } from "./print";

const SHEET_MM = PAPER_PRESETS.a4.heightMm;
/** What is kept with a table leaves room for its head, a line with a picture, and the foot. */
const LONGEST_END_MM = 0.7 * SHEET_MM;

/** They come again on every sheet. */
const FEET = ".l-foot, .q-foot, .quote-foot";

/**
 * What follows the last table of lines becomes its last row. The engine keeps a row with the one above it, but what stands
 * below a table it tears: half of a seal, or the signatures without the sum, came out on a sheet of their own. Terms that
 * fill a sheet by themselves stay where they are.
 */
function keepEndWithTable(copy: HTMLElement, paper: HTMLElement): void {
  const lastTable = (place: HTMLElement) =>
    [...place.querySelectorAll<HTMLTableElement>("table:is(.lines, .entries, .receipt-paper > *)")].pop();
  const { bottom, width } = paper.getBoundingClientRect();
  const end = bottom - (lastTable(paper)?.getBoundingClientRect().bottom ?? 0);
  if ((end / width) * PAPER_PRESETS.a4.widthMm > LONGEST_END_MM) return;
  // Rows that are not shown would stand between it and the last line.
  for (const blank of copy.querySelectorAll(".qp-blank")) blank.remove();
  const table = lastTable(copy);
  const row = table?.tBodies[table.tBodies.length - 1]?.insertRow();
  if (!table || !row) return;
  row.className = "paper-end with-above";
  row.previousElementSibling?.classList.add("last-line");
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
  keepEndWithTable(sheets, paper);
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
