import { characterPairs, withoutBlanks } from "../../core/basics/texts";

/** The marks and blanks that make no difference between two names. */
const MARKS = /[\s（）()【】[\]，。！？、,.!?；;：:·\-_/\\"'“”‘’]/g;

/** The form in which names of documents and archives are compared. */
export const normalizeMatchText = (text: string | null | undefined) => (text ?? "").toLowerCase().replace(MARKS, "");

/** Without capital letters and blanks, but with the marks that tell sizes apart. */
export const compactText = (text: string) => withoutBlanks(text.toLowerCase());

/** How much of the shorter text's neighbouring characters both share, 0 to 1. */
export function bigramOverlap(a: string, b: string): number {
  const pairs = characterPairs(a);
  const shared = pairs.filter((pair) => b.includes(pair)).length;
  // Most of thousands of records share nothing: the rest is for the few that do.
  if (shared === 0) return 0;
  const others = new Set(characterPairs(b));
  // A text that repeats itself would otherwise be more than equal.
  return Math.min(1, shared / Math.min(pairs.length, others.size));
}

export const percent = (share: number) => `${Math.round(share * 100)}%`;
