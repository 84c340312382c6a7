import { randomUUID } from "node:crypto";
import { setTimeout as pause } from "node:timers/promises";
import type { Call, Content, ShopCall } from "./backend";
import { fieldsOf, invalid, queryNumber, text } from "./input";
import { Refusal } from "./refusal";
import type { HarnessEvent, HarnessSession } from "./state";

/** The turn that the harness plays while a test gives it no other: every kind of progress, then the result. */
export const SAMPLE_TURN: HarnessEvent[] = [
  { type: "phase", text: "正在理解你的问题…" },
  { type: "say", text: "我先看一下本月的单据。" },
  { type: "tool_start", step: 1, tool: "query", label: "查询单据", argsText: "本月" },
  { type: "tool_end", step: 1, ok: true, summary: "3 张单据", ms: 12 },
  { type: "token", text: "本月" },
  { type: "token", text: "共 3 张单据。" },
  { type: "done", result: { answer: "本月共 3 张单据。" } },
];

export const harnessStatus = ({ backend: { plan } }: Call) =>
  plan.harness
    ? {
        enabled: true,
        actionReceipts: { rate: 1 },
        capabilities: {
          citation: true,
          productDraft: true,
          priceOverride: true,
          clarify: true,
          snapshotV2: true,
          approvalDiffStore: true,
          approvals: { mode: plan.harness.approvals },
          sessionArchive: true,
          sessionRetentionDays: 30,
        },
      }
    : { enabled: false };

export const harnessMetrics = ({ shop }: ShopCall) => ({ sessions: shop.harnessSessions.size });

function runningHarness({ backend: { plan } }: Call) {
  if (!plan.harness) throw new Refusal(503, "harness_disabled", "多步任务未开启");
  return plan.harness;
}

export function createSession(call: ShopCall) {
  runningHarness(call);
  const now = new Date().toISOString();
  const session: HarnessSession = {
    id: randomUUID(),
    accountId: call.account.id,
    createdAt: now,
    updatedAt: now,
    transcript: [],
    turn: [],
  };
  call.shop.harnessSessions.set(session.id, session);
  return { sessionId: session.id };
}

/** A conversation of the signed-in user; nobody reads another one's. */
function sessionOf({ shop, account }: ShopCall, id: string): HarnessSession {
  const session = shop.harnessSessions.get(id);
  if (session?.accountId !== account.id) throw new Refusal(404, "session_expired", "会话已过期，请重新提问");
  return session;
}

/** Plays the planned turn for a question and notes both in the transcript. */
function runTurn(call: ShopCall): HarnessSession {
  const harness = runningHarness(call);
  const fields = fieldsOf(call.body);
  const session = sessionOf(call, text(fields, "sessionId"));
  const question = text(fields, "question", 10_000);
  const traceId = randomUUID();
  session.turn = harness.events.map((event, index) => ({ ...withTrace(event, traceId), seq: index + 1 }));
  session.updatedAt = new Date().toISOString();
  session.transcript.push(
    { role: "user", content: question, at: session.updatedAt },
    { role: "assistant", content: String(resultOf(session)?.answer ?? ""), at: session.updatedAt },
  );
  return session;
}

function withTrace(event: HarnessEvent, traceId: string): HarnessEvent {
  if (event.type === "phase") return { traceId, ...event };
  if (event.type !== "done") return event;
  const empty = { answer: "", traceId, drafts: [], artifacts: [], trace: [], usage: { steps: 0 }, stop: "done" };
  return { ...event, result: { ...empty, ...fieldsOf(event.result ?? {}) } };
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

const summaryOf = ({ id, createdAt, updatedAt, transcript }: HarnessSession) => ({
  id,
  title: transcript[0]?.content.slice(0, 40) ?? "新会话",
  createdAt,
  updatedAt,
  messageCount: transcript.length,
  summary: transcript.at(-1)?.content.slice(0, 80) ?? "",
});

const sessionsOf = ({ shop, account }: ShopCall) =>
  [...shop.harnessSessions.values()]
    .filter((session) => session.accountId === account.id)
    .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));

export function listSessions(call: ShopCall) {
  const page = queryNumber(call.query, "page", 1, 1, 10_000);
  const pageSize = queryNumber(call.query, "pageSize", 10, 1, 20);
  const q = call.query.get("q") ?? "";
  const found = sessionsOf(call).filter(
    ({ transcript }) => !q || transcript.some(({ content }) => content.includes(q)),
  );
  const sessions = found.slice((page - 1) * pageSize, page * pageSize).map(summaryOf);
  return { sessions, page, pageSize, total: found.length, hasMore: page * pageSize < found.length, q };
}

export function readSession(call: ShopCall) {
  const session = sessionOf(call, call.params.id ?? "");
  return { ...summaryOf(session), transcript: session.transcript };
}

export function deleteSession(call: ShopCall) {
  call.shop.harnessSessions.delete(sessionOf(call, call.params.id ?? "").id);
}

/** Every message between two dates, both included, as a table for a spreadsheet program. */
export function exportSessions(call: ShopCall): Content {
  const from = call.query.get("from") ?? "";
  const to = call.query.get("to") || "9999";
  const rows = sessionsOf(call).flatMap(({ id, transcript }) =>
    transcript
      .filter(({ at }) => at.slice(0, 10) >= from && at.slice(0, 10) <= to)
      .map(({ role, content, at }) => [id, at, role, content]),
  );
  const lines = [["会话", "时间", "角色", "内容"], ...rows].map((row) => row.map(csvCell).join(","));
  return { contentType: "text/csv; charset=utf-8", content: `${lines.join("\r\n")}\r\n` };
}

// A cell that begins like a formula would be run by the spreadsheet program.
const csvCell = (cell: string) => `"${cell.replace(/^[=+\-@]/, "'$&").replaceAll('"', '""')}"`;
