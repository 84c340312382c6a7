import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openCloudStore } from "../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import { order } from "../core/records/samples/order";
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
