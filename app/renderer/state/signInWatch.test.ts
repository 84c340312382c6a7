import { afterEach, expect, test, vi } from "vitest";
import { openCloudStore, openOfflineStore, openVaultedStore } from "../../../tests/support/appStore";
import { type Computer, newComputer, prepareWindow } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import type { RunningService } from "../../../tools/service/service";
import { serviceForTest, signIn } from "../../../tools/service/testClient";
import { todayDate } from "../core/basics/dates";
import { bidPackage } from "../core/records/samples/bids";
import { customer, prepay } from "../core/records/samples/customer";
import { account, expense } from "../core/records/samples/money";
import { order, payment } from "../core/records/samples/order";
import { quote } from "../core/records/samples/quote";

const { owner, clerk, neighbour } = DEMO_ACCOUNTS;
const UNLOCK_CODE = "204816";

afterEach(() => vi.unstubAllGlobals());

/** The store with the program's life around it, as in a window. */
async function openStore(service: RunningService, login: typeof owner, computer?: Computer) {
  const store = await openCloudStore(service, login, computer);
  const [app, stop] = [store.getSnapshot, store.start()];
  await vi.waitFor(() => expect(app().booting).toBe(false), 5000);
  return { app, stop };
}

/** The clerk's computer, let in by the owner, with an unlock code for the time without a network. */
async function openClerk() {
  const service = await serviceForTest();
  const [shop] = service.shopsOf(clerk);
  const boss = await signIn(service, { ...owner, shopId: shop?.shopId });
  const { devices } = (await boss("GET /staff/devices")).body;
  await boss(`POST /staff/devices/${devices[0].id}/approve`, {});
  const computer = newComputer();
  computer.device.write("velmora.device.id", "front-desk");
  const { app, stop } = await openStore(service, clerk, computer);
  expect(await app().setupOfflineVault(UNLOCK_CODE)).toEqual({ ok: true });
  const rights = { name: "小林", role: "staff", caps: ["viewCustomers"], remark: "", active: true, hiredOn: "" };
  const path = `PATCH /staff/${app().currentUser?.id}` as const;
  const change = (fields: object) => boss(path, { ...rights, ...fields });
  return { service, computer, app, stop, change, boss };
}

/** Who tries the unlock code in a new window, without the service unless there is an address. */
async function unlock(computer: Computer, url = "http://127.0.0.1:9/api") {
  prepareWindow(url, computer);
  const { createAppStore } = await import("./appStore");
  const app = createAppStore().getSnapshot;
  return { app, ...(await app().unlockOffline(UNLOCK_CODE)) };
}

test("rights that the owner takes away are gone a moment later, and the log tells which are left", async () => {
  const { service, app, stop } = await openClerk();
  expect(app().can("viewInvoices")).toBe(true);
  const boss = (await openCloudStore(service, owner)).getSnapshot;
  const account = boss().users.find(({ id }) => id === app().currentUser?.id)!;
  await boss().saveUser({ ...account, caps: ["viewCustomers"], password: "" }, account.id, undefined, account);
  await vi.waitFor(() => expect(app().can("viewInvoices")).toBe(false), 5000);
  expect(app().can("viewCustomers")).toBe(true);
  const [entry] = service.records({ shopId: app().shopId, entity: "audit_logs" });
  expect(entry?.data).toMatchObject({ entity: "user", summary: expect.stringContaining("权限：客户档案（查看）") });
  boss().logout();
  stop();
});

test("whoever is dismissed loses the offline ledger, and what waits for its upload stays for the owner", async () => {
  const { service, computer, app, stop, change } = await openClerk();
  const { enqueueOutboxOp, countOutboxOps } = await import("../cloud/outbox");
  const op = { entity: "orders", recordId: "a", op: "upsert", version: 0, data: { ...order({ id: "a" }) } } as const;
  await enqueueOutboxOp(op, app().currentUser);
  await change({ active: false });
  await vi.waitFor(() => expect(app()).toMatchObject({ signInEnded: true, hasOfflineVault: false }), 5000);
  expect(app().canWrite).toBe(false);
  expect(await countOutboxOps(app().shopId)).toBe(1);
  expect(await app().login(clerk.account, clerk.password, app().shopId)).toMatchObject({ code: "account_disabled" });
  expect(app()).toMatchObject({ currentUser: null, orders: [] });
  stop();
  await vi.waitFor(async () => expect((await unlock(computer)).ok).toBe(false));
  expect(service.records({ entity: "orders" })).toEqual([]);

  const boss = await openStore(service, owner, computer);
  const told = { recordId: "a", reason: "others", message: "小林" };
  await expect.poll(() => boss.app()).toMatchObject({ pendingCount: 0, syncIssues: [told] });
  expect(service.records({ entity: "orders" })).toHaveLength(1);
  boss.app().logout();
  boss.stop();
});

