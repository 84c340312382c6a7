import { normalizeCodePrefix } from "../core/basics/codes";
import { SETTINGS_ID } from "../core/defaultSettings";
import type { Settings } from "../core/records/settings";
import type { ServerShop } from "../core/records/sync";
import { readStoredSettings, updateStore } from "../local/database";

// Which settings belong to the shop, and so to the service, and which to this computer.

type TextSetting = { [Key in keyof Settings]-?: Settings[Key] extends string ? Key : never }[keyof Settings];

export const SHOP_FIELD_MAP = {
  storeName: "name",
  branchName: "branch_name",
  address: "address",
  phone: "phone",
  email: "email",
  qq: "qq",
  wechat: "wechat",
  receiptTitle: "receipt_title",
  orderPrefix: "order_prefix",
  quotePrefix: "quote_prefix",
  receiptFooter: "receipt_footer",
  quoteTerms: "quote_terms",
} as const satisfies Partial<Record<TextSetting, keyof ServerShop>>;

const SHOP_FIELDS = Object.entries(SHOP_FIELD_MAP) as [
  keyof typeof SHOP_FIELD_MAP,
  (typeof SHOP_FIELD_MAP)[keyof typeof SHOP_FIELD_MAP],
][];

export const LOCAL_PREF_KEYS = [
  "darkTheme",
  "uiScale",
  "powerSaver",
  "chartAnimation",
  "idleDimSeconds",
  "autoBackupOnStart",
  "backupRemindDays",
  "lastBackupAt",
  "backupDir",
  "offlineReadEnabled",
  "offlineWriteDays",
  "productCategoryOrder",
  "productUnitOrder",
  "hiddenCategories",
  "hiddenUnits",
  "logoUrl",
  "logoUrlId",
] as const satisfies (keyof Settings)[];

export type LocalPrefs = Partial<Pick<Settings, (typeof LOCAL_PREF_KEYS)[number]>>;

/** The settings with everything that the shop states; a shop without a logo takes the logo away. */
export function applyShopToSettings(shop: ServerShop, settings: Settings): Settings {
  const applied = { ...settings, logoImageId: shop.logo_image_id ?? "" };
  for (const [field, key] of SHOP_FIELDS) {
    const text = shop[key];
    if (typeof text === "string") applied[field] = text;
  }
  applied.orderPrefix = normalizeCodePrefix(applied.orderPrefix);
  applied.quotePrefix = normalizeCodePrefix(applied.quotePrefix, "BJ");
  return applied;
}

/** The part of a settings change that the service stores. An empty text is a value too: it clears the field. */
export function buildShopPatch(change: Partial<Settings>): ServerShop {
  const patch: ServerShop = {};
  for (const [field, key] of SHOP_FIELDS) if (typeof change[field] === "string") patch[key] = change[field];
  if (typeof change.logoImageId === "string") patch.logo_image_id = change.logoImageId;
  return patch;
}

export const hasShopFields = (change: Partial<Settings>) => Object.keys(buildShopPatch(change)).length > 0;

/** The members of the settings that belong to this computer, as far as they are set. */
export const pickLocalPrefs = (settings: Partial<Settings>): LocalPrefs =>
  Object.fromEntries(LOCAL_PREF_KEYS.filter((key) => settings[key] !== undefined).map((key) => [key, settings[key]]));

export const readLocalPrefs = async () => pickLocalPrefs((await readStoredSettings()) ?? {});

/** Stores the members that belong to this computer; others are left out. */
export const writeLocalPrefs = (prefs: Partial<Settings>) =>
  updateStore("settings", (store) => {
    const stored = store.get(SETTINGS_ID);
    // The shop's own settings may never have been stored here.
    stored.onsuccess = () => store.put({ ...stored.result, ...pickLocalPrefs(prefs), id: SETTINGS_ID } as Settings);
  });

/**
 * Keeps what the shop states in this computer's settings record too: receipts and codes made without the service
 * carry it, and so do backups.
 */
export const writeShopFields = (settings: Settings) =>
  updateStore("settings", (store) => {
    const fields = Object.fromEntries(SHOP_FIELDS.map(([field]) => [field, settings[field]]));
    const stored = store.get(SETTINGS_ID);
    stored.onsuccess = () =>
      store.put({ ...stored.result, ...fields, logoImageId: settings.logoImageId, id: SETTINGS_ID } as Settings);
  });
