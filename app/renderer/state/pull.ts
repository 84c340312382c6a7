import {
  addSyncIssues,
  clearSyncIssues,
  collectPendingOutboxKeys,
  listShopOutboxOps,
  listSyncIssues,
  noteNewerCopies,
  settleOutboxOp,
} from "../cloud/outbox";
import { downloadCloudImage, fetchShop, fetchSyncPage, pushOps } from "../cloud/serverOperations";
import { assertSession, currentSession, getShopId } from "../cloud/session";
import { findPrunableIds, makeEntityKey } from "../cloud/shopCache";
import { writeLocalPrefs } from "../cloud/shopSettings";
import { readSyncRev, saveSyncRev, setLastSyncOkAt } from "../cloud/syncProgress";
import { portionsOf } from "../core/basics/portions";
import { missingCatalogProducts } from "../core/catalog";
import type { StoredRecord, SyncedRecord } from "../core/records/common";
import type { Account } from "../core/records/money";
import type { Product } from "../core/records/product";
import type {
  OutboxOp,
  ServerShop,
  ServiceCopy,
  SyncChange,
  SyncEntity,
  SyncOpResult,
  SyncPullPage,
} from "../core/records/sync";
import { isSyncEntity, SYNC_ENTITY_STORES, type SyncedStore } from "../core/syncEntities";
import { getAllIds, putRecords, updateStore } from "../local/database";
import { createLateWatch } from "./lateMoney";
import { mergeRecords, removeRecords } from "./lists";
import { isSameChange, isSameContent } from "./recordEdits";
import { isSetBack, offerForgotten } from "./setBack";
import { adoptShop, countShopSaves } from "./shopFields";
import { findStaffNews } from "./staffNews";
import type { StateHub } from "./stateHub";
import { settlementOf } from "./uploadOutcome";
import type { RecordVersions } from "./versions";

const MOST_PAGES = 10_000;
const CATALOG_CHUNK = 200;
/** So many known changes are read again after a new connection: they tell whether it is still the history that was followed. */
const REPEATED = 100;

/** The ids that each mirrored store held at one moment. */
export type StoredIds = ReadonlyMap<SyncEntity, readonly string[]>;

export interface PullLoop {
  /**
   * Follows the shop's changes to their end; false when it stopped before. Call it on the serial chain. What a service that
   * was set back to an earlier state has forgotten is queued for its upload.
   */
  pullAllPages(limit?: number, seenKeys?: Set<string>): Promise<boolean>;
  /** Has the next pull look whether the service was set back: it was out of reach, or its answer leaves no doubt. */
  doubt(isCertain?: boolean): void;
  readStoredIds(): Promise<StoredIds>;
  /** Deletes what was here before the first sync of a shop and did not come with it. */
  pruneUnseenRecords(before: StoredIds, seenKeys: ReadonlySet<string>): Promise<void>;
  /** Gives the shop the rows of the built-in price list that it lacks. */
  seedCatalogToServer(): Promise<void>;
  applyShopLogo(shop: ServerShop): Promise<void>;
}

