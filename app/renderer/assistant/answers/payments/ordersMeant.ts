import { datePart } from "../../../core/basics/dates";
import { isWithin } from "../../../core/periods";
import { isA, type Piece } from "../../../core/reading/pieces";
import type { Order } from "../../../core/records/order";

// Which of a customer's orders a sentence speaks of.

/** 昨天台历的钱, 昨天拿的那批, 昨天启明中学那个锦旗 and 去年那笔尾款 tell when the work was done, and not when it was paid. */
export const findDaysOfWork = (pieces: readonly Piece[]) =>
  pieces.find((piece, place) => {
    const [next, further] = pieces.slice(place + 1);
    if (!next || !isA("day", "period")(piece)) return false;
    const isOfThat = isA("customer")(next) && further !== undefined && /^[那这]/.test(further.text);
    return isOfThat || next.kind === "goods" || /^[的那这拿做印订]/.test(next.text);
  });

const ORDER_NUMBER = /^[a-z]{2}\d{8,}$/i;
/** The orders that the sentence means; all where it tells nothing of them. */
export function ordersMeant(orders: readonly Order[], pieces: readonly Piece[]): readonly Order[] {
  const goods = pieces.filter(isA("goods"));
  const days = findDaysOfWork(pieces);
  const range = days && "range" in days ? days.range : undefined;
  const numbers = pieces.filter(({ text }) => ORDER_NUMBER.test(text)).map(({ text }) => text.toUpperCase());
  const tells: readonly ((order: Order) => boolean)[] = [
    ({ code }) => numbers.includes(code.toUpperCase()),
    ({ businessDate }) => range !== undefined && isWithin(range, datePart(businessDate)),
    ({ items }) => goods.length > 0 && goods.every(({ word }) => items.some(({ name }) => name.includes(word))),
  ];
  // 今天那单再加2个易拉宝: what does not fit any of them tells something else.
  return tells.reduce((left, isMeant) => {
    const meant = left.filter(isMeant);
    return meant.length > 0 ? meant : left;
  }, orders);
}
