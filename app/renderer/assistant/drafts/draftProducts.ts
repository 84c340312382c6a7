import { roundMoney } from "../../core/numbers";
import { priceForCustomer } from "../../core/orderMath";
import type { Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { compareZh } from "../../core/texts";
import { normalizeDraftText } from "./draftText";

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

/** Pairs of neighbouring characters; the character itself when there is only one. */
const bigramsOf = (text: string) =>
  text.length < 2 ? [...text] : Array.from({ length: text.length - 1 }, (_, index) => text.slice(index, index + 2));

/** How well a product fits the normalised text. */
export function scoreProduct(
  text: string,
  { name, category, spec }: Pick<Product, "name" | "category" | "spec">,
): number {
  const [wantedName, wantedCategory] = [normalizeDraftText(name), normalizeDraftText(category)];
  if (!wantedName && !wantedCategory) return 0;
  const isNamed = (part: string) => part.length >= 2 && text.includes(part);
  const bigrams = bigramsOf(wantedName);
  const shared = bigrams.filter((pair) => text.includes(pair)).length / (bigrams.length || 1);
  const nameScore = wantedName && text.includes(wantedName) ? 8 : shared * 4;
  return nameScore + (isNamed(wantedCategory) ? 4 : 0) + (isNamed(normalizeDraftText(spec)) ? 2 : 0);
}

const LOWEST_SCORE = 1.4;

/** The products on sale that the sentence may mean, the best first; among them one for each wanted word that has any. */
export function rankQuoteProducts(
  products: readonly Product[],
  customer: Pick<Customer, "prices"> | null | undefined,
  text: string,
  wanted: readonly string[] = [],
  limit = 18,
): QuoteCandidate[] {
  const normalized = normalizeDraftText(text);
  const words = wanted.map(normalizeDraftText);
  const ranked = products
    .filter((product) => product.active !== false)
    .map((product) => {
      const [name, category] = [normalizeDraftText(product.name), normalizeDraftText(product.category)];
      const answers = words.filter((word) => matchesSynonymGroup(word, name, category));
      return { product, answers, score: scoreProduct(normalized, product) + (answers.length > 0 ? 5 : 0) };
    })
    .filter(({ score }) => score > LOWEST_SCORE)
    .sort((a, b) => b.score - a.score || compareZh(a.product.name, b.product.name));

  // A shop has dozens of prints: they must not crowd out the binding that was asked for as well.
  const answering = words.flatMap((word) => ranked.find(({ answers }) => answers.includes(word)) ?? []);
  const kept = new Set([...new Set([...answering, ...ranked])].slice(0, limit));
  return ranked
    .filter((each) => kept.has(each))
    .map(({ product, score }) => {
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
    (all, word) =>
      addPick(
        all,
        candidates.find((each) => matchesWord(word, each)),
      ),
    [...picks],
  );
}

/** Adds one piece of the candidate, unless it is picked already. */
export const addPick = (picks: DraftPick[], candidate: Pick<QuoteCandidate, "id"> | undefined): DraftPick[] =>
  !candidate || picks.some(({ productId }) => productId === candidate.id)
    ? picks
    : [...picks, { productId: candidate.id, qty: 1 }];
