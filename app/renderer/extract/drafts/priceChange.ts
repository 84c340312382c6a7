/*
 * Works out what a sentence asks of a draft's prices and answers with new fields, with a question,
 * or with undefined where nothing applies. changePrices goes round by round: readPriceChange finds
 * one statement about money, its pieces are taken out of the sentence, and the next round sees the
 * draft with the prices changed so far. A price for one line is set at once by changePrice. A sum
 * for the whole order waits in `said.whole` until settleWhole passes it to changeTotal, so
 * settleWhole has to come after changePrices. Both changePrices and takeAsSum write to the `said`
 * they are given, which is how later readers know what is left to read.
 */
import { formatFixed, normalizeDiscountRate, roundMoney } from "../../core/basics/numbers";
import { priceForCustomer } from "../../core/orderMath";
import { isA, isDeed, type Piece } from "../../core/reading/pieces";
import type { Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import { clausesOf, isLink, isSmall } from "./clauses";
import { SAYS } from "./draftChange";
import type { Change, Later, Step } from "./laterSentence";
import { findOffers } from "./matchProducts";
import { agreedTotal, isOddSum, type OrderDraft, type OrderDraftItem, totalsOf } from "./orderDraft";
import type { MoneyPiece } from "./orderText";
import { readItems } from "./wantedItems";

// What the next sentence says of a draft's prices: 按25算, 一共80, 每本便宜两块, 打八折.

interface Shop {
  products: readonly Product[];
  customer: Customer | undefined;
}

/** What one clause says of money, and the lines that it names; all where it names none. */
interface Sum {
  piece: MoneyPiece;
  clause: readonly Piece[];
  lines: readonly OrderDraftItem[];
}

const isLower = (piece: Piece) => piece.kind === "deed" && piece.deed === "lower";
/** 少做点 asks for fewer. */
const isCheaper = (piece: Piece) => isLower(piece) && !/[做要印]/.test(piece.text);
/**
 * Asked when cheaper is wanted without a figure, and when a reduction would bring a price to zero
 * or below.
 */
const HOW_CHEAP = "便宜多少？说「按25算」「一共80」或者「打九折」，我就照着改。";

/** 名片太贵了，算他25一盒 tells first which price it is. */
const isTooMuch = (clause: readonly Piece[]) => clause.some(isLower) && clause.filter(SAYS).every(isA("goods"));

/**
 * Only the first item read from the clause counts, and its figures are emptied so that a sum or a
 * number cannot influence the match. A clause without words for goods means every line. Words that
 * match no line give an empty list, which callers must not take for "all".
 */
function linesNamed(clause: readonly Piece[], products: readonly Product[], items: readonly OrderDraftItem[]) {
  const [which] = readItems(clause, [...products, ...items]);
  if (!which || which.words.length === 0) return items;
  return findOffers([{ ...which, figures: {} }], items)[0]?.products ?? [];
}

const isFee = (piece: Piece) => piece.kind === "money" && piece.role === "fee";
const isUsual = (piece: Piece) => piece.kind === "money" && piece.role === "usual";

/**
 * Gives at most one sum per clause, with the lines it is meant for. A clause that names no goods
 * borrows them from the complaint before it: in 名片太贵了，算他25一盒 the 25 goes to 名片. Fees, usual prices
 * and odd sums are passed over here.
 */
function sumOf(pieces: readonly Piece[], products: readonly Product[], items: readonly OrderDraftItem[]) {
  const reason = clausesOf(pieces).find(isTooMuch) ?? [];
  // 再加10张A2，两块的 tells what these cost.
  const isAdded = (clause: readonly Piece[]) =>
    isLink(pieces[pieces.indexOf(clause[0] as Piece) - 1], "more") && clause.some(isA("goods", "trait", "size"));
  const sums = clausesOf(pieces).flatMap((clause): Sum | [] => {
    if (isAdded(clause)) return [];
    const isWhole = clause.some(({ text }) => /一共|总/.test(text));
    const lines = linesNamed(isWhole || clause.some(isA("goods")) ? clause : reason, products, items);
    const told = clause.find(
      (piece): piece is MoneyPiece =>
        isA("money", "rate")(piece) && !isFee(piece) && !isUsual(piece) && !isOddSum(piece),
    );
    // 一盒算他25
    const ofUnit = lines.filter(({ unit }) => told?.text.includes(`一${unit}`));
    // The unit inside the money text narrows the lines only if exactly one has it. Where two lines
    // are counted in 盒, 一盒 decides nothing and the lines found before stay.
    if (told) return { piece: told, clause, lines: ofUnit.length === 1 ? ofUnit : lines };
    return [];
  });
  // A payment is chosen only if no clause tells another sum, so 收了50 does not hide a price told
  // beside it.
  return sums.find(({ piece }) => piece.kind === "rate" || piece.role !== "paid") ?? sums[0];
}

const isSoldBySize = (line: OrderDraftItem) => isSoldByArea(line) || isSoldByLength(line);
/** What one piece costs: of boards that are sold by the square metre people tell no other price, unless they say so. */
const priceOfPiece = (line: OrderDraftItem) =>
  isSoldBySize(line) ? roundMoney(line.price * line.qtyPerCopy) : line.price;

/** Which of both a bare sum is: 130 for five boxes at 30 is the whole, and 28 the price of one. */
function isOfOne({ piece, lines }: Sum, items: readonly OrderDraftItem[], asked: number): boolean | undefined {
  // True means the price of one, false the sum for the whole, and undefined that the caller has to
  // ask. A rate belongs to one line only if the clause picked fewer lines than the draft has; in a
  // draft of one line it therefore goes to the whole.
  if (piece.kind === "rate") return lines.length < items.length;
  if (piece.role === "total") return false;
  const [line, other] = lines;
  const isNamed = lines.length < items.length;
  // 按280 for ten boxes at 30 is no price of one.
  const isBargain = !isNamed && piece.value <= asked && lines.every(({ price }) => piece.value > price * 2);
  // With ten at 30 the order comes to 300: 280 is not above that and is more than twice 30, so it
  // is read as the whole.
  if (piece.role === "price" && piece.text.startsWith("按") && isBargain) return false;
  if (piece.role === "price" || piece.role === "less each") return true;
  // 海报便宜2块 is said of each, 海报便宜20块 may be of all.
  if (piece.role === "less") return !isNamed || !line ? false : piece.value * 4 <= line.price || undefined;
  const isNear = (value: number) => piece.value >= value / 2 && piece.value <= value * 1.5;
  // For a single piece sold by size the price of the piece and the sum of the line are the same,
  // so such a line gives no hint that a sum is a price of one.
  const isOne = (each: OrderDraftItem) => isSoldBySize(each) && each.copies === 1;
  const isPrice = line !== undefined && !other && !isOne(line) && isNear(priceOfPiece(line));
  const isWhole = !isNamed && isNear(asked) && lines.every((each) => isOne(each) || priceOfPiece(each) < piece.value);
  // Five boxes at 30 come to 150. 130 lies within 75 to 225 but not within 15 to 45, so it is the
  // whole; 28 is the other way round. If both readings fit, or neither does, nothing is decided.
  return isPrice === isWhole ? undefined : isPrice;
}

/** 按25算, of the one line, or of the one that is named. */
function changePrice({ piece, lines }: Sum, items: readonly OrderDraftItem[]): Step {
  // A price needs exactly one line; with none or several the user is asked which is meant.
  const [line, other] = lines;
  if (!line || other) return { question: `「${piece.text.trim()}」是哪一项的价？说出名字就行。` };
  const isLess = piece.kind === "money" && piece.role.startsWith("less");
  // A rate of 80 turns 30 into 24. For goods sold by size, a price per piece is divided by the
  // size of one: 30 for a piece of 0.7 gives 42.857, rounded up to 42.86, so that 0.7 times it
  // still comes to 30. Rounding before Math.ceil keeps a trace of binary fractions from adding a
  // cent. A sum told as a price without words such as 每块 is kept as it is.
  const price = isLess
    ? roundMoney(line.price - piece.value)
    : piece.kind === "rate"
      ? roundMoney((line.price * piece.value) / 100)
      : // KT板两块，30块一块
        isSoldBySize(line) && (piece.role !== "price" || /[一每/]\s*[块张个条幅面]/.test(piece.text))
        ? Math.ceil(roundMoney((piece.value / line.qtyPerCopy) * 10_000) / 100) / 100
        : piece.value;
  if (price <= 0) return { question: HOW_CHEAP };
  // The amount follows `qty`, not `copies`, since the price is per unit of quantity. The line is
  // then replaced by identity, so `line` has to be the very object held in `items`.
  const next = { ...line, price, amount: roundMoney(line.qty * price) };
  const noted = `「${line.name}」单价 ${formatFixed(price)}`;
  return {
    fields: { items: items.map((each) => (each === line ? next : each)) },
    noted,
    told: noted.replace("单价", "单价改成"),
    settles: ["单价"],
  };
}

/** What the lines come to without a price that was agreed on for all of them. */
const totalsAsListed = ({ priceOverride: _, ...listed }: OrderDraft, customer: Customer | undefined) =>
  totalsOf(listed, customer);

/** 100块 for three boxes at 30: above the price list the one thing that is drafted can only cost more. */
function higherPrice(value: Money, { items: [line, other] }: OrderDraft, asked: Money): Step {
  // Applies to a draft of one line, and to sums above what is asked but at most double that.
  // Anything else gives undefined, and changeTotal asks instead.
  if (!line || other || value > asked * 2 || value <= asked) return undefined;
  // 100 for three gives 33.34 each, rounded up, which makes 100.02. The override below keeps the
  // total at the 100 that was said.
  const price = Math.ceil(roundMoney((value / line.qty) * 10_000) / 100) / 100;
  const noted = `整单收 ${formatFixed(value)}，「${line.name}」单价 ${formatFixed(price)}`;
  return {
    fields: {
      items: [{ ...line, price, amount: roundMoney(line.qty * price) }],
      priceOverride: { target: "total", value },
      hasAgreedPrices: true,
    },
    noted,
    told: noted.replace("收", "改收"),
    settles: ["单价"],
  };
}

/** 打八折, 一共80, 便宜10块; 打九折，再抹掉零头 is told with both pieces. */
function changeTotal(
  [piece, ...more]: readonly [MoneyPiece, ...MoneyPiece[]],
  draft: OrderDraft,
  customer: Customer | undefined,
): Step {
  // The agreed sum is measured against the lines without any earlier override, while a reduction
  // starts from what is due now. If 90 was already agreed down to 80, 便宜10块 aims at 70, and that
  // 70 is compared with the 90.
  const asListed = totalsAsListed(draft, customer);
  // Taken off what is asked for now, which may be less than the lines come to.
  const { total, due = total } = totalsOf(draft, customer);
  const isLess = piece.kind === "money" && piece.role === "less";
  const value = isLess ? roundMoney(due - piece.value) : piece.value;
  const wanted = piece.kind === "money" ? { ...piece, role: "total" as const, value } : piece;
  const whole = agreedTotal([wanted, ...more], asListed);
  const asked = formatFixed(asListed.due ?? asListed.total);
  // When no agreed total can be made of the sum, a higher price for the single line is tried
  // first; failing that, the question names the listed sum and the draft stays as it is.
  if (!whole)
    return (
      higherPrice(value, draft, asListed.due ?? asListed.total) ?? {
        question: `按货品档案算是 ${asked} 元，和「${piece.text.trim()}」对不上，草稿没有动。`,
      }
    );
  const noted = `整单收 ${formatFixed(whole.value)}`;
  return {
    fields: { priceOverride: whole.priceOverride },
    noted,
    told: noted.replace("收", "改收"),
    settles: [],
  };
}

/** 改成28 behind five boxes at 30 may mean their number or their price, and 80吧 behind three what they cost together. */
function priceOrNumber(
  pieces: readonly Piece[],
  products: readonly Product[],
  items: readonly OrderDraftItem[],
  asked: number,
) {
  // Only a lone number beside the goods is in doubt; a second figure, several lines or a word such
  // as 数量 settles it elsewhere.
  const [only, other] = pieces.filter((piece) => SAYS(piece) && piece.kind !== "goods");
  const [line, more] = linesNamed(pieces, products, items);
  const isNumber = pieces.some(({ text }) => /数量|份数/.test(text));
  if (only?.kind !== "number" || other || !line || more || isNumber) return undefined;
  // The number must also exceed three times the present copies. Behind five boxes at 30, 28 is
  // above 15 and near 30, so number or price is asked. Behind three, 80 is above 9 and near 90, so
  // number or total is asked. 6 behind five passes neither test and raises no question.
  const isNear = (value: number) =>
    only.value >= value / 2 && only.value <= value * 1.5 && only.value > line.copies * 3;
  const [said, unit] = [only.text.trim(), line.unit];
  if (isNear(line.price)) return { question: `${said} 是数量还是单价？说「${said}${unit}」或者「按${said}算」。` };
  return isNear(asked) ? { question: `${said} 是数量还是总价？说「${said}${unit}」或者「一共${said}」。` } : undefined;
}

/** 按他们的折扣: what was agreed with the customer holds in any case. */
function agreedRate(pieces: readonly Piece[], customer: Customer | undefined) {
  // A rate of 100 leaves nothing to mention. Otherwise no field changes: the answer only states
  // the agreed rate, and all pieces count as used.
  const rate = normalizeDiscountRate(customer?.discountRate);
  if (rate === 100 || !pieces.some(({ text }) => text.includes("折"))) return undefined;
  const noted = `按 ${rate}% 的协议折扣`;
  return { change: { fields: {}, noted, told: `价钱${noted}算`, settles: [] }, used: pieces };
}

/**
 * Anchored at both ends, so the whole sentence has to say it: 还是原价吧 and 不给他打折了 match, while 名片原价
 * with its named goods does not.
 */
const AS_LISTED = /^(?:那?还是|就|按|算|恢复|改回)*(?:原价|不(?:(?:给[^,，]{1,10})?打折|优惠|便宜))了?[吧算啊]*$/;

/**
 * A line with its own `productQty`, or whose product is not in the list, keeps its present price.
 * The amount is worked out anew in either case.
 */
export const atListPrices = (items: readonly OrderDraftItem[], { products, customer }: Shop): OrderDraftItem[] =>
  items.map((item) => {
    const product = item.productQty === undefined && products.find(({ id }) => id === item.productId);
    const price = product ? priceForCustomer(product, customer) : item.price;
    return { ...item, price, amount: roundMoney(item.qty * price) };
  });

/** 还是原价吧, 不打折了 */
function priceAsListed(items: readonly OrderDraftItem[], shop: Shop, isWithoutRate: boolean): Step {
  // 不打折 writes down a rate of 100, whereas 原价 only removes the override.
  const priceOverride = isWithoutRate ? ({ target: "rate", value: 100 } as const) : undefined;
  // The undefined values matter: spread over the draft, they clear an earlier override and the
  // mark for agreed prices.
  const fields = { items: atListPrices(items, shop), priceOverride, hasAgreedPrices: undefined };
  return { fields, noted: "按原价", told: "价钱改回原价", settles: [] };
}

/** 有一盒是送他的，不收钱: the others are paid for. */
function giftOf(pieces: readonly Piece[], products: readonly Product[], items: readonly OrderDraftItem[]) {
  const free = pieces.find((piece) => (piece.kind === "rate" && piece.value === 0) || piece.text === "送");
  const [count, more] = pieces.filter((piece) => SAYS(piece) && piece.kind !== "goods");
  const [line, other] = linesNamed(pieces, products, items);
  // The gift must be a single count of a single line and smaller than its quantity, so giving away
  // the whole line is not handled here.
  if (!free || count?.kind !== "count" || more || !line || other || count.value >= line.qty) return undefined;
  // 送他一盒
  const isMore = pieces.some((piece) => isLink(piece, "more") || piece.text === "再");
  // 其中, 的 or a rate places the gift among the ordered pieces, unless 再 or a similar link adds it
  // on top. Without such a sign the user is asked, because the sum depends on it.
  const isOneOfThem = !isMore && pieces.some(({ kind, text }) => kind === "rate" || /^(?:其中|的)$/.test(text));
  const said = count.text.trim();
  if (!isOneOfThem) {
    const question = `送的${said}在这 ${line.qty} ${line.unit}里面吗？在里面就说「其中${said}不收钱」，另外多做就说「备注送${said}」。`;
    return { change: { question }, used: [] };
  }
  // One of three boxes at 30 becomes 30 off the whole, leaving 60 of 90. The line keeps its
  // quantity and its price.
  const value = roundMoney(count.value * line.price);
  return { whole: [{ ...free, kind: "money", role: "less", value }] as const, used: pieces };
}

/** 一条70一条75: what two of a line cost together; of more nobody knows which cost what. */
function pricesOfEach(pieces: readonly Piece[], text: string, [line, other]: readonly OrderDraftItem[]) {
  const prices = pieces.filter((piece): piece is MoneyPiece => piece.kind === "money" && piece.role === "price");
  // Equal prices are no list of several, and words such as 不, 改 or 还是 point to a correction or a
  // choice between prices.
  const isSeveral = new Set(prices.map(({ value }) => value)).size > 1 && !/[不错改]|还是/.test(text);
  const [first] = prices;
  if (!first || !line || other || !isSeveral || !prices.every((price) => price.text.includes(`一${line.unit}`)))
    return undefined;
  // Each piece needs its own price: 70 and 75 for two make a total of 145, but for three the
  // missing one is asked for.
  if (prices.length !== line.qty)
    return { change: { question: `${line.qty} ${line.unit}里哪些是哪个价？说「一共」多少也行。` }, used: [] };
  const value = roundMoney(prices.reduce((sum, price) => sum + price.value, 0));
  return { whole: [{ ...first, kind: "money", role: "total", value }] as const, used: prices };
}

/**
 * What the sentence does to the prices, and the pieces that say it. A sum for the whole holds for the lines as they are in
 * the end: 多做两盒，少收10块.
 */
function readPriceChange(
  pieces: readonly Piece[],
  text: string,
  draft: OrderDraft,
  shop: Shop,
): { change?: Step; whole?: readonly [MoneyPiece, ...MoneyPiece[]]; used: readonly Piece[] } | undefined {
  const { items } = draft;
  const { products, customer } = shop;
  const ask = (question: string) => ({ change: { question }, used: [] });
  // Gifts and lists of prices come before sumOf, which could otherwise take a rate of 0 for a
  // discount, or only the first of 一条70一条75.
  const gift = giftOf(pieces, products, items);
  if (gift) return gift;
  if (AS_LISTED.test(text)) return { change: priceAsListed(items, shop, text.includes("打折")), used: pieces };
  const several = pricesOfEach(pieces, text, items);
  if (several) return several;
  const sum = sumOf(pieces, products, items);
  const { total, due = total } = totalsOf(draft, customer);
  // Without a usable sum the hints are tried from the clearest to the vaguest: the agreed rate,
  // last time's price, rounding off, a bare wish for cheaper, and finally a number that may be a
  // price.
  if (!sum) {
    const usual = pieces.some(isUsual) ? agreedRate(pieces, customer) : undefined;
    if (usual) return usual;
    if (/(?:上次|上回|以前|之前|老)的?(?:单价|价)/.test(text))
      return ask("上次的单价是多少？说「按25算」，我就照着改。");
    // Cents are dropped without asking, 88.60 becoming 88. If the sum is already whole, the checks
    // below go on.
    const odd = pieces.find(isOddSum);
    if (odd && !Number.isInteger(due))
      return { whole: [{ ...odd, kind: "money", role: "total", value: Math.floor(due) }], used: [odd] };
    if (/零头|抹零|抹个零/.test(text)) {
      // 87 would go down to 80, which is offered in the question rather than applied; at 80 there
      // is nothing to take off.
      const even = Math.floor(due / 10) * 10;
      const more = even < due ? `抹到多少？说「一共${even}」，我就照着改。` : "没有零头可抹。";
      return ask(`现在是 ${formatFixed(due)} 元，${more}`);
    }
    // 名片便宜点, but 不要桌牌了，他们嫌贵
    const isGone = pieces.some((piece) => isLink(piece, "not") || isDeed("remove")(piece));
    if (pieces.some(isCheaper) && !isGone && pieces.filter(SAYS).every(isA("goods")))
      return agreedRate(pieces, customer) ?? ask(HOW_CHEAP);
    const unclear = priceOrNumber(pieces, products, items, due);
    return unclear && ask(unclear.question);
  }
  const { piece, clause, lines } = sum;
  if (piece.kind === "money" && piece.role === "paid") {
    // 收了50定金 beside another correction is named in the note.
    const isStrange = (each: Piece) => each.kind === "category" || (each.kind === "unknown" && each.text.length > 1);
    // Nothing is answered here when the sentence has other content, so its pieces stay for other
    // readers.
    if (pieces.some(isStrange) || pieces.some(SAYS)) return undefined;
    // With 90 due and 50 received, 40 is shown as still open. The part is left out when nothing
    // would remain.
    const rest =
      due > piece.value && piece.value > 0
        ? `这张单 ${formatFixed(due)} 元，收了还差 ${formatFixed(due - piece.value)} 元。`
        : "";
    return ask(`「${piece.text.trim()}」请带入开单后填在收款里，草稿没有动。${rest}`);
  }
  const asListed = totalsAsListed(draft, customer);
  const isOne = isOfOne(sum, items, asListed.due ?? asListed.total);
  if (isOne === undefined) {
    const [value, unit] = [piece.value, lines[0]?.unit ?? "个"];
    // 宣传单减掉200
    if (!/[块元毛角]/.test(piece.text) && value < (lines[0]?.qty ?? 0))
      return ask(`${value} 是数量还是钱？说「${lines[0]?.name}少做${value}${unit}」或者「一共便宜${value}」。`);
    return ask(
      piece.kind === "money" && piece.role === "less"
        ? `便宜 ${formatFixed(value)} 元，是每${unit}还是一共？说「每${unit}便宜${value}」或者「一共便宜${value}」。`
        : `${formatFixed(value)} 元是单价还是总价？说「按${value}算」或者「一共${value}」。`,
    );
  }
  // 少做5本，按20一本 wants fewer as well.
  const others = clausesOf(pieces).filter((other) => !other.some(({ at }) => at === piece.at));
  // A complaint such as 太贵了 is used up along with the sum it explains, while a clause that changes
  // something else is kept for other readers.
  const [reasons, fewer] = [others.filter(isTooMuch).flat(), others.filter((other) => other.some(SAYS)).flat()];
  const isMoney = (each: Piece) =>
    each.text === piece.text || reasons.includes(each) || (isLower(each) && !fewer.includes(each));
  const odd = pieces.filter((each): each is MoneyPiece => isOddSum(each));
  // The sum for the whole takes odd sums along, as changeTotal has to settle the discount and the
  // rounding together.
  if (!isOne) return { whole: [piece, ...odd], used: [...pieces.filter(isMoney), ...odd] };
  // Its clause has said which line.
  const isMore = clause.some((each) => each.at !== piece.at && isA("count", "size", "area", "length")(each));
  // If the clause also tells a count or a size, only its money is used up; the rest still has to
  // be read as a change of the line.
  return {
    change: changePrice(sum, items),
    used: pieces.filter((each) => isMoney(each) || (!isMore && clause.includes(each))),
  };
}

/** 按25算, 便宜10块; 桌牌按18，胸牌按4块5 */
export function changePrices(said: Later, draft: OrderDraft): Step {
  const done: Change[] = [];
  let next = draft;
  // The number of clauses is taken once and limits the rounds. In 桌牌按18，胸牌按4块5 the first round
  // takes 18 and the second 4.5.
  for (const _ of clausesOf(said.pieces)) {
    // When all pieces are gone the loop ends here too, since `every` is true for an empty list.
    const told = said.pieces.every(isSmall) ? undefined : readPriceChange(said.pieces, said.text, next, said);
    if (!told) break;
    // 王建国那单改成0.2一张 is said of no draft for somebody else, and 停车费8块 maybe of none.
    const isStrange = ({ kind, text }: Piece) => kind === "customer" || (kind === "unknown" && !text.includes("价"));
    // Without this removal the next round would find the same sum again. Pieces are compared by
    // identity, so `used` must hold the objects of the sentence itself.
    said.pieces = said.pieces.filter((piece) => isStrange(piece) || !told.used.includes(piece));
    said.whole = told.whole ?? said.whole;
    const { change } = told;
    // A question ends the reading, and changes from earlier rounds are not returned.
    if (change && "question" in change) return change;
    if (change) done.push(change);
    next = { ...next, ...change?.fields };
  }
  // A sum for the whole alone also ends up here: it waits in `said.whole`, not in this result.
  if (done.length === 0) return undefined;
  // Later fields replace earlier ones without loss, because each round built its items on those of
  // the round before.
  return {
    fields: Object.assign({}, ...done.map(({ fields }) => fields)),
    noted: done.map(({ noted }) => noted).join("，"),
    told: done.map(({ told }) => told).join("，"),
    settles: done.flatMap(({ settles }) => settles),
  };
}

/**
 * Expects the draft with its quantities already changed. If three boxes at 30 became five, 少收10块
 * leaves 140, not 80.
 */
export const settleWhole = ({ whole, customer }: Later, draft: OrderDraft): Step =>
  whole && changeTotal(whole, draft, customer);

/**
 * Matches at the end of the text only, with no punctuation between 是 and the sum.
 */
const IS_SUM = /是(?:价?钱|[^,，。;；]{0,8}(?:元|块钱))[啊呀吧哦]?$/;
/** 35块是钱 and 是35元 behind 35 boards: that many yuan they cost, and there is one of them. */
export function takeAsSum(said: Later, draft: OrderDraft): Step {
  const [line, other] = draft.items;
  const figures = said.pieces.filter(isA("money", "count", "number"));
  const { copies: value = 0, qtyPerCopy = 1 } = line ?? {};
  // All figures in the sentence must equal the line's present number, as otherwise one of them
  // says something else. One copy alone is no sign of a mix-up.
  if (!line || other || value < 2 || !IS_SUM.test(said.text) || figures.some((each) => each.value !== value))
    return undefined;
  const one = { ...line, copies: 1, qty: qtyPerCopy, amount: roundMoney(qtyPerCopy * line.price) };
  const items = [one];
  const sum: MoneyPiece = { kind: "money", role: "total", value, text: String(value), at: -1 };
  // The old override is dropped because it was agreed for the wrong number of pieces.
  const change = changeTotal([sum], { ...draft, items, priceOverride: undefined }, said.customer);
  if (!change || "question" in change) return undefined;
  // The pieces are cleared only after the change has succeeded, so a failed attempt leaves the
  // sentence for other readers.
  said.pieces = [];
  const number = `「${line.name}」改成 1 ${line.unit}，`;
  // `change.fields` comes last because higherPrice brings its own items: 35 for one board at 30
  // may raise its price to 35.
  return {
    fields: { items, ...change.fields },
    noted: number + change.noted,
    told: number + change.told,
    settles: change.settles,
  };
}
