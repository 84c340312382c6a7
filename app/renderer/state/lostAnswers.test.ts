import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openCloudStore, openOfflineStore, openVaultedStore } from "../../../tests/support/appStore";
import { newComputer } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import { buildDefaultAccounts } from "../core/accounts";
import { prepayBalances } from "../core/cashFlow";
import { keepPrepaid, openingMovement } from "../core/openingPrepay";
import type { AuditEntry } from "../core/records/audit";
import type { Order } from "../core/records/order";
import type { Purchase } from "../core/records/purchasing";
import { bidPackage, bidSubject } from "../core/records/samples/bids";
import { customer } from "../core/records/samples/customer";
import { account } from "../core/records/samples/money";
import { order, payment } from "../core/records/samples/order";
import { soundRecord } from "../core/soundRecord";
import type { AppStoreHandle } from "./appStore";

const { neighbour } = DEMO_ACCOUNTS;

let service: RunningService;
let store: AppStoreHandle;
const app = () => store.getSnapshot();
const reachAgain = async () => (await import("../cloud/client")).checkServerHealth();

beforeEach(async () => {
  service = await startService();
});
afterEach(async () => {
  vi.useRealTimers();
  app().logout();
  await service.close();
});

describe("pressed again after a lost answer", () => {
  const id = "a";
  const stored = order({ id, totalAmount: 100, receivedAmount: 60, unpaidAmount: 40, payments: [payment()] });
  const paid = { ...stored, receivedAmount: 70, unpaidAmount: 30, payments: [payment(), payment({ id: "pay_2" })] };
  const at = "2025-03-02 10:00:00";
  const refund = { amount: 5, accountId: "", payMethod: "现金", reason: "", mark: { id: "rfd_1", createdAt: at } };
  const opened = () => app().orders.find((found) => found.id === id);

  const SAVES: [string, (base: Order | undefined) => Promise<void>, object | undefined][] = [
    ["a payment", (base) => app().saveOrder({ ...base, ...paid }, "登记收款 10.00 元", base), { receivedAmount: 70 }],
    ["a refund", () => app().refundOrder(id, refund), { refundedAmount: 5, refunds: [{ amount: 5 }] }],
    ["a write-off", (base) => app().writeOffOrder(id, { amount: 5, reason: "倒闭", at }, base), { writeOffAmount: 5 }],
    ["a deletion", () => app().deleteOrder(id, "重复录入"), undefined],
  ];

  test.each(SAVES.flatMap(([name, ...rest]) => [true, false].map((isSeen) => [name, isSeen, ...rest] as const)))(
    "%s is booked and logged once, its first try seen meanwhile: %s",
    async (_, isSeen, save, expected) => {
      store = await openCloudStore(service, neighbour);
      await app().saveOrder(stored, undefined, null);
      const base = opened();
      const { shopId } = app();
      const logged = () =>
        service
          .records({ shopId, entity: "audit_logs" })
          .filter(({ data }) => (data as unknown as AuditEntry).entityId === id);
      await expect.poll(logged).toHaveLength(1);

      service.answerNext({ path: "/sync/push", drop: "after" });
      await expect(save(base)).rejects.toThrow("结果未知，请核对后再试");
      await reachAgain();
      if (isSeen) await app().retrySync(true);
      await save(base);
      const held = service.records({ shopId, entity: "orders" }).find((record) => record.id === id)?.data;
      if (expected) expect(held).toMatchObject(expected);
      else expect([held, opened()]).toEqual([undefined, undefined]);
      await expect.poll(logged).toHaveLength(2);
    },
  );
});

test.each([true, false])(
  "a payment that arrived unanswered is said to be there, though a colleague was paid since: seen meanwhile: %s",
  async (isSeen) => {
    const debt = order({ id: "a", totalAmount: 100, unpaidAmount: 100 });
    const own = { ...debt, receivedAmount: 40, unpaidAmount: 60, payments: [payment({ id: "own", amount: 40 })] };
    const payments = [...own.payments, payment({ id: "theirs", amount: 10 })];
    store = await openCloudStore(service, neighbour);
    await app().saveOrder(debt, undefined, null);
    const [opened] = app().orders;
    await expect.poll(() => service.records({ shopId: app().shopId, entity: "audit_logs" })).toHaveLength(1);
    if (!isSeen) (await import("../cloud/liveChannel")).stopLiveSync();
    service.answerNext({ path: "/sync/push", drop: "after" });
    await expect(app().saveOrder(own, undefined, opened)).rejects.toThrow("结果未知");
    await reachAgain();
    const data = { ...own, receivedAmount: 50, unpaidAmount: 50, payments };
    service.changeRecord({ shopId: app().shopId, entity: "orders", id: "a", data });
    if (isSeen) await expect.poll(() => app().orders).toMatchObject([{ receivedAmount: 50 }]);
    await expect(app().saveOrder(own, undefined, opened)).rejects.toThrow("刚才那笔钱其实已经登记好了");
    expect(app().orders).toMatchObject([{ receivedAmount: 50, payments: [{ id: "own" }, { id: "theirs" }] }]);
  },
);

