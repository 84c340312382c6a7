import { randomUUID } from "node:crypto";
import { setTimeout as pause } from "node:timers/promises";
import { isPlainObject } from "../../app/renderer/core/basics/values";
import type { Content, ShopCall } from "./backend";
import { runningHarness, sessionOf } from "./harness";
import { type Fields, fieldsOf, invalid, optionalText, text } from "./input";
import { acceptForm, acceptTicket, leaveOpen } from "./openTurns";
import { Refusal } from "./refusal";
import type { Approval, HarnessEvent, HarnessSession } from "./state";

// How the harness answers a question: it plays the events that were planned for it.

/** Plays the planned turn for a question and notes both in the transcript. */
function runTurn(call: ShopCall): HarnessSession {
  const fields = fieldsOf(call.body);
  const session = sessionOf(call, text(fields, "sessionId"));
  const question = text(fields, "question", 10_000);
  const traceId = randomUUID();
  const events = nextEvents(call, session, question, fields).map((event) => complete(call, event, traceId));
  session.turn = events.map((event, index) => ({ ...withResult(event, events, traceId), seq: index + 1 }));
  const result = resultOf(session);
  if (result) leaveOpen(session, result, runningHarness(call).openMs);
  session.updatedAt = new Date().toISOString();
  session.transcript.push(
    { role: "user", content: question, at: session.updatedAt },
    { role: "assistant", content: String(result?.answer ?? ""), at: session.updatedAt },
  );
  return session;
}

/** The first events of the script that the question belongs to, or, when the user goes on with a turn, its next ones. */
function nextEvents(call: ShopCall, session: HarnessSession, question: string, fields: Fields): HarnessEvent[] {
  const ticket = optionalText(fields, "resumeTicket");
  if (fields.clarifyAnswer) acceptForm(session, fieldsOf(fields.clarifyAnswer));
  else if (ticket) acceptTicket(session, ticket);
  else {
    const { scripts } = runningHarness(call);
    session.script = scripts.find(({ word }) => question.includes(word))?.turns ?? [];
  }
  const [events = [], ...later] = session.script ?? [];
  if (later.length > 0) session.script = later;
  return events;
}

/** Adds what only the service knows: ids, times and the owner's approval. Whatever else an event holds stays as it is. */
function complete(call: ShopCall, event: HarnessEvent, traceId: string): HarnessEvent {
  const { openMs, approvals } = runningHarness(call);
  if (event.type === "phase") return { traceId, ...event };
  if (event.type === "clarify" && isPlainObject(event.request)) {
    return { ...event, request: { expiresAt: Date.now() + openMs, ...event.request } };
  }
  const { draft } = event;
  if (event.type !== "draft" || !isPlainObject(draft) || !isPlainObject(draft.approval)) return event;
  const approval = approvals === "off" ? undefined : askForApproval(call, draft, draft.approval, traceId);
  return { ...event, draft: { ...draft, approval } };
}

/** Puts the draft before the owner. */
function askForApproval({ shop, account }: ShopCall, draft: Fields, given: Fields, traceId: string): Approval {
  const approval = {
    id: randomUUID(),
    draftId: String(draft.id),
    traceId,
    draftType: draft.type,
    requesterId: account.id,
    requesterName: account.name,
    status: "pending" as const,
    level: "dual-control",
    expiresAt: new Date(Date.now() + 24 * 3_600_000).toISOString(),
    ...given,
  };
  shop.approvals.set(approval.id, approval);
  return approval;
}

function withResult(event: HarnessEvent, events: readonly HarnessEvent[], traceId: string): HarnessEvent {
  if (event.type !== "done") return event;
  const steps = events.filter(({ type }) => type === "tool_start").length;
  const ending = { traceId, usage: { steps }, stop: "done" };
  return { ...event, result: { ...ending, ...collect(events), ...fieldsOf(event.result ?? {}) } };
}

/** Everything that the events told, as the result repeats it. */
function collect(events: readonly HarnessEvent[]): Fields {
  const all = (type: string, member: string) =>
    events.filter((event) => event.type === type).map((event) => event[member]);
  const plan = events.filter(({ type }) => type === "plan" || type === "plan_update").at(-1)?.plan;
  const isPaused = isPlainObject(plan) && plan.status === "paused";
  return {
    answer: all("token", "text").join(""),
    drafts: all("draft", "draft"),
    artifacts: all("artifact", "artifact"),
    blocks: all("block", "block"),
    trace: events
      .filter(({ type }) => type === "tool_start")
      .map(({ type, ...start }) => {
        const { type: _, ...end } =
          events.find((event) => event.type === "tool_end" && event.step === start.step) ?? {};
        return { ...start, ...end };
      }),
    plan,
    clarify: all("clarify", "request").at(-1),
    ...(isPaused && { resumeTicket: randomUUID() }),
  };
}

function resultOf({ turn }: HarnessSession) {
  const done = turn.find(({ type }) => type === "done");
  return done && fieldsOf(done.result);
}

export function answerMessage(call: ShopCall) {
  const result = resultOf(runTurn(call));
  if (!result) throw new Refusal(502, "harness_failed", "这次没查完，请稍后再试");
  return result;
}

/** Streams a turn. A client that lost the connection names the last event it has and gets only the later ones. */
export function streamMessage(call: ShopCall): Content {
  const { paceMs } = runningHarness(call);
  const { plan } = call.backend;
  const received = Number(call.headers["last-event-id"] ?? 0);
  if (!Number.isInteger(received) || received < 0) throw invalid("Last-Event-ID 不是有效的序号");
  const session = received > 0 ? sessionOf(call, text(fieldsOf(call.body), "sessionId")) : runTurn(call);

  const cutAfter = plan.cutStreamAfter ?? Number.POSITIVE_INFINITY;
  plan.cutStreamAfter = undefined;
  const events = session.turn.filter(({ seq = 0 }) => seq > received && seq <= cutAfter);
  const broken = cutAfter < session.turn.length;
  return { contentType: "text/event-stream; charset=utf-8", content: play(session, events, paceMs), broken };
}

async function* play(session: HarnessSession, events: HarnessEvent[], paceMs: number) {
  const { turn } = session;
  yield ": ping\n\n";
  for (const event of events) {
    if (paceMs > 0) await pause(paceMs);
    // A cancelled turn is no longer the session's.
    if (session.turn !== turn) return;
    yield `data: ${JSON.stringify(event)}\n\n`;
  }
}

export function cancelTurn(call: ShopCall) {
  sessionOf(call, text(fieldsOf(call.body), "sessionId")).turn = [];
}
