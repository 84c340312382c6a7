import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openCloudStore, openOfflineStore, openVaultedStore, UNLOCK_CODE } from "../../../tests/support/appStore";
import { type Computer, newComputer, prepareWindow } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import type { Order } from "../core/records/order";
import { bidPackage } from "../core/records/samples/bids";
import { customer } from "../core/records/samples/customer";
import { account } from "../core/records/samples/money";
import { order } from "../core/records/samples/order";
import { quote } from "../core/records/samples/quote";
import type { AppStoreHandle } from "./appStore";

const { neighbour, owner } = DEMO_ACCOUNTS;

let service: RunningService;
beforeEach(async () => {
  service = await startService();
});
const opened: AppStoreHandle[] = [];
afterEach(async () => {
  for (const store of opened.splice(0)) store.getSnapshot().logout();
  await service.close();
  vi.unstubAllGlobals();
});

const ordersOf = (store: AppStoreHandle) => store.getSnapshot().orders;
const remarks = (orders: readonly Pick<Order, "id" | "remark">[]) =>
  Object.fromEntries(orders.map(({ id, remark }) => [id, remark]));

/** What the service holds of a shop's orders. */
const orderedFrom = (login: { account: string }, shop = 0) =>
  remarks(
    service
      .records({ shopId: service.shopsOf(login)[shop]?.shopId, entity: "orders" })
      .flatMap(({ data }) => (data ? [data as unknown as Order] : [])),
  );

async function signIn(login: { account: string; password: string }, computer?: Computer) {
  const store = await openCloudStore(service, login, computer);
  opened.push(store);
  return store;
}

async function uploaded(store: AppStoreHandle) {
  await expect.poll(() => store.getSnapshot()).toMatchObject({ pendingCount: 0, syncActive: false });
}

async function allowOffline(computer: Computer) {
  const store = await openVaultedStore(service, neighbour, computer);
  opened.push(store);
  return store;
}

describe("two computers of one shop", () => {
  test("what both changed offline arrives, and the change that came too late is told", async () => {
    const [counter, office] = [newComputer(), newComputer()];
    const first = await allowOffline(counter);
    const shared = order({ id: "shared", remark: "原来的" });
    await first.getSnapshot().saveOrder(shared, undefined, undefined);
    await allowOffline(office);

    for (const [computer, name] of [
      [counter, "柜台"],
      [office, "办公室"],
    ] as const) {
      const { saveOrder } = (await openOfflineStore(computer)).getSnapshot();
      await saveOrder({ ...shared, remark: name }, undefined, undefined);
      await saveOrder(order({ id: `new-${name}`, remark: name }), undefined, undefined);
    }

    const back = await signIn(neighbour, counter);
    await uploaded(back);
    const late = await signIn(neighbour, office);
    await uploaded(late);
    await expect.poll(() => late.getSnapshot().syncIssues).toHaveLength(1);
    expect(late.getSnapshot().syncIssues[0]).toMatchObject({
      recordId: "shared",
      reason: "conflict",
      typed: { text: "备注 办公室" },
    });
    // The log has both changes, and would tell of the second one as made.
    await uploaded(late);
    const logged = service.records({ shopId: service.shopsOf(neighbour)[0]?.shopId, entity: "audit_logs" });
    const loss = { entityId: "shared", summary: "断网时的改动没有全部生效：已被其它设备修改" };
    expect(logged.map(({ data }) => data)).toContainEqual(expect.objectContaining(loss));
    expect(await back.getSnapshot().retrySync()).toBe(true);

    const everything = { shared: "柜台", "new-柜台": "柜台", "new-办公室": "办公室" };
    expect(orderedFrom(neighbour)).toEqual(everything);
    expect([remarks(ordersOf(back)), remarks(ordersOf(late))]).toEqual([everything, everything]);
  });

  test("both count when they print the same order in the same moment", async () => {
    const stores = [await signIn(neighbour), await signIn(neighbour)];
    await stores[0]?.getSnapshot().saveOrder(order({ id: "shared" }), undefined, null);
    await Promise.all(stores.map((store) => store.getSnapshot().retrySync(true)));
    await Promise.all(stores.map((store) => store.getSnapshot().markPrinted("shared")));
    await Promise.all(stores.map((store) => store.getSnapshot().retrySync(true)));
    expect(stores.map((store) => ordersOf(store)[0]?.printCount)).toEqual([2, 2]);
    expect(stores.flatMap((store) => store.getSnapshot().toasts.filter(({ type }) => type === "error"))).toEqual([]);
  });

  test("both keep the balance of one account while they enter forgotten money", async () => {
    const stores = [await signIn(neighbour), await signIn(neighbour)];
    await stores[0]?.getSnapshot().saveAccount(account({ id: "drawer", openingBalance: 500 }), null);
    await Promise.all(stores.map((store) => store.getSnapshot().retrySync(true)));
    const moved = [-120, -30].map((amount) => new Map([["drawer", amount]]));
    await Promise.all(
      stores.map((store, place) => store.getSnapshot().keepBalances(moved[place] ?? new Map(), "房租")),
    );
    await Promise.all(stores.map((store) => store.getSnapshot().retrySync(true)));
    const openings = stores.map((store) => store.getSnapshot().accounts.map(({ openingBalance }) => openingBalance));
    expect(openings).toEqual([[650], [650]]);
    expect(stores.flatMap((store) => store.getSnapshot().toasts.filter(({ type }) => type === "error"))).toEqual([]);
  });
});

