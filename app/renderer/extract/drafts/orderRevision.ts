import { formatDate } from "../../core/basics/dates";
import { newId } from "../../core/basics/ids";
import { formatFixed, normalizeDiscountRate, roundMoney } from "../../core/basics/numbers";
import { priceForCustomer, priceForNext } from "../../core/orderMath";
import { isTelling, leftOutText } from "../../core/reading/leftOver";
import { payMethodFromText } from "../../core/reading/payMethodText";
import { isA, isDeed, type Piece, type PieceOf, textOf } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import type { Goods } from "../../core/reading/priceList";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { ON_ACCOUNT } from "../../core/vocabulary";
import { findDraftCustomer, type ToldPayment } from "../../parts/handoff/orderDrafts";
import { OLD_DEBT, readOrder, withoutTalk } from "./asOrder";
import { changeLines } from "./changeLines";
import { clausesOf, corrects, isLink, isSmall, moreFirst } from "./clauses";
import { parseDeliveryText, soonAt } from "./deliveryText";
import { denies, isDrafted, partCorrections, readDraftChange, SAYS } from "./draftChange";
import { asksSum, LONGEST_REVISION } from "./draftText";
import {
  bringingIn,
  deliveryFields,
  invoiceNote,
  isInstruction,
  leftOpen,
  namesOf,
  type OrderDraft,
  type OrderDraftItem,
  TO_DO,
  totalsOf,
  WHEN,
} from "./orderDraft";
import { IS_REST, isPayment, type MoneyPiece, ON_CREDIT } from "./orderText";
import { readAsOrder } from "./orderWords";
import { isInWays, needsCustomer, openTexts, paymentsLeftOpen, paymentText, readWays, receivedOf } from "./payments";
import { NOTHING } from "./phrases";
import { atListPrices, type Change, changeTotal, readPriceChange, type Step } from "./priceChange";
import { namesGoods } from "./wishes";
import { settleYuan } from "./yuan";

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

/** The sentence, part by part: each takes what it has understood out of the pieces. */
interface Reading {
  pieces: readonly Piece[];
  text: string;
  products: readonly Product[];
  customers: readonly Customer[];
  /** Whose order it is by now. */
  customer: Customer | undefined;
  now: Date;
  /** What is said of the whole, for the lines as they are in the end. */
  whole?: readonly [MoneyPiece, ...MoneyPiece[]];
  /** What is said of money that has come, for the sum as it is in the end. */
  payment: readonly Piece[];
  /** The draft stays, and another one is made after it. */
  isAnother?: boolean;
}

const isChange = isDeed("change");

/** 备注一下：要圆角, 加急, 带挂绳, 送货到学校; 分两次取，周三先取20本 changes no number. */
const NOTE =
  /^(?=.*(?:分[两二三四五几\d][次批趟回]|先[取拿送交]走?[\d一二两三四五六七八九十百千]))(.+)$|^\s*(?:(?:再|加个?|帮我)?备注(?:[里写]*(?:一下|上|个)?)[:：,，\s]*(?=.)|(?=(?:要|得)?(?:加急|急用|带[^\d,，]{2,6}|(?:做好|直接|帮我?)*送货?[到去上][^\d,，]{2,8}|送货.*地址.+)$))(.+)$/;
/** But 有一套他们自己有，就做两套 changes the number. */
const OF_SOME =
  /^(?:其中|\S{0,4}里[面头边]?有|有)[\d一二两三四五六七八九十](?!.*[,，][^,，]*(?:[就只][^,，]*[\d一二两三四五六七八九十]|[\d一二两三四五六七八九十][^,，]*就))/;
