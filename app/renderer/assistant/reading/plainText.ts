import { fixTypos } from "../../core/names/typo";
import { joinThousands } from "../../core/numerals";
import { toHalfWidth } from "../../core/texts";

/** The text as it is read: in half width, without capital letters, usual mistypes and blanks within a number. */
export const plainText = (typed: string) => joinThousands(fixTypos(toHalfWidth(typed))).toLowerCase();
