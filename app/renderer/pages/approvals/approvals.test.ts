/*
 * Checks the rules behind the approval queue without drawing it: time left, order, field
 * summaries, gists, duplicates and later changes. Most cases feed small handmade records to pure
 * functions, with a fixed time where the clock matters. The last group builds a real audit entry
 * and reads it back, so it also fails when the wording of the log and its reader drift apart.
 */
import { expect, test } from "vitest";
import type { HarnessApproval } from "../../cloud/ai/harness";
import { buildAuditEntry } from "../../core/audit";
import { order, orderItem } from "../../core/records/samples/order";
import { describeLineChanges } from "../../core/typedChanges";
import { approvalFieldSummary, approvalSlaKey, approvalSlaText, deltaText } from "./approvalTexts";
import { draftGist, findTwins, withPresentValues } from "./draftContents";
import { readLaterChanges } from "./useDraftLogs";

const NOW = Date.parse("2025-03-01T08:00:00Z");

const approval = (fields: Partial<HarnessApproval>): HarnessApproval => ({
  id: "apr_1",
  draftId: "odraft-1",
  traceId: "hrun-1",
  status: "pending",
  ...fields,
});
const dueIn = (seconds: number) => approval({ slaDueAt: new Date(NOW + seconds * 1000).toISOString() });

// Minutes are rounded up before they are split into hours: 59 minutes and 1 second become 60
// minutes, so "1h 0m", and 30 seconds still count as 1m. Exactly 0 is already overdue.
test.each([
  [90 * 60, "剩余 1h 30m"],
  [59 * 60 + 1, "剩余 1h 0m"],
  [30, "剩余 1m"],
  [0, "已超时"],
])("with %i seconds left the queue says %s", (seconds, text) => {
  expect(approvalSlaText(dueIn(seconds), NOW)).toBe(text);
  // The due time is still there, so the status alone must silence the text.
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
  // The keys are -1 for passedOn, NOW plus 600,000 and 1,200,000 ms for due and later, and the
  // same largest number for decided and open. Those two keep the order in which the object lists
  // them, because the sort is stable.
  const sorted = Object.entries(queue).sort(([, a], [, b]) => approvalSlaKey(a) - approvalSlaKey(b));
  expect(sorted.map(([name]) => name)).toEqual(["passedOn", "due", "later", "decided", "open"]);
});

test("of a draft's fields only those are listed that have a name and say something", () => {
  const empty = { key: "spec", label: "规格", fromClass: "absent", toClass: "absent" };
  const price = { key: "price", label: "单价", deltaPct: -0.125, toClass: "masked" };
  // Only price survives: empty is absent on both sides, the third has no label, and the last two
  // yield no key.
  const fields = [price, empty, { key: "x" }, null, "text"];
  expect(approvalFieldSummary({ fields })).toEqual([
    { key: "price", label: "单价", kind: "", fromClass: "", toClass: "masked", deltaPct: -0.125, severity: "normal" },
  ]);
  expect(approvalFieldSummary({ fields: "none" })).toEqual([]);
  expect([deltaText(-0.125), deltaText(0.25), deltaText(0)]).toEqual(["-12.5%", "+25.0%", "0.0%"]);
});

test("the owner sees what stands in the order by now where that is not what the draft was made from", () => {
  const changes = [
    { label: "备注", from: "周五自取", to: "周三送" },
    { label: "任务名称", from: "（空）", to: "海报" },
    { label: "本单联络", from: "张**", to: "李工" },
  ];
  // The remark differs from what the draft was made from, so it is told. The empty task name reads
  // （空）, just as in the draft, and the masked contact cannot be compared.
  const stored = order({ remark: "周六送", taskName: "", contact: "张工" });
  expect(withPresentValues(changes, stored).map(({ now }) => now)).toEqual(["周六送", undefined, undefined]);
});

test.each([
  ["an order", { 客户单位: "晨光", 任务名称: "名片", 应收合计: "50.00" }, { whom: "晨光", what: "名片 · 50.00 元" }],
  ["an expense", { 类别: "房租", 金额: "800.00", 收款方: "房东" }, { whom: "房东", what: "房租 · 800.00 元" }],
  ["a customer", { 名称: "晨光" }, { whom: "晨光", what: "" }],
])("the list tells %s from another", (_, fields, gist) => {
  expect(draftGist(Object.entries(fields).map(([label, to]) => ({ label, from: "", to })))).toEqual(gist);
});

test("only requests for the same that both wait are called alike", () => {
  const asked = (to: string, status = "pending") => ({
    status,
    subject: "支出",
    contents: [{ label: "金额", from: "", to }],
  });
  const [rent, again, other] = [asked("1,000.00"), asked("1,000.00"), asked("150.00")];
  // Without contents nothing is known of a draft, so two such requests must not count as the same,
  // however alike they look.
  const unknown = { ...rent, contents: [] };
  const elsewhere = { ...other, order: { id: "a" } };
  const found = findTwins([rent, other, elsewhere, again, asked("150.00", "approved"), unknown, { ...unknown }]);
  expect([...found]).toEqual([rent, again]);
});

/**
 * 3 × 40 makes the 120 of the order. The items case below turns it into 6 × 20, so the sum stays
 * while the line must still be reported.
 */
const cards = orderItem({ name: "名片", unit: "盒", qty: 3, price: 40 });
const approved = order({ customerName: "晨光文化", totalAmount: 120, items: [cards] });

test.each([
  [{ customerName: "张三" }, { label: "客户单位（小林后来改的）", from: "晨光文化", to: "张三" }],
  [{ totalAmount: 60 }, { label: "应收（小林后来改的）", from: "120.00", to: "60.00" }],
  [
    { items: [{ ...cards, qty: 6, price: 20 }] },
    { label: "明细（小林后来改的）", from: "", to: "名片 3.00 盒 × 40.00 → 名片 6.00 盒 × 20.00" },
  ],
  [{ items: [{ ...cards, remark: "烫金" }], remark: "加急" }, undefined],
])("what was approved is held against what the order has become: %j", (change, told) => {
  const after = { ...approved, ...change };
  const about = { entity: "order", entityId: "ord_1", entityLabel: "", createSummary: "" } as const;
  const entry = buildAuditEntry({ ...about, before: approved, after, reason: describeLineChanges(approved, after) });
  expect(entry && readLaterChanges({ userName: "小林", ...entry })).toEqual(told ? [told] : []);
});