const isOf = isA("customer", "money", "rate", "day", "asks");
function addNote(reading: Reading, draft: OrderDraft): Step {
  const [, inParts, told = inParts ?? ""] = NOTE.exec(reading.text) ?? [];
  // 其中一盒加急, 里面有两盒是领导的，要红色, 封面用铜版纸
  const isSome = isA("blank", "filler", "count", "unknown");
  const isOfSome =
    OF_SOME.test(reading.text) &&
    reading.pieces.every((piece) => isSome(piece) || isLink(piece, "of", "next") || isDeed("make")(piece));
  const isOfPart =
    reading.pieces.some((piece) => isLink(piece, "part")) &&
    !reading.pieces.some((piece) => isA("count", "number", "wording")(piece) || piece.text.includes("装订"));
  // 客户催了, 下周要
  const isWhen =
    WHEN.test(reading.text) &&
    !/[?？吗呢没不]/.test(reading.text) &&
    !reading.pieces.some((piece) => SAYS(piece) || isOf(piece));
  const isToDo =
    TO_DO.exec(reading.text)?.index === 0 && !reading.pieces.some((piece) => SAYS(piece) || piece.kind === "day");
  // 每本32页 of books that are sold as they are
  const isOfPages =
    reading.pieces.some(isA("pages")) &&
    reading.pieces.every((piece) => isSmall(piece) || piece.kind === "pages") &&
    draft.items.every(({ unit }) => unit !== "张");
  // 五张打坏了重打，不算钱 changes no price.
  const isAnew = /[坏错花][了掉]?.*重[新打印做弄].*(?:不[算收要].?钱|免费)/.test(reading.text);
  // 一盒是张总的，一盒是李总的
  const isShared =
    /^一(.)[^,，\d]*的[,，\s]*(?:另外?)?一\1[^,，\d]*的$/.test(reading.text.trim()) &&
    !reading.pieces.some(isA("trait", "size", "length"));
  const said =
    told || (isAnew || isShared || isOfSome || isOfPart || isOfPages || isWhen || isToDo ? reading.text : "");
  if (!said) return undefined;
  reading.pieces = [];
  return noteOf(said, draft);
}
function noteOf(said: string, { requirement }: OrderDraft): Change {
  const noted = `制作要求加上「${said.trim()}」`;
  const fields = { requirement: [requirement, said.trim()].filter(Boolean).join("；") };
  return { fields, noted, told: noted, settles: [] };
}

const isSame = ({ text }: Piece) => /^(?:一样|同样)/.test(text);
const isAlso = (piece: Piece) => piece.text === "也" || isSame(piece);

/** 客户改成启明中学; 不是启明小学，是启明中学; 给启明小学的 */
function changeCustomer(reading: Reading, draft: OrderDraft): Step {
  if (
    /(?:^|[,，\s])就?(?:[算写记]|改成|是)散客了?吧?$|^先?(?:不要?|别)[写记填]客户了?吧?(?=$|[,，])/.test(
      reading.text.trim(),
    )
  ) {
    const next = priceForNewCustomer(draft, reading.products, { before: reading.customer, now: undefined });
    Object.assign(reading, { customer: undefined, pieces: [] });
    return { fields: { ...next, customerName: "" }, noted: "客户不写", told: "客户去掉", settles: [] };
  }
  const clauses = clausesOf(reading.pieces);
  const isAbout = (clause: readonly Piece[]) => clause.some(isA("customer"));
  const told = clauses.filter(isAbout);
  const named = told
    .filter((clause) => !denies(clause))
    .flat()
    .filter(isA("customer"))
    .at(-1);
  if (!named) return undefined;
  const hasChange = told.flat().some(isChange);
  // 启明中学也一样 wants one more.
  if (told.flat().some(isAlso) && !hasChange) return undefined;
  const isSilent = (piece: Piece) =>
    isA("customer", "filler", "link")(piece) ||
    isChange(piece) ||
    // 就按这个给启明中学开
    (!draft.customerName && isDeed("make")(piece)) ||
    named.meant.some((name) => name.includes(piece.text)) ||
    /^(?:公司|单位|学校|那边)$/.test(piece.text) ||
    // 记王建国账上
    (piece.kind === "unknown" && (hasChange ? piece.text.length < 2 : /^[写记换选算上]$/.test(piece.text)));
  if (!told.flat().every(isSilent)) return undefined;
  reading.pieces = reading.pieces.filter((piece) => !told.some((clause) => clause.includes(piece)));
  return forCustomer(named, reading, draft);
}

function forCustomer(named: PieceOf<"customer">, reading: Reading, draft: OrderDraft): Change | { question: string } {
  // 是物业那个金鼎
  const [one, other] = named.meant.filter((name) => reading.text.includes(name.replace(named.text, "")));
  const isOpen = named.meant.length > 1 && (!one || other);
  if (isOpen) return { question: `「${named.text}」是哪一家：${named.meant.join("、")}？` };
  const before = reading.customer;
  const said = (named.meant.length > 1 && one ? one : named.name).replace(/^叫|[吧啊哦呀了的]+$/g, "").trim();
  reading.customer = findDraftCustomer(said, reading.customers);
  const next = priceForNewCustomer(draft, reading.products, { before, now: reading.customer });
  const fields = { ...next, customerName: reading.customer?.name ?? said };
  const noted = `客户改成 ${fields.customerName}`;
  // What was agreed on with the one before may not hold for the next.
  const { discountRate } = reading.customer ?? {};
  const isAgreed = draft.hasAgreedPrices || draft.priceOverride?.target === "item";
  const kept = isAgreed && normalizeDiscountRate(discountRate) !== 100;
  const told = kept ? `${noted}（还是原来说好的价，没按 ${discountRate}% 的协议折扣）` : noted;
  return { fields, noted, told, settles: ["客户"] };
}

