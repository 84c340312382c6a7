/*
 * Turns an image file into a parsed document with a single page measured in pixels. The size limit
 * is checked before the file is inspected, and errors of the inspection are rethrown as
 * `FileParseError` with advice for the user.
 */
import { inspectImage } from "./imageInspect";
import { inMegabytes, MAX_BYTES_BY_KIND } from "./limits";
import { FileParseError, type ParsedDoc, withDocId } from "./parsedDoc";
import { reasonOf } from "./reasonOf";

export interface ParseImageOptions {
  /** False leaves out text recognition. */
  needText?: boolean;
  onProgress?: (text: string) => void;
}

/** Reads size, resolution and text of a picture. Fails with `FileParseError`. */
export async function parseImage(file: File, { needText = true, onProgress }: ParseImageOptions = {}) {
  if (file.size > MAX_BYTES_BY_KIND.image) {
    throw new FileParseError("oversize", `图片超过 ${inMegabytes(MAX_BYTES_BY_KIND.image)}，请压缩后再上传`);
  }
  onProgress?.(needText ? "正在读取图片并识别文字…" : "正在读取图片尺寸…");
  const { report, text } = await inspect(file, needText, onProgress);
  const { widthPx, heightPx, dpi, widthMm, heightMm } = report;
  // The report counts from 0 to 100 and the document from 0 to 1, so 87 becomes 0.87. Without a
  // reported confidence, 0.8 is assumed.
  const confidence = report.confidence === undefined ? 0.8 : report.confidence / 100;
  const doc: ParsedDoc = {
    fileName: file.name,
    ext: "image",
    bytes: file.size,
    pages: [{ index: 1, width: widthPx, height: heightPx, unit: "px", ...(text && { text }) }],
    tables: [],
    metadata: {
      widthPx,
      heightPx,
      ...(dpi && { dpi }),
      ...(widthMm && { widthMm }),
      ...(heightMm && { heightMm }),
      textChars: report.textChars,
      hasText: Number(text !== ""),
      ...(needText && { ocrConfidence: Math.round(confidence * 100) }),
    },
    warnings: report.notes,
    parser: needText ? "image+ocr" : "image",
    confidence,
    ...(text && { text }),
  };
  return withDocId(doc);
}

async function inspect(file: File, needText: boolean, onProgress: ParseImageOptions["onProgress"]) {
  try {
    // Turns a fraction into a percentage for the message: 0.42 shows as 42%.
    const onOcrProgress = (progress: number, status: string) =>
      onProgress?.(`${status}（${Math.round(progress * 100)}%）`);
    return await inspectImage(file, { needText, onOcrProgress });
  } catch (error) {
    // The second argument is a reason in words for the user, meant for errors that do not bring a
    // usable one.
    const reason = reasonOf(error, "可能不是有效的图片文件");
    throw new FileParseError("parse_failed", `图片打不开：${reason}`, "请换一张 JPG / PNG，或重新导出后再试");
  }
}
