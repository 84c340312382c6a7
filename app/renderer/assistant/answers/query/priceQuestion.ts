import { asksPrice } from "../../drafts/draftText";
import type { QuerySpec } from "../querySpec";
import { QUERY_ENTITIES } from "./entities";
import { wordsOf } from "./filler";
import type { Question } from "./question";
import { literally } from "./reading";
import { DEBT } from "./words";

// "A4黑白多少钱一张": what stands in the price list under the words of the question.

const PRICE_WORDS =
  /(?:要|是|卖)?(?:多少|好多|几多|几)(?:块|元)?钱?|几[块元]|怎么(?:卖|收费|收钱|算钱|算价)|咋个?(?:卖|收费?|算)|[什啥]么?价[格钱]?|单价|价格|售价|价钱?|报价/;
const FOR_ONE = /[一1每]\s*(?:个?平(?:方米?|米)?|㎡|[张个本米块份条套面页盒])/;

/** What people call otherwise than the price list does. */
const OTHER_NAMES: readonly (readonly [said: RegExp, ...names: string[]])[] = [
  [/黑白(?:[打复]印)?/, "黑白打印", "黑白"],
  [/彩色(?:[打复]印)?|彩[打印]/, "彩色打印", "彩色", "彩"],
  [/双面|两面|正反面?/, "双面"],
  [/单面|一面/, "单面"],
  [/晒图|晒蓝图/, "蓝图"],
];
const BINDING = /装订|胶装|精装/;

const SHORTEST = 2;

/** The longest part of the word that a name holds. */
function partInNames(word: string, names: string): string {
  for (let length = word.length; length >= SHORTEST; length--) {
    for (let at = 0; at + length <= word.length; at++) {
      const part = word.slice(at, at + length);
      if (!/^[\d.]+$/.test(part) && names.includes(part)) return part;
    }
  }
  return "";
}

/** The words of the question by which products are called. */
function findProductWords({ text, use, rest }: Question, names: string): string[] {
  const found = OTHER_NAMES.flatMap(([said, ...called]) => {
    // A bound book may have a cover in colour; it is no print in colour.
    const known = called.find((name) => names.includes(name) && !(BINDING.test(text) && name.endsWith("打印")));
    return known !== undefined && use(said) ? [known] : [];
  });
  for (let words = wordsOf(rest()); ; words = wordsOf(rest())) {
    const part = words.map((word) => partInNames(word, names)).find(Boolean);
    if (!part || !use(literally(part))) return found;
    found.push(part);
  }
}

/** A longer list would push the prices told above it out of sight. */
const LISTED = 3;

/** A4 and KT板, but 157g. */
const asWritten = (word: string) => (/^\d/.test(word) ? word : word.toUpperCase());

export function priceList(question: Question): { spec: QuerySpec; isNamed: boolean; isGuess: true } | null {
  const { text, use, range, mentions, context } = question;
  if (!asksPrice(text) || range || mentions.length > 0 || DEBT.test(text)) return null;
  const names = (context.productNames ?? []).join("\n").toLowerCase();
  use(PRICE_WORDS);
  use(FOR_ONE);
  const words = findProductWords(question, names);
  if (words.length === 0) return null;
  const spec: QuerySpec = {
    entity: "product",
    // The page of the products searches for the last one.
    conds: [...words].sort((a, b) => a.length - b.length).map((value) => ({ field: "name", op: "contains", value })),
    limit: LISTED,
    sum: [],
    label: `${QUERY_ENTITIES.product.label} · ${words.map((word) => `「${asWritten(word)}」`).join("")}`,
  };
  return { spec, isNamed: true, isGuess: true };
}
