import { formatDateTimeMinute } from "../../core/basics/dates";
import { newId } from "../../core/basics/ids";
import { formatFixed, normalizeDiscountRate, roundMoney } from "../../core/basics/numbers";
import { priceForCustomer, priceForNext } from "../../core/orderMath";
import { leftOutText } from "../../core/reading/leftOver";
import { isA, type Piece, type PieceOf } from "../../core/reading/pieces";
import type { Goods } from "../../core/reading/priceList";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { findDraftCustomer } from "../../parts/handoff/orderDrafts";
import { changeLines } from "./changeLines";
import { type Delivery, parseDeliveryText } from "./deliveryText";
import { denies, readDraftChange, SAYS } from "./draftChange";
import { LONGEST_REVISION } from "./draftText";
import { findOffers } from "./matchProducts";
import { agreedTotal, deliveryFields, type OrderDraft, type OrderDraftItem, totalsOf } from "./orderDraft";
import { type MoneyPiece, readOrder } from "./orderText";
import { clausesOf, readItems } from "./wantedItems";

// "交期改成后天上午", "海报不要了，再加两个易拉宝", "按25算": what the next sentence corrects in an order draft.

/** What the shop sells, and to whom. */
export interface DraftShop {
  products?: readonly Product[];
  customers?: readonly Customer[];
}

/**
 * The corrected draft with what was done (已把…), maybe without any line, or another one for another customer; or what the
 * sentence leaves open.
 */
export type OrderRevision<Draft> = { draft: Draft; told: string; isAnother?: boolean } | { question: string };

/** What one part of the sentence does to the draft. */
interface Change {
  fields: Partial<OrderDraft>;
  /** For the draft's note, and for the answer. */
  noted: string;
  told: string;
  /** What the draft lacks no more. */
  settles: readonly string[];
}
type Step = Change | { question: string } | undefined;

/** The sentence, part by part: each takes what it has understood out of the pieces. */
interface Reading {
  pieces: readonly Piece[];
  text: string;
  products: readonly Product[];
  customers: readonly Customer[];
  /** Whose order it is by now. */
  customer: Customer | undefined;
  now: Date;
  /** 多做两盒，少收10块: what is said of the whole holds for the lines as they are in the end. */
  whole?: Sum;
  /** The draft stays, and another one is made after it. */
  isAnother?: boolean;
}

const isDeed =
  (...deeds: string[]) =>
  (piece: Piece | undefined) =>
    piece?.kind === "deed" && deeds.includes(piece.deed);
const isChange = isDeed("change");
const isSmall = isA("blank", "filler", "link");

/** 备注加急, 备注一下：要圆角 */
function addNote(reading: Reading, { requirement }: OrderDraft): Step {
  const [, said = ""] = /^\s*(?:再|加个?|帮我)?备注(?:一下|上|写上?|里写)?[:：,，\s]*(.+)$/.exec(reading.text) ?? [];
  if (!said) return undefined;
  reading.pieces = [];
  const noted = `制作要求加上「${said.trim()}」`;
  const fields = { requirement: [requirement, said.trim()].filter(Boolean).join("；") };
  return { fields, noted, told: noted, settles: [] };
}

/** 客户改成启明中学; 不是启明小学，是启明中学; 给启明小学的 */
function changeCustomer(reading: Reading, draft: OrderDraft): Step {
  if (/^(?:就?算散客|(?:不要?|别)[写记填]客户)了?吧?$/.test(reading.text.trim())) {
    const next = priceForNewCustomer(draft, reading.products, { before: reading.customer, now: undefined });
    Object.assign(reading, { customer: undefined, pieces: [] });
    return { fields: { ...next, customerName: "" }, noted: "客户不写", told: "客户去掉", settles: [] };
  }
  const clauses = clausesOf(reading.pieces);
  const isAbout = (clause: readonly Piece[]) =>
    clause.some(isA("customer")) || clause.some(({ text }) => text.startsWith("客户"));
  const told = clauses.filter(isAbout);
  const named = told
    .filter((clause) => !denies(clause))
    .flat()
    .filter(isA("customer"))
    .at(-1);
  if (!named) return undefined;
  const hasChange = told.flat().some(isChange);
  const isSilent = (piece: Piece) =>
    isA("customer", "filler", "link")(piece) ||
    isChange(piece) ||
    // 记王建国账上
    (piece.kind === "unknown" && (hasChange ? piece.text.length < 2 : /^(?:[写记换选算]|账上|名下)$/.test(piece.text)));
  if (!told.flat().every(isSilent)) return undefined;
  reading.pieces = reading.pieces.filter((piece) => !told.some((clause) => clause.includes(piece)));
  return forCustomer(named, reading, draft);
}

