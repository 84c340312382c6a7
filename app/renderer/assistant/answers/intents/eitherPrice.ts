/*
 * Answers a question for two prices by splitting it into what was asked first and what is put in
 * its place. The second half is completed with whatever it leaves unsaid, both are priced as
 * orders of their own, and the reply sets them side by side.
 */
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { isA, textOf } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import { replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import type { ShopQuestion } from "../shopQuestion";
import { answerOrderRequest } from "./orderIntent";

const OTHER =
  /^(.*多少钱?)[一每]?[^\s,，。?？]{0,2}[\s,，。?？]*(?:那|要是|如果)*(?:[换改]成?|[做用要印])?([^\s,，。?？\d]{2,8})呢/;
/** 画册100本打9折多少钱，50本不打折又是多少 */
const OTHER_NUMBER =
  /^(.*多少钱?)[\s,，。?？]+(?:那|要是|如果|[做用要印打])*([^\s,，。?？]+?)(?:不打折)?(?:呢|[又是要得]*多少钱?)[?？。\s]*$/;
const isNumber = isA("count", "size", "area", "length");

/** 无纺布袋150个多少钱，换成手提袋呢: as many of either; or another number of the same. Null for any other question. */
export async function answerEitherPrice({ sentence, options, request }: ShopQuestion): Promise<AssistantReply | null> {
  const { shop, typed } = sentence;
  // When neither pattern matches, both halves are empty and the check below returns null.
  const [, asked = "", other = ""] = OTHER.exec(typed) ?? OTHER_NUMBER.exec(typed) ?? [];
  const { pieces } = readSentence(asked, shop);
  const { pieces: anew } = readSentence(other, shop);
  const [numbers, goods] = [anew.filter(isNumber), anew.filter(isA("goods", "trait"))];
  const all = pieces.filter(isNumber);
  // The first half needs an amount, and the second must consist of nothing but goods, traits and
  // numbers.
  if (all.length === 0 || anew.length === 0 || goods.length + numbers.length < anew.length) return null;
  // 名片5盒多少钱，海报3张多少钱 asks for two things, and what a customer always gets off is no 不打折.
  if (numbers.length > 0 && (goods.some(isA("goods")) || (sentence.customerName && /不打折/.test(typed)))) return null;
  // A kind of number that is said anew replaces the old one: with 50本 behind 100本, the 100 is
  // dropped.
  const amount = all.filter(({ kind }) => !numbers.some((piece) => piece.kind === kind));
  // A4彩打二十张多少钱，要是黑白呢
  const traits = goods.filter(isA("trait")).map(({ trait }) => trait);
  const isKept = isA("goods", "trait");
  // New goods replace the old with all their traits. A new trait replaces only its own kind and
  // keeps the rest.
  const kept = goods.some(isA("goods"))
    ? []
    : pieces.filter((piece) => isKept(piece) && !(piece.kind === "trait" && traits.includes(piece.trait)));
  const priceOf = async (text: string) => {
    // Without the last order draft, so that the text is priced by itself and not taken as a change
    // to it.
    const own = { ...options, lastOrderDraft: null };
    const { orderDraft } = await answerOrderRequest(readSentence(text, shop), own, request);
    const { items: [item, more] = [], missing = [], total = 0, due = total } = orderDraft ?? {};
    // Only a single item with nothing missing gives a price that can be compared.
    return item && !more && missing.length === 0 ? { due, name: item.name, qty: `${item.qty} ${item.unit}` } : null;
  };
  const first = await priceOf(asked);
  const name = sentence.customerName + other + textOf(kept);
  // 名片五盒，换成海报 are five, too.
  const number = amount.map((piece) => (piece.kind === "count" ? String(piece.value) : piece.text)).join(" ");
  // Tried with the amount as it was said, then with the bare count: 海报五盒, then 海报5.
  const next = (await priceOf(name + textOf(amount))) ?? (await priceOf(name + number));
  if (!first) return null;
  const tell = ({ name, qty, due }: typeof first) => `「${name}」${qty} ${formatFixed(due)} 元`;
  if (!next) return replyWith(`${tell(first)}。「${other}」算不出来：货品档案里没有，或者还差尺寸。`);
  const less = roundMoney(first.due - next.due);
  const cheaper = less > 0 ? next : first;
  // With first at 60 and next at 45, less is 15 and next is the cheaper. Different amounts are not
  // compared.
  const difference =
    less === 0 || numbers.length > 0 ? "" : `「${cheaper.name}」便宜 ${formatFixed(Math.abs(less))} 元。`;
  return replyWith(`${tell(first)}，${tell(next)}。${difference}`);
}
