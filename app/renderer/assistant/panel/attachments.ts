import { BYTES_PER_MB } from "../../documents/read/limits";
import {
  type AttachmentKind,
  attachmentKind,
  MAX_SESSION_ATTACHMENTS,
  namePastedImage,
} from "../tasks/files/attachments";

// Which files may wait beside the input.

export const ATTACHMENT_ACCEPT = [
  ".pdf,application/pdf,image/png,image/jpeg,image/webp,image/bmp,image/gif,image/avif",
  ".xlsx,.xls,.csv,application/vnd.ms-excel,text/csv,.psd",
  ".docx,application/vnd.openxmlformats-officedocument.wordprocessingml.document,.dwg,.dxf",
].join(",");

/** In MB; drawings have no limit. */
const MOST_MB: Readonly<Record<AttachmentKind, number>> = {
  pdf: 60,
  image: 20,
  sheet: 30,
  psd: 50,
  word: 30,
  dwg: Number.POSITIVE_INFINITY,
};

const REFUSALS_TOLD = 3;

function refusalOf(file: File): string | undefined {
  const kind = attachmentKind(file);
  if (!kind) return `${file.name}（格式不支持）`;
  const most = MOST_MB[kind];
  if (file.size <= most * BYTES_PER_MB) return undefined;
  return `${file.name}（超过 ${most}MB${kind === "psd" ? "，请导出 JPG / PDF 再发" : ""}）`;
}

const isSame = (a: File, b: File) => a.name === b.name && a.size === b.size && a.lastModified === b.lastModified;

export interface Intake {
  attachments: readonly File[];
  /** Why some were left out, as one sentence. */
  told?: { text: string; isRefusal: boolean };
}

/** Adds files to those that wait, as far as they fit. */
export function takeAttachments(waiting: readonly File[], added: readonly File[]): Intake {
  const refusals = added.flatMap((file) => refusalOf(file) ?? []);
  const accepted: File[] = [];
  let duplicates = 0;
  for (const file of added) {
    if (refusalOf(file)) continue;
    if ([...waiting, ...accepted].some((known) => isSame(known, file))) duplicates += 1;
    else accepted.push(file);
  }
  const room = Math.max(0, MAX_SESSION_ATTACHMENTS - waiting.length);
  const overflow = accepted.length - Math.min(room, accepted.length);
  const more = refusals.length > REFUSALS_TOLD ? ` 等 ${refusals.length} 个` : "";
  const texts = [
    refusals.length > 0 && `已忽略：${refusals.slice(0, REFUSALS_TOLD).join("、")}${more}`,
    duplicates > 0 && `${duplicates} 个重复文件已跳过`,
    overflow > 0 && `一次最多 5 个文件，还有 ${overflow} 个请分两次发`,
  ].filter(Boolean);
  return {
    attachments: [...waiting, ...accepted.slice(0, room)],
    ...(texts.length > 0 && { told: { text: texts.join("；"), isRefusal: refusals.length > 0 } }),
  };
}

/** A copied picture may bring the place that it comes from. */
const ADDRESS = /^(?:[a-z]+:|\\\\)\S*$/i;

/**
 * The files of a paste, the pictures among them under names of their own; none when it is a text, such as cells of a
 * sheet, which bring a picture of themselves.
 */
export function clipboardFiles(clipboard: DataTransfer, waiting: readonly File[]): File[] {
  const text = clipboard.getData("text/plain").trim();
  if (text && !ADDRESS.test(text)) return [];
  const { files, items } = clipboard;
  const given = files.length > 0 ? [...files] : [...items].flatMap((item) => item.getAsFile() ?? []);
  const taken = new Set(waiting.map(({ name }) => name));
  return given.map((file, index) => namePastedImage(file, index, taken));
}
