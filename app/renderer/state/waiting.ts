import { isWaiting, listOutboxOps, ofShop } from "../cloud/outbox";
import { getShopId } from "../cloud/session";
import type { OutboxOp } from "../core/records/sync";
import type { StateHub } from "./stateHub";

/** Whether this computer has the only copy of the record. */
export const isNewRecord = ({ entity, op, version, newer }: OutboxOp) =>
  op === "upsert" && version === 0 && !newer?.data && entity !== "audit_logs" && entity !== "shop";

/** Lists draw their rows anew for another map. */
const keepSame = <Value>(known: ReadonlyMap<string, Value>, now: ReadonlyMap<string, Value>) =>
  known.size === now.size && [...now].every(([key, value]) => known.has(key) && known.get(key) === value) ? known : now;

/** Somebody with the rights of this moment: a change that was refused to them is sent again once they get others. */
export const askerOf = ({ currentUser }: StateHub["state"]) =>
  currentUser ? [currentUser.id, currentUser.role, ...(currentUser.caps ?? [])].join(" ") : "";

/** Counts what waits for its upload, to the current shop and to others, and notes which records only this computer has. */
export async function refreshWaiting(hub: StateHub): Promise<void> {
  const shopId = getShopId();
  const all = await listOutboxOps();
  if (shopId !== getShopId()) return;
  const queued = ofShop(all, shopId);
  const notUploaded = new Map(queued.filter(isNewRecord).map(({ recordId, refusal }) => [recordId, refusal]));

  const userId = hub.state.currentUser?.id;
  const notOurs = queued.filter(({ refusedTo }) => refusedTo && refusedTo === askerOf(hub.state));
  const names = notOurs.map(({ authors }) => authors?.find(({ id }) => id !== userId)?.name ?? "店长");

  const waitingElsewhere = new Map<string, number>();
  for (const op of all.filter(isWaiting)) {
    if (op.shopId && op.shopId !== shopId) waitingElsewhere.set(op.shopId, (waitingElsewhere.get(op.shopId) ?? 0) + 1);
  }
  hub.set({
    pendingCount: queued.filter(isWaiting).length,
    notUploaded: keepSame(hub.state.notUploaded, notUploaded),
    waitingFor: [...new Set(names)].join("、"),
    waitingElsewhere: keepSame(hub.state.waitingElsewhere, waitingElsewhere),
  });
}
