import { vi } from "vitest";
import type { AppStoreHandle } from "../../app/renderer/state/appStore";
import type { RunningService } from "../../tools/service/service";
import { type Computer, prepareWindow } from "./device";

/** The app state of a local edition with its owner signed in, on a new ledger unless a computer is given. */
export async function openLocalStore(computer?: Computer) {
  prepareWindow("http://127.0.0.1:9/api", computer);
  vi.stubGlobal("__EDITION__", "standalone");
  const { createAppStore } = await import("../../app/renderer/state/appStore");
  const { seedLocalDatabase } = await import("../../app/renderer/local/localStart");
  await seedLocalDatabase();
  const store = createAppStore();
  await signInOwner(store);
  return store;
}

/** Signs the owner of a local ledger in, which also loads the ledger anew. */
export async function signInOwner(store: AppStoreHandle) {
  const { DEFAULT_OWNER_LOGIN } = await import("../../app/renderer/local/localUsers");
  const signIn = await store.getSnapshot().login(DEFAULT_OWNER_LOGIN.username, DEFAULT_OWNER_LOGIN.password);
  if (!signIn.ok) throw new Error(signIn.message);
}

/** The app state of the cloud edition with somebody signed in to their first shop, until they log out. */
export async function openCloudStore(
  service: RunningService,
  { account, password }: { account: string; password: string },
  computer?: Computer,
) {
  prepareWindow(service.url, computer);
  vi.stubGlobal("__EDITION__", "cloud");
  const { createAppStore } = await import("../../app/renderer/state/appStore");
  const store = createAppStore();
  const [shop] = service.shopsOf({ account });
  const signIn = await store.getSnapshot().login(account, password, shop?.shopId);
  if (!signIn.ok) throw new Error(signIn.message);
  return store;
}

/** Opens the ledger of a computer whose vault has this code. */
export const UNLOCK_CODE = "204816";

/** Somebody signed in on the computer whose shop can also be opened there without the service. */
export async function openVaultedStore(
  service: RunningService,
  login: { account: string; password: string },
  computer: Computer,
) {
  const store = await openCloudStore(service, login, computer);
  const setup = await store.getSnapshot().setupOfflineVault(UNLOCK_CODE);
  if (!setup.ok) throw new Error(setup.error);
  return store;
}

/** The shop's copy on the computer, opened while the service is out of reach. */
export async function openOfflineStore(computer: Computer) {
  prepareWindow("http://127.0.0.1:9/api", computer);
  vi.stubGlobal("__EDITION__", "cloud");
  const { createAppStore } = await import("../../app/renderer/state/appStore");
  const store = createAppStore();
  const unlocked = await store.getSnapshot().unlockOffline(UNLOCK_CODE);
  if (!unlocked.ok) throw new Error(unlocked.error);
  return store;
}