/** 给金鼎物业也做5盒, 王建国要一份一样的: a draft of its own for somebody else. Goods that are named make a new order. */
function copyForOther(reading: Reading, draft: OrderDraft): Step {
  const { pieces, customer } = reading;
  const named = pieces.find(isA("customer"));
  if (!named) return undefined;
  const isDrafted = [draft.customerName, customer?.name].some((name) => name && named.meant.includes(name));
  const isCopy = pieces.some(isAlso) || (draft.customerName !== "" && pieces.some(isDeed("make")));
  if (!isDrafted && (!isCopy || namesGoods(pieces))) return undefined;
  // 也做一份
  const isOne = (piece: Piece) =>
    piece.kind === "count" && piece.value === 1 && (pieces.some(isSame) || /[份单]/.test(piece.unit));
  reading.pieces = pieces.filter((piece) => !isA("customer")(piece) && (isDrafted || !(isAlso(piece) || isOne(piece))));
  if (isDrafted) return undefined;
  const change = forCustomer(named, reading, draft);
  if ("question" in change) return change;
  reading.isAnother = true;
  const items = atListPrices(draft.items, reading);
  const hasMore = [draft.deliveryAt, draft.requirement, draft.priceOverride, draft.hasAgreedPrices].some(Boolean);
  const noted = hasMore ? `${change.noted}，只照做的东西，说好的价、交期和要求都没有照搬` : change.noted;
  return { ...change, noted, fields: { ...change.fields, ...OF_ONE_ORDER, items, id: newId("odraft") } };
}

/** What was agreed on for one order, and holds for nobody else who wants the same. */
const OF_ONE_ORDER: Partial<OrderDraft> = {
  ...deliveryFields(null),
  requirement: "",
  remark: undefined,
  businessDate: undefined,
  priceOverride: undefined,
  hasAgreedPrices: undefined,
  payments: undefined,
  quoted: undefined,
  quoteId: undefined,
  previewImageId: undefined,
  preview: undefined,
  sourceFileName: undefined,
  fileTaskId: undefined,
  sourceDocId: undefined,
  evidence: undefined,
};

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
  // 明天要不了，后天吧
  const meant = text.replace(/^[^,，]*(?:[不没]了|不行|来不及|赶不[出及上]来?|没空)[啊的]*[,，]/, "");
  const delivery = parseDeliveryText(meant, now) ?? soonAt(meant, draft.deliveryAt.slice(0, 10), now);
  if (!delivery) return undefined;
  reading.pieces = pieces.filter(
    (piece) => piece.kind !== "day" && !/^(?:交期|日期|时间|取件|取货|送货|发货)$/.test(piece.text),
  );
  const fields = deliveryFields(delivery);
  return { fields, noted: `交期 ${delivery.text}`, told: `交期改成 ${fields.deliveryText}`, settles: ["交期"] };
}

/** 按25算, 便宜10块 */
function changeMoney(reading: Reading, draft: OrderDraft): Step {
  const told = readPriceChange(reading.pieces, reading.text, draft, reading);
  if (!told) return undefined;
  // 王建国那单改成0.2一张 is said of no draft for somebody else.
  reading.pieces = reading.pieces.filter((piece) => piece.kind === "customer" || !told.used.includes(piece));
  reading.whole = told.whole ?? reading.whole;
  return told.change;
}

const settleWhole = ({ whole, customer }: Reading, draft: OrderDraft): Step =>
  whole && changeTotal(whole, draft, customer);

const tellsOfLines = (piece: Piece) => SAYS(piece) || isDeed("remove", "raise", "lower")(piece);

