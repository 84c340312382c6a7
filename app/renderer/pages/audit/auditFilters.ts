import { rememberEach } from "../../core/basics/rememberEach";
import { compareTexts } from "../../core/basics/texts";
import { type DayBounds, isWithin } from "../../core/periods";
import type { AuditEntry } from "../../core/records/audit";
import type { AuditAction, AuditEntity } from "../../core/vocabulary";
import { ALL } from "../../parts/list/Choice";

/** The ids that connect an entry with a task of the assistant. */
export const TRACE_IDS = { trace: "traceId", draft: "draftId", approval: "approvalId" } as const;
export type IdType = keyof typeof TRACE_IDS;

const idOf = (entry: AuditEntry, type: IdType) => entry[TRACE_IDS[type]] ?? "";

/** How the assistant took part in a change, and the id that tells. */
export const SOURCES = {
  assistant: { label: "助理带入", id: "trace" },
  draft: { label: "有草稿", id: "draft" },
  approval: { label: "有审批单", id: "approval" },
} as const satisfies Record<string, { label: string; id: IdType }>;

/** Every choice may be "all". */
export interface AuditFilter {
  days: DayBounds;
  operator: string;
  entity: AuditEntity | typeof ALL;
  action: AuditAction | typeof ALL;
  source: keyof typeof SOURCES | typeof ALL;
  idType: IdType | typeof ALL;
  /** Part of an id. */
  idText: string;
}

const fold = (text: string) => text.trim().toLowerCase();

// In one piece and made once: the log may hold tens of thousands of entries, and every key searches them all.
const searchTextOf = rememberEach(({ entityLabel, summary, userName, traceId, draftId, approvalId }: AuditEntry) =>
  [entityLabel, summary, userName, traceId, draftId, approvalId].join("\n").toLowerCase(),
);

/** The entries that pass every filter and hold the text, the latest first. */
export function filterAuditEntries(entries: readonly AuditEntry[], filter: AuditFilter, text: string): AuditEntry[] {
  const { days, operator, entity, action, source, idType } = filter;
  const wanted = fold(text);
  const idPart = fold(filter.idText);
  const idTypes = idType === ALL ? (Object.keys(TRACE_IDS) as IdType[]) : [idType];
  return entries
    .filter(
      (entry) =>
        isWithin(days, entry.at) &&
        (operator === ALL || entry.userId === operator) &&
        (entity === ALL || entry.entity === entity) &&
        (action === ALL || entry.action === action) &&
        (source === ALL || idOf(entry, SOURCES[source].id) !== "") &&
        (!idPart || idTypes.some((type) => idOf(entry, type).toLowerCase().includes(idPart))) &&
        (!wanted || searchTextOf(entry).includes(wanted)),
    )
    .sort((a, b) => compareTexts(b.at, a.at) || compareTexts(b.id, a.id));
}

/** Everybody who has an entry, by the name that the last one gives them. */
export function operatorsOf(entries: readonly AuditEntry[]): { id: string; name: string }[] {
  const names = new Map<string, string>();
  for (const { userId, userName } of entries) names.set(userId, userName);
  return [...names].map(([id, name]) => ({ id, name }));
}

const SHORT_ID = 12;
const shorten = (id: string) => (id.length > SHORT_ID ? `${id.slice(0, 8)}…` : id);

/** The id of an assistant's task as lists show it. */
export const shortTraceId = (id: string) => shorten(id.replace(/^hrun-/, ""));

/** The same for the id of a draft or of an approval. */
export const shortRefId = (id: string) => shorten(id.replace(/^(odraft|apr)[-_]/, ""));
