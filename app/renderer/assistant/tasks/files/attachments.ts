import { formatDate } from "../../../core/basics/dates";
import { formatFixed } from "../../../core/basics/numbers";
import { labelOf } from "../../../core/vocabulary";
import { fileExtension } from "../../../local/files";
import type { SessionFileKind } from "../../answers/fileRecords";

// The files that the user puts into the conversation, before anything has been read of them.

/** Files of one question. */
export const MAX_SESSION_ATTACHMENTS = 5;

export type AttachmentKind = Exclude<SessionFileKind, "file">;

const KINDS: readonly [kind: AttachmentKind, endings: readonly string[], types?: RegExp][] = [
  // First of all: systems that know design files call them pictures, and no window can show them.
  ["psd", ["psd"]],
  ["dwg", ["dwg", "dxf"]],
  ["pdf", ["pdf"], /^application\/pdf$/],
  ["image", ["png", "jpg", "jpeg", "webp", "bmp", "gif"], /^image\//],
  ["sheet", ["xlsx", "xls", "csv"], /^(?:application\/vnd\.ms-excel|text\/csv)$/],
  ["word", ["docx"], /word/],
];

type NamedFile = Pick<File, "name" | "type">;

/** What the file is; nothing for one that the assistant does not take. */
export function attachmentKind({ name, type }: NamedFile): AttachmentKind | undefined {
  const ending = fileExtension(name);
  return KINDS.find(([, endings, types]) => endings.includes(ending) || types?.test(type))?.[0];
}

/** The same for a file that is in the conversation already, whatever it is. */
export const sessionFileKind = (file: NamedFile): SessionFileKind =>
  attachmentKind(file) ?? (fileExtension(file.name) === "avif" ? "image" : "file");

const PICTURE_ENDINGS: Readonly<Record<string, string>> = {
  jpeg: "jpg",
  jpg: "jpg",
  png: "png",
  webp: "webp",
  bmp: "bmp",
  gif: "gif",
};

const pictureEnding = ({ name, type }: NamedFile) =>
  PICTURE_ENDINGS[type.toLowerCase().replace(/^image\//, "")] ?? PICTURE_ENDINGS[fileExtension(name)] ?? "png";

/** "20250309-140502" */
function stampOf(time: Date): string {
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()];
  return `${formatDate(time).replaceAll("-", "")}-${clock.map((part) => String(part).padStart(2, "0")).join("")}`;
}

/**
 * The pasted picture under a name of its own: the clipboard calls them all "image.png". `index` is its place among the
 * files that were pasted together; the new name joins the taken ones.
 */
export function namePastedImage(file: File, index: number, taken: Set<string>): File {
  if (attachmentKind(file) !== "image") return file;
  const now = new Date();
  const ending = pictureEnding(file);
  const named = (number: number) => `粘贴图片-${stampOf(now)}${number > 1 ? `-${number}` : ""}.${ending}`;
  let name = named(index + 1);
  for (let next = 2; taken.has(name); next++) name = named(next);
  taken.add(name);
  const type = file.type || `image/${ending === "jpg" ? "jpeg" : ending}`;
  return new File([file], name, { type, lastModified: now.getTime() + index });
}

/** "12 KB", "1.5 MB" */
export function formatFileSize(bytes?: number): string {
  if (!bytes) return "0 B";
  if (bytes < 1024) return `${bytes} B`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1024 ? `${formatFixed(kilobytes, 0)} KB` : `${formatFixed(kilobytes / 1024, 1)} MB`;
}

const FILE_KIND_LABELS: Readonly<Record<string, string>> = {
  pdf: "PDF",
  image: "图片",
  word: "Word",
  psd: "设计稿",
  sheet: "表格",
  dwg: "CAD",
};

/** The kind as the user reads it; what the service sends may be none that is known. */
export const fileKindLabel = (kind: string) => labelOf(FILE_KIND_LABELS, kind, "文件");
