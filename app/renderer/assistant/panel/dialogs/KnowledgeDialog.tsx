/*
 * Shows one knowledge entry in a modal, or how the reading of it stands. The caller owns the
 * source and takes it away in `onClose`.
 */
import { Modal } from "../../../ui/Modal";
import { Tag } from "../../../ui/Tag";
import type { KnowledgeSource } from "../panelView";

/** Where an answer comes from. */
export function KnowledgeDialog({
  source: { entry, error },
  onClose,
}: {
  source: KnowledgeSource;
  onClose: () => void;
}) {
  // Without an entry there is one line: the error if there is one, otherwise that it is still
  // being read. With an entry, its optional parts appear only when filled.
  return (
    <Modal title={entry?.title ? `知识来源 · ${entry.title}` : "知识来源"} onClose={onClose}>
      {!entry && <p role="status">{error ?? "正在读取这条知识来源…"}</p>}
      {entry && (
        <div className="knowledge">
          <p>
            <b>{entry.title}</b> {entry.category && <Tag>{entry.category}</Tag>}
          </p>
          {entry.errorText && <p className="muted">{entry.errorText}</p>}
          {entry.body && <p className="body">{entry.body}</p>}
          {entry.steps.length > 0 && (
            <ol>
              {entry.steps.map((step, index) => (
                <li key={index}>{step}</li>
              ))}
            </ol>
          )}
          {entry.page && <p className="muted">相关页面：{entry.page}</p>}
          <p className="muted">出处：{entry.origin}</p>
        </div>
      )}
    </Modal>
  );
}
