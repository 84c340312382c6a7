import { useEffect } from "react";
import type { PageProps } from "./navigation";

/** Has the user asked before leaving a page that would lose something. Once it is gone there is nothing left to lose. */
export function useUnsavedWork(isDirty: boolean, onDirtyChange: PageProps["onDirtyChange"], isKept = false): void {
  useEffect(() => onDirtyChange(isDirty, isKept), [isDirty, isKept, onDirtyChange]);
  useEffect(() => () => onDirtyChange(false), [onDirtyChange]);
}
