// What a dropped picture is, before anybody tries to read an order from it.

export interface ImageVerdict {
  verdict: "scan" | "photo" | "screenshot" | "unknown";
  title: string;
  hint: string;
}

const SCREENSHOT_NAME = /微信图片|微信截图|mmexport|screenshot|屏幕截图|截屏/i;
/** Long side to short side of the A series. */
const PAPER_RATIO = Math.SQRT2;

const HINTS: Readonly<Record<ImageVerdict["verdict"], string>> = {
  screenshot: "截图认不出张数和图幅：请让对方发原版 PDF；只有截图就手工开单（单据区也能把截图存为参考图）。",
  photo: "照片可能拍歪、看不到图框边：能要到 PDF 最好；只有照片可以手工开单，别按图幅算价。",
  scan: "像整份 A4 扫描件：按单据识别可以估内容，但要按张算图幅请提供原版 PDF。",
  unknown: "这份图片看不出是什么：手工开单更稳，或让对方换 PDF。",
};

export function imageVerdict({
  fileName,
  width,
  height,
}: {
  fileName: string;
  width: number;
  height: number;
}): ImageVerdict {
  const judged = (verdict: ImageVerdict["verdict"], title: string) => ({ verdict, title, hint: HINTS[verdict] });
  const isNamedScreenshot = SCREENSHOT_NAME.test(fileName);
  if (!(width > 0 && height > 0)) {
    return isNamedScreenshot ? judged("screenshot", "像聊天截图") : judged("unknown", "认不出这份图片");
  }
  const ratio = Math.max(width, height) / Math.min(width, height);
  if (Math.abs(ratio - PAPER_RATIO) <= 0.06) return judged("scan", "像扫描件（接近 A4）");
  if (isNamedScreenshot || ratio >= 1.7) return judged("screenshot", "像手机截图");
  if (ratio >= 1.2 && ratio <= 1.6) return judged("photo", "像手机拍的照片");
  return judged("unknown", "认不出这份图片");
}
