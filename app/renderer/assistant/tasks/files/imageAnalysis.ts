/*
 * Sends a picture to the service, checks the fields that come back and words them for the user.
 * `lookAtPicture` gives either an analysis or a note that explains its absence, and tells in both
 * cases whether the picture left this computer. The analysis then feeds `describeImageAnalysis`
 * and `seenOrderType`, which share one threshold, so the advice in the text agrees with the order
 * type that is handed on.
 */
import { describeAiFailure } from "../../../cloud/ai/aiFailure";
import { type AiAnswer, askAiAboutImage } from "../../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../../cloud/session";
import { throwIfAborted } from "../../../core/basics/abort";
import { todayWithWeekday } from "../../../core/basics/dates";
import { asNumber, asOneOf, asText, asTexts } from "../../../core/basics/values";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { labelOf } from "../../../core/vocabulary";
import { designFileTypeLabel } from "../../../documents/read/designFiles";
import { compressForVision } from "../../../extract/visionPicture";
import type { ImageAnalysis } from "../../answers/fileRecords";
import { wasSent } from "./wasSent";

// What the service sees on a picture. It gets one only when the question asks what is on it.

const CATEGORY_LABELS: Readonly<Record<string, string>> = {
  signage: "门头 / 招牌",
  poster: "海报 / 展板",
  card: "名片 / 证卡",
  drawing: "图纸 / 蓝图",
  photo: "照片",
  document: "单据 / 文件",
  other: "其它图片",
};

export const imageCategoryLabel = ({ category }: Pick<ImageAnalysis, "category">) =>
  labelOf(CATEGORY_LABELS, category, "图片");

/** Nothing when the answer says nothing of the picture. */
function readImageAnalysis(answer: AiAnswer): ImageAnalysis | undefined {
  // A confidence that is missing or outside 0 to 1 counts as 0 and is not clamped: 85 becomes 0,
  // not 1. The order type is then never taken as sure.
  const confidence = asNumber(answer.confidence) ?? 0;
  const analysis: ImageAnalysis = {
    category: asOneOf(answer.category, Object.keys(CATEGORY_LABELS)) ?? "unknown",
    description: asText(answer.description).trim(),
    suggestions: asTexts(answer.suggestions).filter((text) => text.trim() !== ""),
    confidence: confidence >= 0 && confidence <= 1 ? confidence : 0,
    orderType: asOneOf(answer.orderType, ["report", "image", "poster", "drawing"]) ?? "unknown",
    source: answer.source === "cache" ? "cache" : "ai",
  };
  // Suggestions alone do not count as a result; a category, an order type or a description is
  // needed.
  const saysNothing = analysis.category === "unknown" && analysis.orderType === "unknown" && !analysis.description;
  return saysNothing ? undefined : analysis;
}

/**
 * The limit itself is enough: 0.5 passes, 0.49 does not.
 */
const SURE = 0.5;

/** The kind of job that the picture is, where that was seen well enough to go by. */
export const seenOrderType = (analysis: ImageAnalysis | undefined) =>
  analysis && analysis.orderType !== "unknown" && analysis.confidence >= SURE ? analysis.orderType : undefined;

export function describeImageAnalysis(analysis: ImageAnalysis): string {
  const { description, suggestions, confidence, orderType } = analysis;
  const type = designFileTypeLabel(orderType);
  // Worded for an unknown order type too, but the list below leaves it out in that case.
  const advice = seenOrderType(analysis)
    ? `建议按「${type}」口径开单，下方草稿已按这个口径带出。`
    : `按画面看更像「${type}」口径，但把握不大，下方草稿先按本机预判带出，可在开单页再改。`;
  // Parts that do not apply are `false` or empty and get filtered out. The description loses its
  // own final 。 so that it is not doubled. A confidence of 0.42 is told as 42%, but 0 is not told
  // at all, since it also stands for a missing value.
  return [
    `这张图看起来是${imageCategoryLabel(analysis)}。`,
    description && `${description.replace(/。$/, "")}。`,
    suggestions.length > 0 && `建议：${suggestions.join("；")}。`,
    confidence > 0 && confidence < SURE && `识别把握不大（约 ${Math.round(confidence * 100)}%），以实物为准。`,
    orderType !== "unknown" && advice,
  ]
    .filter(Boolean)
    .join("");
}

const LOCAL_NOTE = "本地版不联网，图片只在本机分析。";

const describeFailure = (error: unknown) =>
  describeAiFailure(
    error,
    {
      local: LOCAL_NOTE,
      offline: "连不上服务器，图片只在本机分析。",
      disabled: "看图识别还没在服务端开启，图片只在本机分析。",
      exhausted: "助手今天的额度用完了，图片只在本机分析。",
      outdated: "服务端还是旧版，图片只在本机分析。",
    },
    (message) => `看图识别没成功（${message || "未知原因"}），图片只在本机分析。`,
  );

export interface SeenPicture {
  analysis?: ImageAnalysis;
  /** Why there is none. */
  note?: string;
  /**
   * True also where no analysis came back, as long as the picture went out.
   */
  isSent: boolean;
}

/** Sends the picture, made small, and reads what comes back. Fails only when cancelled. */
export async function lookAtPicture(
  file: File,
  question: string,
  onProgress: (text: string) => void,
  signal?: AbortSignal,
): Promise<SeenPicture> {
  // Returns before the progress text, which would otherwise announce an upload that does not
  // happen.
  if (IS_LOCAL_EDITION) return { note: LOCAL_NOTE, isSent: false };
  onProgress("正在识别图片内容（这张图会压缩后发给云端）…");
  try {
    // Compression is inside the `try`, so a picture that cannot be made small ends in a note as
    // well, not in an exception.
    const image = await compressForVision(file, { signal });
    const body = { image, question, today: todayWithWeekday(), deviceTag: getDeviceTag() };
    const answer = await askAiAboutImage(body, { signal });
    const analysis = readImageAnalysis(answer);
    // An answer without any usable field still counts as sent, and gets a note of its own because
    // there is no error to describe.
    return { analysis, isSent: true, ...(!analysis && { note: "看图识别没有给出结果，图片只在本机分析。" }) };
  } catch (error) {
    // Rethrows a cancellation before the error can be worded as a failure.
    throwIfAborted(signal);
    return { note: describeFailure(error), isSent: wasSent(error) };
  }
}
