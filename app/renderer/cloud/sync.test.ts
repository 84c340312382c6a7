import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { prepareWindow, signIn } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import type { Customer } from "../core/records/customer";
import type { OutboxOp, SyncChange, SyncOp } from "../core/records/sync";

afterEach(() => {
  vi.unstubAllGlobals();
});

async function openWindow(serviceUrl = "http://127.0.0.1:9/api") {
  prepareWindow(serviceUrl);
  return {
    ...(await import("../local/database")),
    ...(await import("./outbox")),
    ...(await import("./serverOperations")),
    ...(await import("./session")),
    ...(await import("./shopCache")),
    ...(await import("./shopSettings")),
    ...(await import("./liveChannel")),
  };
}

describe("changes made offline", () => {
  const change = (recordId: string, more: Partial<OutboxOp> = {}) => ({
    entity: "orders" as const,
    recordId,
    op: "upsert" as const,
    version: 0,
    ...more,
  });

  test("only the newest change of a record waits, in each shop", async () => {
    const { countOutboxOps, collectPendingOutboxKeys, enqueueOutboxOp, listOutboxOps, makeEntityKey, setShopId } =
      await openWindow();
    await enqueueOutboxOp(change("o1"));
    setShopId("a");
    await Promise.all([enqueueOutboxOp(change("o1", { version: 3 })), enqueueOutboxOp(change("o1", { op: "delete" }))]);
    setShopId("b");
    await enqueueOutboxOp(change("o1", { reason: "客户改单" }));
    await enqueueOutboxOp(change("o2"));

    const waiting = (await listOutboxOps()).map(({ shopId, recordId, op, reason }) => [shopId, recordId, op, reason]);
    expect(waiting).toHaveLength(3);
    expect(waiting).toEqual(
      expect.arrayContaining([
        ["a", "o1", "delete", undefined],
        ["b", "o1", "upsert", "客户改单"],
        ["b", "o2", "upsert", undefined],
      ]),
    );
    expect([await countOutboxOps("a"), await countOutboxOps("b"), await countOutboxOps("c")]).toEqual([1, 2, 0]);
    expect(await collectPendingOutboxKeys()).toEqual(
      new Set([makeEntityKey("orders", "o1"), makeEntityKey("orders", "o2")]),
    );
  });

  test.each([
    [change("order_123456"), "单据 123456"],
    [change("o1", { data: { code: "GD2506010001", customerName: "晨光" } }), "GD2506010001 · 晨光"],
    [change("o1", { op: "delete", data: undefined, base: { code: "GD2506010001" } }), "GD2506010001"],
    [change("c1", { entity: "customers", data: { code: "", name: "晨光" } }), "晨光"],
    [
      change("p1", {
        entity: "prepays",
        data: { customerName: "晨光", kind: "recharge", amount: 100, payMethod: "现金" },
      }),
      "晨光 充值 100.00 现金",
    ],
    [change("shop", { entity: "shop", data: { name: "晨光" } }), "店铺信息"],
  ])("a change that failed is named %#", async (op, label) => {
    const { getSyncIssueLabel } = await openWindow();
    expect(getSyncIssueLabel({ id: "1", at: "", shopId: "", ...op })).toBe(label);
  });
});

describe("the mirror of a shop", () => {
  test("is emptied for another shop; the computer keeps its preferences and what still waits", async () => {
    const { enqueueOutboxOp, getAllRecords, putRecord, readShopScope, resetShopCache, writeShopScope } =
      await openWindow();
    const settings = { ...DEFAULT_SETTINGS, storeName: "晨光", darkTheme: true, offlineWriteDays: 3 };
    await putRecord("settings", { ...settings, logoUrl: "data:,", logoUrlId: "img_1" });
    await putRecord("customers", { id: "c1" } as Customer);
    await writeShopScope("a");
    await enqueueOutboxOp({ entity: "customers", recordId: "c1", op: "delete", version: 1 });

    await resetShopCache("b");
    expect([await readShopScope(), await getAllRecords("customers")]).toEqual(["", []]);
    expect(await getAllRecords("settings")).toEqual([{ ...DEFAULT_SETTINGS, darkTheme: true, offlineWriteDays: 3 }]);
    expect(await getAllRecords("outbox")).toHaveLength(1);
  });

  test("loses what a complete pull did not deliver, unless a change of it waits", async () => {
    const { findPrunableIds, makeEntityKey } = await openWindow();
    const keys = (...ids: string[]) => new Set(ids.map((id) => makeEntityKey("orders", id)));
    expect(findPrunableIds(["o1", "o2", "o3"], keys("o1"), keys("o3"), "orders")).toEqual(["o2"]);
  });
});

describe("settings", () => {
  test("a change is split between shop and computer", async () => {
    const { buildShopPatch, hasShopFields, readLocalPrefs, writeLocalPrefs } = await openWindow();
    expect(buildShopPatch({ storeName: "", darkTheme: true, logoImageId: "" })).toEqual({
      name: "",
      logo_image_id: "",
    });
    expect(hasShopFields({ darkTheme: true })).toBe(false);
    expect(await readLocalPrefs()).toEqual({});
    await writeLocalPrefs({ storeName: "晨光", darkTheme: true });
    await writeLocalPrefs({ uiScale: 1.25 });
    expect(await readLocalPrefs()).toEqual({ darkTheme: true, uiScale: 1.25 });
  });

  test("the shop's fields win, apart from those it does not state", async () => {
    const { applyShopToSettings } = await openWindow();
    const settings = { ...DEFAULT_SETTINGS, quotePrefix: "q1", logoImageId: "img_1" };
    expect(applyShopToSettings({ name: "", order_prefix: "gd-x" }, settings)).toEqual({
      ...settings,
      storeName: "",
      orderPrefix: "GDX",
      quotePrefix: "Q",
      logoImageId: "",
    });
  });
});

