import { toCents } from "../core/basics/numbers";
import { toHalfWidth } from "../core/basics/texts";
import { findWantedTable, readWantedRow } from "../core/reading/pastedTable";
import { EXTRACT_MAX_ITEMS } from "./limits";
import { normalizeOrderExtract } from "./normalizeExtract";
import type { OrderExtract } from "./orderExtract";

/** 38.5, ¥1,280.00 and 12元/张; 约300 and 680元/千张 are no price of one piece. */
const PRICE = /^[¥￥]?\s*(\d[\d,]*(?:\.\d+)?)\s*(?:元|圆)?(?:\s*\/\s*[^\d千百万]{1,2})?$/;

/** 80个 in one cell; 20盒/200张 and 3-5 tell no number. */
const COUNT = /^(\d[\d,]*(?:\.\d+)?)\s*(\D{0,3})$/;

const NUMBER = /^\d[\d,]*(?:\.\d+)?$/;

/**
 * The rows of a text in which a single blank parts the cells, as in a PDF: 律师名片 90x54mm 300g 20 盒 25.00. What is too much
 * for the columns belongs to the size. None where a row cannot be parted with certainty.
 */
export function wantedLines(text: string): string[][] {
  const lines = text.split(/\r?\n/).map((line) => line.trim().split(/\s+/));
  const { at = -1, columns } = findWantedTable(lines) ?? {};
  const heads = lines[at];
  if (!heads || !columns || columns.spec < 0) return [];
  const { spec, count, unit, price } = columns;
  const rows = lines
    .slice(at + 1)
    .filter((cells) => cells.length >= heads.length - 1 && cells.some((cell) => NUMBER.test(cell)));
  const parted = rows.map((cells) => {
    const end = spec + 1 + cells.length - heads.length;
    return [...cells.slice(0, spec), cells.slice(spec, end).join(" "), ...cells.slice(end)];
  });
  const isSure = (cells: readonly string[]) =>
    [count, price].every((place) => place < 0 || NUMBER.test(cells[place] ?? "")) &&
    (unit < 0 || /^\D+$/.test(cells[unit] ?? ""));
  return parted.every(isSure) ? [heads, ...parted] : [];
}

/**
 * A customer's list of what is to be made, read here and without any service. Null where no table names goods and their
 * number.
 */
export function extractWantedList(tables: readonly (readonly string[][])[], customerName: string): OrderExtract | null {
  const items = tables.flatMap((table) => {
    const wanted = findWantedTable(table);
    if (!wanted) return [];
    const isPriceOfOne = !/[百千万]/.test(table[wanted.at]?.[wanted.columns.price] ?? "");
    return table.slice(wanted.at + 1).flatMap((cells) => {
      const { name, spec, count, unit, price } = readWantedRow(wanted, cells);
      if (!name || !count) return [];
      const [, yuan] = (isPriceOfOne && PRICE.exec(toHalfWidth(price))) || [];
      const [, qty, counted] = COUNT.exec(toHalfWidth(count)) ?? [];
      const unitPriceCents = yuan ? toCents(Number(yuan.replaceAll(",", ""))) : null;
      return {
        name,
        spec,
        qty,
        unit: unit || counted,
        unitPriceCents,
        processes: wanted.more.map((column) => cells[column] ?? ""),
        confidence: 1,
      };
    });
  });
  const read = (some: object[]) =>
    normalizeOrderExtract({ items: some, customer: { name: customerName, confidence: 1 } });
  // The service reads no more at a time.
  const parts = items.flatMap((_, place) =>
    place % EXTRACT_MAX_ITEMS === 0 ? (read(items.slice(place, place + EXTRACT_MAX_ITEMS)).extract ?? []) : [],
  );
  const [extract] = parts;
  return extract ? { ...extract, items: parts.flatMap((part) => part.items) } : null;
}
