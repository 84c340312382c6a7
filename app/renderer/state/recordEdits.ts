import { canonicalJson } from "../core/basics/canonicalJson";
import { toNumber } from "../core/basics/numbers";
import type { SyncedRecord } from "../core/records/common";
import type { Order } from "../core/records/order";
import type { RecordData, SyncEntity } from "../core/records/sync";
import { type RefusalReason, RefusedChange } from "./refusedChange";
import type { ShowToast } from "./toasts";

/** Why a change cannot be made: what the user is told at once, and what the operation then fails with. */
type Refusal = { reason: RefusalReason; notice: string; failure: string };

/** What a shop calls a 单. */
const DOCUMENTS: readonly SyncEntity[] = ["orders", "purchases", "quotes"];

export const changedElsewhere = (entity: SyncEntity): Refusal => ({
  reason: "changed",
  notice: `另一台设备刚改过这${DOCUMENTS.includes(entity) ? "张单" : "条记录"}，已刷新为最新，请重新操作`,
  failure: "记录已被其它设备修改，请刷新后重试",
});

/** It holds an earlier try of this computer, and not what was typed since. */
const ARRIVED_BEFORE: Refusal = {
  reason: "arrived",
  notice: "刚才那次其实已经保存，已刷新为最新，请核对后重新操作",
  failure: "刚才那次其实已经保存，请核对后再保存",
};

/** The same of a payment or a refund: whoever does it again, as after any other refusal, books it twice. */
const MONEY_ARRIVED: Refusal = {
  reason: "arrived",
  notice: "刚才那笔钱其实已经登记好了，已刷新为最新，请核对",
  failure: "刚才那笔钱其实已经登记好了，请核对",
};

const moneyOf = ({ payments, refunds }: Partial<Order> = {}) => [...(payments ?? []), ...(refunds ?? [])];

/**
 * Why a change of `before` is refused where the record is `held` by now. `earlier` is what was sent last, without an answer:
 * its money may be there under what others have changed since.
 */
export function conflictOf(
  entity: SyncEntity,
  held: object | undefined,
  before?: object | null,
  earlier?: object,
): Refusal {
  const idsIn = (record: object | null | undefined) => new Set(moneyOf(record ?? {}).map(({ id }) => id));
  const [known, there] = [idsIn(before), idsIn(held)];
  const sent = entity === "orders" ? [...idsIn(earlier)].filter((id) => !known.has(id)) : [];
  if (sent.length > 0 && sent.every((id) => there.has(id))) return MONEY_ARRIVED;
  return isSameChange(earlier, held) ? ARRIVED_BEFORE : changedElsewhere(entity);
}

export const DELETED_ELSEWHERE: Refusal = {
  reason: "deleted",
  notice: "该记录已不存在，可能已在其它设备上删除",
  failure: "记录已不存在",
};

/** What is new here had arrived with an earlier try of this computer. Saved once more, it is entered anew. */
export const DELETED_SINCE: Refusal = {
  reason: "deleted",
  notice: "刚才那次其实已经保存，后来在另一台电脑上删除了",
  failure: "刚才那次其实已经保存，后来在另一台电脑上删除了。仍要记这一笔，请再点一次",
};

export function refuseChange(toast: ShowToast, { reason, notice, failure }: Refusal): never {
  toast(notice, "error");
  throw new RefusedChange(reason, failure);
}

/**
 * Fails when the stored record is no longer the one that an editor or a dialog was opened with: saving the whole
 * form would undo what came in meanwhile. Whoever opens a record for editing keeps it and hands it in as `base`.
 */
export function assertUnchanged(
  toast: ShowToast,
  entity: SyncEntity,
  stored: SyncedRecord | undefined,
  base: SyncedRecord | undefined,
): void {
  if (!base || stored === base) return;
  if (!stored) refuseChange(toast, DELETED_ELSEWHERE);
  if (!isSameForm(stored, base)) refuseChange(toast, changedElsewhere(entity));
}

/**
 * Whether a record that was made from `base`, null for a new one, still has to be written: not when it is stored just
 * like that, since an earlier try has arrived after all. Fails when something else has come in meanwhile. `earlier` is what
 * was sent last, without an answer.
 */
export function isToBeWritten(
  toast: ShowToast,
  entity: SyncEntity,
  record: SyncedRecord,
  stored: SyncedRecord | undefined,
  base: SyncedRecord | null,
  earlier?: object,
): boolean {
  if (base ? stored === base : !stored) return true;
  if (!stored) refuseChange(toast, DELETED_ELSEWHERE);
  if (base && isSameForm(stored, base)) return true;
  if (!isSameChange(record, stored)) refuseChange(toast, conflictOf(entity, stored, base, earlier));
  return false;
}

/**
 * Printing and exporting are counted by themselves, also while the record is open in a form: each with its last time, and
 * with a mark that tells the last one from another device's in the same second.
 */
const COUNTS = [
  ["printCount", "printedAt", "printMark"],
  ["exportCount", "exportedAt", "exportMark"],
] as const;

export const COUNTERS: readonly string[] = COUNTS.flat();

/** The newer copy with what has been printed and exported on `mine` since `base`; itself when that is nothing. */
export function countOn<Data extends RecordData>(theirs: Data, mine: RecordData, base: RecordData): Data {
  const counted = COUNTS.flatMap(([count, at, mark]) => {
    const more = toNumber(mine[count]) - toNumber(base[count]);
    return more > 0 ? [{ [count]: toNumber(theirs[count]) + more, [at]: mine[at], [mark]: mine[mark] }] : [];
  });
  return counted.length > 0 ? Object.assign({}, theirs, ...counted) : theirs;
}

/** They change with every save, also when nothing else does. */
const SERVICE_MARKS: readonly string[] = ["id", "version", "shopId"];

/** The counters of the stored record, which no form may set back. */
export const countersOf = (stored: object = {}): object =>
  Object.fromEntries(Object.entries(stored).filter(([field]) => COUNTERS.includes(field)));

/** Whether two copies of a record differ in nothing but what the service adds and these fields. */
export function isSameContent(one: object | undefined, other: object | undefined, ignored: readonly string[]): boolean {
  if (!one || !other) return false;
  const isCompared = ([field]: [string, unknown]) => !SERVICE_MARKS.includes(field) && !ignored.includes(field);
  const contentOf = (record: object) => canonicalJson(Object.fromEntries(Object.entries(record).filter(isCompared)));
  return contentOf(one) === contentOf(other);
}

/** `mine` without the changes since `base` that the newer copy has as well: an earlier try had arrived, and that builds on it. */
export const lackingOn = (theirs: RecordData, mine: RecordData, base: RecordData): RecordData =>
  Object.fromEntries(
    Object.entries(mine).map(([field, value]) => {
      const isThere = canonicalJson([value]) === canonicalJson([theirs[field]]);
      return [field, isThere ? base[field] : value];
    }),
  );

/**
 * Whether saving a form that was opened with `base` undoes nothing. An order that was approved meanwhile and taken back is
 * the same again but for its time: whoever is typing into it can save.
 */
const isSameForm = (stored: object, base: object) => isSameContent(stored, base, [...COUNTERS, "updatedAt"]);

/**
 * Whether the service holds just what was sent: the answer to an earlier try was lost, and nobody else has changed
 * the record. The times of the two tries differ.
 */
export const isSameChange = (sent: object | undefined, held: object | undefined) =>
  isSameContent(sent, held, ["createdAt", "updatedAt", "paidAt"]);
