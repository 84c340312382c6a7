/*
 * Checks the rules and wordings around a turn by calling plain functions, without rendering
 * anything. Raw objects mostly go through the same readers as service data, so the functions get
 * the shapes that they meet in use. The first group follows a form from its starting values to the
 * answer that is sent; the later tests cover draft buttons, the plan line, sources and the ways to
 * go on after a task.
 */
import { describe, expect, test } from "vitest";
import {
  type ClarifySlot,
  readClarify,
  readDraft,
  readHarnessResult,
  readPlan,
} from "../../../cloud/ai/harnessAnswers";
import { finishTurn, startTurn } from "../../tasks/turn";
import { citationKindLabel, citationTitle } from "./citationTexts";
import {
  buildClarifyAnswer,
  clarifyLocalOptions,
  clarifyMinutesLeft,
  isClarifyExpired,
  isSlotSettled,
  sortSuggestedFirst,
  startValues,
} from "./clarifyAnswer";
import { draftPress } from "./draftPress";
import { planSummary } from "./HarnessTaskList";
import { usageText, waysOn } from "./waysOn";

const form = (...slots: object[]) => readClarify({ clarifyId: "c-1", slots })!;
/**
 * The key is "a" unless the fields replace it, so values and skipped sets in the tests have to use
 * that name.
 */
const slot = (fields: object): ClarifySlot => form({ key: "a", ...fields }).slots[0]!;
/**
 * One value is a number on purpose: a choice has to keep its type on the way into the answer, not
 * become a text.
 */
const LEVELS = [
  { value: "normal", label: "普通客户" },
  { value: 2, label: "同行" },
];

describe("a task's form", () => {
  // "0" with a minimum of 0 shows that the limits are inclusive. The last date is well formed, yet
  // its year makes it unusable.
  test.each([
    ["an optional slot without a value", { kind: "text" }, undefined, true],
    ["a required one with blanks", { kind: "text", required: true }, "  ", false],
    ["a required one with a text", { kind: "text", required: true }, "名片", true],
    ["a number within its limits", { kind: "number", constraints: { min: 0, max: 90 } }, "0", true],
    ["a number above them", { kind: "number", constraints: { min: 0, max: 90 } }, "91", false],
    ["a number with a slip", { kind: "number" }, "1.2.3", false],
    ["a day in the year 26", { kind: "date" }, "0026-01-04", false],
  ])("%s: settled %#", (_, fields, value, isSettled) => {
    expect(isSlotSettled(slot(fields), { a: value }, new Set())).toBe(isSettled);
  });

  test("a required slot may be skipped only where it allows that", () => {
    const skipped = new Set(["a"]);
    expect(isSlotSettled(slot({ required: true, allowSkip: true }), {}, skipped)).toBe(true);
    expect(isSlotSettled(slot({ required: true }), {}, skipped)).toBe(false);
  });

  test("what it sends: names of the options, skipped slots, and nothing that is blank or out of its limits", () => {
    const request = form(
      { key: "name", kind: "text" },
      { key: "level", kind: "enum", options: LEVELS },
      { key: "days", kind: "number", constraints: { max: 90 } },
      { key: "limit", kind: "number", constraints: { max: 90 } },
      { key: "phone", kind: "text", allowSkip: true },
      { key: "remark", kind: "text" },
    );
    // The name gets trimmed, "30" becomes the number 30, and 500 is left out because it exceeds
    // 90. The phone is marked as skipped, so its typed "138" must not be sent; the blank remark
    // has no entry at all.
    const values = { name: " 启明小学 ", level: 2, days: "30", limit: "500", phone: "138", remark: " " };
    const skipped = new Set(["phone"]);
    expect(buildClarifyAnswer(request, values, skipped, "submit", 5)).toEqual({
      clarifyId: "c-1",
      action: "submit",
      submittedAt: 5,
      answers: [
        { key: "name", value: "启明小学", label: "启明小学" },
        { key: "level", value: 2, label: "同行" },
        { key: "days", value: 30, label: "30" },
        { key: "phone", value: "", skipped: true },
      ],
    });
    // Skipping everything sends no answers, even though the same values are filled in.
    expect(buildClarifyAnswer(request, values, skipped, "skip_all").answers).toEqual([]);
  });

  test("begins with what it was given, but with no choice that it does not offer", () => {
    const choice = { kind: "enum", options: LEVELS };
    // "gone" is not among the options, so slot b starts without a value; the text of four
    // characters is cut to its limit of two.
    const request = form(
      { key: "a", ...choice, prefill: "normal" },
      { key: "b", ...choice, prefill: "gone" },
      { key: "c", kind: "text", prefill: "加急加急", constraints: { maxLength: 2 } },
    );
    expect(startValues(request)).toEqual({ a: "normal", c: "加急" });
  });

  test("tells the time that is left, and when it is over", () => {
    // 61 seconds count as 2 minutes, because a minute that has begun is counted whole.
    expect(clarifyMinutesLeft(61_000, 0)).toBe(2);
    // The deadline itself already counts as expired, and a form without one stays open.
    expect([isClarifyExpired({ expiresAt: 10 }, 10), isClarifyExpired({}, 10)]).toEqual([true, false]);
  });

  test("offers suggested options first, each group in its order", () => {
    const options = ["a", "b", "c", "d"].map((value) => ({ value, label: value, suggested: value > "b" }));
    expect(sortSuggestedFirst(options).map(({ value }) => value)).toEqual(["c", "d", "a", "b"]);
  });

  test("suggests the shop's own records that are in use", () => {
    // The third product matches the search but is inactive, and the fourth has a blank name. An
    // empty spec must not leave a separator before the unit.
    const products = ["黑白打印", "彩色打印", "打印纸", " ", "名片"].map((name, index) => ({
      name,
      active: index !== 2,
      spec: index === 0 ? "A4" : "",
      unit: "张",
    }));
    // All nine names match "shop" in spite of the capital letter, so the six results below show
    // the cap on the list.
    const customers = Array.from({ length: 9 }, (_, index) => ({ name: `Shop ${index}`, active: true }));
    const shop = { products, customers };
    expect(clarifyLocalOptions({ kind: "product" }, shop, "打印")).toEqual([
      { value: "黑白打印", label: "黑白打印", description: "A4 · 张" },
      { value: "彩色打印", label: "彩色打印", description: "张" },
    ]);
    expect(clarifyLocalOptions({ kind: "customer" }, shop, "shop")).toHaveLength(6);
    expect(clarifyLocalOptions({ kind: "entity" }, shop, "")).toEqual([]);
  });
});

