import { asObject, asText, isPlainObject } from "../../core/basics/values";
import type { AuditChange } from "../../core/records/audit";
import { cloudRequest, fetchText, having, type RequestOptions } from "../client";
import { badAnswer, CloudError } from "../cloudError";
import { type ActionReceipt, sanitizeActionReceipts } from "./actionReceipts";
import { type ClarifyAnswer, type HarnessResult, readHarnessResult } from "./harnessAnswers";
import { type HarnessMetrics, readHarnessMetrics } from "./harnessMetrics";
import { type HarnessSession, type HarnessSessionPage, readSession, readSessionPage } from "./harnessSessions";
import { type HarnessStatus, readHarnessStatus } from "./harnessStatus";

// The assistant's tasks of several steps run on the service: their sessions, approvals and reports.

const HARNESS_TIMEOUT_MS = 15_000;
const HARNESS_MESSAGE_TIMEOUT_MS = 240_000;
const EXPORT_TIMEOUT_MS = 60_000;

export type HarnessRequest = {
  sessionId: string;
  question: string;
  page: string;
  context?: unknown;
  assistantContext?: unknown;
  resumeTicket?: string;
  capabilities?: string[];
  clarifyAnswer?: ClarifyAnswer;
};

/** An owner's decision about a draft. */
export type HarnessApproval = {
  id: string;
  draftId: string;
  traceId: string;
  status: "pending" | "approved" | "rejected" | "revoked" | "expired" | "applied";
  expiresAt?: string;
  draftType?: string;
  requesterId?: string;
  requesterName?: string;
  /** "manual" for what is settled outside the program. */
  level?: string;
  /** Between which amounts it lies, such as "1000-5000". */
  amountBand?: string;
  rowCount?: number;
  /** When it should be decided, and when that was missed and passed on. */
  slaDueAt?: string;
  escalatedAt?: string;
  redline?: { code: string }[];
  /** What the draft changes, without values. */
  diff?: { fields?: unknown };
  approverName?: string;
  approveReason?: string;
  [member: string]: unknown;
};

const request = <Body>(method: "GET" | "POST" | "DELETE", path: string, body?: object, options?: RequestOptions) =>
  cloudRequest<Body>(method, `/ai/harness/${path}`, body, { timeoutMs: HARNESS_TIMEOUT_MS, ...options });
const get = <Body>(path: string) => request<Body>("GET", path);
const post = <Body = unknown>(path: string, body: object = {}) => request<Body>("POST", path, body);
const part = encodeURIComponent;

const nothing = () => null;

function throwBadAnswer(): never {
  throw badAnswer();
}

export const harnessStatus = async (): Promise<HarnessStatus> => readHarnessStatus(await get("status"));

/** The owner's figures about the assistant, or null. */
export const fetchHarnessMetrics = (): Promise<HarnessMetrics | null> =>
  get("metrics").then(readHarnessMetrics).catch(nothing);

// Sessions.

/** The id of a new session; empty when the service gave none. */
export const createHarnessSession = async () => asText(asObject(await post("session")).sessionId);

/** A page of the user's earlier conversations, or null when it cannot be had. */
export async function listHarnessSessions({
  page = 1,
  pageSize = 10,
  q = "",
}: {
  page?: number;
  pageSize?: number;
  q?: string;
} = {}): Promise<HarnessSessionPage | null> {
  const asked = {
    page: Math.max(1, Math.trunc(page) || 1),
    pageSize: Math.min(20, Math.max(1, Math.trunc(pageSize) || 10)),
    q: q.replace(/\s+/g, " ").trim().slice(0, 40),
  };
  const query = new URLSearchParams({ page: String(asked.page), pageSize: String(asked.pageSize) });
  if (asked.q) query.set("q", asked.q);
  return readSessionPage(await get(`sessions?${query}`).catch(nothing), asked);
}

/** Answers null for what is no longer there. Any other failure says nothing about it and is passed on. */
function unlessGone(error: unknown): null {
  if (error instanceof CloudError && error.status === 404) return null;
  throw error;
}

