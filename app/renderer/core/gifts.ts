import { trimmed } from "./basics/texts";
import { isFilledQuoteItem } from "./quoteLines";
import type { Money } from "./records/common";
import type { Quote } from "./records/quote";

// Goods without a price, in orders and quotes: they are a present, or somebody forgot.

interface Line {
  name: string;
  qty: number;
  price: Money;
  spec: string;
  remark: string;
}

interface Form {
  items: readonly Line[];
  /** Names of goods for whose price somebody has typed a 0. */
  gifts?: readonly string[];
  stored?: { items: readonly Line[] };
}

/** The form once a price was typed for the goods of this name: an empty box is no 0. */
export function noteGift<Noted extends Form>(form: Noted, name: string, isZero: boolean): Noted {
  const others = (form.gifts ?? []).filter((each) => each !== name);
  return { ...form, gifts: isZero ? [...others, name] : others };
}

const SAYS_GIFT = /赠|免费/;

/** The places, from 0, of the lines that have come without a price and without a word that they are a present. */
export function findUnpriced({ items, gifts = [], stored }: Form): number[] {
  const isKnown = ({ name }: Line) => stored?.items.some((each) => each.name === name && each.price === 0);
  const isMeant = (line: Line) =>
    gifts.includes(line.name) || SAYS_GIFT.test(`${line.name}${line.spec}${line.remark}`) || isKnown(line);
  return items.flatMap((line, place) => (isFilledQuoteItem(line) && line.price === 0 && !isMeant(line) ? place : []));
}

export const tellPlaces = (lines: readonly number[]) => `第 ${lines.map((line) => line + 1).join("、")} 行`;

/** What the customer would read as free of charge: somebody may have forgotten it. Empty when every line has its price. */
export function tellUnpriced({ items }: Pick<Quote, "items">): string {
  const unpriced = findUnpriced({ items });
  const first = items[unpriced[0] ?? -1];
  if (!first) return "";
  const lines =
    unpriced.length === 1 ? `「${trimmed(first.name)}」` : `「${trimmed(first.name)}」等 ${unpriced.length} 项`;
  return `${lines}没有填报价，客户会看到 0.00`;
}
