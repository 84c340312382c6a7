import { DAY_MS } from "../../core/basics/dates";
import { deviceStore } from "../../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { asObject, asShortText } from "../../core/basics/values";
import { type DraftKind, isDraftKind } from "../../core/pageTitles";
import type { UndoScope } from "./undoQueue";

// When the user takes a draft of the assistant, a hand-off notes it. The save that follows finds the hand-off, so that
// the audit log can tell where the record came from.

const HANDOFF_VERSION = 1;
const HANDOFF_MAX_ITEMS = 10;
const HANDOFF_KEEP_MS = 7 * DAY_MS;
const HANDOFF_MATCH_MS = 30 * 60_000;

export type DraftHandoff = {
  traceId: string;
  draftId: string;
  entity: DraftKind;
  /** In milliseconds. */
  at: number;
  diffHash?: string;
  approvalId?: string;
};

const storageKey = ({ shopId, userId }: UndoScope) => `wrenna.handoff.v1:${shopId || "-"}:${userId || "-"}`;

function parseDraftHandoff(value: unknown, now: number): DraftHandoff | null {
  const item = asObject(value);
  const text = (key: string, length: number) => asShortText(item[key], length);
  const [traceId, draftId, at] = [text("traceId", 80), text("draftId", 80), Number(item.at)];
  const [diffHash, approvalId] = [text("diffHash", 120), text("approvalId", 80)];
  if (!traceId || !draftId || !isDraftKind(item.entity) || !(at > 0) || now - at > HANDOFF_KEEP_MS) return null;
  return {
    traceId,
    draftId,
    entity: item.entity,
    at,
    ...(diffHash && { diffHash }),
    ...(approvalId && { approvalId }),
  };
}

/** The user's hand-offs in this shop, newest first. */
function readHandoffs(scope: UndoScope, now: number): DraftHandoff[] {
  const { v, items } = asObject(readStoredJson(storageKey(scope)));
  if (v !== HANDOFF_VERSION || !Array.isArray(items)) return [];
  return items.flatMap((item) => parseDraftHandoff(item, now) ?? []).sort((a, b) => b.at - a.at);
}

function writeHandoffs(scope: UndoScope, items: readonly DraftHandoff[]) {
  if (items.length === 0) deviceStore.remove(storageKey(scope));
  else storeJson(storageKey(scope), { v: HANDOFF_VERSION, items: items.slice(0, HANDOFF_MAX_ITEMS) });
}

export function recordDraftHandoff(scope: UndoScope, handoff: DraftHandoff, now = Date.now()): void {
  const { traceId, draftId } = handoff;
  const others = readHandoffs(scope, now).filter((item) => item.traceId !== traceId || item.draftId !== draftId);
  writeHandoffs(scope, [handoff, ...others]);
}

/** The newest recent hand-off of that kind; it stays for the save. Under an approval it holds until the form is left. */
export const findDraftHandoff = (scope: UndoScope, entity: string, now = Date.now()): DraftHandoff | null =>
  readHandoffs(scope, now).find(
    ({ entity: kind, approvalId, at }) => kind === entity && (approvalId || now - at <= HANDOFF_MATCH_MS),
  ) ?? null;

/** The same, and the save has used it up. */
export function takeDraftHandoff(scope: UndoScope, entity: string, now = Date.now()): DraftHandoff | null {
  const taken = findDraftHandoff(scope, entity, now);
  if (taken) {
    const rest = readHandoffs(scope, now).filter(
      ({ traceId, draftId }) => traceId !== taken.traceId || draftId !== taken.draftId,
    );
    writeHandoffs(scope, rest);
  }
  return taken;
}

/** The form that held such a draft is emptied or was left: no later save is the draft's. */
export function forgetDraftHandoffs(scope: UndoScope, entity: DraftKind, now = Date.now()): void {
  const items = readHandoffs(scope, now);
  const rest = items.filter((item) => item.entity !== entity);
  if (rest.length < items.length) writeHandoffs(scope, rest);
}
