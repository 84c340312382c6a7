import { auditUndoHint, buildAuditEntry, buildDeleteAuditEntry } from "../core/audit";
import { nowDateTime } from "../core/basics/dates";
import { type EntityRecord, SYNC_ENTITY_LABELS } from "../core/syncEntities";
import { assertUnchanged, countersOf, isToBeWritten } from "./recordEdits";
import { type AuditedEntity, RECORD_KINDS } from "./recordKinds";
import type { StoreContext } from "./storeContext";

interface SaveOptions<Stored> {
  /** The record as its form was opened with it, null for a new one: when it has changed since, nothing is saved. */
  base?: Stored | null;
  /** Why the record is changed; the log and the service keep it. */
  reason?: string;
  /** The service's version that the record builds on, where it is not the one that this device has seen. */
  version?: number;
  /** Tried again when another device was faster: the user need not know. */
  isRepeated?: boolean;
  /** Other computers come to the same id. */
  hasSharedId?: boolean;
  /** The last word on what is stored, next to the record that it replaces. */
  adjust?: (record: Stored, before: Stored | undefined) => Stored;
}

interface DeleteOptions<Stored> {
  reason?: string;
  /** Fails when the record has to stay. */
  check?: (stored: Stored | undefined) => void;
}

interface RecordChange<Stored> {
  /** The stored record itself when an earlier try has arrived after all: then only the log lacks something. */
  record: Stored;
  /** What the log says of it. */
  summary: string;
  reason?: string;
  /** Tried again when another device was faster: the user need not know. */
  isRepeated?: boolean;
}

/** The three ways in which an operation changes one record and notes it in the audit log. */
export function createAuditedRecords({ hub, toast, writer, auditedWrite, withRecord }: StoreContext) {
  /** Stores the record whole; the log tells which fields changed. */
  const save = <Entity extends AuditedEntity>(
    entity: Entity,
    given: EntityRecord<Entity>,
    {
      base,
      reason,
      version,
      isRepeated,
      hasSharedId,
      adjust = (record) => record,
    }: SaveOptions<EntityRecord<Entity>> = {},
  ): Promise<void> =>
    withRecord(given.id, async () => {
      const { audit, label, created } = RECORD_KINDS[entity];
      const before = hub.find(entity, given.id);
      const record = adjust({ ...given, updatedAt: nowDateTime(), ...countersOf(before) }, before);
      const about = { entity: audit, entityId: record.id, entityLabel: label(record) };
      const meta = buildAuditEntry({
        ...about,
        // Stored already, a new record comes from an earlier try that the log knows nothing of.
        before: base === null ? undefined : before,
        after: record,
        createSummary: created(record),
        reason,
      });
      const write = async () => {
        // Looked at last, since the approval of a draft may have taken a while.
        const stored = hub.find(entity, record.id);
        const madeFrom = base === undefined ? (before ?? null) : base;
        // Nobody else can have stored a record that is new here, with an id of its own.
        const earlier = base === null && !hasSharedId ? stored : writer.unanswered(entity, record.id);
        if (isToBeWritten(toast, entity, record, stored, madeFrom, earlier))
          await writer.writeEntity(entity, record, { reason, version, isRepeated });
      };
      await auditedWrite(meta, write, { list: entity, record, before, isForm: true });
    });

  /** Works out a change from the stored record; without one nothing is written. Fails when the record is gone. */
  const change = <Entity extends AuditedEntity>(
    entity: Entity,
    id: string,
    work: (stored: EntityRecord<Entity>) => RecordChange<EntityRecord<Entity>> | undefined,
  ): Promise<void> =>
    withRecord(id, async () => {
      const { audit, label } = RECORD_KINDS[entity];
      const before = hub.find(entity, id);
      if (!before) throw new Error(`${SYNC_ENTITY_LABELS[entity]}不存在，可能已被删除`);
      const changed = work(before);
      if (!changed) return;
      const { record, summary, reason, isRepeated } = changed;
      const about = { entity: audit, entityId: id, entityLabel: label(record) };
      const undo = auditUndoHint(audit, id, "update");
      const write = async () => {
        if (record === before) return;
        assertUnchanged(toast, entity, hub.find(entity, id), before);
        await writer.writeEntity(entity, record, { reason, isRepeated });
      };
      await auditedWrite({ action: "update", ...about, summary, undo }, write, { list: entity, record });
    });

  const remove = <Entity extends AuditedEntity>(
    entity: Entity,
    id: string,
    { reason, check }: DeleteOptions<EntityRecord<Entity>> = {},
  ): Promise<void> =>
    withRecord(id, async () => {
      const { audit, label, deleted } = RECORD_KINDS[entity];
      const stored = hub.find(entity, id);
      check?.(stored);
      const summary = [stored && deleted?.(stored), reason].filter(Boolean).join("；");
      const meta = buildDeleteAuditEntry(audit, id, stored ? label(stored) : id, summary);
      const write = () => writer.deleteEntity(entity, id, { reason });
      await auditedWrite(meta, write, { list: entity, record: stored ?? { id } });
    });

  return { save, change, remove };
}
