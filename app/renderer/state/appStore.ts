import { flushUndoQueue } from "../cloud/ai/undoQueue";
import { checkServerHealth } from "../cloud/client";
import { installErrorHooks, reportErrorMessage, setErrorContextProvider } from "../cloud/errorReports";
import { isOnline, subscribeConnectionStatus } from "../cloud/exchange";
import { retryUploads, uploadPendingImages } from "../cloud/imageLibrary";
import { stopLiveSync } from "../cloud/liveChannel";
import { readReleaseCache } from "../cloud/release";
import { getShopId } from "../cloud/session";
import { readSyncRev } from "../cloud/syncProgress";
import type { Pieces } from "../core/basics/pieces";
import { canFeature, resolveUserCaps } from "../core/permissions";
import type { LedgerEntry } from "../core/records/money";
import type { User } from "../core/records/user";
import type { CapKey } from "../core/vocabulary";
import type { AppState } from "./appState";
import { createAuditedWrite } from "./auditedWrite";
import { createBackupMerge } from "./backupMerge";
import { createBulkChanges } from "./bulkChanges";
import { createCashFlow } from "./cashFlow";
import { createEntityWriter, OFFLINE_WINDOW_CLOSED } from "./entityWriter";
import { createImports } from "./imports";
import { createOrderMoney } from "./orderMoney";
import { createOutboxFlush } from "./outboxFlush";
import { createPullLoop } from "./pull";
import { createRecordLocks } from "./recordLocks";
import { createRecordOperations } from "./recordOperations";
import { createOrderRelease } from "./releaseOrders";
import { createSerialChain } from "./serialChain";
import { createSessionOperations } from "./sessionOperations";
import { createSessionState } from "./sessionState";
import { createSettingsOperations } from "./settingsOperations";
import { watchSignIn } from "./signInWatch";
import { createStaffOperations } from "./staffOperations";
import { backUpOnceOpen, onceOpen } from "./startBackup";
import { startUp } from "./startUp";
import { createStateHub } from "./stateHub";
import type { StoreContext } from "./storeContext";
import { createSyncOperations } from "./syncOperations";
import { createToasts } from "./toasts";
import { createVaultOperations } from "./vaultOperations";
import { createRecordVersions } from "./versions";

const FLUSH_INTERVAL_MS = 30_000;

/** What follows from the state. */
interface DerivedState {
  /** The shop's cash flow: orders, purchases, expenses, incomes, prepayments. */
  readonly ledger: readonly LedgerEntry[];
  /** Works the cash flow out in pieces, before somebody asks for it. */
  sumLedgerAhead(): Pieces;
  /** Why saving is blocked; the empty text when it is allowed. */
  writeBlockReason: string;
  canWrite: boolean;
  isOwner: boolean;
  can(cap: CapKey): boolean;
  canFeature(feature: string): boolean;
}

type Operations = ReturnType<typeof createOperations>["operations"];

/** Everything that pages read and every way to change it. */
export type AppStore = AppState & DerivedState & Operations;

export interface AppStoreHandle {
  /** The same value until something changes. */
  getSnapshot(): AppStore;
  subscribe(listener: () => void): () => void;
  /** Opens the ledger and follows the network; the result ends that. */
  start(): () => void;
}

function createOperations() {
  const hub = createStateHub();
  const cached = hub.state.mode === "cloud" ? readReleaseCache() : null;
  hub.set({ online: isOnline(), release: cached?.info ?? null, releaseAt: cached?.at ?? 0 });

  const { toast, dismissToast } = createToasts(hub, reportErrorMessage);
  const versions = createRecordVersions();
  const pull = createPullLoop(hub, versions);
  const writer = createEntityWriter(hub, toast, versions, pull);
  const { auditedWrite, settleNotedSaves } = createAuditedWrite(hub, toast, writer);
  const context: StoreContext = {
    hub,
    toast,
    versions,
    writer,
    auditedWrite,
    withRecord: createRecordLocks(),
    runSerialized: createSerialChain(),
  };
  const session = createSessionState(context, pull, createOutboxFlush(hub, toast, writer, versions));
  const releases = createOrderRelease(context, pull);
  const records = createRecordOperations(context, releases);
  const bulkChanges = createBulkChanges(context, records);
  const operations = {
    /** The record as it is at this moment, also after something was awaited. */
    latest: hub.find,
    /** Whether a document of any kind has that number at this moment. */
    isCodeGiven: hub.hasCode,
    toast,
    dismissToast,
    ...createSyncOperations(context, session),
    ...createVaultOperations(context, session),
    ...createSessionOperations(context, session),
    ...createStaffOperations(context),
    ...records,
    /** Whoever wants to leave the order's form is told of a save that runs. */
    async saveOrder(...order: Parameters<typeof records.saveOrder>) {
      hub.set({ isSavingOrder: true });
      await records.saveOrder(...order).finally(() => hub.set({ isSavingOrder: false }));
    },
    ...createOrderMoney(context),
    ...bulkChanges,
    ...createImports(context, pull, bulkChanges),
    ...createBackupMerge(context, pull),
    ...createSettingsOperations(context),
  };
  return { context, session, operations, settleNotedSaves, finishReleases: releases.finishReleases };
}

