import { type ReactNode, useEffect, useRef, useState } from "react";

interface ListScrollProps {
  /** What is listed, as a text: with another one the list begins at its top again. */
  shownBy: string;
  /** The least width of all columns in rem: with less room they slide. */
  columnsWidth?: number;
  children: ReactNode;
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
  }, [shownBy]);

  useEffect(() => {
    const list = box.current;
    if (!list) return;
    const observer = new ResizeObserver(() => setSlides(list.scrollWidth > list.clientWidth + 1));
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
    >
      <div className="table-wrap" style={{ minWidth: columnsWidth && `${columnsWidth}rem` }}>
        {children}
      </div>
    </div>
  );
}
