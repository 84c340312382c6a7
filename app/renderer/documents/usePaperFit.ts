import { useCallback } from "react";
import { PIXELS_PER_MM } from "./print";

const SMALLEST_ZOOM = 0.3;

/** Attach the result as `ref`: it shrinks the papers inside that element until they fit its width. */
export function usePaperFit(paperWidthMm = 210) {
  return useCallback(
    (stage: HTMLElement | null) => {
      if (!stage) return;
      const update = () => {
        const { paddingLeft, paddingRight } = getComputedStyle(stage);
        const room = Math.max(0, stage.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight));
        const zoom = Math.min(1, Math.max(SMALLEST_ZOOM, room / (paperWidthMm * PIXELS_PER_MM)));
        stage.style.setProperty("--paper-zoom", String(Math.round(zoom * 1000) / 1000));
      };
      update();
      const observer = new ResizeObserver(update);
      observer.observe(stage);
      return () => {
        observer.disconnect();
        stage.style.removeProperty("--paper-zoom");
      };
    },
    [paperWidthMm],
  );
}
