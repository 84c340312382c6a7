import { summarizeQuoteCalcMetrics } from "../../cloud/calcMetrics";
import { summarizeExtractMetrics } from "../../cloud/extractMetrics";

// Whether reading orders and calculating prices work well enough in this shop.

/** The share of read orders that may need a correction. */
export const CORRECTION_RATE_TARGET = 0.15;

/** Yuan for a million tokens. */
const TOKEN_PRICES = { prompt: 1, completion: 2 };

/** The ways in which a document is read, in the order of the table. */
export const EXTRACT_CHANNEL_LABELS = {
  text: "PDF 文字层 / 文本",
  ocr: "本机 OCR",
  vision: "视觉模型",
  unknown: "未知",
} as const;

const shareOf = (part: number, whole: number) => (whole > 0 ? part / whole : 0);

export function summarizePilotMetrics() {
  const [extract, quote] = [summarizeExtractMetrics(), summarizeQuoteCalcMetrics()];
  const { promptTokens, completionTokens } = extract;
  const correctionRate = shareOf(extract.correctedDocs, extract.confirmTotal);
  const cost = promptTokens * TOKEN_PRICES.prompt + completionTokens * TOKEN_PRICES.completion;
  return {
    extract,
    quote,
    extractSuccessRate: shareOf(extract.extractOk, extract.extractTotal),
    correctionRate,
    quoteErrorRate: shareOf(quote.mismatch, quote.total),
    promptTokens,
    completionTokens,
    /** To a hundredth of a cent. */
    estimatedCostYuan: Math.round(cost / 100) / 10_000,
    correctionRateOk: correctionRate < CORRECTION_RATE_TARGET,
    quoteErrorOk: quote.mismatch === 0,
  };
}

/** 0.125 is "12.5%". */
export const formatRatioPercent = (ratio: number) => `${Math.round(ratio * 1000) / 10}%`;

export function formatElapsedMs(elapsedMs: number | null): string {
  if (elapsedMs === null) return "—";
  return elapsedMs >= 1000 ? `${(elapsedMs / 1000).toFixed(1)} 秒` : `${Math.round(elapsedMs)} 毫秒`;
}
