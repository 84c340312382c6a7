/*
 * Runs tasks through the real runner against a test service and compares the outcome, the messages
 * and the requests that arrived. `openPanel` builds a plain object in place of the window's panel;
 * the runner reads and changes its refs and messages just as the tests do. A test scripts the
 * events with `playHarness` or a refusal with `refuse`, then calls `ask`. Raising the epoch makes
 * a turn stale, while aborting alone only stops it.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { prepareWindow, signIn } from "../../../../tests/support/device";
import { serviceForFile } from "../../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../../tools/service/seed";
import type { ConversationMessage } from "./harnessRunner";

const service = await serviceForFile();
beforeEach(() => service.playHarness());

/** A panel as far as the runner needs one. */
async function openPanel() {
  // The window and the sign-in come before the runner is loaded. The import at the top is of a
  // type only, so it loads nothing earlier.
  prepareWindow(service.url);
  await signIn(DEMO_ACCOUNTS.neighbour);
  const { createSessionMemory } = await import("../answers/sessionMemory");
  const { createHarnessRunner } = await import("./harnessRunner");
  const panel = {
    page: "orders" as const,
    memoryOn: true,
    messages: [] as ConversationMessage[],
    // Updates apply at once and put a new list in place of the old one, so tests must read
    // `panel.messages` afresh.
    setMsgs: (update: (messages: ConversationMessage[]) => ConversationMessage[]) => {
      panel.messages = update(panel.messages);
    },
    epochRef: { current: 1 },
    sessionRef: { current: createSessionMemory("orders") },
    setHintLevel: vi.fn(),
    currentPageContext: () => "账目单据",
    supportsClarify: () => true,
    runHarnessUiAction: vi.fn(async (_action: unknown) => {}),
    markHarnessAvailable: vi.fn(),
    setHarnessHint: vi.fn(),
    harnessQuotaBlockedRef: { current: "" },
    harnessSessionRef: { current: "" },
    harnessAbortRef: { current: null as AbortController | null },
  };
  const runner = createHarnessRunner(panel);
  // The epoch is read when the question is asked; raising it later is what overtakes the turn.
  const ask = (options = {}, question = "本月多少单？") =>
    runner.runHarnessTurn(question, panel.epochRef.current, options);
  const startNewConversation = () => {
    panel.epochRef.current += 1;
    panel.messages = [];
  };
  // `Object.assign` returns `panel` itself. In a copy, `messages` would stay the first, empty
  // list, since `setMsgs` writes to `panel`.
  return Object.assign(panel, { ...runner, ask, startNewConversation });
}

const failure = (code: string) => ({ type: "error", code, message: "" });
/**
 * Only the stream request is refused. The session is still created before it.
 */
const refuse = (code: string, times = 1) =>
  service.answerNext({ path: "/ai/harness/message/stream", status: 409, body: { error: code, message: "" }, times });
const draft = { type: "draft", draft: { id: "d1" } };
const open = (page: string) => ({ type: "navigate", page });

describe("a task", () => {
  test("ends with its result, in the conversation and in its memory", async () => {
    const panel = await openPanel();
    expect(await panel.ask()).toBe("ok");
    expect(panel.messages).toMatchObject([
      { role: "assistant", text: "本月共 3 张单据。", harness: { live: false, phase: "", trace: [{ ok: true }] } },
    ]);
    expect(panel.sessionRef.current.turns).toMatchObject([{ text: "本月共 3 张单据。", task: "guide" }]);
    expect(service.requests({ path: "/ai/harness/message/stream" })[0]?.body).toMatchObject({
      page: "orders",
      assistantContext: "账目单据",
      capabilities: ["clarify"],
    });
  });

  test("keeps what was streamed when its result has no answer", async () => {
    const panel = await openPanel();
    // The result's answer is a number, not text, so the turn ends with the streamed token.
    const events = [
      { type: "token", text: "三张" },
      { type: "done", result: { answer: 3 } },
    ];
    service.playHarness({ events });
    await panel.ask();
    expect(panel.messages).toMatchObject([{ text: "三张" }]);
  });

  test("shows its progress", async () => {
    const panel = await openPanel();
    // The pace leaves room for the 16 ms timer of `publish` to show the running turn before `end`
    // clears it.
    service.playHarness({ paceMs: 40 });
    const asked = panel.ask();
    await vi.waitFor(() => expect(panel.messages).toMatchObject([{ harness: { live: true, phase: "正在查询单据…" } }]));
    await asked;
  });

  test("has each of its actions done once, one after the other, within one budget", async () => {
    const panel = await openPanel();
    const [first, second] = [open("orders"), open("quotes")];
    // Four requests make two actions: equal JSON is done once, whether it comes as an event or
    // with the result.
    service.playHarness({
      events: [
        { type: "ui", action: first },
        { type: "ui", action: first },
        { type: "done", result: { ui: [second, first] } },
      ],
    });
    // The first action fails, and the second must still run, because the queue swallows each
    // failure.
    panel.runHarnessUiAction.mockRejectedValueOnce(new Error("x"));
    await panel.ask();
    const { calls } = panel.runHarnessUiAction.mock;
    expect(calls.map(([action]) => action)).toEqual([first, second]);
    // The last argument is the navigation budget, which must be the same object for both calls.
    expect(calls[0]?.at(-1)).toBe(calls[1]?.at(-1));
  });

  test("steers nothing any more once the user has moved on", async () => {
    const panel = await openPanel();
    service.playHarness({
      events: [
        { type: "ui", action: open("orders") },
        { type: "ui", action: open("quotes") },
        { type: "done", result: { ui: [open("new")] } },
      ],
    });
    // The first action itself starts a new conversation. The queued second one then finds the turn
    // no longer current, and the result's action is not even added.
    panel.runHarnessUiAction.mockImplementationOnce(async () => panel.startNewConversation());
    expect(await panel.ask()).toBe("stale");
    expect([panel.runHarnessUiAction.mock.calls.length, panel.messages]).toEqual([1, []]);
  });

  test("is stopped here and on the service", async () => {
    const panel = await openPanel();
    service.playHarness({ paceMs: 50 });
    const begin = async () => {
      const asked = panel.ask();
      // Waits until the task has said one thing, so that it is stopped midway. The short interval
      // keeps the check from missing that moment.
      await vi.waitFor(() => expect(panel.messages.at(-1)?.harness?.says).toHaveLength(1), { interval: 1 });
      // The promise is wrapped in an object, because an async function that returned it bare would
      // wait for the whole task.
      return { asked };
    };
    const first = await begin();
    panel.stopHarness();
    expect(await first.asked).toBe("stop");
    // `stopHarness` does not wait for the service to be told, so the request may arrive after the
    // turn has ended.
    await vi.waitFor(() => expect(service.requests({ path: "/ai/harness/cancel" })).toHaveLength(1));

    const second = await begin();
    // With the epoch raised, the abort counts as "stale" instead of "stop". The messages were not
    // cleared here, so this one too must end as stopped.
    panel.epochRef.current += 1;
    panel.harnessAbortRef.current?.abort();
    expect(await second.asked).toBe("stale");
    const stopped = { text: "已停止这次任务。", harness: { live: false } };
    expect(panel.messages).toMatchObject([stopped, stopped]);
  });
});

