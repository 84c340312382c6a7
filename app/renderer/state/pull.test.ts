import { afterEach, beforeEach, expect, test } from "vitest";
import { openCloudStore, openOfflineStore, openVaultedStore } from "../../../tests/support/appStore";
import { newComputer } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import type { Account } from "../core/records/money";
import type { Order } from "../core/records/order";
import { account, expense } from "../core/records/samples/money";
import { order, payment } from "../core/records/samples/order";
import type { AppStoreHandle } from "./appStore";
import { isCountedSince } from "./lateMoney";

const { neighbour } = DEMO_ACCOUNTS;

let service: RunningService;
let store: AppStoreHandle;
const app = () => store.getSnapshot();
const shownRemark = () => app().orders.find(({ id }) => id === "a")?.remark;
const storedRemark = async () => (await (await import("../local/database")).getRecord("orders", "a"))?.remark;

const changeElsewhere = (remark: string) => {
  const [shop] = service.shopsOf(neighbour);
  service.changeRecord({ shopId: shop?.shopId, entity: "orders", id: "a", data: { ...order({ id: "a", remark }) } });
};

beforeEach(async () => {
  service = await startService();
});
afterEach(async () => {
  app().logout();
  await service.close();
});

test("a change that waits for its upload is not overwritten by a pull", async () => {
  const computer = newComputer();
  store = await openVaultedStore(service, neighbour, computer);
  await app().saveOrder(order({ id: "a", remark: "原来的" }), undefined, undefined);
  app().logout();
  store = await openOfflineStore(computer);
  await app().saveOrder(order({ id: "a", remark: "离线" }), undefined, undefined);
  changeElsewhere("办公室");

  service.answerNext({ path: "/sync/push", status: 503, times: 100 });
  store = await openCloudStore(service, neighbour, computer);
  await expect.poll(() => app().pendingCount).toBeGreaterThan(0);
  expect([shownRemark(), await storedRemark()]).toEqual(["离线", "离线"]);

  service.answerNormally();
  await app().retrySync(true);
  await expect.poll(() => [shownRemark(), app().syncIssues.length]).toEqual(["办公室", 1]);
  expect(await storedRemark()).toBe("办公室");
});

test("a new record that has arrived without an answer is not sent again: somebody may be deleting it", async () => {
  const computer = newComputer();
  store = await openVaultedStore(service, neighbour, computer);
  app().logout();
  store = await openOfflineStore(computer);
  await app().saveOrder(order({ id: "a", remark: "离线" }), undefined, null);
  changeElsewhere("离线");

  service.answerNext({ path: "/sync/push", status: 503, times: 100 });
  store = await openCloudStore(service, neighbour, computer);
  const { listOutboxOps } = await import("../cloud/outbox");
  await expect.poll(async () => (await listOutboxOps()).map(({ entity }) => entity)).toEqual(["audit_logs"]);
  expect([shownRemark(), await storedRemark()]).toEqual(["离线", "离线"]);
});

test("changes that hold no record are left out and do not hold up the others", async () => {
  store = await openCloudStore(service, neighbour);
  // News of the shop's first products may come late, and would take the answer below.
  (await import("../cloud/liveChannel")).stopLiveSync();
  const { readSyncRev } = await import("../cloud/syncProgress");
  const sound = { entity: "orders", id: "a", op: "upsert", version: 1, data: { ...order({ id: "a", remark: "一" }) } };
  const changes = [null, { ...sound, id: undefined }, { ...sound, id: "b", data: "二" }, sound];
  const rev = readSyncRev() + 1;
  service.answerNext({ path: "/sync/pull", status: 200, body: { changes, rev, hasMore: false } });
  expect(await app().retrySync(true)).toBe(true);
  expect([app().orders.map(({ id }) => id), await storedRemark(), readSyncRev()]).toEqual([["a"], "一", rev]);
});

test("a page that was on its way does not replace what was saved meanwhile", async () => {
  store = await openCloudStore(service, neighbour);
  await app().saveOrder(order({ id: "a", remark: "一" }), undefined, undefined);
  const old = { ...order({ id: "a", remark: "一" }) };
  const changes = [{ entity: "orders", id: "a", op: "upsert", version: 1, data: old }];
  const { readSyncRev } = await import("../cloud/syncProgress");
  const page = { changes, rev: readSyncRev() + 1, hasMore: false };
  service.answerNext({ path: "/sync/pull", status: 200, body: page, delayMs: 500 });
  const pulled = app().retrySync(true);
  await expect.poll(() => app().syncActive).toBe(true);
  await app().saveOrder(order({ id: "a", remark: "二" }), undefined, undefined);
  expect(await pulled).toBe(true);
  expect([shownRemark(), await storedRemark()]).toEqual(["二", "二"]);
});

