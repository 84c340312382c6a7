import { rolesIn } from "../../../core/reading/learnt/roles";
import { type Piece, textOf } from "../../../core/reading/pieces";

/** Whom the sentence names as paid, and not as company: 跟老王一起买的. Empty for nobody. */
export function findPayee(pieces: readonly Piece[]): string {
  const text = textOf(pieces);
  const paid = rolesIn(pieces).find(
    (part) =>
      part.role === "who" && part.text.trim().length > 1 && !/^一[起块]/.test(text.slice(part.at + part.text.length)),
  );
  return paid?.text.trim().toUpperCase() ?? "";
}
