import { type PointerEvent as GrabEvent, type ReactNode, type RefObject, useEffect, useRef, useState } from "react";
import { useApp } from "../../../state/useApp";
import { openLayer } from "../../../ui/layers";

/** A shorter way up or down is a press with an unsteady hand. */
const SLACK_PX = 4;
/** So near to its edges the list scrolls. */
const EDGE_PX = 40;
const MOST_SCROLL_PX = 28;

interface SortDragOptions {
  list: RefObject<HTMLElement | null>;
  names: readonly string[];
  onMove: (name: string, place: number) => void;
  /** The user gave up: the order is again as it was. */
  onRestore: (names: readonly string[]) => void;
}

interface SortDrag {
  dragged: string | undefined;
  /** The line under the pointer; draw it beside the list. */
  ghost: ReactNode;
  begin: (name: string, event: GrabEvent<HTMLElement>) => void;
}

/** How far the list scrolls in one frame for a pointer at this height: up below 0, not at all away from its edges. */
function scrollStep(y: number, { top, bottom }: Pick<DOMRect, "top" | "bottom">): number {
  const step = (past: number) => Math.min(MOST_SCROLL_PX, 4 + (past / EDGE_PX) * 24);
  const [above, below] = [top + EDGE_PX - y, y - (bottom - EDGE_PX)];
  if (above > 0) return -step(above);
  return below > 0 ? step(below) : 0;
}

/** Lets the lines of a list be put in order by their handles. Each line carries its name in `data-name`. */
export function useSortDrag({ list, names, onMove, onRestore }: SortDragOptions): SortDrag {
  const { toast } = useApp();
  const [dragged, setDragged] = useState<{ name: string; box: DOMRect }>();
  const ghost = useRef<HTMLDivElement>(null);
  const gesture = useRef<AbortController>(null);
  useEffect(() => () => gesture.current?.abort(), []);

  const begin = (name: string, press: GrabEvent<HTMLElement>) => {
    const box = list.current;
    const line = press.currentTarget.closest("li");
    if (!box || !line || press.button !== 0 || !press.isPrimary) return;
    gesture.current?.abort();
    const dragging = new AbortController();
    gesture.current = dragging;
    const { signal } = dragging;
    const lineBox = line.getBoundingClientRect();
    let y = press.clientY;
    let isMoving = false;
    let frame = 0;
    setDragged({ name, box: lineBox });

    const place = () => {
      const lines = [...box.querySelectorAll<HTMLElement>("[data-name]")];
      const middleOf = (each: Element) => {
        const { top, height } = each.getBoundingClientRect();
        return top + height / 2;
      };
      const found = lines.findIndex((each) => middleOf(each) > y);
      const target = found < 0 ? lines.length - 1 : found;
      if (lines[target]?.dataset.name !== name) onMove(name, target);
    };
    const scroll = () => {
      frame = requestAnimationFrame(scroll);
      const before = box.scrollTop;
      if (isMoving) box.scrollTop += scrollStep(y, box.getBoundingClientRect());
      if (box.scrollTop !== before) place();
    };
    frame = requestAnimationFrame(scroll);

    const end = () => dragging.abort();
    const closeLayer = openLayer({
      onEscape() {
        end();
        onRestore(names);
        toast("已取消排序", "info");
      },
    });
    signal.addEventListener("abort", () => {
      cancelAnimationFrame(frame);
      closeLayer();
      setDragged(undefined);
    });

    // Captured by the list: the handle is taken out of the page for a moment when its line moves.
    box.setPointerCapture(press.pointerId);
    box.addEventListener(
      "pointermove",
      ({ clientY }) => {
        y = clientY;
        isMoving ||= Math.abs(y - press.clientY) >= SLACK_PX;
        if (ghost.current) ghost.current.style.top = `${y - lineBox.height / 2}px`;
        if (isMoving) place();
      },
      { signal },
    );
    for (const type of ["pointerup", "pointercancel", "lostpointercapture"])
      box.addEventListener(type, end, { signal });
  };

  return {
    dragged: dragged?.name,
    ghost: dragged && (
      <div
        ref={ghost}
        className="sort-ghost"
        style={{
          top: dragged.box.top,
          left: dragged.box.left,
          width: dragged.box.width,
          height: dragged.box.height,
        }}
      >
        {dragged.name}
      </div>
    ),
    begin,
  };
}
