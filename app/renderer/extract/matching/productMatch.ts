import { roundMoney } from "../../core/basics/numbers";
import { rememberEach } from "../../core/basics/rememberEach";
import { priceForCustomer } from "../../core/orderMath";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import type { ItemMatch, ProductCandidate } from "./archiveMatch";
import type { MappedItem } from "./mappedOrder";
import { bigramOverlap, normalizeMatchText, percent } from "./matchText";
import { standardUnit } from "./units";
import { countVariants, isOtherVariant, variantsOf } from "./variants";

// Which of the shop's products a line of a document means.

const LOWEST_SCORE = 5.5;
const SURE_SCORE = 8;
const LEAD = 2;
const FULL_SCORE = 13;
const MOST_CANDIDATES = 4;

type ScoredItem = Readonly<Record<"name" | "spec" | "unit", Pick<MappedItem["name"], "value">>>;

interface Scored extends Pick<ProductCandidate, "confidence" | "reason"> {
  product: Product;
  score: number;
  specConflict: boolean;
}

/** What the names have in common; nothing when it is too little. */
function scoreName(wanted: string, name: string): [score: number, reason: string] | undefined {
  if (wanted === name) return [10, "货品名称完全一致"];
  if (name.length >= 2 && wanted.includes(name)) return [8, "货品名称包含关系"];
  if (wanted.length >= 2 && name.includes(wanted)) return [6, "货品名称包含关系"];
  const likeness = bigramOverlap(wanted, name);
  return likeness >= 0.4 ? [4 * likeness, `名称相似 ${percent(likeness)}`] : undefined;
}

function scoreSpec(wanted: string, spec: string, name: string): [score: number, reason: string] {
  if (spec && wanted && (spec.includes(wanted) || wanted.includes(spec))) return [3, " / 规格匹配"];
  if (spec && name.includes(spec)) return [2, " / 名称含规格"];
  return spec && wanted ? [-1.5, " / 规格不一致"] : [0, ""];
}

/** Every line of a document is held against all products. */
const plainTextsOf = rememberEach(({ name, spec, category }: Product) => ({
  name: normalizeMatchText(name),
  spec: normalizeMatchText(spec),
  category: normalizeMatchText(category),
}));

/** How well a product fits a line; null for not well enough. */
export function scoreProductMatch(item: ScoredItem, product: Product): Scored | null {
  const [name, spec] = [normalizeMatchText(item.name.value), normalizeMatchText(item.spec.value)];
  const plain = plainTextsOf(product);
  const named = name ? scoreName(name, plain.name) : undefined;
  if (!name || !named) return null;
  const [specScore, specReason] = scoreSpec(spec, plain.spec, name);
  const { category } = plain;
  const isOfCategory = category.length >= 2 && name.includes(category);
  const unit = standardUnit(item.unit.value ?? "");
  const isSameUnit = unit !== "" && unit === standardUnit(product.unit);
  const score = named[0] + specScore + (isOfCategory ? 1.5 : 0) + (isSameUnit ? 1 : 0);
  if (score < LOWEST_SCORE) return null;
  return {
    product,
    score,
    confidence: roundMoney(Math.min(0.99, Math.max(0.5, score / FULL_SCORE))),
    reason: named[1] + specReason + (isOfCategory ? " / 分类匹配" : ""),
    specConflict: specScore < 0,
  };
}

function rankProducts(item: ScoredItem, variants: readonly string[], products: readonly Product[]): Scored[] {
  const named = ({ product }: Scored) => countVariants(variants, product);
  return products
    .filter(({ active }) => active !== false)
    .flatMap((product) => scoreProductMatch(item, product) ?? [])
    .sort((a, b) => b.score - a.score || named(b) - named(a))
    .slice(0, MOST_CANDIDATES);
}

function judge([best, next]: readonly Scored[], isOtherKind: boolean): Pick<ItemMatch, "status" | "reason"> {
  if (!best) return { status: "missing", reason: "货品档案里没有匹配到，需要手工选货品" };
  const isAhead = !next || best.score - next.score > LEAD;
  if (best.score >= SURE_SCORE && !best.specConflict && isAhead) {
    if (isOtherKind) {
      return { status: "ambiguous", reason: "同类货品有不同做法 / 规格，需要确认" };
    }
    return { status: "matched", reason: `匹配到货品「${best.product.name}」（${best.reason}）` };
  }
  if (best.specConflict) return { status: "ambiguous", reason: "名称匹配但规格不一致，需要确认" };
  return { status: "ambiguous", reason: next ? "货品命中多个档案，需要确认" : "货品只到相似匹配，需要确认" };
}

const PRICE_TOLERANCE = 0.005;
/** Said of a line as long as nobody knows the customer. */
export const UNSURE_PRICES = "客户未确认，档案价按货品原价";

export function matchExtractItem(
  item: MappedItem,
  index: number,
  products: readonly Product[],
  customer: Pick<Customer, "prices"> | null,
  isCustomerSure: boolean,
): ItemMatch {
  const variants = variantsOf(`${item.name.value ?? ""}|${item.spec.value ?? ""}`);
  const ranked = rankProducts(item, variants, products);
  const isOtherKind = ranked[0] !== undefined && isOtherVariant(variants, ranked[0].product, products);
  const { status, reason } = judge(ranked, isOtherKind);
  // The user is offered the kind that the line names before the one whose name is more alike.
  if (isOtherKind) ranked.sort((a, b) => countVariants(variants, b.product) - countVariants(variants, a.product));
  const selected = status === "matched" ? ranked[0]?.product : undefined;
  const documentUnitPrice = item.unitPrice.value;
  const archiveUnitPrice = selected ? priceForCustomer(selected, customer) : null;
  const unit = item.unit.value ?? "";
  // 45 for a board and 70 for a square metre do not contradict each other.
  const isSameUnit = unit === "" || standardUnit(unit) === standardUnit(selected?.unit ?? "");
  const hasBoth = isSameUnit && documentUnitPrice !== null && archiveUnitPrice !== null;
  return {
    index,
    extractedName: item.name.value ?? "",
    status,
    candidates: ranked.map(({ product, confidence, reason }) => {
      const { id: productId, name, spec, unit, category } = product;
      return { productId, name, spec, unit, category, price: priceForCustomer(product, customer), confidence, reason };
    }),
    ...(selected && { selectedProductId: selected.id }),
    reason,
    ...(selected && item.spec.value === null && { suggestedSpec: selected.spec }),
    ...(selected && item.unit.value === null && { suggestedUnit: selected.unit }),
    ...(archiveUnitPrice !== null && { suggestedUnitPrice: archiveUnitPrice }),
    priceSource: documentUnitPrice !== null ? "document" : archiveUnitPrice !== null ? "archive" : "none",
    documentUnitPrice,
    archiveUnitPrice,
    priceConflict: hasBoth && Math.abs(documentUnitPrice - archiveUnitPrice) > PRICE_TOLERANCE,
    ...(!isCustomerSure && { priceNote: UNSURE_PRICES }),
  };
}

/** The product that a line surely means, told by its name, its description and whatever else is written of it. */
export function findSureProduct(
  { name, spec, more }: { name: string; spec: string; more: string },
  products: readonly Product[],
): Product | undefined {
  const variants = variantsOf(`${name}|${spec}|${more}`);
  const ranked = rankProducts(
    { name: { value: name }, spec: { value: spec || null }, unit: { value: null } },
    variants,
    products,
  );
  const [best] = ranked;
  const isOther = best !== undefined && isOtherVariant(variants, best.product, products);
  return judge(ranked, isOther).status === "matched" ? best?.product : undefined;
}
