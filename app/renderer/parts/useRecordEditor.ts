import { useCallback, useRef, useState } from "react";
import { keepTyped } from "../core/sameFields";
import type { EntityRecord } from "../core/syncEntities";
import type { ListedEntity } from "../state/appState";
import { useApp } from "../state/useApp";

interface OpenEditor<Stored> {
  /** Another one for each opening, as the editor's `key`: the assistant may open something else in its place. */
  opening: number;
  form: Stored;
  /** The record as it was when it was opened, to be handed in as `base`; null for a new one. */
  stored: Stored | null;
}

/** The record that is being edited on a page. */
export function useRecordEditor<Entity extends ListedEntity>(entity: Entity) {
  type Stored = EntityRecord<Entity>;
  const { latest } = useApp();
  const [editor, setEditor] = useState<OpenEditor<Stored> | null>(null);
  const openings = useRef(0);

  // A save may end after something else has been opened.
  const update = (next: (current: OpenEditor<Stored>) => OpenEditor<Stored> | null) =>
    setEditor((current) => (current && current.opening === editor?.opening ? next(current) : current));

  return {
    editor,
    /** The same function always, as the rows of a list need it. */
    open: useCallback((form: Stored, stored: Stored | null = null) => {
      openings.current++;
      setEditor({ opening: openings.current, form, stored });
    }, []),
    /** The same function always, as the lines of a record need it. */
    change: useCallback(
      (next: (form: Stored) => Stored) => setEditor((current) => current && { ...current, form: next(current.form) }),
      [],
    ),
    /** After a failed save: takes over what others have changed in the record meanwhile. */
    reread: () =>
      update((current) => {
        const { form, stored } = current;
        const now = latest(entity, form.id);
        if (!now || now === stored) return current;
        return { ...current, stored: now, form: stored ? keepTyped(form, stored, now) : form };
      }),
    close: () => update(() => null),
  };
}

export type RecordEditor<Entity extends ListedEntity> = ReturnType<typeof useRecordEditor<Entity>>;
