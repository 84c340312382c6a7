import { memo } from "react";
import type { AuditEntry } from "../../core/records/audit";
import { Button } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { Tag } from "../../ui/Tag";
import { entityLabel } from "./auditColumns";
import { shortRefId, shortTraceId } from "./auditFilters";
import { AUDIT_HOPS, type AuditHop, type AuditTask, TASK_STATUSES } from "./auditTasks";
import { BLOCK_TITLE, type EntryActions, EntryBlock, hasBlock } from "./EntryBlock";

const AUDIT_TASK_LIMIT = 200;

const HOPS = Object.entries(AUDIT_HOPS) as [AuditHop, string][];

const HOP_TONES: Partial<Record<AuditHop, "ok" | "bad">> = { saved: "ok", undo: "bad" };

/** What stands where the log has no entry of a step. A draft with an approval reaches its page only once that is given. */
const ABSENT_HOPS: Partial<Record<AuditHop, string>> = { undo: "未撤销", approval: "店主已批准" };

interface TaskListProps {
  tasks: readonly AuditTask[];
  actions: EntryActions;
  /** Shows the entries of one task alone. */
  onOpen: (task: AuditTask) => void;
}

/** What the assistant had a part in, one task after the other. */
export function TaskList({ tasks, actions, onOpen }: TaskListProps) {
  if (tasks.length === 0) {
    return <EmptyState icon="list" text="该条件下还没有可聚合的助手任务，问一次Wrenna再回来看" />;
  }
  return (
    <>
      {tasks.slice(0, AUDIT_TASK_LIMIT).map((task) => (
        <Task key={task.key} task={task} actions={actions} onOpen={onOpen} />
      ))}
      {tasks.length > AUDIT_TASK_LIMIT && (
        <p className="load-more">{`共 ${tasks.length} 个任务，聚合视图只显示最近 ${AUDIT_TASK_LIMIT} 个。`}</p>
      )}
    </>
  );
}

interface TaskProps extends Omit<TaskListProps, "tasks"> {
  task: AuditTask;
}

const Task = memo(function Task({ task, actions, onOpen }: TaskProps) {
  const { traceId, draftIds, approvalIds, rows, hops, status } = task;
  const { label, tone } = TASK_STATUSES[status];
  const wasToBeApproved = approvalIds.length > 0;
  return (
    <section className="audit-task">
      <header>
        <Tag tone={tone}>{label}</Tag>
        {traceId && <span title={traceId}>traceId {shortTraceId(traceId)}</span>}
        <RefIds name="draftId" ids={draftIds} />
        <RefIds name="approvalId" ids={approvalIds} />
        <small className="muted">{rows.length} 条日志</small>
        <Button small onClick={() => onOpen(task)}>
          看明细
        </Button>
      </header>
      <dl>
        {HOPS.filter(([hop]) => hop !== "approval" || wasToBeApproved).map(([hop, name]) => {
          const own = hops.filter((each) => each.hop === hop);
          return (
            <div key={hop}>
              <dt>
                <Tag quiet tone={own.length > 0 ? (HOP_TONES[hop] ?? "warn") : undefined}>
                  {name}
                </Tag>
              </dt>
              <dd>
                {own.map(({ row }) => (
                  <TaskEntry key={row.id} entry={row} actions={actions} />
                ))}
                {own.length === 0 && <span className="muted">{ABSENT_HOPS[hop] ?? "缺这一跳"}</span>}
              </dd>
            </div>
          );
        })}
      </dl>
    </section>
  );
});

const RefIds = ({ name, ids }: { name: string; ids: readonly string[] }) =>
  ids.length > 0 && (
    <span title={ids.join(", ")}>
      {name} {ids.map(shortRefId).join(" / ")}
    </span>
  );

const TaskEntry = ({ entry, actions }: { entry: AuditEntry; actions: EntryActions }) => (
  <div>
    <small className="muted">{[entry.at, entry.userName, entityLabel(entry), entry.entityLabel].join(" · ")}</small>
    <p>{entry.summary || "-"}</p>
    {hasBlock(entry) && (
      <details>
        <summary>{BLOCK_TITLE}</summary>
        <EntryBlock entry={entry} actions={actions} />
      </details>
    )}
  </div>
);
