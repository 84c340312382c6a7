import { normalizeDiscountRate, roundMoney } from "../../core/basics/numbers";
import type { PieceOf } from "../../core/reading/pieces";
import { fitOf, wordsOf } from "../../core/reading/priceList";
import { alsoCalled, isCraft, isPrinting } from "../../core/reading/words";
import type { Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import { atPriceFor, type DraftPick, type DraftProduct, type Offer } from "./matchProducts";
import { isFee, NOTHING, shown, type WantedItem } from "./phrases";
import { amountOf, isPriceFor, quantityOf, sheetsOfCopy } from "./quantities";

// Each thing that was asked for, with the product that it is drafted as.

export interface DraftLine {
  item: WantedItem;
  /** None where the price list has nothing like it. */
  product?: DraftProduct;
  /** What was said of it and the product is not. */
  unmet: readonly string[];
  /** It comes in several kinds or sizes at several prices, and the sentence names none. */
  isVariantOpen?: boolean;
  /** What was said of its price, which the product has now. */
  agreed?: PieceOf<"money" | "rate">;
  /** What the list asks, where the price that was said is out of all proportion to it. */
  usual?: Money;
  /** Its unit is that of the price that was said, and not the list's. */
  isInOtherUnit?: true;
  /** 海报不要钱, beside others that are paid for. */
  isFree?: true;
  /** How many the service took, for where the sentence tells no number. */
  qty?: number;
}

const withoutLimit = ({ name }: Product) => name.replace(/(?:\d+张纸?-)?\d+张纸?以内/, "");

/** The likeliest product; of bindings the one for books of this thickness. */
function bestOf({ item, products }: Offer): Product | undefined {
  const [best] = products;
  const sheets = sheetsOfCopy(item.on ?? item);
  if (!best || !sheets || !wordsOf(best).mostSheets) return best;
  const limitOf = (product: Product) => wordsOf(product).mostSheets ?? 0;
  const fitting = products.filter((each) => withoutLimit(each) === withoutLimit(best) && limitOf(each) >= sheets);
  return fitting.sort((a, b) => limitOf(a) - limitOf(b))[0] ?? best;
}

function isVariantOpen({ item, products }: Offer, best: Product): boolean {
  const { figures, words: named, traits } = item;
  const { size, width, words, traits: known } = wordsOf(best);
  // Prints are on A4 where nobody says otherwise; drawings are on any paper.
  const isPaperOpen = known.paper !== undefined && !traits.paper && !item.on && !/[打复]印/.test(best.name);
  const isGradeOpen = known.grade !== undefined && !traits.grade;
  // 图纸 is the category of several kinds of drawings.
  const isKindOpen = named.length > 0 && named.every((word) => fitOf(word, best) === 2 && !isPrinting(word));
  if (!isKindOpen && !isPaperOpen && !isGradeOpen && ((!size && !width) || figures.size || figures.width)) return false;
  const isOther = (product: Product) => {
    const other = wordsOf(product);
    const isSame =
      String(other.size) === String(size) &&
      other.width === width &&
      other.traits.paper === known.paper &&
      other.traits.grade === known.grade;
    const isSameArticle = String(other.words) === String(words);
    return product.price !== best.price && (isKindOpen ? !isSameArticle : isSameArticle && !isSame);
  };
  return products.some(isOther);
}

/** 塑料牌, 挂绳: of what nobody knows the word that ends like a thing. 杯套，印他家logo names it first. */
const IS_THING = /[牌架夹盒框袋套板笔布膜绳灯箱章]子?$/;
const thingIn = (unknown: readonly string[]) => unknown.find((word) => IS_THING.test(word)) ?? unknown[0];

/** What is sold, where the price list has no such product. */
function nameOf(item: WantedItem): { name: string; thing: string | undefined } {
  const words = item.words.filter((word) => !isPrinting(word) || item.unknown.length === 0);
  const thing = words.length > 0 ? undefined : thingIn(item.unknown);
  return { name: shown({ ...item, words, unknown: thing ? [thing] : [] }), thing };
}

/** 运费15, 聘书50本，8块一本 and 刻一枚合同章，60块钱: what the price list lacks can be sold at the price that was said. */
function ownLine(item: WantedItem): DraftProduct | undefined {
  const { price, figures } = item;
  const { count } = figures;
  const { name } = nameOf(item);
  const isPrice = price?.kind === "money" && /^(?:fee|price)$/.test(price.role);
  // 灯笼20个，300块
  const number = isPrice ? 1 : count?.kind === "count" ? count.value : 0;
  if (!name || price?.kind !== "money" || price.role === "paid" || !number) return undefined;
  const [, said = "个"] = /[一每/]\s*(\S)/.exec(price.text) ?? [];
  const unit = price.role === "fee" ? "项" : count?.kind === "count" ? count.unit : said;
  return { id: "", name, category: "其他服务", spec: "", unit, price: roundMoney(price.value / number) };
}

/** The unit in which it was told how much of it: 20个, 3平方, 5米. */
function unitSaid({ figures: { count, area, length, width, size } }: WantedItem): string {
  if (count?.kind === "count" && count.value > 0) return count.unit;
  return area || (length && width) ? "平米" : length ? "米" : size ? "块" : "";
}

/** 灯笼20个 that the price list lacks stand in the draft to be priced; without a number they are no line. */
export function asOpenLine(line: DraftLine, _place: number, lines: readonly DraftLine[]): DraftLine {
  const { item, product } = line;
  const { name, thing } = nameOf(item);
  const unit = unitSaid(item);
  const { count } = item.figures;
  // 照片都过个塑，7张 brings them along.
  const isBrought = lines.some(
    (other) => other.item !== item && other.item.words.some(isCraft) && other.item.figures.count === count,
  );
  if (product || isBrought || !unit || !/.[\u4e00-\u9fa5]/.test(name)) return line;
  return {
    ...line,
    item: { ...item, unknown: item.unknown.filter((word) => word !== thing) },
    product: { id: "", name, category: "", spec: "", unit, price: 0 },
  };
}

/**
 * 工程图纸20米，每米5块: a price for what was measured, also of what the list sells by the piece. 横幅3条，每条56 are pieces, also
 * where it sells metres.
 */
function inUnitOfPrice(line: DraftLine): DraftLine {
  const { item, product } = line;
  const { length, size, area, count } = item.figures;
  const price = (item.price?.kind === "money" && item.price.role === "price" && item.price.text) || "";
  const [, piece] = /[一每/]\s*([块张个条幅面])/.exec(price) ?? [];
  const isCountedSo = count?.kind !== "count" || count.unit === piece;
  if (product && piece && isCountedSo && (isSoldByArea(product) || isSoldByLength(product)))
    return { ...line, isInOtherUnit: true, product: { ...product, unit: piece } };
  const [, said] = /[一每/]\s*([米平])/.exec((item.price?.kind === "money" && item.price.text) || "") ?? [];
  const isMeasured = said === "米" ? length : (size ?? area);
  if (!product || !said || !isMeasured || isSoldByArea(product) || isSoldByLength(product)) return line;
  return { ...line, isInOtherUnit: true, product: { ...product, unit: said === "米" ? "米" : "平米" } };
}

const IS_SUM = /^(?:asked|amount|total|paid)$/;
/** Who rounds up takes hardly more; else the money may be a mistake, or for more. */
const MOST_ROUNDED = 1.2;
/** What was said that one piece costs; nothing where the sum is for something else, or no more than all is asked for anyway. */
function agreedPrice({ item, product }: DraftLine, isAlone: boolean, discountRate: number): Money | undefined {
  const { price, traits } = item;
  if (!price || !product || !isPriceFor(price, product)) return undefined;
  if (price.kind === "rate") return roundMoney((product.price * price.value) / 100);
  if (price.role === "less each") return roundMoney(product.price - price.value);
  // 一毛五一面 for sheets with two sides
  if (!IS_SUM.test(price.role))
    return /[一每]面/.test(price.text) && traits.sides === "双面" ? roundMoney(price.value * 2) : price.value;
  // 算25 for three boxes at 30 is what each costs, as 2毛 is for ten sheets; 80 is for all.
  const quantity = quantityOf(product, item);
  const amount = amountOf(quantity);
  const isOfOne =
    !/^(?:total|paid)$/.test(price.role) &&
    amount > 1 &&
    price.value <= product.price &&
    (price.value * 2 >= product.price || price.value < 1);
  if (isOfOne) return price.value;
  const each = price.value / amount;
  // A board of 37.80 for 40: what is above the price list can only be a higher price.
  const listed = roundMoney((product.price * amount * discountRate) / 100);
  const isMore =
    !quantity.lacks && price.value > listed && (price.role !== "paid" || price.value <= listed * MOST_ROUNDED);
  if (isAlone) return isMore ? Math.ceil(roundMoney(each * 10_000) / 100) / 100 : undefined;
  return roundMoney(roundMoney(each) * amount) === price.value ? roundMoney(each) : undefined;
}

/** 每次500 for leaflets at 0.50 was no price, and 宣传单100张，200 may be as many again. */
const mostTimes = ({ price }: WantedItem) => (price?.kind === "money" && IS_SUM.test(price.role) ? 2 : 5);

/** 纸袋 at 0.12 are no 手提袋 at 4.50, though some call these so. */
const isOnlyAlike = ({ words }: WantedItem, product: DraftProduct) =>
  words.length > 0 &&
  words.every((word) => fitOf(word, product) < 3 && alsoCalled(word).length > 0 && !isPrinting(word));

function withFree(line: DraftLine): DraftLine {
  const { product, item } = line;
  const isFree = product && item.price?.kind === "rate" && item.price.value === 0;
  return isFree ? { ...line, isFree, product: { ...product, price: 0 } } : line;
}

/** Prices that were said. A customer's rate is taken off all lines or none, so it must not meet one that was agreed on. */
function atAgreedPrices(lines: readonly DraftLine[], discountRate: number | undefined): readonly DraftLine[] {
  const rate = normalizeDiscountRate(discountRate);
  const isAlone = lines.filter(({ item }) => !isFee(item)).length === 1;
  const prices = lines.map((line) => agreedPrice(line, isAlone, rate) ?? 0);
  const isMixed = lines.some(({ product, isFree }, place) => product && !isFree && !prices[place]);
  if (isMixed && rate !== 100) return lines;
  return lines.map((line, place) => {
    const { product, item } = line;
    const price = prices[place] ?? 0;
    if (!product || !item.price || price <= 0) return line;
    const isFar =
      !line.isInOtherUnit && Math.max(price, product.price) > Math.min(price, product.price) * mostTimes(item);
    const usual = isFar && product.price > 0 ? product.price : undefined;
    const other = usual && isOnlyAlike(item, product) ? ownLine(item) : undefined;
    if (other) return { item, unmet: [], agreed: item.price, product: other };
    // 过塑8张，A3的三块一张: at its own price it is what was said.
    const isOwn = item.price.kind === "money" && item.price.role === "price";
    const [unmet, spec] = isOwn
      ? [[], [product.spec, ...line.unmet].filter(Boolean).join(" ")]
      : [line.unmet, product.spec];
    return { ...line, unmet, agreed: item.price, usual, product: { ...product, price, spec } };
  });
}

/** The lines of a draft. What the service picked goes before the program's own choice, and what it forgot is added. */
export function draftLines(
  offers: readonly Offer[],
  products: readonly Product[],
  customer: (Pick<Customer, "prices"> & Partial<Pick<Customer, "discountRate">>) | null | undefined,
  picks: readonly DraftPick[] = [],
): readonly DraftLine[] {
  const price = atPriceFor(customer);
  const open = [...picks];
  const take = (isMeant: (pick: DraftPick) => boolean) => {
    const place = open.findIndex(isMeant);
    return place < 0 ? undefined : open.splice(place, 1)[0];
  };
  const productOf = (pick: DraftPick | undefined) => products.find(({ id }) => id === pick?.productId);
  const taken = offers.map((offer) => take(({ productId }) => offer.products.some(({ id }) => id === productId)));
  const lines = offers.map((offer, place): DraftLine => {
    // What no product is called the service may know by another name.
    const pick = taken[place] ?? (offer.products.length === 0 ? take(() => true) : undefined);
    const picked = productOf(pick);
    const product = picked ?? bestOf(offer);
    const own = product ? undefined : ownLine(offer.item);
    if (own) return { item: offer.item, unmet: [], agreed: offer.item.price, product: own };
    return {
      item: offer.item,
      unmet: offer.unmet,
      ...(product && { product: price(product), isVariantOpen: isVariantOpen(offer, product) }),
      ...(pick && { qty: pick.qty }),
    };
  });
  const more = (offers.length > 0 ? [] : open).flatMap((pick): DraftLine[] => {
    const product = productOf(pick);
    return product ? [{ item: NOTHING, product: price(product), unmet: [], qty: pick.qty }] : [];
  });
  return atAgreedPrices([...lines.map(inUnitOfPrice).map(withFree), ...more], customer?.discountRate);
}
