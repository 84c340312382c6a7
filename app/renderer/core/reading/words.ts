import { fixTypos } from "../names/typo";
import type { Meaning, Recogniser } from "./pieces";
import { ORDER_CRAFT_WORDS, ORDER_MATERIAL_WORDS, OTHER_GOODS, OTHER_NAMES, PAPERS, WORDS } from "./words.data";

// What words mean in every shop. The goods of the shop itself stand in its price list.

const plainly = (word: string) => fixTypos(word).toLowerCase();

const CRAFTS = new Set([...ORDER_CRAFT_WORDS, "叠图", "铁圈装订", "无线胶装", "塑封", "过胶"].map(plainly));
/** What is done to the work that was told before it, as often as that; a shop may sell 封皮纸装订. */
export const isCraft = (word: string) => CRAFTS.has(word) || word.endsWith("装订");

/** The work itself where nothing else is named: 打印名片 orders cards, and 打印资料 prints. */
export const isPrinting = (word: string) => word === "打印" || word === "复印";
export const isMatter = (word: string) => PAPERS.includes(word);
const otherNames = new Map(Object.entries(OTHER_NAMES).map(([word, others]) => [plainly(word), others.map(plainly)]));
export const alsoCalled = (word: string) => otherNames.get(word) ?? [];

/** 彩色打印 is read as 彩色 and 打印: what is said of colours has its own pieces. */
const GOODS = [
  ...[...ORDER_MATERIAL_WORDS, ...ORDER_CRAFT_WORDS, ...OTHER_GOODS, ...PAPERS],
  ...Object.keys(OTHER_NAMES),
].filter((word) => !/^(?:彩色|黑白)/.test(word));

const MEANINGS = new Map<string, Meaning>();
const learn = (word: string, meaning: Meaning) => {
  if (word && !MEANINGS.has(word)) MEANINGS.set(word, meaning);
};
for (const word of GOODS.map(plainly)) learn(word, { kind: "goods", word });
for (const [words, meaning] of WORDS) for (const word of words) learn(word, meaning);

/** All of them. */
export const WORDS_OF_TRADE: readonly string[] = GOODS;

/** Whether the text says something in every shop, if only as a part of a word. */
export const isPartOfWord = (text: string) => [...MEANINGS.keys()].some((word) => word.includes(text));

const LONGEST = Math.max(...[...MEANINGS.keys()].map(({ length }) => length));

/** KTV is no KT board, and XCD no CD. */
export const isCutWord = (text: string, at: number, end: number) =>
  [at, end].some((place) => /^[a-z]{2}$/.test(text.slice(Math.max(0, place - 1), place + 1)));

export const knownWords: Recogniser = (text, at) => {
  for (let length = Math.min(LONGEST, text.length - at); length > 0; length--) {
    const meaning = MEANINGS.get(text.slice(at, at + length));
    if (meaning && !isCutWord(text, at, at + length)) return { length, meaning };
  }
  return undefined;
};
