import { identityToUser, staffToUser } from "../cloud/cloudUsers";
import { uploadPendingImages } from "../cloud/imageLibrary";
import { startLiveSync, stopLiveSync } from "../cloud/liveChannel";
import { clearOfflineSeq } from "../cloud/offlineCodes";
import { formatVaultVerifiedAt, type OfflineVault, renewOfflineVault } from "../cloud/offlineVault";
import { listSyncIssues } from "../cloud/outbox";
import { fetchIdentity, fetchShop, listStaff } from "../cloud/serverOperations";
import { assertSession, currentSession, getShopId, hasRefreshToken, setDeviceTag, setShopId } from "../cloud/session";
import { readShopScope, resetShopCache, writeShopScope } from "../cloud/shopCache";
import { readLocalPrefs } from "../cloud/shopSettings";
import { clearSyncRev, getLastSyncOkAt, readSyncRev } from "../cloud/syncProgress";
import { monthBefore, todayDate } from "../core/basics/dates";
import { messageOf } from "../core/basics/texts";
import { createTimeSlices } from "../core/basics/timeSlices";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import type { User } from "../core/records/user";
import { getOrdersAfter, loadAllStores, readStoredSettings, readStores } from "../local/database";
import { type AppState, EMPTY_LISTS, LIST_NAMES, type RecordLists } from "./appState";
import type { OutboxFlush } from "./outboxFlush";
import type { PullLoop } from "./pull";
import { refreshRelease } from "./refreshRelease";
import { adoptShop } from "./shopFields";
import type { StoreContext } from "./storeContext";
import { refreshWaiting } from "./waiting";

/** Loading, restoring and forgetting what belongs to a signed-in user. */
export interface SessionState {
  /** Opens the ledger of this computer for the user. At the start the latest orders come long before all of them. */
  loadLocalUserState(user: User): Promise<void>;
  /** Opens the shop of the stored sign-in and follows its changes; nobody when that is not possible. */
  restoreCloudSession(silent?: boolean): Promise<User | null>;
  /** False while the settings and rights of the session's shop are unknown, or its records are not in the lists. */
  isShopOpen(): boolean;
  /** Follows the shop's changes from where it stopped, also when that was in the middle of the first sync. */
  catchUp(): Promise<void>;
  /** Opens this computer's copy of the shop without the service. */
  enterOfflineVault(vault: OfflineVault): Promise<void>;
  /** Forgets everything about the shop that was open. */
  resetCloudState(): void;
  refreshSyncCounters(): Promise<void>;
  /** Uploads what was changed offline. Never fails. */
  flushOutbox(): Promise<void>;
}

