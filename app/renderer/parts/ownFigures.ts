import type { CapKey } from "../core/vocabulary";
import { isPrivacyRevealed } from "../ui/privacy";

interface Reader {
  can: (cap: CapKey) => boolean;
  isOwner: boolean;
}

/** Staff read profits only where the owner has uncovered them on this computer, whatever their rights. */
export const readsProfits = ({ can, isOwner }: Reader) => can("viewProfit") && (isOwner || isPrivacyRevealed());

/** Whether the user may know how much a customer owes and may owe at most. */
export const readsCredit = ({ can }: Pick<Reader, "can">) => can("viewProfit") || can("viewReceivables");

/** Whether an export of this user tells costs, commissions and profits: what the pages cover stays out of it, too. */
export const exportedFigures = (reader: Reader) =>
  [reader.can("viewCost"), reader.can("viewPerformance"), readsProfits(reader)] as const;
