import { useState } from "react";
import type { PriceBook } from "../../../core/pricing/priceBook";
import { bpToPercentText } from "../../../core/pricing/priceTexts";
import { Button } from "../../../ui/Button";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import type { Column } from "../../../ui/table/DataTable";

/** What each part of the editor gets. */
export interface PartProps {
  book: PriceBook;
  edit: (edit: (book: PriceBook) => PriceBook) => void;
}

interface Entry {
  id: string;
  name: string;
  active: boolean;
  lossRateBp?: number;
}

/** Puts the entry in the place of the one with its id. */
export const replaceEntry = <Kept extends Entry>(entries: readonly Kept[], entry: Kept) =>
  entries.map((old) => (old.id === entry.id ? entry : old));

export const switchColumn = <Kept extends Entry>(save: (entry: Kept) => void): Column<Kept> => ({
  title: "启用",
  width: 4.5,
  cell: (entry) => (
    <input
      type="checkbox"
      aria-label={`启用 ${entry.name}`}
      checked={entry.active}
      onChange={({ target }) => save({ ...entry, active: target.checked })}
    />
  ),
});

export const lossColumn: Column<Entry> = {
  title: "损耗",
  kind: "number",
  width: 5,
  cell: ({ lossRateBp }) =>
    lossRateBp === undefined ? <span className="muted">默认</span> : `${bpToPercentText(lossRateBp)}%`,
};

interface EntryActions<Kept> {
  onEdit: (entry: Kept) => void;
  onDelete: (entry: Kept) => void;
  /** The book cannot do without this one. */
  isLast?: boolean;
}

export const actionsColumn = <Kept extends Entry>({ onEdit, onDelete, isLast }: EntryActions<Kept>): Column<Kept> => ({
  title: "操作",
  kind: "actions",
  width: 9,
  cell: (entry) => (
    <>
      <Button onClick={() => onEdit(entry)}>编辑</Button>
      <Button
        className="remove"
        disabled={isLast}
        title={isLast ? "至少保留一条规则" : undefined}
        onClick={() => onDelete(entry)}
      >
        删除
      </Button>
    </>
  ),
});

/** The entry that is being edited or deleted; at most one at a time. */
export function useChosenEntry<Kept extends Entry>(entries: readonly Kept[]) {
  const [choice, setChoice] = useState<{ id: string; act: "edit" | "delete" }>();
  const entry = entries.find(({ id }) => id === choice?.id);
  return {
    edited: choice?.act === "edit" ? entry : undefined,
    deleted: choice?.act === "delete" ? entry : undefined,
    onEdit: ({ id }: { id: string }) => setChoice({ id, act: "edit" }),
    onDelete: ({ id }: { id: string }) => setChoice({ id, act: "delete" }),
    release: () => setChoice(undefined),
  };
}

interface DeleteEntryDialogProps {
  title: string;
  name: string;
  /** What comes of it. */
  note: string;
  onDelete: () => void;
  onClose: () => void;
}

export const DeleteEntryDialog = ({ title, name, note, onDelete, onClose }: DeleteEntryDialogProps) => (
  <ConfirmDialog
    danger
    title={title}
    message={`确定从草稿里删除「${name}」？${note}`}
    confirmText="删除"
    onCancel={onClose}
    onConfirm={() => {
      onDelete();
      onClose();
    }}
  />
);
