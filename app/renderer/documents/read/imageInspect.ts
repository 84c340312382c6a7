import { parseDesignFile } from "./designFiles";
import { inMegabytes, MAX_BYTES_BY_KIND } from "./limits";
import { LOW_CONFIDENCE, recognizeImage } from "./ocr";
import { countChars } from "./parsedDoc";
import { countTiffPages } from "./pictureHeaders";
import { reasonOf } from "./reasonOf";

export const MAX_IMAGE_BYTES = MAX_BYTES_BY_KIND.image;
export const MAX_IMAGE_TEXT_CHARS = 4000;
const MAX_PREVIEW_CHARS = 300;

/** What a print shop wants to know of a picture before it names a price. */
export interface ImageReport {
  kind: "image";
  name: string;
  sizeBytes: number;
  widthPx: number;
  heightPx: number;
  /** Only when the file states it; the size in mm follows from it. */
  dpi?: number;
  widthMm?: number;
  heightMm?: number;
  /** When there are several in the file; the size is that of the first. */
  pages?: number;
  hasText: boolean;
  textChars: number;
  textPreview: string;
  textTruncated: boolean;
  /** 0 to 100, when text was asked for. */
  confidence?: number;
  /** For the user. */
  notes: string[];
}

export interface InspectImageOptions {
  needText?: boolean;
  onOcrProgress?: (progress: number, status: string) => void;
}

/** Measures a picture and, when asked, reads the text on it. Trouble with the text becomes a note. */
export async function inspectImage(
  file: File,
  { needText, onOcrProgress }: InspectImageOptions = {},
): Promise<{ report: ImageReport; text: string }> {
  if (file.size > MAX_IMAGE_BYTES) throw new Error(`图片超过 ${inMegabytes(MAX_IMAGE_BYTES)}，请压缩后再上传`);
  const header = await parseDesignFile(file);
  const { widthPx, heightPx } =
    header.widthPx && header.heightPx
      ? { widthPx: header.widthPx, heightPx: header.heightPx }
      : await measureInWindow(file);
  const { dpi, widthMm, heightMm } = header;
  const notes = dpi ? [] : ["图片没有 DPI 信息，只能给出像素尺寸，无法换算成毫米"];
  const pages = await countTiffPages(file);
  if (pages > 1) notes.push(`这份 TIFF 共 ${pages} 页：尺寸和文字只看了第 1 页，请核对其余页`);
  const recognized = needText ? await readText(file, notes, onOcrProgress) : undefined;

  const whole = recognized?.text ?? "";
  const text = whole.slice(0, MAX_IMAGE_TEXT_CHARS);
  const report: ImageReport = {
    kind: "image",
    name: file.name,
    sizeBytes: file.size,
    widthPx,
    heightPx,
    ...(dpi && { dpi, widthMm, heightMm }),
    ...(pages > 1 && { pages }),
    hasText: text !== "",
    textChars: countChars(whole),
    textPreview: previewOf(text),
    textTruncated: whole.length > MAX_IMAGE_TEXT_CHARS,
    ...(recognized && { confidence: recognized.confidence }),
    notes,
  };
  return { report, text };
}

async function readText(file: File, notes: string[], onProgress: InspectImageOptions["onOcrProgress"]) {
  try {
    const recognized = await recognizeImage(file, ({ progress, status }) => onProgress?.(progress, status));
    const { confidence } = recognized;
    const text = recognized.text.trim();
    if (!text) notes.push("这张图片上没有识别到文字");
    else if (confidence < LOW_CONFIDENCE) {
      notes.push(`文字识别置信度只有 ${Math.round(confidence)}%，可能有错，请核对`);
    }
    return { text, confidence };
  } catch (error) {
    notes.push(`本机文字识别失败：${reasonOf(error)}`);
    return { text: "", confidence: 0 };
  }
}

function previewOf(text: string): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > MAX_PREVIEW_CHARS ? `${line.slice(0, MAX_PREVIEW_CHARS)}…` : line;
}

/** For pictures whose header is not read here. */
async function measureInWindow(file: File): Promise<{ widthPx: number; heightPx: number }> {
  const image = new Image();
  const address = URL.createObjectURL(file);
  try {
    await new Promise((resolve, reject) => {
      image.onload = resolve;
      image.onerror = () => reject(new Error("图片解码失败，可能不是有效的图片文件"));
      image.src = address;
    });
  } finally {
    URL.revokeObjectURL(address);
  }
  const { naturalWidth: widthPx, naturalHeight: heightPx } = image;
  if (!widthPx || !heightPx) throw new Error("图片尺寸异常");
  return { widthPx, heightPx };
}
