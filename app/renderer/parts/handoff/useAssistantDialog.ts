import { useEffect } from "react";
import { noteTypedDialog } from "./pageStores";

/** Tells the assistant whether something is typed in the open dialog, under the name by which the page calls it. */
export function useAssistantDialog(kind: string, isTyped: boolean): void {
  useEffect(() => {
    if (!isTyped) return;
    noteTypedDialog(kind);
    return () => noteTypedDialog("");
  }, [kind, isTyped]);
}
