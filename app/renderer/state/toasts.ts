import { newId } from "../core/basics/ids";
import type { ToastType } from "../core/basics/toast";
import type { StateHub } from "./stateHub";

const VISIBLE_MS = 2600;
/** A long notice stays until it can have been read. */
const MS_PER_CHARACTER = 120;
const MOST_VISIBLE = 4;
const REPEAT_MS = 1000;

export type ShowToast = (text: string, type?: ToastType) => void;

/** Short notices above everything else. Error texts also go to `reportError`, repeated ones included. */
export function createToasts(hub: StateHub, reportError: (text: string) => void) {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  let last = { text: "", at: 0 };

  const dismissToast = (id: string) => {
    clearTimeout(timers.get(id));
    timers.delete(id);
    hub.set({ toasts: hub.state.toasts.filter((toast) => toast.id !== id) });
  };

  const toast: ShowToast = (text, type = "success") => {
    if (type === "error") reportError(text);
    // Not the time of day: set back, it would hide repeated notices until it has caught up.
    const now = performance.now();
    if (text.trim() === last.text && now - last.at < REPEAT_MS) return;
    last = { text: text.trim(), at: now };
    const id = newId("toast");
    const toasts = [...hub.state.toasts, { id, type, text }];
    for (const { id: old } of toasts.slice(0, -MOST_VISIBLE)) {
      clearTimeout(timers.get(old));
      timers.delete(old);
    }
    hub.set({ toasts: toasts.slice(-MOST_VISIBLE) });
    timers.set(
      id,
      setTimeout(() => dismissToast(id), Math.max(VISIBLE_MS, text.length * MS_PER_CHARACTER)),
    );
  };

  return { toast, dismissToast };
}
