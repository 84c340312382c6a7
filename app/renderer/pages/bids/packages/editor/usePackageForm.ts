import { useCallback, useEffect, useState } from "react";
import type { BidPackage } from "../../../../core/records/bids";
import { useApp } from "../../../../state/useApp";
import { rowsFromSlotQuotes } from "../priceRows";
import { afterSave, type EditForm, isUnsaved, type PackageForm } from "./packageForm";

/** A package that is open on the page, with its lines. */
export function usePackageForm(opened: BidPackage, onDirtyChange: (dirty: boolean) => void) {
  const { quotes } = useApp();
  const read = (pkg: BidPackage): PackageForm => ({
    draft: pkg,
    rows: rowsFromSlotQuotes(pkg.quotes, quotes),
    edits: 0,
    savedEdits: 0,
  });
  const [form, setForm] = useState(() => read(opened));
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

  const load = (pkg: BidPackage) => setForm(read(pkg));

  const isDirty = isUnsaved(form);
  useEffect(() => onDirtyChange(isDirty), [isDirty, onDirtyChange]);
  useEffect(() => () => onDirtyChange(false), [onDirtyChange]);
  return { form, isDirty, edit, set, takeOver, load };
}

export type PackageEditing = ReturnType<typeof usePackageForm>;
