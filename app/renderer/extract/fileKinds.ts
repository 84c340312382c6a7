import { fileExtension } from "../local/files";

// What a customer's file is, by its name, its type and its first bytes.

export type FileKind = "pdf" | "image" | "word" | "psd" | "dwg" | "sheet";

const KIND_LABELS: Readonly<Record<FileKind, string>> = {
  pdf: "PDF",
  image: "图片",
  word: "Word",
  psd: "PSD",
  dwg: "DWG",
  sheet: "表格",
};

export const fileKindLabel = (kind: string) =>
  Object.hasOwn(KIND_LABELS, kind) ? KIND_LABELS[kind as FileKind] : "文件";

export const IMAGE_EXTENSIONS: readonly string[] = ["png", "jpg", "jpeg", "webp", "bmp", "gif", "tif", "tiff"];
export const SHEET_EXTENSIONS: readonly string[] = ["xlsx", "xls", "csv"];

const KINDS_BY_EXTENSION: readonly [extensions: readonly string[], kind: FileKind][] = [
  [["pdf"], "pdf"],
  [["docx", "doc", "docm"], "word"],
  [["psd"], "psd"],
  [["dwg", "dxf"], "dwg"],
  [IMAGE_EXTENSIONS, "image"],
  [SHEET_EXTENSIONS, "sheet"],
];

const KINDS_BY_MIME: readonly [mime: RegExp, kind: FileKind][] = [
  [/^application\/pdf$/, "pdf"],
  [/^image\/vnd\.adobe\.photoshop$/, "psd"],
  // Photographs of iPhones are sound, and nothing here can open them.
  [/^image\/(?!hei[cf])/, "image"],
  [/wordprocessingml|ms-word/, "word"],
  [/acad|dwg/, "dwg"],
  [/spreadsheet|ms-excel|^text\/csv$/, "sheet"],
];

export const fileKindOf = (extension: string, mime: string): FileKind | undefined =>
  KINDS_BY_EXTENSION.find(([extensions]) => extensions.includes(extension))?.[1] ??
  KINDS_BY_MIME.find(([pattern]) => pattern.test(mime.toLowerCase()))?.[1];

export const isImageFile = ({ name, type }: Pick<File, "name" | "type">) =>
  type.startsWith("image/") || IMAGE_EXTENSIONS.includes(fileExtension(name));

/** The bytes of the longest signature and more. */
export const HEAD_BYTES = 32;

type Signature = (head: Uint8Array) => boolean;

const bytes =
  (...expected: number[]): Signature =>
  (head) =>
    head.length >= expected.length && expected.every((byte, index) => head[index] === byte);

const letters = (text: string, offset = 0): Signature => {
  const check = bytes(...Array.from(text, (letter) => letter.charCodeAt(0)));
  return (head) => check(head.subarray(offset));
};

const anyOf =
  (...signatures: Signature[]): Signature =>
  (head) =>
    signatures.some((signature) => signature(head));

const anything: Signature = () => true;
/** Some programs write a line break or a byte-order mark before it, and every reader passes over that. */
const pdf: Signature = (head) => String.fromCharCode(...head).includes("%PDF-");
const psd = letters("8BPS");
const dwg = letters("AC10");
const zip = letters("PK");
const oldOffice = bytes(0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1);
const png = bytes(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a);
const jpeg = bytes(0xff, 0xd8, 0xff);
const gif = anyOf(letters("GIF87a"), letters("GIF89a"));
const bmp = letters("BM");
const webp: Signature = (head) => letters("RIFF")(head) && letters("WEBP", 8)(head);
const tiff = anyOf(letters("II*"), letters("MM"));

/** Whichever it is: pictures are often saved under another one's ending, and every program shows them all the same. */
const picture = anyOf(png, jpeg, gif, bmp, webp, tiff);
const SHEETS = new Map([
  ["xlsx", zip],
  ["xls", oldOffice],
]);

function signatureOf(kind: FileKind, extension: string): Signature {
  if (kind === "pdf") return pdf;
  if (kind === "psd") return psd;
  if (kind === "word") return zip;
  if (kind === "dwg") return extension === "dxf" ? anything : dwg;
  if (kind === "sheet") return SHEETS.get(extension) ?? anything;
  return picture;
}

/** What is wrong with a file whose content is not what its name says; nothing when it fits. */
export function checkFileSignature(
  kind: FileKind,
  extension: string,
  head: Uint8Array,
  label: string,
): { code: "legacy" | "mismatch"; message: string } | undefined {
  if (kind === "word" && oldOffice(head)) {
    return { code: "legacy", message: "这个 .docx 实际是旧版 .doc；请另存为 .docx 或 PDF 后再上传" };
  }
  if (signatureOf(kind, extension)(head)) return undefined;
  const message = `文件扩展名是 .${extension || "未知"}，但内容不像 ${label}；请确认文件没有改名或损坏`;
  return { code: "mismatch", message };
}
