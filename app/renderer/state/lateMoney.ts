import { getShopId } from "../cloud/session";
import { datePart, nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import {
  backdatedPayout,
  dayOf,
  findCountedChange,
  lateMoney,
  type MoneyRecord,
  tellSums,
  timeOfCount,
} from "../core/countedMoney";
import { refuseOtherMoney } from "../core/movedMoney";
import type { AuditEntry } from "../core/records/audit";
import type { Money } from "../core/records/common";
import type { Account } from "../core/records/money";
import type { OutboxOp, SyncEntity, SyncIssue } from "../core/records/sync";
import type { AppState } from "./appState";
import { RECORD_KINDS } from "./recordKinds";
import type { StateHub } from "./stateHub";

const MONEY_ENTITIES = ["orders", "purchases", "expenses", "incomes", "prepays"] as const;

/** Why nobody may upload what staff changed offline, though they could make it: the owner had counted that money meanwhile. */
export function refuseSinceCount(
  { accounts, prepays }: Pick<AppState, "accounts" | "prepays">,
  { entity, base, data, at, authors = [] }: OutboxOp,
): string {
  if (!MONEY_ENTITIES.some((one) => one === entity)) return "";
  // A wrong movement of prepaid money is taken back by a new one.
  const reversed = data?.reverses ? prepays.find(({ id }) => id === data.reverses) : undefined;
  const stored = (base as MoneyRecord | undefined) ?? reversed;
  if (!stored) return "";
  const changed = base && (data as MoneyRecord | undefined);
  const counted = accounts.filter((account) => timeOfCount(account) <= at);
  // Older versions note no role. One who may make the whole change is enough.
  const refusals = authors.map(({ id, role = "owner" }) =>
    refuseOtherMoney(stored, changed, { user: { id, role }, today: datePart(at), accounts: counted }),
  );
  return refusals.every(Boolean) ? (refusals.at(-1) ?? "") : "";
}

/** Whether that would be so if the owner had just counted everything: only who follows the shop knows. */
export function dependsOnCounts({ accounts, prepays }: Parameters<typeof refuseSinceCount>[0], op: OutboxOp) {
  const count = { openingDate: datePart(op.at), countedAt: op.at, updatedAt: op.at };
  return refuseSinceCount({ accounts: accounts.map((account) => ({ ...account, ...count })), prepays }, op) !== "";
}

/** Whether every balance that late money has changed was counted again since it was told. */
export const isCountedSince = ({ at, accountIds = [] }: SyncIssue, accounts: readonly Account[]) =>
  accountIds.length > 0 &&
  accountIds.every((id) => accounts.some((account) => account.id === id && timeOfCount(account) > at));

type Incoming = ReadonlyMap<SyncEntity, ReadonlyMap<string, unknown>>;

/**
 * Looks for what others did to balances that were counted, and the owner would not see. Money that was taken before a count,
 * without a line, and comes in only now: where it lay there already it is twice in the balance. The same of what was deleted.
 * And what staff enter or correct since, under a day before the count. Call it before the lists take the records, and its
 * result afterwards. `accounts` are those that were here before all that came in with the records: a count among that may be
 * the earlier news.
 */
export function createLateWatch(hub: StateHub) {
  /** Counted money that was changed or deleted elsewhere: who did it and when, only the log tells, maybe on a later page. */
  const unexplained = new Map<string, (entry: AuditEntry) => SyncIssue[]>();

  return (incoming: Incoming, accounts: readonly Account[]): (() => SyncIssue[]) => {
    const { currentUser: user } = hub.state;
    const isOfStaff = (operatorId: string) => user?.role === "owner" && operatorId !== user.id;

    const look = (entity: (typeof MONEY_ENTITIES)[number], id: string, before: MoneyRecord | undefined) => {
      const record: MoneyRecord | undefined = hub.find(entity, id);
      const about = record ?? before;
      if (!about) return [];
      const tell = (sums: ReadonlyMap<string, Money>, words = ""): SyncIssue[] => {
        if (sums.size === 0) return [];
        const place = { entity, recordId: id, label: RECORD_KINDS[entity].label(about as never), shopId: getShopId() };
        const message = words + tellSums(sums, accounts);
        const accountIds = [...sums.keys()];
        return [{ id: newId("issue"), at: nowDateTime(), ...place, reason: "late", message, accountIds }];
      };
      const late = record ? tell(lateMoney(before, record, accounts)) : [];
      if (late.length > 0) return late;
      if (!before) {
        // Staff may pay a bill of last month from a drawer that was counted since: no page of this month shows it.
        const words = `${about.operatorName}记在 ${dayOf(about)}，`;
        return isOfStaff(about.operatorId) ? tell(backdatedPayout(undefined, about, accounts), words) : [];
      }
      const { kept } = findCountedChange(before, record, accounts).usual;
      const sums = kept.size === 0 && record ? backdatedPayout(before, record, accounts) : kept;
      if (sums.size === 0) return [];
      unexplained.set(id, ({ action, at, userId, userName }) => {
        if (action === "delete") return tell(lateMoney(before, undefined, accounts, at), "已删除，");
        return isOfStaff(userId) ? tell(sums, `${userName}改过，`) : [];
      });
      return [];
    };

    const explain = (entry: AuditEntry | undefined) => {
      const find = entry && unexplained.get(entry.entityId);
      if (!find) return [];
      unexplained.delete(entry.entityId);
      return find(entry);
    };

    const held = MONEY_ENTITIES.flatMap((entity) =>
      [...(incoming.get(entity)?.keys() ?? [])].map((id) => [entity, id, hub.find(entity, id)] as const),
    );
    const log = [...(incoming.get("audit_logs")?.values() ?? [])] as (AuditEntry | undefined)[];
    return () => [...held.flatMap((place) => look(...place)), ...log.flatMap(explain)];
  };
}
