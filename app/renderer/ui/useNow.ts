import { useSyncExternalStore } from "react";
import { nowToMinute } from "../core/dates";

const LOOK_EVERY_MS = 30_000;

function everyHalfMinute(listener: () => void): () => void {
  const timer = setInterval(listener, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}

/** Date, hours and minutes, kept up to date. */
export const useNow = () => useSyncExternalStore(everyHalfMinute, nowToMinute);