test.each(["before", "after"] as const)(
  "a save whose answer is lost is in the offline ledger, and booked once when the line is back, lost %s",
  async (drop) => {
    const computer = newComputer();
    store = await openVaultedStore(service, neighbour, computer);
    (await import("../cloud/liveChannel")).stopLiveSync();
    const log = () => service.records({ shopId: app().shopId, entity: "audit_logs" });
    const paid = (receivedAmount: number) => {
      const payments = [payment({ id: `pay_${receivedAmount}`, amount: receivedAmount })];
      return { totalAmount: 400, receivedAmount, unpaidAmount: 400 - receivedAmount, payments };
    };
    await app().saveOrder(order({ id: "a", totalAmount: 400, unpaidAmount: 400 }), undefined, null);
    await expect.poll(log).toHaveLength(1);
    const [base] = app().orders;
    const tries = [
      () => app().saveOrder({ ...base!, ...paid(100) }, "登记收款 100.00 元", base),
      () => app().saveOrder(order({ id: "new", ...paid(150) }), undefined, null),
    ];
    for (const save of tries) {
      service.answerNext({ path: "/sync/push", drop });
      await expect(save()).rejects.toThrow("结果未知");
      await reachAgain();
    }
    app().logout();

    store = await openOfflineStore(computer);
    const received = () => Object.fromEntries(app().orders.map((each) => [each.id, each.receivedAmount]));
    expect(received()).toEqual({ a: 100, new: 150 });
    expect(app().takenOver.map(({ entityId }) => entityId)).toEqual(["a", "new"]);
    const made = app().orders.find(({ id }) => id === "new");
    await app().saveOrder({ ...made!, ...paid(250) }, undefined, made);
    app().logout();
    store = await openOfflineStore(computer);
    expect([received(), app().takenOver]).toEqual([{ a: 100, new: 250 }, []]);
    app().logout();

    store = await openCloudStore(service, neighbour, computer);
    await expect.poll(() => app().pendingCount).toBe(0);
    expect([received(), app().syncIssues]).toEqual([{ a: 100, new: 250 }, []]);
    expect(log().filter(({ data }) => String(data?.summary).includes("登记收款 100.00 元"))).toHaveLength(1);
  },
);

test("what arrived without an answer is told in the log, though nobody presses again, and once if somebody does", async () => {
  store = await openCloudStore(service, neighbour);
  const stop = store.start();
  const logged = () =>
    service
      .records({ shopId: app().shopId, entity: "audit_logs" })
      .map(({ data }) => data as unknown as AuditEntry)
      .map(({ action, summary }) => `${action} ${summary}`);
  const tryInVain = async (save: Promise<void>) => {
    await expect(save).rejects.toThrow("结果未知");
    await reachAgain();
    await app().retrySync(true);
    window.dispatchEvent(new Event("online"));
  };
  const typed = order({ id: "a", totalAmount: 80, unpaidAmount: 80 });
  service.answerNext({ path: "/sync/push", drop: "after" });
  await tryInVain(app().saveOrder(typed, undefined, null));
  await expect.poll(logged).toEqual(["create 新建单据，应收 80.00 元"]);
  await app().saveOrder(typed, undefined, null);

  const [base] = app().orders;
  service.answerNext({ path: "/sync/push", drop: "after" });
  await tryInVain(app().saveOrder({ ...base!, totalAmount: 8 }, undefined, base));
  await expect.poll(logged).toContain("update 应收 80.00 → 8.00");
  await app().saveOrder({ ...base!, totalAmount: 8 }, undefined, base);

  service.answerNext({ path: "/sync/push", drop: "after" });
  await tryInVain(app().writeOffOrder("a", { amount: 3, reason: "倒闭" }));
  await expect.poll(logged).toContain("update 坏账核销 3.00 元（倒闭），未结变为 5.00 元");
  service.answerNext({ path: "/sync/push", drop: "after" });
  await tryInVain(app().deleteOrder("a", "删除理由：重复录入"));
  await expect.poll(logged).toContain("delete 应收 8.00 元，已收 0.00 元；删除理由：重复录入");
  await app().deleteOrder("a", "删除理由：重复录入");

  await app().saveBidSubject(bidSubject(), null);
  await app().saveBidPackage(bidPackage(), null);
  for (const remove of [() => app().deleteBidSubject(bidSubject().id), () => app().deleteBidPackage(bidPackage().id)]) {
    service.answerNext({ path: "/sync/push", drop: "after" });
    await tryInVain(remove());
  }
  await expect.poll(logged).toEqual(expect.arrayContaining(["delete 删除投标主体", "delete 删除三方报价包"]));

  service.answerNext({ path: "/sync/push", drop: "before" });
  await tryInVain(app().saveOrder(order({ id: "b" }), undefined, null));
  await app().saveOrder(order({ id: "c", totalAmount: 5 }), undefined, null);
  await expect.poll(logged).toContain("create 新建单据，应收 5.00 元");
  expect(logged()).toHaveLength(8);
  stop();
});