export function createPullLoop(hub: StateHub, versions: RecordVersions): PullLoop {
  const watchLateMoney = createLateWatch(hub);
  const changeList = (entity: SyncEntity, records: readonly StoredRecord[], deletedIds: ReadonlySet<string>) =>
    hub.updateList(entity, (list) => {
      const rest = removeRecords(list, deletedIds);
      return mergeRecords(rest, withoutKnown(records, rest));
    });

  /**
   * Compares a page with the changes made here that are not uploaded yet: they win until they are. Gives the keys of
   * their records.
   */
  const meetOwnChanges = async (changes: readonly SyncChange[], session: number): Promise<ReadonlySet<string>> => {
    const queued = await listShopOutboxOps(getShopId());
    const ownChanges = new Map(queued.map((op) => [makeEntityKey(op.entity, op.recordId), op]));
    const kept = new Set<string>();
    const overtaken = new Map<string, ServiceCopy>();
    for (const { entity, id, op, data, version = 0 } of changes) {
      const key = makeEntityKey(entity, id);
      const own = ownChanges.get(key);
      if (!own || (op !== "delete" && !data)) continue;
      const copy = op === "delete" ? { version } : { data, version };
      const settlement = isMoot(own, copy) && settlementOf(own, answerOf(copy));
      assertSession(session);
      if (settlement) await settleOutboxOp(own, settlement);
      // After a new connection, known changes come once more.
      else if (version !== own.version) overtaken.set(own.id, copy);
      if (!settlement || settlement.next) kept.add(key);
    }
    assertSession(session);
    if (overtaken.size > 0) await noteNewerCopies(overtaken);
    return kept;
  };

  const applyPulledChanges = async (
    { changes, shop }: SyncPullPage,
    seenKeys: Set<string> | undefined,
    session: number,
    shopSaves: number,
    accounts: readonly Account[],
  ) => {
    const news = seenKeys ? [] : await findStaffNews(hub.state.currentUser, changes);
    const keptHere = await meetOwnChanges(changes, session);
    assertSession(session);
    // The last change of each record; nothing for one that was deleted.
    const incoming = new Map<SyncEntity, Map<string, StoredRecord | undefined>>();
    for (const { entity, id, op, data, version = 0 } of changes) {
      const key = makeEntityKey(entity, id);
      seenKeys?.add(key);
      if (!isSyncEntity(entity) || keptHere.has(key) || (op !== "delete" && !data)) continue;
      // Versions, lists and stores follow each other without a pause: who saves next builds on what they see.
      const store = SYNC_ENTITY_STORES[entity];
      if (version > 0 && version < versions.seen(store, id)) continue;
      if (version > 0) versions.set(store, id, version);
      const record = op === "delete" ? undefined : { ...data, id, version };
      incoming.set(entity, (incoming.get(entity) ?? new Map()).set(id, record));
    }
    // A computer that follows the shop for the first time has counted nothing yet.
    const findLate = seenKeys ? () => [] : watchLateMoney(incoming, accounts);
    for (const [entity, changed] of incoming) {
      const deletedIds = [...changed.keys()].filter((id) => !changed.get(id));
      const records = [...changed.values()].filter((record) => record !== undefined);
      changeList(entity, records, new Set(deletedIds));
    }
    const late = [...news, ...findLate()];
    if (shop) {
      const newest = shopSaves === countShopSaves() ? shop : await fetchShop();
      assertSession(session);
      adoptShop(hub, newest);
      applyShopLogo(newest).catch(() => {});
    }
    await Promise.all([...incoming].map(([entity, changed]) => storePage(SYNC_ENTITY_STORES[entity], changed)));
    const arrived = hub.state.syncIssues.filter(
      ({ isAwaited, entity, recordId }) => isAwaited && incoming.get(entity as SyncEntity)?.get(recordId),
    );
    if (late.length === 0 && arrived.length === 0) return;
    await clearSyncIssues(arrived);
    await addSyncIssues(late);
    const syncIssues = await listSyncIssues();
    assertSession(session);
    hub.set({ syncIssues });
  };

  let isDoubtful = true;
  let isCertainlySetBack = false;

  const pullAllPages: PullLoop["pullAllPages"] = async (limit = MOST_PAGES, seenKeys) => {
    const session = currentSession();
    const shopId = getShopId();
    const { accounts } = hub.state;
    let reached = readSyncRev();
    let rev = isDoubtful ? Math.max(0, reached - REPEATED) : reached;
    isDoubtful = false;
    let isComplete = false;
    hub.set({ syncActive: true });
    try {
      for (let page = 0; page < limit && !isComplete; page++) {
        const shopSaves = countShopSaves();
        const pulled = await fetchSyncPage(rev);
        if (isCertainlySetBack || (await isSetBack(versions, pulled, { since: rev, reached }))) {
          assertSession(session);
          await offerForgotten(hub, versions);
          isCertainlySetBack = false;
          rev = reached = 0;
          continue;
        }
        await applyPulledChanges(pulled, seenKeys, session, shopSaves, accounts);
        assertSession(session);
        // A page that promises more without getting any further would come again forever.
        if (pulled.hasMore && !(pulled.rev > rev)) break;
        isComplete = !pulled.hasMore;
        rev = pulled.rev;
        // While known changes are repeated, the revision stays: it tells whether the service was set back.
        saveSyncRev(Math.max(rev, reached));
      }
    } catch (error) {
      isDoubtful = true;
      if (session === currentSession()) hub.set({ syncFailed: true, syncIncomplete: true });
      throw error;
    } finally {
      hub.set({ syncActive: false });
    }
    hub.set({ syncIncomplete: !isComplete });
    if (isComplete) {
      const now = Date.now();
      hub.set({ syncVerified: true, syncFailed: false, lastSyncOkAt: now });
      setLastSyncOkAt(shopId, now);
    }
    return isComplete;
  };

  const readStoredIds = async () => {
    const stores = Object.entries(SYNC_ENTITY_STORES) as [SyncEntity, SyncedStore][];
    const ids = stores.map(async ([entity, store]) => [entity, await getAllIds(store)] as const);
    return new Map(await Promise.all(ids));
  };

  const pruneUnseenRecords: PullLoop["pruneUnseenRecords"] = async (before, seenKeys) => {
    const session = currentSession();
    const pendingKeys = await collectPendingOutboxKeys();
    for (const [entity, ids] of before) {
      assertSession(session);
      const unseen = findPrunableIds(ids, seenKeys, pendingKeys, entity);
      if (unseen.length === 0) continue;
      changeList(entity, [], new Set(unseen));
      await updateStore(SYNC_ENTITY_STORES[entity], (store) => {
        for (const id of unseen) store.delete(id);
      });
    }
  };

  const seedCatalogToServer = async () => {
    const session = currentSession();
    const missing = missingCatalogProducts(await getAllIds("products"));
    for (const products of portionsOf(missing, CATALOG_CHUNK)) {
      const ops = products.map(
        (product) => ({ entity: "products", id: product.id, op: "upsert", version: 0, data: { ...product } }) as const,
      );
      assertSession(session);
      const { results } = await pushOps(ops);
      const accepted = results.flatMap(({ id, status, data, version }) =>
        status === "ok" && data ? [{ ...data, id, version } as unknown as Product] : [],
      );
      if (accepted.length === 0) return;
      versions.remember("products", accepted);
      changeList("products", accepted, new Set());
      await putRecords("products", accepted);
    }
  };

  const applyShopLogo: PullLoop["applyShopLogo"] = async ({ logo_image_id: logoUrlId }) => {
    const session = currentSession();
    const { settings } = hub.state;
    if (!logoUrlId && !settings.logoUrl && !settings.logoUrlId) return;
    if (logoUrlId && logoUrlId === settings.logoUrlId) return;
    const logo = logoUrlId
      ? { logoUrl: await downloadCloudImage(logoUrlId), logoUrlId }
      : { logoUrl: "", logoUrlId: "" };
    assertSession(session);
    hub.set({ settings: { ...hub.state.settings, ...logo } });
    await writeLocalPrefs(logo);
  };

  const doubt = (isCertain = false) => {
    isDoubtful = true;
    isCertainlySetBack ||= isCertain;
  };

  return { pullAllPages, doubt, readStoredIds, pruneUnseenRecords, seedCatalogToServer, applyShopLogo };
}

