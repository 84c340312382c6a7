/*
 * Tells what goods cost a named customer, as plain text with no draft. The customer is settled
 * first, because both the price of each product and the order of the rows depend on it. The answer
 * is null when no customer is named, a measure is given or no product matches.
 */
import { formatFixed } from "../../../core/basics/numbers";
import { priceForCustomer } from "../../../core/orderMath";
import { isA } from "../../../core/reading/pieces";
import type { Sentence } from "../../../core/reading/readSentence";
import { findOffers } from "../../../extract/drafts/matchProducts";
import { readItems } from "../../../extract/drafts/wantedItems";
import { replyWith } from "../aiAnswers";
import type { QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { draftedCustomer } from "./draftPicks";

const MOST = 5;

/** 蓝天设计院的蓝图什么价: what it costs this customer. Null where so many are asked for that a draft tells it better. */
export function answerPrice({ typed, pieces, customerName: said }: Sentence, data: QueryData): AssistantReply | null {
  // 多少钱一盒 asks for the price of one.
  const isMeasured =
    pieces.some(isA("count", "size", "area", "length")) && !/[钱价][一每]\S{1,2}[呢啊呀?？]*$/.test(typed);
  if (!said || isMeasured) return null;
  const { customer, customerName, whichOne } = draftedCustomer(said, data.customers);
  const offers = findOffers(readItems(pieces, data.products), data.products);
  const found = offers.flatMap(({ products }) => products);
  if (found.length === 0) return null;
  const isOwn = (id: string) => customer?.prices?.some(({ productId }) => productId === id) === true;
  // Products with a price of the customer's own come first, so that the cut at MOST drops others
  // before them. Of 7 found with 2 own, the 2 and 3 others are shown, and the rest line says 2.
  const products = [...found.filter(({ id }) => isOwn(id)), ...found.filter(({ id }) => !isOwn(id))];
  const prices = products
    .slice(0, MOST)
    .map(
      (each) =>
        `${each.name}：${formatFixed(priceForCustomer(each, customer))} 元/${each.unit}${isOwn(each.id) ? "（专属价）" : ""}`,
    );
  const more = products.length > MOST ? [`还有 ${products.length - MOST} 种，说出规格就行。`] : [];
  const rate =
    customer && customer.discountRate !== 100
      ? [`开单时「${customerName}」再打 ${customer.discountRate}% 的协议折扣。`]
      : [];
  // The hint to choose a customer after taking the draft over is cut out, as this reply carries no
  // draft.
  return replyWith(
    [...(whichOne ? [whichOne.replace("带入后请选客户。", "")] : []), ...prices, ...more, ...rate].join("\n"),
  );
}
