import { trimmed } from "../basics/texts";
import type { Product } from "../records/product";
import { measures } from "./figures";
import { isMistyped } from "./names";
import { isA, type PieceOf, type Recogniser, readPieces, type Trait } from "./pieces";
import { plainText } from "./plainText";
import { traits } from "./traits";
import { alsoCalled, isCraft, isCutWord, knownWords } from "./words";

// The price list as people speak of it: each product with what tells it from others, and the words that name it.

export type Goods = Pick<Product, "name" | "category"> & Partial<Pick<Product, "spec" | "unit" | "builtin" | "price">>;

export interface ProductWords {
  /** 铜版纸装订 is one word, and its end says what it is. The first is the article, others tell more of it. */
  words: readonly string[];
  categories: readonly string[];
  /** 户内KT板，双面: double-sided, and for the inside. */
  traits: Readonly<Partial<Record<Trait, string>>>;
  /** 易拉宝（80cm*200cm） */
  size?: PieceOf<"size">["sides"];
  /** 条幅（70cm宽）, in metres. */
  width?: number;
  /** How many sheets a binding holds. */
  mostSheets?: number;
}

const PARTS = /[\s,，、;；()（）+/\-·*×x]+/;
const MOST_SHEETS = /(\d+)张纸?以内/;

function readParts(name: string): Omit<ProductWords, "categories"> {
  const pieces = readPieces(name, [...traits, ...measures]);
  const rest = pieces.map(({ kind, text }) => (kind === "unknown" ? text : " ")).join("");
  const words = rest.split(PARTS).filter((word) => word.length > 1 && !/^[\d.]/.test(word));
  // A4彩打 names the work by its colour. Without its traits nothing is left of 双面胶.
  if (words.length === 0 && pieces.some(({ text }) => /^彩[打印]$/.test(text))) words.push("打印");
  return {
    words,
    // 黑白打印（彩色激光纸） is black: the first says it.
    traits: Object.fromEntries(
      pieces
        .filter(isA("trait"))
        .reverse()
        .map(({ trait, value }) => [trait, value]),
    ),
    size: pieces.find(isA("size"))?.sides,
    width: pieces.find(isA("length"))?.value,
    mostSheets: Number(MOST_SHEETS.exec(name)?.[1]) || undefined,
  };
}

function readName(name: string): Omit<ProductWords, "categories"> {
  const parts = readParts(name);
  return parts.words.length > 0 ? parts : { words: [name], traits: {} };
}

/** Holds whatever the other categories do not: 广告 asks for nothing in it. */
const MIXED_CATEGORY = /^(?:广告制作|其他服务)$/;

const readText = (text: string) => readName(plainText(trimmed(text)));

/** A shop's own price list may say beside 复印 that it is A4黑白, and beside 装订 that it is 胶装. */
function readSpec({ spec, builtin }: Goods): Pick<ProductWords, "words" | "traits" | "size"> {
  const { words, traits, size } = readParts(builtin ? "" : plainText(trimmed(spec)));
  return { words: words.filter(isCraft), traits, size };
}

const known = new WeakMap<Goods, ProductWords>();

export function wordsOf(product: Goods): ProductWords {
  const before = known.get(product);
  if (before) return before;
  const isMixed = MIXED_CATEGORY.test(trimmed(product.category));
  const [name, category] = [readText(product.name), readText(isMixed ? "" : product.category)];
  const spec = readSpec(product);
  const words = {
    ...name,
    size: name.size ?? spec.size,
    traits: { ...category.traits, ...spec.traits, ...name.traits },
    categories: [...category.words, ...spec.words],
  };
  known.set(product, words);
  return words;
}

const SHORTEST_MISTYPED = 3;
const SURELY_MISTYPED = 5;

/** Finds the words of the price list in a sentence: the longest part of a name that stands there. */
export function goodsOf(products: readonly Goods[]): Recogniser {
  const names = products.map(wordsOf).flatMap(({ words, categories }) => [...words, ...categories]);
  const all = [...new Set(names)].join("\n");
  const long = [...new Set(names)].filter((name) => name.length >= SHORTEST_MISTYPED);
  return (text, at) => {
    let length = 1;
    while (at + length < text.length && all.includes(text.slice(at, at + length + 1))) length++;
    // 手提代 for 手提袋
    const mistyped = long.find((name) => {
      const said = text.slice(at, at + name.length);
      if (name.length <= length || !isMistyped(said, name, SHORTEST_MISTYPED)) return false;
      // 证据照片 is no 证件照.
      const isCut = [...said].some((_, place) => (knownWords(text, at + place)?.length ?? 0) > name.length - place);
      if (isCut) return false;
      // 文件打3份 and 封皮装订 are no 文件袋 and 封皮纸, but 易啦宝 is 易拉宝.
      const other = [...said].findIndex((character, place) => character !== name[place]);
      const known = knownWords(text, at + other);
      return name.length >= SURELY_MISTYPED || !known || known.meaning.kind === "filler";
    });
    if (mistyped) return { length: mistyped.length, meaning: { kind: "goods", word: mistyped } };
    const word = text.slice(at, at + length);
    return length > 1 && !word.includes("\n") && !isCutWord(text, at, at + length)
      ? { length, meaning: { kind: "goods", word } }
      : undefined;
  };
}

/** 写真喷绘 is asked for as 写真, and 安装费 as 安装; but 名片夹 is no 名片. */
const WORK = /^(?:喷绘|打印|装订|冲印|冲洗|印刷|制作|加工|定制|标签|费)$/;
const isWorkOn = (each: string, word: string) => each.startsWith(word) && WORK.test(each.slice(word.length));

/**
 * How well a word names a product: 3 by what it is, 2 by its category, 1 by what it is made of or for, 0 not at all.
 * 铜版纸 asks for paper, and not for 铜版纸装订.
 */
export function fitOf(word: string, product: Goods): 0 | 1 | 2 | 3 {
  const { words, categories } = wordsOf(product);
  if (words.some((each) => each.endsWith(word))) return 3;
  const others = alsoCalled(word);
  if (words.some((each) => isWorkOn(each, word) || others.some((other) => each.endsWith(other)))) return 2;
  if (categories.some((each) => each.includes(word))) return 2;
  return words.some((each) => each.includes(word)) ? 1 : 0;
}

/** Whether things are made of it, and no product is called so: 铜版纸. */
export function isMaterial(word: string, products: readonly Goods[]): boolean {
  const named = products
    .map((product) => wordsOf(product).words)
    .filter((words) => words.some((each) => each.endsWith(word)));
  return (named.length > 0 || word.endsWith("纸")) && !named.some(([article]) => article?.endsWith(word));
}
