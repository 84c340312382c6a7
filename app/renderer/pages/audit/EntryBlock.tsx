import type { AuditChange, AuditEntry } from "../../core/records/audit";
import { Button } from "../../ui/Button";
import { Tag } from "../../ui/Tag";
import { isUndoable } from "./useUndo";
import { describeChange } from "./wordChanges";

export const BLOCK_TITLE = "前后值 / 撤销入口";

/** What can be done from an entry; always the same functions while nothing changes. */
export interface EntryActions {
  /** Whether its record has a page that the user may open. */
  leadsOn: (entry: AuditEntry) => boolean;
  onUndo: (entry: AuditEntry) => void;
  /** Only the owner reviews. */
  onReview?: (entry: AuditEntry) => Promise<void>;
}

export const hasBlock = ({ changes = [], undo, undoId }: AuditEntry) => changes.length > 0 || Boolean(undo || undoId);

const describeChanges = (changes: readonly AuditChange[]) => changes.map(describeChange).join("；");

/** What an entry says beside its changes, such as the reason for them. */
export function remarkOf({ summary, changes = [] }: AuditEntry): string {
  const listed = new Set(changes.map(describeChange));
  return summary
    .split("；")
    .filter((text) => !listed.has(text))
    .join("；");
}

/** What a change has replaced, how it can be taken back, and whether it was. */
export function EntryBlock({ entry, actions }: { entry: AuditEntry; actions: EntryActions }) {
  const { changes = [], undo, undoId, undoReview, undoBefore = [], undoAfter = [] } = entry;
  const { leadsOn, onUndo, onReview } = actions;
  const isReviewed = undoReview === "reviewed";
  return (
    <div className="entry-block">
      {changes.length > 0 && (
        <ul>
          {changes.map(({ label, from, to }, index) => (
            <li key={index}>
              <span className="muted">{label}</span> {from} → <b>{to}</b>
            </li>
          ))}
        </ul>
      )}
      {undo && (
        <p>
          {undo.hint}
          {leadsOn(entry) && (
            <Button small onClick={() => onUndo(entry)}>
              {isUndoable(entry) ? "去撤销" : "去处理"}
            </Button>
          )}
        </p>
      )}
      {undoId && (
        <p>
          {isReviewed ? <Tag tone="ok">撤销已复核</Tag> : <Tag tone="warn">撤销待复核</Tag>}
          {!isReviewed && onReview && (
            <Button small onClick={() => onReview(entry)}>
              标记已复核
            </Button>
          )}
        </p>
      )}
      {undoBefore.length > 0 && <p>撤销前：{describeChanges(undoBefore)}</p>}
      {undoAfter.length > 0 && <p>撤销后：{describeChanges(undoAfter)}</p>}
    </div>
  );
}
