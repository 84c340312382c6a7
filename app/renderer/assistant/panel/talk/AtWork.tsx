/*
 * Shows the state of a running answer: a row for each file being read, then a line with the
 * current progress text or a default one. All of it comes from the conversation's state, so the
 * component takes no props and can stand after the messages. A file row chooses its icon, colour
 * and wording by the file's state.
 */
import { Icon } from "../../../ui/icons/Icon";
import { Slip } from "../../slips/Slip";
import type { FileProgress } from "../../tasks/files/analyzeFiles";
import { useAssistant } from "../assistant";
import { usePart } from "../store";

const STATES: Readonly<Record<FileProgress["state"], string>> = { done: "完成", failed: "失败", reading: "正在读取" };

/** Says that an answer is on its way, and what it waits for. A task of the service tells that by itself. */
export function AtWork() {
  const { conversation } = useAssistant();
  const { work, revealedId, messages, progress, fileProgress } = usePart(conversation, (state) => state);
  // Something else already shows the answer in these cases: no work is running, a message is being
  // revealed, or the last message holds a live task.
  if (!work || revealedId || messages.at(-1)?.harness?.live) return null;
  return (
    <>
      {fileProgress.length > 0 && (
        <Slip>
          <ol className="steps" role="status">
            {fileProgress.map((file) => (
              <FileRow key={file.index} {...file} />
            ))}
          </ol>
        </Slip>
      )}
      <p className="thinking" role="status">
        <i>
          <b />
        </i>
        {progress || "正在想…"}
      </p>
    </>
  );
}

const FileRow = ({ index, total, name, state, detail }: FileProgress) => (
  <li>
    {state === "reading" ? <i className="run" /> : <Icon name={state === "done" ? "check" : "warn"} size={14} />}
    <span>{`第 ${index}/${total} 个 ${name}`}</span>
    <span className={state === "done" ? "ok" : state === "failed" ? "bad" : undefined}>{STATES[state]}</span>
    {detail && <small>{detail}</small>}
  </li>
);
