import { roundQty } from "../../core/numbers";
import { joinThousands, NUMERAL, readNumeral } from "../../core/numerals";
import { evaluateQtyExpr } from "../../core/orderMath";
import type { Product } from "../../core/records/product";
import { matchesWord, papersIn } from "./draftProducts";
import {
  countsIn,
  findThings,
  OTHER_PIECES,
  type ParsedOrderText,
  parseAreaQty,
  parseSizeText,
  withoutSizes,
} from "./orderText";

// How large and how many: a sentence that orders several things measures each of them by itself.

export interface Measures extends Pick<ParsedOrderText, "dims" | "areaQty" | "copies"> {
  /** In metres, of what is sold by length. */
  length: number | null;
  /** Of one copy. */
  pages: number | null;
}

type MeasuredProduct = Pick<Product, "name" | "category" | "unit">;

const PAGES = new RegExp(
  String.raw`[每一1][份本套册](?:各?[是有共约]|大概)?\s*${NUMERAL}\s*(?:[页张面]|p\b)|(?<!第\s*)${NUMERAL}\s*(?:页|p\b)`,
  "i",
);

const BOTH_SIDES = /双面|两面|正反/;

/** How thick one copy is, in sheets; null when its pages are not told. */
export function sheetsOfCopy(text: string): number | null {
  const pages = parsePages(joinThousands(text));
  return pages === null ? null : Math.ceil(BOTH_SIDES.test(text) ? pages / 2 : pages);
}

function parsePages(text: string): number | null {
  const [, perCopy, pages] = PAGES.exec(text) ?? [];
  return readNumeral(perCopy ?? pages ?? "") || null;
}

/** How many sheets the pages of one copy take; null for what is not sold by the sheet. */
export const sheetsOf = ({ name, unit }: Pick<Product, "name" | "unit">, pages: number | null): number | null =>
  pages === null || unit.trim() !== "张" ? null : Math.ceil(name.includes("双面") ? pages / 2 : pages);

export const isSoldByArea = ({ unit }: { unit: string }) => /平|㎡|m[2²]/i.test(unit);
export const isSoldByLength = ({ unit }: { unit: string }) => unit.trim() === "米";

const LENGTH = new RegExp(String.raw`${NUMERAL}\s*(?:米|m(?![m\d²]))(?!\s*[宽高])`, "i");

function parseLength(text: string, [size]: ParsedOrderText["dims"]): number | null {
  if (size) return Math.max(...size.expr.split("*").map(Number));
  return readNumeral(LENGTH.exec(text)?.[1] ?? "") || null;
}

const EVERY_COUNT = new RegExp(NUMERAL, "gi");
/** "3个工作日" and "50块钱" count no goods; `countsIn` knows them. */
const AMBIGUOUS_UNIT = /^[个块]?$/;
const PAPER_NAMES = /(?<![a-z\d])[ab]\d(?!\d)/gi;

/** How many there are: in the unit that the product is sold by, else in any other. */
function countOf(text: string, product: MeasuredProduct): number | null {
  // "A4二十张" counts 20.
  const counted = joinThousands(withoutSizes(text)).replace(PAPER_NAMES, "$& ");
  const unit = isSoldByArea(product) || isSoldByLength(product) ? "" : product.unit.trim();
  const inUnit = [...counted.matchAll(EVERY_COUNT)].map(({ 0: numeral, index }) => {
    const rest = counted.slice(index + numeral.length).trimStart();
    return (!AMBIGUOUS_UNIT.test(unit) && rest.startsWith(unit) && readNumeral(numeral)) || 0;
  });
  const largest = (counts: readonly number[]) => Math.max(0, ...counts.filter(Number.isInteger));
  return (
    largest(inUnit) ||
    largest(countsIn(counted).map((numeral) => readNumeral(numeral) ?? 0)) ||
    readNumeral(OTHER_PIECES.exec(counted)?.[1] ?? "") ||
    null
  );
}

const measure = (text: string, product: MeasuredProduct): Measures => {
  const size = parseSizeText(text);
  const dims = size ? [size] : [];
  return {
    dims,
    areaQty: parseAreaQty(text),
    // The 300 of "5份，每份300张" are no copies.
    copies: countOf(text.replace(PAGES, " "), product),
    length: parseLength(text, dims),
    pages: parsePages(text),
  };
};

/** A blank parts things as well, but no figure from its unit. */
const BETWEEN_THINGS =
  /[，,；;。、\n]|和|以及|还有|另外|再加|外加|(?<=[张份页])(?=(?:[ab]\d)?(?:彩色|黑白)[^，,；;。、\n]*\d)|(?<=[张份页本块个条套盒幅])\s+(?=[a-z])|\s+(?=\p{Script=Han}{2})(?!平[米方]|[厘毫]米|公分|工作日|块钱)/iu;
const clausesOf = (text: string) => joinThousands(text).split(BETWEEN_THINGS);

/** The clauses in parts, each of which tells of one thing and goes on until the next one is told of. */
function partsOf(clauses: readonly string[], tells: (text: string) => boolean): string[] {
  const parts: string[] = [];
  for (const clause of clauses) {
    const last = parts.at(-1);
    if (last === undefined || (tells(clause) && tells(last))) parts.push(clause);
    else parts[parts.length - 1] = `${last}，${clause}`;
  }
  return parts;
}