function forCustomer(named: PieceOf<"customer">, reading: Reading, draft: OrderDraft): Change | { question: string } {
  if (named.meant.length > 1) return { question: `「${named.text}」是哪一家：${named.meant.join("、")}？` };
  const before = reading.customer;
  const said = named.name.replace(/[吧啊哦呀了的]+$/, "").trim();
  reading.customer = findDraftCustomer(said, reading.customers);
  const next = priceForNewCustomer(draft, reading.products, { before, now: reading.customer });
  const fields = { ...next, customerName: reading.customer?.name ?? said };
  const noted = `客户改成 ${fields.customerName}`;
  return { fields, noted, told: noted, settles: ["客户"] };
}

const isSame = ({ text }: Piece) => /^(?:一样|同样)/.test(text);
const isAlso = (piece: Piece) => piece.text === "也" || isSame(piece);

/** 给金鼎物业也做5盒, 王建国要一份一样的: a draft of its own for somebody else. Goods that are named make a new order. */
function copyForOther(reading: Reading, draft: OrderDraft): Step {
  const { pieces, customer, text } = reading;
  const named = pieces.find(isA("customer"));
  if (!named) return undefined;
  const isDrafted = [draft.customerName, customer?.name].some((name) => name && named.meant.includes(name));
  const isCopy = pieces.some(isAlso) || (draft.customerName !== "" && pieces.some(isDeed("make")));
  if (!isDrafted && (!isCopy || pieces.some(isA("goods")))) return undefined;
  const isOne = (piece: Piece) => piece.kind === "count" && piece.value === 1 && pieces.some(isSame);
  reading.pieces = pieces.filter((piece) => !isA("customer")(piece) && (isDrafted || !(isAlso(piece) || isOne(piece))));
  if (isDrafted) return undefined;
  const change = forCustomer(named, reading, draft);
  if ("question" in change) return change;
  reading.isAnother = true;
  return { ...change, fields: { ...change.fields, id: newId("odraft"), requirement: text.trim() } };
}

/** 上午10点来取 without a day: on the one that is drafted, else the next time that it is ten. */
function soonAt(text: string, date: string, now: Date): Delivery | null {
  const today = parseDeliveryText(`今天${text}`, now);
  if (today && date) return { ...today, date, text: today.text.replace("今天", "") };
  const isPast = today && `${today.date} ${today.time}` < formatDateTimeMinute(now.getTime());
  return isPast ? parseDeliveryText(`明天${text}`, now) : today;
}

/** 明天要, 交期改到周五 */
function changeDelivery(reading: Reading, draft: OrderDraft): Step {
  const { pieces, text, now } = reading;
  if (draft.deliveryAt && /^(?:那?就?)?不(?:着?急|赶)了?[吧啊]?$/.test(text.trim())) {
    reading.pieces = [];
    return { fields: deliveryFields(null), noted: "交期不定", told: "交期去掉", settles: [] };
  }
  const days = pieces.filter(isA("day"));
  const isMeant =
    pieces.every((piece) => isSmall(piece) || piece.kind === "day") ||
    pieces.some((piece) => isChange(piece) || /^交期|^[取送发]货/.test(piece.text)) ||
    days.some(({ text: said }) => /[要取交送拿来]/.test(said));
  if (days.length === 0 || !isMeant) return undefined;
  const delivery = parseDeliveryText(text, now) ?? soonAt(text, draft.deliveryAt.slice(0, 10), now);
  if (!delivery) return undefined;
  reading.pieces = pieces.filter(
    (piece) => piece.kind !== "day" && !/^(?:交期|日期|时间|取件|取货|送货|发货)$/.test(piece.text),
  );
  const fields = deliveryFields(delivery);
  return { fields, noted: `交期 ${delivery.text}`, told: `交期改成 ${fields.deliveryText}`, settles: ["交期"] };
}

const PRICE_WORDS = /单价|价格|价钱/;
const HOW_CHEAP = "便宜多少？说「按25算」「一共80」或者「打九折」，我就照着改。";

