import { isWaiting, listShopOutboxOps } from "../cloud/outbox";
import { getShopId } from "../cloud/session";
import type { OutboxOp } from "../core/records/sync";
import type { StateHub } from "./stateHub";

/** Whether this computer has the only copy of the record. */
export const isNewRecord = ({ entity, op, version, newer }: OutboxOp) =>
  op === "upsert" && version === 0 && !newer?.data && entity !== "audit_logs" && entity !== "shop";

/** Counts what waits for its upload to the current shop, and notes which records only this computer has. */
export async function refreshWaiting(hub: StateHub): Promise<void> {
  const shopId = getShopId();
  const queued = await listShopOutboxOps(shopId);
  if (shopId !== getShopId()) return;
  const notUploaded = new Map(queued.filter(isNewRecord).map(({ recordId, refusal }) => [recordId, refusal]));
  const { notUploaded: known } = hub.state;
  const isSame =
    known.size === notUploaded.size &&
    [...notUploaded].every(([id, refusal]) => known.has(id) && known.get(id) === refusal);
  // Lists draw their rows anew for another map.
  hub.set({ pendingCount: queued.filter(isWaiting).length, notUploaded: isSame ? known : notUploaded });
}
