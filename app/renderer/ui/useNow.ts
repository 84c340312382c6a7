import { useSyncExternalStore } from "react";
import { nowToMinute } from "../core/basics/dates";

const LOOK_EVERY_MS = 30_000;

/** A computer that slept overnight wakes with the evening's time: whoever comes back must not type into yesterday. */
const TOUCHES = ["focus", "pointerdown", "keydown"] as const;

function watchClock(listener: () => void): () => void {
  const timer = setInterval(listener, LOOK_EVERY_MS);
  for (const touch of TOUCHES) window.addEventListener(touch, listener, true);
  return () => {
    clearInterval(timer);
    for (const touch of TOUCHES) window.removeEventListener(touch, listener, true);
  };
}

/** Date, hours and minutes, kept up to date. */
export const useNow = () => useSyncExternalStore(watchClock, nowToMinute);