test("what old orders had lowered is owed again, and no card gains by them, though the line broke as they went", async () => {
  store = await openCloudStore(service, neighbour);
  const stop = store.start();
  const who = { customerId: "a", customerName: "福满楼", importedAt: "2026-01-02 09:00:00" };
  const debt = { totalAmount: 50, wipeAmount: 24, unpaidAmount: 26, setOffs: [{ orderId: "back", amount: 24 }] };
  const setOffs = [{ orderId: "debt", amount: -24 }];
  const byCard = { businessDate: "2025-12-05", totalAmount: 80, receivedAmount: 80, prepayAmount: 80 };
  const told = { customerId: "a", customerName: "福满楼", kind: "recharge", date: "2025-12-31", remark: "" } as const;
  const operator = { operatorId: "", operatorName: "" };
  const records = {
    orders: [
      order({ ...who, ...debt, id: "debt", code: "GD1" }),
      order({ ...who, id: "back", code: "GD2", totalAmount: -24, wipeAmount: -24, setOffs }),
      order({ ...who, ...byCard, id: "deleted" }),
      order({ ...who, ...byCard, id: "moved" }),
    ],
    prepays: [openingMovement({ ...told, amount: 300 }, operator), keepPrepaid({ ...told, amount: 160 }, operator)],
  };
  for (const entity of ["orders", "prepays"] as const) {
    for (const data of records[entity]) {
      service.changeRecord({ shopId: app().shopId, entity, id: data.id, data: { ...data } });
    }
  }
  await app().retrySync(true);
  const balance = () => prepayBalances(app().prepays, app().orders).get("a");
  expect(balance()).toBe(300);

  const moved = app().orders.find(({ id }) => id === "moved")!;
  const owed = { customerId: "b", customerName: "阿芳奶茶", prepayAmount: 0, receivedAmount: 0, unpaidAmount: 80 };
  for (const leave of [
    () => app().deleteOrder("back", "重复录入"),
    () => app().deleteOrder("deleted", "重复录入"),
    () => app().saveOrder({ ...moved, ...owed }, undefined, moved),
  ]) {
    service.answerNext({ path: "/sync/push", drop: "after" });
    await expect(leave()).rejects.toThrow("结果未知");
    await reachAgain();
  }
  await app().retrySync(true);
  window.dispatchEvent(new Event("online"));
  await expect
    .poll(() => app().orders.find(({ id }) => id === "debt"))
    .toMatchObject({ unpaidAmount: 50, wipeAmount: 0 });
  await expect.poll(balance).toBe(300);
  const log = () => service.records({ shopId: app().shopId, entity: "audit_logs" }).map(({ data }) => data?.summary);
  await expect.poll(log).toContain("GD1 的欠款从 26.00 变成 50.00 元；单据 GD2 已删除");
  stop();
});

test("the shop is not followed for an order whose deletion never arrived", async () => {
  store = await openCloudStore(service, neighbour);
  const stop = store.start();
  const data = { ...order({ id: "back", totalAmount: -24, setOffs: [] }) };
  service.changeRecord({ shopId: app().shopId, entity: "orders", id: "back", data });
  await app().retrySync(true);
  service.answerNext({ path: "/sync/push", drop: "before" });
  await expect(app().deleteOrder("back", "重复录入")).rejects.toThrow("结果未知");
  await reachAgain();
  await app().retrySync(true);
  const { deviceStore } = await import("../core/basics/deviceStore");
  const noted = () => deviceStore.read(`wrenna.leaving.v1:${app().shopId}`);
  expect(noted()).toContain("back");
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 11 * 60_000 });
  window.dispatchEvent(new Event("online"));
  await expect.poll(noted).toBeNull();
  expect(app().orders).toHaveLength(1);
  stop();
});

test.each([true, false])(
  "what was typed after a lost answer is no other device's change, seen meanwhile: %s",
  async (isSeen) => {
    store = await openCloudStore(service, neighbour);
    if (!isSeen) (await import("../cloud/liveChannel")).stopLiveSync();
    await app().saveCustomer(customer({ id: "c" }), null);
    const [base] = app().customers;
    await expect.poll(() => service.records({ shopId: app().shopId, entity: "audit_logs" })).toHaveLength(1);
    service.answerNext({ path: "/sync/push", drop: "after" });
    await expect(app().saveCustomer(customer({ id: "c", phone: "138" }), base)).rejects.toThrow("结果未知");
    await reachAgain();
    if (isSeen) await app().retrySync(true);
    const typed = customer({ id: "c", phone: "138", remark: "月底结账" });
    await expect(app().saveCustomer(typed, base)).rejects.toThrow("刚才那次其实已经保存");
    expect(app().customers).toMatchObject([{ phone: "138" }]);
    await app().saveCustomer(typed, app().customers[0]);
    expect(app().customers).toMatchObject([{ remark: "月底结账" }]);
  },
);