/** The lines as the sentence wants them. */
function changeItems({ pieces, products, customer }: Reading, draft: OrderDraft): Step {
  // 给金鼎物业也做海报5张 is another order.
  if (pieces.some(isA("customer"))) return undefined;
  // 做一百本，能不能便宜点: the note tells that the price was left as it is.
  const isCheaper = (piece: Piece) => piece.kind === "unknown" && /便宜|优惠|折/.test(piece.text);
  const read = readDraftChange(
    pieces.filter((piece) => !isCheaper(piece)),
    products,
    draft.items,
  );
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

/** 那开单吧，东方律所的 behind 易拉宝2个多少钱 tells whose order it is. */
function withoutOrder(pieces: readonly Piece[], { customerName }: OrderDraft): readonly Piece[] {
  const isOrder = isDeed("order");
  const isWhose =
    !customerName &&
    pieces.some(isA("customer")) &&
    pieces.every((piece) => isSmall(piece) || isA("customer")(piece) || isOrder(piece));
  return isWhose ? pieces.filter((piece) => !isOrder(piece)) : pieces;
}

/** 先印一半 and 减一半 of the one line that is drafted; but 少一半钱. */
function asHalf(piece: Piece, said: readonly Piece[], { items: [only, other] }: OrderDraft): Piece {
  const isFewer = (each: Piece) => isDeed("lower")(each) && /^[减少]/.test(each.text) && !/[钱价款]/.test(textOf(said));
  const isOfNumber = said.some((each) => isDeed("make", "change")(each) || isFewer(each));
  const isHalf = piece.text === "一半" && isOfNumber && only && !other && only.qty % 2 === 0;
  const { text, at } = piece;
  return isHalf ? { kind: "count", value: only.qty / 2, unit: only.unit, text, at } : piece;
}

/** 80块现金收了 tells what all costs, and that it was paid. */
const withPaymentApart = (pieces: readonly Piece[]): readonly Piece[] =>
  pieces.flatMap((piece, place): Piece[] => {
    const [before, next] = [pieces[place - 1], pieces[place + 1]];
    const isPaid = (each: Piece | undefined) => each !== undefined && isPayment(each) && each.value === 0;
    if (isPaid(piece) && isBareSum(before)) return [{ kind: "link", link: "next", text: "", at: piece.at }, piece];
    return isBareSum(piece) && isPaid(next) ? [{ ...piece, role: "total" }] : [piece];
  });
const isBareSum = (piece: Piece | undefined): piece is PieceOf<"money"> =>
  piece?.kind === "money" && /^(?:amount|asked|total)$/.test(piece.role);

/** Whoever names a stored order, asks something or tells what was paid speaks of no draft. */
const isOther = (piece: Piece) =>
  piece.kind === "asks" ||
  (piece.kind === "code" && !/^\d{2,3}$/.test(piece.text)) ||
  isDeed("buy", "pay", "earn", "receive", "owe", "top up", "give back", "book", "quote", "order")(piece);

/** 换成双面的多少钱 asks for the sum of what it changes, and 海报5张多少钱, or 一盒多少钱, for a price of its own. */
function withoutAsking(pieces: readonly Piece[]): readonly Piece[] {
  const isOfOne = (piece: Piece) => piece.kind === "count" && piece.value === 1;
  const isOwn = pieces.some((piece) => piece.kind === "goods" || isOfOne(piece)) && !pieces.some(corrects);
  const isAsking = (piece: Piece) =>
    piece.kind === "asks" || isDeed("make")(piece) || (piece.kind === "unknown" && piece.text.length === 1);
  return isOwn ? pieces : pieces.filter((piece) => !isAsking(piece));
}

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
  const isNew = priceOverride?.target === "total" && priceOverride !== before.priceOverride;
  const total = isNew || priceOverride?.target === "rate" ? priceOverride : undefined;
  const [only, other] = items;
  if (agreed.length === 0) return { priceOverride: total, hasAgreedPrices };
  if (only && !other)
    return { priceOverride: total ?? { target: "item" as const, value: only.price }, hasAgreedPrices };
  return { priceOverride: total, hasAgreedPrices: !isRated || agreed.length === items.length || hasAgreedPrices };
}

/** 挂账, 已经付了 and 付了30现金 tell only what is paid, and how. */
function tellsPayment(pieces: readonly Piece[]): boolean {
  const isOfPayment = (piece: Piece) => isDeed("owe", "pay", "receive", "book")(piece) || isPayment(piece);
  const isQuiet = (piece: Piece) => isSmall(piece) || isChange(piece) || isA("tells", "account")(piece);
  return pieces.some(isOfPayment) && pieces.every((piece) => isOfPayment(piece) || isQuiet(piece));
}

/** 那还差多少 behind 付了50, and 那是多少 behind 先付一半: the answer tells it anyway. */
const asksRest = (clause: readonly Piece[]) =>
  clause.some(isA("asks")) && clause.every((piece) => isSmall(piece) || isA("asks")(piece) || isDeed("owe")(piece));

/** 剩下的现金付了 and 是现金 behind 微信付了20 leave that sum as it is; 现金付清了 does not. */
function withPaidBefore(said: readonly ToldPayment[], before: readonly ToldPayment[], text: string) {
  const [only, other] = said;
  const last = before.at(-1);
  if (!only || other || only.amount !== "rest" || typeof last?.amount !== "number") return said;
  if (IS_REST.test(text)) return [...before, only];
  const isWay = payMethodFromText(text) || isInWays(text);
  return isWay && !/[清全都完齐]/.test(text) ? [...before.slice(0, -1), { ...last, way: only.way }] : said;
}

