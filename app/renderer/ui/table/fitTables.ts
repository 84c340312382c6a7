import {
  COLUMN_WIDTH_KEY_PREFIX,
  columnKeys,
  forgetColumnWidths,
  hashColumnSignature,
  readColumnWidths,
  writeColumnWidths,
} from "./columnMemory";
import { DEFAULT_COLUMN_WIDTHS, distributeWidths, minColumnWidth } from "./columnWidths";

const NARROWEST_TABLE_PX = 60;

/**
 * A change that waits until every table is measured. Measuring between two changes would make the browser
 * lay out the page once for each table.
 */
type Write = () => void;

/** A header cell, its name within the table and its drawn width in rem. */
export type Column = { cell: HTMLTableCellElement; key: string; width: number };

/** The size of one rem in px. */
export function rootFontPx(): number {
  const px = Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
  return px > 0 ? px : 12;
}

const headerCells = (table: HTMLTableElement) =>
  Array.from(table.tHead?.rows[0]?.cells ?? []).filter((cell) => cell.tagName === "TH");

/** Names a column by its header text; marks and filter choices in the header do not count. */
export function headerCellKey(cell: HTMLTableCellElement): string {
  const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const { parentElement, textContent } = texts.currentNode;
    if (!textContent?.trim() || parentElement?.closest("select, option")) continue;
    if (parentElement?.matches(".auto-badge, .th-sort-mark")) continue;
    return textContent.replace(/\s/g, "").replaceAll("自动", "") || "col";
  }
  return "col";
}

const keysOf = (cells: readonly HTMLTableCellElement[]) => columnKeys(cells.map(headerCellKey));

export function measureColumns(table: HTMLTableElement): Column[] {
  const rem = rootFontPx();
  const cells = headerCells(table);
  const keys = keysOf(cells);
  return cells.map((cell, index) => ({
    cell,
    key: keys[index] ?? "",
    width: cell.getBoundingClientRect().width / rem,
  }));
}

/** The narrowest that a column gets; `data-col-min` says it in rem where what is typed or shown needs more, or less. */
export function minimumOf({ cell }: Column, reference: number): number {
  if (cell.dataset.colMin) return Number(cell.dataset.colMin);
  const badge = cell.querySelector(".auto-badge") ? 2.2 : 0;
  return minColumnWidth(reference, headerCellKey(cell).length + 1.6 + badge);
}

/** The width that a table may take, in px. */
export function tableContainerWidth(table: HTMLTableElement): number {
  for (const container of [table.closest(".table-wrap"), table.parentElement]) {
    if (!container) continue;
    const { paddingLeft, paddingRight } = getComputedStyle(container);
    const inner = container.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    if (inner > 0) return inner;
  }
  return table.offsetWidth;
}

/** The widths that the page gave to its columns, before any was spread or dragged. */
const drawnWidths = new WeakMap<HTMLTableCellElement, string>();

/** Only the widths written here go before the style sheet. */
const hasWrittenWidth = (cell: HTMLTableCellElement) => cell.style.getPropertyPriority("width") !== "";

export function writeWidths(columns: readonly Column[], widths: readonly number[]) {
  columns.forEach(({ cell }, index) => {
    const width = widths[index] ?? 0;
    if (!hasWrittenWidth(cell)) drawnWidths.set(cell, cell.style.width);
    if (width > 0.8) cell.style.setProperty("width", `${width.toFixed(2)}rem`, "important");
  });
}

/** The width that the columns of a table were last spread over, in rem. */
const sharedWidth = new WeakMap<HTMLTableElement, number>();

const builtInWidths = (table: HTMLTableElement) => DEFAULT_COLUMN_WIDTHS[table.dataset.colDefault ?? ""];
const storedWidths = (table: HTMLTableElement) => readColumnWidths(table.dataset.colKey ?? "");
const isDrawn = (table: HTMLTableElement) => table.offsetWidth >= NARROWEST_TABLE_PX;

