/*
 * Checks how an undo passes from the user's request to the service. A link noted for a record is
 * taken by the matching deletion or reversal, turned into a report and queued in the device's
 * store until a flush settles it. The tests hand in their own clock where age matters, and script
 * the service's answers where sending does.
 */
import { expect, test } from "vitest";
import { prepareWindow, signIn } from "../../../../tests/support/device";
import { serviceForFile } from "../../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../../tools/service/seed";
import type { AuditMeta } from "../../core/audit";

const service = await serviceForFile();

const scope = { shopId: "s1", userId: "u1" };
const entry = (more: Partial<AuditMeta> = {}): AuditMeta => ({
  action: "delete",
  entity: "order",
  entityId: "o1",
  entityLabel: "GD2506010001",
  summary: "删除单据",
  ...more,
});

async function openWindow() {
  const computer = prepareWindow(service.url);
  return { ...(await import("./undoQueue")), computer };
}

// The number is the link's age in milliseconds. Links are noted at 1_000, as a moment of 0 would
// count as none; 121_000 - 1_000 = 120_000 is still in time, one more is not.
test.each([
  ["a deletion", entry(), 120_000, true],
  ["a reversal", entry({ action: "update", summary: "冲正退款" }), 0, true],
  ["an ordinary change", entry({ action: "update", summary: "修改单据" }), 0, false],
  ["another record", entry({ entityId: "o2" }), 0, false],
  ["a deletion too late", entry(), 120_001, false],
])("%s settles the undo that the user asked for: %#", async (_, saved, age, isSettled) => {
  const { addPendingUndoLink, takePendingUndoLink } = await openWindow();
  const link = { entity: "order", entityId: "o1", changes: [{ label: "应收", from: "", to: "120.00" }] };
  addPendingUndoLink({ ...link, traceId: "old" }, scope, 1_000);
  // Replaces the "old" link, since a record has one link at most; the blanks around t1 are cut.
  addPendingUndoLink({ ...link, traceId: " t1 ", draftId: "d1" }, scope, 1_000);
  const taken = isSettled ? { traceId: "t1", draftId: "d1", before: link.changes } : null;
  // Lists are kept per user, so this finds nothing and must leave the link for the next line.
  expect(takePendingUndoLink(saved, { ...scope, userId: "u2" }, 1_000 + age)).toBeNull();
  expect(takePendingUndoLink(saved, scope, 1_000 + age)).toEqual(taken);
  if (isSettled) expect(takePendingUndoLink(saved, scope, 1_000 + age)).toBeNull();
});

test("a report says what became of the record", async () => {
  const { buildUndoReport } = await openWindow();
  const before = [{ label: "应收", from: "0.00", to: "120.00" }];
  // The entry brings no changes, so "after" falls back to the status row.
  expect(buildUndoReport({ traceId: "t1", before }, entry(), "log_1")).toEqual({
    traceId: "t1",
    entity: "order",
    entityId: "o1",
    action: "revert",
    before,
    after: [{ label: "状态", from: "已保存", to: "已删除" }],
    reason: "删除单据",
    auditId: "log_1",
  });
});

test("a report waits until the service has it or refuses it for good", async () => {
  const { buildUndoReport, computer, flushUndoQueue, queueUndoReport } = await openWindow();
  await signIn(DEMO_ACCOUNTS.neighbour);
  const report = (traceId: string) => buildUndoReport({ traceId, before: [] }, entry());
  const traces = ["refused", "expired", "slow", "busy", "lost", "taken"];
  expect([...traces, "taken"].map((traceId) => queueUndoReport(report(traceId), scope))).toEqual([1, 2, 3, 4, 5, 6, 6]);

  const path = "/ai/harness/undo";
  service.answerNext({ path, status: 422 });
  // The one report "expired" uses up both answers.
  service.answerNext({ path, status: 401, times: 2 });
  for (const status of [408, 429]) service.answerNext({ path, status });
  service.answerNext({ path, drop: "before" });
  // The second call returns at once while the first runs; sending twice would shift the scripted
  // answers.
  const flushed = Promise.all([flushUndoQueue(scope), flushUndoQueue(scope)]);
  // The running flush has already read its list, so "later" is not sent, but it must survive the
  // rewrites.
  queueUndoReport(report("later"), scope);
  await flushed;
  const waiting = JSON.parse(computer.device.read("wrenna.undo.queue.v1:s1:u1") ?? "[]");
  expect(waiting.map(({ payload }: { payload: { traceId: string } }) => payload.traceId)).toEqual([
    "expired",
    "slow",
    "busy",
    "lost",
    "later",
  ]);

  await flushUndoQueue(scope);
  expect(computer.device.read("wrenna.undo.queue.v1:s1:u1")).toBeNull();
});