test.each([
  ["a question", {}, "stop"],
  ["the answers to a form", { clarifyAnswer: { clarifyId: "c1" } }, "refill"],
])("%s, stopped before the service said anything", async (_, options, outcome) => {
  const panel = await openPanel();
  const asked = panel.ask(options);
  // The stop comes while the session is still being opened. The runner checks again after that and
  // throws before it sends the question.
  panel.stopHarness();
  expect(await asked).toBe(outcome);
  expect(service.requests({ path: "/ai/harness/message/stream" })).toEqual([]);
});

describe("a task that fails", () => {
  test("for an old session is tried again in a new one", async () => {
    const panel = await openPanel();
    panel.harnessSessionRef.current = "long-gone";
    expect(await panel.ask()).toBe("ok");
    expect(panel.harnessSessionRef.current).not.toBe("long-gone");
    // A resumed step belongs to its old session, so unlike a plain question it is not asked again
    // in a new one.
    panel.harnessSessionRef.current = "long-gone";
    expect(await panel.ask({ resumeTicket: "t" })).toBe("stop");
    expect(panel.messages.at(-1)?.text).toBe("这一步的任务清单已过期，请重新提问。");
  });

  test("keeps what it had made", async () => {
    const panel = await openPanel();
    // The same code without a draft falls back and removes the message. Something made before the
    // failure keeps it.
    service.playHarness({ events: [draft, failure("harness_busy")] });
    expect(await panel.ask()).toBe("stop");
    expect(panel.messages).toMatchObject([{ harness: { live: false, error: "网络中断", drafts: [{ id: "d1" }] } }]);
  });

  test.each([
    ["harness_busy", "这次没查完", "", true],
    ["harness_disabled", "这项查询暂不可用", "", false],
    ["harness_throttled", "今天的智能查询额度用完了", "2025-03-09", false],
  ])("with nothing made is left to the usual way: %s", async (code, hint, blockedOn, isAvailable) => {
    const panel = await openPanel();
    // Only `Date` is faked, so the timers of the runner and the stream go on. At this moment it is
    // still the day before in UTC, so the expected day holds only by local time.
    vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-03-09T07:00:00+08:00") });
    refuse(code);
    expect(await panel.ask()).toBe("fallback");
    expect([panel.messages, panel.harnessQuotaBlockedRef.current]).toEqual([[], blockedOn]);
    expect(panel.setHarnessHint).toHaveBeenCalledWith(expect.stringContaining(hint));
    // A busy service stays available for the next question; the other two codes switch it off.
    expect(panel.markHarnessAvailable.mock.calls).toEqual(isAvailable ? [] : [[false]]);
  });

  test.each([
    ["clarify_invalid", "refill", "澄清内容没通过校验，请重新填写。"],
    ["clarify_used", "stop", "这次澄清已失效，请重新提问。"],
    ["session_expired", "stop", "澄清已过期，请重新提问。"],
    ["harness_busy", "refill", "这次没能继续澄清，请重新提问。"],
  ])("gives the form back unless its answers were taken: %s", async (code, outcome, text) => {
    const panel = await openPanel();
    refuse(code);
    // A `clarifyAnswer` makes the turn a "clarify" one: an expired session is not retried, and a
    // busy service gives the form back instead of falling back.
    const clarifyAnswer = { clarifyId: "c1", action: "submit", answers: [], submittedAt: 0 };
    expect([await panel.ask({ clarifyAnswer }), panel.messages[0]?.text]).toEqual([outcome, text]);
  });
});
