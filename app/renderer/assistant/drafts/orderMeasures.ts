import { joinThousands, NUMERAL, readNumeral } from "../../core/numerals";
import type { Product } from "../../core/records/product";
import { matchesWord } from "./draftProducts";
import { findDraftWords } from "./draftText";
import { type ParsedOrderText, parseAreaQty, parseCopies, parseSizeText } from "./orderText";

// How large and how many: a sentence that orders several things measures each of them by itself.

export interface Measures extends Pick<ParsedOrderText, "dims" | "areaQty" | "copies"> {
  /** In metres, of what is sold by length. */
  length: number | null;
}

type MeasuredProduct = Pick<Product, "name" | "category" | "unit">;

export const isSoldByArea = ({ unit }: { unit: string }) => /平|㎡/.test(unit);
export const isSoldByLength = ({ unit }: { unit: string }) => unit.trim() === "米";

const LENGTH = new RegExp(String.raw`${NUMERAL}\s*(?:米|m(?![m\d²]))(?!\s*[宽高])`, "i");

function parseLength(text: string, [size]: ParsedOrderText["dims"]): number | null {
  if (size) return Math.max(...size.expr.split("*").map(Number));
  return readNumeral(LENGTH.exec(text)?.[1] ?? "") || null;
}

const BETWEEN_THINGS = /[，,；;。、\n]|和|以及|还有|另外|再加|外加/;

const USUAL_UNIT = /^[张块个份本批]$/;
const EVERY_NUMERAL = new RegExp(NUMERAL, "gi");

/** How many there are; by the product's unit where that is none of the usual ones: 名片5盒. */
function countOf(text: string, product: MeasuredProduct): number | null {
  const unit = product.unit.trim();
  if (!unit || isSoldByArea(product) || isSoldByLength(product)) return parseCopies(text);
  const joined = joinThousands(text);
  for (const { 0: numeral, index } of joined.matchAll(EVERY_NUMERAL)) {
    const isCounted = joined
      .slice(index + numeral.length)
      .trimStart()
      .startsWith(unit);
    const count = isCounted && !USUAL_UNIT.test(unit) ? readNumeral(numeral) : undefined;
    if (count && Number.isInteger(count)) return count;
  }
  return parseCopies(text);
}

/** What the sentence says of this product; of the whole order where it says nothing of it alone. */
export function measuresOf(product: MeasuredProduct, parsed: ParsedOrderText): Measures {
  const { question, materials, crafts, dims, areaQty } = parsed;
  const copies = countOf(question, product) ?? parsed.copies;
  const whole = { dims, areaQty, copies, length: parseLength(question, dims) };
  const clauses = joinThousands(question).split(BETWEEN_THINGS);
  const things = [...materials, ...crafts];
  const names = (text: string, words: readonly string[]) => findDraftWords(text, words).length > 0;

  // Each part names one thing, and goes on until the next one is named.
  const parts: string[] = [];
  for (const clause of clauses) {
    const last = parts.at(-1);
    if (last === undefined || (names(clause, things) && names(last, things))) parts.push(clause);
    else parts[parts.length - 1] = `${last}，${clause}`;
  }
  const own = things.filter((word) => matchesWord(word, product));
  const part = parts.find((text) => names(text, own));
  if (parts.length < 2 || part === undefined) return whole;

  const size = parseSizeText(part);
  const said = { dims: size ? [size] : [], areaQty: parseAreaQty(part), copies: countOf(part, product) };
  const length = parseLength(part, said.dims);
  if (!size && said.areaQty === null && said.copies === null && length === null) return whole;
  // "一张KT板和两张写真布，60×90cm": a size that stands alone is that of all.
  const isShared = clauses.some((clause) => !names(clause, materials) && parseSizeText(clause));
  return {
    ...said,
    ...(!size && said.areaQty === null && isSoldByArea(product) && isShared && { dims }),
    copies: said.copies ?? (/[各都均]/.test(question) ? copies : null),
    length,
  };
}
