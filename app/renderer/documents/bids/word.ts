import type { Quote } from "../../core/records/quote";
import type { Settings } from "../../core/records/settings";
import { sanitizeFileName, saveOrShareFile } from "../../local/files";
import type { BidDoc } from "./bidDoc";
import { type BidContractInput, buildContractDoc } from "./contractPages";
import { type BidPackageDocInput, buildBidPackageDoc, buildQuotesDoc } from "./packageDoc";

// Bidding documents as Word files, so that a customer can still change the wording; what is sealed is the PDF. Each of these
// gives the number of pages, or null when the user chose not to save the file.

interface QuotesInput {
  quotes: readonly Quote[];
  settings: Settings;
  /** Without its ending. */
  filename: string;
}

export const exportBidPackageDocx = (input: BidPackageDocInput) => saveBidDocDocx(buildBidPackageDoc(input));

export const exportBidQuotesDocx = ({ quotes, settings, filename }: QuotesInput) =>
  saveBidDocDocx(buildQuotesDoc(quotes, settings, filename));

export const exportContractDocx = (input: BidContractInput) => saveBidDocDocx(buildContractDoc(input));

export async function saveBidDocDocx(doc: BidDoc): Promise<number | null> {
  if (doc.pages.length === 0) throw new Error("没有可导出的页面");
  // The library is large, and few shops need it.
  const { writeBidDoc } = await import("./wordFile");
  const { file, sheetCount } = await writeBidDoc(doc);
  return (await saveOrShareFile(file, sanitizeFileName(`${doc.filename}.docx`))) ? sheetCount : null;
}
