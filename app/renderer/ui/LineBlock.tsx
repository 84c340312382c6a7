import { type ReactNode, useEffect, useRef, useState } from "react";

/** Lines that come and go together. */
export const BLOCK_ROWS = 10;

/** How far from the window's view a block is still drawn: Tab finds the next line there. */
const NEAR = "400px";

/** What the lines scroll in: only around that does the margin reach further than what is in sight. */
function scrollerOf(block: Element): Element | null {
  const parts = [".sheet-scroll, .list-scroll", ".frame-body"].map((selector) => block.closest(selector));
  return parts.find((part) => part && getComputedStyle(part).overflowY === "auto") ?? null;
}

interface LineBlockProps {
  rows: number;
  /** Drawn at once; others wait until they are known to be near. */
  isFirstSeen: boolean;
  /** Once drawn, it stays. */
  isKept?: boolean;
  children: () => ReactNode;
}

/**
 * A part of the table of lines, empty while it is out of sight: the browser lays the whole table out at every key, and
 * hundreds of lines of fields would make it stutter.
 */
export function LineBlock({ rows, isFirstSeen, isKept = false, children }: LineBlockProps) {
  const body = useRef<HTMLTableSectionElement>(null);
  const [isNear, setNear] = useState(isFirstSeen);

  useEffect(() => {
    const block = body.current;
    if (!block) return;
    const observer = new IntersectionObserver(
      (entries) => {
        // While a row slides open several may come at once: the last one is how it is.
        const entry = entries.at(-1);
        // Whoever scrolls away from a field finds the cursor still in it.
        if (entry) setNear((old) => entry.isIntersecting || (isKept && old) || block.contains(document.activeElement));
      },
      { root: scrollerOf(block), rootMargin: NEAR },
    );
    observer.observe(block);
    return () => observer.disconnect();
  }, [isKept]);

  return (
    <tbody
      ref={body}
      className={isNear ? undefined : "lines-away"}
      style={isNear ? undefined : { height: `calc(${rows} * var(--line-row))` }}
    >
      {isNear && children()}
    </tbody>
  );
}

interface LineBlocksProps<Line> {
  lines: readonly Line[];
  /** How many can be in sight at once, where nobody may see them come. */
  inSight?: number;
  children: (line: Line, index: number) => ReactNode;
}

/** All lines of a table to type in. One that has just been added is drawn at once: the cursor goes there next. */
export const LineBlocks = <Line,>({ lines, inSight = BLOCK_ROWS, children }: LineBlocksProps<Line>) =>
  Array.from({ length: Math.ceil(lines.length / BLOCK_ROWS) }, (_, block) => {
    const first = block * BLOCK_ROWS;
    const own = lines.slice(first, first + BLOCK_ROWS);
    return (
      <LineBlock key={first} rows={own.length} isFirstSeen={first < inSight || first + 1 === lines.length}>
        {() => own.map((line, place) => children(line, first + place))}
      </LineBlock>
    );
  });
