/*
 * Follows a draft from its difference to the save: first the listed fields, severities, seal and
 * wire form, then the registry where it waits and the hand-off that remembers it. Most tests of
 * the difference share one order. The registry and hand-off tests pass their own times instead of
 * waiting, and load their modules after prepareWindow. The last two tests concern the sampling of
 * tasks and the keys of blocks.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { prepareWindow } from "../../../../tests/support/device";
import { blockEventKey, isSampled } from "../fingerprints";
import { buildDraftDiff, type DiffedDraft, getDeltaPct, verifyDraftHash } from "./draftDiff";
import { toDraftDiffWire } from "./draftSummary";

/**
 * Leaves out several fields and has a null among its items, since both must still show up as rows.
 */
const order: DiffedDraft = {
  id: "d1",
  type: "order",
  payload: {
    customerName: "晨光",
    items: [{ name: "名片", qty: 2, price: 40, amount: 80 }, null],
    total: 12_000,
    priceOverride: { target: "item", value: 35 },
  },
};

describe("the difference of a draft", () => {
  test("lists every field, line by line, and sums it up", async () => {
    const { fields, summary } = await buildDraftDiff({ draft: order });
    // Five fixed fields, two lines of five, the total and the override make 17 rows.
    expect(fields.map(({ key }) => key)).toEqual([
      ...["customerName", "taskName", "projectName", "requirement", "deliveryAt"],
      ...[0, 1].flatMap((line) => ["name", "spec", "qty", "unitPrice", "amount"].map((key) => `items[${line}].${key}`)),
      ...["total", "priceOverride.value"],
    ]);
    // The null item counts as a line. The total alone causes 注意: it is above 10,000, while the
    // other sums, 80 and 35, are far below.
    expect(summary).toBe("订单草稿「晨光」 · 2 行 · 合计 ¥12000.00 · 等级 注意");
  });

  // The first three rows are rated by their change: 0.04, 0.05 and -0.15. The next two have no old
  // price, so the amount decides. In the last two, emptying a text deserves attention and
  // replacing it doesn't.
  test.each([
    ["price", 100, 104, "normal"],
    ["price", 100, 105, "attention"],
    ["price", 100, 85, "danger"],
    ["price", undefined, 10_000, "attention"],
    ["price", undefined, 50_000, "danger"],
    ["name", "a", "", "attention"],
    ["name", "a", "b", "normal"],
  ])("%s from %s to %s is %s", async (key, from, to, severity) => {
    const draft = { id: "d1", type: "product", payload: { [key]: to } };
    const { fields } = await buildDraftDiff({ draft, baseline: { [key]: from } });
    expect(fields.find((field) => field.key === key)?.severity).toBe(severity);
  });

  test("of a change holds only what changes; a red line makes all of it dangerous", async () => {
    const changes = [{ field: "deliveryAt", label: "交付时间", before: "2025-06-01", after: "2025-06-03" }];
    // The payload is still there, but with an update none of its fields are listed. The new date
    // alone would be normal; the red line makes it a danger.
    const draft = { ...order, update: { orderId: "o1", changes }, redline: { level: "manual" } };
    expect(await buildDraftDiff({ draft })).toMatchObject({
      entity: { page: "orders", entityId: "o1", mode: "update" },
      fields: [{ key: "update.deliveryAt", kind: "date", from: "2025-06-01", to: "2025-06-03", severity: "danger" }],
      redline: [{ code: "manual" }],
    });
  });

  test("is sealed: the order of fields doesn't matter, every value does", async () => {
    const { hash } = await buildDraftDiff({ draft: order });
    const payload = order.payload as Record<string, unknown>;
    // Only the order of the payload's keys is turned round; the values and the order of the items
    // stay.
    const turned = { ...order, payload: Object.fromEntries(Object.entries(payload).reverse()) };
    expect(await verifyDraftHash(turned, hash)).toMatchObject({ ok: true, skipped: false });
    expect(await verifyDraftHash({ ...order, payload: { ...payload, total: 1 } }, hash)).toMatchObject({ ok: false });
    expect(await verifyDraftHash(order)).toEqual({ ok: true, skipped: true });
  });

  test("goes to the service without any value", async () => {
    const diff = await buildDraftDiff({ draft: order });
    const wire = toDraftDiffWire(diff);
    expect(wire).toMatchObject({ amountBand: "10000-50000", rowCount: 2, hash: diff.hash });
    // The closing quote in the pattern matters: from and to must be gone, while fromClass and
    // toClass may stay.
    expect(JSON.stringify(wire)).not.toMatch(/晨光|12000|"(from|to)":/);
  });

  test.each([
    ["money", 200, 230, 0.15],
    ["money", 0, 5, undefined],
    ["number", "", 5, undefined],
    ["text", 200, 230, undefined],
  ] as const)("%s changed from %s to %s by %s", (kind, from, to, change) => {
    expect(getDeltaPct(kind, from, to)).toBe(change);
  });
});

