import { type ReactNode, useEffect, useRef, useState } from "react";

/** What the columns take beyond the width of the list. */
const SPREAD = "--spread";
/** Nothing is written so close to the end of a cell. */
const CELL_EDGE_PX = 4;

interface ListScrollProps {
  /** What is listed, as a text: with another one the list begins at its top again. */
  shownBy: string;
  /** The least width of all columns in rem: with less room they slide. */
  columnsWidth?: number;
  children: ReactNode;
}

/** Less of a column tells nothing. */
const LEAST_SHARE = 0.4;

/** In px, how far the first column looks out that lies half under the buttons of the rows: figures, or a sliver of words. */
function halfColumn(list: HTMLElement): number {
  const heads = [...list.querySelectorAll(":scope > .table-wrap > .records > thead th")];
  const buttons = heads.find((head) => head.matches(".row-actions"));
  const edge = list.clientWidth - (buttons?.clientWidth ?? 0);
  const start = list.getBoundingClientRect().left - list.scrollLeft;
  for (const head of heads) {
    const { left, right } = head.getBoundingClientRect();
    if (right - start <= edge + CELL_EDGE_PX) continue;
    const seen = Math.max(0, edge - left + start);
    return head.matches(".num") || seen < LEAST_SHARE * (right - left) ? seen : 0;
  }
  return 0;
}

/** Gives the names more room until that column is out of sight: half a figure would pass for a whole one. */
function hideHalfColumn(list: HTMLElement) {
  if (halfColumn(list) === 0) return;
  list.style.removeProperty(SPREAD);
  list.style.setProperty(SPREAD, `${halfColumn(list)}px`);
}

/** Slides the columns until what has the focus looks out from under the buttons of the rows. */
function showFocused(list: HTMLElement, focused: Element) {
  const buttons = list.querySelector("th.row-actions");
  if (!buttons || !focused.matches(":focus-visible") || focused.closest(".row-actions")) return;
  const hidden = focused.getBoundingClientRect().right - buttons.getBoundingClientRect().left;
  if (hidden > 0) list.scrollLeft += hidden;
}

/** The rows of a list with what follows them, scrolling under the list's head. */
export function ListScroll({ shownBy, columnsWidth, children }: ListScrollProps) {
  const box = useRef<HTMLDivElement>(null);
  const isScrolled = useRef(false);
  const [slides, setSlides] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: read for its change alone.
  useEffect(() => {
    // Without need, the browser would lay out the new rows twice.
    if (box.current && isScrolled.current) box.current.scrollTop = 0;
    isScrolled.current = false;
    // Larger sums widen their columns.
    if (box.current) hideHalfColumn(box.current);
  }, [shownBy]);

  useEffect(() => {
    const list = box.current;
    if (!list) return;
    let width = 0;
    const observer = new ResizeObserver(() => {
      if (list.clientWidth !== width) {
        width = list.clientWidth;
        list.style.removeProperty(SPREAD);
        hideHalfColumn(list);
      }
      setSlides(list.scrollWidth > list.clientWidth + 1);
    });
    for (const element of [list, ...list.children]) observer.observe(element);
    return () => observer.disconnect();
  }, []);

  return (
    <div
      ref={box}
      className={slides ? "list-scroll slides" : "list-scroll"}
      onScroll={() => {
        isScrolled.current = true;
      }}
      onFocus={({ currentTarget, target }) => showFocused(currentTarget, target)}
    >
      <div className="table-wrap" style={{ minWidth: columnsWidth && `${columnsWidth}rem` }}>
        {children}
      </div>
    </div>
  );
}