test("a disk that fails while the log is told of a lost change hides nothing of what came in its place", async () => {
  const computer = newComputer();
  const { saveOrder, shopId } = (await allowOffline(computer)).getSnapshot();
  await saveOrder(order({ id: "a", remark: "一" }), undefined, null);
  const offline = (await openOfflineStore(computer)).getSnapshot();
  await offline.saveOrder(order({ id: "a", remark: "断网" }), undefined, undefined);
  service.changeRecord({ shopId, entity: "orders", id: "a", data: { ...order({ id: "a", remark: "同事" }) } });

  const { transaction } = IDBDatabase.prototype;
  const disk = vi.spyOn(IDBDatabase.prototype, "transaction").mockImplementation(function (
    this: IDBDatabase,
    names,
    ...options
  ) {
    const stores = new Set([names].flat());
    if (stores.has("outbox") && stores.has("auditLogs")) throw new Error("磁盘写入失败");
    return transaction.call(this, names, ...options);
  });
  const store = await signIn(neighbour, computer);
  await expect.poll(() => store.getSnapshot().syncIssues).toHaveLength(1);
  disk.mockRestore();
  expect(remarks(ordersOf(store))).toEqual({ a: "同事" });
});

test("a customer whom two computers have entered is told of once the one without a line has uploaded theirs", async () => {
  const computer = newComputer();
  const { shopId } = (await allowOffline(computer)).getSnapshot();
  await (await openOfflineStore(computer)).getSnapshot().saveCustomer(customer({ id: "here", name: "宏达公司" }), null);
  const data = { ...customer({ id: "there", name: "宏达公司" }) };
  service.changeRecord({ shopId, entity: "customers", id: "there", data });
  const store = await signIn(neighbour, computer);
  const told = () => store.getSnapshot().toasts.map(({ text }) => text);
  await expect.poll(told).toContainEqual(expect.stringMatching(/「宏达公司」已上传；还有同名客户/));
});

test("a package that a colleague has changed keeps the quotes that were deleted with it offline", async () => {
  const computer = newComputer();
  const { saveQuote, saveBidPackage, shopId } = (await allowOffline(computer)).getSnapshot();
  await saveQuote(quote({ id: "first" }), null);
  const slot = { subjectId: "a", quoteId: "first", label: "A", issuer: {} as never };
  const pkg = await saveBidPackage(bidPackage({ id: "pkg", quotes: [slot] }), null);

  const { deleteQuote, deleteBidPackage } = (await openOfflineStore(computer)).getSnapshot();
  await deleteQuote("first");
  await deleteBidPackage("pkg");
  service.changeRecord({ shopId, entity: "bid_packages", id: "pkg", data: { ...pkg, status: "exported" } });

  const store = await signIn(neighbour, computer);
  await uploaded(store);
  expect(service.records({ shopId, entity: "quotes" })).toMatchObject([{ id: "first", data: { id: "first" } }]);
  expect(store.getSnapshot()).toMatchObject({ quotes: [{ id: "first" }], bidPackages: [{ status: "exported" }] });
});

