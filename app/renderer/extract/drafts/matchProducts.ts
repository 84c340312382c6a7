import { characterPairs } from "../../core/basics/texts";
import { pinyinInitials } from "../../core/names/searchText";
import { priceForCustomer } from "../../core/orderMath";
import { isMistyped } from "../../core/reading/names";
import type { Trait } from "../../core/reading/pieces";
import { fitOf, type Goods, isMaterial, wordsOf } from "../../core/reading/priceList";
import { isCraft, isMatter, isPrinting } from "../../core/reading/words";
import type { Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import type { WantedItem } from "./phrases";

// Which of the shop's products a sentence asks for.

/** A product on offer for a draft, at the customer's price. */
export interface DraftProduct extends Pick<Product, "id" | "name" | "category" | "spec" | "unit"> {
  price: Money;
}

export interface DraftPick {
  productId: string;
  qty: number;
}

/** A thing that was asked for, with the products that may be meant, the likeliest first. */
export interface Offer<P = Product> {
  item: WantedItem;
  products: readonly P[];
  /** What was said of it and none of them is. */
  unmet: readonly string[];
}

/** What is sold less often, and only to those who say it. */
const SPECIAL: Readonly<Partial<Record<Trait, string>>> = { sides: "双面", contents: "不带", length: "加长" };

/** 大号, as it was said, where 大 alone says little. */
const traitText = ([trait, value]: [string, string]) => (trait === "grade" ? `${value}号` : value);

const isNear = (one: number, other: number) => Math.abs(one - other) < 0.005;
export const isSameSize = (one: readonly number[], other: readonly number[]) => {
  const [a, b] = [one, other].map((sides) => [...sides].sort((x, y) => x - y));
  return isNear(a?.[0] ?? 0, b?.[0] ?? 0) && isNear(a?.[1] ?? 0, b?.[1] ?? 0);
};

/** A4黑白复印 is called so by the shop itself, which knows why its copies cost more than its prints. */
function isCalledSo({ words, traits }: WantedItem, product: Goods & { builtin?: boolean }): boolean {
  const known = wordsOf(product);
  const own = Object.entries(known.traits);
  return (
    !product.builtin &&
    words.length === known.words.length &&
    words.every((word) => known.words.includes(word)) &&
    own.length === Object.keys(traits).length &&
    own.every(([trait, value]) => traits[trait as Trait] === value)
  );
}

/** How well the product is the item, by these words for it; 0 when it is something else. */
function closeness(product: Goods, words: readonly string[], item: WantedItem): number {
  const { traits, figures } = item;
  const fits = words.map((word) => fitOf(word, product));
  if (fits.length === 0 || fits.includes(0)) return 0;
  const known = wordsOf(product);
  const size = figures.size?.kind === "size" ? figures.size.sides : undefined;
  const isOfSize = size && known.size && isSameSize(size, known.size);
  // 不锈钢的牌子 40×60 is told by its size.
  if (Math.max(...fits) < 2 && !isOfSize) return 0;
  const told = Object.entries(traits) as [Trait, string][];
  if (told.some(([trait, value]) => (known.traits[trait] ?? value) !== value)) return 0;
  const isSpecial = (Object.entries(SPECIAL) as [Trait, string][]).filter(
    ([trait, value]) => known.traits[trait] === value && traits[trait] !== value,
  );
  const more = fits.includes(3) ? known.words.filter((name) => !words.includes(name)) : [];
  const width = figures.width?.kind === "length" ? figures.width.value : Math.min(...(size ?? [0]));
  const isMeasured = size
    ? isOfSize || (known.width && isNear(width, known.width))
    : [known.width, ...(known.size ?? [])].some((side) => side && isNear(width, side));
  return (
    fits.reduce<number>((sum, fit) => sum + fit * 10, 0) +
    told.filter(([trait]) => trait in known.traits).length * 5 +
    (isMeasured ? 5 : 0) +
    // Of two that are called alike the shop has made its own for a reason.
    (isCalledSo(item, product) ? 0.7 : 0) +
    // Prints are on A4 where nobody says otherwise, whatever else is sold more.
    (!traits.paper && known.traits.paper === "A4" && words.every(isPrinting) ? 0.3 : 0) -
    // 锦旗 alone is the one that comes in no sizes.
    (!isMeasured && (known.size ?? known.width) ? 0.5 : 0) -
    isSpecial.length * 2 -
    more.length
  );
}

/** The words of the item in the ways in which they may be meant: 打印名片 are cards, and 打印资料 prints. */
function waysToSay({ words, traits, figures, unknown }: WantedItem, products: readonly Goods[]): string[][] {
  const { count, copies, pages } = figures;
  // A4纸两包 is paper, and none of it printed; 一包餐巾纸 is something else.
  const isStrange = !("paper" in traits) && unknown.some(({ length }) => length > 1);
  // 气球500个打印校名 are no sheets.
  const isThing =
    isStrange && !("colour" in traits) && count?.kind === "count" && /[个把件只条根支顶]/.test(count.unit);
  if (isThing && words.length > 0 && words.every(isPrinting)) return [];
  if (words.length === 0 && !isStrange && count?.kind === "count" && /[包箱令]/.test(count.unit))
    return [["复印纸"], ["打印纸"]];
  const named = words.filter((word) => !isMatter(word) && !isPrinting(word));
  const isOfSheets =
    pages !== undefined || [count, copies].some((each) => each?.kind === "count" && /[张页]/.test(each.unit));
  const isPaper =
    !words.some(isCraft) &&
    // 起诉状20页打5份
    ([count, copies].some((each) => each?.kind === "count" && each.unit === "页" && words.length === 0) ||
      "paper" in traits ||
      "colour" in traits ||
      words.some(isPrinting) ||
      ("sides" in traits && words.length > 0 && named.length === 0) ||
      (words.length > 0 && named.length === 0 && isOfSheets));
  const prints = isPaper ? [[...named, "打印"]] : [];
  // 图纸 alone is a drawing on its own paper, 黑白图纸 a print.
  if (named.length === 0 && "colour" in traits) return [...prints, [...words]];
  return [
    [...words],
    named,
    // 宣传单 on 铜版纸 is no sheet of it.
    named.filter((word) => !isMaterial(word, products)),
    ...prints,
    ...named.map((_, place) => named.slice(place + 1)),
    // 台历印照片
    ...named.map((_, place) => named.slice(0, named.length - 1 - place)),
    // 彩色优惠券 that the price list lacks are no sheets of A4.
    ...(isPaper && (named.every(isCraft) || "paper" in traits || words.some(isPrinting)) ? [["打印"]] : []),
  ];
}

/** 大号锦旗: of those that come in sizes, the largest, the smallest or the one between them. */
function ofGrade<P extends Goods>({ traits: { grade }, figures }: WantedItem, found: readonly P[]): P | undefined {
  const [first] = found;
  const article = first && String(wordsOf(first).words);
  if (!grade || !/^[大中小]$/.test(grade) || figures.size || !first || wordsOf(first).traits.grade) return undefined;
  const area = (product: P) => (wordsOf(product).size ?? [0]).reduce((one: number, other) => one * other, 1);
  const isKind = (product: P) => {
    const { words, traits } = wordsOf(product);
    return String(words) === article && traits.contents === wordsOf(first).traits.contents;
  };
  const sizes = found.filter((product) => isKind(product) && area(product) > 0).sort((a, b) => area(a) - area(b));
  const place = grade === "小" ? 0 : grade === "大" ? sizes.length - 1 : (sizes.length - 1) / 2;
  return sizes.length > 1 ? sizes[place] : undefined;
}

function offerFor<P extends Goods>(item: WantedItem, products: readonly P[], others: readonly WantedItem[]): Offer<P> {
  // KT板 stands in the category 写真喷绘, and is no 写真 where it is asked for itself.
  const isOthers = (product: P) =>
    others.some(({ words }) => words.some((word) => !item.words.includes(word) && fitOf(word, product) === 3));
  const isNamed = (product: P, words: readonly string[]) => words.some((word) => fitOf(word, product) === 3);
  const ways = waysToSay(item, products);
  for (const words of products.some((product) => isCalledSo(item, product)) ? [[...item.words], ...ways] : ways) {
    const found = products
      .map((product) => ({ product, value: closeness(product, words, item) }))
      .filter(({ product, value }) => value > 0 && (isNamed(product, words) || !isOthers(product)))
      // Among equals the first in the price list is the plainest.
      .sort((a, b) => b.value - a.value);
    const best = found[0] && {
      ...found[0],
      product:
        ofGrade(
          item,
          found.map(({ product }) => product),
        ) ?? found[0].product,
    };
    if (!best) continue;
    const known = wordsOf(best.product);
    const isOfGrade = best.product !== found[0]?.product || known.size !== undefined;
    const left = item.words.filter((word) => !words.includes(word) && !isMatter(word) && !isPrinting(word));
    const traits = Object.entries(item.traits).filter(
      ([trait, value]) =>
        !(trait in known.traits) &&
        !(trait === "grade" && (isOfGrade || item.figures.size)) &&
        value !== "单面" &&
        // Cards are in colour; a drawing is so only where it is called that.
        (value !== "彩色" || best.product.name.includes("图")),
    );
    const { size } = item.figures;
    const isOtherSize = size?.kind === "size" && known.size && !isSameSize(size.sides, known.size);
    const { width } = item.figures;
    const sides = [known.width, ...(known.size ?? [])].filter((side) => side !== undefined);
    const isOtherWidth =
      width?.kind === "length" && sides.length > 0 && !sides.some((side) => isNear(side, width.value));
    const unmet = [
      ...[...left, ...traits.map(traitText)],
      ...(isOtherSize ? [size.text] : []),
      ...(isOtherWidth ? [width.text] : []),
    ];
    return { item, products: [...new Set([best.product, ...found.map(({ product }) => product)])], unmet };
  }
  return { item, products: [], unmet: [] };
}

export function findOffers<P extends Goods & { active?: boolean }>(
  items: readonly WantedItem[],
  products: readonly P[],
) {
  const active = products.filter((product) => product.active !== false);
  return items.map((item): Offer<P> => {
    const { paper } = item.on?.traits ?? {};
    const onPaper = paper ? offerFor({ ...item, traits: { paper, ...item.traits } }, active, items) : undefined;
    if (!onPaper || onPaper.products.length === 0) return offerFor(item, active, items);
    return { ...onPaper, item, unmet: onPaper.unmet.filter((word) => word !== paper) };
  });
}

const MOST_NAMES = 5;
/** 铭片 for 名片, 亚克力牌子 for 亚克力门牌: what the price list has instead of a word that it lacks. */
export function nearestNames(word: string, products: readonly Goods[]): string[] {
  // 兰图 is no CAD蓝图 by all of its name.
  const names = products.flatMap((product) => wordsOf(product).words[0]?.replace(/^[a-z]+/, "") ?? []);
  // 牌子 may be any of 桌牌, 胸牌 and 门牌.
  const kind = word.endsWith("子") ? word.slice(0, -1) : "";
  const isShortFor = (name: string) =>
    name.endsWith(kind.slice(-1)) && [...name].filter((character) => kind.includes(character)).join("") === kind;
  // ylb for 易拉宝
  if (/^[a-z]{2,}$/.test(word)) return [...new Set(names)].filter((name) => pinyinInitials(name) === word);
  const isNear = (name: string) => (kind ? isShortFor(name) : name.length === word.length && isMistyped(word, name, 2));
  return [...new Set(names)].filter(isNear).slice(0, MOST_NAMES);
}

export const atPriceFor =
  (customer: Pick<Customer, "prices"> | null | undefined) =>
  (product: Product): DraftProduct => {
    const { id, name, category, spec, unit } = product;
    return { id, name, category, spec, unit, price: priceForCustomer(product, customer) };
  };

const MOST_CANDIDATES = 18;

/** What the service may choose from: the best for each thing first, then whatever else is called alike. */
export function candidatesOf(offers: readonly Offer[], products: readonly Product[]): Product[] {
  const best = offers.flatMap(({ products: [first] }) => first ?? []);
  const pairs = offers.flatMap(({ item }) => [...item.words, ...item.unknown].flatMap(characterPairs));
  const alike = products.filter(
    ({ active, name }) => active !== false && pairs.some((pair) => name.toLowerCase().includes(pair)),
  );
  return [...new Set([...best, ...offers.flatMap((offer) => offer.products), ...alike])].slice(0, MOST_CANDIDATES);
}
