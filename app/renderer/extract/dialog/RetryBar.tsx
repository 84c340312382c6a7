/*
 * Offers another run for files that failed or were cancelled, and a way to cancel while that run
 * is going on.
 */
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import { type ExtractState, viewOf } from "../session/extractState";

interface RetryBarProps {
  state: ExtractState;
  onRetry: () => void;
  onCancel: () => void;
}

/** Above a result that lacks some of the files. */
export function RetryBar({ state, onRetry, onCancel }: RetryBarProps) {
  const { retryable, blocked, done } = viewOf(state);
  // Tested before the count, so that the cancel button stays even if nothing is left to retry.
  if (state.busy) {
    return (
      <div className="ask">
        <b>正在重新识别…</b>
        <Button small onClick={onCancel}>
          取消
        </Button>
      </div>
    );
  }
  if (retryable === 0) return null;
  // Blocked files count as failed but cannot be retried: with 2 retryable and 1 blocked, the text
  // speaks of 3 files, 1 of them too large. Blocked files alone never bring up the bar.
  const tooLarge = blocked > 0 ? `（其中 ${blocked} 个文件太大，不参与识别）` : "";
  return (
    <div className="ask">
      <Icon name="warn" size={15} />
      <b>{`有 ${retryable + blocked} 个文件失败或已取消${tooLarge}； 已完成的 ${done} 个文件结果会保留。`}</b>
      <Button small onClick={onRetry}>
        只重试这些文件
      </Button>
    </div>
  );
}
