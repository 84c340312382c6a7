import { isA } from "../../../core/reading/pieces";
import { plainText } from "../../../core/reading/plainText";
import { readSentence } from "../../../core/reading/readSentence";
import { asksPrice } from "../../../extract/drafts/draftText";
import type { QuerySpec } from "../querySpec";
import { QUERY_ENTITIES } from "./entities";
import type { Question } from "./question";
import { literally } from "./reading";
import { DEBT } from "./words";

// "A4黑白多少钱一张": what stands in the price list under the words of the question.

const PRICE_WORDS =
  /(?:要|是|卖)?(?:多少|好多|几多|几)(?:块|元)?钱?|几[块元]|怎么(?:卖|收费|收钱|算钱|算价)|咋个?(?:卖|收费?|算)|[什啥]么?价[格钱]?|单价|价格|售价|价钱?|报价/;
const FOR_ONE = /[一1每]\s*(?:个?平(?:方米?|米)?|㎡|[张个本米块份条套面页盒])/;

/** The words of the question by which products are called: 彩打 as 彩色, and 户外喷绘 as one word where it is one. */
function findProductWords({ text, use, context: { productNames = [] } }: Question): string[] {
  const products = productNames.map((name) => ({ name, category: "" }));
  const names = productNames.map(plainText).join("\n");
  const found: { word: string; end: number }[] = [];
  const pieces = readSentence(text, { products }).pieces.filter(isA("goods", "trait"));
  // A bound book may have a cover in colour; it is no print in colour.
  const isBound = pieces.some((piece) => piece.kind === "goods" && /装|订/.test(piece.word));
  for (const piece of pieces) {
    const called = piece.kind === "goods" ? piece.word : piece.value.toLowerCase();
    const isColour = piece.kind === "trait" && piece.trait === "colour" && !isBound;
    const word = [...(isColour ? [`${called}打印`] : []), piece.text, called].find((each) => names.includes(each));
    if (!word || !use(literally(piece.text))) continue;
    const last = found.at(-1);
    if (last?.word.endsWith(word)) continue;
    const end = piece.at + piece.text.length;
    const isOne = last?.end === piece.at && names.includes(last.word + word);
    if (last && isOne) Object.assign(last, { word: last.word + word, end });
    else found.push({ word, end });
  }
  return found.map(({ word }) => word);
}

/** A longer list would push the prices told above it out of sight. */
const LISTED = 3;

/** A4 and KT板, but 157g. */
const asWritten = (word: string) => (/^\d/.test(word) ? word : word.toUpperCase());

export function priceList(question: Question): { spec: QuerySpec; isNamed: boolean; isGuess: true } | null {
  const { text, use, range, mentions } = question;
  if (!asksPrice(text) || range || mentions.length > 0 || DEBT.test(text)) return null;
  use(PRICE_WORDS);
  use(FOR_ONE);
  const words = findProductWords(question);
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
