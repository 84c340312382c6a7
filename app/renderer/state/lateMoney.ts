import { getShopId } from "../cloud/session";
import { datePart, nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { backdatedPayout, dayOf, lateMoney, type MoneyRecord, tellSums, timeOfCount } from "../core/countedMoney";
import { refuseOtherMoney } from "../core/movedMoney";
import type { AuditEntry } from "../core/records/audit";
import type { DateTimeText } from "../core/records/common";
import type { Account } from "../core/records/money";
import type { OutboxOp, SyncEntity, SyncIssue } from "../core/records/sync";
import type { AppState } from "./appState";
import { RECORD_KINDS } from "./recordKinds";
import type { StateHub } from "./stateHub";

const MONEY_ENTITIES = ["orders", "purchases", "expenses", "incomes", "prepays"] as const;

/** Why staff may not upload what they changed offline, though they could make it: the owner had counted that money meanwhile. */
export function refuseSinceCount(
  { currentUser: user, accounts }: Pick<AppState, "currentUser" | "accounts">,
  { entity, base, data, at, authors }: OutboxOp,
): string {
  const isOwn = authors?.at(-1)?.id === user?.id;
  if (!base || !isOwn || !MONEY_ENTITIES.some((one) => one === entity)) return "";
  const counted = accounts.filter((account) => timeOfCount(account) <= at);
  const [stored, changed] = [base, data] as unknown as [MoneyRecord, MoneyRecord | undefined];
  return refuseOtherMoney(stored, changed, { user, today: datePart(at), accounts: counted });
}

/** Whether that would be so if the owner had just counted everything: only who follows the shop knows. */
export function dependsOnCounts({ currentUser, accounts }: Parameters<typeof refuseSinceCount>[0], op: OutboxOp) {
  const count = { openingDate: datePart(op.at), countedAt: op.at, updatedAt: op.at };
  return refuseSinceCount({ currentUser, accounts: accounts.map((account) => ({ ...account, ...count })) }, op) !== "";
}

type Incoming = ReadonlyMap<SyncEntity, ReadonlyMap<string, unknown>>;

/**
 * Looks for money that another computer took before a count, without a line, and that comes in only now. Where it lay there
 * already it is twice in the balance: the owner knows. The same of what was deleted there. Call it before the lists take the
 * records, and its result afterwards. `accounts` are those that were here before all that came in with the records: a count
 * among that may be the earlier news.
 */
export function createLateWatch(hub: StateHub) {
  const issueOf = (entity: (typeof MONEY_ENTITIES)[number], record: MoneyRecord, message: string): SyncIssue => {
    const label = RECORD_KINDS[entity].label(record as never);
    const about = { entity, recordId: record.id, label, shopId: getShopId() };
    return { id: newId("issue"), at: nowDateTime(), ...about, reason: "late", message };
  };
  /** What was deleted elsewhere. When, only the log tells, and its line may come with a later page. */
  const deleted = new Map<string, (at: DateTimeText) => SyncIssue[]>();

  return (incoming: Incoming, accounts: readonly Account[]): (() => SyncIssue[]) => {
    const tell = (before?: MoneyRecord, after?: MoneyRecord, at?: DateTimeText) =>
      tellSums(lateMoney(before, after, accounts, at), accounts);
    /** Staff may pay a bill of last month from a drawer that was counted since: the pages of this month don't show it. */
    const tellBackdated = (record: MoneyRecord) => {
      const { currentUser: user } = hub.state;
      if (user?.role !== "owner" || record.operatorId === user.id) return "";
      const paid = tellSums(backdatedPayout(record, accounts), accounts);
      return paid && `${record.operatorName}记在 ${dayOf(record)}，${paid}`;
    };
    const held = MONEY_ENTITIES.flatMap((entity) =>
      [...(incoming.get(entity)?.keys() ?? [])].map((id) => ({ entity, id, before: hub.find(entity, id) })),
    );
    return () => {
      const changes = held.flatMap(({ entity, id, before }) => {
        const record: MoneyRecord | undefined = hub.find(entity, id);
        if (before && !record) {
          deleted.set(id, (at) => {
            const message = tell(before, undefined, at);
            return message ? [issueOf(entity, before, `已删除，${message}`)] : [];
          });
        }
        const message = record ? tell(before, record) || (before ? "" : tellBackdated(record)) : "";
        return record && message ? [issueOf(entity, record, message)] : [];
      });
      const log = [...(incoming.get("audit_logs")?.values() ?? [])] as (AuditEntry | undefined)[];
      const deletions = log.flatMap((entry) => {
        const find = entry?.action === "delete" ? deleted.get(entry.entityId) : undefined;
        if (!entry || !find) return [];
        deleted.delete(entry.entityId);
        return find(entry.at);
      });
      return [...changes, ...deletions];
    };
  };
}
