import { roundQty } from "../../core/basics/numbers";
import { fileExtension } from "../../local/files";
import { inMegabytes } from "./limits";
import { exprFromMm, mmFromPoints, mmFromPx, sizeLabelOf, sizeTextFromMm } from "./paperSizes";
import { isProtectedPdf, openPdf, releasePdf } from "./pdfDocument";
import { readFarTiffSize, readPictureSize } from "./pictureHeaders";
import { reasonOf } from "./reasonOf";

// What a customer's design file is, and how it becomes a line of an order.

/** A design file as it was measured. Where the size is missing, `reason` says why. */
export interface DesignFile {
  file: File;
  name: string;
  /** The ending of the name, such as "pdf". */
  format: string;
  kind: "image" | "pdf" | "unsupported";
  pages?: number;
  totalPages?: number;
  /** The page whose size is given. */
  pageNo?: number;
  widthMm?: number;
  heightMm?: number;
  widthPx?: number;
  heightPx?: number;
  dpi?: number;
  reason?: string;
}

export type DesignFileType = "report" | "image" | "poster" | "drawing";

export const DESIGN_FILE_TYPE_OPTIONS: readonly { value: DesignFileType; label: string; hint: string }[] = [
  { value: "report", label: "报告册", hint: "按页：数量 = 页数 × 份数" },
  { value: "image", label: "图片", hint: "按张：数量 = 份数" },
  { value: "poster", label: "海报", hint: "按面积：数量 = 单页面积 × 份数" },
  { value: "drawing", label: "图纸", hint: "按面积：数量 = 单页面积 × 页数" },
];

/** The first type with one of its words in the file's name. */
const FILE_TYPE_KEYWORDS: readonly [type: DesignFileType, words: RegExp][] = [
  ["poster", /海报|展板|展架|易拉宝|门型|背景板|背板|喷绘|写真|灯箱|吊旗/],
  ["drawing", /图纸|蓝图|施工图|平面图|立面图|剖面图|大样|节点|结构图|[建结水电暖]施(?!工)|水电|暖通|建筑|竣工|CAD/i],
  ["report", /投标|标书|报告|方案|画册|手册|说明书|概算|预算|可研|设计说明|合同|总结|招标/],
  ["image", /图片|照片|截图|营业执照|分镜|扫描|证件|身份证/],
];

const LARGE_FORMAT_MM = 420;
const MAX_DESIGN_PDF_BYTES = 120 * 1024 * 1024;
const HEADER_BYTES = 1024 * 1024;

const PICTURE_ENDINGS = ["png", "jpg", "jpeg", "tif", "tiff"];

/** Measures a file without drawing it. Never fails. A PDF stays open: its caller releases it with `releasePdf`. */
export async function parseDesignFile(file: File): Promise<DesignFile> {
  const format = fileExtension(file.name);
  const facts = { file, name: file.name, format };
  if (PICTURE_ENDINGS.includes(format)) return { ...facts, kind: "image", ...(await measurePicture(file)) };
  if (format === "pdf") return { ...facts, kind: "pdf", ...(await measurePdf(file)) };
  return {
    ...facts,
    kind: "unsupported",
    reason: `暂不支持 .${format || "未知"} 格式，本期只认 PDF / JPG / PNG / TIF`,
  };
}

async function measurePdf(file: File): Promise<Partial<DesignFile>> {
  if (file.size > MAX_DESIGN_PDF_BYTES) {
    return { pages: 0, reason: `PDF 超过 ${inMegabytes(MAX_DESIGN_PDF_BYTES)}，为避免卡死没有解析，请手工填写` };
  }
  try {
    const document = await openPdf(file);
    const pages = { pages: document.numPages, totalPages: document.numPages, pageNo: 1 };
    const { width, height } = (await document.getPage(1)).getViewport({ scale: 1 });
    if (!(width > 0 && height > 0)) return { ...pages, reason: "PDF 里读不出页面尺寸，请手工填写" };
    return { ...pages, widthMm: roundQty(mmFromPoints(width)), heightMm: roundQty(mmFromPoints(height)) };
  } catch (error) {
    releasePdf(file);
    const reason = isProtectedPdf(error)
      ? "这份 PDF 有密码保护，打不开；请让客户去掉密码后重发"
      : `PDF 解析失败（${reasonOf(error, "文件可能已损坏")}）`;
    return { pages: 0, reason };
  }
}

