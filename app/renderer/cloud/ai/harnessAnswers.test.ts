/*
 * Gives broken and incomplete service data to the readers of cards, drafts, results, events,
 * forms, figures and conversation summaries, and fixes what comes out. A member of the wrong kind
 * becomes a default or undefined, while an entry that cannot be used is dropped or read as null.
 * The cases are plain data in and plain data out, with no state shared between them. Where
 * toMatchObject is used, members that are not listed go unchecked.
 */
import { describe, expect, test } from "vitest";
import { filterSupportedBlocks } from "./answerBlocks";
import { readClarify, readDraft, readHarnessResult } from "./harnessAnswers";
import { readHarnessEvent } from "./harnessEvents";
import { readHarnessMetrics } from "./harnessMetrics";
import { sanitizeSessionSummary } from "./harnessSessions";

describe("the cards of an answer", () => {
  test("keep their order and leave out what is no known card", () => {
    // Plain objects inherit "toString", so a bare lookup by kind would find a function and take
    // the second entry for a known card.
    const blocks = [
      { kind: "markdown", text: "一" },
      { kind: "toString" },
      null,
      "x",
      { kind: "markdown", text: "二" },
    ];
    expect(filterSupportedBlocks(blocks)).toMatchObject([{ text: "一" }, { text: "二" }]);
    expect(filterSupportedBlocks({ 0: blocks[0] })).toEqual([]);
  });

  // In the chart row "x" becomes 0 instead of being dropped, so that 2 stays second, under its own
  // label. The "toString" column must read as undefined, not as the function that the row object
  // inherits.
  test.each([
    ["kpi", { metrics: { 0: 1 } }, { metrics: [] }],
    [
      "kpi",
      { metrics: [null, { label: "营业额", value: { yuan: 1 }, tone: "red" }] },
      { metrics: [{ label: "营业额" }] },
    ],
    ["table", {}, { columns: [], rows: [] }],
    [
      "table",
      { columns: [{ key: "name" }, { key: "toString" }, {}], rows: [{ name: ["x"], other: 1 }, 5] },
      { columns: [{ key: "name", label: "" }, { key: "toString" }], rows: [{ name: undefined, toString: undefined }] },
    ],
    [
      "chart",
      { chart: "pie", labels: [1, null, "三月"], series: [{ name: "营业额", data: ["x", 2] }, { name: "支出" }] },
      { chart: "bar", labels: ["1", "", "三月"], series: [{ data: [0, 2] }, { data: [] }] },
    ],
    ["confirm", { fields: "x", manual: "yes" }, { fields: [], manual: false, requiresConfirm: true }],
    [
      "actions",
      { actions: [{ action: { type: "navigate" } }, { label: "看单据" }] },
      { actions: [{ label: "看单据" }] },
    ],
    ["fileGroup", { groups: [{ label: "图", files: 3 }] }, { groups: [{ label: "图", files: [] }] }],
  ])("%s with odd members: %j", (kind, members, read) => {
    expect(filterSupportedBlocks([{ kind, title: {}, ...members }])).toMatchObject([
      { kind, title: undefined, ...read },
    ]);
  });
});

test("a draft needs an id, and whatever stands for its red line forbids it", () => {
  expect(readDraft({ type: "order", title: "没有编号" })).toBeNull();
  // A status of 1 is no text and becomes "", which can never pass for "approved".
  expect(readDraft({ id: "d1", missing: "金额", approval: { status: 1 } })).toMatchObject({
    missing: [],
    redline: undefined,
    approval: { status: "" },
  });
  expect(readDraft({ id: "d1", redline: "不能改价" })?.redline?.text).toBe("不能改价");
  // No reason can be read from true, so callers must test whether redline is there, not whether
  // its text is filled.
  expect(readDraft({ id: "d1", redline: true })?.redline).toBeDefined();
});

test("a result tells a missing list from an empty one", () => {
  const { drafts, trace, blocks, artifacts } = readHarnessResult({ drafts: [], trace: null, blocks: "x" });
  // toEqual passes over undefined members, so null, "x" and the absent list must all read as
  // undefined; an empty list in their place would fail.
  expect({ drafts, trace, blocks, artifacts }).toEqual({ drafts: [] });
});

test.each([
  [{ type: "draft", draft: { title: "没有编号" } }, null],
  [{ type: "block", block: { kind: "hologram" } }, null],
  [{ type: "plan", plan: { steps: "x" } }, null],
  [{ type: "constructor" }, null],
  [{ type: "plan", seq: 2, plan: { steps: [{ title: "查", status: "odd" }, 1] } }, ["pending"]],
])("the event %j", (event, statuses) => {
  const read = readHarnessEvent(event);
  // Only plans are reduced to their statuses. Any other event is compared whole, so one that
  // should be refused must be exactly null.
  expect(read && "plan" in read ? read.plan.steps.map(({ status }) => status) : read).toEqual(statuses);
});

test("a form keeps the answers it offers as the service wrote them", () => {
  const slots = [{ key: "qty", kind: "slider", options: [{ value: 3 }, { label: "?" }] }, { label: "没有名字" }];
  // The option 3 stays a number and only its label becomes "3". Date.UTC counts months from 0, so
  // 2 is March.
  expect(readClarify({ clarifyId: "c1", slots, expiresAt: "2025-03-09T00:00:00Z" })).toMatchObject({
    slots: [{ key: "qty", kind: "text", options: [{ value: 3, label: "3" }] }],
    expiresAt: Date.UTC(2025, 2, 9),
  });
});

test("figures that the service does not tell are absent, not 0", () => {
  expect(readHarnessMetrics({ sessions: 3 })).toEqual({ windowSize: 0 });
  expect(readHarnessMetrics({ windowSize: 9, okRate: 1, like: "x", gray: { stage: "pilot" } })).toEqual({
    windowSize: 9,
    okRate: 1,
    gray: { stage: "pilot", shops: 0, included: false },
  });
});

// A time of 1e300 lies beyond what a Date can hold and reads as 0, and a count of 5000.5 ends at
// 999.
test.each([
  [{ id: "s1" }, null],
  [
    { id: "s1", title: " \n " },
    { title: "上次对话", updatedAt: 0 },
  ],
  [
    { id: "s1", title: "报  价", updatedAt: 1_741_480_200_000 },
    { title: "报 价", updatedAt: 1_741_480_200_000 },
  ],
  [{ id: "s1", title: "报价", updatedAt: "2025-03-09T00:30:00Z" }, { updatedAt: 1_741_480_200_000 }],
  [
    { id: "s1", title: "报价", updatedAt: 1e300, messageCount: 5_000.5 },
    { updatedAt: 0, messageCount: 999 },
  ],
])("the conversation %j", (session, read) => {
  const summary = sanitizeSessionSummary(session);
  if (read) expect(summary).toMatchObject(read);
  else expect(summary).toBeNull();
});
