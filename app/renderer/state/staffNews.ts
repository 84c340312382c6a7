import { getShopId } from "../cloud/session";
import { newId } from "../core/basics/ids";
import type { AuditEntry } from "../core/records/audit";
import type { SyncChange, SyncIssue } from "../core/records/sync";
import type { User } from "../core/records/user";
import { SYNC_ENTITY_STORES } from "../core/syncEntities";
import { getRecord } from "../local/database";
import { type AuditedEntity, RECORD_KINDS } from "./recordKinds";
import { isHeldEntry } from "./uploadOutcome";

const KINDS = Object.keys(RECORD_KINDS) as AuditedEntity[];

/** What the log tells the owner of staff's offline work, wherever that was. What this computer has told already is here. */
export async function findStaffNews(user: User | null, changes: readonly SyncChange[]): Promise<SyncIssue[]> {
  if (user?.role !== "owner") return [];
  const issues: SyncIssue[] = [];
  for (const { entity: list, data } of changes) {
    const entry = data as AuditEntry | undefined;
    if (list !== "audit_logs" || !entry?.forOwner || (await getRecord("auditLogs", entry.id))) continue;
    const entity: SyncIssue["entity"] = KINDS.find((kind) => RECORD_KINDS[kind].audit === entry.entity) ?? "audit_logs";
    const { entityId: recordId, entityLabel: label } = entry;
    const isAwaited = isHeldEntry(entry) && !(await getRecord(SYNC_ENTITY_STORES[entity], recordId));
    if (isAwaited && changes.some((change) => change.entity === entity && change.id === recordId)) continue;
    const about = { entity, recordId, label, shopId: getShopId(), ...(isAwaited && { isAwaited }) };
    issues.push({ ...about, id: newId("issue"), at: entry.at, reason: "staff", message: entry.forOwner });
  }
  return issues;
}