test("goods that came back and were deleted offline lower a debt until the service knows of it", async () => {
  const computer = newComputer();
  const { saveOrder, shopId } = (await allowOffline(computer)).getSnapshot();
  const [deleted, kept] = ["deleted", "kept"].map((id) => ({
    back: order({ id, totalAmount: -24, wipeAmount: -24, setOffs: [{ orderId: `debt ${id}`, amount: -24 }] }),
    debt: order({
      ...{ id: `debt ${id}`, totalAmount: 50, wipeAmount: 24, unpaidAmount: 26 },
      setOffs: [{ orderId: id, amount: 24 }],
    }),
  }));
  if (!deleted || !kept) throw new Error("no orders");
  for (const { back, debt } of [deleted, kept]) for (const each of [back, debt]) await saveOrder(each, undefined, null);
  const { deleteOrder } = (await openOfflineStore(computer)).getSnapshot();
  await deleteOrder("deleted");
  await deleteOrder("kept");
  for (const data of [
    { ...deleted.debt, receivedAmount: 10, unpaidAmount: 16 },
    { ...kept.back, remark: "同事" },
  ]) {
    service.changeRecord({ shopId, entity: "orders", id: data.id, data });
  }

  const store = await signIn(neighbour, computer);
  const stop = store.start();
  await uploaded(store);
  window.dispatchEvent(new Event("online"));
  const owed = () => Object.fromEntries(ordersOf(store).map(({ id, unpaidAmount }) => [id, unpaidAmount]));
  await expect.poll(owed).toEqual({ "debt deleted": 40, "debt kept": 26, kept: 0 });
  stop();
});

test("a ledger that could not be read when its shop was opened is read at the next try", async () => {
  const computer = newComputer();
  const closed = await signIn(neighbour, computer);
  await closed.getSnapshot().saveOrder(order({ id: "a", remark: "一" }), undefined, null);
  await closed.getSnapshot().retrySync(true);
  prepareWindow(service.url, computer);
  const store = (await import("./appStore")).createAppStore();
  opened.push(store);

  const { transaction } = IDBDatabase.prototype;
  const disk = vi.spyOn(IDBDatabase.prototype, "transaction").mockImplementation(function (
    this: IDBDatabase,
    names,
    mode,
    options,
  ) {
    if ([...names].includes("orders") && mode !== "readwrite") throw new Error("磁盘读取失败");
    return transaction.call(this, names, mode, options);
  });
  const { login, retrySync } = store.getSnapshot();
  expect(await login(neighbour.account, neighbour.password)).toMatchObject({ ok: false });
  disk.mockRestore();
  expect(await retrySync(true)).toBe(true);
  expect(remarks(ordersOf(store))).toEqual({ a: "一" });
});

test("what the shop prints and how it numbers is known without the service too", async () => {
  const computer = newComputer();
  const online = await allowOffline(computer);
  await online.getSnapshot().updateSettings({ orderPrefix: "KY", phone: "88886666" });
  const { settings, generateCode } = (await openOfflineStore(computer)).getSnapshot();
  expect(settings).toMatchObject({ storeName: "隔壁快印", address: "大学路 20 号", phone: "88886666" });
  expect(await generateCode()).toMatch(/^KY\d{10}-/);
});

test("a change whose upload was never answered is uploaded once, also when the program was closed meanwhile", async () => {
  const computer = newComputer();
  await allowOffline(computer);
  const { saveOrder } = (await openOfflineStore(computer)).getSnapshot();
  await saveOrder(order({ id: "a", remark: "一" }), undefined, null);
  await saveOrder(order({ id: "b", remark: "二" }), undefined, null);

  service.answerNext({ path: "/sync/push", drop: "after" });
  const closed = await signIn(neighbour, computer);
  await expect.poll(() => orderedFrom(neighbour)).toEqual({ a: "一", b: "二" });
  closed.getSnapshot().logout();

  const store = await signIn(neighbour, computer);
  await uploaded(store);
  expect(store.getSnapshot().syncIssues).toEqual([]);
  expect(remarks(ordersOf(store))).toEqual({ a: "一", b: "二" });
});

