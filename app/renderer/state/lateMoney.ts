import { getShopId } from "../cloud/session";
import { datePart, nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { lateMoney, type MoneyRecord, tellSums, timeOfCount } from "../core/countedMoney";
import { refuseOtherMoney } from "../core/movedMoney";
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

/**
 * Looks for money that another computer took before a count, without a line, and that comes in only now. Where it lay there
 * already it is twice in the balance: the owner knows. Call it before the lists take the records, and its result afterwards.
 * `accounts` are those that were here before all that came in with the records: a count among that may be the earlier news.
 */
export function watchLateMoney(
  hub: StateHub,
  incoming: ReadonlyMap<SyncEntity, ReadonlyMap<string, unknown>>,
  accounts: readonly Account[],
): () => SyncIssue[] {
  const held = MONEY_ENTITIES.flatMap((entity) =>
    [...(incoming.get(entity)?.keys() ?? [])].map((id) => ({ entity, id, before: hub.find(entity, id) })),
  );
  return () =>
    held.flatMap(({ entity, id, before }) => {
      const record: MoneyRecord | undefined = hub.find(entity, id);
      const message = record ? tellSums(lateMoney(before, record, accounts), accounts) : "";
      if (!record || !message) return [];
      const label = RECORD_KINDS[entity].label(record as never);
      const about = { entity, recordId: id, label, shopId: getShopId() };
      return [{ id: newId("issue"), at: nowDateTime(), ...about, reason: "late" as const, message }];
    });
}