/** A conversation with all that was said; null when it is gone. */
export async function fetchHarnessSession(sessionId: string): Promise<HarnessSession | null> {
  if (!sessionId) return null;
  return get(`sessions/${part(sessionId)}`).then((answer) => readSession(answer) ?? throwBadAnswer(), unlessGone);
}

/** Deletes a conversation; false when it was gone already. */
export async function deleteHarnessSession(sessionId: string): Promise<boolean> {
  if (!sessionId) return false;
  return (await request("DELETE", `sessions/${part(sessionId)}`).then(() => true, unlessGone)) ?? false;
}

/** The conversations between two dates as a table for a spreadsheet program, or null. */
export const exportHarnessSessionsCsv = (from: string, to: string): Promise<string | null> =>
  fetchText(`/ai/harness/sessions/export?${new URLSearchParams({ from, to })}`, EXPORT_TIMEOUT_MS).catch(nothing);

// Tasks.

/** Runs a task without telling its progress. */
export async function askHarness(task: HarnessRequest, signal?: AbortSignal): Promise<HarnessResult> {
  const answer = await request("POST", "message", task, { timeoutMs: HARNESS_MESSAGE_TIMEOUT_MS, signal });
  return isPlainObject(answer) ? readHarnessResult(answer) : throwBadAnswer();
}

export const cancelHarness = (sessionId: string) => post("cancel", { sessionId });

/** What the user made of an answer or a draft. */
export const sendHarnessFeedback = (feedback: { traceId: string; action: string; personaVersion?: string }) =>
  post("feedback", feedback);

/** Tells how the assistant's actions went. Never fails. */
export async function sendHarnessActionReceipts(taskId: string, actions: readonly ActionReceipt[]): Promise<void> {
  const report = { taskId: taskId.trim().slice(0, 80), actions: sanitizeActionReceipts(actions) };
  if (report.taskId && report.actions.length > 0) await post("action-receipts", report).catch(nothing);
}

// Drafts, their approval and their undoing.

/** Sends which fields of a draft differ, without their values. Never fails. */
export const sendHarnessDraftDiff = (body: { traceId: string; approvalId?: string; diff: object }) =>
  post("draft-diff", body).catch(nothing);

/** That the user took back what the assistant had prepared. */
export type UndoReport = {
  traceId: string;
  draftId?: string;
  approvalId?: string;
  entity: string;
  entityId: string;
  /** "revert" for a deletion, "compensate" for any other reversal. */
  action: "revert" | "compensate";
  before: AuditChange[];
  after: AuditChange[];
  reason: string;
  auditId?: string;
};

export const sendHarnessUndo = (report: UndoReport) => post("undo", report);

export const reviewHarnessUndo = (undoLogId: string) => post(`undo-logs/${part(undoLogId)}/review`);

export const getHarnessApproval = async (id: string) =>
  (await having(get<{ approval: HarnessApproval }>(`approvals/${part(id)}`), "approval")).approval;

export type ApprovalFilter = { queue?: string; status?: string; q?: string; page?: number; pageSize?: number };

export function listHarnessApprovals(filter: ApprovalFilter = {}) {
  const given = (["queue", "status", "q", "page", "pageSize"] as const).filter((key) => filter[key]);
  const query = new URLSearchParams(given.map((key) => [key, String(filter[key])]));
  return get<{ items: HarnessApproval[]; total: number }>(`approvals${given.length > 0 ? `?${query}` : ""}`);
}

export const decideHarnessApproval = async (
  id: string,
  decision: "approve" | "reject" | "revoke" | "resolve",
  body: { reason?: string; selfApproveReason?: string } = {},
) =>
  (await having(post<{ approval: HarnessApproval }>(`approvals/${part(id)}/${decision}`, body), "approval")).approval;

/** Notes that an approved draft was saved. */
export const applyHarnessApproval = (id: string) => post(`approvals/${part(id)}/apply`);