test("a change that arrived without an answer does not stand in the way of the next one made offline", async () => {
  const computer = newComputer();
  const online = (await allowOffline(computer)).getSnapshot();
  await online.saveOrder(order({ id: "a", remark: "一" }), undefined, null);
  const change = async (remark: string) =>
    (await openOfflineStore(computer)).getSnapshot().saveOrder(order({ id: "a", remark }), undefined, undefined);
  await change("二");
  service.answerNext({ path: "/sync/push", drop: "after" });
  service.answerNext({ path: "/sync/push", drop: "before", times: 100 });
  const closed = await signIn(neighbour, computer);
  await expect.poll(() => orderedFrom(neighbour)).toEqual({ a: "二" });
  closed.getSnapshot().logout();

  await change("三");
  service.answerNormally();
  const store = await signIn(neighbour, computer);
  await uploaded(store);
  expect([orderedFrom(neighbour), store.getSnapshot().syncIssues]).toEqual([{ a: "三" }, []]);
});

test("changes made offline stay with their shop when another one is opened in the middle of the upload", async () => {
  const computer = newComputer();
  const online = await signIn(owner, computer);
  await online.getSnapshot().setupOfflineVault(UNLOCK_CODE);
  const offline = (await openOfflineStore(computer)).getSnapshot();
  await offline.updateSettings({ phone: "0531" });
  await offline.saveOrder(order({ id: "a", remark: "一" }), undefined, null);

  service.forgetRequests();
  service.answerNext({ path: "/shop", method: "PATCH", delayMs: 500 });
  const store = await signIn(owner, computer);
  await expect.poll(() => service.requests({ path: "/shop" }).some(({ method }) => method === "PATCH")).toBe(true);
  const [first, second] = service.shopsOf(owner);
  expect(await store.getSnapshot().switchShop(second?.shopId ?? "")).toEqual({ ok: true });
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect([orderedFrom(owner, 0), orderedFrom(owner, 1)]).toEqual([{}, {}]);
  // The shop's settings, the order and its entry in the log.
  expect(store.getSnapshot()).toMatchObject({ pendingCount: 0, waitingElsewhere: new Map([[first?.shopId, 3]]) });

  await store.getSnapshot().switchShop(first?.shopId ?? "");
  await expect.poll(() => [orderedFrom(owner, 0), orderedFrom(owner, 1)]).toEqual([{ a: "一" }, {}]);
});

test("an answer that says nothing known holds up no other change", async () => {
  const computer = newComputer();
  await allowOffline(computer);
  await (await openOfflineStore(computer)).getSnapshot().saveOrder(order({ id: "a", remark: "一" }), undefined, null);

  // The order's entry in the log follows it.
  const results = [{ status: "later" }, { status: "ok", version: 1, data: { id: "log" } }];
  service.answerNext({ path: "/sync/push", status: 200, body: { results } });
  await signIn(neighbour, computer);
  await expect.poll(() => orderedFrom(neighbour)).toEqual({ a: "一" });
});

test.each([
  ["changed", { a: "三" }],
  ["deleted", {}],
])("the late answer to a save does not undo that the record was %s since", async (fate, expected) => {
  const store = await signIn(neighbour);
  const { saveOrder, retrySync } = store.getSnapshot();
  const place = { shopId: service.shopsOf(neighbour)[0]?.shopId, entity: "orders", id: "a" } as const;
  const saved = { ...order({ id: "a", remark: "二" }) };
  const results = [{ id: "a", status: "ok", version: 1, data: saved }];
  service.answerNext({ path: "/sync/push", delayMs: 500, status: 200, body: { results } });
  const save = saveOrder(order({ id: "a", remark: "二" }), undefined, null);
  service.changeRecord({ ...place, data: saved });
  if (fate === "deleted") service.deleteRecord(place);
  else service.changeRecord({ ...place, data: { ...saved, remark: "三" } });
  expect(await retrySync(true)).toBe(true);
  await save;
  expect(remarks(ordersOf(store))).toEqual(expected);
});

test("a save whose answer was lost can simply be repeated", async () => {
  const store = await signIn(neighbour);
  const { saveOrder } = store.getSnapshot();
  service.answerNext({ path: "/sync/push", drop: "after" });
  await expect(saveOrder(order({ id: "a" }), undefined, null)).rejects.toThrow("结果未知，请核对后再试");
  const { checkServerHealth } = await import("../cloud/client");
  await checkServerHealth();
  await saveOrder(order({ id: "a" }), undefined, null);
  // The version tells only whether a pull has brought the first save in between.
  expect(ordersOf(store)).toMatchObject([{ id: "a" }]);
});