/** 挂账, 微信付清了, 不对，是付了30现金, 先用预存，不够的微信付 */
function changePayment({ payment: told }: Reading, draft: OrderDraft): Step {
  if (told.length === 0) return undefined;
  const { total, due = total } = draft;
  const text = textOf(told);
  const paid = told.filter(isPayment);
  const received = receivedOf(paid, due);
  const isOwed = !received && ON_CREDIT.test(text);
  const before = draft.payments ?? [];
  const last = before.at(-1);
  const way = payMethodFromText(text) || (last && last.way !== ON_ACCOUNT ? last.way : "");
  const isUnclear = !received && paid.some(({ value }) => value > 0);
  const said = isInWays(text)
    ? readWays(text, due)
    : isUnclear
      ? undefined
      : [{ text, way: isOwed ? ON_ACCOUNT : way, amount: received ?? ("rest" as const) }];
  const payments = said && !isOwed ? withPaidBefore(said, before, text) : said;
  if (!payments) return { question: `这张单 ${formatFixed(due)} 元，和「${text.trim()}」对不上，请核对。草稿没有动。` };
  const noted = `收款改成「${paymentText({ ...draft, payments })}」`;
  return { fields: { payments }, noted, told: noted, settles: needsCustomer({ ...draft, payments }) ? [] : ["客户"] };
}

const IS_SUM = /是(?:价?钱|[^,，。;；]{0,8}(?:元|块钱))[啊呀吧哦]?$/;
/** 35块是钱 and 是35元 behind 35 boards: that many yuan they cost, and there is one of them. */
function takeAsSum(reading: Reading, draft: OrderDraft): Step {
  const [line, other] = draft.items;
  const said = reading.pieces.filter(isA("money", "count", "number"));
  const { copies: value = 0, qtyPerCopy = 1 } = line ?? {};
  if (!line || other || value < 2 || !IS_SUM.test(reading.text) || said.some((each) => each.value !== value))
    return undefined;
  const one = { ...line, copies: 1, qty: qtyPerCopy, amount: roundMoney(qtyPerCopy * line.price) };
  const items = [one];
  const sum: MoneyPiece = { kind: "money", role: "total", value, text: String(value), at: -1 };
  const change = changeTotal([sum], { ...draft, items, priceOverride: undefined }, reading.customer);
  if (!change || "question" in change) return undefined;
  reading.pieces = [];
  const number = `「${line.name}」改成 1 ${line.unit}，`;
  return {
    fields: { items, ...change.fields },
    noted: number + change.noted,
    told: number + change.told,
    settles: change.settles,
  };
}

/** The sentence, read with what only this draft names: a document may sell what the price list lacks. */
function withGoods(sentence: Sentence, lines: readonly Goods[]): Sentence {
  const { typed, shop } = sentence;
  const { products = [] } = shop;
  const own = lines.filter(({ name }) => !products.some((product) => product.name === name));
  return own.length > 0 ? readSentence(typed, { ...shop, products: [...products, ...own] }) : sentence;
}

const BUYER =
  /^(?:哦|对了|[,，]|这个?|那个?|都)*(?:[算记写挂](?=.*(?:账上|名下)$)|[算记写挂是给](?=.*[局院校学园所店馆厂司会队处站行社区][要定订做]?的))(?:在|给)?([\u4e00-\u9fa5]{2,10}?)(?:[要定订做]的|的|账上|名下)$/;

/** 挂启明中学, 记启明中学账上 and 给启明中学挂账 tell whose order it is, and that it is not paid yet. */
function withAccount(sentence: Sentence): Sentence {
  const { typed, shop, pieces } = sentence;
  const { text = "" } = pieces.find(isA("customer")) ?? {};
  // 算财政局的: nobody knows them yet.
  const [, buyer] = (text ? null : BUYER.exec(typed.trim())) ?? [];
  if (buyer && pieces.every(isA("unknown", "filler", "link", "blank"))) return readSentence(`客户是${buyer}`, shop);
  // 写启明中学的 tells whose order it is, and no wording.
  if (text && typed.trim() === `写${text}的`) return readSentence(`是${text}的`, shop);
  const [before = "", after = ""] = text ? typed.split(text) : [];
  const [begin = ""] = /(?:[挂记][在到]?|给)$/.exec(before) ?? [];
  const [end = ""] = /^(?:的?(?:账上|头上|名下)|先?挂账)/.exec(after) ?? [];
  return begin && /挂|[上下]$/.test(begin + end)
    ? readSentence(
        typed.replace(begin + text + end, () => `${text}的,挂账`),
        shop,
      )
    : sentence;
}

