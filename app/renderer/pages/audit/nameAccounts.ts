import { withAccountNames } from "../../core/accounts";
import type { AuditEntry } from "../../core/records/audit";
import type { Account } from "../../core/records/money";

/** Whoever reads the log knows money accounts by name. */
export function nameAccounts(
  entries: readonly AuditEntry[],
  accounts: readonly Pick<Account, "id" | "name">[],
): readonly AuditEntry[] {
  const read = (text: string) => withAccountNames(text, accounts);
  return entries.map((entry) => {
    const summary = read(entry.summary ?? "");
    if (summary === (entry.summary ?? "")) return entry;
    const changes = entry.changes?.map(({ label, from, to }) => ({ label, from: read(from), to: read(to) }));
    return { ...entry, summary, ...(changes && { changes }) };
  });
}
