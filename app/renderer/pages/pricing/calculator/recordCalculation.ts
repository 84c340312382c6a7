import { type QuoteCalcOutcome, recordQuoteCalcResult } from "../../../cloud/calcMetrics";
import { CloudError } from "../../../cloud/cloudError";
import { logPriceCalculation } from "../../../cloud/serverOperations";
import { messageOf } from "../../../core/texts";
import { type Calculation, calculationLog } from "./calculation";

const REFUSALS = new Map<string, QuoteCalcOutcome>([
  ["book_version_mismatch", "version_mismatch"],
  ["total_mismatch", "total_mismatch"],
]);

const outcomeOf = (error: unknown) => (error instanceof CloudError && REFUSALS.get(error.code)) || "failed";

/**
 * Lets the service price the job again, as is due before it is handed on. Gives what to tell the user when the service
 * refuses the price or cannot be asked; nothing when it agrees.
 */
export async function recordCalculation(calculation: Calculation): Promise<string | undefined> {
  try {
    await logPriceCalculation(calculationLog(calculation));
  } catch (error) {
    recordQuoteCalcResult(outcomeOf(error));
    return `算价记录失败：${messageOf(error) || "请稍后重试"}`;
  }
  recordQuoteCalcResult("ok");
  return undefined;
}
