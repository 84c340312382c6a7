import { type IDBPDatabase, type IDBPObjectStore, openDB, unwrap } from "idb";
import { isAbortError } from "../core/basics/abort";
import { toNumber } from "../core/basics/numbers";
import { createTextSharing } from "../core/basics/sharedTexts";
import { DEFAULT_SETTINGS, SETTINGS_ID } from "../core/defaultSettings";
import type { DateText, StoredRecord } from "../core/records/common";
import type { Order } from "../core/records/order";
import type { Settings } from "../core/records/settings";
import { LOCAL_STORES, type StoreName, type StoreRecords } from "../core/records/stores";
import { soundRecord, soundRecords } from "../core/soundRecord";

const DATABASE_NAME = "velmora-ledger";
const READ_AT_ONCE = 200;
const WRITTEN_AT_ONCE = 200;
const UNREADY_DISK = "本机账本暂时无法读写，可能是磁盘已满；请清理磁盘后再试";

/** A store inside a write: its requests need no answer, since the transaction reports their failures. */
export interface StoreWriter<Stored> {
  get(id: string): IDBRequest<Stored | undefined>;
  getAll(): IDBRequest<Stored[]>;
  put(record: Stored): IDBRequest;
  delete(id: string): IDBRequest;
  clear(): IDBRequest;
}

/** Finds the orders of the last days without reading all others. */
const BY_DAY = "businessDate";

const LOADED_STORES = [
  "users",
  "products",
  "suppliers",
  "purchases",
  "orders",
  "quotes",
  "accounts",
  "expenses",
  "customers",
  "bidSubjects",
  "bidPackages",
] as const satisfies readonly StoreName[];

let connection: Promise<IDBPDatabase> | undefined;

const forgetConnection = () => {
  connection = undefined;
};

/** The shared connection. One that the platform closed, or that could not be opened, is opened anew. */
export function openLocalDatabase(): Promise<IDBPDatabase> {
  connection ??= connect().catch((error) => {
    forgetConnection();
    throw new Error(UNREADY_DISK, { cause: error });
  });
  return connection;
}

/** The platform may have closed the connection, as it does on a full disk, and not said so yet. */
const isClosed = (error: unknown) => error instanceof DOMException && error.name === "InvalidStateError";

const isComplete = (database: IDBPDatabase) =>
  LOCAL_STORES.every((name) => database.objectStoreNames.contains(name)) &&
  database.transaction("orders").store.indexNames.contains(BY_DAY);

/**
 * The database's version only counts how often stores or indexes were added: an older program thus still opens the
 * ledger of a newer one.
 */
async function connect(): Promise<IDBPDatabase> {
  const database = await openVersion();
  if (isComplete(database)) return database;
  const nextVersion = database.version + 1;
  database.close();
  return openVersion(nextVersion);
}

const openVersion = (version?: number): Promise<IDBPDatabase> =>
  openDB(DATABASE_NAME, version, {
    upgrade(database, _oldVersion, _newVersion, transaction) {
      for (const name of LOCAL_STORES) {
        if (!database.objectStoreNames.contains(name)) database.createObjectStore(name, { keyPath: "id" });
      }
      const orders = transaction.objectStore("orders");
      if (!orders.indexNames.contains(BY_DAY)) orders.createIndex(BY_DAY, BY_DAY);
    },
    // Another window adds stores and waits for this one to let go. The next operation connects again.
    blocking(_version, _nextVersion, event) {
      (event.target as IDBDatabase).close();
      forgetConnection();
    },
    terminated: forgetConnection,
  });

/** The records of the stores, each list in the order of its ids, all as they were at one moment. */
export async function readStores<Name extends StoreName>(
  names: readonly Name[],
): Promise<{ [One in Name]: StoreRecords[One][] }> {
  const transaction = (await openLocalDatabase()).transaction(names);
  const lists = names.map(async (name) => [name, await readAll(name, transaction.objectStore(name))]);
  const [entries] = await Promise.all([Promise.all(lists), transaction.done]);
  return Object.fromEntries(entries);
}

/**
 * Batch by batch: a large ledger in one answer would hold the window up, and so would the ids of all its records. What an
 * older program has stored comes as this one needs it.
 */
async function readAll(name: StoreName, store: Pick<IDBPObjectStore, "getAll">): Promise<StoredRecord[]> {
  const shareTexts = createTextSharing();
  const batches: StoredRecord[][] = [];
  let coming: Promise<StoredRecord[]> = store.getAll(undefined, READ_AT_ONCE);
  for (;;) {
    const records = await coming;
    const last = records[READ_AT_ONCE - 1];
    // The next batch is on its way while this one is looked through.
    if (last) coming = store.getAll(IDBKeyRange.lowerBound(last.id, true), READ_AT_ONCE);
    const sound = soundRecords(name, records);
    sound.forEach(shareTexts);
    batches.push(sound);
    if (!last) return batches.flat();
  }
}

/** Every record of the store, in the order of their ids. */
export const getAllRecords = async <Name extends StoreName>(name: Name): Promise<StoreRecords[Name][]> =>
  (await readStores([name]))[name];

