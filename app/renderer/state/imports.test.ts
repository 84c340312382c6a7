import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { openCloudStore, openLocalStore, signInOwner } from "../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import { nowDateTime } from "../core/basics/dates";
import { accountBalances } from "../core/cashFlow";
import { buildCatalogProducts } from "../core/catalog";
import type { ImportBatch } from "../core/records/importBatch";
import { customer, prepay } from "../core/records/samples/customer";
import { account } from "../core/records/samples/money";
import { order } from "../core/records/samples/order";
import { purchase, supplier } from "../core/records/samples/purchasing";
import type { RecordData } from "../core/records/sync";
import { getAllRecords } from "../local/database";

const importBatch = (fields: Partial<ImportBatch> = {}): ImportBatch => ({
  id: "imp_1",
  kind: "customers",
  sourceName: "旧账.xlsx",
  status: "writing",
  createdAt: "2025-03-01 10:00:00",
  updatedAt: "2025-03-01 10:00:00",
  createdBy: "陈店长",
  counts: { total: 0, created: 0, skipped: 2, failed: 0 },
  accountBefore: [],
  note: "客户档案",
  ...fields,
});

const customers = (count: number, prefix = "c") =>
  Array.from({ length: count }, (_, index) => customer({ id: `${prefix}${index}`, name: `客户 ${index}` }));

const orders = (count: number, prefix = "o") =>
  Array.from({ length: count }, (_, index) => order({ id: `${prefix}${index}` }));

test("on one computer an import comes in whole and can be taken back", async () => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const { getRecord } = await import("../local/database");
  const [drawer] = app().accounts;
  if (!drawer) throw new Error("no account");
  const accountBefore = [{ id: drawer.id, openingBalance: 0, openingDate: drawer.openingDate }];
  await app().saveAccount({ ...drawer, remark: "预演以后改的" }, undefined);

  const steps: string[] = [];
  const result = await app().bulkImport(
    {
      batch: importBatch({ accountBefore, problems: ["第 5 行：没有客户名称，整单跳过"] }),
      customers: customers(3),
      orders: orders(2),
      accounts: [account({ ...drawer, openingBalance: 500, openingDate: "2025-01-01" })],
    },
    ({ done, total, label }) => steps.push(`${done}/${total} ${label}`),
  );
  expect(result).toEqual({ created: 6, failed: 0, errors: [] });
  expect(steps.slice(2, 4)).toEqual(["3/6 客户档案", "4/6 历史单据"]);
  expect(steps.at(-1)).toBe("6/6 账户期初");
  expect(app().customers[0]).toMatchObject({ importBatchId: "imp_1", importSource: "旧账.xlsx" });
  const openingOf = () => app().accounts.find(({ id }) => id === drawer.id);
  expect(openingOf()).toMatchObject({ openingBalance: 500, remark: "预演以后改的" });
  expect(await getRecord("importBatches", "imp_1")).toMatchObject({
    status: "done",
    counts: { total: 6, created: 6, skipped: 2, failed: 1 },
    problems: ["第 5 行：没有客户名称，整单跳过"],
  });

  const deposit = prepay({ customerId: "c1", amount: 80 });
  await app().savePrepay(deposit, undefined);
  expect(await app().rollbackImport("imp_1")).toMatchObject({
    deleted: 4,
    status: "partial",
    errors: ["customers c1：删除失败（有预存余额）"],
  });
  expect([app().customers.map(({ id }) => id), app().orders]).toEqual([["c1"], []]);
  await app().savePrepay(prepay({ id: "back", customerId: "c1", kind: "refund", amount: 80 }), undefined);
  // What a customer owes would be missing among the debts of the archive.
  await app().saveOrder(order({ id: "later", customerId: "c1", unpaidAmount: 400 }), undefined, null);
  expect(await app().rollbackImport("imp_1")).toMatchObject({ errors: ["customers c1：删除失败（名下还有单据）"] });
  await app().deleteOrder("later", "");
  expect(await app().rollbackImport("imp_1")).toMatchObject({ deleted: 1, status: "rolledBack", retained: [] });
  expect(app().customers).toEqual([]);
  expect(openingOf()).toMatchObject({ openingBalance: 0, remark: "预演以后改的" });
  await expect(app().rollbackImport("imp_1")).rejects.toThrow("这批已经撤销过了");
  await expect(app().rollbackImport("imp_2")).rejects.toThrow("导入批次不存在");
  await expect(app().mergeBackup({})).rejects.toThrow("本地版请用「从备份恢复」");
});

