/*
 * Answers requests about multi-step tasks: whether they are on, their figures, and the
 * conversations kept for them. Conversations live in the shop's map of sessions, each with the id
 * of the account that opened it. Lists and the export filter by that id, while reading or deleting
 * a single one goes through sessionOf, which refuses a foreign id. Creating a session needs the
 * plan's harness to be on; listing, reading, deleting and exporting do not check it.
 */
import { randomUUID } from "node:crypto";
import type { Call, Content, ShopCall } from "./backend";
import { queryNumber } from "./input";
import { Refusal } from "./refusal";
import type { HarnessSession } from "./state";

/**
 * The plan's own capabilities are spread last, so a value there replaces the default of the same
 * name.
 */
export const harnessStatus = ({ backend: { plan } }: Call) =>
  plan.harness
    ? {
        enabled: true,
        actionReceipts: { rate: plan.harness.receiptRate },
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
          ...plan.harness.capabilities,
        },
      }
    : { enabled: false };

const SAMPLE_METRICS = {
  ...{ windowSize: 42, okRate: 0.93, degradeRate: 0.05, toolSuccessRate: 0.98 },
  ...{ confirmRate: 0.71, undoRate: 0.02, cancelRate: 0.12, manualRate: 0.04 },
  ...{ firstTokenP95Ms: 1_850, totalP95Ms: 21_400, complaints: 1, like: 9, denied: 0 },
  gray: { stage: "pilot", shops: 3, included: true },
  quota: { usedTasks: 31, limitTasks: 200, usedYuan: 4.2, limitYuan: 30 },
  circuit: { open: false },
};

/** A planned value takes the place of the sample's; so a test can also send figures that are none. */
export const harnessMetrics = (call: ShopCall) => ({ ...SAMPLE_METRICS, ...runningHarness(call).metrics });

export function runningHarness({ backend: { plan } }: Call) {
  if (!plan.harness) throw new Refusal(503, "harness_disabled", "多步任务未开启");
  return plan.harness;
}

export function createSession(call: ShopCall) {
  // Called only for its refusal: with the harness off it throws the 503 before a session is
  // stored.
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
export function sessionOf({ shop, account }: ShopCall, id: string): HarnessSession {
  const session = shop.harnessSessions.get(id);
  // An unknown id gives undefined here, which also differs from the account's id, so missing and
  // foreign sessions get the same 404.
  if (session?.accountId !== account.id) throw new Refusal(404, "session_expired", "会话已过期，请重新提问");
  return session;
}

const summaryOf = ({ id, createdAt, updatedAt, transcript }: HarnessSession) => ({
  id,
  title: transcript[0]?.content.slice(0, 40) ?? "新会话",
  createdAt,
  updatedAt,
  messageCount: transcript.length,
  summary: transcript.at(-1)?.content.slice(0, 80) ?? "",
});

/**
 * Texts from toISOString have the same form and sort in order of time, so comparing them as
 * strings puts the latest first.
 */
const sessionsOf = ({ shop, account }: ShopCall) =>
  [...shop.harnessSessions.values()]
    .filter((session) => session.accountId === account.id)
    .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));

export function listSessions(call: ShopCall) {
  // Numbers out of bounds are corrected, not refused: page=0 reads as 1 and pageSize=50 as 20,
  // while "abc" is refused.
  const page = queryNumber(call.query, "page", 1, 1, 10_000);
  const pageSize = queryNumber(call.query, "pageSize", 10, 1, 20);
  const q = call.query.get("q") ?? "";
  const found = sessionsOf(call).filter(
    ({ transcript }) => !q || transcript.some(({ content }) => content.includes(q)),
  );
  // With 25 found, page 2 of size 10 takes indexes 10 to 19, and hasMore holds because 20 < 25. A
  // page past the end is empty.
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
  // Dates compare as text, so an absent "from" sorts before every date and "9999" after the usual
  // four-digit years. Unlike ??, || also replaces an empty "to", which would otherwise match
  // nothing.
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