test("a usual account that was deleted can be opened again, also once the deletion has come back", async () => {
  store = await openCloudStore(service, neighbour);
  const drawer = account({ id: "acc_cash" });
  await app().openAccounts([drawer]);
  await app().deleteAccount(drawer.id);
  await app().retrySync(true);
  await app().openAccounts([drawer]);
  expect(app().accounts).toMatchObject([{ id: drawer.id }]);
});

test("an answer that was on its way does not give the shop its former name back", async () => {
  store = await openCloudStore(service, neighbour);
  const { readSyncRev } = await import("../cloud/syncProgress");
  const page = { changes: [], rev: readSyncRev() + 1, hasMore: false, shop: { name: "旧名" } };
  service.answerNext({ path: "/sync/pull", status: 200, body: page, delayMs: 500 });
  const pulled = app().retrySync(true);
  await expect.poll(() => app().syncActive).toBe(true);
  await app().updateSettings({ storeName: "新名" });
  expect(await pulled).toBe(true);
  expect(app().settings.storeName).toBe("新名");
});

test("a payment taken offline is booked on the order as others have changed it, and nobody is alarmed", async () => {
  const computer = newComputer();
  const owed = order({ id: "a", totalAmount: 100, unpaidAmount: 100 });
  store = await openVaultedStore(service, neighbour, computer);
  await app().saveOrder(owed, undefined, null);
  app().logout();
  store = await openOfflineStore(computer);
  const payments = [payment({ amount: 30 })];
  const paid = { ...owed, receivedAmount: 30, unpaidAmount: 70, status: "partial", payments } as const;
  await app().saveOrder(paid, undefined, undefined);
  const [shop] = service.shopsOf(neighbour);
  const data = { ...owed, taskName: "办公室改的" };
  service.changeRecord({ shopId: shop?.shopId, entity: "orders", id: "a", data });

  store = await openCloudStore(service, neighbour, computer);
  const expected = { taskName: "办公室改的", receivedAmount: 30, unpaidAmount: 70, payments: [{ amount: 30 }] };
  const held = () => service.records({ shopId: shop?.shopId, entity: "orders" })[0]?.data;
  await expect.poll(held).toMatchObject(expected);
  await expect.poll(app).toMatchObject({ pendingCount: 0, syncIssues: [], orders: [expected] });
});

