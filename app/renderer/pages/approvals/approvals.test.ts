import { expect, test } from "vitest";
import type { HarnessApproval } from "../../cloud/ai/harness";
import { approvalFieldSummary, approvalSlaKey, approvalSlaText, deltaText } from "./approvalTexts";

const NOW = Date.parse("2025-03-01T08:00:00Z");

const approval = (fields: Partial<HarnessApproval>): HarnessApproval => ({
  id: "apr_1",
  draftId: "odraft-1",
  traceId: "hrun-1",
  status: "pending",
  ...fields,
});
const dueIn = (seconds: number) => approval({ slaDueAt: new Date(NOW + seconds * 1000).toISOString() });

test.each([
  [90 * 60, "剩余 1h 30m"],
  [59 * 60 + 1, "剩余 1h 0m"],
  [30, "剩余 1m"],
  [0, "已超时"],
])("with %i seconds left the queue says %s", (seconds, text) => {
  expect(approvalSlaText(dueIn(seconds), NOW)).toBe(text);
  expect(approvalSlaText({ ...dueIn(seconds), status: "approved" }, NOW)).toBe("");
});

test("what was passed on comes first, then what is due, then the rest, what is decided last", () => {
  const queue = {
    decided: approval({ status: "approved", slaDueAt: "2025-03-01T08:00:00Z" }),
    open: approval({ slaDueAt: "soon" }),
    later: dueIn(1200),
    due: dueIn(600),
    passedOn: approval({ escalatedAt: "2025-03-01T07:00:00Z" }),
  };
  const sorted = Object.entries(queue).sort(([, a], [, b]) => approvalSlaKey(a) - approvalSlaKey(b));
  expect(sorted.map(([name]) => name)).toEqual(["passedOn", "due", "later", "decided", "open"]);
});

test("of a draft's fields only those are listed that have a name and say something", () => {
  const empty = { key: "spec", label: "规格", fromClass: "absent", toClass: "absent" };
  const price = { key: "price", label: "单价", deltaPct: -0.125, toClass: "masked" };
  const fields = [price, empty, { key: "x" }, null, "text"];
  expect(approvalFieldSummary({ fields })).toEqual([
    { key: "price", label: "单价", kind: "", fromClass: "", toClass: "masked", deltaPct: -0.125, severity: "normal" },
  ]);
  expect(approvalFieldSummary({ fields: "none" })).toEqual([]);
  expect([deltaText(-0.125), deltaText(0.25), deltaText(0)]).toEqual(["-12.5%", "+25.0%", "0.0%"]);
});
