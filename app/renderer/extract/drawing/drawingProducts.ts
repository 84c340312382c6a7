import { roundMoney } from "../../core/basics/numbers";
import type { Product } from "../../core/records/product";
import { isSoldByArea } from "../../core/sizes";
import { isSameSheet, parseSheetSpec } from "./sheetSpec";
import type { DrawingCandidate, DrawingColor, SheetGroup } from "./sheetTypes";

// The shop's products that drawings are charged by.

export const productText = ({ name, spec, category }: Pick<Product, "name" | "spec" | "category">) =>
  [name, spec, category].filter(Boolean).join(" ");

const isOnSale = ({ active, price }: Product) => active !== false && price > 0;
export const isSoldBySheet = ({ unit }: Pick<Product, "unit">) => unit.includes("张");

const DRAWING_WORDS = /图纸|工程图|施工图|平面图|蓝图|白图|晒图|CAD|图框|图幅/i;
const FOLDING_WORDS = /叠图|折叠/;

function fitsColor(product: Product, color: DrawingColor): boolean {
  const text = productText(product);
  if (/彩图|彩色/.test(text)) return false;
  if (/蓝图|晒图/.test(text)) return color === "blue";
  return color === "white" || !text.includes("白图");
}

/** What the shop sells as drawings of the colour. */
export const drawingProductsOf = (products: readonly Product[], color: DrawingColor) =>
  products.filter(
    (product) => isOnSale(product) && DRAWING_WORDS.test(productText(product)) && fitsColor(product, color),
  );

export const foldingProductsOf = (products: readonly Product[]) =>
  products.filter((product) => isOnSale(product) && FOLDING_WORDS.test(productText(product)));

export const toCandidate = ({ id, name, spec, unit, price }: Product, reason: string): DrawingCandidate => ({
  id,
  name,
  spec,
  unit,
  price,
  reason,
});

/** The ranked ones, the best first; equal ones stay in the price list's order. */
const bestOf = <Ranked extends { rank: number }>(ranked: readonly Ranked[]) =>
  [...ranked].sort((a, b) => b.rank - a.rank);

/** What may stand in for a sheet that the price list lacks. */
export function sheetPriceCandidates(
  group: Pick<SheetGroup, "base" | "ext">,
  products: readonly Product[],
  color: DrawingColor,
): DrawingCandidate[] {
  const rankOf = (product: Product): [rank: number, reason: string] | undefined => {
    if (isSoldByArea(product)) return [60, "按㎡通用价"];
    if (!isSoldBySheet(product)) return undefined;
    const sheet = parseSheetSpec(productText(product));
    if (!sheet) return [20, "未写幅面"];
    if (isSameSheet(sheet, group)) return [100, "同规格"];
    return sheet.base === group.base ? [80, "同系列不同幅面"] : [40, "其他幅面"];
  };
  const ranked = drawingProductsOf(products, color).flatMap((product) => {
    const [rank, reason] = rankOf(product) ?? [];
    return rank && reason ? [{ rank, candidate: toCandidate(product, reason) }] : [];
  });
  return bestOf(ranked)
    .slice(0, 4)
    .map(({ candidate }) => candidate);
}

// By name alone, for lines and questions that no page was measured for.

const BLUEPRINT_WORDS = /蓝图|晒图/;
const OTHER_PRINTS = /(?:彩色?|黑白)(?:图|打|印|复印|输出|出图)|普通(?:白)?纸/;
/** "不要蓝图，出白图" wants white ones. */
const REFUSED_PRINTS = /(?:不要|不用|不需要|不是|不出|不晒|不打|别)(?:蓝图|晒图|白图|彩色?|黑白)/g;

/** The drawings' own kinds of print that a text asks for. */
export function drawingPrintsIn(text: string): DrawingColor[] {
  const wanted = text.replace(REFUSED_PRINTS, "");
  return [
    ...(BLUEPRINT_WORDS.test(wanted) ? ["blue" as const] : []),
    ...(wanted.includes("白图") ? ["white" as const] : []),
  ];
}

/** What a text wants drawings printed as: blueprints where it says nothing; nothing for prints at the price of a page. */
export function drawingColorIn(text: string): DrawingColor | undefined {
  const [first] = drawingPrintsIn(text);
  return first ?? (OTHER_PRINTS.test(text.replace(REFUSED_PRINTS, "")) ? undefined : "blue");
}

const NAMED_DRAWINGS = /图纸|工程图|施工图|平面图|立面图|剖面图|大样|节点/;
const isSheetOrArea = (product: Product) => product.unit === "张" || isSoldByArea(product);

const namedDrawings = (products: readonly Product[]) =>
  products
    .filter((product) => isOnSale(product) && isSheetOrArea(product))
    .map((product) => ({ product, text: productText(product) }))
    .filter(({ text }) => BLUEPRINT_WORDS.test(text) || NAMED_DRAWINGS.test(text))
    .map(({ product, text }) => ({
      product,
      text,
      isBlueprint: BLUEPRINT_WORDS.test(text),
      sheet: parseSheetSpec(text),
    }));

/** The product that prices exactly the named sheet, such as "A1+1/4". */
export function findDrawingProduct(
  sizeLabel: string,
  products: readonly Product[],
  color: DrawingColor = "blue",
): Product | null {
  const wanted = parseSheetSpec(sizeLabel);
  if (!wanted) return null;
  const fitting = namedDrawings(products)
    .filter(({ sheet, text }) => sheet && isSameSheet(sheet, wanted) && (color === "blue" || text.includes("白图")))
    .map(({ product, isBlueprint }) => ({
      product,
      rank: (isBlueprint ? 100 : 80) + (product.unit === "张" ? 5 : 0),
    }));
  return bestOf(fitting)[0]?.product ?? null;
}

export function drawingProductCandidates(
  sizeLabel: string,
  products: readonly Product[],
  limit = 5,
): { product: Product; reason: string }[] {
  const wanted = parseSheetSpec(sizeLabel);
  if (!wanted) return [];
  const ranked = namedDrawings(products).flatMap(({ product, isBlueprint, sheet }) => {
    if (!sheet) return isBlueprint && isSoldByArea(product) ? [{ product, reason: "按㎡通用价", rank: 60 }] : [];
    if (isSameSheet(sheet, wanted)) return [{ product, reason: "同规格", rank: 100 }];
    const rank = 80 - 10 * Math.abs(sheet.ext - wanted.ext);
    return sheet.base === wanted.base ? [{ product, reason: "同系列不同幅面", rank }] : [];
  });
  return ranked
    .sort((a, b) => b.rank - a.rank || a.product.price - b.product.price)
    .slice(0, limit)
    .map(({ product, reason }) => ({ product, reason }));
}

/** What the named sheet would cost by the price of one that is longer or shorter. */
export function estimateDrawingPrice(
  sizeLabel: string,
  products: readonly Product[],
): { price: number; basedOn: Product } | null {
  const wanted = parseSheetSpec(sizeLabel);
  if (!wanted || wanted.base === "A5") return null;
  // Of two equally near ones the blueprint: white prints cost more.
  const sameBase = namedDrawings(products).flatMap(({ product, isBlueprint, sheet }) =>
    sheet?.base === wanted.base && product.unit === "张"
      ? [{ product, sheet, rank: 100 - 10 * Math.abs(sheet.ext - wanted.ext) + (isBlueprint ? 0.1 : 0) }]
      : [],
  );
  const best = bestOf(sameBase)[0];
  if (!best) return null;
  const price = roundMoney((best.product.price * (1 + wanted.ext)) / (1 + best.sheet.ext));
  return price > 0 ? { price, basedOn: best.product } : null;
}