test("a change made while its forerunner is uploaded follows it", async () => {
  const computer = newComputer();
  const online = await allowOffline(computer);
  await online.getSnapshot().saveOrder(order({ id: "a", remark: "一" }), undefined, undefined);

  // The window is reloaded while the service is down: signed in still, but working from the vault.
  service.answerNext({ path: "/auth/me", drop: "before" });
  prepareWindow(service.url, computer);
  const { createAppStore } = await import("./appStore");
  const store = createAppStore();
  const stop = store.start();
  await expect.poll(() => store.getSnapshot().booting).toBe(false);
  service.answerNext({ path: "/auth/login", drop: "before" });
  await store.getSnapshot().unlockOffline(UNLOCK_CODE);

  const { saveOrder } = store.getSnapshot();
  await saveOrder(order({ id: "a", remark: "二" }), undefined, undefined);
  service.forgetRequests();
  service.answerNext({ path: "/sync/push", delayMs: 300 });
  window.dispatchEvent(new Event("online"));
  const pushed = (times: number) => expect.poll(() => service.requests({ path: "/sync/push" })).toHaveLength(times);
  await pushed(1);
  await saveOrder(order({ id: "a", remark: "三" }), undefined, undefined);
  // The answer to the first upload is not what the list goes back to.
  service.answerNext({ path: "/sync/push", delayMs: 300 });
  await pushed(2);
  expect(remarks(ordersOf(store))).toEqual({ a: "三" });
  await uploaded(store);
  stop();
  expect(orderedFrom(neighbour)).toEqual({ a: "三" });
  expect([store.getSnapshot().syncIssues, remarks(ordersOf(store))]).toEqual([[], { a: "三" }]);
});

test.each([
  ["from the offline ledger", { path: "/auth/me", drop: "before" }],
  ["while its shop is being opened", { path: "/shop", delayMs: 500 }],
] as const)("a new record that arrived unanswered and was deleted does not come back %s", async (_, fault) => {
  const computer = newComputer();
  const online = (await allowOffline(computer)).getSnapshot();
  await online.saveOrder(order({ id: "old", remark: "一" }), undefined, undefined);
  const { saveOrder } = (await openOfflineStore(computer)).getSnapshot();
  await saveOrder(order({ id: "new" }), undefined, undefined);
  await saveOrder(order({ id: "old", remark: "二" }), undefined, undefined);
  const place = { shopId: online.shopId, entity: "orders", id: "new" } as const;
  service.changeRecord({ ...place, data: { ...order({ id: "new" }) } });
  service.deleteRecord(place);

  // Signed in still. Without an answer the window works from the vault, until the network returns.
  service.forgetRequests();
  service.answerNext(fault);
  prepareWindow(service.url, computer);
  const store = (await import("./appStore")).createAppStore();
  opened.push(store);
  const stop = store.start();
  await expect.poll(() => service.requests({ path: fault.path })).toHaveLength(1);
  if (fault.path === "/auth/me") {
    await expect.poll(() => store.getSnapshot().booting).toBe(false);
    service.answerNext({ path: "/auth/login", drop: "before" });
    await store.getSnapshot().unlockOffline(UNLOCK_CODE);
  }
  window.dispatchEvent(new Event("online"));
  await expect.poll(() => orderedFrom(neighbour).old).toBe("二");
  expect(orderedFrom(neighbour)).toEqual({ old: "二" });
  stop();
});

