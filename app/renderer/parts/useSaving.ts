import { useRef, useState } from "react";
import { failureText, hasArrivedBefore, isOvertaken, RefusedChange } from "../state/refusedChange";
import { useApp } from "../state/useApp";
import { showRefusal } from "../ui/goToNamedField";
import { useFocusBack } from "../ui/useFocusBack";

export interface Saving {
  isSaving: boolean;
  /** Why the last try failed; empty from the next one on. */
  failure: string;
  /**
   * Does the work unless something is being saved already, and tells the user why it failed. The answer says whether it
   * went well; work that answers false was given up by the user.
   */
  save(work: () => Promise<unknown>, failed?: (message: string) => string): Promise<boolean>;
  /** Tells what has to be put right first, and leads to the field that the words name. */
  refuse(reason: string): void;
}

/** Runs one save of a form or dialog at a time. */
export function useSaving(): Saving {
  const { toast } = useApp();
  const [isSaving, setSaving] = useState(false);
  const [failure, setFailure] = useState("");
  const rememberFocus = useFocusBack(isSaving);
  // Two presses may come before anything is drawn anew.
  const isRunning = useRef(false);

  const save: Saving["save"] = async (work, failed = (message) => message) => {
    if (isRunning.current) return false;
    isRunning.current = true;
    rememberFocus();
    setSaving(true);
    setFailure("");
    try {
      return (await work()) !== false;
    } catch (error) {
      // The form holds the newest record by now: nobody has to refresh anything.
      const isElsewhere = isOvertaken(error) && !hasArrivedBefore(error);
      // What has arrived did not fail.
      const told = hasArrivedBefore(error) ? undefined : failed;
      const message = isElsewhere ? failed("刚在另一台设备上改过，请核对后再保存") : failureText(error, told);
      setFailure(message);
      if (!(error instanceof RefusedChange)) toast(message, "error");
      return false;
    } finally {
      isRunning.current = false;
      setSaving(false);
    }
  };
  const refuse = (reason: string) => {
    toast(reason, "error");
    setFailure("");
    showRefusal(reason);
  };
  return { isSaving, failure, save, refuse };
}
