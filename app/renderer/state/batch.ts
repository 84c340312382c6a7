import { CloudError, isOutcomeUnknown, isUnanswered } from "../cloud/cloudError";
import { pushOps } from "../cloud/serverOperations";
import { assertSession, currentSession } from "../cloud/session";
import { portionsOf } from "../core/basics/portions";
import { messageOf } from "../core/basics/texts";
import { splitRollbackResults } from "../core/importRollback";
import type { StoredRecord } from "../core/records/common";
import type { RecordData, SyncOp, SyncOpResult } from "../core/records/sync";
import { type EntityRecord, MERGE_ENTITIES, SYNC_ENTITY_STORES } from "../core/syncEntities";
import { putRecords, updateStore } from "../local/database";
import { ENTITY_LISTS, type ListedEntity } from "./appState";
import { mergeRecords, removeRecords } from "./lists";
import { isSameChange, isToBeWritten } from "./recordEdits";
import { withRecords } from "./recordLocks";
import type { StoreContext } from "./storeContext";

/** What became of one record of a batch: the service's answer, or the reason why there was none. */
export type BatchAnswer = Omit<SyncOpResult, "id"> & { message?: string };

const TAKEN: BatchAnswer = { status: "ok" };
const UNANSWERED: BatchAnswer = { status: "空结果" };

const DELETES_PER_PUSH = 100;

const recordsPerPush = (entity: ListedEntity) => MERGE_ENTITIES.find((row) => row.entity === entity)?.chunk ?? 50;

export type Batch = ReturnType<typeof beginBatch>;

/**
 * Begins a run over many records; `task` is the user's word for it. This computer's own ledger takes them all at
 * once, the service so many in each push, and offline they are queued. What was taken is in the lists, also when the
 * run fails later. It fails as soon as the service no longer answers or another shop is opened.
 */
