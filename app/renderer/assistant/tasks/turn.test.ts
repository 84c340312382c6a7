/*
 * Replays raw task events in order and checks the turn that comes out, from repeated cards to
 * streamed text and window actions. The helper reads each event the way it would come from the
 * service, reduces it, and hands the new state on to the next one. The last test goes one step
 * further and closes a streamed turn with a result.
 */
import { describe, expect, test } from "vitest";
import { readHarnessResult } from "../../cloud/ai/harnessAnswers";
import { readHarnessEvent } from "../../cloud/ai/harnessEvents";
import { finishTurn, type HarnessStreamState, reduceHarnessEvent, startStream, startTurn } from "./turn";

type RawEvent = { type: string; [member: string]: unknown };

/** Plays the events and tells after each whether the turn changed. */
function play(events: RawEvent[]) {
  let state: HarnessStreamState = startStream(startTurn("本月多少单？"));
  const changes = events.map((raw) => {
    const event = readHarnessEvent(raw);
    // An event that cannot be read leaves the state alone and yields null, not the false of a read
    // event that changed nothing.
    if (!event) return null;
    const step = reduceHarnessEvent(state, event);
    state = step.state;
    // An action takes the place of the flag, so the list can hold booleans, nulls and actions.
    return step.uiAction ?? step.changed;
  });
  return { ...state, changes };
}

const block = (seq: number, text: string) => ({ type: "block", seq, block: { kind: "markdown", text } });

const say = (text: string) => ({ type: "say", text });

describe("a running task", () => {
  test("shows a card once, however often the same event comes", () => {
    // The third block has the same text but another seq, so it counts as a new card.
    const { turn, changes } = play([block(1, "甲"), block(1, "甲"), block(2, "甲")]);
    expect([turn.blocks.length, changes]).toEqual([2, [true, false, true]]);
  });

  test("keeps the last two remarks and the last three notices", () => {
    const texts = ["一", "二", "三", "四", ""];
    const { turn, changes } = play([...texts.map(say), ...texts.map((text) => ({ type: "notice", text }))]);
    expect(turn).toMatchObject({ phase: "四", says: ["三", "四"], notices: ["二", "三", "四"] });
    // The two are the empty remark and the empty notice.
    expect(changes.filter((changed) => !changed)).toHaveLength(2);
  });
  test("counts each draft and each file once", () => {
    const draft = { type: "draft", draft: { id: "d1" } };
    // The file shares the id d1 with the draft; each list is searched for itself, so both count.
    const { turn, produced } = play([draft, draft, { type: "artifact", artifact: { id: "d1" } }]);
    expect([turn.drafts.length, turn.artifacts.length, produced]).toEqual([1, 1, 2]);
  });

  test("closes the steps that it opened", () => {
    // The end of step 2 matches no opened step and must not add an entry.
    const { turn } = play([
      { type: "tool_start", step: 1, label: "查询单据" },
      { type: "tool_end", step: 2, ok: false },
      { type: "tool_end", step: 1, ok: true, summary: "3 张", ms: 12 },
    ]);
    expect(turn).toMatchObject({ phase: "正在查询单据…", trace: [{ ok: true, summary: "3 张", ms: 12 }] });
    expect(turn.trace).toHaveLength(1);
  });

  test("writes its answer, also anew", () => {
    const tokens = [{ text: "本月" }, { text: "三张" }, { text: "共", reset: true }, { text: "四张" }];
    expect(play(tokens.map((token) => ({ type: "token", ...token }))).turn.streamText).toBe("共四张");
  });

  test("hands on what it wants the window to do", () => {
    const action = { type: "navigate", page: "orders" };
    expect(play([{ type: "ui", action }]).changes).toEqual([action]);
  });
});

test("the result replaces what was streamed, as far as it tells anything", () => {
  const { turn } = play([block(1, "甲"), { type: "draft", draft: { id: "d1" } }, { type: "phase", traceId: "t1" }]);
  // An empty list of drafts is still an answer and clears d1, while the absent blocks leave the
  // streamed one.
  const ended = finishTurn(turn, readHarnessResult({ answer: "好", drafts: [] }));
  expect(ended).toMatchObject({ live: false, phase: "", traceId: "t1", drafts: [], blocks: [{ text: "甲" }] });
});
