import { drawPdfPage, openPdf, releasePdf } from "./pdfDocument";

/** Old scans of large sheets would fill the memory. A4 and A3 stay below it at the usual scale. */
const LONGEST_SIDE = 2400;

/** The first pages of a scanned PDF as PNG pictures, for text recognition. */
export async function renderPdfPages(file: Blob, { maxPages = 3, scale = 2 } = {}): Promise<Blob[]> {
  try {
    const pdf = await openPdf(file);
    const pictures: Blob[] = [];
    for (let number = 1; number <= Math.min(pdf.numPages, maxPages); number++) {
      const page = await pdf.getPage(number);
      const { width, height } = page.getViewport({ scale: 1 });
      const ownScale = Math.min(scale, (LONGEST_SIDE - 1) / Math.max(width, height));
      const canvas = document.createElement("canvas");
      canvas.width = Math.ceil(width * ownScale);
      canvas.height = Math.ceil(height * ownScale);
      const context = canvas.getContext("2d");
      if (!context) throw new Error("无法创建画布，无法把扫描页转成图片");
      await drawPdfPage(page, context, ownScale);
      const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
      if (!picture) throw new Error("扫描页转图片失败");
      pictures.push(picture);
      page.cleanup();
    }
    return pictures;
  } finally {
    releasePdf(file);
  }
}
