import { readNumeral } from "../../../core/basics/numerals";
import type { QueryCondition } from "../querySpec";

// The limits that a question sets for an amount.

/** A date, and what is counted in days, is no money; neither is the number of a document or a telephone. */
const NO_MONEY = /\d{4}[-/.]\d{1,2}[-/.]\d{1,2}|\d+\s*个?[天日号周月年笔张个单条家份]|[a-z]+[\d-]+|\d{8,}|(?<!\d)0\d+/g;

const FIGURE = String.raw`((?:\d+(?:\.\d+)?|[零一二两三四五六七八九十百千万])+)`;
const YUAN = "(?:元|块钱?)?";

type Limit = (low: number, high: number) => Pick<QueryCondition, "op" | "value">;

const atLeast: Limit = (value) => ({ op: "gte", value });
const atMost: Limit = (value) => ({ op: "lte", value });

const RULES: readonly (readonly [string, Limit])[] = [
  [
    String.raw`在?${FIGURE}\s*${YUAN}\s*[到至~\-—]\s*${FIGURE}\s*${YUAN}(?:之间)?`,
    (a, b) => ({ op: "between", value: [Math.min(a, b), Math.max(a, b)] }),
  ],
  [String.raw`(?:大于|(?<!不)超过?|(?<!不)高于|不少于|不低于|多于|[>＞])\s*${FIGURE}\s*${YUAN}`, atLeast],
  [String.raw`(?:小于|不到|不足|(?<!不)低于|(?<!不)少于|不超过?|不高于|[<＜])\s*${FIGURE}\s*${YUAN}`, atMost],
  [String.raw`${FIGURE}\s*${YUAN}\s*(?:以上|起)`, atLeast],
  [String.raw`${FIGURE}\s*${YUAN}\s*(?:以下|以内)`, atMost],
];

/** The limit and the words that set it. The thousands of the text must be joined. */
export function findAmountLimit(text: string): (ReturnType<Limit> & { words: string }) | null {
  const money = text.replace(NO_MONEY, (words) => "\u0001".repeat(words.length));
  for (const [pattern, limit] of RULES) {
    const match = new RegExp(pattern).exec(money);
    const figures = match?.slice(1).map((figure) => readNumeral(figure)) ?? [];
    const [low, high = 0] = figures;
    if (match && low !== undefined && !figures.includes(undefined)) return { ...limit(low, high), words: match[0] };
  }
  return null;
}

export function describeLimit({ op, value }: Pick<QueryCondition, "op" | "value">): string {
  if (Array.isArray(value)) return value.join("~");
  return `${op === "gte" ? "≥" : "≤"}${value}`;
}