export function beginBatch({ hub, toast, versions, writer, withRecord }: StoreContext, task: string) {
  const session = currentSession();
  const isLocal = hub.state.mode === "local";

  const chunksOf = <Item>(items: readonly Item[], size: number) =>
    portionsOf(items, isLocal ? Math.max(1, items.length) : size);

  const push = async (ops: SyncOp[]): Promise<BatchAnswer[]> => {
    assertSession(session);
    if (hub.state.offline) {
      await writer.assertOfflineWindow();
      await writer.queue(...ops);
      return ops.map(({ version }) => ({ status: "ok", version }));
    }
    try {
      const { results } = await pushOps(ops);
      return ops.map((_, index) => results[index] ?? UNANSWERED);
    } catch (error) {
      if (!isUnanswered(error)) throw error;
      throw new CloudError(0, "offline_read_only", `网络已断开，${task}未完成；联网后可继续`);
    }
  };

  // A store holds records of its own kind, which the types cannot follow through the table.
  const store = (entity: ListedEntity, records: StoredRecord[]) =>
    putRecords(SYNC_ENTITY_STORES[entity], records as never[]);

  /** Takes over what the service has accepted. */
  const adopt = async (entity: ListedEntity, ops: SyncOp[], answers: BatchAnswer[]) => {
    const name = SYNC_ENTITY_STORES[entity];
    const taken = ops.flatMap(({ id, data: sent }, index) => {
      const { status, data = sent, version = 0 } = answers[index] ?? UNANSWERED;
      // A pull may have brought a newer copy meanwhile.
      return status === "ok" && versions.seen(name, id) <= version ? [{ ...data, id, version }] : [];
    });
    for (const { id, version } of taken) versions.set(name, id, version);
    hub.updateList(entity, (list) => mergeRecords(list, taken));
    // What cannot be kept here now comes again with the next pull.
    await store(entity, taken).catch((error) => console.error("[mirror]", error));
  };

  const write = async <Entity extends ListedEntity>(
    entity: Entity,
    records: readonly EntityRecord<Entity>[],
    version?: number,
    tries = 3,
  ): Promise<BatchAnswer[]> => {
    assertSession(session);
    if (records.length === 0) return [];
    const contents = records.map(({ version: _, ...content }) => content as StoredRecord & RecordData);
    if (isLocal) {
      await store(entity, contents);
      assertSession(session);
      hub.updateList(entity, (list) => mergeRecords(list, contents));
      return records.map(() => TAKEN);
    }
    // What is in no list is new to the service, also when it once had a record of that id.
    const listed = new Set(hub.state[ENTITY_LISTS[entity]].map(({ id }) => id));
    const baseOf = async (id: string) =>
      version ?? (listed.has(id) ? versions.known(SYNC_ENTITY_STORES[entity], id) : 0);
    const ops = await Promise.all(
      contents.map(async (data): Promise<SyncOp> => {
        return { entity, id: data.id, op: "upsert", version: await baseOf(data.id), data };
      }),
    );
    try {
      const answers = await push(ops);
      await adopt(entity, ops, answers);
      return answers;
    } catch (error) {
      if (error instanceof CloudError && error.isNetwork) throw error;
      const isFinal = tries === 1 || !isOutcomeUnknown(error);
      if (records.length === 1 && isFinal) return [{ status: "", message: messageOf(error) }];
      // One bad record makes the service refuse the whole push: alone, the others pass. What may have arrived is sent
      // once more, and the answer tells.
      const answers: BatchAnswer[] = [];
      for (const [index, record] of records.entries()) {
        // Against the same version: another device may have changed the record since the first try.
        answers.push(...(await write(entity, [record], ops[index]?.version, tries - 1)));
      }
      return answers;
    }
  };

  /** A conflict brings the service's own copy. */
  const adoptConflict = async (entity: ListedEntity, id: string, { status, data, version = 0 }: BatchAnswer) => {
    if (status === "conflict" && data) await writer.adoptServerCopy(entity, id, data, version);
  };

  /** Writes new records and tells of each what became of it. None replaces a record that the service has already. */
  const add = async <Entity extends ListedEntity>(
    entity: Entity,
    records: readonly EntityRecord<Entity>[],
    tell: (record: EntityRecord<Entity>, answer: BatchAnswer) => void,
  ) => {
    for (const chunk of chunksOf(records, recordsPerPush(entity))) {
      const answers = await write(entity, chunk, 0);
      for (const [index, record] of chunk.entries()) {
        const answer = answers[index] ?? UNANSWERED;
        await adoptConflict(entity, record.id, answer);
        // The answer to an earlier try was lost.
        const { version: _, ...sent } = record;
        tell(record, isSameChange(sent as RecordData, answer.data) ? { ...answer, status: "ok" } : answer);
      }
    }
  };

  /**
   * Works out each record anew from the stored one and writes it; nothing leaves it as it is. The first that is
   * refused ends the run as it would end a save of its own.
   */
  const change = async <Entity extends ListedEntity>(
    entity: Entity,
    ids: readonly string[],
    work: (id: string, stored: EntityRecord<Entity> | undefined) => EntityRecord<Entity> | undefined,
  ) => {
    for (const chunk of chunksOf([...new Set(ids)], recordsPerPush(entity))) {
      await withRecords(withRecord, chunk, async () => {
        const list: readonly StoredRecord[] = hub.state[ENTITY_LISTS[entity]];
        const stored = new Map(list.map((record) => [record.id, record as EntityRecord<Entity>]));
        const changed = chunk.flatMap((id) => work(id, stored.get(id)) ?? []);
        const answers = await write(entity, changed);
        for (const [index, record] of changed.entries()) {
          if (answers[index]?.status === "ok") continue;
          // Sent alone it passes after all, or the user learns what is wrong.
          const held = hub.find(entity, record.id);
          if (!isToBeWritten(toast, entity, record, held, stored.get(record.id) ?? null)) continue;
          await writer.writeEntity(entity, record, stored.has(record.id) ? {} : { version: 0 });
        }
      });
    }
  };

  /** Deletes records and gives those that the service kept. */
  const remove = async (entity: ListedEntity, ids: readonly string[], reason: string) => {
    const store = SYNC_ENTITY_STORES[entity];
    const retained: ReturnType<typeof splitRollbackResults>["retained"] = [];
    for (const chunk of chunksOf(ids, DELETES_PER_PUSH)) {
      await withRecords(withRecord, chunk, async () => {
        const ops = chunk.map(async (id): Promise<SyncOp> => {
          return { entity, id, op: "delete", version: isLocal ? 0 : await versions.known(store, id), reason };
        });
        const records = await Promise.all(ops);
        const answers = isLocal ? chunk.map(() => TAKEN) : await push(records);
        const split = splitRollbackResults(entity, records, answers);
        await updateStore(store, (writable) => {
          for (const id of split.deletedIds) writable.delete(id);
        });
        for (const id of split.deletedIds) versions.set(store, id, 0);
        hub.updateList(entity, (list) => removeRecords(list, new Set(split.deletedIds)));
        for (const [index, id] of chunk.entries()) await adoptConflict(entity, id, answers[index] ?? UNANSWERED);
        retained.push(...split.retained);
      });
    }
    return retained;
  };

  return { add, change, remove };
}
