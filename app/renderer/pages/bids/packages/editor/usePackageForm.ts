import { useCallback, useEffect, useState } from "react";
import type { BidPackage } from "../../../../core/records/bids";
import { useApp } from "../../../../state/useApp";
import { rowsFromSlotQuotes } from "../priceRows";
import { afterSave, type EditForm, isUnsaved, type PackageForm } from "./packageForm";

/** A package that is open on the page, with its lines. */
export function usePackageForm(opened: BidPackage, onDirtyChange: (dirty: boolean) => void) {
  const { quotes } = useApp();
  const [form, setForm] = useState<PackageForm>(() => ({
    draft: opened,
    rows: rowsFromSlotQuotes(opened.quotes, quotes),
    edits: 0,
    savedEdits: 0,
  }));
  const edit: EditForm = useCallback(
    (change) => setForm((current) => ({ ...current, ...change(current), edits: current.edits + 1 })),
    [],
  );
  const set = useCallback(
    (fields: Partial<BidPackage>) => edit(({ draft }) => ({ draft: { ...draft, ...fields } })),
    [edit],
  );
  const takeOver = (stored: BidPackage, savedEdits?: number) =>
    setForm((current) => afterSave(current, stored, savedEdits));

  const isDirty = isUnsaved(form);
  useEffect(() => onDirtyChange(isDirty), [isDirty, onDirtyChange]);
  useEffect(() => () => onDirtyChange(false), [onDirtyChange]);
  return { form, isDirty, edit, set, takeOver };
}

export type PackageEditing = ReturnType<typeof usePackageForm>;
