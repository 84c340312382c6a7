/*
 * Holds the panel's size as state, where null means that the user has chosen none. A drag computes
 * each size from where it began, a window resize clamps the size again, and an effect stores every
 * size that is not null.
 */
import { type PointerEvent, type RefObject, useEffect, useRef, useState } from "react";
import { type Axis, clampPanelSize, draggedSize, type PanelSize, readPanelSize, storePanelSize } from "./panelSize";

const clampIfSet = (size: PanelSize | null) => size && clampPanelSize(size);

interface Drag {
  from: { x: number; y: number };
  start: PanelSize;
  axis: Axis;
}

const pointOf = ({ clientX: x, clientY: y }: PointerEvent) => ({ x, y });

/** The size that the user has given the panel; it is remembered on this computer. */
export function usePanelResize(panel: RefObject<HTMLElement | null>) {
  const [size, setSize] = useState(() => clampIfSet(readPanelSize()));
  const drag = useRef<Drag>(null);

  useEffect(() => {
    if (size) storePanelSize(size);
  }, [size]);
  useEffect(() => {
    const fit = () => setSize(clampIfSet);
    window.addEventListener("resize", fit);
    return () => window.removeEventListener("resize", fit);
  }, []);

  const end = ({ currentTarget, pointerId }: PointerEvent) => {
    drag.current = null;
    if (currentTarget.hasPointerCapture(pointerId)) currentTarget.releasePointerCapture(pointerId);
  };

  /** The handlers of a grip. */
  const grip = (axis: Axis) => ({
    onPointerDown(event: PointerEvent) {
      const shown = panel.current?.getBoundingClientRect();
      // Without a chosen size the drag starts from the measured one, so the panel does not jump;
      // 320 by 480 serves only when there is no element.
      const start = size ?? { w: shown?.width ?? 320, h: shown?.height ?? 480 };
      drag.current = { from: pointOf(event), start, axis };
      // Capture keeps the moves coming when the pointer leaves the grip.
      event.currentTarget.setPointerCapture(event.pointerId);
    },
    onPointerMove(event: PointerEvent) {
      const { current } = drag;
      if (current) setSize(draggedSize(current.start, current.from, pointOf(event), current.axis));
    },
    onPointerUp: end,
    onPointerCancel: end,
    onDoubleClick() {
      setSize(null);
      // The storing effect passes over null, so the remembered size has to be cleared here.
      storePanelSize(null);
    },
  });

  return { size, grip, fitWindow: () => setSize(clampIfSet) };
}