test("a month is undone though customers of it have other orders or money here, and stay for them", async () => {
  const app = (await openLocalStore()).getSnapshot;
  await app().bulkImport({ batch: importBatch({ kind: "orders" }), customers: customers(3), orders: orders(2) });
  await app().saveOrder(order({ id: "later", customerId: "c1" }), undefined, null);
  await app().savePrepay(prepay({ customerId: "c2", amount: 80 }), undefined);
  expect(await app().rollbackImport("imp_1")).toMatchObject({ deleted: 3, status: "rolledBack", errors: [] });
  expect(new Set(app().customers.map(({ id }) => id))).toEqual(new Set(["c1", "c2"]));
});

test("suppliers with purchases stay when their import is undone: the shop would lose sight of what it owes them", async () => {
  const app = (await openLocalStore()).getSnapshot;
  const suppliers = ["paper", "ink"].map((id) => supplier({ id, name: id }));
  await app().bulkImport({ batch: importBatch({ kind: "suppliers" }), suppliers });
  await app().savePurchase(purchase({ supplierId: "paper", unpaidAmount: 50 }), undefined);
  expect(await app().rollbackImport("imp_1")).toMatchObject({ deleted: 1, status: "rolledBack", errors: [] });
  expect(app().suppliers.map(({ id }) => id)).toEqual(["paper"]);
});

test("an import of customers who all have to stay is none that can be undone, and stays whole", async () => {
  const app = (await openLocalStore()).getSnapshot;
  await app().bulkImport({ batch: importBatch(), customers: customers(2) });
  for (const id of ["c0", "c1"]) await app().saveOrder(order({ id: `of-${id}`, customerId: id }), undefined, null);
  await expect(app().rollbackImport("imp_1")).rejects.toThrow(
    "都要保留，没有可以撤销的。「客户 1」「客户 0」名下还有单据",
  );
  const { getRecord } = await import("../local/database");
  expect(await getRecord("importBatches", "imp_1")).toMatchObject({ status: "done" });
  await app().deleteOrder("of-c1", "");
  expect(await app().rollbackImport("imp_1")).toMatchObject({ deleted: 1, status: "partial" });
});

test("imports take their turn, and of two that corrected one account the later is undone first", async () => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const [drawer] = app().accounts;
  if (!drawer) throw new Error("no account");
  const correct = (id: string, openingBalance: number) => {
    const { openingBalance: before, openingDate } = app().accounts.find((each) => each.id === drawer.id) ?? drawer;
    const accountBefore = [{ id: drawer.id, openingBalance: before, openingDate }];
    const batch = importBatch({ id, kind: "accountBalance", accountBefore });
    return app().bulkImport({ batch, accounts: [{ ...drawer, openingBalance }] });
  };
  const first = correct("imp_1", 500);
  await expect(correct("imp_0", 1)).rejects.toThrow("另一批数据正在写入");
  const undone = app().rollbackImport("imp_1");
  await first;
  expect(await undone).toMatchObject({ status: "rolledBack" });

  await correct("imp_2", 600);
  await correct("imp_3", 700);
  await expect(app().rollbackImport("imp_2")).rejects.toThrow("请先撤销那一批");
  await app().rollbackImport("imp_3");
  await app().rollbackImport("imp_2");
  const opening = () => app().accounts.find(({ id }) => id === drawer.id)?.openingBalance;
  expect(opening()).toBe(drawer.openingBalance);

  // What somebody has counted since is no work of the import.
  await correct("imp_4", 800);
  await app().saveAccount({ ...drawer, openingBalance: 820 }, undefined);
  expect(await app().rollbackImport("imp_4")).toMatchObject({ status: "rolledBack" });
  expect(opening()).toBe(820);

  // Also where the count agreed: nothing was typed then.
  await correct("imp_5", 900);
  const countedAt = "2999-01-01 18:00:00";
  await app().saveAccount({ ...drawer, openingBalance: 900, openingDate: "2999-01-01", countedAt }, undefined);
  expect(await app().rollbackImport("imp_5")).toMatchObject({ status: "rolledBack" });
  expect(opening()).toBe(900);
});

