/*
 * Runs the database module against an IndexedDB and checks what is stored after writes that
 * succeed, fail or overlap, and after the connection was lost. Failures are provoked with records
 * that have no id, a faked transaction error or a closed connection, and then the store is read
 * again to show that nothing was kept by halves. Two tests open the same database by its name
 * beside the module, as another program version would.
 */
import { openDB } from "idb";
import { beforeEach, expect, test, vi } from "vitest";
import { emptyDatabase } from "../../../tests/support/localDatabase";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import type { Customer } from "../core/records/customer";
import { customer } from "../core/records/samples/customer";
import { order } from "../core/records/samples/order";
import {
  clearStore,
  deleteRecord,
  estimateStorage,
  getAllRecords,
  loadAllStores,
  nextCounter,
  openLocalDatabase,
  putRecord,
  putRecords,
  readStores,
  updateStore,
  updateStores,
} from "./database";

const DATABASE = "velmora-ledger";

beforeEach(emptyDatabase);

const names = async () => (await getAllRecords("customers")).map(({ name }) => name);

test("records are read in the order of their ids; a second put replaces the first", async () => {
  await putRecords("customers", [customer({ id: "b", name: "乙" }), customer({ id: "a", name: "甲" })]);
  await putRecord("customers", customer({ id: "b", name: "丙" }));
  await deleteRecord("customers", "unknown");
  expect(await names()).toEqual(["甲", "丙"]);
  await clearStore("customers");
  expect(await names()).toEqual([]);
});

test("a long list is stored to its end", async () => {
  // 450 records take three batches of 200, 200 and 50, both in writing and in reading. The ids
  // have four digits throughout, so their order as text is that of the list.
  const records = Array.from({ length: 450 }, (_, index) => customer({ id: `${1000 + index}`, name: `客户${index}` }));
  await putRecords("customers", records);
  expect(await names()).toEqual(records.map(({ name }) => name));
});

test("a list with a record that cannot be stored changes nothing", async () => {
  const damaged = { name: "没有编号" } as Customer;
  // The first put is already issued when the second throws for want of an id; updateStores must
  // abort, or the first customer would stay.
  await expect(putRecords("customers", [customer(), damaged])).rejects.toThrow();
  expect(await names()).toEqual([]);
});

test("several stores are replaced together or not at all", async () => {
  await putRecord("customers", customer({ name: "旧" }));
  const replace = (orderId: string | undefined) =>
    updateStores(["customers", "orders"], (store) => {
      store("customers").clear();
      store("customers").put(customer({ name: "新" }));
      store("orders").put(order({ id: orderId }));
    });
  await expect(replace(undefined)).rejects.toThrow();
  expect(await names()).toEqual(["旧"]);
  await replace("ord_1");
  const { customers, orders } = await readStores(["customers", "orders"]);
  expect([customers[0]?.name, orders.length]).toEqual(["新", 1]);
});

test("a full disk is told in words, and an aborted write is no cancellation", async () => {
  const abortWith = (error: DOMException | null) =>
    updateStore("customers", (store) => {
      const { transaction } = store.put(customer());
      // abort() called by a script leaves the transaction's error null, so the error of a full
      // disk is put in its place before the abort handler reads it.
      Object.defineProperty(transaction, "error", { value: error });
      transaction?.abort();
    });
  await expect(abortWith(new DOMException("Quota", "QuotaExceededError"))).rejects.toThrow("磁盘空间不足");
  await expect(abortWith(new DOMException("Aborted", "AbortError"))).rejects.toMatchObject({
    name: "Error",
    message: "本机账本的写入被中止，这次没有保存",
  });
  expect(await names()).toEqual([]);
});

test("a save goes on when the platform has closed the ledger, as it does on a full disk", async () => {
  // A close by script fires no close event, so the module still holds this connection. The next
  // write fails to begin a transaction on it, forgets it and connects again.
  (await openLocalDatabase()).close();
  await putRecord("customers", customer({ name: "甲" }));
  expect(await names()).toEqual(["甲"]);
});

test("overlapping calls of a counter get consecutive numbers", async () => {
  // Read and put share one write transaction, and such transactions on one store run one after
  // another, so no call reads a value that another is about to replace.
  expect(await Promise.all([nextCounter("GD-250101"), nextCounter("GD-250101"), nextCounter("BJ-250101")])).toEqual([
    1, 2, 1,
  ]);
  await putRecord("counters", { id: "GD-250101", value: "坏" as unknown as number });
  expect(await nextCounter("GD-250101")).toBe(1);
});

test("stored settings win over the defaults, also when empty", async () => {
  await putRecord("settings", { id: "shopScope", shopId: "shop_1" });
  expect((await loadAllStores()).settings).toEqual(DEFAULT_SETTINGS);
  // Leaves out one setting, as a record stored before that setting existed; the default fills it,
  // while the stored store name wins.
  const { receiptTitle: _, ...older } = { ...DEFAULT_SETTINGS, storeName: "" };
  await putRecord("settings", older as typeof DEFAULT_SETTINGS);
  expect((await loadAllStores()).settings).toEqual({ ...DEFAULT_SETTINGS, storeName: "" });
});

test("another program version adds a store meanwhile; this one lets it and goes on", async () => {
  await putRecord("customers", customer({ name: "甲" }));
  const { version = 0 } = (await indexedDB.databases()).find(({ name }) => name === DATABASE) ?? {};
  // Asking for a higher version makes the module's open connection close itself. If it stayed
  // open, this call would wait for it. The next read then connects without naming a version and
  // accepts the higher one.
  const newer = await openDB(DATABASE, version + 1, {
    upgrade: (database) => void database.createObjectStore("stocktakes", { keyPath: "id" }),
  });
  newer.close();
  expect(await names()).toEqual(["甲"]);
});

test("the stores that an older ledger lacks are added", async () => {
  // A fresh copy of the module starts without a connection; the one loaded above would keep using
  // the database it has already opened.
  vi.resetModules();
  vi.stubGlobal("indexedDB", new (await import("fake-indexeddb")).IDBFactory());
  // With stores missing at version 3, the module closes the database and opens it as version 4,
  // whose upgrade adds them and leaves the customer in place.
  const older = await openDB(DATABASE, 3, {
    upgrade: (database) => void database.createObjectStore("customers", { keyPath: "id" }).put(customer()),
  });
  older.close();
  const program = await import("./database");
  expect(await program.readStores(["customers", "bidPackages"])).toMatchObject({
    customers: [{ id: "cus_1" }],
    bidPackages: [],
  });
  vi.unstubAllGlobals();
});

test("without an estimate the storage has no size", async () => {
  vi.stubGlobal("navigator", {});
  // Without navigator.storage the call throws, which is caught and gives undefined.
  expect(await estimateStorage()).toBeUndefined();
  vi.stubGlobal("navigator", { storage: { estimate: async () => ({ usage: 5 }) } });
  expect(await estimateStorage()).toEqual({ usage: 5, quota: 0 });
  vi.unstubAllGlobals();
});
