import { deviceStore } from "../../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { asNumber, asObject } from "../../core/basics/values";
import { taskbarOverlap } from "./taskbarOverlap";

/** In pixels; null leaves the size to the style sheet. */
export interface PanelSize {
  w: number;
  h: number;
}

/** Which edges a grip moves. */
export type Axis = "x" | "y" | "both";

const KEY = "velmora.assistant.size";
const LEAST_WIDTH = 280;
const LEAST_HEIGHT = 320;
const MARGIN_X = 24;
const MARGIN_Y = 32;
const LEAST_ROOM = 240;

const between = (value: number, least: number, most: number) =>
  Math.round(Math.min(Math.max(least, most), Math.max(least, value)));

export function readPanelSize(): PanelSize | null {
  const stored = asObject(readStoredJson(KEY));
  const [w, h] = [asNumber(stored.w), asNumber(stored.h)];
  return w === undefined || h === undefined ? null : { w, h };
}

export function storePanelSize(size: PanelSize | null): void {
  if (size) storeJson(KEY, size);
  else deviceStore.remove(KEY);
}

/** The size as far as the window has room for it. */
export function clampPanelSize({ w, h }: PanelSize): PanelSize {
  const room = Math.max(LEAST_ROOM, window.innerHeight - taskbarOverlap());
  return {
    w: between(w, LEAST_WIDTH, window.innerWidth - MARGIN_X),
    h: between(h, LEAST_HEIGHT, room - MARGIN_Y),
  };
}

interface Point {
  x: number;
  y: number;
}

/** The panel hangs in the lower right corner: it grows to the left and upwards. */
export const draggedSize = (start: PanelSize, from: Point, to: Point, axis: Axis): PanelSize =>
  clampPanelSize({
    w: start.w + (axis === "y" ? 0 : from.x - to.x),
    h: start.h + (axis === "x" ? 0 : from.y - to.y),
  });