test.each([
  ["before", "现金抽屉"],
  ["after", "现金抽屉"],
  // Somebody has told that what lay there is in the other balances.
  ["after", "待分配账户"],
])("old orders come and go without changing a balance that was counted %s them: %s", async (when, accountName) => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const drawer = app().accounts.find(({ name }) => name === accountName);
  if (!drawer) throw new Error("no account");
  const balance = () => accountBalances(app().accounts, app().ledger).find(({ acc }) => acc.id === drawer.id)?.balance;
  const now = nowDateTime();
  const old = { businessDate: "2025-01-10", importedAt: now, receivedAmount: 80, accountId: drawer.id };
  const bringOrders = () =>
    app().bulkImport({
      batch: importBatch({
        id: "imp_old",
        kind: "orders",
        createdAt: when === "before" ? now : "2025-03-01 10:00:00",
      }),
      orders: [order({ ...old, id: "old" }), order({ ...old, id: "since", businessDate: "2025-02-10" })],
    });
  const count = () => app().saveAccount({ ...drawer, openingBalance: 500, openingDate: "2025-01-31" }, undefined);

  await (when === "before" ? count() : bringOrders());
  const first = balance();
  await (when === "before" ? bringOrders() : count());
  const counted = when === "before" ? 500 : 580;
  expect([first, balance()]).toEqual([when === "before" ? 500 : 160, counted + 80]);
  await app().rollbackImport("imp_old");
  expect(balance()).toBe(counted);
  await app().saveAccount(drawer, undefined);
});

test("a second try leaves a counted balance as the first one did", async () => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const drawer = app().accounts.find(({ name }) => name === "现金抽屉");
  if (!drawer) throw new Error("no account");
  await app().saveAccount({ ...drawer, openingBalance: 500, openingDate: "2025-01-31" }, undefined);
  const old = { businessDate: "2025-01-10", importedAt: nowDateTime(), receivedAmount: 80, accountId: drawer.id };
  const input = { batch: importBatch({ id: "imp_t", kind: "orders" }), orders: [order({ ...old, id: "t1" })] };
  for (const _ of ["first", "second"]) await app().bulkImport(input);
  expect(accountBalances(app().accounts, app().ledger).find(({ acc }) => acc.id === drawer.id)?.balance).toBe(500);
});

test.each([
  ["ended with the program", "writing", 0],
  ["broke off with the network", "failed", 1],
] as const)("an import that %s tells how far it came, and moves no counted balance", async (_name, status, told) => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const { getRecord, putRecord } = await import("../local/database");
  const drawer = app().accounts.find(({ name }) => name === "现金抽屉");
  if (!drawer) throw new Error("no account");
  await app().saveAccount({ ...drawer, openingBalance: 500, openingDate: "2025-01-31" }, undefined);
  const counts = { total: 3, created: told, skipped: 0, failed: told };
  const broken = importBatch({ id: "imp_e", kind: "orders", status, createdAt: nowDateTime(), counts });
  await putRecord("importBatches", { ...broken, keepsBalances: false });
  const old = order({ businessDate: "2025-01-10", receivedAmount: 80, accountId: drawer.id });
  await putRecord("orders", { ...old, id: "e1", importedAt: nowDateTime(), importBatchId: "imp_e" });
  await signInOwner(store);
  for (const _ of ["at the first start", "at the next one"]) {
    await app().endBrokenImports();
    expect(await getRecord("importBatches", "imp_e")).toMatchObject({
      status: "failed",
      counts: { total: 3, created: 1, failed: 2 },
    });
    const balances = accountBalances(app().accounts, app().ledger);
    expect(balances.find(({ acc }) => acc.id === drawer.id)?.balance).toBe(500);
  }
});

