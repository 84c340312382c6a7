import { DEFAULT_SETTINGS, SETTINGS_ID } from "../core/defaultSettings";
import type { Settings } from "../core/records/settings";
import type { StoreName } from "../core/records/stores";
import type { OutboxOp, ShopScope } from "../core/records/sync";
import { isSyncEntity, SHOP_CACHE_STORES, SYNC_ENTITY_STORES } from "../core/syncEntities";
import { getRecord, putRecord, updateStores } from "../local/database";
import { pickLocalPrefs } from "./shopSettings";

// The local database mirrors one shop at a time. A record beside the settings names that shop.

const SCOPE_ID = "shopScope";

/** The shop whose records the local database holds; empty before the first complete sync. */
export const readShopScope = async () =>
  ((await getRecord("settings", SCOPE_ID)) as ShopScope | undefined)?.shopId ?? "";

export const writeShopScope = (shopId: string) => putRecord("settings", { id: SCOPE_ID, shopId });

/**
 * Empties the mirror for the shop that is opened next, all at once or not at all. What belongs to this computer stays,
 * and so do the changes that wait for their own shop; those of the next one are in its mirror from the start.
 */
export const resetShopCache = (nextShopId: string) =>
  updateStores<StoreName>([...SHOP_CACHE_STORES, "outbox", "settings"], (store) => {
    for (const name of SHOP_CACHE_STORES) store(name).clear();
    const queued = store("outbox").getAll();
    queued.onsuccess = () => {
      for (const { entity, recordId, shopId, version, data } of queued.result as OutboxOp[]) {
        if (!isSyncEntity(entity) || shopId !== nextShopId || !data) continue;
        store(SYNC_ENTITY_STORES[entity]).put({ ...data, id: recordId, version } as never);
      }
    };
    const settings = store("settings");
    settings.delete(SCOPE_ID);
    const stored = settings.get(SETTINGS_ID);
    stored.onsuccess = () => {
      const { logoUrl: _, logoUrlId: __, ...prefs } = pickLocalPrefs((stored.result as Settings | undefined) ?? {});
      settings.put({ ...DEFAULT_SETTINGS, ...prefs });
    };
  });

// No id contains the character between the two halves of a key.

export const makeEntityKey = (entity: string, recordId: string) => `${entity}\u0000${recordId}`;

export const makeVersionKey = (store: StoreName, id: string) => `${store}\u0000${id}`;

/** The local ids that a complete pull did not deliver and that no waiting change needs. */
export const findPrunableIds = (
  localIds: readonly string[],
  seenKeys: ReadonlySet<string>,
  pendingKeys: ReadonlySet<string>,
  entity: string,
) =>
  localIds.filter((id) => {
    const key = makeEntityKey(entity, id);
    return !seenKeys.has(key) && !pendingKeys.has(key);
  });

/** A record of a backup as a new record of the current shop. */
export function stripSyncFields<Stored extends object>(
  record: Stored,
): Omit<Stored, "version" | "shopId" | "deletedAt"> {
  const { version: _, shopId: __, deletedAt: ___, ...own } = record as Stored & Record<string, unknown>;
  return own as Omit<Stored, "version" | "shopId" | "deletedAt">;
}