test("what the owner did offline waits for the owner when a clerk signs in first", async () => {
  const { service, computer, app: clerkApp, stop } = await openClerk();
  const paid = order({ id: "paid", totalAmount: 100, receivedAmount: 100, unpaidAmount: 0 });
  service.changeRecord({ shopId: clerkApp().shopId, entity: "orders", id: "paid", data: { ...paid } });
  clerkApp().logout();
  stop();
  (await openVaultedStore(service, owner, computer)).getSnapshot().logout();
  const offline = (await openOfflineStore(computer)).getSnapshot();
  await offline.refundOrder("paid", { amount: 30, accountId: "", payMethod: "现金", reason: "印错" });

  const paidBack = () => service.records({ entity: "orders" })[0]?.data?.refundedAmount ?? 0;
  const clerkAgain = await openStore(service, clerk, computer);
  await expect.poll(() => clerkAgain.app()).toMatchObject({ waitingFor: "陈店长", pendingCount: 1, syncIssues: [] });
  await expect(clerkAgain.app().saveOrder({ ...paid, remark: "小林改的" }, undefined, undefined)).rejects.toThrow(
    "要等陈店长在这台电脑上登录",
  );
  expect(paidBack()).toBe(0);
  clerkAgain.app().logout();
  clerkAgain.stop();

  const boss = await openStore(service, owner, computer);
  await expect.poll(paidBack).toBe(30);
  await expect.poll(() => boss.app()).toMatchObject({ waitingFor: "", pendingCount: 0 });
  boss.app().logout();
  boss.stop();
});

test("the owner hears elsewhere of money that a clerk took offline and that is not booked, and once", async () => {
  const { service, computer, app, stop, change } = await openClerk();
  const { shopId } = app();
  const debt = order({ id: "gone", totalAmount: 100, unpaidAmount: 100 });
  service.changeRecord({ shopId, entity: "orders", id: "gone", data: { ...debt } });
  service.changeRecord({ shopId, entity: "customers", id: "cus", data: { ...customer({ id: "cus" }) } });
  await change({ caps: ["viewCustomers", "managePrepay"] });
  await app().retrySync(true);
  app().logout();
  stop();
  const office = newComputer();
  const openOffice = async () => {
    const boss = await openStore(service, owner, office);
    await expect.poll(boss.app).toMatchObject({ syncVerified: true, syncActive: false });
    return boss;
  };
  const close = (window: Awaited<ReturnType<typeof openStore>>) => {
    window.app().logout();
    window.stop();
  };
  close(await openOffice());

  const offline = (await openOfflineStore(computer)).getSnapshot();
  const payments = [payment({ amount: 100, payMethod: "现金" })];
  await offline.saveOrder({ ...debt, receivedAmount: 100, unpaidAmount: 0, payments }, undefined, undefined);
  await offline.savePrepay(prepay({ id: "in", customerId: "cus", amount: 200 }), null);
  service.deleteRecord({ shopId, entity: "orders", id: "gone" });
  await change({ caps: ["viewCustomers"] });
  const again = await openStore(service, clerk, computer);
  await expect.poll(again.app).toMatchObject({ waitingFor: "店长", pendingCount: 1 });
  close(again);

  const boss = await openOffice();
  await expect.poll(() => boss.app().syncIssues).toHaveLength(2);
  expect(boss.app().syncIssues).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ recordId: "gone", message: expect.stringContaining("收款 100.00 现金 未能同步") }),
      expect.objectContaining({ entity: "prepays", message: expect.stringContaining("还在他的电脑上") }),
    ]),
  );
  await boss.app().dismissSyncIssues(boss.app().syncIssues);
  close(boss);
  const later = await openOffice();
  expect(later.app().syncIssues).toEqual([]);
  close(later);
});

