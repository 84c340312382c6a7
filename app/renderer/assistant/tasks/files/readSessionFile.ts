import { messageOf } from "../../../core/basics/texts";
import { inMegabytes } from "../../../documents/read/limits";
import { FileParseError, type ParsedDoc } from "../../../documents/read/parsedDoc";
import { MAX_PDF_BYTES } from "../../../documents/read/pdfInspect";
import type { FileKind } from "../../../extract/fileKinds";
import { type FileRoute, routeIncomingFile } from "../../../extract/fileRoute";
import type { SessionFile } from "../../answers/fileRecords";
import { failedSessionFile, sessionFileFromDoc } from "./sessionFiles";
import { sliceParsedDoc } from "./splitSessionFile";

// Files of the conversation that are read on this computer alone.

export interface ReadOptions {
  onProgress?: (text: string) => void;
  /** False reads sizes and counts only. */
  needText?: boolean;
  /** False leaves out text recognition in a PDF. */
  ocrPdf?: boolean;
}

export interface FileParseFailure {
  code: string;
  message: string;
  /** What the user can do about it. */
  guidance?: string;
}

export interface LocalParse {
  route: FileRoute;
  doc?: ParsedDoc;
  failure?: FileParseFailure;
  /** Another task takes the file, or another form of it is needed; `message` says which. */
  deferred?: "import" | "exportPdf";
  message?: string;
}

type Reader = (file: File, options: ReadOptions) => Promise<ParsedDoc>;

const READERS: Readonly<Partial<Record<FileKind, Reader>>> = {
  pdf: async (file, options) => (await import("../../../documents/read/parsePdf")).parsePdf(file, options),
  word: async (file, options) => (await import("../../../documents/read/parseWord")).parseWord(file, options),
  psd: async (file, options) => (await import("../../../documents/read/parsePsd")).parsePsd(file, options),
  image: async (file, options) => (await import("../../../documents/read/parseImage")).parseImage(file, options),
};

/** Reads the file, or tells why not. Never fails. */
export async function parseSessionFileLocally(file: File, options: ReadOptions = {}): Promise<LocalParse> {
  const route = await routeIncomingFile(file);
  if (!route.ok) return { route, failure: route.failure };
  const { action, kind, guidance, label } = route;
  if (action === "import") return { route, deferred: action, message: guidance ?? "表格文件走旧账导入副驾" };
  if (action === "exportPdf") return { route, deferred: action, message: guidance ?? "请导出 PDF 后再上传" };
  if (kind === "pdf" && file.size > MAX_PDF_BYTES) {
    return { route, failure: { code: "oversize", message: `PDF 超过 ${inMegabytes(MAX_PDF_BYTES)}，请拆分后再上传` } };
  }
  const read = READERS[kind];
  if (!read) return { route, failure: { code: "unsupported", message: `暂不支持 ${label} 的解析` } };
  try {
    return { route, doc: await read(file, options) };
  } catch (error) {
    return { route, failure: toFileFailure(error) };
  }
}

function toFileFailure(error: unknown): FileParseFailure {
  if (error instanceof FileParseError) return { code: error.code, message: error.message, guidance: error.guidance };
  return {
    code: "parse_failed",
    message: `文件解析失败：${messageOf(error) || "未知原因"}`,
    guidance: "请确认文件没有损坏，或换一种格式（PDF / JPG / PNG / Word .docx）再试",
  };
}

/** The file as the conversation remembers it, read or with the reason why not. */
export async function parseToSessionFile(
  file: File,
  { group, ...options }: ReadOptions & { group?: string } = {},
): Promise<SessionFile> {
  const { doc, deferred, message, failure } = await parseSessionFileLocally(file, options);
  if (doc) return sessionFileFromDoc(file, doc, group);
  if (deferred) return failedSessionFile(file, message ?? "这类文件走别的处理链路", { status: "deferred", group });
  return failedSessionFile(file, failure?.message ?? "文件不能解析", { group });
}

/** Reads the item's file once more. It stays the same item, and a part of a file stays that part. */
export async function reparseSessionFile(item: SessionFile, options: ReadOptions = {}): Promise<SessionFile> {
  const { id, file, group, fields, splitPages, splitTables, sent } = item;
  if (!file) return { ...item, status: "failed", error: "本机没有这份文件了，请重新拖入" };
  const read = await parseToSessionFile(file, { ...options, group });
  const isPart = splitPages !== undefined || splitTables !== undefined;
  const part = isPart && read.doc && sliceParsedDoc(read.doc, { pages: splitPages, tables: splitTables });
  const again = part ? sessionFileFromDoc(file, part, group) : read;
  return { ...again, id, fields, sent, splitPages, splitTables };
}
