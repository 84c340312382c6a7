import { type Can, type ShownSums, shownSums, showsField } from "../core/figureRights";
import { hasPrivacyPin, isPrivacyRevealed } from "../ui/privacy";

interface Reader {
  can: Can;
  isOwner: boolean;
}

/** Staff read profits only where the owner has uncovered them on this computer, whatever their rights. */
export const readsProfits = ({ can, isOwner }: Reader) => shownSums(can).profit && (isOwner || isPrivacyRevealed());

/** What an export of this user tells: what the pages cover stays out of it, too. */
export const readableSums = (reader: Reader): ShownSums => ({
  ...shownSums(reader.can),
  // Without a view password a click of the owner uncovers them, and so does their export.
  profit: readsProfits(reader) && (isPrivacyRevealed() || !hasPrivacyPin()),
});

export interface CreditRights {
  /** How much the customer owes. */
  debt: boolean;
  /** How much they may owe at most. */
  limit: boolean;
}

/** What whoever enters an order may know of a customer's credit. That it does not suffice is told to everybody. */
export function readsCredit({ can }: Pick<Reader, "can">): CreditRights {
  const limit = showsField("customer", "creditLimit", can);
  return { debt: limit || shownSums(can).unpaid, limit };
}
