/*
 * Decides from kind, byte count and device whether a file may be read, needs the user's consent or
 * is refused. `sizeGateFor` turns the mode found for a PDF or picture into flags and texts, so
 * callers need not compare sizes themselves. The device matters only for PDFs between the two
 * limits.
 */
import { BYTES_PER_MB, MAX_BYTES_BY_KIND, PDF_OVERSIZE_MESSAGE } from "../documents/read/limits";

// Large files are asked about, or refused, before anything of them is read.

export interface SizeGate {
  /** `none`: neither PDF nor picture. */
  mode: "normal" | "large" | "tablet" | "oversize" | "none";
  blocked: boolean;
  needsConfirm: boolean;
  /** Empty for none. */
  message: string;
  /** Ways out, shown under the message. */
  alternatives: readonly string[];
}

export type DevicePlatform = "tablet" | "desktop";

/** A larger PDF is read only after the user has agreed, and less of it. */
export const LARGE_PDF_BYTES = 60 * BYTES_PER_MB;

export const LARGE_PDF_MESSAGE = "文件较大（≤150MB），解析可能较慢，是否继续？";
export const TABLET_PDF_MESSAGE = "平板不建议处理大文件，请在桌面端打开。";
export const IMAGE_OVERSIZE_MESSAGE = "图片超过 20MB，拖图开单不处理。请先压缩或截图后再试，也可以手工开单。";
export const OVERSIZE_ALTERNATIVES: readonly string[] = [
  "拆分 / 压缩 PDF 后再拖入",
  "只发关键页（封面 / 报价页 / 盖章页）截图或导出",
  "手工开单：保留文件卡，不强行识别",
];

const PDF_MESSAGES = {
  normal: "",
  large: LARGE_PDF_MESSAGE,
  tablet: TABLET_PDF_MESSAGE,
  oversize: PDF_OVERSIZE_MESSAGE,
};

/**
 * Both limits still belong to the milder side: exactly 60 MB is `normal`, one byte more is `large`
 * on a desktop and `tablet` on a tablet. Above the upper limit it is `oversize` on either device.
 */
export function pdfSizeMode(bytes: number, platform: DevicePlatform = "desktop") {
  if (bytes > MAX_BYTES_BY_KIND.pdf) return "oversize";
  if (bytes <= LARGE_PDF_BYTES) return "normal";
  return platform === "tablet" ? "tablet" : "large";
}

export const imageSizeMode = (bytes: number) => (bytes > MAX_BYTES_BY_KIND.image ? "oversize" : "normal");

export function sizeGateFor(kind: "pdf" | "image" | "other", bytes: number, platform: DevicePlatform): SizeGate {
  // Other kinds pass unblocked whatever their size.
  if (kind === "other") return { mode: "none", blocked: false, needsConfirm: false, message: "", alternatives: [] };
  const mode = kind === "pdf" ? pdfSizeMode(bytes, platform) : imageSizeMode(bytes);
  const isOversize = mode === "oversize";
  // `large` and `tablet` come from PDFs alone, so a picture is either let through with an empty
  // message or blocked with its own text.
  return {
    mode,
    blocked: isOversize || mode === "tablet",
    needsConfirm: mode === "large",
    message: kind === "image" && isOversize ? IMAGE_OVERSIZE_MESSAGE : PDF_MESSAGES[mode],
    alternatives: isOversize ? OVERSIZE_ALTERNATIVES : [],
  };
}

/**
 * An exact platform name settles it before the user agent is looked at. For any other name,
 * Android counts as a tablet only if the user agent lacks "mobile", the word that phones carry.
 */
export function isTabletDevice(userAgent: string, platform: string): boolean {
  const named = platform.toLowerCase();
  if (named === "tablet" || named === "ipad") return true;
  if (named === "desktop" || named === "win32" || named === "linux x86_64") return false;
  return /ipad|tablet|playbook|silk/i.test(userAgent) || (/android/i.test(userAgent) && !/mobile/i.test(userAgent));
}

export const devicePlatform = (userAgent: string, platform: string): DevicePlatform =>
  isTabletDevice(userAgent, platform) ? "tablet" : "desktop";
