/** What the recognition engine reports while it works. */
export interface EngineReport {
  status: string;
  progress: number;
}

const STAGE_LABELS: readonly [status: RegExp, label: string][] = [
  [/loading tesseract core/i, "加载识别核心"],
  [/loading language traineddata/i, "加载中文识别模型"],
  [/initializing (api|tesseract)/i, "初始化识别引擎"],
  [/recognizing text/i, "正在识别文字"],
];

/** Where in the whole recognition a stage begins, and how much of it it is. */
const STAGE_SPANS: readonly [status: RegExp, start: number, share: number][] = [
  [/loading (tesseract core|lang)/i, 0.05, 0.35],
  [/initializ/i, 0.4, 0.2],
  [/recogniz/i, 0.6, 0.4],
  [/(?:)/, 0, 0.05],
];

/** The stage for the user; the engine's own text for one that is not known. */
export const ocrStageLabel = (status: string) => STAGE_LABELS.find(([known]) => known.test(status))?.[1] ?? status;

/** How far the whole recognition is, 0 to 1. */
export function ocrStageProgress({ status, progress }: EngineReport): number {
  const [, start, share] = STAGE_SPANS.find(([known]) => known.test(status)) ?? [status, 0, 0];
  return start + (Number.isFinite(progress) ? progress : 0) * share;
}