/** The orders of all days after that one. */
export const getOrdersAfter = async (day: DateText): Promise<Order[]> =>
  soundRecords(
    "orders",
    await (await openLocalDatabase()).getAllFromIndex("orders", BY_DAY, IDBKeyRange.lowerBound(day, true)),
  );

/** The ids of the store's records, without reading the records. */
export const getAllIds = async (name: StoreName): Promise<string[]> =>
  (await (await openLocalDatabase()).getAllKeys(name)).map(String);

export const getRecord = async <Name extends StoreName>(
  name: Name,
  id: string,
): Promise<StoreRecords[Name] | undefined> => soundRecord(name, await (await openLocalDatabase()).get(name, id));

/** Stores the record in place of the one with the same id. */
export const putRecord = <Name extends StoreName>(name: Name, record: StoreRecords[Name]): Promise<void> =>
  putRecords(name, [record]);

/** Stores all records or, when one fails, none. */
export async function putRecords<Name extends StoreName>(
  name: Name,
  records: readonly StoreRecords[Name][],
): Promise<void> {
  if (records.length === 0) return;
  await updateStore(name, (store) => {
    // Thousands at once would hold the window up.
    const putFrom = (start: number) => {
      const end = start + WRITTEN_AT_ONCE;
      const last = records
        .slice(start, end)
        .map((record) => store.put(record))
        .at(-1);
      if (last && end < records.length) last.onsuccess = () => putFrom(end);
    };
    putFrom(0);
  });
}

export const deleteRecord = (name: StoreName, id: string): Promise<void> =>
  updateStore(name, (store) => store.delete(id));

export const clearStore = (name: StoreName): Promise<void> => updateStore(name, (store) => store.clear());

/** Runs the work in one transaction on the store; see `updateStores`. */
export const updateStore = <Name extends StoreName>(
  name: Name,
  work: (store: StoreWriter<StoreRecords[Name]>) => void,
): Promise<void> => updateStores([name], (store) => work(store(name)));

/**
 * Runs the work in one transaction over the stores: all its changes are kept, or none. The work must issue
 * its requests at once, or in the success handlers of earlier ones.
 */
export async function updateStores<Name extends StoreName>(
  names: readonly Name[],
  work: (store: <One extends Name>(name: One) => StoreWriter<StoreRecords[One]>) => void,
  abortMessage = "本机账本的写入被中止，这次没有保存",
): Promise<void> {
  // Between its beginning and the work nothing else may run: it could end meanwhile.
  const begin = (database: IDBPDatabase) => unwrap(database).transaction(names, "readwrite");
  let transaction: IDBTransaction;
  try {
    transaction = begin(await openLocalDatabase());
  } catch (error) {
    if (!isClosed(error)) throw error;
    forgetConnection();
    transaction = begin(await openLocalDatabase());
  }
  const finished = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(writeFailure(transaction.error, abortMessage));
  });
  try {
    work((name) => transaction.objectStore(name));
  } catch (error) {
    // Without this the requests issued so far would be kept.
    transaction.abort();
    await finished.catch(() => undefined);
    throw error;
  }
  await finished;
}

function writeFailure(error: DOMException | null, abortMessage: string): Error {
  // Elsewhere an AbortError is a cancellation by the user, which must not hide a failed save.
  if (error === null || isAbortError(error)) return new Error(abortMessage, { cause: error });
  if (error.name === "QuotaExceededError") {
    return new Error("磁盘空间不足，这次没有保存；请清理磁盘后再试", { cause: error });
  }
  // What the engine says when the disk itself refuses.
  if (error.name === "UnknownError") return new Error(UNREADY_DISK, { cause: error });
  return error;
}

/** The next number of the counter, the first one after `last` on its first use. No two calls get the same. */
export async function nextCounter(key: string, last = 0): Promise<number> {
  let value = 0;
  await updateStores(
    ["counters"],
    (store) => {
      const counters = store("counters");
      const stored = counters.get(key);
      stored.onsuccess = () => {
        value = Math.max(last, toNumber(stored.result?.value)) + 1;
        counters.put({ id: key, value });
      };
    },
    "计数器事务被中止",
  );
  return value;
}

/** The stored settings record of this computer, or nothing. */
export const readStoredSettings = () => getRecord("settings", SETTINGS_ID) as Promise<Settings | undefined>;

/** The records that the window holds from its start, apart from incomes and prepayments. */
export async function loadAllStores() {
  const [lists, settings] = await Promise.all([readStores(LOADED_STORES), readStoredSettings()]);
  return { ...lists, settings: { ...DEFAULT_SETTINGS, ...settings } };
}

/** Bytes that this window's storage uses and may use; nothing where the platform cannot tell. */
export async function estimateStorage(): Promise<{ usage: number; quota: number } | undefined> {
  try {
    const { usage = 0, quota = 0 } = await navigator.storage.estimate();
    return { usage, quota };
  } catch {
    return undefined;
  }
}
