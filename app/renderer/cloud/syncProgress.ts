import { deviceStore } from "../core/basics/deviceStore";
import { getShopId } from "./session";

// How far this computer has followed the shop's changes.

const REVISION_KEY = "velmora.cloud.rev";
/** Written late by the engine, both may fall back to an earlier shop when the computer goes down. */
const REVISION_SHOP_KEY = "velmora.cloud.rev.shop";
const lastOkKey = (shopId: string) => `velmora.sync.lastOk.${shopId}`;

/** The stored text as a number above 0, else 0. */
function readCount(key: string): number {
  const count = Number(deviceStore.read(key));
  return Number.isFinite(count) && count > 0 ? count : 0;
}

/** The revision that the last pulled page of the current shop reached; 0 asks for everything. */
export const readSyncRev = () => (deviceStore.read(REVISION_SHOP_KEY) === getShopId() ? readCount(REVISION_KEY) : 0);

export function saveSyncRev(rev: number): void {
  deviceStore.write(REVISION_SHOP_KEY, getShopId());
  deviceStore.write(REVISION_KEY, String(rev));
}

export const clearSyncRev = () => deviceStore.remove(REVISION_KEY);

/** When the shop was last pulled to its end here, in milliseconds since the epoch; 0 when never. */
export const getLastSyncOkAt = (shopId: string) => (shopId ? readCount(lastOkKey(shopId)) : 0);

export function setLastSyncOkAt(shopId: string, at: number): void {
  if (shopId) deviceStore.write(lastOkKey(shopId), String(at));
}
