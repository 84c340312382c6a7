import { distributeWidths } from "./columnWidths";
import {
  applyColumnWidths,
  measureColumns,
  minimumOf,
  rememberColumnWidths,
  resetTableColumns,
  rootFontPx,
  writeWidths,
} from "./fitTables";

/** The strip at the right edge of a header cell that takes the pointer. */
export const RESIZE_GRIP_PX = 8;
/** A shorter movement is a click with an unsteady hand. */
const CLICK_SLACK_PX = 2;

/** The header cell whose grip lies under the pointer, and its table. */
function gripAt({ target, clientX }: MouseEvent) {
  const cell = target instanceof Element ? target.closest("th") : null;
  const table = cell?.closest<HTMLTableElement>("table.data.col-resize-auto[data-col-key]");
  if (!cell || !table || cell.parentElement !== table.tHead?.rows[0]) return;
  return cell.getBoundingClientRect().right - clientX <= RESIZE_GRIP_PX ? { cell, table } : undefined;
}

function keepFromPage(event: Event) {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The click that ends a drag must not sort the table. It comes at once or not at all. */
function swallowNextClick() {
  const swallowing = new AbortController();
  window.addEventListener("click", keepFromPage, { capture: true, once: true, signal: swallowing.signal });
  setTimeout(() => swallowing.abort());
}

/** Where the press meets a grip, the column follows the pointer and the others share what is left. */
export function startColumnResize(press: PointerEvent) {
  const grip = press.button === 0 ? gripAt(press) : undefined;
  if (!grip) return;
  keepFromPage(press);

  const { cell, table } = grip;
  if (!table.dataset.colLocked) applyColumnWidths(table)();
  const rem = rootFontPx();
  const tableWidth = table.getBoundingClientRect().width / rem;
  const columns = measureColumns(table);
  const place = columns.findIndex((column) => column.cell === cell);
  const others = columns.map((column) => ({ wanted: column.width, minimum: minimumOf(column, column.width) }));
  const [dragged] = others.splice(place, 1);
  if (!dragged) return;
  const widest = others.reduce((left, other) => left - other.minimum, tableWidth);

  const resizeBy = (px: number) => {
    const width = Math.max(dragged.minimum, Math.min(widest, dragged.wanted + px / rem));
    const widths = distributeWidths(others, tableWidth - width);
    writeWidths(columns, [...widths.slice(0, place), width, ...widths.slice(place)]);
  };

  let isDrag = false;
  const gesture = new AbortController();
  const follow = (type: "pointermove" | "pointerup" | "pointercancel", handle: (event: PointerEvent) => void) =>
    document.addEventListener(type, (event) => event.pointerId === press.pointerId && handle(event), {
      capture: true,
      signal: gesture.signal,
    });
  const finish = () => {
    gesture.abort();
    document.documentElement.classList.remove("col-resizing");
    if (!isDrag) return;
    rememberColumnWidths(table);
    swallowNextClick();
  };

  document.documentElement.classList.add("col-resizing");
  // Keeps the grip lit while the pointer is elsewhere.
  cell.setPointerCapture(press.pointerId);
  follow("pointermove", ({ clientX }) => {
    const px = clientX - press.clientX;
    isDrag ||= Math.abs(px) > CLICK_SLACK_PX;
    if (isDrag) resizeBy(px);
  });
  follow("pointerup", finish);
  follow("pointercancel", finish);
}

/** A double click on a grip forgets the widths that the user gave the table. */
export function resetColumnsOnDoubleClick(event: MouseEvent) {
  const grip = gripAt(event);
  if (!grip) return;
  keepFromPage(event);
  resetTableColumns(grip.table);
}