/** The lines that the clause names; all where it names none. */
function linesNamed(clause: readonly Piece[], products: readonly Goods[], items: readonly OrderDraftItem[]) {
  const [which] = readItems(clause, [...products, ...items]);
  if (!which || which.words.length === 0) return items;
  return findOffers([{ ...which, figures: {} }], items)[0]?.products ?? [];
}

interface Sum {
  piece: MoneyPiece;
  /** 便宜10块 takes it off, and 便宜到80 does not. */
  isLess: boolean;
  clause: readonly Piece[];
  lines: readonly OrderDraftItem[];
}

const isFigure = isA("place", "code", "count", "number", "size", "area", "length", "pages", "money", "rate");
const isLower = isDeed("lower");
/** 算60, but 算60张 */
const asksFor = ({ text }: Piece) => /^[算给收价]$/.test(text);

/** What the sentence says of money. 80块 is money where the line is not counted in 块, and a bare number where its words say so. */
function sumOf({ pieces, text, products }: Reading, { items }: OrderDraft): Sum | undefined {
  const clauses = clausesOf(pieces);
  const isTotal = pieces.some((piece) => piece.kind === "link" && piece.link === "total");
  const sums = clauses.flatMap((clause): Sum | [] => {
    // 抹个零收400
    const figures = clause.filter((piece) => isFigure(piece) && !("value" in piece && piece.value === 0));
    const [only, other] = figures;
    const piece = clause.find(isA("money", "rate")) ?? only;
    if (!piece) return [];
    const lines = linesNamed(clause, products, items);
    const before = clause.slice(0, clause.indexOf(piece));
    const lowered = before.findIndex(isLower);
    const isLowered = lowered >= 0 && before.at(-1)?.text.endsWith("到") === true;
    const isAsked = isLowered || before.slice(lowered + 1).some(asksFor);
    const isLess = clause.some(isLower) && !isAsked;
    const isEach = PRICE_WORDS.test(text) || (isLess && pieces.some((each) => /^每./.test(each.text)));
    // 每个便宜5毛
    const isOfEach = isLess && isEach && piece.kind === "money" && piece.role === "amount";
    if (isA("money", "rate")(piece))
      return { piece: isOfEach ? { ...piece, role: "price" } : piece, isLess, clause, lines };
    const isYuan = piece.kind === "count" && piece.unit === "块" && !lines.some(({ unit }) => /[块平]/.test(unit));
    const isBare = piece.kind === "number" && (isAsked || isTotal || isEach || isLess);
    if (other || !("value" in piece) || !(isYuan || isBare)) return [];
    const role = isTotal ? "total" : isEach ? "price" : "amount";
    return { piece: { ...piece, kind: "money", role } as MoneyPiece, isLess, clause, lines };
  });
  return sums.find(({ piece }) => piece.kind === "rate" || piece.role !== "paid") ?? sums[0];
}

/** Which of both a bare sum is: 130 for five boxes at 30 is the whole, and 28 the price of one. */
function roleOf({ piece, isLess, lines }: Sum, { items }: OrderDraft, asked: number): "price" | "total" | undefined {
  if (piece.kind === "rate") return "total";
  if (piece.role === "price" || piece.role === "total") return piece.role;
  const [line, other] = lines;
  const isNamed = lines.length < items.length;
  if (isLess) {
    if (!isNamed || !line) return "total";
    // 海报便宜2块 is said of each, 海报便宜20块 may be of all.
    return piece.value * 4 <= line.price ? "price" : undefined;
  }
  const isNear = (value: number) => piece.value >= value / 2 && piece.value <= value * 1.5;
  const isPrice = line !== undefined && !other && isNear(line.price);
  const isWhole = !isNamed && isNear(asked) && lines.every(({ price }) => price < piece.value);
  if (isPrice === isWhole) return undefined;
  return isPrice ? "price" : "total";
}