test("money from before a count that comes in after it is named: where it was counted, the balance holds it twice", async () => {
  store = await openCloudStore(service, neighbour);
  const [shop] = service.shopsOf(neighbour);
  const bring = async (entity: "accounts" | "orders", data: Account | Order) => {
    service.changeRecord({ shopId: shop?.shopId, entity, id: data.id, data: { ...data } });
    await app().retrySync(true);
  };
  const sold = (id: string, time: string) => {
    const at = { createdAt: `2025-03-04 ${time}`, updatedAt: `2025-03-04 ${time}` };
    const payments = [payment({ amount: 77, accountId: "drawer", date: "2025-03-04", ...at })];
    return order({ id, receivedAmount: 77, accountId: "drawer", businessDate: "2025-03-04 09:00", payments, ...at });
  };
  const countedAt = "2025-03-04 20:00:00";
  const counted = { openingBalance: 500, openingDate: "2025-03-04", countedAt, updatedAt: countedAt };
  await bring("orders", sold("known", "19:00:00"));
  await bring("accounts", account({ id: "drawer", name: "现金抽屉", ...counted }));
  const printed = { ...sold("known", "19:00:00"), printCount: 1 };
  await bring("orders", printed);
  await bring("orders", sold("since", "20:30:00"));
  expect(app().syncIssues).toEqual([]);
  await bring("orders", { ...sold("imported", "12:00"), importedAt: "2025-03-04 21:00:00" });
  // Both were missed here, and what was printed after the count comes behind it.
  service.limitPages({ size: 1 });
  const other = account({ id: "bank", name: "银行卡", ...counted });
  service.changeRecord({ shopId: shop?.shopId, entity: "accounts", id: other.id, data: { ...other } });
  await bring("orders", { ...sold("printed", "19:00:00"), accountId: "bank", payments: [], printCount: 1 });
  expect(app().syncIssues).toEqual([]);
  await bring("orders", sold("late", "19:30:00"));
  // The newest comes first, by the second: what is told within one stands in no order.
  const told = () => Object.fromEntries(app().syncIssues.map(({ recordId, message }) => [recordId, message]));
  const late = { late: "「现金抽屉」多 77.00" };
  await expect.poll(told).toEqual(late);

  // Entered after the count, under a day before it: by a clerk, and by the owner, who was asked.
  const rent = { amount: 88, accountId: "drawer", date: "2025-01-10", paidOn: "2025-03-04" };
  const entered = { createdAt: "2025-03-04 21:00:00", updatedAt: "2025-03-04 21:00:00" };
  for (const operatorId of ["clerk", app().currentUser!.id]) {
    const data = expense({ ...rent, ...entered, id: `rent-${operatorId}`, operatorId });
    service.changeRecord({ shopId: shop?.shopId, entity: "expenses", id: data.id, data: { ...data } });
  }
  await app().retrySync(true);
  const backdated = { ...late, "rent-clerk": "小李记在 2025-01-10，「现金抽屉」少 88.00" };
  await expect.poll(told).toEqual(backdated);

  // Booked by the wrong way, and put right after the count: only a clerk's correction has moved the balance.
  const userIds = { clerk: "clerk", owner: app().currentUser!.id };
  const byWeChat = (id: string) => ({ ...sold(id, "19:00:00"), accountId: "wechat", payments: [] });
  for (const [id, userId] of Object.entries(userIds)) {
    await bring("orders", { ...byWeChat(id), createdAt: "2025-03-04 09:00:00" });
    const corrected = { ...byWeChat(id), accountId: "drawer", createdAt: "2025-03-04 09:00:00" };
    await bring("orders", { ...corrected, updatedAt: "2025-03-04 21:00:00" });
    const entry = {
      id: `log-${id}`,
      at: "2025-03-04 21:00:00",
      action: "update",
      entityId: id,
      userId,
      userName: "小林",
    };
    service.changeRecord({ shopId: shop?.shopId, entity: "audit_logs", id: entry.id, data: entry });
    await app().retrySync(true);
  }
  const corrected = { ...backdated, clerk: "小林改过，「现金抽屉」多 77.00" };
  await expect.poll(told).toEqual(corrected);

  // An old bill of the owner's, which a clerk pays after the count.
  const bill = expense({ ...rent, id: "bill", settled: false, paidOn: "", operatorId: userIds.owner });
  const paid = { ...bill, settled: true, paidOn: "2025-03-04", paidAt: entered.updatedAt, ...entered };
  const entry = { id: "log-bill", at: entered.updatedAt, action: "update", entityId: "bill", userName: "小林" };
  for (const data of [bill, paid]) {
    service.changeRecord({ shopId: shop?.shopId, entity: "expenses", id: "bill", data: { ...data } });
    await app().retrySync(true);
  }
  service.changeRecord({
    shopId: shop?.shopId,
    entity: "audit_logs",
    id: entry.id,
    data: { ...entry, userId: "clerk" },
  });
  await app().retrySync(true);
  const moved = { ...corrected, bill: "小林改过，「现金抽屉」少 88.00" };
  await expect.poll(told).toEqual(moved);

  // Of two that were deleted, the log tells which one was still there at the count. Its lines come on pages of their own.
  for (const [id, time] of [
    ["known", "19:45:00"],
    ["printed", "21:00:00"],
  ] as const) {
    service.deleteRecord({ shopId: shop?.shopId, entity: "orders", id });
    const entry = { id: `log-${id}`, at: `2025-03-04 ${time}`, action: "delete", entity: "order", entityId: id };
    service.changeRecord({ shopId: shop?.shopId, entity: "audit_logs", id: entry.id, data: entry });
  }
  await app().retrySync(true);
  await expect.poll(told).toEqual({ ...moved, known: "已删除，「现金抽屉」少 77.00" });

  // Once the drawer is counted again, nobody has to know.
  const isSettled = (at: string) => {
    const drawer = account({ id: "drawer", openingDate: at.slice(0, 10), countedAt: at, updatedAt: at });
    return app().syncIssues.every((issue) => isCountedSince(issue, [drawer]));
  };
  expect([isSettled(countedAt), isSettled("2999-01-01 20:00:00")]).toEqual([false, true]);
});