describe("with the service", () => {
  let service: RunningService;
  beforeAll(async () => {
    service = await startService();
  });
  afterAll(() => service.close());
  beforeEach(() => service.answerNormally());

  const upsert = (id: string, version = 0, data = {}): SyncOp => ({
    entity: "customers",
    id,
    op: "upsert",
    version,
    data,
  });

  test("25 queued changes arrive in two pushes, each result at the place of its change", async () => {
    const { enqueueOutboxOp, listShopOutboxOps, pushOps, removeOutboxOp, toPushOp } = await openWindow(service.url);
    const { shopId } = await signIn(DEMO_ACCOUNTS.neighbour);
    for (let index = 0; index < 25; index++) {
      await enqueueOutboxOp({ entity: "customers", recordId: `q${index}`, op: "upsert", version: 0, data: { index } });
    }
    const sent: string[] = [];
    for (let batch = await nextBatch(); batch.length > 0; batch = await nextBatch()) {
      const { results } = await pushOps(batch.map(toPushOp));
      expect(results.map(({ id, status }) => [id, status])).toEqual(batch.map(({ recordId }) => [recordId, "ok"]));
      for (const { id } of batch) await removeOutboxOp(id);
      sent.push(String(batch.length));
    }
    async function nextBatch() {
      return (await listShopOutboxOps(shopId)).slice(0, 20);
    }
    expect(sent).toEqual(["20", "5"]);
    expect(service.records({ shopId }).filter(({ id }) => id.startsWith("q"))).toHaveLength(25);
  });

  test.each([
    [{ status: 422 }, true],
    [{ status: 413 }, true],
    [{ status: 409 }, false],
    [{ status: 500 }, false],
    [{ drop: "before" as const }, false],
  ])("a push answered with %o is given up: %s", async (answer, isGivenUp) => {
    const { isRejectedPushError, pushOps } = await openWindow(service.url);
    await signIn(DEMO_ACCOUNTS.neighbour);
    service.answerNext({ path: "/sync/push", ...answer });
    const error = await pushOps([upsert("never")]).catch((reason) => reason);
    expect(isRejectedPushError(error)).toBe(isGivenUp);
    expect(isRejectedPushError(new Error("422"))).toBe(false);
  });

  test("one bad change refuses the whole batch, and nothing of it is stored", async () => {
    const { isRejectedPushError, pushOps } = await openWindow(service.url);
    const { shopId } = await signIn(DEMO_ACCOUNTS.neighbour);
    service.refuseRecord({ id: "bad", code: "prepay_insufficient", message: "预存余额不足" });
    const error = await pushOps([upsert("good"), upsert("bad")]).catch((reason) => reason);
    expect([isRejectedPushError(error), error.code, error.message]).toEqual([
      true,
      "prepay_insufficient",
      "预存余额不足",
    ]);
    expect(service.records({ shopId }).some(({ id }) => id === "good")).toBe(false);
  });

  test("two computers of a shop hear of each other's changes and cannot overwrite them", async () => {
    const front = await openWindow(service.url);
    const { shopId } = await signIn(DEMO_ACCOUNTS.neighbour);
    const back = await openWindow(service.url);
    await signIn(DEMO_ACCOUNTS.neighbour);
    service.limitPages({ size: 2 });

    const pullAll = async (since: number) => {
      const changes: SyncChange[] = [];
      for (let rev = since, hasMore = true; hasMore; ) {
        const page = await back.fetchSyncPage(rev);
        changes.push(...page.changes);
        ({ rev, hasMore } = page);
      }
      return changes;
    };
    const start = await new Promise<number>((resolve) => back.startLiveSync(resolve));
    const heard = new Promise<number>((resolve) => back.startLiveSync(resolve));
    await front.pushOps(["t1", "t2", "t3", "t4", "t5"].map((id) => upsert(id, 0, { name: id })));
    await front.pushOps([{ entity: "customers", id: "t5", op: "delete", version: 1 }]);
    expect(await heard).toBeGreaterThan(start);
    back.stopLiveSync();
    expect((await pullAll(start)).map(({ id, op }) => [id, op])).toEqual([
      ["t1", "upsert"],
      ["t2", "upsert"],
      ["t3", "upsert"],
      ["t4", "upsert"],
      ["t5", "delete"],
    ]);

    await front.pushOps([upsert("t1", 1, { name: "新名" })]);
    const { results } = await back.pushOps([upsert("t1", 1, { name: "旧名" }), upsert("t5", 1)]);
    expect(results).toMatchObject([
      { id: "t1", status: "conflict", version: 2, data: { id: "t1", name: "新名", shopId } },
      { id: "t5", status: "missing" },
    ]);
  });
});