/** 按25算: of the one line, or of the one that is named. */
function changePrice({ piece, isLess, clause, lines }: Sum, reading: Reading, { items }: OrderDraft): Step {
  const [line, other] = lines;
  if (!line || other) return { question: `「${piece.text.trim()}」是哪一项的价？说出名字就行。` };
  // Its clause has said which line.
  if (!clause.some((each) => each.at !== piece.at && isA("count", "size", "area", "length")(each)))
    reading.pieces = reading.pieces.filter((each) => !clause.includes(each));
  const value = isLess ? roundMoney(line.price - piece.value) : piece.value;
  if (value <= 0) return { question: HOW_CHEAP };
  const next = { ...line, price: value, amount: roundMoney(line.qty * value) };
  const noted = `「${line.name}」单价 ${formatFixed(value)}`;
  return {
    fields: { items: items.map((each) => (each === line ? next : each)) },
    noted,
    told: noted.replace("单价", "单价改成"),
    settles: ["单价"],
  };
}

const askedFor = ({ priceOverride: _, ...listed }: OrderDraft, customer: Customer | undefined) => {
  const totals = totalsOf(listed, customer);
  return { totals, asked: totals.due ?? totals.total };
};

/** 打八折, 一共80, 便宜10块 */
function changeTotal({ piece, isLess }: Sum, draft: OrderDraft, customer: Customer | undefined): Step {
  const { totals, asked } = askedFor(draft, customer);
  // Taken off what is asked for now, which may be less than the lines come to.
  const { total, due = total } = totalsOf(draft, customer);
  const value = isLess && piece.kind === "money" ? roundMoney(due - piece.value) : piece.value;
  const wanted = piece.kind === "money" ? { ...piece, role: "total" as const, value } : piece;
  const whole = agreedTotal([wanted], totals);
  if (!whole) return { question: `按货品档案算是 ${formatFixed(asked)} 元，比你说的还低，草稿没有动。` };
  const noted = `整单收 ${formatFixed(whole.value)}`;
  return {
    fields: { priceOverride: { target: "total", value: whole.value } },
    noted,
    told: noted.replace("收", "改收"),
    settles: [],
  };
}

/** 改成28 behind five boxes at 30 may mean either. */
function priceOrNumber({ pieces, text, products }: Reading, { items }: OrderDraft): Step {
  const [only, other] = pieces.filter(isFigure);
  const [line, more] = linesNamed(pieces, products, items);
  if (only?.kind !== "number" || other || !line || more || /数量|份数/.test(text)) return undefined;
  const isPrice = only.value >= line.price / 2 && only.value <= line.price * 1.5 && only.value > line.copies * 3;
  const [said, unit] = [only.text.trim(), line.unit];
  return isPrice ? { question: `${said} 是数量还是单价？说「${said}${unit}」或者「按${said}算」。` } : undefined;
}

const AS_LISTED = /^(?:那?还是|就|按|算|恢复|改回)*(?:原价|不(?:打折|优惠|便宜))了?[吧算啊]*$/;

/** 还是原价吧, 不打折了 */
function priceAsListed(reading: Reading, { items }: OrderDraft): Step {
  const { products, customer } = reading;
  reading.pieces = [];
  const listed = items.map((item) => {
    const product = item.productQty === undefined && products.find(({ id }) => id === item.productId);
    const price = product ? priceForCustomer(product, customer) : item.price;
    return { ...item, price, amount: roundMoney(item.qty * price) };
  });
  const fields = { items: listed, priceOverride: undefined, hasAgreedPrices: undefined };
  return { fields, noted: "按原价", told: "价钱改回原价", settles: [] };
}

function changeMoney(reading: Reading, draft: OrderDraft): Step {
  const { pieces, customer } = reading;
  const sum = sumOf(reading, draft);
  if (!sum && AS_LISTED.test(reading.text)) return priceAsListed(reading, draft);
  if (!sum && /零头|抹零|抹个零/.test(reading.text)) {
    const { total, due = total } = totalsOf(draft, customer);
    const even = Math.floor(due / 10) * 10;
    const more = even < due ? `抹到多少？说「一共${even}」，我就照着改。` : "没有零头可抹。";
    return { question: `现在是 ${formatFixed(due)} 元，${more}` };
  }
  const unclear = sum ? undefined : priceOrNumber(reading, draft);
  if (unclear) return unclear;
  if (!sum) {
    const isOnly = pieces.some(isLower) && !pieces.some(SAYS);
    return isOnly ? { question: HOW_CHEAP } : undefined;
  }
  const { piece, isLess } = sum;
  // 收了50定金 beside another correction is named in the note.
  const isPaid = piece.kind === "money" && piece.role === "paid";
  const isForOther = pieces.some(
    (each) => each.kind === "category" || (each.kind === "unknown" && each.text.length > 1),
  );
  if (isPaid && (isForOther || pieces.some(SAYS))) return undefined;
  if (isPaid) return { question: `「${piece.text.trim()}」请带入开单后填在收款里，草稿没有动。` };
  const role = roleOf(sum, draft, askedFor(draft, customer).asked);
  if (!role) {
    const text = formatFixed(piece.value);
    return {
      question: isLess
        ? `便宜 ${text} 元，是每${sum.lines[0]?.unit ?? "个"}还是一共？说「每${sum.lines[0]?.unit ?? "个"}便宜${piece.value}」或者「一共便宜${piece.value}」。`
        : `${text} 元是单价还是总价？说「按${piece.value}算」或者「一共${piece.value}」。`,
    };
  }
  const change = role === "price" ? changePrice(sum, reading, draft) : undefined;
  reading.pieces = reading.pieces.filter((each) => each.at !== piece.at && !isLower(each));
  if (role === "total") reading.whole = sum;
  return change;
}