async function measurePicture(file: File): Promise<Partial<DesignFile>> {
  const bytes = await file
    .slice(0, HEADER_BYTES)
    .arrayBuffer()
    .then(
      (buffer) => new Uint8Array(buffer),
      () => undefined,
    );
  if (!bytes) return { reason: "读取文件失败（文件可能已被移动或没有读取权限）" };
  const size = readPictureSize(bytes, bytes.length) ?? (await readFarTiffSize(file).catch(() => undefined));
  if (!size) return { reason: "读不出这个文件的尺寸信息（文件可能不完整或已损坏）" };
  const { width: widthPx, height: heightPx, dpi } = size;
  return { widthPx, heightPx, pages: 1, ...(dpi && resolved({ widthPx, heightPx }, dpi)) };
}

function resolved({ widthPx, heightPx }: Pick<DesignFile, "widthPx" | "heightPx">, dpi: number) {
  const isKnown = dpi && widthPx && heightPx;
  return {
    dpi,
    widthMm: isKnown ? mmFromPx(widthPx, dpi) : undefined,
    heightMm: isKnown ? mmFromPx(heightPx, dpi) : undefined,
  };
}

/** The file at a resolution that the user knows; a picture's size in mm follows from it. */
export const withDpi = (file: DesignFile, dpi: number): DesignFile => ({
  ...file,
  ...(file.kind === "image" ? resolved(file, dpi) : { dpi }),
});

export const designFileTypeLabel = (type?: string) =>
  DESIGN_FILE_TYPE_OPTIONS.find(({ value }) => value === type)?.label ?? "报告册";

type NamedFile = Pick<DesignFile, "name" | "widthMm" | "heightMm"> & { kind?: string };

/** What kind of print job the file is, by its name, else by its size. */
export function guessFileType({ kind, name, widthMm = 0, heightMm = 0 }: NamedFile): DesignFileType {
  if (kind === "image") return "image";
  const named = FILE_TYPE_KEYWORDS.find(([, words]) => words.test(name));
  if (named) return named[0];
  // Whole mm: a PDF gives the sides of A2 as 419.9996 mm.
  return Math.round(Math.min(widthMm, heightMm)) >= LARGE_FORMAT_MM ? "drawing" : "report";
}

/** A design file proposed as a line of an order. */
export interface DesignFileLine extends Pick<DesignFile, "file" | "name" | "format" | "widthMm" | "heightMm"> {
  sizeText: string;
  sizeLabel: string;
  pages: number;
  totalPages: number;
  fileType: DesignFileType;
  fileTypeLabel: string;
  unit: "张" | "平方米";
  copies: number;
  /** The quantity of one copy. */
  qtyExpr: string;
}

export function toConfirmed(measured: DesignFile | DesignFileLine, type?: DesignFileType): DesignFileLine {
  const { file, name, format, widthMm, heightMm } = measured;
  const fileType = type ?? ("fileType" in measured ? measured.fileType : guessFileType(measured));
  const pages = measured.pages || 1;
  const area = fileType === "poster" || fileType === "drawing" ? exprFromMm(widthMm, heightMm) : "";
  return {
    file,
    name,
    format,
    sizeText: sizeTextFromMm(widthMm, heightMm),
    widthMm,
    heightMm,
    sizeLabel: sizeLabelOf(widthMm, heightMm),
    pages,
    totalPages: measured.totalPages || pages,
    fileType,
    fileTypeLabel: designFileTypeLabel(fileType),
    unit: area ? "平方米" : "张",
    copies: fileType === "drawing" ? pages : 1,
    // Scans and photographs in one file are a sheet each.
    qtyExpr: area || (fileType === "report" || fileType === "image" ? String(pages) : "1"),
  };
}