/** The records that the list lacks as they are: for others, pages would be drawn anew for nothing. */
function withoutKnown(records: readonly SyncedRecord[], list: readonly SyncedRecord[]): readonly SyncedRecord[] {
  const incoming = new Map(records.map((record) => [record.id, record]));
  for (const held of list) {
    const record = incoming.get(held.id);
    if (record && record.version === held.version && isSameContent(record, held, [])) incoming.delete(held.id);
  }
  return [...incoming.values()];
}

const answerOf = ({ data, version }: ServiceCopy): SyncOpResult =>
  data ? { id: "", status: "conflict", data, version } : { id: "", status: "missing" };

/**
 * Whether the upload of a new record would do harm: it has arrived before without an answer. Sent again it would bring
 * back what somebody has deleted since, or deletes just now; a refused one is not sent again at all.
 */
const isMoot = ({ refusal, ...own }: OutboxOp, { data }: ServiceCopy) =>
  own.op === "upsert" && own.version === 0 && (!data || refusal !== undefined || isSameChange(own.data, data));

const storePage = (store: SyncedStore, changed: ReadonlyMap<string, StoredRecord | undefined>) =>
  updateStore(store, (records) => {
    for (const [id, record] of changed) {
      if (record) records.put(record as never);
      else records.delete(id);
    }
  });
