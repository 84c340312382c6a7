import { missingAccountName } from "../../core/accounts";
import type { AuditEntry } from "../../core/records/audit";
import type { Account } from "../../core/records/money";

const ACCOUNT_IDS = /\bacc_\w+/g;

/** Entries keep the ids of money accounts, which may be renamed; whoever reads the log knows them by name. */
export function nameAccounts(
  entries: readonly AuditEntry[],
  accounts: readonly Pick<Account, "id" | "name">[],
): readonly AuditEntry[] {
  const names = new Map(accounts.map(({ id, name }) => [id, name]));
  const read = (text: string) => text.replace(ACCOUNT_IDS, (id) => names.get(id) ?? missingAccountName(id));
  return entries.map((entry) => {
    const summary = read(entry.summary ?? "");
    if (summary === (entry.summary ?? "")) return entry;
    const changes = entry.changes?.map(({ label, from, to }) => ({ label, from: read(from), to: read(to) }));
    return { ...entry, summary, ...(changes && { changes }) };
  });
}
