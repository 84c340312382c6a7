import { useState } from "react";
import { useApp } from "../../core/state/useApp";

/** Runs one save of a dialog at a time and tells the user why it failed. The answer says whether it went well. */
export function useSaving() {
  const { toast } = useApp();
  const [isSaving, setSaving] = useState(false);
  const save = async (work: () => Promise<void>, failed = (message: string) => message): Promise<boolean> => {
    setSaving(true);
    try {
      await work();
      return true;
    } catch (error) {
      toast(failed(error instanceof Error ? error.message : String(error)), "error");
      return false;
    } finally {
      setSaving(false);
    }
  };
  return { isSaving, save };
}
