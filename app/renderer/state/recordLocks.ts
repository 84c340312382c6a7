import { assertSession, currentSession } from "../cloud/session";

/**
 * Runs the work on a record after all earlier work on the same record has ended. It fails when another sign-in has
 * begun by then: the record would end up in the next shop.
 */
export type WithRecord = <Result>(recordId: string, work: () => Promise<Result>) => Promise<Result>;

/**
 * An operation reads a record, changes it and stores it whole. Two of them at once on one record, such as a double
 * click, would each build on the same old copy and the second would undo the first.
 */
export function createRecordLocks(): WithRecord {
  const last = new Map<string, Promise<unknown>>();
  return async (recordId, work) => {
    const session = currentSession();
    const start = () => {
      assertSession(session);
      return work();
    };
    const running = (last.get(recordId) ?? Promise.resolve()).then(start, start);
    const settled = running.catch(() => {});
    last.set(recordId, settled);
    try {
      return await running;
    } finally {
      if (last.get(recordId) === settled) last.delete(recordId);
    }
  };
}

/** Runs the work on many records after all earlier work on any of them. */
export async function withRecords<Result>(
  withRecord: WithRecord,
  recordIds: readonly string[],
  work: () => Promise<Result>,
): Promise<Result> {
  let release = () => {};
  const finished = new Promise<void>((resolve) => {
    release = resolve;
  });
  // All are asked for in the same moment, so two such runs can never wait for each other.
  const held = [...new Set(recordIds)].map(
    (id) =>
      new Promise<void>((resolve, reject) => {
        withRecord(id, () => {
          resolve();
          return finished;
        }).catch(reject);
      }),
  );
  try {
    await Promise.all(held);
    return await work();
  } finally {
    release();
  }
}
