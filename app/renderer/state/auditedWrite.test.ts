import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openCloudStore } from "../../../tests/support/appStore";
import { newComputer } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import type { AuditEntry } from "../core/records/audit";
import { order, orderItem } from "../core/records/samples/order";
import type { AppStoreHandle } from "./appStore";

let service: RunningService;
let store: AppStoreHandle;
beforeEach(async () => {
  service = await startService();
  store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour);
});
afterEach(async () => {
  store.getSnapshot().logout();
  await service.close();
  vi.unstubAllGlobals();
});

const app = () => store.getSnapshot();
const saveNew = (id: string) => app().saveOrder(order({ id }), undefined, null);

/** The assistant has handed a draft for an order to the order's form. */
async function handOver(seal: { diffHash?: string; approvalId?: string }) {
  const { recordDraftHandoff } = await import("../cloud/ai/draftHandoffs");
  const scope = { shopId: app().shopId, userId: app().currentUser?.id ?? "" };
  recordDraftHandoff(scope, { traceId: "task", draftId: "draft", entity: "order", at: Date.now(), ...seal });
}

test("a draft that has changed since it was confirmed is not saved", async () => {
  const { registerDraft } = await import("../cloud/ai/draftRegistry");
  const { buildDraftDiff } = await import("../cloud/ai/draftDiff");
  const draft = { id: "draft", type: "order", payload: { customerName: "蓝天设计院" } };
  await handOver({ diffHash: (await buildDraftDiff({ draft })).hash });
  registerDraft({ ...draft, payload: { customerName: "晨光小学" } } as { id: string });
  await expect(saveNew("a")).rejects.toThrow("草稿内容已变化，请重新确认");
  expect(app().orders).toEqual([]);
  registerDraft(draft);
  await saveNew("a");
  expect(app().orders).toHaveLength(1);
});

test("a draft is saved only while the owner's approval holds", async () => {
  await handOver({ approvalId: "1" });
  const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
  for (const [status, approval, refusal] of [
    [503, {}, "审批状态暂时无法核验，请联网后再保存"],
    [200, { status: "revoked" }, "审批已失效，请重新提交"],
    // Whoever submitted it again would book it twice.
    [200, { status: "applied" }, "这份草稿已经保存，不用再存一次"],
    [200, { status: "approved", expiresAt: inHours(-1) }, "审批已失效，请重新提交"],
  ] as const) {
    service.answerNext({ path: "/ai/harness/approvals/1", status, body: { approval } });
    await expect(saveNew("a")).rejects.toThrow(refusal);
  }
  expect(app().orders).toEqual([]);
  service.answerNext({
    path: "/ai/harness/approvals/1",
    status: 200,
    body: { approval: { status: "approved", expiresAt: inHours(1) } },
  });
  await saveNew("a");
  expect(app().orders).toHaveLength(1);
});

const DRAFT = { id: "draft", type: "order", title: "", summary: "", missing: [] };

/** The owner has approved the draft, which was taken into its page. */
async function approve(payload: object, update?: object) {
  const { keepDraft } = await import("../cloud/ai/keptDrafts");
  const { buildDraftDiff } = await import("../cloud/ai/draftDiff");
  const approval = { id: "1", status: "approved", level: "", shadow: false };
  const draft = { ...DRAFT, payload, approval, ...(update && { update }) };
  const requesterId = app().currentUser?.id ?? "";
  const expiresAt = new Date(Date.now() + 3_600_000).toISOString();
  service.addApproval({ shopId: app().shopId, ...approval, requesterId, expiresAt } as never);
  // What the registry held went with the window.
  keepDraft({ shopId: app().shopId, userId: requesterId }, "task", draft);
  await handOver({ approvalId: "1", diffHash: (await buildDraftDiff({ draft })).hash });
}

const logged = () =>
  service
    .records({ shopId: app().shopId, entity: "audit_logs" })
    .map(({ data }) => data as unknown as AuditEntry)
    .filter(({ approvalId }) => approvalId === "1");
const orders = () => service.records({ shopId: app().shopId, entity: "orders" });
const readApproval = async () => (await import("../cloud/ai/harness")).getHarnessApproval("1");

test("what was changed of an approved draft is told in the log with both values, also after a restart", async () => {
  const { listKeptDrafts } = await import("../cloud/ai/keptDrafts");
  await approve({ customerName: "蓝天", items: [{ name: "名片", price: 25, qty: 2 }], total: 50 });
  const items = [orderItem({ name: "名片", price: 2.5, copies: 1, qtyPerCopy: 2, qty: 2, unit: "盒" })];
  await app().saveOrder(order({ id: "a", customerName: "蓝天设计院", totalAmount: 5, items }), undefined, null);
  await expect.poll(logged).toMatchObject([
    {
      summary: expect.stringMatching(
        /^新建单据，应收 5.00 元；与店主批准的草稿不同：应收、明细 1；应收 50.00 → 5.00；/,
      ),
      changes: [
        { label: "应收", from: "50.00", to: "5.00" },
        { label: "明细 1", from: "名片 · 2 · 单价 25.00", to: "名片 · 2 盒 · 单价 2.50" },
      ],
    },
  ]);
  expect(listKeptDrafts({ shopId: app().shopId, userId: app().currentUser?.id ?? "" })).toEqual([]);
});