test.each([
  ["the clerk", clerk],
  ["somebody else", owner],
])(
  "money that was counted stays, though a clerk without a line could still take it out: uploaded by %s",
  async (_, uploader) => {
    const { service, computer, app, stop, change } = await openClerk();
    const { shopId, currentUser } = app();
    await change({ caps: ["viewCustomers", "managePrepay"] });
    const at = { createdAt: `${todayDate()} 00:00:00`, updatedAt: `${todayDate()} 00:00:00` };
    const own = { accountId: "drawer", operatorId: currentUser?.id, ...at };
    const cash = { totalAmount: 70, receivedAmount: 70, ...own };
    const sold = order({ id: "sold", businessDate: todayDate(), ...cash });
    service.changeRecord({ shopId, entity: "orders", id: "sold", data: { ...sold } });
    const topUp = prepay({ id: "in", customerId: "cus", amount: 500, ...own });
    service.changeRecord({ shopId, entity: "customers", id: "cus", data: { ...customer({ id: "cus" }) } });
    service.changeRecord({ shopId, entity: "prepays", id: "in", data: { ...topUp } });
    await app().retrySync(true);
    app().logout();
    stop();
    const offline = (await openOfflineStore(computer)).getSnapshot();
    await offline.saveOrder({ ...sold, totalAmount: 7, receivedAmount: 7 }, undefined, undefined);
    await offline.savePrepay({ ...topUp, id: "back", kind: "refund", reverses: "in" }, null);

    const count = { openingBalance: 500, openingDate: todayDate(), countedAt: at.createdAt };
    const data = { ...account({ id: "drawer", ...count, ...at }) };
    service.changeRecord({ shopId, entity: "accounts", id: "drawer", data });
    const again = await openStore(service, uploader, computer);
    const told = [
      { recordId: "sold", message: expect.stringContaining("减少已收需店长操作") },
      { recordId: "back", message: expect.stringContaining("已入账的钱") },
    ];
    const left = { pendingCount: 0, orders: [cash], prepays: [topUp] };
    await expect.poll(() => again.app()).toMatchObject(left);
    // Those of one second stand in any order.
    await expect
      .poll(() => again.app().syncIssues)
      .toEqual(expect.arrayContaining(told.map((issue) => expect.objectContaining(issue))));
    expect(service.records({ entity: "orders" })[0]?.data).toMatchObject({ receivedAmount: 70 });
    again.app().logout();
    again.stop();
  },
);

test("a clerk's change of stored money waits for the sign-in, which alone tells what was counted meanwhile", async () => {
  const { service, computer, app, stop } = await openClerk();
  const { shopId, currentUser } = app();
  const at = { createdAt: `${todayDate()} 00:00:00`, updatedAt: `${todayDate()} 00:00:00` };
  const cash = { receivedAmount: 70, accountId: "drawer", operatorId: currentUser?.id, ...at };
  const sold = order({ id: "sold", businessDate: todayDate(), ...cash });
  service.changeRecord({ shopId, entity: "accounts", id: "drawer", data: { ...account({ id: "drawer" }) } });
  service.changeRecord({ shopId, entity: "orders", id: "sold", data: { ...sold } });
  await app().retrySync(true);
  stop();
  service.answerNext({ path: "/auth/login", drop: "before" });
  const { app: offline, ok } = await unlock(computer, service.url);
  expect(ok).toBe(true);
  await offline().saveOrder({ ...sold, receivedAmount: 7 }, undefined, undefined);
  await offline().retryUpload("sold");
  expect(offline().pendingCount).toBe(1);
  expect(service.records({ entity: "orders" })[0]?.data).toMatchObject({ receivedAmount: 70 });
  offline().logout();
});

test("what was refused to a clerk is uploaded once the owner gives them the right", async () => {
  const { service, app, stop, change } = await openClerk();
  await change({});
  const { enqueueOutboxOp } = await import("../cloud/outbox");
  const op = {
    entity: "expenses",
    recordId: "a",
    op: "upsert",
    version: 0,
    data: { ...expense({ id: "a" }) },
  } as const;
  await enqueueOutboxOp(op, app().currentUser);
  await app().retrySync(true);
  await expect.poll(app).toMatchObject({ waitingFor: "店长", pendingCount: 1 });
  await change({ caps: ["viewCustomers", "viewExpenses"] });
  await app().retrySync(true);
  await expect.poll(() => app().can("viewExpenses")).toBe(true);
  await app().retrySync(true);
  await expect.poll(app).toMatchObject({ waitingFor: "", pendingCount: 0 });
  expect(service.records({ entity: "expenses" })).toHaveLength(1);
  stop();
});

test.each([
  ["goes with its quotes", ["manageBidDocs", "deleteRecords"], []],
  ["stays with them where its clerk may no longer delete it", ["deleteRecords"], ["one", "pkg", "two"]],
])("a package that was deleted offline %s", async (_, caps, left) => {
  const { service, computer, app, stop, change } = await openClerk();
  const { shopId } = app();
  await change({ caps: ["manageBidDocs", "deleteRecords"] });
  const slots = ["one", "two"].map((quoteId) => ({ subjectId: "a", quoteId, label: "A", issuer: {} as never }));
  for (const { quoteId: id } of slots) {
    service.changeRecord({ shopId, entity: "quotes", id, data: { ...quote({ id }) } });
  }
  const data = { ...bidPackage({ id: "pkg", quotes: slots }) };
  service.changeRecord({ shopId, entity: "bid_packages", id: "pkg", data });
  await app().retrySync(true);
  app().logout();
  stop();
  const offline = (await openOfflineStore(computer)).getSnapshot();
  for (const { quoteId } of slots) await offline.deleteQuote(quoteId);
  await offline.deleteBidPackage("pkg");

  await change({ caps });
  const again = await openStore(service, clerk, computer);
  await expect.poll(() => again.app()).toMatchObject({ pendingCount: 0, syncActive: false });
  const { quotes, bidPackages } = again.app();
  const stored = service.records({ shopId }).filter(({ entity, data }) => data && /^(quotes|bid)/.test(entity));
  const idsOf = (records: readonly { id: string }[]) => records.map(({ id }) => id).sort();
  expect([idsOf([...quotes, ...bidPackages]), idsOf(stored)]).toEqual([left, left]);
  again.app().logout();
  again.stop();
});

