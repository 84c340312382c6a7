import { characterPairs, foldName } from "../../../core/basics/texts";

// How well a text fits a question: by the pairs of characters that they share, since Chinese parts no words.

export interface WeightedField {
  /** Folded. */
  text: string;
  weight: number;
}

export const weightedField = (weight: number, ...texts: readonly string[]): WeightedField => ({
  text: foldName(texts.join(" ")),
  weight,
});

/** Every two neighbouring characters; a single one stands alone. */
export function textBigrams(text: string): string[] {
  const folded = foldName(text);
  return folded.length === 1 ? [folded] : characterPairs(folded);
}

/** Pairs of words that any question may hold. */
const HELP_STOP_BIGRAMS = new Set(
  (
    "怎么 如何 在哪 哪里 哪个 我要 请问 一下 可以 能否 是不 什么 怎样 想要 帮我 教我 这个 那个 " +
    "为什 么办 办呢 弄呢 用的 是怎 咋办 咋弄"
  ).split(" "),
);
const STOP_SHARE = 0.15;

/** The mean weight of the best field for each pair. */
export function faqBigramScore(bigrams: readonly string[], fields: readonly WeightedField[], stopShare = 1): number {
  if (bigrams.length === 0) return 0;
  const scoreOf = (bigram: string) => {
    const weights = fields.map(({ text, weight }) => (text.includes(bigram) ? weight : 0));
    return Math.max(0, ...weights) * (HELP_STOP_BIGRAMS.has(bigram) ? stopShare : 1);
  };
  return bigrams.reduce((sum, bigram) => sum + scoreOf(bigram), 0) / bigrams.length;
}

/** The same, words of questions counting for little. */
export const bigramScore = (bigrams: readonly string[], fields: readonly WeightedField[]) =>
  faqBigramScore(bigrams, fields, STOP_SHARE);

/** Whether one of the words stands in the question; single characters stand everywhere. */
export function namesAny(question: string, words: readonly string[]): boolean {
  const asked = foldName(question);
  return words.some((word) => foldName(word).length >= 2 && asked.includes(foldName(word)));
}

/** The best entry, the first of equal ones; nothing when none reaches the least score. */
export function findBest<Entry>(
  entries: readonly Entry[],
  scoreOf: (entry: Entry) => number,
  least: number,
): Entry | undefined {
  let [best, highest]: [Entry | undefined, number] = [undefined, 0];
  for (const entry of entries) {
    const score = scoreOf(entry);
    if (score > highest) [best, highest] = [entry, score];
  }
  return highest >= least ? best : undefined;
}
