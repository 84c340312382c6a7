import { buildDefaultAccounts, buildUnassignedAccount } from "../core/accounts";
import { datePart } from "../core/basics/dates";
import { toNumber } from "../core/basics/numbers";
import { sharedRun } from "../core/basics/sharedRun";
import { buildCatalogProducts, missingCatalogProducts } from "../core/catalog";
import { DEFAULT_SETTINGS, SETTINGS_ID } from "../core/defaultSettings";
import type { Account } from "../core/records/money";
import type { Settings } from "../core/records/settings";
import type { User } from "../core/records/user";
import { UNASSIGNED_ACCOUNT_ID } from "../core/vocabulary";
import {
  getAllIds,
  getAllRecords,
  nextCounter,
  putRecord,
  putRecords,
  readStoredSettings,
  updateStores,
} from "./database";
import { buildDefaultOwner, renewFirstPassword } from "./localUsers";

/** The layout of the data that a local edition keeps. */
const SCHEMA_VERSION = 5;

/** All accounts, after adding the unassigned one where it is missing and the default ones to an empty ledger. */
export const ensureDefaultAccounts = sharedRun(async (): Promise<Account[]> => {
  const stored = await getAllRecords("accounts");
  if (stored.some((account) => account.id === UNASSIGNED_ACCOUNT_ID)) return stored;
  const unassigned = buildUnassignedAccount();
  if (stored.length > 0) {
    await putRecord("accounts", unassigned);
    return [...stored, unassigned];
  }
  const accounts = [...buildDefaultAccounts(), unassigned];
  await putRecords("accounts", accounts);
  return accounts;
});

/** Fills an empty ledger with its first owner, accounts, settings and price list. False when it has a user already. */
export const seedLocalDatabase = sharedRun(async () => {
  if ((await getAllRecords("users")).length > 0) return false;
  const [owner, settings] = await Promise.all([buildDefaultOwner(), readStoredSettings()]);
  await ensureDefaultAccounts();
  await seedCatalogProducts();
  // The owner comes last: a start that failed before has no user yet and begins anew.
  await updateStores(["settings", "users"], (store) => {
    if (!settings) store("settings").put({ ...DEFAULT_SETTINGS, storeName: "", branchName: "" });
    store("users").put(owner);
  });
  return true;
});

export async function seedCatalogProducts(): Promise<void> {
  if ((await getAllIds("products")).length === 0) await putRecords("products", buildCatalogProducts());
}

/** Brings the data of an earlier version up to date; harmless when nothing is left to do. */
export async function migrateLocalData(): Promise<void> {
  const settings = await readStoredSettings();
  const version = toNumber(settings?.schemaVersion);
  await ensureDefaultAccounts();
  await upgradeUsers(version);
  await putRecords("products", missingCatalogProducts(await getAllIds("products")));
  // A ledger that a newer program has opened keeps its version.
  if (settings && version >= SCHEMA_VERSION) return;
  await saveLocalSettings({ ...(settings ?? DEFAULT_SETTINGS), schemaVersion: SCHEMA_VERSION });
}

async function upgradeUsers(version: number): Promise<void> {
  const users = await getAllRecords("users");
  const upgraded = await Promise.all(users.map((user) => renewFirstPassword(upgradeRights(user, version))));
  await putRecords(
    "users",
    upgraded.filter((user, index) => user !== users[index]),
  );
}

/**
 * The account with the rights that it had in a ledger of that version. Version 4 put the customer archive behind a capability
 * of its own, which all staff had had until then.
 */
export function upgradeRights(user: User, version: number): User {
  const { role, caps = [] } = user;
  if (version >= 4 || role !== "staff" || caps.length === 0 || caps.includes("viewCustomers")) return user;
  return { ...user, caps: [...caps, "viewCustomers"] };
}

/** The next document code of the prefix and day, such as GD2501010001. */
export async function nextLocalCode(prefix: string, date: string): Promise<string> {
  const day = datePart(date).replaceAll("-", "").slice(2);
  const number = await nextCounter(`${prefix}-${day}`);
  return `${prefix}${day}${String(number).padStart(4, "0")}`;
}

export const saveLocalSettings = (settings: Settings) => putRecord("settings", { ...settings, id: SETTINGS_ID });