test("an undo that ended with the program says so, and is finished by the next one", async () => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const { getRecord, putRecord } = await import("../local/database");
  const undo = importBatch({ id: "imp_u", kind: "orders", sourceName: "旧账.xlsx", status: "partial" });
  await putRecord("importBatches", undo);
  await app().saveOrder(order({ id: "left", importBatchId: "imp_u" }), undefined, null);
  await app().endBrokenImports();
  expect(app().toasts.map(({ text }) => text)).toContainEqual(
    expect.stringContaining("「旧账.xlsx」的撤销没做完，还剩 1 条"),
  );
  await app().rollbackImport("imp_u");
  expect(await getRecord("importBatches", "imp_u")).toMatchObject({ status: "rolledBack" });
});

test("balances take in the money of old orders first, so that assigning it later adds nothing", async () => {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const drawer = app().accounts.find(({ name }) => name === "现金抽屉");
  if (!drawer) throw new Error("no account");
  await app().saveOrder(order({ id: "old", accountId: "", payMethod: "现金", receivedAmount: 1000 }), undefined, null);
  await app().bulkImport({ batch: importBatch({ id: "imp_5" }), accounts: [{ ...drawer, openingBalance: 1000 }] });
  expect(app().orders.find(({ id }) => id === "old")?.accountId).toBe(drawer.id);
  expect(await app().assignUnassigned()).toBe(0);
});

