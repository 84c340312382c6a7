import { deviceStore } from "../core/basics/deviceStore";

export type Density = "compact" | "normal";

const KEY = "velmora.density";

export const DENSITY_OPTIONS: { value: Density; label: string }[] = [
  { value: "compact", label: "紧凑（推荐）" },
  { value: "normal", label: "宽松" },
];

/** The density kept on this device; anything but the exact text "normal" is compact. */
export const readDensity = (): Density => (deviceStore.read(KEY) === "normal" ? "normal" : "compact");

/** Puts the density on the root element, where the style sheet looks for it. */
export function applyDensity(density: Density) {
  if (typeof document !== "undefined") document.documentElement.dataset.density = density;
}

/** Applies the density at once, keeps it on this device and tells the window. */
export function setDensity(density: Density) {
  applyDensity(density);
  deviceStore.write(KEY, density);
  window.dispatchEvent(new CustomEvent("velmora:density-change", { detail: density }));
}
