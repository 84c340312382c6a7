import { describe, expect, test } from "vitest";
import { routeAssistantTurn } from "../../app/renderer/assistant/tasks/routing/routeTurn";
import { readHarnessEvent } from "../../app/renderer/cloud/ai/harnessEvents";
import { TRIAL_PLAY } from "./sampleTurns";
import { DEMO_ACCOUNTS } from "./seed";
import type { RunningService } from "./service";
import { serviceForTest, signIn } from "./testClient";

describe("a question to the harness", () => {
  async function openHarness(...play: Parameters<RunningService["playHarness"]>) {
    const service = await serviceForTest();
    service.playHarness(...play);
    const ask = await signIn(service, DEMO_ACCOUNTS.neighbour);
    const { sessionId } = (await ask("POST /ai/harness/session", {})).body;
    const send = async (question: string, more = {}) =>
      (await ask("POST /ai/harness/message", { sessionId, question, ...more })).body;
    return { service, ask, send };
  }

  test("gets everything again that was streamed, and its draft lies before the owner", async () => {
    const draft = { id: "d1", type: "order", approval: { level: "manual" } };
    const { ask, send } = await openHarness({
      approvals: "on",
      events: [
        { type: "tool_start", step: 1, label: "查询" },
        { type: "tool_end", step: 1, ok: true },
        { type: "draft", draft },
        { type: "block", block: 5 },
        { type: "token", text: "好" },
        { type: "done", result: { artifacts: "none" } },
      ],
    });
    const result = await send("开单");
    expect(result).toMatchObject({
      answer: "好",
      trace: [{ step: 1, label: "查询", ok: true }],
      blocks: [5],
      artifacts: "none",
    });
    const [{ approval }] = result.drafts;
    expect((await ask(`GET /ai/harness/approvals/${approval.id}`)).body.approval).toMatchObject({
      draftId: "d1",
      traceId: result.traceId,
      status: "pending",
      level: "manual",
    });
  });

  const form = (slots: object[]) => ({
    turns: [
      [{ type: "clarify", request: { clarifyId: "c1", slots } }, { type: "done" }],
      [{ type: "token", text: "填好了" }, { type: "done" }],
    ],
  });

  test("is gone on with once its form is filled in, and only once", async () => {
    const { send } = await openHarness(
      form([{ key: "days", kind: "number", required: true, constraints: { max: 90 } }]),
    );
    const fill = (value: unknown) =>
      send("建档", { clarifyAnswer: { clarifyId: "c1", action: "submit", answers: [{ key: "days", value }] } });
    expect(await fill(30)).toMatchObject({ error: "clarify_expired" });
    expect((await send("建档")).clarify.clarifyId).toBe("c1");
    expect([await fill(""), await fill(91)]).toMatchObject([
      { error: "clarify_invalid" },
      { error: "clarify_invalid" },
    ]);
    expect(await fill(30)).toMatchObject({ answer: "填好了" });
    expect(await fill(30)).toMatchObject({ error: "clarify_used" });
  });

  test("leaves nothing open for longer than it was told to", async () => {
    const plan = { steps: [], status: "paused" };
    const { service, send } = await openHarness({ events: [{ type: "plan", plan }, { type: "done" }] });
    const { resumeTicket } = await send("比较");
    expect(await send("比较", { resumeTicket })).toMatchObject({ plan });
    expect(await send("比较", { resumeTicket })).toMatchObject({ error: "resume_expired" });
    service.playHarness({ ...form([]), openMs: 0 });
    await send("建档");
    expect(await send("建档", { clarifyAnswer: { clarifyId: "c1", action: "skip_all" } })).toMatchObject({
      error: "clarify_expired",
    });
  });

  test("has conversations of other days beside it", async () => {
    const { service, ask } = await openHarness();
    service.addConversations({ shopId: ask.identity.shopId, account: DEMO_ACCOUNTS.neighbour.account, count: 25 });
    const { sessions, total } = (await ask("GET /ai/harness/sessions?page=3&pageSize=10")).body;
    expect([sessions.length, total]).toEqual([6, 26]);
  });
});

describe("a trial", () => {
  test("holds nothing that the program could not show", () => {
    const events = TRIAL_PLAY.scripts.flatMap(({ turns }) => turns.flat());
    expect(events.filter((event) => !readHarnessEvent(event))).toEqual([]);
    expect(new Set(events.flatMap(({ block }) => (block ? [(block as { kind: string }).kind] : []))).size).toBe(10);
  });

  test.each([
    ["店里生意太差了", "生意"],
    ["把客户名单导出来", "导出"],
    ["哪些客户欠款最多", "哪些"],
    ["给晨光做两盒名片，开张单", "名片"],
    ["新建客户", "客户"],
    ["本月和上月比较一下", "比"],
  ])("answers %s with a turn of its own", (question, word) => {
    const facts = { harnessAvailable: true, features: {}, online: true, hasNonSheetAttachment: false, desktop: true };
    expect(routeAssistantTurn({ ...facts, approvalMode: TRIAL_PLAY.approvals, question }).route).toBe("harness");
    expect(TRIAL_PLAY.scripts.find((script) => question.includes(script.word))?.word).toBe(word);
  });
});