export function createAppStore(): AppStoreHandle {
  const { context, session, operations, settleNotedSaves, finishReleases } = createOperations();
  const { hub } = context;
  const cashFlow = createCashFlow();
  let rights = rightsOf(null);

  /** The same function for as long as the user is the same, so that views notice when the rights change. */
  const canOf = (user: User | null) => {
    if (rights.user !== user) rights = rightsOf(user);
    return rights.can;
  };

  const buildSnapshot = (state: AppState): AppStore => {
    const writeBlockReason = findWriteBlock(state);
    return {
      ...state,
      ...operations,
      // Worked out only when somebody reads it.
      get ledger() {
        return cashFlow(state);
      },
      sumLedgerAhead: () => cashFlow.ahead(state),
      writeBlockReason,
      canWrite: writeBlockReason === "",
      isOwner: state.currentUser?.role === "owner",
      can: canOf(state.currentUser),
      canFeature,
    };
  };

  let snapshotOf: AppState | undefined;
  let snapshot: AppStore;
  let isStarted = false;

  return {
    subscribe: hub.subscribe,
    getSnapshot() {
      if (snapshotOf !== hub.state) {
        snapshotOf = hub.state;
        snapshot = buildSnapshot(hub.state);
      }
      return snapshot;
    },
    start() {
      const stopFollowing = follow(context, session.flushOutbox, () =>
        Promise.all([settleNotedSaves(), finishReleases()]),
      );
      if (!isStarted) {
        isStarted = true;
        backUpOnceOpen(context, operations);
        onceOpen(hub, operations.endBrokenImports, true);
        onceOpen(hub, finishReleases);
        startUp(context, session);
        operations.releaseRefresh().catch(() => {});
      }
      return stopFollowing;
    },
  };
}

function rightsOf(user: User | null) {
  const caps = resolveUserCaps(user);
  return { user, can: (cap: CapKey) => caps.has(cap) };
}

function findWriteBlock({ mode, signInEnded, offline, offlineWriteAllowed, online, syncFailed }: AppState): string {
  if (mode === "local") return "";
  if (signInEnded) return "登录已失效，重新登录后可继续保存";
  if (offline) return offlineWriteAllowed ? "" : OFFLINE_WINDOW_CLOSED;
  if (!online) return "当前离线，已切换为只读；联网后可继续保存";
  return syncFailed ? "数据未同步完成，已切换为只读；重试成功后可继续" : "";
}

/** Listens to the network and keeps sending what waits, for as long as the window lives. */
function follow(
  { hub }: StoreContext,
  flushOutbox: () => Promise<void>,
  finishSaves: () => Promise<unknown>,
): () => void {
  installErrorHooks();
  setErrorContextProvider(() => ({
    pending: hub.state.pendingCount,
    lastRev: readSyncRev(),
    online: isOnline(),
  }));
  const followOnline = () => hub.set({ online: isOnline() });
  const stopConnection = subscribeConnectionStatus(followOnline);
  const stops = [stopConnection, () => setErrorContextProvider(null)];

  const onWindow = (event: "online" | "offline", listener: () => void) => {
    window.addEventListener(event, listener);
    stops.push(() => window.removeEventListener(event, listener));
  };
  onWindow("online", followOnline);
  onWindow("offline", followOnline);

  if (hub.state.mode === "cloud") {
    const settleSaves = () => void finishSaves().catch(() => {});
    const sendReports = () => {
      flushUndoQueue({ shopId: getShopId(), userId: hub.state.currentUser?.id ?? "" }).catch(() => {});
      settleSaves();
    };
    onWindow("online", () => {
      uploadPendingImages().catch(() => {});
      flushOutbox();
      sendReports();
    });
    const timer = setInterval(() => {
      if (hub.state.pendingCount > 0) flushOutbox();
      settleSaves();
      // The system says nothing when only the line behind the shop's router was down.
      retryUploads().catch(() => {});
      // Nothing else asks the service from the offline ledger, and the user wants to know when the line is back.
      if (hub.state.offline) checkServerHealth();
    }, FLUSH_INTERVAL_MS);
    let user = hub.state.currentUser;
    const stopUser = hub.subscribe(() => {
      if (hub.state.currentUser === user) return;
      user = hub.state.currentUser;
      if (user) sendReports();
    });
    stops.push(stopUser, stopLiveSync, watchSignIn(hub), () => clearInterval(timer));
  }
  return () => {
    for (const stop of stops) stop();
  };
}