const settleWhole = ({ whole, customer }: Reading, draft: OrderDraft): Step =>
  whole && changeTotal(whole, draft, customer);

/** The lines as the sentence wants them. */
function changeItems({ pieces, products, customer }: Reading, draft: OrderDraft): Step {
  // 给金鼎物业也做海报5张 is another order.
  if (pieces.some(isA("customer"))) return undefined;
  const read = readDraftChange(pieces, [...products, ...draft.items]);
  if (!read) return undefined;
  // What the price list lacks is wanted no more.
  const isLacked = ({ way, to }: (typeof read)[number]) =>
    way === "remove" && to.words.some((word) => draft.missing.includes(word.toUpperCase()));
  const settled = read.filter(isLacked).flatMap(({ to }) => to.words.map((word) => word.toUpperCase()));
  const changed = changeLines(
    draft.items,
    read.filter((change) => !isLacked(change)),
    { products, customer },
  );
  if ("question" in changed) return changed;
  const { items, noted, told, settles, lacks } = changed;
  const gone = settled.map((word) => `「${word}」`).join("");
  return {
    fields: { items, missing: [...draft.missing.filter((word) => !settles.includes(word)), ...lacks] },
    noted: [...noted, ...(gone ? [`去掉${gone}`] : [])].join("，"),
    told: [...told, ...(gone ? [`${gone}去掉`] : [])].join("，"),
    settles: settled,
  };
}

/** Whoever names a stored order, asks something or tells what was paid speaks of no draft. */
const isOther = (piece: Piece) =>
  piece.kind === "asks" ||
  (piece.kind === "code" && !/^\d{2,3}$/.test(piece.text)) ||
  isDeed("buy", "pay", "earn", "receive", "owe", "top up", "give back", "book", "quote", "order")(piece);

/** Prices that were agreed on stay without the customer's rate; a price for the whole ends with the lines that it was for. */
function pricesOf(
  { items, priceOverride, hasAgreedPrices }: OrderDraft,
  before: OrderDraft,
  { products, customer }: Reading,
) {
  if (items === before.items) return { priceOverride, hasAgreedPrices };
  const isAgreed = ({ productId, price, productQty }: OrderDraftItem) => {
    const product = products.find(({ id }) => id === productId);
    return product !== undefined && productQty === undefined && price !== priceForCustomer(product, customer);
  };
  const isRated = normalizeDiscountRate(customer?.discountRate) !== 100;
  const agreed = items.filter(isAgreed);
  const total = priceOverride?.target === "total" && priceOverride !== before.priceOverride ? priceOverride : undefined;
  const [only, other] = items;
  if (agreed.length === 0) return { priceOverride: total, hasAgreedPrices };
  if (only && !other)
    return { priceOverride: total ?? { target: "item" as const, value: only.price }, hasAgreedPrices };
  return { priceOverride: total, hasAgreedPrices: !isRated || agreed.length === items.length || hasAgreedPrices };
}

/** 挂账 and 已经付了 tell only how a card is paid, which is filled in with the order. */
function tellsPayment(pieces: readonly Piece[]): boolean {
  const isPayment = isDeed("owe", "pay", "receive", "book");
  const isQuiet = (piece: Piece) =>
    isSmall(piece) ||
    piece.kind === "tells" ||
    (piece.kind === "unknown" && /^(?:已经?|过|着|都|钱)+$/.test(piece.text));
  return pieces.some(isPayment) && pieces.every((piece) => isPayment(piece) || isQuiet(piece));
}

