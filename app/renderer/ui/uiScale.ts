import { deviceStore } from "../core/basics/deviceStore";

// The settings live in the database, which is read after the first screen: this copy is there before it.
const KEY = "velmora.uiScale";

const SCALES = [1, 1.25, 1.5, 1.75, 2];

export const UI_SCALE_OPTIONS = SCALES.map((value) => ({ value, label: `${value * 100}%` }));

/** Whether this device offers the choice; the desktop program always does. */
export const supportsUiScale = () => true;

/** The scale that the window has now, 1 being normal size: panels measured in pixels multiply by it. */
export const currentUiScale = () => Number(document.documentElement.style.getPropertyValue("--ui-scale")) || 1;

/** Enlarges the whole interface and remembers the scale for the next start. Paper keeps its size. */
export function applyUiScale(scale: number) {
  const applied = Number.isFinite(scale) ? Math.min(Math.max(scale, 1), 2) : 1;
  document.documentElement.style.setProperty("--ui-scale", String(applied));
  deviceStore.write(KEY, String(applied));
}

/** Applies the scale of the last run, so that the first screen does not jump. */
export function applyRememberedUiScale() {
  const remembered = deviceStore.read(KEY);
  if (remembered !== null) applyUiScale(Number(remembered));
}
