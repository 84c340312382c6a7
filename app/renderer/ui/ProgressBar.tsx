interface ProgressBarProps {
  label: string;
  /** Without both it only tells that something is going on. */
  done?: number;
  total?: number;
}

/** How far a long work has come. */
export function ProgressBar({ label, done, total }: ProgressBarProps) {
  const share = done !== undefined && total ? Math.min(done / total, 1) : undefined;
  return (
    <div
      className={share === undefined ? "progress waiting" : "progress"}
      role="progressbar"
      aria-label={label}
      aria-valuenow={share && Math.round(share * 100)}
    >
      <i style={share === undefined ? undefined : { width: `${share * 100}%` }} />
    </div>
  );
}
