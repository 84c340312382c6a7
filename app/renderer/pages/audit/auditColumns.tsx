import type { AuditEntry } from "../../core/records/audit";
import { AUDIT_ACTION_LABELS, AUDIT_ENTITY_LABELS, labelOf } from "../../core/vocabulary";
import { Icon } from "../../ui/icons/Icon";
import { Tag } from "../../ui/Tag";
import type { Column } from "../../ui/table/DataTable";
import { shortRefId, shortTraceId } from "./auditFilters";

const ACTION_TAGS = {
  create: (
    <Tag tone="ok" quiet>
      {AUDIT_ACTION_LABELS.create}
    </Tag>
  ),
  update: (
    <Tag tone="warn" quiet>
      {AUDIT_ACTION_LABELS.update}
    </Tag>
  ),
  delete: <Tag tone="bad">{AUDIT_ACTION_LABELS.delete}</Tag>,
};

/** Another version may know kinds of records that this one does not. */
export const entityLabel = ({ entity }: AuditEntry): string => labelOf(AUDIT_ENTITY_LABELS, entity);

/** In rem: enough of a change to see what it was about. */
export const LEAST_CHANGE = 17;

export const AUDIT_COLUMNS: readonly Column<AuditEntry>[] = [
  { title: "时间", width: 12, cell: ({ at }) => at },
  { title: "操作人", width: 6.5, cell: ({ userName }) => userName },
  {
    title: "动作",
    width: 5,
    cell: ({ action }) => (Object.hasOwn(ACTION_TAGS, action) ? ACTION_TAGS[action] : action),
  },
  { title: "对象", width: 6.5, spareIn: "narrow", cell: entityLabel },
  {
    title: "记录",
    width: 20,
    tip: (entry) => entry.entityLabel,
    cell: (entry) => <b>{entry.entityLabel}</b>,
  },
  {
    title: "变更内容",
    cell: (entry) => (
      <div className="change">
        <span title={entry.summary}>{entry.summary || "-"}</span>
        <TraceIds entry={entry} />
        <Icon name="chevron" size={14} />
      </div>
    ),
  },
];

/** The ids that connect an entry with a task of the assistant. */
const TraceIds = ({ entry: { traceId, draftId, approvalId } }: { entry: AuditEntry }) => (
  <>
    {traceId && <small title={traceId}>traceId {shortTraceId(traceId)}</small>}
    {draftId && <small title={draftId}>draftId {shortRefId(draftId)}</small>}
    {approvalId && <small title={approvalId}>approvalId {shortRefId(approvalId)}</small>}
  </>
);