test("a shop switched in the middle of a pull takes nothing of the other shop along", async () => {
  const [first, second] = service.shopsOf(owner);
  for (const [shop, id] of [
    [first, "of-first"],
    [second, "of-second"],
  ] as const) {
    service.changeRecord({ shopId: shop?.shopId, entity: "orders", id, data: { ...order({ id }) } });
  }
  const store = await signIn(owner);
  expect(ordersOf(store).map(({ id }) => id)).toEqual(["of-first"]);

  service.changeRecord({ shopId: first?.shopId, entity: "orders", id: "late", data: { ...order({ id: "late" }) } });
  service.answerNext({ path: "/sync/pull", delayMs: 200 });
  const pull = store.getSnapshot().retrySync(true);
  await expect.poll(() => store.getSnapshot().syncActive).toBe(true);
  expect(await store.getSnapshot().switchShop(second?.shopId ?? "")).toEqual({ ok: true });
  await pull;

  const { getAllRecords } = await import("../local/database");
  expect(ordersOf(store).map(({ id }) => id)).toEqual(["of-second"]);
  expect((await getAllRecords("orders")).map(({ id }) => id)).toEqual(["of-second"]);
});

test("a first sync removes what the shop no longer knows, and keeps what is saved while it runs", async () => {
  const computer = newComputer();
  const before = await signIn(neighbour, computer);
  const { deleteRecord, putRecord } = await import("../local/database");
  // Left over from a sync that never came to its end.
  await putRecord("orders", order({ id: "unknown" }));
  await deleteRecord("settings", "shopScope");
  before.getSnapshot().logout();

  service.answerNext({ path: "/sync/pull", delayMs: 300 });
  prepareWindow(service.url, computer);
  const { createAppStore } = await import("./appStore");
  const store = createAppStore();
  opened.push(store);
  const signedIn = store.getSnapshot().login(neighbour.account, neighbour.password);
  await expect.poll(() => store.getSnapshot().syncActive).toBe(true);
  await store.getSnapshot().saveOrder(order({ id: "new" }), undefined, null);
  await signedIn;
  expect(ordersOf(store).map(({ id }) => id)).toEqual(["new"]);
});

test("a shop whose settings could not be had is read-only, and no news pass for its ledger, until the next try", async () => {
  const computer = newComputer();
  const closed = await signIn(neighbour, computer);
  await closed.getSnapshot().saveOrder(order({ id: "a" }), undefined, null);
  await closed.getSnapshot().retrySync(true);
  // Signed in still: the window is loaded anew.
  service.answerNext({ path: "/shop", status: 503 });
  prepareWindow(service.url, computer);
  const store = (await import("./appStore")).createAppStore();
  opened.push(store);
  const stop = store.start();
  await expect.poll(() => store.getSnapshot().booting).toBe(false);
  const place = { shopId: service.shopsOf(neighbour)[0]?.shopId, entity: "orders", id: "b" } as const;
  service.changeRecord({ ...place, data: { ...order({ id: "b" }) } });
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(store.getSnapshot()).toMatchObject({ canWrite: false, syncVerified: false });

  expect(await store.getSnapshot().retrySync(true)).toBe(true);
  expect(store.getSnapshot()).toMatchObject({ canWrite: true, settings: { storeName: "隔壁快印" } });
  expect(ordersOf(store).map(({ id }) => id)).toEqual(["b", "a"]);
  stop();
});

test("the unlock code of one shop does not open the copy of another", async () => {
  const computer = newComputer();
  await allowOffline(computer);
  const { writeShopScope } = await import("../cloud/shopCache");
  await writeShopScope("another-shop");
  await expect(openOfflineStore(computer)).rejects.toThrow("本机还没有可离线使用的账本");
});

test("a page that promises more without getting further ends the pull", async () => {
  const store = await signIn(neighbour);
  // Its first word may come late, and would make the program ask once more.
  (await import("../cloud/liveChannel")).stopLiveSync();
  service.forgetRequests();
  const { readSyncRev } = await import("../cloud/syncProgress");
  const stuck = { changes: [], rev: readSyncRev(), hasMore: true };
  service.answerNext({ path: "/sync/pull", status: 200, body: stuck });
  expect(await store.getSnapshot().retrySync()).toBe(true);
  expect(service.requests({ path: "/sync/pull" })).toHaveLength(1);
  expect(store.getSnapshot()).toMatchObject({ syncIncomplete: true, syncFailed: false });
});

test("a check for updates that nobody answers does not pass for good news", async () => {
  const store = await signIn(neighbour);
  const told = () => store.getSnapshot().toasts.map(({ text }) => text);
  service.answerNext({ path: "/release/latest", drop: "before" });
  await store.getSnapshot().releaseRefresh(true);
  expect(told()).toContain("没能检查更新，请检查网络或稍后再试");
});