// Label and disabled state are checked apart: a rejected draft keeps the usual label but cannot be
// pressed.
test.each([
  ["without approval", {}, "带入开单", false],
  ["that lacks something", { missing: ["客户"] }, "带入开单", true],
  ["that the owner has yet to see", { approval: { status: "pending" } }, "等待店主复核", true],
  ["left to a person", { approval: { status: "pending", level: "manual" } }, "等待人工处理", true],
  ["that was approved", { approval: { status: "approved" } }, "带入开单", false],
  ["that was rejected", { approval: { status: "rejected" } }, "带入开单", true],
])("the button of a draft %s", (_, fields, label, isDisabled) => {
  const draft = readDraft({ id: "d-1", type: "order", ...fields })!;
  expect(draftPress(draft, draft.approval)).toEqual({ label, isDisabled });
});

test("a plan is told in one line", () => {
  // The two numbers in the line differ: with two steps done, one failed, one running and one
  // pending it says 3/5, yet 2 completed.
  const steps = ["done", "done", "failed", "running", "pending"].map((status) => ({ status }));
  expect(planSummary(readPlan({ steps, replanCount: 1 })!)).toBe("任务清单 3/5 步（已完成 2）（已调整 1 次）");
});

// In the first case `kind` wins over `type`. "constructor" is a name that plain objects inherit,
// so a careless lookup would find a function where the general label belongs.
test.each([
  [{ id: "1", kind: "kb", type: "order" }, "知识", "1"],
  [{ id: "1", type: "receivable", title: "欠款", snippet: "三笔" }, "应收", "欠款：三笔"],
  [{ id: "1", type: "constructor", ref: "GD1" }, "来源", "GD1"],
])("the source %o", (citation, kind, title) => {
  expect([citationKindLabel(citation), citationTitle(citation)]).toEqual([kind, title]);
});

test("how a task that has ended can be gone on with", () => {
  const paused = startTurn("对账", readPlan({ steps: [], status: "paused" })!);
  // Each case ends the same paused turn anew, so `finishTurn` has to return a new turn; changing
  // `paused` in place would spoil the cases after it.
  const end = (result: object) => finishTurn(paused, readHarnessResult(result));
  expect(waysOn(paused)).toEqual({ isOver: false, canResume: false, askAgain: "" });
  expect(waysOn(end({ resumeTicket: "r-1" }))).toEqual({ isOver: true, canResume: true, askAgain: "重新生成" });
  expect(waysOn(end({ denied: true }))).toEqual({ isOver: true, canResume: false, askAgain: "" });
  expect(waysOn({ ...paused, live: false, error: "网络中断" }).askAgain).toBe("重试");
  expect(usageText(end({ usage: { steps: 6 }, stop: "timeout" }))).toBe(
    "本次 6 次模型调用（响应超时，可稍后重试或手动处理）",
  );
});
