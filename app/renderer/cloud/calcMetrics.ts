import { isPlainObject } from "../core/basics/values";
import { shopHistory } from "./shopHistory";

// How often the service agreed with the price calculator of this computer.

const QUOTE_CALC_METRICS_KEY_PREFIX = "velmora.quoteCalc.metrics.";

const RESULTS = ["ok", "version_mismatch", "total_mismatch", "failed"] as const;
export type QuoteCalcOutcome = (typeof RESULTS)[number];

interface CalcMetric {
  /** Milliseconds. */
  at: number;
  result: QuoteCalcOutcome;
}

const history = shopHistory(
  QUOTE_CALC_METRICS_KEY_PREFIX,
  (value): value is CalcMetric =>
    isPlainObject(value) && typeof value.at === "number" && RESULTS.some((result) => result === value.result),
);

export const recordQuoteCalcResult = (result: QuoteCalcOutcome) => history.append({ at: Date.now(), result });

export function summarizeQuoteCalcMetrics() {
  const results = history.entries().map(({ result }) => result);
  const count = (wanted: QuoteCalcOutcome) => results.filter((result) => result === wanted).length;
  const [versionMismatch, totalMismatch] = [count("version_mismatch"), count("total_mismatch")];
  return {
    total: results.length,
    ok: count("ok"),
    versionMismatch,
    totalMismatch,
    /** The service gave no verdict. */
    failed: count("failed"),
    mismatch: versionMismatch + totalMismatch,
  };
}