test("under an approved remark a lower price is told, and that the remark was not written", async () => {
  await app().saveOrder(order({ id: "a", totalAmount: 260, remark: "" }), undefined, null);
  const [base] = app().orders;
  await approve({}, { orderId: "a", changes: [{ field: "remark", label: "备注", before: "", after: "加急" }] });
  await app().saveOrder({ ...base!, totalAmount: 80 }, undefined, base);
  await expect.poll(logged).toMatchObject([
    {
      summary: expect.stringContaining("与店主批准的草稿不同：应收、备注"),
      changes: [
        { label: "应收", from: "260.00", to: "80.00" },
        { label: "备注", from: "加急", to: "（空）" },
      ],
    },
  ]);
});

test.each([
  ["in the same window", false],
  ["after a restart", true],
])("one approval is one order, its answer lost and the draft taken in again %s", async (_, isRestarted) => {
  const computer = newComputer();
  store.getSnapshot().logout();
  store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour, computer);
  const payload = { customerName: "蓝天" };
  await approve(payload);
  service.answerNext({ path: "/sync/push", drop: "after" });
  await expect(saveNew("a")).rejects.toThrow("结果未知");
  if (isRestarted) store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour, computer);
  else await (await import("../cloud/client")).checkServerHealth();
  await expect(saveNew("b")).rejects.toThrow("这份草稿已经保存为 GD2503010001，不用再存一次");
  expect(orders().map(({ id }) => id)).toEqual(["a"]);
  await expect.poll(logged).toMatchObject([{ action: "create", entityId: "a" }]);
  await expect.poll(readApproval).toMatchObject({ status: "applied" });
});

test("a draft that nobody had to agree to is known as saved, its answer lost and its page left", async () => {
  const { findDraftSavedAs } = await import("../cloud/ai/ownerRequests");
  const { forgetDraftHandoffs } = await import("../cloud/ai/draftHandoffs");
  const scope = { shopId: app().shopId, userId: app().currentUser?.id ?? "" };
  await handOver({});
  service.answerNext({ path: "/sync/push", drop: "after" });
  await expect(saveNew("a")).rejects.toThrow("结果未知");
  forgetDraftHandoffs(scope, "order");
  expect(await findDraftSavedAs("task", "draft", scope)).toBe("");
  await (await import("../cloud/client")).checkServerHealth();
  await app().retrySync(true);
  expect(await findDraftSavedAs("task", "draft", scope)).toBe("GD2503010001");
  const [base] = app().orders;
  await app().saveOrder({ ...base!, remark: "加急" }, undefined, base);
  await expect.poll(() => findDraftSavedAs("task", "draft", scope)).toBe("GD2503010001");
  expect(await findDraftSavedAs("other", "draft", scope)).toBe("");
});

test("saved again in the same form after a lost answer, an approved order is logged once", async () => {
  await approve({ customerName: "蓝天" });
  service.answerNext({ path: "/sync/push", drop: "after" });
  await expect(saveNew("a")).rejects.toThrow("结果未知");
  await (await import("../cloud/client")).checkServerHealth();
  await saveNew("a");
  await expect.poll(readApproval).toMatchObject({ status: "applied" });
  expect([orders().length, logged().length]).toEqual([1, 1]);
});

test("an approved save that the service did not take leaves the approval as it was", async () => {
  await approve({ customerName: "蓝天" });
  service.answerNext({ path: "/sync/push", drop: "before" });
  await expect(saveNew("a")).rejects.toThrow("结果未知");
  await (await import("../cloud/client")).checkServerHealth();
  await saveNew("b");
  await expect.poll(logged).toMatchObject([{ entityId: "b" }]);
});

test("the service is told again that an approval is used up, when it could not hear that", async () => {
  const stop = store.start();
  await approve({ customerName: "蓝天" });
  service.answerNext({ path: "/ai/harness/approvals/1/apply", status: 503, body: {} });
  await saveNew("a");
  await expect.poll(logged).toHaveLength(1);
  await expect.poll(() => service.requests({ path: "/ai/harness/approvals/1/apply" })).toHaveLength(1);
  expect(await readApproval()).toMatchObject({ status: "approved" });
  window.dispatchEvent(new Event("online"));
  await expect.poll(readApproval).toMatchObject({ status: "applied" });
  expect(logged()).toHaveLength(1);
  stop();
});

test("an approved change whose answer was lost with the window is told after the next start", async () => {
  const computer = newComputer();
  app().logout();
  store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour, computer);
  await saveNew("a");
  // Its line in the log would take the lost answer.
  await expect.poll(() => service.records({ shopId: app().shopId, entity: "audit_logs" })).toHaveLength(1);
  const [base] = app().orders;
  await approve({}, { orderId: "a", changes: [{ field: "remark", label: "备注", before: "", after: "加急" }] });
  service.answerNext({ path: "/sync/push", drop: "after" });
  await expect(app().saveOrder({ ...base!, remark: "加急" }, undefined, base)).rejects.toThrow("结果未知");
  expect(logged()).toEqual([]);

  store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour, computer);
  const stop = store.start();
  window.dispatchEvent(new Event("online"));
  await expect.poll(logged).toMatchObject([{ action: "update", summary: "备注 （空） → 加急" }]);
  await expect.poll(readApproval).toMatchObject({ status: "applied" });
  stop();
});