/** The sentence, read with what only this draft names: a document may sell what the price list lacks. */
function withGoods(sentence: Sentence, lines: readonly Goods[]): Sentence {
  const { typed, shop } = sentence;
  const { products = [] } = shop;
  const own = lines.filter(({ name }) => !products.some((product) => product.name === name));
  return own.length > 0 ? readSentence(typed, { ...shop, products: [...products, ...own] }) : sentence;
}

/** The draft as the sentence corrects it; null when it corrects nothing of it. */
export function reviseOrderDraft<Draft extends OrderDraft>(
  draft: Draft | null | undefined,
  typed: Sentence,
  { products = [], customers = [] }: DraftShop = {},
  now = new Date(),
): OrderRevision<Draft> | null {
  if (!draft?.items.length || typed.typed.length > LONGEST_REVISION) return null;
  const { pieces, typed: text } = readOrder(withGoods(typed, draft.items));
  if (tellsPayment(pieces))
    return { question: "草稿没有动。带入开单后，收了钱就点「收款并保存」，先挂账就点「记账并保存」。" };
  if (pieces.some(isOther)) return null;
  // 启明小学付了500 pays a debt.
  const isPaid = pieces.some((piece) => piece.kind === "money" && piece.role === "paid");
  if (isPaid && pieces.some(isA("customer"))) return null;
  // 不做了
  const isGivenUp =
    pieces.some(isDeed("remove")) &&
    pieces.every((piece) => isSmall(piece) || isDeed("remove")(piece) || piece.text === "了");
  if (isGivenUp) return { draft: { ...draft, items: [] }, told: "" };

  const customer = findDraftCustomer(draft.customerName, customers);
  const reading: Reading = { pieces, text, products, customers, customer, now };
  const done: Change[] = [];
  let next = draft;
  for (const step of [addNote, changeCustomer, copyForOther, changeDelivery, changeMoney, changeItems, settleWhole]) {
    const change = step !== settleWhole && reading.pieces.every(isSmall) ? undefined : step(reading, next);
    if (!change) continue;
    if ("question" in change) return change;
    done.push(change);
    next = { ...next, ...change.fields };
    if (step === changeItems) reading.pieces = [];
  }
  // Half a correction is none: 给王建国做5张海报 orders something new.
  if (done.length === 0 || reading.pieces.some(SAYS) || reading.pieces.some(isA("customer"))) return null;
  const isUnread = (piece: Piece) =>
    (piece.kind === "unknown" && piece.text.length > 1 && !PRICE_WORDS.test(piece.text)) ||
    (piece.kind === "money" && piece.role === "paid");
  const unread = pieces.filter(isUnread).map(({ text: said }) => said.trim());
  const settles = done.flatMap((change) => change.settles);
  const missing = next.missing.filter((word) => !settles.includes(word));
  const prices = pricesOf(next, draft, reading);
  const revised = {
    ...next,
    ...prices,
    ...totalsOf({ ...next, ...prices }, reading.customer),
    missing,
    ...(draft.canConfirm !== undefined && { canConfirm: missing.length === 0 }),
    note: [
      `${reading.isAnother ? "这是照你上一张开单草稿另拟的" : "这是在你上一张开单草稿上改的"}：${done.map(({ noted }) => noted).join("，")}。`,
      draft.priceOverride?.target === "total" && !prices.priceOverride && "**原来说好的整单价不再算数，请重新说。**",
      leftOutText(unread, "带入开单后"),
    ]
      .filter(Boolean)
      .join(""),
  };
  return { draft: revised, told: done.map(({ told }) => told).join("，"), isAnother: reading.isAnother };
}

/** The lines for another customer: what still costs what the old one paid costs what the new one pays. */
function priceForNewCustomer(
  { items }: OrderDraft,
  products: readonly Product[],
  { before, now }: { before: Customer | undefined; now: Customer | undefined },
): Partial<OrderDraft> {
  const repriced = items.map((item) => {
    const price = item.productQty === undefined ? priceForNext(item, products, { before, next: now }) : item.price;
    return price === item.price ? item : { ...item, price, amount: roundMoney(item.qty * price) };
  });
  return { items: repriced, customerId: undefined, isCustomerChecked: undefined };
}
