import { foldName } from "../../../core/basics/texts";

// Names on bills and payments, compared with those of customers and suppliers.

/** Whether two names mean the same party: 2 for the same name, 1 when one is part of the other. */
export function sameParty(one: string, other: string): 0 | 1 | 2 {
  const [first, second] = [foldName(one), foldName(other)];
  if (!first || !second) return 0;
  if (first === second) return 2;
  // A single character, what is left of a masked name, lies in many.
  const [shorter = "", longer = ""] = [first, second].sort((a, b) => a.length - b.length);
  return shorter.length > 1 && longer.includes(shorter) ? 1 : 0;
}
