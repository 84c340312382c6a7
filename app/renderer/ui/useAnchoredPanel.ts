import { type PointerEvent as ReactPointerEvent, type RefObject, useEffect, useRef, useState } from "react";
import { openLayer } from "./layers";
import {
  type PanelPlacement,
  type PanelShape,
  placePanel,
  resizePanel,
  type Size,
  USUAL_SHAPE,
} from "./panelPlacement";
import { currentUiScale } from "./uiScale";

/** Scrolling and resizing close a panel, but not the ones that its own opening or use sets off. */
const SETTLE_MS = 250;

/** The size that the user last gave to any panel; it lasts as long as the window. */
let rememberedSize: Size | undefined;

const viewSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });

export interface AnchoredPanelControl<Key> {
  /** Where the open panel lies, and which of the caller's rows it serves. */
  anchor: (PanelPlacement & { key: Key }) | undefined;
  open: (key: Key, field: Element) => void;
  toggle: (key: Key, field: Element) => void;
  close: () => void;
  isOpen: (key: Key) => boolean;
  panelRef: RefObject<HTMLDivElement | null>;
  /** Absent where the panel has a shape of its own. */
  beginDrag?: (event: ReactPointerEvent) => void;
}

/** A press on the panel's own field, or on the button in it, is that button's business. */
function belongsTo(field: Element | undefined, target: Element): boolean {
  const pressed = target.closest(".panel-toggle, .input-group:has(> .panel-toggle)");
  return field !== undefined && pressed !== null && (field.contains(pressed) || pressed.contains(field));
}

/**
 * One floating panel beside an input or a button. Draw it with `AnchoredPanel`. The user may resize it, unless it has a
 * shape of its own.
 */
export function useAnchoredPanel<Key>(shape?: Partial<PanelShape>): AnchoredPanelControl<Key> {
  const [anchor, setAnchor] = useState<AnchoredPanelControl<Key>["anchor"]>();
  const panelRef = useRef<HTMLDivElement>(null);
  /** When it was opened or last used. */
  const settledFrom = useRef(0);
  const drag = useRef<AbortController>(null);
  const openField = useRef<Element>(undefined);

  const close = () => {
    drag.current?.abort();
    setAnchor(undefined);
  };

  const open = (key: Key, field: Element) => {
    drag.current?.abort();
    settledFrom.current = performance.now();
    openField.current = field;
    const box = field.getBoundingClientRect();
    const size = shape ? undefined : rememberedSize;
    setAnchor({ key, ...placePanel(box, viewSize(), currentUiScale(), size, { ...USUAL_SHAPE, ...shape }) });
  };

  const isOpen = (key: Key) => anchor !== undefined && anchor.key === key;

  const beginDrag = (event: ReactPointerEvent) => {
    const start = panelRef.current?.getBoundingClientRect();
    if (!start) return;
    event.preventDefault();
    event.stopPropagation();
    const { clientX, clientY } = event;
    let size: Size | undefined;

    const gesture = new AbortController();
    drag.current = gesture;
    const follow = (move: PointerEvent) => {
      const dragged = { x: move.clientX - clientX, y: move.clientY - clientY };
      const placement = resizePanel(start, dragged, viewSize(), currentUiScale());
      size = placement;
      setAnchor((current) => current && { key: current.key, ...placement });
    };
    const finish = () => {
      gesture.abort();
      if (size) rememberedSize = { width: size.width, height: size.height };
    };
    window.addEventListener("pointermove", follow, { signal: gesture.signal });
    window.addEventListener("pointerup", finish, { signal: gesture.signal });
    window.addEventListener("pointercancel", finish, { signal: gesture.signal });
  };

  const shown = anchor !== undefined;
  useEffect(() => {
    if (!shown) return;
    const dismiss = () => {
      drag.current?.abort();
      setAnchor(undefined);
    };
    const isOutside = (target: EventTarget | null) => !(target instanceof Node && panelRef.current?.contains(target));
    const pressed = ({ target }: MouseEvent) => {
      if (isOutside(target) && !(target instanceof Element && belongsTo(openField.current, target))) dismiss();
    };
    // What is chosen in the panel may shorten the list below it, which then scrolls by itself.
    const used = ({ target }: MouseEvent) => {
      if (!isOutside(target)) settledFrom.current = performance.now();
    };
    const moved = ({ target }: Event) => {
      // A long text that scrolls in its own box moves nothing.
      if (target instanceof Element && target.matches("input, textarea")) return;
      if (performance.now() - settledFrom.current >= SETTLE_MS && isOutside(target)) dismiss();
    };

    const listeners = new AbortController();
    const options = { capture: true, signal: listeners.signal };
    document.addEventListener("mousedown", pressed, options);
    document.addEventListener("click", used, options);
    window.addEventListener("scroll", moved, options);
    window.addEventListener("resize", moved, options);
    const closeLayer = openLayer({ onEscape: dismiss });
    return () => {
      listeners.abort();
      closeLayer();
    };
  }, [shown]);

  return {
    anchor,
    open,
    toggle: (key, field) => (isOpen(key) ? close() : open(key, field)),
    close,
    isOpen,
    panelRef,
    beginDrag: shape ? undefined : beginDrag,
  };
}
