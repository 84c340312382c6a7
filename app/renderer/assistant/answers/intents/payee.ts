import { rolesIn } from "../../../core/reading/learnt/roles";
import { type Piece, textOf } from "../../../core/reading/pieces";

/** 跟老王一起买的 and 给晨光送货打车花了28 name somebody, and pay him nothing. */
const IS_BESIDE = /^(?:一[起块]|[送寄买订叫])/;

/** Whom the sentence names as paid; empty for nobody. */
export function findPayee(pieces: readonly Piece[]): string {
  const text = textOf(pieces);
  const paid = rolesIn(pieces).find(
    (part) =>
      part.role === "who" && part.text.trim().length > 1 && !IS_BESIDE.test(text.slice(part.at + part.text.length)),
  );
  return paid?.text.trim().toUpperCase() ?? "";
}
