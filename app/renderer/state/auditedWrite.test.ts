import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openCloudStore } from "../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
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

test("what was changed of an approved draft is told in the log, also after a restart", async () => {
  const { keepDraft, listKeptDrafts } = await import("../cloud/ai/keptDrafts");
  const { buildDraftDiff } = await import("../cloud/ai/draftDiff");
  const scope = { shopId: app().shopId, userId: app().currentUser?.id ?? "" };
  const approval = { id: "1", status: "approved", level: "", shadow: false };
  const payload = { customerName: "蓝天", items: [{ name: "名片", price: 25 }], total: 50 };
  // What the registry held went with the window.
  const draft = { id: "draft", type: "order", title: "", summary: "", payload, missing: [], approval };
  keepDraft(scope, "task", draft);
  await handOver({ approvalId: "1", diffHash: (await buildDraftDiff({ draft })).hash });
  service.answerNext({ path: "/ai/harness/approvals/1", status: 200, body: { approval } });
  const saved = order({ id: "a", customerName: "蓝天设计院", totalAmount: 5, items: [orderItem()] });
  await app().saveOrder(saved, undefined, null);
  const told = "新建单据，应收 5.00 元；与店主批准的草稿不同：应收合计 50.00 → 5.00";
  const log = () => service.records({ shopId: scope.shopId, entity: "audit_logs" }).map(({ data }) => data);
  await vi.waitFor(() => expect(log()).toMatchObject([{ summary: told, approvalId: "1" }]));
  expect(listKeptDrafts(scope)).toEqual([]);
});