describe("in the cloud edition", () => {
  let service: RunningService;
  let store: Awaited<ReturnType<typeof openCloudStore>>;
  const app = () => store.getSnapshot();
  const batchOf = async (id: string) => (await import("../local/database")).getRecord("importBatches", id);
  const pushSizes = () =>
    service
      .requests({ path: "/sync/push" })
      .map(({ body }) => (body as { ops: RecordData[] }).ops.filter(({ entity }) => entity !== "audit_logs").length)
      .filter((size) => size > 0);

  beforeAll(async () => {
    service = await startService();
    // Other devices are heard of only when this one pulls.
    service.silenceLive();
    store = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  });
  afterAll(async () => {
    app().logout();
    await service.close();
  });
  beforeEach(() => {
    service.answerNormally();
    service.forgetRequests();
  });

  test("an import travels in large pushes, and one bad record does not hold up the others", async () => {
    const taken = { ...customer({ name: "另一台电脑的" }) };
    service.changeRecord({ entity: "customers", id: "a7", data: taken });
    service.refuseRecord({ id: "ao3", message: "金额不对" });
    const batch = importBatch({ id: "imp_a" });
    const result = await app().bulkImport({ batch, customers: customers(250, "a"), orders: orders(60, "ao") });

    expect(result).toEqual({
      created: 308,
      failed: 2,
      errors: ["customers a7：服务端返回 conflict", "orders ao3：金额不对"],
    });
    expect(pushSizes().filter((size) => size > 1)).toEqual([200, 50, 50, 10]);
    expect(app().customers.find(({ id }) => id === "a7")?.name).toBe("另一台电脑的");
    expect(await batchOf("imp_a")).toMatchObject({ status: "done", counts: { total: 310, created: 308, failed: 2 } });
  });

  test("what came through before the network broke is in the lists and can be taken back", async () => {
    const batch = importBatch({ id: "imp_b" });
    const run = app().bulkImport({ batch, customers: customers(2, "b"), orders: orders(60, "bo") }, ({ done }) => {
      if (done === 52) service.answerNext({ path: "/sync/push", drop: "before" });
    });
    await expect(run).rejects.toThrow(
      "导入中断：网络已断开，导入未完成；联网后可继续（已写入 52 条，可在批次列表撤销）",
    );
    expect(app().orders.filter(({ importBatchId }) => importBatchId === "imp_b")).toHaveLength(50);
    expect((await batchOf("imp_b"))?.status).toBe("failed");

    // Somebody takes a payment on one of the orders elsewhere; that order stays, until the second try.
    const paid = { ...order({ receivedAmount: 5 }), importBatchId: "imp_b" };
    service.changeRecord({ entity: "orders", id: "bo1", data: paid });
    const first = await app().rollbackImport("imp_b");
    expect(first).toMatchObject({ deleted: 51, status: "partial", errors: ["orders bo1：删除失败（conflict）"] });
    expect(await app().rollbackImport("imp_b")).toMatchObject({ deleted: 1, status: "rolledBack" });
  });

  test("an import that broke off is finished by a second try, which makes nothing twice", async () => {
    const input = { batch: importBatch({ id: "imp_r" }), customers: customers(2, "r"), orders: orders(60, "ro") };
    const run = app().bulkImport(input, ({ done }) => {
      if (done === 52) service.answerNext({ path: "/sync/push", drop: "after" });
    });
    await expect(run).rejects.toThrow("导入中断");
    expect(await app().bulkImport(input)).toEqual({ created: 62, failed: 0, errors: [] });
    expect((await batchOf("imp_r"))?.status).toBe("done");
    expect(app().orders.filter(({ importBatchId }) => importBatchId === "imp_r")).toHaveLength(60);
    expect(await app().rollbackImport("imp_r")).toMatchObject({ deleted: 62, status: "rolledBack" });
  });

  test("what arrived without an answer is no undone import: the second try takes it back", async () => {
    const input = { batch: importBatch({ id: "imp_u" }), customers: customers(1, "u"), orders: orders(3, "uo") };
    const run = app().bulkImport(input, ({ done }) => {
      if (done === 1) service.answerNext({ path: "/sync/push", drop: "after" });
    });
    await expect(run).rejects.toThrow("导入中断");
    await (await import("../cloud/client")).checkServerHealth();
    expect(await app().rollbackImport("imp_u")).toMatchObject({ deleted: 1, status: "partial" });
    expect(await app().rollbackImport("imp_u")).toMatchObject({ deleted: 3, status: "rolledBack" });
  });

  test("an import is taken back only in the shop that it was made in", async () => {
    const [, other] = service.shopsOf(DEMO_ACCOUNTS.owner);
    await app().bulkImport({ batch: importBatch({ id: "imp_c" }), customers: customers(1, "d") });
    const home = app().shops.find(({ current }) => current);
    expect(await app().switchShop(other?.shopId ?? "")).toEqual({ ok: true });
    await expect(app().rollbackImport("imp_c")).rejects.toThrow("这批是在另一家店铺导入的");
    await app().switchShop(home?.shopId ?? "");
  });

  test("a bulk change never overwrites what another device has changed meanwhile", async () => {
    await app().bulkSaveCustomers(customers(3, "e"));
    const base = app().customers;
    const planned = base.filter(({ id }) => /^e\d/.test(id)).map((record) => ({ ...record, remark: "批量" }));
    service.changeRecord({ entity: "customers", id: "e1", data: { ...customer({ remark: "另一台电脑" }) } });
    await expect(app().bulkSaveCustomers(planned, base)).rejects.toThrow("记录已被其它设备修改，请刷新后重试");
    const remarks = app()
      .customers.filter(({ id }) => /^e\d/.test(id))
      .map(({ id, remark }) => `${id} ${remark}`);
    expect(remarks.sort()).toEqual(["e0 批量", "e1 另一台电脑", "e2 批量"]);

    // What arrived at the first try is done; a record that somebody added under the same id since is not replaced.
    service.forgetRequests();
    const [done, changed] = ["e0", "e1"].map((id) => planned.filter((record) => record.id === id));
    await app().bulkSaveCustomers(done ?? [], base);
    expect(service.requests({ path: "/sync/push" })).toEqual([]);
    await expect(app().bulkSaveCustomers(changed ?? [], [])).rejects.toThrow("记录已被其它设备修改");
  });

  test("a bulk change that a gateway gave up on does not undo what came in before its second try", async () => {
    await app().bulkSaveCustomers(customers(2, "g"));
    const base = app().customers;
    const planned = base.filter(({ id }) => /^g\d/.test(id)).map((record) => ({ ...record, remark: "批量" }));
    service.answerNext({ path: "/sync/push", status: 504, delayMs: 500 });
    const run = expect(app().bulkSaveCustomers(planned, base)).rejects.toThrow("记录已被其它设备修改");
    service.changeRecord({ entity: "customers", id: "g1", data: { ...customer({ phone: "138" }) } });
    await app().retrySync(true);
    await run;
    expect(app().customers.find(({ id }) => id === "g1")).toMatchObject({ phone: "138", remark: "" });
  });

  test("a backup is merged into the shop by adding what it lacks", async () => {
    await app().bulkSaveCustomers([customer({ id: "m0", name: "店里的" })]);
    service.changeRecord({ entity: "customers", id: "m1", data: { ...customer({ name: "刚建的" }) } });
    const data = {
      customers: [
        customer({ id: "m0", name: "备份里的" }),
        customer({ id: "m1", name: "备份里的" }),
        { ...customer({ id: "m2", name: "备份里的" }), version: 9, shopId: "别的店" },
        customer({ id: "m3", deletedAt: "2025-01-01 10:00:00" }),
      ],
      orders: orders(60, "mo"),
      products: [{ ...buildCatalogProducts()[0], price: 0.15 }],
    };
    expect(app().previewMerge(data)).toMatchObject({ totalAdd: 62, totalSkipped: 2, totalInvalid: 1 });
    const steps: string[] = [];
    const merged = app().mergeBackup(data, ({ done, total, label }) => steps.push(`${done}/${total} ${label}`));
    expect(await merged).toMatchObject({
      added: 61,
      skipped: 3,
      failed: 1,
      errors: ["1 条记录缺少 id 或已删除，未导入"],
    });
    expect(steps.slice(1, 3)).toEqual(["2/62 客户档案", "3/62 单据"]);
    expect(await getAllRecords("auditLogs")).toContainEqual(
      expect.objectContaining({ summary: "从备份合并导入 61 条（失败 1）" }),
    );
    const names = app().customers.flatMap(({ id, name }) => (/^m\d/.test(id) ? [`${id} ${name}`] : []));
    expect(names.sort()).toEqual(["m0 店里的", "m1 刚建的", "m2 备份里的"]);
    expect(service.records({ entity: "products" }).find(({ id }) => id === "syscat0001")?.data?.price).toBe(0.15);
    expect(app().previewMerge(data)).toMatchObject({ totalAdd: 0, catalog: { taken: new Map(), kept: 0 } });
  });

  test("offline, an import waits here and travels with the next sign-in", async () => {
    await app().setupOfflineVault("123456");
    service.answerNext({ path: "/auth/login", drop: "before" });
    await app().unlockOffline("123456");
    await app().bulkImport({ batch: importBatch({ id: "imp_v" }), customers: customers(3, "v") });
    expect(pushSizes()).toEqual([]);
    expect(app().customers.filter(({ importBatchId }) => importBatchId === "imp_v")).toHaveLength(3);

    const { account: name, password } = DEMO_ACCOUNTS.owner;
    await app().login(name, password, service.shopsOf({ account: name })[0]?.shopId);
    await expect.poll(() => app().pendingCount).toBe(0);
    const uploaded = service.records({ entity: "customers" }).filter(({ data }) => data?.importBatchId === "imp_v");
    expect(uploaded).toHaveLength(3);
  });
});
