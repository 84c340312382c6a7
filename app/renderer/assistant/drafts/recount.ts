import { NUMERAL, readNumeral } from "../../core/numerals";
import type { Product } from "../../core/records/product";
import { matchesWord, nameOfPrint } from "./draftProducts";
import { findThings, ORDER_CRAFT_WORDS, ORDER_MATERIAL_WORDS } from "./orderText";
import { findQuoteWantedWords } from "./quoteText";

// "彩打改成200张": another number of pieces for a line of the last draft.

const RECOUNT = new RegExp(
  String.raw`(?:数量|[改换调变]成|改为|[改换调]到)[^\d，。]{0,4}?${NUMERAL}\s*([张份本块个条套面盒]?)(?!\s*[元钱日号点月天折平米㎡%厘毫])`,
);

/** Another value of something else: 售价改成85, 刚才那笔房租改成3600. */
const OTHER_VALUE = /[价钱元折费租]|成本|库存|电话|规格|尺寸|预算|[宽高长厚]|[这那]笔|[交日]期|时间/;
/** Without a name only these words may stand before the number. */
const NAMELESS = /^\s*(?:那?就?把?|不对[，,]?)\s*(?:数量|份数|张数)?\s*(?:[改换调变][成到]|改为)/;

/** Which line is to count how many; null when the text names no number, or not for which of them. */
export function findRecount(
  text: string,
  lines: readonly Pick<Product, "name" | "category" | "unit">[],
): { place: number; count: number } | null {
  const [, numeral = "", unit = ""] = RECOUNT.exec(text) ?? [];
  const count = readNumeral(numeral);
  if (!count || !Number.isInteger(count) || OTHER_VALUE.test(text)) return null;
  const said = [...findQuoteWantedWords(text), ...findThings(text, [...ORDER_MATERIAL_WORDS, ...ORDER_CRAFT_WORDS])];
  const words = said.map((word) => nameOfPrint(word, lines));
  const isMeant = (line: (typeof lines)[number]) =>
    words.length > 0
      ? words.some((word) => matchesWord(word, line))
      : !unit || lines.length === 1 || line.unit === unit;
  if (words.length === 0 && !NAMELESS.test(text)) return null;
  const places = lines.flatMap((line, place) => (isMeant(line) ? [place] : []));
  const [place] = places;
  return place !== undefined && places.length === 1 ? { place, count } : null;
}
