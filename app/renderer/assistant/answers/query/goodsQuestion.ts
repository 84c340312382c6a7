/*
 * Answers three questions about an article: how much is left, who bought it, and how much of it
 * was sold or what a customer bought. goodsSold settles which pattern applies, finds the article
 * in the price list or among the trade words, and drafts a stock query on products or a grouped
 * query on order items. It returns null when nothing fits, or when an article is needed and none
 * is found.
 */
import { goodsOf } from "../../reading/priceList";
import { fieldLabel } from "./entities";
import { type Draft, draft } from "./queryDraft";
import type { Question } from "./question";
import { literally } from "./reading";
import { longestTradeWord } from "./words";

// "这个月易拉宝卖了几个", "谁买过画册": what was sold of an article, and to whom.

const SOLD = /卖了?(?:出去)?(?:几|多少)(?!钱|块)[张个本份套盒块条面米平]?/;
const WHO_BOUGHT = /(?:有?谁|哪几?[个家](?:客户)?|哪些客户)都?买过?了?/;
/**
 * Counts only together with a customer's name, and is then tested ahead of the other patterns.
 */
const WHAT_BOUGHT = /都?买[过了](?:些|点)?(?:什么|啥|哪些(?:东西|货)?)/;

/** The longest words of the price list that stand in the question. */
function findGoods({ text, context }: Question): string {
  const recognise = goodsOf((context.productNames ?? []).map((name) => ({ name, category: "" })));
  // Tries a match at each position; where none is found the slice is empty.
  const found = Array.from(text, (_, at) => text.slice(at, at + (recognise(text, at)?.length ?? 0)));
  // The strict comparison keeps the earlier of two equally long words. An empty result makes
  // goodsSold fall back on the trade words.
  return found.reduce((best, words) => (words.length > best.length ? words : best), "");
}

/** 手提袋还有多少个 */
const LEFT = /(?:还有|还剩下?|剩下?)(?:几|多少)(?!钱|块)[张个本份套盒块条面米平包]?(?:库存)?/;

function stockOf(question: Question, word: string): Draft | null {
  // The checks run in this order so that without an article no words of the question are used up.
  if (!word || !question.use(LEFT) || !question.use(literally(word))) return null;
  const name = word.toUpperCase();
  const conds = [{ field: "name", op: "contains", value: name } as const];
  return draft(question, "product", { conds, before: `「${name}」`, after: "库存", rest: {} });
}

export function goodsSold(question: Question): Draft | null {
  const { text, use, mentions } = question;
  const isForCustomer = WHAT_BOUGHT.test(text) && mentions.some(({ customer }) => customer);
  // The pattern itself is kept, because the branches below compare it by identity.
  const asked = isForCustomer ? WHAT_BOUGHT : [LEFT, WHO_BOUGHT, SOLD].find((words) => words.test(text));
  if (!asked) return null;
  const word = findGoods(question) || (longestTradeWord(text)?.toLowerCase() ?? "");
  if (asked === LEFT) return stockOf(question, word);
  // 买了什么 with a customer's name needs no article: the conditions then stay empty and the items are
  // grouped by name.
  if (!word && !isForCustomer) return null;
  for (const words of [asked, ...(word ? [literally(word)] : [])]) use(words);
  // 谁买过画册 gives a line per customer; the other questions give a line per article name.
  const by = asked === WHO_BOUGHT ? "customerName" : "name";
  return draft(question, "item", {
    conds: word ? [{ field: "name", op: "contains", value: word.toUpperCase() }] : [],
    ...(word && { before: `「${word.toUpperCase()}」` }),
    always: "全部",
    after: `按${fieldLabel("item", by)}汇总`,
    rest: {
      group: { by: [by], aggs: ["qty", "amount"].map((field) => ({ field, op: "sum" as const })) },
      sort: { field: "amount", dir: "desc" },
    },
  });
}