describe("a draft on its way to a page", () => {
  afterEach(() => {
    vi.unstubAllGlobals();
  });

  test("waits half an hour, and not for the next user", async () => {
    prepareWindow("http://127.0.0.1:9/api");
    const { getDraftEnvelope, getDraftPayload, registerDraft, registerDraftPayload } = await import("./draftRegistry");
    const { clearTokens } = await import("../session");
    registerDraft({ ...order }, 0);
    registerDraftPayload("plain", ["x"], 0);
    // 1,800,000 ms is exactly the 30 minutes and still in time. The order gives its payload, while
    // the plain array, being no envelope, comes back itself.
    expect([getDraftPayload("d1", 1_800_000), getDraftPayload("plain", 1_800_000)]).toEqual([order.payload, ["x"]]);
    expect(getDraftEnvelope("plain", 0)).toBeNull();
    expect(getDraftPayload("d1", 1_800_001)).toBeNull();

    // Registered again because the look-up before has dropped it. The time stays at 0, so only the
    // end of the sign-in can remove it now.
    registerDraft({ ...order }, 0);
    clearTokens();
    expect(getDraftPayload("d1", 0)).toBeNull();
  });

  test("is remembered for the save that follows", async () => {
    prepareWindow("http://127.0.0.1:9/api");
    const { findDraftHandoff, recordDraftHandoff, takeDraftHandoff } = await import("./draftHandoffs");
    const scope = { shopId: "s1", userId: "u1" };
    const handoff = { traceId: "t1", draftId: "d1", entity: "order" as const, at: 1_000, diffHash: "sha256:0" };
    recordDraftHandoff(scope, handoff, 1_000);
    // The same trace and draft replace the first hand-off, so the later time counts from here on.
    recordDraftHandoff(scope, { ...handoff, at: 2_000 }, 2_000);
    recordDraftHandoff(scope, { ...handoff, draftId: "d2", entity: "quote", at: 3_000 }, 3_000);
    // 1,800,001 ms after the hand-off, one too many. The take below comes at exactly 1,800,000 and
    // still finds it, as looking doesn't use it up.
    expect(findDraftHandoff(scope, "order", 1_802_001)).toBeNull();
    expect(findDraftHandoff({ ...scope, userId: "u2" }, "order", 3_000)).toBeNull();
    expect(takeDraftHandoff(scope, "order", 1_802_000)).toEqual({ ...handoff, at: 2_000 });
    expect([findDraftHandoff(scope, "order", 3_000), findDraftHandoff(scope, "quote", 3_000)?.draftId]).toEqual([
      null,
      "d2",
    ]);
    // Saved later, an approved one would be taken for another record, and its approval could be used again.
    recordDraftHandoff(scope, { ...handoff, approvalId: "a1" }, 1_000);
    // Almost two hours later, far past the half hour, the approval still keeps the hand-off
    // findable.
    expect(findDraftHandoff(scope, "order", 7_200_000)?.approvalId).toBe("a1");
  });
});

test("a task is always sampled or never", () => {
  // An empty task isn't sampled even at a share of 1, and a share of NaN samples nothing.
  expect([isSampled("", 1), isSampled("t", 0), isSampled("t", Number.NaN), isSampled("t", 1)]).toEqual([
    false,
    false,
    false,
    true,
  ]);
  // A quarter of 2,000 is 500, and the bounds leave 100 on either side. The ids are fixed, so the
  // count doesn't vary between runs.
  const share = Array.from({ length: 2_000 }, (_, index) => isSampled(`task-${index}`, 0.25)).filter(Boolean).length;
  expect(share).toBeGreaterThan(400);
  expect(share).toBeLessThan(600);
});

test("a block delivered twice has one key", () => {
  const event = { seq: 3, block: { kind: "table", rows: [1] } };
  // The clone is another object with the same content, so the key has to come from the content.
  expect(blockEventKey(event, "tr1")).toBe(blockEventKey(structuredClone(event), "tr1"));
  expect(blockEventKey(event, "tr1")).toMatch(/^tr1:3:table:[0-9a-z]+$/);
  // Number and kind are the same here, so the last part of the key must tell the rows apart.
  expect(blockEventKey({ ...event, block: { kind: "table", rows: [2] } }, "tr1")).not.toBe(blockEventKey(event, "tr1"));
});
