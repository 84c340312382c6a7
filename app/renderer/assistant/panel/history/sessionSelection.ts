import { type SessionSummary, sanitizeSessionSummary } from "../../../cloud/ai/harnessSessions";
import type { UndoScope } from "../../../cloud/ai/undoQueue";
import { DAY_MS } from "../../../core/basics/dates";
import { deviceStore } from "../../../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../../../core/basics/storedJson";
import { asNumber, asObject } from "../../../core/basics/values";

// The conversations that the user has ticked for export. They outlive the window for a week.

const SELECTED_SESSIONS_VERSION = 1;
const SELECTED_SESSIONS_TTL_MS = 7 * DAY_MS;

/** Of one export, and of the choice that is kept. */
export const MAX_EXPORT_SESSIONS = 50;

/** The choice of one user in one shop: it is stored only where it belongs, whoever has signed in meanwhile. */
export interface SessionSelection {
  readonly scope: UndoScope;
  readonly sessions: ReadonlyMap<string, SessionSummary>;
  /** As it was found in the store. */
  readonly isStored?: true;
}

const storageKey = ({ shopId, userId }: UndoScope) => `wrenna.sessions.selected.v1:${shopId || "-"}:${userId || "-"}`;

/** Newest first. */
export const listSelectedSessions = ({ sessions }: SessionSelection) =>
  [...sessions.values()].sort((a, b) => b.updatedAt - a.updatedAt);

export function setSessionsSelected(
  { scope, sessions }: SessionSelection,
  changed: readonly SessionSummary[],
  isSelected: boolean,
): SessionSelection {
  const next = new Map(sessions);
  for (const session of changed) {
    if (isSelected) next.set(session.id, session);
    else next.delete(session.id);
  }
  return { scope, sessions: next };
}

export const clearSessionSelection = ({ scope }: SessionSelection): SessionSelection => ({
  scope,
  sessions: new Map(),
});

export const toggleSessionSelection = (selection: SessionSelection, session: SessionSummary) =>
  setSessionsSelected(selection, [session], !selection.sessions.has(session.id));

export function loadSelectedSessions(scope: UndoScope, now = Date.now()): SessionSelection {
  const { v, items } = asObject(readStoredJson(storageKey(scope)));
  const stored = v === SELECTED_SESSIONS_VERSION && Array.isArray(items) ? items : [];
  const isFresh = (item: unknown) => {
    const savedAt = asNumber(asObject(item).savedAt);
    return savedAt !== undefined && now - savedAt <= SELECTED_SESSIONS_TTL_MS;
  };
  const sessions = stored.filter(isFresh).flatMap((item) => sanitizeSessionSummary(item) ?? []);
  const kept = sessions.slice(0, MAX_EXPORT_SESSIONS).map((session) => [session.id, session] as const);
  return { scope, sessions: new Map(kept), isStored: true };
}

/** The week begins with each change. Whoever only looks at the choice does not lengthen it. */
export function saveSelectedSessions(selection: SessionSelection, now = Date.now()): void {
  if (selection.isStored) return;
  const key = storageKey(selection.scope);
  const newest = listSelectedSessions(selection).slice(0, MAX_EXPORT_SESSIONS);
  if (newest.length === 0) deviceStore.remove(key);
  else storeJson(key, { v: SELECTED_SESSIONS_VERSION, items: newest.map((item) => ({ ...item, savedAt: now })) });
}
