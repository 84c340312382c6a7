import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import type { ExtractSession } from "../session/extractSession";
import { type ExtractState, viewOf } from "../session/extractState";

interface FailureNoticeProps {
  session: ExtractSession;
  state: ExtractState;
  onManual: () => void;
}

/** Why a run gave nothing, and what to do about it. */
export function FailureNotice({ session, state, onManual }: FailureNoticeProps) {
  const { failure, failureLines, files } = state;
  const { retryable, done, blocked } = viewOf(state);
  const tooLarge = blocked > 0 ? `，${blocked} 个文件太大` : "";
  return (
    <div role="alert">
      <Notice
        tone="bad"
        title={failure?.message}
        actions={
          <>
            {retryable > 0 && (
              <Button small kind="primary" onClick={() => void session.retry()}>
                重试失败 / 已取消的文件
              </Button>
            )}
            <Button small onClick={onManual}>
              手工开单
            </Button>
          </>
        }
      >
        {failure?.guidance}
        {files.length > 1 && ` 已完成 ${done}/${files.length} 个文件${tooLarge}`}
        {failureLines.length > 0 && <p>{failureLines.join(" ")}</p>}
      </Notice>
    </div>
  );
}