/** Measures a table; the answer spreads its stored, built-in or present widths over its container. */
export function applyColumnWidths(table: HTMLTableElement, stored = storedWidths(table)): Write {
  const builtIn = builtInWidths(table) ?? {};
  const columns = measureColumns(table);
  const wishes = columns.map((column) => {
    const wanted = stored[column.key] ?? builtIn[column.key] ?? column.width;
    return { wanted, minimum: minimumOf(column, Math.min(column.width, wanted)) };
  });
  const available = tableContainerWidth(table) / rootFontPx();
  const widths = distributeWidths(wishes, available);
  return () => {
    sharedWidth.set(table, available);
    Object.assign(table.style, { tableLayout: "fixed", width: "100%", minWidth: "100%" });
    table.dataset.colLocked = "1";
    writeWidths(columns, widths);
  };
}

function releaseWidths(table: HTMLTableElement) {
  Object.assign(table.style, { tableLayout: "", width: "", minWidth: "" });
  delete table.dataset.colLocked;
  for (const cell of headerCells(table).filter(hasWrittenWidth)) cell.style.width = drawnWidths.get(cell) ?? "";
}

/** Looks whether a table is new, shows other columns or lost its widths; the answer puts that right. */
export function fitTable(table: HTMLTableElement): Write | undefined {
  const cells = headerCells(table);
  if (table.dataset.colResize === "off" || cells.length < 2) return;

  const signature = keysOf(cells).join("|");
  if (table.dataset.colSig === signature && table.dataset.colKey) {
    // A page that sets the table's class anew drops ours.
    table.classList.add("col-resize-auto");
    const redrawn = table.dataset.colLocked && !cells.every(hasWrittenWidth);
    return redrawn && isDrawn(table) ? applyColumnWidths(table) : undefined;
  }

  // The widths of the former columns would leave a new one no room.
  if (table.dataset.colLocked) releaseWidths(table);
  if (!isDrawn(table)) return;
  const storageKey = COLUMN_WIDTH_KEY_PREFIX + hashColumnSignature(signature);
  const stored = readColumnWidths(storageKey);
  const apply = builtInWidths(table) || Object.keys(stored).length > 0 ? applyColumnWidths(table, stored) : undefined;
  return () => {
    table.classList.add("col-resize-auto");
    table.dataset.colSig = signature;
    table.dataset.colKey = storageKey;
    apply?.();
  };
}

function measureAllThenWrite(selector: string, measure: (table: HTMLTableElement) => Write | undefined) {
  const writes = Array.from(document.querySelectorAll<HTMLTableElement>(selector), measure);
  for (const write of writes) write?.();
}

export const fitAllTables = () => measureAllThenWrite("table.data", fitTable);

/** Spreads the columns of adjusted tables anew where a container or the interface scale has changed. */
export const refitLockedTables = () =>
  measureAllThenWrite("table.data[data-col-locked]", (table) => {
    const isSpread = tableContainerWidth(table) / rootFontPx() === sharedWidth.get(table);
    return isSpread || !isDrawn(table) || headerCells(table).length < 2 ? undefined : applyColumnWidths(table);
  });

/** Keeps the drawn widths for the next table with these columns. */
export function rememberColumnWidths(table: HTMLTableElement) {
  const widths = measureColumns(table).map(({ key, width }) => [key, Math.round(width * 10) / 10]);
  if (table.dataset.colKey) writeColumnWidths(table.dataset.colKey, Object.fromEntries(widths));
}

/** Forgets the user's widths: the table returns to its built-in widths or to its natural layout. */
export function resetTableColumns(table: HTMLTableElement) {
  if (table.dataset.colKey) forgetColumnWidths(table.dataset.colKey);
  releaseWidths(table);
  if (builtInWidths(table) && headerCells(table).length > 1) applyColumnWidths(table, {})();
}
