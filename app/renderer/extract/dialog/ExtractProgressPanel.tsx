import { ProgressBar } from "../../ui/ProgressBar";
import { type ExtractProgress, extractStageLabel } from "../extractResult";

interface ExtractProgressPanelProps {
  progress?: ExtractProgress;
  filesDone?: number;
  filesTotal: number;
  blockedCount?: number;
}

/** What the reading is doing now. */
export function ExtractProgressPanel(props: ExtractProgressPanelProps) {
  const { progress, filesDone = 0, filesTotal, blockedCount = 0 } = props;
  if (!progress) return null;
  const { stage, text, page, totalPages, waitSeconds, progress: share } = progress;
  const label = extractStageLabel(stage);
  const details = [
    text,
    page !== undefined && totalPages !== undefined && `第 ${page}/${totalPages} 页`,
    stage === "ai" && waitSeconds !== undefined && `已等待 ${waitSeconds} 秒`,
  ];
  const tooLarge = blockedCount > 0 ? `，${blockedCount} 个文件太大` : "";
  return (
    <div className="reading" data-stage={stage}>
      <div>
        <b aria-live="polite">{label ? `当前阶段：${label}` : "正在识别"}</b>
        <span aria-hidden="true">{details.filter(Boolean).join(" · ")}</span>
        {filesTotal > 1 && <span aria-hidden="true">{`已完成 ${filesDone}/${filesTotal} 个文件${tooLarge}`}</span>}
      </div>
      <ProgressBar
        label={label ? `识别进度：${label}` : "识别进度"}
        done={Number.isFinite(share) ? share : undefined}
        total={1}
      />
    </div>
  );
}