test.each(["before", "after"] as const)(
  "the usual accounts are opened all or none, the answer lost %s",
  async (drop) => {
    store = await openCloudStore(service, neighbour);
    const accounts = buildDefaultAccounts().map((each) => ({ ...each, id: `acc_${each.kind}` }));
    service.answerNext({ path: "/sync/push", drop });
    await expect(app().openAccounts(accounts)).rejects.toThrow("网络已断开");
    const arrived = service.records({ shopId: app().shopId, entity: "accounts" });
    expect(arrived).toHaveLength(drop === "after" ? 5 : 0);
    await reachAgain();
    await app().openAccounts(accounts);
    expect(app().accounts.map(({ name }) => name)).toEqual(accounts.map(({ name }) => name));
  },
);

test("an order that a colleague has been paid for is not deleted by whoever saw it unpaid", async () => {
  store = await openCloudStore(service, neighbour);
  await app().saveOrder(order({ id: "a" }), undefined, null);
  const [seen] = app().orders;
  const data = { ...order({ id: "a", receivedAmount: 50, payments: [payment()] }) };
  service.changeRecord({ shopId: app().shopId, entity: "orders", id: "a", data });
  await app().retrySync(true);
  await expect(app().deleteOrder("a", "重复录入", seen)).rejects.toThrow("记录已被其它设备修改");
  await app().deleteOrder("a", "重复录入", app().orders[0]);
  expect(app().orders).toEqual([]);
});

test("a purchase that a colleague has paid for is not deleted by whoever saw it unpaid", async () => {
  store = await openCloudStore(service, neighbour);
  const purchase = soundRecord("purchases", { id: "p", code: "JH1", totalAmount: 80 } as Purchase);
  await app().savePurchase(purchase, null);
  const [seen] = app().purchases;
  service.changeRecord({ shopId: app().shopId, entity: "purchases", id: "p", data: { ...purchase, paidAmount: 80 } });
  await app().retrySync(true);
  await expect(app().deletePurchase("p", seen)).rejects.toThrow("记录已被其它设备修改");
  expect(app().purchases).toHaveLength(1);
});

test.each([true, false])(
  "a new account that a colleague deleted after its answer was lost stays deleted, until it is opened anew; seen: %s",
  async (isSeen) => {
    store = await openCloudStore(service, neighbour);
    if (!isSeen) (await import("../cloud/liveChannel")).stopLiveSync();
    const drawer = account({ id: "acc_cash" });
    service.answerNext({ path: "/sync/push", drop: "after" });
    await expect(app().saveAccount(drawer, null)).rejects.toThrow("结果未知，请核对后再试");
    await reachAgain();
    service.deleteRecord({ shopId: app().shopId, entity: "accounts", id: drawer.id });
    if (isSeen) await app().retrySync(true);
    await expect(app().saveAccount(drawer, null)).rejects.toThrow("后来在另一台电脑上删除了");
    expect(app().accounts).toEqual([]);
    await app().saveAccount(drawer, null);
    expect(app().accounts).toMatchObject([{ id: drawer.id }]);
    // Its return is told as well.
    await expect.poll(() => service.records({ shopId: app().shopId, entity: "audit_logs" })).toHaveLength(2);
  },
);

test.each([
  ["the login page of a public network", "<html>请先登录无线网络</html>"],
  ["an ok without the record", { results: [{ id: "a", status: "ok", version: 1 }] }],
  ["an answer without results", {}],
])("%s counts as no save", async (_, body) => {
  store = await openCloudStore(service, neighbour);
  service.answerNext({ path: "/sync/push", status: 200, body });
  await expect(app().saveOrder(order({ id: "a" }), undefined, null)).rejects.toThrow("服务没有正确回答，请检查网络");
  expect(app().orders).toEqual([]);
  service.answerNext({ path: "/sync/pull", status: 200, body: "<html></html>", times: 100 });
  expect(await app().retrySync()).toBe(false);
  expect(app().toasts.at(-1)?.text).toBe("重新同步失败：服务没有正确回答，请检查网络");
});

test("a staff list that cannot be read keeps nobody out of the shop", async () => {
  service.answerNext({ path: "/staff", status: 200, body: {} });
  store = await openCloudStore(service, neighbour);
  expect(app()).toMatchObject({ users: [], syncVerified: true });
});
