import { ProgressBar } from "../ui/ProgressBar";

interface WritingProgressProps {
  /** What is written, such as 客户. */
  noun: string;
  done: number;
  total: number;
}

/**
 * The new records that have arrived. The service takes them in parts, this computer's own ledger all at once: until the
 * first have come the bar only moves.
 */
export const WritingProgress = ({ noun, done, total }: WritingProgressProps) => (
  <ProgressBar label={`正在写入${noun}档案`} done={total > 0 && done > 0 ? done : undefined} total={total} />
);
