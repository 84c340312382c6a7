import { newId } from "../../../core/basics/ids";
import { roundMoney, roundQty, sumMoney, toNumber } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { isFilledQuoteItem } from "../../../core/quoteLines";
import type { BidQuoteSlot } from "../../../core/records/bids";
import type { Money } from "../../../core/records/common";
import type { Quote, QuoteItem } from "../../../core/records/quote";

// A package's lines while they are edited: typed once, with the price of each firm beside the others.

export interface BidPriceRow {
  key: string;
  name: string;
  spec: string;
  unit: string;
  /** The same for every firm. */
  qty: number;
  /** One unit price for each slot, in the slots' order. */
  prices: readonly Money[];
  /** The ids of the line in the slots' quotes: a line that stays is no change in the log. */
  lineIds: readonly string[];
}

export const DEFAULT_UNIT = "项";

export const newPriceRow = (slotCount: number): BidPriceRow => ({
  key: newId("row"),
  name: "",
  spec: "",
  unit: DEFAULT_UNIT,
  qty: 1,
  prices: Array.from({ length: slotCount }, () => 0),
  lineIds: Array.from({ length: slotCount }, () => newId("qi")),
});

const isNamed = ({ name }: Pick<BidPriceRow, "name">) => trimmed(name) !== "";

/** Whether the row becomes a line of the quotes. */
export const isUsableRow = (row: Pick<BidPriceRow, "name" | "qty">) => isFilledQuoteItem(row);

/** The place, from 0, of the first row whose prices would count here and be missing in the quotes; -1 for none. */
export const findNamelessPrice = (rows: readonly BidPriceRow[]) =>
  rows.findIndex((row) => !isNamed(row) && row.prices.some((price) => price > 0));

/** As the line of a quote comes to it. */
export const rowAmount = ({ qty, prices }: Pick<BidPriceRow, "qty" | "prices">, slot: number): Money =>
  roundMoney(roundQty(qty) * toNumber(prices[slot]));

export const slotTotal = (rows: readonly Pick<BidPriceRow, "qty" | "prices">[], slot: number): Money =>
  sumMoney(rows, (row) => rowAmount(row, slot));

/** The rows of a stored package. Names and quantities are those of the first firm whose quote is still there. */
export function rowsFromSlotQuotes(slots: readonly Pick<BidQuoteSlot, "quoteId">[], quotes: readonly Quote[]) {
  const lines = slots.map(({ quoteId }) => (quotes.find(({ id }) => id === quoteId)?.items ?? []).filter(isNamed));
  const leading = lines.find(({ length }) => length > 0);
  if (!leading) return [newPriceRow(slots.length)];
  const matched = lines.map((own) => matchLines(leading, own));
  return leading.map(({ name, spec, unit, qty }, place): BidPriceRow => {
    const blank = newPriceRow(slots.length);
    const own = matched.map((each) => each[place]);
    return {
      ...blank,
      ...{ name, spec, unit: unit || DEFAULT_UNIT, qty: toNumber(qty) },
      prices: own.map((line) => toNumber(line?.price)),
      lineIds: own.map((line, slot) => line?.id ?? blank.lineIds[slot] ?? ""),
    };
  });
}

const isSameLine = (one: QuoteItem, other: QuoteItem) =>
  trimmed(one.name) === trimmed(other.name) && trimmed(one.spec) === trimmed(other.spec);

/**
 * One firm's line for each leading one. By place, as they were saved; once a line was added or taken away in one quote
 * alone, the places mean something else, and only what is called the same belongs together.
 */
function matchLines(leading: readonly QuoteItem[], own: readonly QuoteItem[]): readonly (QuoteItem | undefined)[] {
  if (own.length === leading.length) return own;
  const left = [...own];
  return leading.map((line) => {
    const place = left.findIndex((candidate) => isSameLine(candidate, line));
    return place < 0 ? undefined : left.splice(place, 1)[0];
  });
}
