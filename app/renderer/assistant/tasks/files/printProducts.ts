import type { Product } from "../../../core/records/product";
import { sidesInText } from "./printJob";

// Which of the shop's products a printed page is charged by.

export type PrintColor = "color" | "bw";

/** What a product says of the pages that it prices; nothing where it fits any. */
export interface PrintProductTraits {
  product: Product;
  color?: PrintColor;
  side?: "single" | "double";
  paper?: string;
}

export interface PrintWish {
  kind: PrintColor;
  sided: "single" | "double";
  /** Nothing for a page of a size without a name. */
  paper?: string;
}

/** Sizes that a text names: neither part of a longer code nor of a number, but also right behind a weight ("70gA4"). */
const PAPERS = /(?<!(?<!\d)[A-Z]|\d)[AB]\d(?!\d)/g;
const PRINTED_PAPERS = ["A3", "A4", "A5", "B5"];

export function paperFromText(text: string): string | undefined {
  const named: readonly string[] = text.toUpperCase().match(PAPERS) ?? [];
  return PRINTED_PAPERS.find((paper) => named.includes(paper)) ?? named[0];
}

const PRINT_SERVICE = /打印|复印|彩印|彩打|快印|数码|输出/;
/** Papers that are coloured, or made for colours: black prints on them too. */
const COLORED_PAPER = /彩色(?:激光|卡|封皮|封面|隔页|皮纹)纸/g;
const COLOR = /彩色|彩印|彩打|全彩|colou?r/i;
const BLACK = /黑白|灰度|单黑|black/i;

function colorFromText(text: string): PrintColor | undefined {
  const printed = text.replace(COLORED_PAPER, "");
  if (COLOR.test(printed)) return "color";
  return BLACK.test(printed) ? "bw" : undefined;
}

/** Nothing for a product that prints no pages. */
export function printProductTraits(product: Product): PrintProductTraits | undefined {
  const text = `${product.name} ${product.category} ${product.spec}`;
  if (!PRINT_SERVICE.test(text)) return undefined;
  return { product, color: colorFromText(text), side: sidesInText(text), paper: paperFromText(text) };
}

/** How well the product fits; -1 when it prices other pages. */
export function scorePrintProduct({ product, color, side, paper }: PrintProductTraits, wish: PrintWish): number {
  const isOther = (color && color !== wish.kind) || (side && side !== wish.sided) || (paper && paper !== wish.paper);
  if (isOther) return -1;
  return (
    (color ? 8 : 1) +
    (side ? 4 : 1) +
    (paper ? 4 : 0) +
    (/复印打印|数码快印|黑白打印|彩色打印/.test(product.category) ? 2 : 0) +
    (product.name.includes("打印") ? 1 : 0) +
    (/[张份]/.test(product.unit) ? 1 : 0)
  );
}

export function pickPrintProduct(
  traits: readonly PrintProductTraits[],
  wish: PrintWish,
): PrintProductTraits | undefined {
  const [best] = traits
    .map((each) => ({ each, score: scorePrintProduct(each, wish) }))
    .filter(({ score }) => score >= 0)
    .sort(
      (a, b) =>
        b.score - a.score ||
        a.each.product.name.length - b.each.product.name.length ||
        (a.each.product.id < b.each.product.id ? -1 : 1),
    );
  return best?.each;
}
