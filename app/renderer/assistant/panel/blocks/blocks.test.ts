/*
 * Checks the rules behind the answer cards without rendering any: what a confirm card demands and
 * when it blocks, how approvals are worded, which keys cards keep, and how files and charts read.
 * The helpers send raw objects through readBlock and readDraft first, so the tests also depend on
 * the defaults those fill in.
 */
import { describe, expect, test } from "vitest";
import { type AnswerBlock, readBlock } from "../../../cloud/ai/answerBlocks";
import { type HarnessDraft, readDraft } from "../../../cloud/ai/harnessAnswers";
import { blockKeys } from "./AnswerBlocks";
import { approvalLabel, approvalOf } from "./approval";
import { barHeights, placeLines } from "./chartShape";
import { isChecked, readConfirmation } from "./confirmation";
import { fileItemDetail } from "./fileItem";

/**
 * The cast hides a null, so fields must leave a card that readBlock accepts.
 */
const confirmBlock = (fields: object = {}) => readBlock({ kind: "confirm", ...fields }) as AnswerBlock<"confirm">;
const draft = (fields: object = {}) => readDraft({ id: "d-1", type: "order", ...fields }) as HarnessDraft;
/**
 * Wrapped in a member named approval, to be passed to draft as it is. Approved by default, so that
 * the level alone is tested and isBlocked stays false.
 */
const approval = (level: string, status = "approved") => ({ approval: { id: "a-1", level, status } });

describe("before a draft is taken into its page", () => {
  // The columns are name, card fields, draft fields, expected check and tag. A red line in the
  // card demands typing but leaves the tag at 需核对, as the tag looks only at isManual, risk and
  // level.
  test.each([
    ["an ordinary one", {}, {}, "tick", "需核对"],
    ["one that needs no check", { requiresConfirm: false }, {}, "none", undefined],
    ["a risky one", { risk: "high" }, {}, "type", "人工处理"],
    ["one with a red line in the card", { redline: "改价超过三成" }, {}, "type", "需核对"],
    ["one for two people", {}, approval("dual-control"), "type", "需店主复核"],
    ["one for a person", { requiresConfirm: false }, approval("manual"), "type", "人工处理"],
  ])("%s demands its check", (_, block, fields, check, tag) => {
    const about = draft(fields);
    const confirmation = readConfirmation(confirmBlock(block), about, about.approval);
    expect(confirmation).toMatchObject({ check, isManual: false, isBlocked: false });
    expect(confirmation.tag?.text).toBe(tag);
  });

  test("a draft with a red line is left to people, also where its reason is unreadable", () => {
    // An empty object is still truthy, so the draft counts as manual although there is no text to
    // show.
    expect(readConfirmation(confirmBlock(), draft({ redline: {} })).isManual).toBe(true);
  });

  test.each([
    ["no draft", undefined],
    ["something missing", draft({ missing: ["客户"] })],
    ["a pending approval", draft(approval("dual-control", "pending"))],
    ["a refused approval", draft(approval("dual-control", "rejected"))],
  ])("%s holds the press, whatever is typed", (_, about) => {
    expect(readConfirmation(confirmBlock(), about, about?.approval).isBlocked).toBe(true);
  });

  test.each([
    [" 确认 ", true],
    ["确 认", false],
    ["确认带入", false],
    ["", false],
  ])("typing “%s” counts: %s", (typed, counts) => {
    // The tick is true throughout, which proves that it cannot stand in for the typed word. Outer
    // spaces are trimmed, inner ones are not.
    expect(isChecked("type", typed, true)).toBe(counts);
  });
});

// An approval that does not count becomes undefined, which readConfirmation does not treat as
// waiting.
test("approvals count only where they are switched on and no trial", () => {
  const pending = draft(approval("dual-control", "pending"));
  const trial = draft({ approval: { status: "pending", shadow: true } });
  expect([approvalOf(pending, "on"), approvalOf(pending, "shadow"), approvalOf(trial, "on")]).toEqual([
    pending.approval,
    undefined,
    undefined,
  ]);
});

test.each([
  ["manual", "pending", "人工处理"],
  ["manual", "approved", "已批准"],
  ["dual-control", "pending", "待店主复核"],
  ["dual-control", "revoked", "已撤回"],
  ["dual-control", "resolved", "人工处理完成"],
])("an approval of level %s that is %s reads %s", (level, status, label) => {
  expect(approvalLabel({ level, status })).toBe(label);
});

// Keys follow the draft, not the position: a moves from place 0 to 2. The repeated a still needs a
// key of its own, hence four different ones.
test("a check stays with its draft when other cards take the place of the streamed ones", () => {
  const [a, b, table] = [confirmBlock({ draftId: "a" }), confirmBlock({ draftId: "b" }), readBlock({ kind: "table" })!];
  const streamed = blockKeys([a, b]);
  const final = blockKeys([table, b, a, a]);
  expect([final[2], final[1]]).toEqual(streamed);
  expect(new Set(final).size).toBe(4);
});

// 59 and 60 lie on either side of the limit, which itself is not low. Zero pages count as nothing
// found, so the status speaks; an unknown status is shown as it is.
test.each([
  [{ status: "parsed", pages: 3, ocr: 59 }, "3 页 · OCR 59%（偏低，请核对）"],
  [{ status: "parsed", pages: 3, tables: 2, ocr: 60 }, "3 页 · 2 张表 · OCR 60%"],
  [{ status: "deferred", pages: 0 }, "待处理"],
  [{ status: "queued" }, "queued"],
])("a file of which is known %o reads %s", (file, detail) => {
  expect(fileItemDetail(file)).toBe(detail);
});

// The highest size is 100 and the step (592 - 8) / 2 = 292. Both -50 and 50 are half of it, so y
// is 8 + 124 × 0.5 = 70.
test("a loss stands where a profit of its size would; a missing month keeps a bar", () => {
  const series = [{ name: "毛利", data: [100, -50, 50] }];
  const [line] = placeLines(series, 3);
  expect(line!.map(({ x, y }) => [x, y])).toEqual([
    [8, 8],
    [300, 70],
    [592, 70],
  ]);
  const heightOf = barHeights(series);
  expect([heightOf(-50), heightOf(undefined)]).toEqual(["50%", "2%"]);
});
