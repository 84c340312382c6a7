import { formatFixed, toCents } from "../../core/basics/numbers";
import { readNumeral } from "../../core/basics/numerals";
import type { Product } from "../../core/records/product";
import { isSoldByArea } from "../../core/sizes";
import {
  drawingPrintsIn,
  drawingProductsOf,
  foldingProductsOf,
  isSoldBySheet,
  productText,
  sheetPriceCandidates,
  toCandidate,
} from "./drawingProducts";
import { isSameSheet, parseSheetSpec } from "./sheetSpec";
import type { DrawingColor, DrawingServices, FoldMode, FoldRow, SheetGroup, SheetPriceRow } from "./sheetTypes";

// What the sheets of a drawing set cost by the shop's own price list. A price that it lacks stays open.

const unpriced = { unitPriceCents: null, amountCents: 0, productId: "", productName: "" } as const;

const wholeCopies = (copies: number) => Math.max(1, Math.round(copies));

/** Each sheet at the price of one like it, else by its area. */
export function priceSheets(
  groups: readonly SheetGroup[],
  products: readonly Product[],
  color: DrawingColor,
  copies = 1,
): SheetPriceRow[] {
  const drawings = drawingProductsOf(products, color);
  const sheets = drawings.flatMap((product) => {
    const spec = isSoldBySheet(product) ? parseSheetSpec(productText(product)) : null;
    return spec ? [{ product, spec }] : [];
  });
  const byArea = drawings.find(isSoldByArea);

  return groups.map((sheet): SheetPriceRow => {
    const qty = sheet.pages * wholeCopies(copies);
    const priced = (product: Product, cents: number, basis: "sheet" | "area", priceNote: string): SheetPriceRow => ({
      sheet,
      unitPriceCents: cents,
      qty,
      amountCents: cents * qty,
      basis,
      productId: product.id,
      productName: product.name,
      priceNote,
      candidates: [],
    });
    const same = sheet.custom ? undefined : sheets.find(({ spec }) => isSameSheet(spec, sheet))?.product;
    if (same) return priced(same, toCents(same.price), "sheet", "按张");
    if (byArea) {
      const { price } = byArea;
      const note = `按㎡ ${price} 元 × ${formatFixed(sheet.areaSqm)}㎡`;
      return priced(byArea, toCents(price * sheet.areaSqm), "area", note);
    }
    const candidates = sheetPriceCandidates(sheet, products, color);
    return { ...unpriced, sheet, qty, basis: "none", priceNote: "价目表里没有该图幅", candidates };
  });
}

const FOLD_NAMES: Readonly<Record<FoldMode, string>> = {
  none: "叠图",
  plain: "叠图",
  a4: "A4 叠",
  accordion: "手风琴折",
};

export const foldName = (mode: FoldMode) => FOLD_NAMES[mode];

/** "A1", or "A1加长" for every longer one: folding has no steps. */
export const foldSize = ({ base, extended }: Pick<SheetGroup, "base" | "extended">) =>
  extended ? `${base}加长` : base;

/** One row for each size that is folded. */
export function foldServiceRows(
  groups: readonly SheetGroup[],
  products: readonly Product[],
  { fold, copies }: Pick<DrawingServices, "fold" | "copies">,
): FoldRow[] {
  if (!fold) return [];
  const folding = foldingProductsOf(products);
  return groups
    .filter(({ custom }) => !custom)
    .map((sheet): FoldRow => {
      const qty = sheet.pages * wholeCopies(copies);
      const row = { key: `fold@${sheet.key}`, label: `叠图 ${sheet.label}`, sheet, qty };
      const named = new RegExp(`${sheet.base}(?!\\d)`, "i");
      const product = folding.find((each) => {
        const text = `${each.name} ${each.spec}`;
        return isSoldBySheet(each) && named.test(text) && text.includes("加长") === sheet.extended;
      });
      if (!product) {
        const candidates = folding.slice(0, 4).map((each) => toCandidate(each, "叠图价目"));
        return { ...unpriced, ...row, priceNote: `价目表里没有「叠图，${foldSize(sheet)}」`, candidates };
      }
      const cents = toCents(product.price);
      const { id: productId, name: productName } = product;
      const price = { unitPriceCents: cents, amountCents: cents * qty, priceNote: "按张" };
      return { ...row, ...price, productId, productName, candidates: [] };
    });
}

export const MOST_COPIES = 99;
const COPIES = /(?<![\d.一二两三四五六七八九十])(\d{1,3}|[一二两三四五六七八九十]{1,3})\s*[份套]/;
const NO_FOLDING = /(?:不|不用|不需要|不要|不必|无需|免)(?:折?叠|折)/;
const FOLDING = /叠图|折叠|[折叠]好|手风琴|a4\s*叠|[折叠]成\s*a4|a4\s*折/i;

/** What the note says of copies where they are too many to be counted here; empty for all others. */
export function tooManyCopies(note: string): string {
  const copies = Number(/(\d{3,})\s*[份套]/.exec(note)?.[1]);
  return copies > MOST_COPIES ? `说明写了 ${copies} 份，这里最多算 ${MOST_COPIES} 份：请带入后在开单页改份数。` : "";
}

/** "A1 两份，A2 三份", "蓝图、白图各一套": all sheets are counted and priced as one, and the user is told. */
export function differentWishes(note: string): string {
  const copies = [...note.matchAll(new RegExp(COPIES, "g"))].map(([, count = ""]) => readNumeral(count));
  return [
    new Set(copies).size > 1 ? "说明里有几种份数，这里全部按同一个份数算，请核对。" : "",
    drawingPrintsIn(note).length > 1 ? "说明里蓝图和白图都有，这里全部按一种计价，请核对。" : "",
  ].join("");
}

/** What the order note wants beside the prints. */
export function parseDrawingServices(note: string): DrawingServices {
  const copies = readNumeral(COPIES.exec(note)?.[1] ?? "") ?? 1;
  const isRefused = NO_FOLDING.test(note);
  const isWanted = FOLDING.test(note);
  const fold = isWanted && !isRefused;
  const mode = note.includes("手风琴") ? "accordion" : /a4/i.test(note) ? "a4" : "plain";
  return {
    copies: copies >= 1 && copies <= MOST_COPIES ? copies : 1,
    fold,
    foldMode: fold ? mode : "none",
    foldFromNote: isRefused || isWanted,
  };
}
