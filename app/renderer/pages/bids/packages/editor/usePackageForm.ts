/*
 * Keeps the state of one open bid package: the draft and price rows being typed, the version last
 * stored, and counters of edits. Typing goes through `edit`, the result of a save comes back
 * through `takeOver`, and the form itself tells whether unsaved work is left.
 */
import { useCallback, useState } from "react";
import type { BidPackage } from "../../../../core/records/bids";
import { useUnsavedWork } from "../../../../parts/useUnsavedWork";
import { useApp } from "../../../../state/useApp";
import { rowsFromSlotQuotes } from "../priceRows";
import { overNewerCopy } from "./newerCopy";
import { afterSave, type EditForm, isUnsaved, type PackageForm } from "./packageForm";

/** A package that is open on the page, with its lines. */
export function usePackageForm(opened: BidPackage, onDirtyChange: (dirty: boolean) => void) {
  const { quotes } = useApp();
  const [form, setForm] = useState((): PackageForm => {
    // Read once, when the editor mounts: later changes of `opened` or the quotes do not reset what
    // is typed.
    const stored = { draft: opened, rows: rowsFromSlotQuotes(opened.quotes, quotes) };
    return { ...stored, stored, edits: 0, savedEdits: 0 };
  });
  // Works on the current state, so two changes in one event both count.
  const edit: EditForm = useCallback(
    (change) => setForm((current) => ({ ...current, ...change(current), edits: current.edits + 1 })),
    [],
  );
  const set = useCallback(
    (fields: Partial<BidPackage>) => edit(({ draft }) => ({ draft: { ...draft, ...fields } })),
    [edit],
  );
  // Starts from the current form, since the user may have typed while the save ran. After a failed
  // save `saved` is absent.
  const takeOver = (pkg: BidPackage, saved?: PackageForm) => setForm((current) => afterSave(current, pkg, saved));
  const meetNewest = (pkg: BidPackage) => overNewerCopy(form, pkg, quotes);

  const isDirty = isUnsaved(form);
  useUnsavedWork(isDirty, onDirtyChange);
  return { form, isDirty, edit, set, takeOver, meetNewest, setForm };
}

export type PackageEditing = ReturnType<typeof usePackageForm>;
