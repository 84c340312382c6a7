import {
  type DesignFile,
  type DesignFileLine,
  type DesignFileType,
  toConfirmed,
} from "../../../documents/read/designFiles";
import type { ImageReport } from "../../../documents/read/imageInspect";
import type { PdfReport } from "../../../documents/read/pdfInspect";
import { scanPdfPageSizes } from "../../../documents/read/pdfPageSizes";
import { fileExtension } from "../../../local/files";

// A file as the lines of an order: one for each size of its pages.

const factsOf = (file: File) => ({ file, name: file.name, format: fileExtension(file.name) });

/** Trouble with the pages' sizes becomes a note of the report; the whole file then counts as its first page. */
export async function pdfFileRows(
  file: File,
  report: PdfReport,
  onProgress: (text: string) => void,
): Promise<DesignFileLine[]> {
  const { widthMm, heightMm, pages: totalPages } = report;
  const facts = { ...factsOf(file), kind: "pdf", totalPages } as const;
  const whole: DesignFile = { ...facts, widthMm, heightMm, pages: totalPages, pageNo: 1 };
  try {
    const tell = (page: number, pages: number) => onProgress(`正在按尺寸拆行：第 ${page}/${pages} 页…`);
    const { groups } = await scanPdfPageSizes(file, tell);
    const parts = groups.map(
      ({ widthMm, heightMm, pages, firstPage }): DesignFile => ({
        ...facts,
        widthMm,
        heightMm,
        pages,
        pageNo: firstPage,
      }),
    );
    return (parts.length > 0 ? parts : [whole]).map((part) => toConfirmed(part));
  } catch {
    report.notes.push("按尺寸拆行失败，开单草稿按第一页尺寸计算");
    return [toConfirmed(whole)];
  }
}

export function imageFileRow(file: File, report: ImageReport, seenType?: DesignFileType): DesignFileLine {
  const { widthPx, heightPx, dpi, widthMm, heightMm, pages = 1 } = report;
  return toConfirmed({ ...factsOf(file), kind: "image", widthPx, heightPx, dpi, widthMm, heightMm, pages }, seenType);
}

/** "594×841mm" */
export const rowSizeText = ({ sizeText }: Pick<DesignFileLine, "sizeText">) => sizeText.replace("*", "×");

/** The paper's name, else its size; empty for a file without a size. */
export const rowSize = (row: Pick<DesignFileLine, "sizeLabel" | "sizeText">) => row.sizeLabel || rowSizeText(row);

export interface SizeGroup {
  label: string;
  pages: number;
}

export function sizeGroupsOf(rows: readonly DesignFileLine[]): SizeGroup[] {
  const groups = new Map<string, SizeGroup>();
  for (const row of rows) {
    const label = rowSize(row);
    if (!label) continue;
    const group = groups.get(label);
    if (group) group.pages += row.pages;
    else groups.set(label, { label, pages: row.pages });
  }
  return [...groups.values()];
}