const INSTEAD = /^(?:那?就|还是|数量|份数|材[质料])*(?=[改换变][成为])/;

/** 林律师下午派人来拿 tells what is to be done, and asks for nothing. */
const isOnlyTold = ({ typed, pieces }: Sentence) =>
  !pieces.some((piece) => SAYS(piece) || isOther(piece) || isA("money", "rate", "period", "supplier")(piece)) &&
  !/[?？没不谁哪几]|多少|什么|[吗呢]$/.test(typed);

/** 陈老师 30张A4黑白 and 启明小学再来两个易拉宝 behind the order of 张伟; 启明小学的，再加两个易拉宝 tells whose order it is. */
export function isOfOther(sentence: Sentence, { customerName }: Pick<OrderDraft, "customerName">): boolean {
  const { pieces, typed, shop } = readOrder(sentence);
  const other = pieces.find((piece) => piece.kind === "customer" && !piece.meant.includes(customerName));
  if (!other || pieces.some(isChange) || !pieces.some(isA("count")) || !namesGoods(pieces)) return false;
  const part = typed.split(/[,，。;；]/).find((each) => plainText(each).includes(other.text)) ?? "";
  const isWish = namesGoods(readSentence(part, shop).pieces);
  return customerName ? isWish || !/的$|客户|是/.test(part) : isWish && !part.includes("加");
}

const STORED = /^(?:元|块钱?)?的?[那这]?[张笔]?(?:订单|单子?(?![页张]))/;

/**
 * What is said of the books: 把启明中学那张40的单子删了 tells by its sum, or by its day, another order than the one that is drafted,
 * and 启明中学今天一共多少钱 asks what was done today.
 */
function isOfBooks(pieces: readonly Piece[], { total, due }: OrderDraft, now: Date): boolean {
  const isPast = (piece: Piece) => isA("period", "day")(piece) && piece.range && piece.range.to < formatDate(now);
  const isOtherSum = (piece: Piece, place: number) =>
    isA("code", "number", "money")(piece) &&
    STORED.test(textOf(pieces.slice(place + 1))) &&
    ![total, due].includes(Number.parseFloat(piece.text));
  const isAskedOfDay = (clause: readonly Piece[]) =>
    clause.some(isA("asks")) &&
    clause.some((piece) => piece.kind === "day" && !/[要取交送拿来用]/.test(piece.text)) &&
    !clause.some((piece) => SAYS(piece) || /^[改换]/.test(piece.text));
  return (
    (pieces.some(isDeed("remove")) && pieces.some((piece, place) => isPast(piece) || isOtherSum(piece, place))) ||
    clausesOf(pieces).some((clause) => isAskedOfDay(clause) && asksSum(textOf(clause)))
  );
}

/**
 * The draft as the sentence corrects it; null when it corrects nothing of it. Each clause is taken by itself where the whole
 * was not understood: 滨江社区的，发票也要.
 */
export function reviseOrderDraft<Draft extends OrderDraft>(
  draft: Draft | null | undefined,
  typed: Sentence,
  shop?: DraftShop,
  now?: Date,
): OrderRevision<Draft> | null {
  if (draft && (isOfOther(typed, draft) || isOfBooks(typed.pieces, draft, typed.now))) return null;
  const whole = reviseDraft(draft, typed, shop, now);
  const clauses = typed.typed.split(/[,，。!！\s]+/).filter(Boolean);
  if (!draft || clauses.length < 2 || (whole && !("question" in whole))) return whole;
  const read = (clause: string) => readSentence(clause.replace(INSTEAD, ""), typed.shop);
  // 他又来电话了，说两个不够摆，改成四个: why it is another number changes nothing more.
  const [change, other] = clauses.filter((clause) => INSTEAD.test(clause));
  const tellsMore = (clause: string) => (clause.endsWith("的") ? isA("goods", "customer") : isA("goods"));
  const isReason = (clause: string) => clause === change || !read(clause).pieces.some(tellsMore(clause));
  let next = draft;
  const told: string[] = [];
  const notes: string[] = [];
  const wishes: string[] = [];
  for (const clause of change && !other && clauses.every(isReason) ? [change] : clauses) {
    const said = read(clause);
    const revision = reviseDraft(next, said, shop, now);
    if (!revision && isOnlyTold(said)) wishes.push(clause);
    else if (!revision || "question" in revision || revision.isAnother || !revision.draft.items.length) return whole;
    else {
      next = revision.draft;
      told.push(revision.told);
      notes.push(next.note);
    }
  }
  if (told.length === 0) return whole;
  const wish = wishes.length > 0 ? noteOf(wishes.join("，"), next) : undefined;
  return {
    draft: { ...next, ...wish?.fields, note: [...new Set(notes)].join("") },
    told: [...told, ...(wish ? [wish.told] : [])].join("，"),
  };
}

