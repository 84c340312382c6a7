// The papers of a tender package, without the page that offers them.
import "../../app/renderer/ui/styles.css";
import type { BidPackageDocInput } from "../../app/renderer/documents/bids/packageDoc";
import { exportBidPackagePdf } from "../../app/renderer/documents/bids/pdf";
import { quoteLayoutMeta } from "../../app/renderer/pages/quotes/layouts/layouts";
import { QuotePaper } from "../../app/renderer/pages/quotes/layouts/QuotePaper";

export { withWatermark } from "../../app/renderer/documents/bids/watermark";
export { exportBidPackageDocx } from "../../app/renderer/documents/bids/word";

/**
 * A function cannot be passed through page.evaluate, so the test hands over plain data and
 * `drawQuote` is added here, inside the window.
 */
export const exportPackage = (input: BidPackageDocInput) =>
  exportBidPackagePdf({
    ...input,
    // Layout and image map are fixed, so what is drawn varies only with the quote and the settings
    // of the input.
    drawQuote: (quote) => (
      <QuotePaper layout={quoteLayoutMeta("classic")} quote={quote} settings={input.settings} imgMap={{}} />
    ),
  });
