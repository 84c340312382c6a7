import { joinThousands } from "../basics/numerals";
import { toHalfWidth } from "../basics/texts";
import { fixTypos } from "../names/typo";

/** 加 油 and 两 盒: single characters stand alone only where somebody speaks slowly. */
const LOOSE_CHARACTERS = /(?<=(?:^|[\s\d,，。])[\u4e00-\u9fa5])\s(?=[\u4e00-\u9fa5](?:[\s\d]|$))/g;

/** 138 0001 0009 */
const PHONE_IN_GROUPS = /(?<!\d)(1\d{2})[\s-](\d{4})[\s-](\d{4})(?!\d)/g;

/** The text as it is read: in half width, without capital letters, usual mistypes and blanks within a number. */
export const plainText = (typed: string) =>
  joinThousands(fixTypos(toHalfWidth(typed)))
    .replace(LOOSE_CHARACTERS, "")
    .replace(PHONE_IN_GROUPS, "$1$2$3")
    .toLowerCase();
