import { useState } from "react";
import { messageOf } from "../core/texts";
import { useApp } from "../state/useApp";

/**
 * Runs one save of a dialog at a time and tells the user why it failed. The answer says whether it went well; work
 * that answers false was given up by the user.
 */
export function useSaving() {
  const { toast } = useApp();
  const [isSaving, setSaving] = useState(false);
  const save = async (work: () => Promise<unknown>, failed = (message: string) => message): Promise<boolean> => {
    setSaving(true);
    try {
      return (await work()) !== false;
    } catch (error) {
      toast(failed(messageOf(error)), "error");
      return false;
    } finally {
      setSaving(false);
    }
  };
  return { isSaving, save };
}
