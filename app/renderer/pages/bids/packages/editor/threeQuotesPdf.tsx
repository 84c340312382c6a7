import { todayDate } from "../../../../core/basics/dates";
import { trimmed } from "../../../../core/basics/texts";
import type { BidPackage } from "../../../../core/records/bids";
import type { Quote } from "../../../../core/records/quote";
import type { Settings } from "../../../../core/records/settings";
import { exportElementsOffScreen } from "../../../../documents/bids/pdf";
import { exportPagesPdf } from "../../../../documents/exportPdf";
import { quoteLayoutMeta } from "../../../quotes/layouts/layouts";
import { QuotePaper } from "../../../quotes/layouts/QuotePaper";

interface ThreeQuotes {
  /** In the order of their slots. */
  quotes: readonly Quote[];
  settings: Settings;
  /** Without its ending. */
  filename: string;
}

/** Draws a firm's quote as the papers of a package hold it: all in the same layout, without pictures. */
export const drawSlotQuote = (settings: Settings) => (quote: Quote) => (
  <QuotePaper layout={quoteLayoutMeta("classic")} quote={quote} settings={settings} imgMap={{}} />
);

/** The quotes in one file, each on its own sheet. Gives their number, or null when the user chose not to save it. */
export function exportThreeQuotesPdf({ quotes, settings, filename }: ThreeQuotes): Promise<number | null> {
  if (quotes.length === 0) throw new Error("没有可导出的报价单");
  return exportElementsOffScreen(
    quotes.map(drawSlotQuote(settings)),
    () => "报价页面板没渲染完整，请重试",
    async (papers) => (await exportPagesPdf(papers, `${filename}.pdf`)) && papers.length,
  );
}

export const threeQuotesFileName = ({ projectName, bidDate }: Pick<BidPackage, "projectName" | "bidDate">) =>
  `${trimmed(projectName) || "三方报价"}-三家报价-${bidDate || todayDate()}`;
