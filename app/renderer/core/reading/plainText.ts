import { joinThousands } from "../basics/numerals";
import { toHalfWidth } from "../basics/texts";
import { fixTypos } from "../names/typo";

/** 加 油 and 两 盒: single characters stand alone only where somebody speaks slowly. */
const LOOSE_CHARACTERS = /(?<=(?:^|[\s\d,，。])[\u4e00-\u9fa5])\s(?=[\u4e00-\u9fa5](?:[\s\d]|$))/g;

/** The text as it is read: in half width, without capital letters, usual mistypes and blanks within a number. */
export const plainText = (typed: string) =>
  joinThousands(fixTypos(toHalfWidth(typed)))
    .replace(LOOSE_CHARACTERS, "")
    .toLowerCase();
