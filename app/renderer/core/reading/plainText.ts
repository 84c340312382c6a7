import { joinThousands } from "../basics/numerals";
import { toHalfWidth } from "../basics/texts";
import { fixTypos } from "../names/typo";

/** The text as it is read: in half width, without capital letters, usual mistypes and blanks within a number. */
export const plainText = (typed: string) => joinThousands(fixTypos(toHalfWidth(typed))).toLowerCase();
