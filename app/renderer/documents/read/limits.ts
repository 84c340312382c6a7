// How much of a customer's file is read, for the readers and for whoever hands files to them.

export const BYTES_PER_MB = 1024 * 1024;

/** The largest file of each kind that is read; one of exactly this size still is. */
export const MAX_BYTES_BY_KIND = {
  pdf: 150 * BYTES_PER_MB,
  image: 20 * BYTES_PER_MB,
  word: 30 * BYTES_PER_MB,
  psd: 50 * BYTES_PER_MB,
  sheet: 30 * BYTES_PER_MB,
} as const;

/** Said of a small file that unpacks to more than the memory holds. */
export const TOO_MUCH = "内容太多，请拆分后再上传";

/** A number of bytes as the messages name it. */
export const inMegabytes = (bytes: number) => `${Math.round(bytes / BYTES_PER_MB)}MB`;

export const PDF_OVERSIZE_MESSAGE =
  "文件超过 150MB，拖图开单不处理。请拆分/压缩后重试，或只发关键页（封面/报价页/盖章页），也可以手工开单。";

export const PDF_SIZE_SCAN_NORMAL_PAGES = 300;
export const PDF_SIZE_SCAN_LARGE_PAGES = 50;
export const PDF_TEXT_MAX_PAGES = 20;
export const PDF_TEXT_MAX_CHARS = 30_000;
/** Pages that text recognition reads. */
export const PDF_OCR_MAX_PAGES = 3;
/** A longer PDF gets no text recognition at all. */
export const PDF_OCR_TOTAL_PAGE_LIMIT = 10;
/** A PDF with a longer side gets no text recognition. */
export const PDF_OCR_MAX_PAGE_MM = 500;
/** Pages that may go to the service as pictures. */
export const PDF_VISION_MAX_PAGES = 1;

export const largeFileModeNote = () =>
  `大文件模式：页尺寸只读前 ${PDF_SIZE_SCAN_LARGE_PAGES} 页、文字层最多前 ${PDF_TEXT_MAX_PAGES} 页 / ` +
  `${PDF_TEXT_MAX_CHARS} 字、OCR 最多前 ${PDF_OCR_MAX_PAGES} 页；未做全页 OCR。`;
