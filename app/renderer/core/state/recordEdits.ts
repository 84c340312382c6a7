import { canonicalJson } from "../canonicalJson";
import type { SyncedRecord } from "../records/common";
import type { RecordData } from "../records/sync";

export const RECORD_CHANGED = "另一台设备刚改过这张单，已刷新为最新，请重新操作";

/**
 * Fails when the stored record is no longer the one that an editor or a dialog was opened with: saving the whole
 * form would undo what came in meanwhile. Whoever opens a record for editing keeps it and hands it in as `base`.
 */
export function assertUnchanged(stored: SyncedRecord | undefined, base: SyncedRecord | undefined): void {
  if (!base || stored === base) return;
  if (!stored) throw new Error("该记录已不存在，可能已在其它设备上删除");
  if (contentOf(stored) !== contentOf(base)) throw new Error(RECORD_CHANGED);
}

/** Printing and exporting are counted by themselves, also while the record is open in a form. */
const COUNTERS: readonly string[] = ["printCount", "printedAt", "exportCount", "exportedAt"];

/** The service's marks change with every save, also when nothing else does. */
const NOT_EDITED = new Set(["version", "shopId", ...COUNTERS]);

const contentOf = (record: object) =>
  canonicalJson(Object.fromEntries(Object.entries(record).filter(([field]) => !NOT_EDITED.has(field))));

/** The counters of the stored record, which no form may set back. */
export const countersOf = (stored: object = {}): object =>
  Object.fromEntries(Object.entries(stored).filter(([field]) => COUNTERS.includes(field)));

/**
 * Whether the service holds just what was sent: the answer to an earlier try was lost, and nobody else has changed
 * the record. The times of the two tries differ.
 */
export function isSameChange(sent: RecordData | undefined, held: RecordData | undefined): boolean {
  if (!sent || !held) return false;
  const [mine, theirs] = [sent, held].map((data) => {
    const { id: _, version: __, shopId: ___, createdAt: ____, updatedAt: _____, ...content } = data;
    return canonicalJson(content);
  });
  return mine === theirs;
}
