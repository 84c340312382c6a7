import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { AUDIT_DIFF_FIELDS } from "../core/auditFields";
import { haveBothChanged } from "../core/basics/sameFields";
import type { MoneyRecord } from "../core/countedMoney";
import { advisePaid, begunWith, followOthers, isPaidElsewhere, tellPaidElsewhere } from "../core/paidElsewhere";
import type { EntityRecord } from "../core/syncEntities";
import { describeOthers } from "../core/typedChanges";
import type { ListedEntity } from "../state/appState";
import { isAudited, RECORD_KINDS } from "../state/recordKinds";
import { useApp } from "../state/useApp";
import { useSaving } from "./useSaving";

interface Opened<Stored, Form> {
  /** Another one for each opening, as the dialog's `key`: the assistant may open something else in its place. */
  opening: number;
  form: Form;
  /** The record as it was when it was opened, to be handed in as `base`; null for a new one. */
  stored: Stored | null;
  /** The record as it was first sent: the answer may be lost, and others may have changed it since. */
  sent?: Form;
}

/** A record that is open in a dialog. */
export interface RecordEditor<Stored, Form = Stored> extends Opened<Stored, Form> {
  /** The same function always, as the lines of a record need it. */
  change: (next: (form: Form) => Form) => void;
  set: (fields: Partial<Form>) => void;
  /** After a failed save: takes over what others have changed in the record meanwhile. */
  reread: () => void;
  /** The message of a failed save, with what others have paid, and have put where something else was typed here. */
  tellOthers: (message: string) => string;
  close: () => void;
}

const asItIs = (record: unknown) => record as never;

/** The record that is being edited on a page. `toForm`, always the same function, adds what older records lack. */
export function useRecordEditor<Entity extends ListedEntity, Form extends EntityRecord<Entity> = EntityRecord<Entity>>(
  entity: Entity,
  toForm: (record: EntityRecord<Entity>) => Form = asItIs,
) {
  type Stored = EntityRecord<Entity>;
  const { latest, accounts } = useApp();
  const [opened, setOpened] = useState<Opened<Stored, Form> | null>(null);
  const openings = useRef(0);

  /** The same function always, as the rows of a list need it. */
  const open = useCallback(
    (record: Stored, stored: Stored | null = null) => {
      openings.current++;
      setOpened({ opening: openings.current, form: toForm(record), stored });
    },
    [toForm],
  );
  const change = useCallback(
    (next: (form: Form) => Form) => setOpened((current) => current && { ...current, form: next(current.form) }),
    [],
  );

  const tellReplaced = (form: Form, begun: Form, now: Form): string =>
    isAudited(entity) ? describeOthers(form, begun, now, AUDIT_DIFF_FIELDS[RECORD_KINDS[entity].audit]) : "";

  // Most of what a colleague does with a record touches nothing that is typed here: the first press can save it.
  const now = opened?.stored && latest(entity, opened.form.id);
  const followLive = useEffectEvent(() => {
    if (!opened?.stored || !now || now === opened.stored || opened.sent) return;
    const [begun, newest] = [toForm(opened.stored), toForm(now)];
    // What both have changed is told when it is saved, and so is money.
    if (isPaidElsewhere(begun, newest) || haveBothChanged(opened.form, begun, newest)) return;
    // It may have been closed since it was drawn.
    setOpened((current) =>
      current?.opening === opened.opening
        ? { ...current, stored: now, form: followOthers(current.form, begun, newest) }
        : current,
    );
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows the stored record alone.
  useEffect(() => followLive(), [now]);

  const editorOf = (shown: Opened<Stored, Form>): RecordEditor<Stored, Form> => {
    // A save may end after something else has been opened.
    const update = (next: (current: Opened<Stored, Form>) => Opened<Stored, Form> | null) =>
      setOpened((current) => (current?.opening === shown.opening ? next(current) : current));
    return {
      ...shown,
      change,
      set: (fields) => change((form) => ({ ...form, ...fields })),
      reread: () =>
        update((current) => {
          const { form, stored, sent } = current;
          const now = latest(entity, form.id);
          if (!now || now === stored) return { ...current, sent: sent ?? form };
          const newest = toForm(now);
          const begun = stored ? begunWith(toForm(stored), sent, newest) : (sent ?? form);
          return { ...current, stored: now, sent: undefined, form: followOthers(form, begun, newest) };
        }),
      tellOthers(message) {
        const { form, stored, sent } = shown;
        const now = latest(entity, form.id);
        if (!now || !stored) return message;
        const current = toForm(now);
        const opened = begunWith(toForm(stored), sent, current);
        const isPaid = isPaidElsewhere(opened, current);
        const paid = isPaid && tellPaidElsewhere(stored as MoneyRecord, now as MoneyRecord, accounts);
        const followed = followOthers(form, opened, current);
        const others = tellReplaced(followed, opened, current);
        return [message, paid && `${paid}，${advisePaid(form, opened, current)}`, others && `那边填的是：${others}`]
          .filter(Boolean)
          .join("；");
      },
      close: () => update(() => null),
    };
  };
  return { editor: opened && editorOf(opened), open };
}

/** Saves an opened record and closes its dialog; after a refusal the form holds what others have changed. */
export function useRecordSaving({
  reread,
  tellOthers,
  close,
}: Pick<RecordEditor<unknown>, "reread" | "tellOthers" | "close">) {
  const { toast } = useApp();
  const saving = useSaving();
  const saveRecord = async (work: () => Promise<unknown>, done: string) => {
    // Saved once more, the form replaces what its user has never seen.
    if (!(await saving.save(work, tellOthers))) return reread();
    toast(done);
    close();
  };
  return { saving, saveRecord };
}
