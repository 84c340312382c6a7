import type { Order } from "../core/records/order";
import { findNextSetOffs, isOfOther, isWaiting, withoutSetOffs, withSetOffs } from "../core/setOffs";
import type { Batch } from "./batch";
import type { StoreContext } from "./storeContext";

/**
 * Some orders go, or get another customer: what goods that came back on them had lowered is owed again, and goods that had
 * lowered theirs lower something else.
 */
export async function releaseSetOffs({ hub }: Pick<StoreContext, "hub">, run: Batch, gone: readonly Order[]) {
  const ids = new Set(gone.map(({ id }) => id));
  const others = gone.flatMap(({ setOffs = [] }) => setOffs.map(({ orderId }) => orderId));
  const left = others.filter((id) => !ids.has(id));
  await run.change("orders", left, (_id, stored) => stored && withoutSetOffs(stored, ids));
  const moved = gone.filter((order) => isOfOther(order, hub.find("orders", order.id)));
  for (const id of new Set([...left, ...moved.map((order) => order.id)])) {
    const returned = hub.find("orders", id);
    if (!returned || !isWaiting(returned)) continue;
    const debts = hub.state.orders.filter((order) => !ids.has(order.id));
    const next = findNextSetOffs(returned, debts);
    const changed = next.flatMap(({ orderId, returnedId }) => [orderId, returnedId]);
    await run.change("orders", changed, (_id, stored) => stored && withSetOffs(stored, next));
  }
}