const hasSize = (text: string) => parseSizeText(text) !== undefined;

/** Work that is named by its kind alone, and not by what it is made of. */
const KINDS_OF_WORK = /喷绘|写真|喷画/;

/** Whether the clause measures something else than the material that others name: 户外喷绘3米×2米，KT板60×90. */
const isOtherWork = (clause: string, things: readonly string[]) =>
  KINDS_OF_WORK.test(clause) && hasSize(clause) && findThings(clause, things).length === 0;

/** What the sentence names beside the things that it orders by name. */
export const otherWorkIn = ({ question, materials, crafts }: ParsedOrderText): string[] =>
  materials.length === 0
    ? []
    : clausesOf(question)
        .filter((clause) => isOtherWork(clause, [...materials, ...crafts]))
        .flatMap((clause) => KINDS_OF_WORK.exec(clause)?.[0] ?? []);

const PAPER = /(?<![a-z\d])(?=[ab]\d(?!\d))/i;

/** Of "A1 5张 A2 3张" what is said of the product's own paper. */
function partOfPaper(question: string, name: string): string {
  const [paper, other] = papersIn(name);
  if (!paper || other || papersIn(question).length < 2) return question;
  const [lead = "", ...parts] = question.split(PAPER);
  const own = parts.filter((part) => papersIn(part)[0] === paper);
  return own.length > 0 ? [lead, ...own].join(" ") : question;
}

/** Of "3块KT板，60×90两块" what is said from the size on: two have it. */
const fromSize = (part: string) => {
  const clauses = clausesOf(part);
  return clauses.slice(clauses.findIndex(hasSize)).join("，");
};

/** What the sentence says of this product, once for each of its sizes; of the whole order where it says nothing of it alone. */
export function measuresOf(product: MeasuredProduct, parsed: ParsedOrderText): Measures[] {
  const { materials, crafts } = parsed;
  const things = [...materials, ...crafts];
  const hasOthers = otherWorkIn(parsed).length > 0;
  const clauses = clausesOf(partOfPaper(parsed.question, product.name)).filter(
    (clause) => !hasOthers || !isOtherWork(clause, things),
  );
  const question = hasOthers ? clauses.join("，") : partOfPaper(parsed.question, product.name);
  const names = (text: string, words: readonly string[]) => findThings(text, words).length > 0;
  const own = things.filter((word) => matchesWord(word, product));
  const parts = partsOf(clauses, (text) => names(text, things));
  const part = parts.length > 1 ? parts.find((text) => names(text, own)) : undefined;

  const whole = measure(question, product);
  const said = part === undefined ? whole : measure(part, product);
  const isSilent =
    said.dims.length === 0 &&
    said.areaQty === null &&
    said.copies === null &&
    said.length === null &&
    said.pages === null;
  const text = part === undefined || isSilent ? question : part;
  const sizes = partsOf(clausesOf(text), hasSize);
  const isForAll = /[各都均]/.test(question);
  if (sizes.length > 1) {
    const measured = sizes.map((each) => measure(fromSize(each), product));
    // "两块，60×90和80×120" are one of each.
    const isOneOfEach = whole.copies === sizes.length && measured.every(({ copies }) => copies === null);
    return measured
      .map((each, index) => (each.copies === null && !isOneOfEach ? measure(sizes[index] ?? "", product) : each))
      .map((each) => ({ ...each, copies: each.copies ?? (isForAll ? whole.copies : null) }));
  }
  if (text === question) return [whole];

  // "一张KT板和两张写真布，60×90cm": a size that stands alone is that of all.
  const isShared = clauses.some((clause) => !names(clause, materials) && hasSize(clause));
  const lacksSize = said.dims.length === 0 && said.areaQty === null && isSoldByArea(product);
  return [
    {
      ...said,
      ...(lacksSize && isShared && { dims: whole.dims }),
      copies: said.copies ?? (isForAll ? whole.copies : null),
    },
  ];
}

/** Whether two sizes stand so close together that only the first is read. */
export const hasUnreadSize = (text: string) =>
  clausesOf(text).some((clause) => hasSize(clause.replace(parseSizeText(clause)?.text ?? "", "#")));

/** The quantity that the sentence names for the product, in whole pieces; null when it names none. */
export function toldQuantity(product: MeasuredProduct, parsed: ParsedOrderText): number | null {
  const told = measuresOf(product, parsed).map(({ dims, areaQty, copies, length, pages }) => {
    const area = isSoldByArea(product) ? (evaluateQtyExpr(dims[0]?.expr ?? "") ?? areaQty) : null;
    const each = isSoldByLength(product) ? length : (area ?? sheetsOf(product, pages));
    return each === null && copies === null ? 0 : (each ?? 1) * (copies ?? 1);
  });
  const qty = roundQty(told.reduce((sum, each) => sum + each, 0));
  return (isSoldByArea(product) || isSoldByLength(product) ? qty : Math.ceil(qty)) || null;
}
