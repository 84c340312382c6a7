import { inMegabytes, MAX_BYTES_BY_KIND, PDF_OVERSIZE_MESSAGE } from "../documents/read/limits";
import { fileExtension } from "../local/files";
import { checkFileSignature, type FileKind, fileKindLabel, fileKindOf, HEAD_BYTES } from "./fileKinds";
import { IMAGE_OVERSIZE_MESSAGE } from "./sizeGate";

// Every file of a customer passes here first: it is refused with a reason, or told its way.

export type RouteFailureCode = "unsupported" | "empty" | "legacy" | "oversize" | "invalid" | "mismatch";

interface RoutedFile {
  kind: FileKind | "unsupported";
  /** The name's own, also where the kind came from the MIME type. */
  ext: string;
  mime: string;
  bytes: number;
  label: string;
  guidance?: string;
}

export type FileAction = "askFile" | "import" | "exportPdf" | "parseWord" | "parsePsd";

export type FileRoute =
  | (RoutedFile & { ok: true; kind: FileKind; action: FileAction; failure?: undefined })
  | (RoutedFile & {
      ok: false;
      action: "reject";
      failure: { code: RouteFailureCode; message: string; guidance?: string };
    });

const ACTIONS: Readonly<Record<FileKind, { action: FileAction; guidance?: string }>> = {
  pdf: { action: "askFile" },
  image: { action: "askFile" },
  sheet: { action: "import", guidance: "表格文件走旧账导入副驾" },
  dwg: { action: "exportPdf", guidance: "DWG / DXF 暂不直接解析；请在 CAD 里导出 PDF 后再上传" },
  word: { action: "parseWord" },
  psd: { action: "parsePsd" },
};

const OVERSIZE_GUIDANCE: Partial<Record<FileKind, string>> = {
  psd: "请在 Photoshop 里导出 JPG / PDF，或把 PSD 控制在 50MB 以内",
  pdf: "请拆分/压缩后重试，或只发关键页（封面/报价页/盖章页），也可以手工开单。",
  image: "请先压缩或截图后再试，也可以手工开单。",
};

const SIGNATURE_GUIDANCE = {
  legacy: "在 Word 里另存为 .docx，或打印成 PDF",
  mismatch: "请确认文件没有被改名，或重新导出后再试",
};

const largestOf = (kind: FileKind) => (kind === "dwg" ? Number.POSITIVE_INFINITY : MAX_BYTES_BY_KIND[kind]);

function oversizeMessage(kind: FileKind, label: string): string {
  if (kind === "pdf") return PDF_OVERSIZE_MESSAGE;
  if (kind === "image") return IMAGE_OVERSIZE_MESSAGE;
  return `${label} 超过 ${inMegabytes(largestOf(kind))}，请压缩或拆分后再上传`;
}

/** Decides what becomes of a file, by its first bytes at the most. Never fails. */
export async function routeIncomingFile(file: File): Promise<FileRoute> {
  const ext = fileExtension(file.name);
  const kind = fileKindOf(ext, file.type);
  const label = fileKindLabel(kind ?? "");
  const routed = { kind: kind ?? "unsupported", ext, mime: file.type || "未知", bytes: file.size, label } as const;
  const reject = (code: RouteFailureCode, message: string, guidance?: string): FileRoute => {
    const hint = guidance && { guidance };
    return { ...routed, ok: false, action: "reject", failure: { code, message, ...hint }, ...hint };
  };

  if (!kind) {
    return reject(
      "unsupported",
      `暂不支持 .${ext || "未知"} 文件；当前支持 PDF、JPG/PNG、Word .docx、PSD（≤50MB）、Excel 表格；DWG / DXF 请导出 PDF`,
      "请换用 PDF / JPG / PNG / Word .docx，或把 DWG 导出 PDF 后再上传",
    );
  }
  if (file.size === 0) return reject("empty", "文件是空的，读不出内容");
  if (ext === "doc" || ext === "docm") {
    const message = "旧版 .doc / .docm 暂不支持表格解析；请另存为 .docx 或 PDF 后再上传";
    return reject("legacy", message, SIGNATURE_GUIDANCE.legacy);
  }
  if (file.size > largestOf(kind)) return reject("oversize", oversizeMessage(kind, label), OVERSIZE_GUIDANCE[kind]);

  const head = await readFileHead(file);
  if (!head) return reject("invalid", "读不出文件头，文件可能已损坏或没有读取权限", "请重新保存 / 导出后再试");
  const finding = checkFileSignature(kind, ext, head, label);
  if (finding) return reject(finding.code, finding.message, SIGNATURE_GUIDANCE[finding.code]);
  return { ...routed, kind, ok: true, ...ACTIONS[kind] };
}

/** Nothing when the file cannot be read, such as one on a stick that was pulled out. */
async function readFileHead(file: Blob): Promise<Uint8Array | undefined> {
  try {
    return new Uint8Array(await file.slice(0, HEAD_BYTES).arrayBuffer());
  } catch {
    return undefined;
  }
}
