/*
 * Holds the words shown for reading channels and kinds of work, and puts together the line that
 * tells how the files were read.
 */
import type { ExtractChannel } from "../extractResult";
import type { BriefCategory } from "../orderExtract";
import type { ExtractRunResult } from "../session/extractState";

/**
 * Being a full `Record`, it stops compiling when a channel is added without a label.
 */
export const CHANNEL_LABELS: Readonly<Record<ExtractChannel, string>> = {
  "pdf-text": "PDF 文字层",
  ocr: "本机 OCR",
  vision: "AI 看图",
  note: "下单说明",
};

export const BRIEF_CATEGORY_LABELS: Readonly<Record<BriefCategory, string>> = {
  drawing: "图纸",
  bid: "标书",
  brochure: "画册",
  poster: "海报 / 展板",
  banner: "条幅 / 横幅",
  card: "名片 / 证卡",
  book: "书刊",
  menu: "菜单 / 价目表",
  packaging: "包装",
  sticker: "不干胶",
  display: "展架",
  photo: "照片冲印",
  scan: "扫描 / 复印",
  seal: "印章",
  other: "其它",
  unknown: "未识别",
};

/** How the files were read, and what of them has left this computer. */
export function sourceText({ mapped: { extract }, source, files }: ExtractRunResult): string {
  // Used only where the run names no channel.
  const guessed = extract.source === "image" ? CHANNEL_LABELS.vision : "文字识别";
  const channel = source?.channel ? CHANNEL_LABELS[source.channel] : guessed;
  // Depends on `usedVision` and not on the channel, so a result labelled as local OCR can still
  // say that an image was sent.
  const sent = source?.usedVision ? "（压缩图已发给 AI，服务端不保存）" : "";
  const cached = extract.cached ? " · 命中缓存" : "";
  return `识别来源：${channel}${sent}${cached}${files.length > 1 ? ` · ${files.length} 个文件` : ""}`;
}
