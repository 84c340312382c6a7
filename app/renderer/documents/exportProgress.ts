// How far the export that is being written has come. Pages hand their lists to many exports, and only the button that
// was pressed shows it.

let share: number | undefined;
const listeners = new Set<() => void>();

/** From 0 to 1; undefined while nothing long is written. */
export const readExportShare = () => share;

export function tellExportShare(now: number | undefined): void {
  share = now;
  for (const listener of listeners) listener();
}

export function subscribeToExport(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
