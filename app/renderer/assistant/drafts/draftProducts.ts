import { roundMoney } from "../../core/numbers";
import { NUMERAL } from "../../core/numerals";
import { priceForCustomer } from "../../core/orderMath";
import type { Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { characterPairs } from "../../core/texts";
import { normalizeDraftText } from "./draftText";
import { withoutSizes } from "./orderText";

// Which of the shop's products a sentence asks for.

/** A product on offer for a draft, at the customer's price. */
export interface QuoteCandidate extends Pick<Product, "id" | "name" | "category" | "spec" | "unit"> {
  price: Money;
  score: number;
}

export interface DraftPick {
  productId: string;
  qty: number;
}

/** What else a product may be called that answers to the word. */
const SYNONYM_GROUPS = new Map(
  Object.entries({
    装订: ["胶装", "骑马钉", "铁圈", "线圈", "无线胶装", "精装", "平装", "订书", "装订"],
    打印: ["打印", "复印", "彩打", "黑白"],
    覆膜: ["覆膜", "过塑", "哑膜", "亮膜"],
    设计: ["设计", "排版", "制版"],
    喷绘: ["喷绘", "写真", "户外"],
    名片: ["名片", "卡片"],
  }).map(([word, names]) => [word, names.map(normalizeDraftText)]),
);

/** Whether a product is one that the word means; all three texts are normalised. */
export const matchesSynonymGroup = (word: string, name: string, category: string) =>
  (SYNONYM_GROUPS.get(word) ?? [word]).some((each) => name.includes(each) || category.includes(each));

export const matchesWord = (word: string, { name, category }: Pick<Product, "name" | "category">) =>
  matchesSynonymGroup(normalizeDraftText(word), normalizeDraftText(name), normalizeDraftText(category));

const PRINTS: Readonly<Record<string, string>> = { 彩打: "彩色打印", 彩印: "彩色打印", 黑白: "黑白打印" };

/** 彩打 and 黑白 as the price list calls these prints; 黑白 alone may as well be the cover of a bound book. */
export function nameOfPrint(word: string, products: readonly Pick<Product, "name" | "category">[]): string {
  const name = PRINTS[word];
  return name !== undefined && products.some((product) => matchesWord(name, product)) ? name : word;
}

/** Pairs of neighbouring characters; the character itself when there is only one. */
const bigramsOf = (text: string) => (text.length === 1 ? [text] : characterPairs(text));

const LENGTHS = /(?<![a-z\d])\d+(?:\.\d+)?\s*(?:[cm]?m|[厘毫]?米|公分)?/gi;

/** How well a product fits the normalised text. */
export function scoreProduct(
  text: string,
  { name, category, spec }: Pick<Product, "name" | "category" | "spec">,
): number {
  const [wantedName, wantedCategory] = [normalizeDraftText(name), normalizeDraftText(category)];
  if (!wantedName && !wantedCategory) return 0;
  const isNamed = (part: string) => part.length >= 2 && text.includes(part);
  const sharedWith = (named: string) => bigramsOf(named).filter((pair) => text.includes(pair)).length;
  // A poster of 60×90cm is no pennant of that size.
  const isAlike = sharedWith(normalizeDraftText(name.replace(LENGTHS, " "))) > 0;
  const shared = isAlike ? sharedWith(wantedName) / bigramsOf(wantedName).length : 0;
  const nameScore = wantedName && text.includes(wantedName) ? 8 : shared * 4;
  return nameScore + (isNamed(wantedCategory) ? 4 : 0) + (isNamed(normalizeDraftText(spec)) ? 2 : 0);
}

const LOWEST_SCORE = 1.4;

/** The sheets that a text names: A4, B5. */
export const papersIn = (text: string): string[] => [
  ...new Set((text.match(/(?<![a-z\d])[ab]\d(?!\d)/gi) ?? []).map((paper) => paper.toUpperCase())),
];

/** A print on B5 is not what somebody pays who wants A5. */
function fitsPaper(text: string) {
  const wanted = papersIn(text);
  return ({ name }: Pick<Product, "name">) => {
    const offered = papersIn(name);
    return wanted.length === 0 || offered.length === 0 || offered.some((paper) => wanted.includes(paper));
  };
}

const COLOURS: Readonly<Record<string, RegExp>> = { 黑白打印: /黑白/g, 彩色打印: /彩[色打印]/g };
/** What is said of the cover, and that there is to be no colour, choose no paper for the print. */
const NOT_PRINTED = /不[要用是](?:彩色|黑白)|(?:彩色|黑白)?封[面皮][^，,。；;]*/g;
const PRINT_CLAUSE = /[，,；;。、\n]|(?<=[张份页])\s*(?=[彩黑ab])/i;

/**
 * What a sentence about prints of both kinds says of one of them: "彩打A3 20张，黑白A4 100张". 彩色 says nothing of the black
 * ones, and must not lead to coloured paper.
 */
function partAbout(word: string, wanted: readonly string[], text: string): string {
  const other = wanted.find((each) => each !== word && each in COLOURS);
  const [own, others] = [COLOURS[word], COLOURS[other ?? ""]];
  if (!own) return text;
  const prints = text.replace(NOT_PRINTED, " ");
  if (!others) return prints;
  const part = prints
    .split(PRINT_CLAUSE)
    .filter((clause) => clause.search(own) >= 0)
    .join(" ");
  return (papersIn(part).length > 0 ? part : prints).replace(others, " ");
}

const COUNTED = new RegExp(`${NUMERAL}\\s*[张份本个块批套条面页]`, "gi");
/** What is sold without a print is seldom meant. */
const BARE = /不带|空白/;

/** The 幅8 of "条幅8米" and "条幅80cm" says nothing; the A4 of a sheet does. */
const isWordPair = (pair: string) => !/\d/.test(pair) || /^[a-z]\d$/.test(pair);

/** How well a name is the one that the text asks for: by what they share, then by how few things the name adds. */
function closenessTo(text: string) {
  const uncounted = text.replace(/两面|正反面?/g, "双面").replace(COUNTED, " ");
  const asked = normalizeDraftText(uncounted);
  // 5000 is not the 200 of 200g, though both hold 00.
  // The 1 of A1 is told with its letter, and is not that of 1/4.
  const figures = new Set(uncounted.match(/(?<![ab])\d+/gi));
  // Nor is the 90 of 60×90 a paper of 90g.
  const weights = new Set(withoutSizes(uncounted).match(/(?<![ab])\d+/gi));
  return ({ name }: Pick<Product, "name">) => {
    const words = bigramsOf(normalizeDraftText(name)).filter((pair) => isWordPair(pair) && asked.includes(pair));
    const numbers = [...name.matchAll(/(?<![ab])(\d+)(g)?/gi)]
      .filter(([, figure = "", gram]) => (gram ? weights : figures).has(figure))
      .map(([, figure]) => figure);
    const additions = name.split(/[，,（(+]/).length + (BARE.test(name) ? 1 : 0);
    return new Set([...words, ...numbers]).size - additions / 100;
  };
}

/**
 * The products on sale that the sentence may mean: first the best one for each wanted word that has any, then the others,
 * the best first.
 */
export function rankQuoteProducts(
  products: readonly Product[],
  customer: Pick<Customer, "prices"> | null | undefined,
  text: string,
  wanted: readonly string[] = [],
  limit = 18,
): QuoteCandidate[] {
  const normalized = normalizeDraftText(text);
  const words = wanted.map(normalizeDraftText);
  const scored = products
    .filter((product) => product.active !== false)
    .filter(fitsPaper(text))
    .map((product) => {
      const [name, category] = [normalizeDraftText(product.name), normalizeDraftText(product.category)];
      const answers = words.filter((word) => matchesSynonymGroup(word, name, category));
      return { product, answers, score: scoreProduct(normalized, product) + (answers.length > 0 ? 5 : 0) };
    })
    .filter(({ score }) => score > LOWEST_SCORE);
  // Among equals the first in the price list is the plainest.
  const ranked = [...scored].sort((a, b) => b.score - a.score);

  // A shop has dozens of prints: they must not crowd out the binding that was asked for as well.
  const answering = words.flatMap((word) => {
    const closeness = closenessTo(partAbout(word, words, text));
    const [best] = scored
      .filter(({ answers }) => answers.includes(word))
      .map((each) => ({ each, value: closeness(each.product) }))
      .sort((a, b) => b.value - a.value);
    return best ? best.each : [];
  });
  return [...new Set([...answering, ...ranked])].slice(0, limit).map(({ product, score }) => {
    const { id, name, category, spec, unit } = product;
    return { id, name, category, spec, unit, price: priceForCustomer(product, customer), score: roundMoney(score) };
  });
}

/** The picks with one more for each wanted word that none of them answers to. */
export function addSynonymPicks(
  picks: readonly DraftPick[],
  candidates: readonly QuoteCandidate[],
  wanted: readonly string[],
): DraftPick[] {
  return wanted.reduce(
    (all, word) => {
      const answering = candidates.filter((each) => matchesWord(word, each));
      const isAnswered = all.some(({ productId }) => answering.some(({ id }) => id === productId));
      return isAnswered ? all : addPick(all, answering[0]);
    },
    [...picks],
  );
}

/** One product for each thing that was asked for, by a wanted word or by its full name; else the best one. */
export function findNamedProducts(
  candidates: readonly QuoteCandidate[],
  text: string,
  wanted: readonly string[],
): QuoteCandidate[] {
  const normalized = normalizeDraftText(text);
  const picks = addSynonymPicks([], candidates, wanted);
  const asked = candidates.filter(({ id }) => picks.some(({ productId }) => productId === id));
  const named = candidates.filter((each) => {
    const name = normalizeDraftText(each.name);
    return name.length >= 2 && normalized.includes(name) && !wanted.some((word) => matchesWord(word, each));
  });
  // "灯牌" is no second thing beside "定制灯牌".
  const names = [...wanted, ...[...asked, ...named].map(({ name }) => name)].map(normalizeDraftText);
  const others = named.filter(({ name }) => {
    const own = normalizeDraftText(name);
    return !names.some((other) => other !== own && other.includes(own));
  });
  const found = [...asked, ...others];
  return found.length > 0 ? found : candidates.slice(0, 1);
}

const SHEET_LIMIT = /(?:\d+张纸?-)?(\d+)张纸?以内/;

/** The same binding for books of this thickness: "200张纸以内" holds no 300 sheets. */
export function fittingBinding(
  picked: QuoteCandidate,
  products: readonly Product[],
  customer: Pick<Customer, "prices"> | null | undefined,
  sheets: number,
): QuoteCandidate {
  const limitOf = ({ name }: Pick<Product, "name">) => Number(SHEET_LIMIT.exec(name)?.[1] ?? 0);
  if (limitOf(picked) === 0) return picked;
  const kind = picked.name.replace(SHEET_LIMIT, "");
  const [fitting] = products
    .filter(({ name, active }) => active !== false && name.replace(SHEET_LIMIT, "") === kind)
    .filter((product) => limitOf(product) >= sheets)
    .sort((a, b) => limitOf(a) - limitOf(b));
  if (!fitting) return picked;
  const { id, name, category, spec, unit } = fitting;
  return { id, name, category, spec, unit, price: priceForCustomer(fitting, customer), score: picked.score };
}

/** Adds one piece of the candidate, unless it is picked already. */
export const addPick = (picks: DraftPick[], candidate: Pick<QuoteCandidate, "id"> | undefined): DraftPick[] =>
  !candidate || picks.some(({ productId }) => productId === candidate.id)
    ? picks
    : [...picks, { productId: candidate.id, qty: 1 }];
