import { asListOf, asNumber, asObject, asText, isPlainObject } from "../../core/basics/values";
import { asMoment } from "./harnessAnswers";

// The conversations that the service keeps.

/** Times are in milliseconds. */
export type SessionSummary = {
  id: string;
  title: string;
  createdAt: number;
  updatedAt: number;
  messageCount: number;
  summary: string;
};

export type HarnessSessionPage = {
  sessions: SessionSummary[];
  page: number;
  pageSize: number;
  total: number;
  hasMore: boolean;
  q: string;
};

export type HarnessSession = SessionSummary & {
  transcript: { role: string; content: string; at: number }[];
};

/** The last moment that a date can name. */
const LAST_MOMENT = 8.64e15;
const MOST_MESSAGES = 999;

const between = (value: number | undefined, max: number) =>
  value !== undefined && value >= 0 && value <= max ? value : 0;

const readMoment = (value: unknown) => between(asMoment(value), LAST_MOMENT);

/** A conversation as lists show it, and as the user's choice of some is stored; null without an id or a title. */
export function sanitizeSessionSummary(value: unknown): SessionSummary | null {
  const session = asObject(value);
  const [id, title] = [asText(session.id), asText(session.title)];
  if (!id || !title) return null;
  return {
    id: id.slice(0, 64),
    title: title.replace(/\s+/g, " ").trim().slice(0, 40) || "上次对话",
    createdAt: readMoment(session.createdAt),
    updatedAt: readMoment(session.updatedAt),
    messageCount: Math.min(MOST_MESSAGES, Math.floor(between(asNumber(session.messageCount), Number.MAX_VALUE))),
    summary: asText(session.summary).slice(0, 600),
  };
}

/** A page of conversations; what it does not say is as it was asked for. Null for what is no such page. */
export function readSessionPage(
  value: unknown,
  asked: Pick<HarnessSessionPage, "page" | "pageSize" | "q">,
): HarnessSessionPage | null {
  if (!isPlainObject(value) || !Array.isArray(value.sessions)) return null;
  const sessions = asListOf(value.sessions, sanitizeSessionSummary);
  return {
    sessions,
    page: asNumber(value.page) ?? asked.page,
    pageSize: asNumber(value.pageSize) ?? asked.pageSize,
    total: asNumber(value.total) ?? sessions.length,
    hasMore: value.hasMore === true,
    q: typeof value.q === "string" ? value.q : asked.q,
  };
}

/** A whole conversation; null for what is none. */
export function readSession(value: unknown): HarnessSession | null {
  const summary = sanitizeSessionSummary(value);
  const readTurn = (turn: unknown) => {
    if (!isPlainObject(turn)) return null;
    return { role: asText(turn.role), content: asText(turn.content), at: readMoment(turn.at) };
  };
  return summary && { ...summary, transcript: asListOf(asObject(value).transcript, readTurn) };
}
