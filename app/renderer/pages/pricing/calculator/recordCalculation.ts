import { type QuoteCalcOutcome, recordQuoteCalcResult } from "../../../cloud/calcMetrics";
import { CloudError } from "../../../cloud/cloudError";
import { logPriceCalculation } from "../../../cloud/serverOperations";
import { messageOf } from "../../../core/basics/texts";
import { type Calculation, calculationLog } from "./calculation";

const REFUSALS = new Map<string, QuoteCalcOutcome>([
  ["book_version_mismatch", "version_mismatch"],
  ["total_mismatch", "total_mismatch"],
]);

const outcomeOf = (error: unknown) => (error instanceof CloudError && REFUSALS.get(error.code)) || "failed";

/** Why a price may not be handed on. */
export interface RefusedPrice {
  /** For the user. */
  message: string;
  /** The shop has published another price book since this one was read. */
  isOutdated: boolean;
}

/**
 * Lets the service price the job again, as is due before it is handed on. Nothing comes back when it agrees; it may also
 * be out of reach.
 */
export async function recordCalculation(calculation: Calculation): Promise<RefusedPrice | undefined> {
  try {
    await logPriceCalculation(calculationLog(calculation));
  } catch (error) {
    const outcome = outcomeOf(error);
    recordQuoteCalcResult(outcome);
    const message = `算价记录失败：${messageOf(error) || "请稍后重试"}`;
    return { message, isOutdated: outcome === "version_mismatch" };
  }
  recordQuoteCalcResult("ok");
  return undefined;
}
