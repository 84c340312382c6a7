/*
 * Checks the label and the overall progress for reports of the recognition engine, including an
 * unknown status and a progress that is no number.
 */
import { expect, test } from "vitest";
import { ocrStageLabel, ocrStageProgress } from "./ocrStages";

// For instance, "initializing api" at 1 gives 0.4 + 1 × 0.2 = 0.6.
test.each([
  ["loading tesseract core", 1, "加载识别核心", 0.4],
  ["Loading language traineddata", 0.5, "加载中文识别模型", 0.225],
  ["initializing tesseract", 0, "初始化识别引擎", 0.4],
  ["initializing api", 1, "初始化识别引擎", 0.6],
  ["recognizing text", 0.5, "正在识别文字", 0.8],
  ["resting", 1, "resting", 0.05],
  ["recognizing text", Number.NaN, "正在识别文字", 0.6],
])("%s at %s shows as %s, %s of the whole", (status, progress, label, whole) => {
  expect(ocrStageLabel(status)).toBe(label);
  expect(ocrStageProgress({ status, progress })).toBeCloseTo(whole);
});
