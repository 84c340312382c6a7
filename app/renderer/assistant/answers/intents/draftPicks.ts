import type { AiAnswer } from "../../../cloud/ai/aiOperations";
import { formatFixed, toNumber } from "../../../core/basics/numbers";
import { foldName } from "../../../core/basics/texts";
import { asListOf, asObject, asText } from "../../../core/basics/values";
import { pinyinInitials } from "../../../core/names/searchText";
import { soundOf } from "../../../core/names/sounds";
import { plainText } from "../../../core/reading/plainText";
import { readSentence, type Sentence } from "../../../core/reading/readSentence";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { type DraftPick, nearestNames, type Offer } from "../../../extract/drafts/matchProducts";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import { findDraftCustomer } from "../../../parts/handoff/orderDrafts";
import { answerSource, replyWith } from "../aiAnswers";
import type { QueryData } from "../askOptions";

// What the drafts of orders and quotes share.

/** Whom a sentence names: the record that is meant, and the name as the shop writes it. Of two that it may be, neither. */
export function draftedCustomer(said: string, customers: readonly Customer[]) {
  const folded = foldName(said);
  const rivals = customers.filter(({ name }) => foldName(plainText(name)).startsWith(folded));
  const names = rivals.map(({ name }) => name.trim());
  if (said && rivals.length > 1 && !names.some((name) => foldName(plainText(name)) === folded)) {
    return { customerName: "", whichOne: `「${said}」是哪一家：${names.join("、")}？带入后请选客户。` };
  }
  const customer = findDraftCustomer(said, customers);
  return { customer, customerName: customer?.name ?? said };
}

/** What the lines come to, and what the customer is asked for them. */
export const sumText = ({ total, due }: Pick<OrderDraft, "total" | "due">, asked: "应收" | "报" = "应收") =>
  `合计 ${formatFixed(total)} 元${due === undefined ? "" : `，${asked} ${formatFixed(due)} 元`}`;

/** Why a draft asks for less than its lines come to; empty where that was agreed on for this time. */
export const rateText = (
  { due, priceOverride, customerName }: Pick<OrderDraft, "due" | "priceOverride" | "customerName">,
  customer: Customer | undefined,
  page: "开单页" | "报价单",
) =>
  due === undefined || priceOverride
    ? ""
    : `客户「${customerName}」有 ${customer?.discountRate}% 协议折扣，${page}会自动带出。`;

/**
 * The price list with what the shop has made most often in front: of several widths or sizes, of which nobody has named one,
 * that is meant.
 */
export function mostSoldFirst({ products, orders }: Pick<QueryData, "products" | "orders">): readonly Product[] {
  const sold = new Map<string, number>();
  for (const { productId } of orders.flatMap(({ items }) => items)) sold.set(productId, (sold.get(productId) ?? 0) + 1);
  const timesSold = ({ id }: Product) => sold.get(id) ?? 0;
  return [...products].sort((one, other) => timesSold(other) - timesSold(one));
}

/** What the service picked of the candidates; null when it gave no answer, or none that can be used. */
export async function readPicks(answer: Promise<AiAnswer>, candidates: readonly { id: string }[]) {
  try {
    const { picks: given, note, source } = await answer;
    const picks = asListOf(given, (each): DraftPick | null => {
      const { productId, qty } = asObject(each);
      const id = asText(productId);
      return candidates.some((candidate) => candidate.id === id) ? { productId: id, qty: toNumber(qty) } : null;
    });
    return picks.length > 0 ? { picks, source: answerSource({ source }), note: asText(note).trim() } : null;
  } catch {
    return null;
  }
}

type Picks = NonNullable<Awaited<ReturnType<typeof readPicks>>>;

/** What the service says of its picks. Where the sentence told other numbers, that speaks of another draft. */
export const noteOf = (answer: Picks | null, items: readonly DraftPick[]) =>
  answer?.picks.every((pick) => items.some(({ productId, qty }) => productId === pick.productId && qty === pick.qty))
    ? answer.note
    : "";

/** 胸排45个: with the names of the price list for what it lacks and only sounds like them; null where there is none such. */
export function asSold({ typed, shop }: Sentence, offers: readonly Offer[], products: readonly Product[]) {
  const lacking = offers.filter((offer) => offer.products.length === 0);
  const heard = lacking
    .flatMap(({ item }) => [...item.words, ...item.unknown])
    .flatMap((word) => {
      const isHeard = (name: string) => soundOf(name) === soundOf(word) || pinyinInitials(name) === word;
      const [name, other] = nearestNames(word, products).filter(isHeard);
      return name && name !== word && !other && typed.includes(word) ? { word, name } : [];
    });
  if (heard.length === 0) return null;
  const meant = heard.reduce((text, { word, name }) => text.replaceAll(word, name), typed);
  const told = new Set(heard.map(({ word, name }) => `「${word}」按「${name}」`));
  return { sentence: readSentence(meant, shop), told: `${[...told].join("，")}拟的。` };
}

/** Asks whether another word was meant, with the sentence as it then is. */
export function askNearest(typed: string, wanted: readonly string[], products: readonly Product[]) {
  const near = wanted.flatMap((word) =>
    nearestNames(word.toLowerCase(), products).map((name) => ({ word, name: name.toUpperCase() })),
  );
  const [first] = near;
  if (!first) return null;
  const names = [...new Set(near.filter(({ word }) => word === first.word).map(({ name }) => name))];
  return replyWith(`货品档案里没有「${first.word}」，是不是「${names.join("」「")}」？`, {
    followups: names.map((name) => typed.replace(first.word, name)),
  });
}
