import { getAllIds, getAllRecords, updateStore } from "./database";

/** The entries that this computer keeps. */
const AUDIT_LOG_KEEP = 5000;

/** Deletes the oldest entries of the audit log beyond the number to keep. */
export async function trimAuditLog(keep = AUDIT_LOG_KEEP): Promise<void> {
  if ((await getAllIds("auditLogs")).length <= keep) return;
  const entries = await getAllRecords("auditLogs");
  entries.sort((a, b) => a.at.localeCompare(b.at));
  await updateStore("auditLogs", (store) => {
    for (const { id } of entries.slice(0, entries.length - keep)) store.delete(id);
  });
}
