import { applyShopToSettings, writeShopFields } from "../cloud/shopSettings";
import type { Settings } from "../core/records/settings";
import type { ServerShop } from "../core/records/sync";
import type { StateHub } from "./stateHub";

/** Puts what the service says about the shop over the settings, and keeps it here for the time without the service. */
export function adoptShop(hub: StateHub, shop: ServerShop, settings: Settings = hub.state.settings): void {
  const applied = applyShopToSettings(shop, settings);
  hub.set({ settings: applied });
  writeShopFields(applied).catch((error) => console.error("[mirror]", error));
}

let saves = 0;

/** How often this window has changed the shop: an answer asked for before that does not know of it. */
export const countShopSaves = () => saves;

export function noteShopSave(): void {
  saves += 1;
}