export function createSessionState(
  { hub, toast, versions, runSerialized }: StoreContext,
  pull: PullLoop,
  drainOutbox: OutboxFlush,
): SessionState {
  let isShopOpen = false;

  const refreshSyncCounters = async () => {
    const shopId = getShopId();
    const [syncIssues] = await Promise.all([listSyncIssues(), refreshWaiting(hub)]);
    if (shopId === getShopId()) hub.set({ syncIssues });
  };

  /** The offline ledger does not follow the shop, and neither does one that is still being opened. */
  const followOpenShop = async () => isShopOpen && !hub.state.offline && pull.pullAllPages().catch(() => false);

  const flushOutbox = async () => {
    await runSerialized(() => drainOutbox(followOpenShop)).catch(() => {});
    await refreshSyncCounters().catch(() => {});
  };

  const resetCloudState = () => {
    isShopOpen = false;
    stopLiveSync();
    clearSyncRev();
    clearOfflineSeq();
    versions.forgetAll();
    hub.set({
      // A record of the shop before must never be saved into the next one.
      ...EMPTY_LISTS,
      isReadingLedger: false,
      isFetchingLedger: false,
      syncVerified: false,
      syncIncomplete: false,
      syncFailed: false,
      lastSyncOkAt: 0,
      shops: [],
      syncIssues: [],
      pendingCount: 0,
      notUploaded: new Map(),
      waitingFor: "",
      waitingElsewhere: new Map(),
      toasts: [],
    });
  };

  const loadLists = async () => {
    const [{ settings, users, ...lists }, others] = await Promise.all([
      loadAllStores(),
      readStores(["incomes", "prepays"]),
    ]);
    return { settings, users, lists: { ...lists, ...others } satisfies RecordLists };
  };

  const readLatest = async () => {
    const [orders, { expenses }] = await Promise.all([
      getOrdersAfter(monthBefore(todayDate())),
      readStores(["expenses"]),
    ]);
    return { orders, expenses, isReadingLedger: true };
  };

  /** The orders come last: to sort those of many years and to add them up is work enough for one moment. */
  const showLedger = async ({ orders, ...others }: RecordLists, session: number, more?: Partial<AppState>) => {
    const slice = createTimeSlices();
    hub.set(others);
    await slice();
    if (session === currentSession()) hub.set({ ...more, orders, isReadingLedger: false });
  };

  const loadLocalUserState = async (user: User) => {
    const session = currentSession();
    if (hub.state.booting) {
      const [latest, stored] = await Promise.all([readLatest(), readStoredSettings()]);
      hub.set({ ...latest, settings: { ...DEFAULT_SETTINGS, ...stored }, currentUser: user, booting: false });
    }
    const { settings, users, lists } = await loadLists();
    // Whoever has signed out meanwhile stays out.
    if (session !== currentSession()) return;
    await showLedger(lists, session, { settings, users, currentUser: user });
  };

  const enterOfflineVault = async (vault: OfflineVault) => {
    const { settings, lists } = await loadLists();
    const { userId: id, name, role, caps, shopId, shopName } = vault;
    setShopId(shopId);
    setDeviceTag(vault.deviceTag);
    hub.set({
      ...lists,
      isReadingLedger: false,
      shopId,
      settings: { ...settings, storeName: shopName || settings.storeName },
      users: [],
      shops: [],
      currentUser: {
        id,
        name,
        role,
        caps,
        active: true,
        username: vault.accounts?.[0] ?? "",
        passwordHash: "",
        salt: "",
        phone: "",
        remark: "",
        createdAt: "",
        lastLoginAt: "",
        hiredOn: "",
      },
      offlineLastSync: formatVaultVerifiedAt(vault),
      lastSyncOkAt: getLastSyncOkAt(shopId),
    });
  };

  /** Another device has changed the shop. */
  const followRevision = (revision: number, isNewConnection: boolean) => {
    const session = currentSession();
    if (isNewConnection) pull.doubt();
    runSerialized(async () => {
      assertSession(session);
      // Opening the shop follows its changes by itself; before that the lists lack all that is stored here.
      if (isShopOpen && (isNewConnection || revision > readSyncRev())) await pull.pullAllPages();
    }).catch(() => {});
  };

  const readMirror = async (session: number) => {
    const lists = await readStores(LIST_NAMES);
    assertSession(session);
    for (const name of LIST_NAMES) versions.remember(name, lists[name]);
    await showLedger(lists, session);
    assertSession(session);
  };

  const openShop = async (session: number): Promise<User> => {
    const { identity, deviceTag, shops } = await fetchIdentity();
    const scope = await readShopScope();
    assertSession(session);
    // Without a scope the copy may be that of any shop, with versions that mean nothing in this one.
    if (scope !== identity.shopId) {
      resetCloudState();
      hub.set({ isFetchingLedger: true });
      await resetShopCache(identity.shopId);
    }
    const prefs = await readLocalPrefs();
    // Whoever is in already keeps their page, and what they are typing there.
    const latest = hub.state.currentUser ? {} : await readLatest();
    assertSession(session);
    const user = identityToUser(identity);
    setDeviceTag(deviceTag);
    setShopId(identity.shopId);
    hub.set({
      ...latest,
      currentUser: user,
      shopId: identity.shopId,
      settings: { ...hub.state.settings, ...prefs },
      lastSyncOkAt: getLastSyncOkAt(identity.shopId),
      shops,
      offline: false,
      offlineUnlockRequired: false,
      offlineWriteAllowed: true,
    });
    refreshSyncCounters().catch(() => {});
    // The clock may have been wrong since the service last told the time.
    refreshRelease({ hub, toast }).catch(() => {});
    stopLiveSync();
    startLiveSync(followRevision);
    hub.set(await renewOfflineVault(identity));

    const [shop, staff] = await Promise.all([
      fetchShop(),
      listStaff().then(
        (answer) => answer.staff,
        () => [],
      ),
    ]);
    assertSession(session);
    hub.set({ users: staff.map(staffToUser) });
    adoptShop(hub, shop, { ...DEFAULT_SETTINGS, ...prefs });
    pull.applyShopLogo(shop).catch(() => {});

    // Not while a pull changes the lists and the stores one after the other.
    await runSerialized(() => readMirror(session));
    // Not before: following the shop's changes brings no record that this computer has already.
    isShopOpen = true;
    // Reads pictures, and all of them for once, so the ledger comes first.
    uploadPendingImages().catch(() => {});
    await followShop(identity.shopId, scope !== identity.shopId, session);
    return user;
  };

  const followShop = async (shopId: string, isFirstSync: boolean, session: number) => {
    const seenKeys = isFirstSync ? new Set<string>() : undefined;
    const before = isFirstSync ? await pull.readStoredIds() : undefined;
    const isComplete = await runSerialized(() => {
      assertSession(session);
      // The live channel may have pulled already: what came then has to be seen as well.
      if (isFirstSync) clearSyncRev();
      return pull.pullAllPages(undefined, seenKeys);
    });
    if (!isComplete) toast("云端数据量较大，本次只同步了一部分，稍后会自动继续", "info");
    // A first sync that stopped begins anew next time, since only a complete one can tell what is gone.
    if (before && seenKeys && isComplete) await pull.pruneUnseenRecords(before, seenKeys);
    assertSession(session);
    if (isFirstSync && !isComplete) clearSyncRev();
    else await writeShopScope(shopId);
    await pull.seedCatalogToServer().catch(() => {});
    refreshSyncCounters().catch(() => {});
    flushOutbox();
  };

  const catchUp = async () => {
    const session = currentSession();
    const isComplete = await runSerialized(() => {
      assertSession(session);
      return pull.pullAllPages();
    });
    assertSession(session);
    // The copy was empty when the first sync began, so nothing is left in it that the shop no longer has.
    if (isComplete) await writeShopScope(getShopId());
  };

  const restoreCloudSession = async (silent = false) => {
    if (!hasRefreshToken()) return null;
    const session = currentSession();
    try {
      const user = await openShop(session);
      if (session === currentSession()) hub.set({ isFetchingLedger: false });
      return user;
    } catch (error) {
      // Somebody signed out or changed the shop meanwhile: what failed here concerns nobody any more.
      if (session !== currentSession()) return null;
      // The frame is shown by now, with empty lists: nothing may be saved until another try has filled them.
      if (!isShopOpen && hub.state.currentUser) hub.set({ syncFailed: true });
      if (!silent) toast(`加载云端数据失败：${messageOf(error)}`, "error");
      return null;
    }
  };

  return {
    loadLocalUserState,
    restoreCloudSession,
    isShopOpen: () => isShopOpen,
    catchUp,
    enterOfflineVault,
    resetCloudState,
    refreshSyncCounters,
    flushOutbox,
  };
}