test("a refusal at the sign-in clears the unlock code of that account, not a colleague's, and ends its offline work", async () => {
  const { service, computer, app, stop, boss } = await openClerk();
  const clerkId = app().currentUser?.id;
  app().logout();
  stop();
  const shut = { path: "/auth/login", status: 403, body: { error: "account_disabled", message: "该账号已停用" } };
  service.answerNext(shut);
  await app().login(neighbour.account, "whatever");
  expect(app().hasOfflineVault).toBe(true);
  await boss(`DELETE /staff/${clerkId}`);
  // While the service answers, it decides who comes in.
  expect(await unlock(computer, service.url)).toMatchObject({
    ok: false,
    error: expect.stringContaining("账号和密码"),
  });
  service.answerNext({ path: "/auth/login", status: 503 });
  const { app: offline } = await unlock(computer, service.url);
  expect(offline().currentUser?.id).toBe(clerkId);
  expect(await offline().login("138 0000 0002", clerk.password)).toMatchObject({ ok: false, code: "no_membership" });
  expect(offline()).toMatchObject({ hasOfflineVault: false, currentUser: null });
  expect((await unlock(computer)).ok).toBe(false);
});

test("after a sign-in has ended, signing in again goes on with the same shop", async () => {
  const service = await serviceForTest();
  const { app, stop } = await openStore(service, neighbour);
  await app().saveOrder(order({ id: "a" }), undefined, null);
  await app().setupOfflineVault(UNLOCK_CODE);
  service.revokeSessions();
  await vi.waitFor(() => expect(app()).toMatchObject({ signInEnded: true, hasOfflineVault: false }), 5000);
  expect(app().orders).toHaveLength(1);
  await expect(app().saveOrder(order({ id: "b" }), undefined, null)).rejects.toThrow("请重新登录");

  expect(await app().login(neighbour.account, neighbour.password, app().shopId)).toEqual({ ok: true });
  expect(app()).toMatchObject({ signInEnded: false, canWrite: true, hasOfflineVault: true });
  await app().saveOrder(order({ id: "b" }), undefined, null);
  expect(service.records({ shopId: app().shopId, entity: "orders" })).toHaveLength(2);
  app().logout();
  stop();
});

test.each([
  ["the answer alone was lost", { drop: "after" }, 2],
  ["nothing arrived", { drop: "before" }, 1],
] as const)(
  "a shop whose opening was not answered is looked for first: %s",
  async (_case, fault, shopsAfterFirstTry) => {
    const service = await serviceForTest();
    const { app, stop } = await openStore(service, neighbour);
    const shop = { shopName: "新店", address: "南街 1 号" };
    service.answerNext({ path: "/auth/shops", ...fault });
    const result = await app().openShop(shop);
    expect(service.shopsOf(neighbour)).toHaveLength(shopsAfterFirstTry);
    if (!result.ok) expect(await app().openShop(shop)).toEqual({ ok: true });
    expect(service.shopsOf(neighbour)).toHaveLength(2);
    expect(app().settings.storeName).toBe("新店");
    app().logout();
    stop();
  },
);

test("a registration whose answer was lost is found again, and its spent code is no error", async () => {
  const service = await serviceForTest({ seed: "empty" });
  prepareWindow(service.url);
  vi.stubGlobal("__EDITION__", "cloud");
  const { createAppStore } = await import("./appStore");
  const { requestRegistrationCode } = await import("../cloud/serverOperations");
  const app = createAppStore().getSnapshot;
  const phone = "13900000001";
  const { devCode: code = "" } = await requestRegistrationCode(phone);
  const input = { shopName: "新店", address: "南街 1 号", phone, code, password: "12345678" };
  service.answerNext({ path: "/auth/register", drop: "after" });
  service.answerNext({ path: "/auth/login", drop: "before" });
  expect(await app().registerShop(input)).toMatchObject({ ok: false, message: expect.stringContaining("会先核对") });
  expect(await app().registerShop(input)).toEqual({ ok: true });
  // The engine repeats a request whose connection broke: the answer is then that of the second one.
  expect(await app().registerShop(input)).toEqual({ ok: true });
  expect(await app().registerShop({ ...input, shopName: "别家" })).toMatchObject({ ok: false });
  expect(service.shopsOf({ account: phone })).toHaveLength(1);
  app().logout();
});