function reviseDraft<Draft extends OrderDraft>(
  draft: Draft | null | undefined,
  typed: Sentence,
  { products = [], customers = [] }: DraftShop = {},
  now = new Date(),
): OrderRevision<Draft> | null {
  if (!draft?.items.length || typed.typed.length > LONGEST_REVISION) return null;
  const own = withAccount(typed);
  const { pieces: read, typed: text } = readAsOrder(readOrder(withGoods(own, draft.items)), draft.items);
  const said = withPaymentApart(settleYuan(withoutTalk(read, own.pieces), products, draft).pieces);
  const halved = said.map((piece) => asHalf(piece, said, draft));
  // 海报一张十二块，名片不变
  const kept = clausesOf(halved).filter(
    (clause) =>
      asksRest(clause) ||
      // 250给他，开单
      (clause.some(isDeed("order")) && clause.every((piece) => isSmall(piece) || isDeed("order")(piece))) ||
      (clause.every((piece) => isSmall(piece) || isA("goods")(piece)) &&
        clause.some(({ text: how }) => /不[动变改]|照旧/.test(how))),
  );
  // 启明小学付了50 behind their own draft
  const isPayer = (piece: Piece) =>
    piece.kind === "customer" &&
    piece.meant.join() === draft.customerName &&
    halved.some((each) => isPayment(each) && each.value > 0);
  const told = halved.filter((piece) => !isPayer(piece) && !kept.some((clause) => clause.includes(piece)));
  const pieces = withoutOrder(partCorrections(moreFirst(asksSum(text) ? withoutAsking(told) : told)), draft);
  if (
    clausesOf(pieces).some((clause) => clause.some(isOther) && !tellsPayment(clause)) &&
    !NOTE.test(text) &&
    !TO_DO.test(text)
  )
    return null;
  // 启明小学付了500 pays a debt; 启明小学的，付了500 and 给启明小学挂账 tell whose order it is.
  const isPaid = (piece: Piece) => piece.kind === "money" && piece.role === "paid";
  const isOfOther = (piece: Piece) => piece.kind === "customer" && !piece.meant.includes(draft.customerName);
  const paysDebt = (clause: readonly Piece[]) =>
    clause.some(isPaid) && clause.some(isOfOther) && !ON_CREDIT.test(textOf(clause));
  if (clausesOf(pieces).some(paysDebt)) return null;
  // 不做了; 客户反悔了，别做了
  const isRemoval = (clause: readonly Piece[]) =>
    clause.some(isDeed("remove")) &&
    clause.every((piece) => isSmall(piece) || isDeed("remove")(piece) || piece.text === "了");
  const isGivenUp =
    clausesOf(pieces).some(isRemoval) &&
    !pieces.some((piece) => SAYS(piece) || isA("customer", "money", "rate", "day")(piece));
  if (isGivenUp) return { draft: { ...draft, items: [] }, told: "" };

  const customer = findDraftCustomer(draft.customerName, customers);
  const beside = clausesOf(pieces.filter((piece) => !isChange(piece))).filter(isInstruction);
  const toDo = beside.filter((clause) => TO_DO.test(textOf(clause))).flat();
  const rest = pieces.filter((piece) => !toDo.includes(piece));
  const payment = clausesOf(rest).filter(tellsPayment).flat();
  // 把以前欠的一起结了 pays other orders.
  if (
    payment.length > 0 &&
    (/以前|之前|前面|上[次回个]|[老旧]账/.test(text) || (!draft.payments && OLD_DEBT.test(text)))
  )
    return null;
  const others = rest.filter((piece) => !payment.includes(piece));
  const left = payment.length > 0 ? textOf(others).replace(/^[,\s]+|[,\s]+$/g, "") : text;
  const reading: Reading = {
    pieces: rest.every(isSmall) ? pieces : others,
    payment,
    text: left,
    products,
    customers,
    customer,
    now,
  };
  const done: Change[] = [];
  let next = draft;
  const take = (change: Change) => {
    done.push(change);
    next = { ...next, ...change.fields };
  };
  // 桌牌按18，胸牌按4块5
  const sums = clausesOf(pieces).map(() => changeMoney);
  const before = [addNote, changeCustomer, copyForOther, changeDelivery];
  for (const step of [takeAsSum, ...before, ...sums, changeItems, settleWhole]) {
    // 他要得多，一张算一块五: why it is cheaper changes no line.
    const isReason = step === changeItems && done.length > 0 && !reading.pieces.some(tellsOfLines);
    const isOver = step !== addNote && step !== settleWhole && (isReason || reading.pieces.every(isSmall));
    const change = isOver ? undefined : step(reading, next);
    if (!change) continue;
    if ("question" in change) return change;
    take(change);
    if (step === changeItems) reading.pieces = [];
  }
  const prices = pricesOf(next, draft, reading);
  const paid = changePayment(reading, { ...next, ...totalsOf({ ...next, ...prices }, reading.customer) });
  if (paid && "question" in paid) return paid;
  if (paid) take(paid);
  // 信封印红字 and 要圆角的 tell how what is drafted is to be; 这个胸牌带不带绳 asks.
  const words = pieces.filter(isA("goods")).map(({ word }) => word);
  const strange = pieces.flatMap(({ kind, text: said }) => (kind === "unknown" && said.length > 1 ? said : []));
  const isManner = (piece: Piece) => isSmall(piece) || isA("goods", "unknown")(piece) || isDeed("make")(piece);
  const isOfLines =
    words.length > 0
      ? isDrafted({ ...NOTHING, words }, draft.items)
      : pieces.some(isDeed("make")) && strange.some(isTelling);
  const isTold = isOfLines && strange.length > 0 && pieces.every(isManner) && !/[不没?？]|[吗呢]$/.test(text);
  const tellsHow = done.length === 0 && isTold;
  const wishes = beside.map(textOf).join("，");
  // 改成后天下午，送到他店里
  const isBeside = done.length > 0 && wishes !== "" && !done.some(({ fields }) => fields.requirement !== undefined);
  if (tellsHow || isBeside) take(noteOf(wishes || text, next));
  if (tellsHow) reading.pieces = [];
  // Half a correction is none: 给王建国做5张海报 orders something new.
  if (done.length === 0 || reading.pieces.some(SAYS) || reading.pieces.some(isA("customer"))) return null;
  const isPriced = done.some(({ noted }) => /单价|整单|折扣|原价/.test(noted));
  const isUnread = (piece: Piece) =>
    (!isPriced && isDeed("lower")(piece) && /便宜|优惠|折/.test(piece.text)) ||
    (piece.kind === "unknown" && piece.text.length > 1 && isTelling(piece.text)) ||
    (piece.kind === "money" && piece.role === "paid");
  const isNoted = done.some(({ fields }) => fields.requirement !== undefined);
  const hasPayment = done.some(({ fields }) => fields.payments);
  const beyond = isNoted || hasPayment ? [] : pieces;
  const unread = beyond.filter(isUnread).map(({ text: said }) => said.trim());
  const unpaid = paymentsLeftOpen(beyond.filter(isA("money")));
  const settles = done.flatMap((change) => change.settles);
  const missing = next.missing.filter((word) => !settles.includes(word));
  // 滨江社区的，改成8张 names the customer again.
  const news = done.filter(({ told }) => told !== `客户改成 ${draft.customerName}`);
  const changes = news.length > 0 ? news : done;
  const [named, names] = [namesOf(draft), namesOf({ ...next, missing })];
  const bringing = /[送寄]/.test(next.requirement) ? undefined : bringingIn(text);
  const revised = {
    ...next,
    ...(bringing && { requirement: [next.requirement, bringing].filter(Boolean).join("，") }),
    ...(unpaid.length > 0 && { payments: unpaid }),
    ...(draft.taskName === named.taskName && { taskName: names.taskName }),
    ...(draft.projectName === named.projectName && { projectName: names.projectName }),
    ...prices,
    ...totalsOf({ ...next, ...prices }, reading.customer),
    missing,
    ...(draft.canConfirm !== undefined && { canConfirm: missing.length === 0 }),
    note: [
      `${reading.isAnother ? "这是照你上一张开单草稿另拟的" : "这是在你上一张开单草稿上改的"}：${changes.map(({ noted }) => noted).join("，")}。`,
      draft.priceOverride?.target === "total" && !prices.priceOverride && "**原来说好的整单价不再算数，请重新说。**",
      leftOutText(unread, "带入开单后"),
      invoiceNote(next),
      unpaid.length === 0 && leftOpen(openTexts(next), "开单"),
    ]
      .filter(Boolean)
      .join(""),
  };
  return { draft: revised, told: changes.map(({ told }) => told).join("，"), isAnother: reading.isAnother };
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
