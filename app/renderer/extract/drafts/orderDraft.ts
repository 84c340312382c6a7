import { newId } from "../../core/basics/ids";
import {
  formatFixed,
  normalizeDiscountRate,
  rateDiscount,
  roundMoney,
  roundQty,
  sumMoney,
} from "../../core/basics/numbers";
import { evaluateQtyExpr } from "../../core/orderMath";
import { isTelling, leftOutText, tellsHow } from "../../core/reading/leftOver";
import { isA, isDeed, type Piece, textOf } from "../../core/reading/pieces";
import { type Goods, wordsOf } from "../../core/reading/priceList";
import { readSentence } from "../../core/reading/readSentence";
import { isCraft, isMatter, isPrinting } from "../../core/reading/words";
import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { OrderItem } from "../../core/records/order";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import { ON_ACCOUNT } from "../../core/vocabulary";
import type { DraftPreview, PriceOverride, ToldPayment } from "../../parts/handoff/orderDrafts";
import { isFigure } from "./clauses";
import type { Delivery } from "./deliveryText";
import type { DraftLine } from "./draftLines";
import { type DraftProduct, isSameSize } from "./matchProducts";
import { type MoneyPiece, type OrderText, parseOrderText } from "./orderText";
import { paymentsLeftOpen, paymentsSaid } from "./payments";
import { isCopies, isFee, shown, type WantedItem } from "./phrases";
import { amountOf, assumedUnit, type Quantity, quantityOf, sheetsOfCopy } from "./quantities";

// How picked products become the draft of an order.

export interface OrderDraftItem
  extends Pick<
    OrderItem,
    | "productId"
    | "name"
    | "category"
    | "unit"
    | "spec"
    | "copies"
    | "qtyPerCopy"
    | "qty"
    | "price"
    | "amount"
    | "remark"
  > {
  qtyExpr: string;
  /**
   * How much of its product one piece takes, in the product's own unit, when it is sold by another one: a job priced as
   * a whole, a sheet of what is sold by area. 0 when that is not known. Such a line keeps its unit and description.
   */
  productQty?: number;
  /** Of one unit, where the quote that it comes from has worked it out. */
  cost?: Money;
  /** For how many groups it was counted: 每班多两个 comes to each of three. */
  groups?: number;
  /** It costs nothing, and no price is missing. */
  isFree?: true;
  /** The open price question of the draft that this line waits for. */
  gapKey?: string;
}

/** A price that the shop's list lacks; the lines that wait for it carry its key. */
export interface PriceGap {
  key: string;
  /** Place of the first line that waits for it. */
  itemIndex: number;
  sizeLabel: string;
  /** "594×841mm" */
  sizeText: string;
  /** Sheets; a set of drawings counts those of one copy. */
  pages: number;
  /** Square metres of one sheet. */
  areaExpr: string;
  suggestedName: string;
  suggestedSpec: string;
  /** Of one sheet, worked out from a size that has a price, and the product that it comes from. */
  suggestedPrice?: Money;
  suggestedFrom?: string;
  candidates: { id: string; name: string; spec: string; unit: string; price: Money; reason: string }[];
  /** The user leaves the price open. */
  skipped?: true;
}

/** What a careful shop owner would look at before such an order is saved. */
export interface OrderDraftRisk {
  level: "danger" | "warn" | "info";
  text: string;
}

/** What order entry is handed, whoever made it. The user checks it and saves it there. */
export interface OrderDraft {
  id: string;
  customerName: string;
  /** Whom to ask for at a new customer's. */
  contact?: string;
  taskName: string;
  projectName: string;
  requirement: string;
  remark?: string;
  /** "YYYY-MM-DD HH:MM", or empty. */
  deliveryAt: string;
  deliveryText: string;
  /** The day on which it was done, where that has been; else it is booked for today. */
  businessDate?: DateText;
  items: OrderDraftItem[];
  total: Money;
  /** What the customer is asked for, where their rate or an agreed price makes it another sum than the total. */
  due?: Money;
  /** What the user still has to settle. */
  missing: string[];
  note: string;
  /** Who chose the products: the program's own rules or the service, now or for an earlier question. */
  source: "local" | "ai" | "cache";
  previewImageId?: string;
  preview?: DraftPreview;
  priceOverride?: PriceOverride;
  /** The customer was told the lines' prices: their rate is not taken off again. */
  hasAgreedPrices?: boolean;
  /** What the customer has paid already, and how. */
  payments?: readonly ToldPayment[];
  /** The record that the user has checked; order entry looks for no other. */
  customerId?: string;
  /** The user has checked the name: only a customer of exactly this name is meant. */
  isCustomerChecked?: boolean;
  priceGaps?: PriceGap[];
  risks?: OrderDraftRisk[];
  sourceFileName?: string;
  fileTaskId?: string;
  sourceDocId?: string;
  intent?: string;
  /** What the quote that it was made of said at that time, to be compared. */
  quoted?: string;
  /** The id of that quote, where it is stored. */
  quoteId?: string;
  /** The words of the file that the values were taken from. */
  evidence?: { label: string; source?: string; evidence: string }[];
  requiresConfirmation?: true;
  /** Nothing is missing. */
  canConfirm?: boolean;
}

export const COLOURS = "黑白还是彩色";
const UNSAID = ["客户", "规格", "数量", "尺寸", "单价", "交期", COLOURS];

/** Whether the sentence lacks it, and not the price list. */
export const isUnsaid = (missing: string) => UNSAID.includes(missing);

/** What the price list lacks and nobody has told the price of. */
const isOpen = ({ id, price }: DraftProduct) => !id && price === 0;

export function draftItem(
  { item, qty: picked, isInOtherUnit, isFree }: DraftLine,
  product: DraftProduct,
): OrderDraftItem & Pick<Quantity, "lacks"> {
  const { id, name, category, unit, spec, price } = product;
  const isCounted = Object.keys({ ...item.figures, ...item.on?.figures }).length > 0;
  const told = quantityOf(product, item);
  const lacks = isCounted || picked === undefined ? told.lacks : "";
  const isArea = isSoldByArea(product);
  const qtyExpr = isCounted || !isArea ? told.qtyExpr : String(picked ?? 1);
  const copies = isCounted || isArea ? told.copies : (picked ?? 1);
  const qtyPerCopy = evaluateQtyExpr(qtyExpr) ?? 1;
  const qty = roundQty(copies * qtyPerCopy);
  return {
    productId: id,
    name,
    category: category || "其他服务",
    unit: unit || "个",
    spec: joinTexts(" ", spec, !isArea && measuresOf(item, product), item.wording),
    qtyExpr,
    qtyPerCopy,
    copies,
    qty,
    price,
    amount: roundMoney(qty * price),
    remark: "",
    ...(isInOtherUnit && { productQty: 0 }),
    ...(item.groups && { groups: item.groups }),
    ...(isFree && { isFree }),
    ...(isOpen(product) && { gapKey: `open-${name}` }),
    lacks,
  };
}

/** 水晶字6个，30公分: what counts for no quantity tells what it is like. */
const measuresOf = ({ figures: { size, length, width, count, copies, pages } }: WantedItem, product: DraftProduct) => {
  const isBook = /^[本册]$/.test(product.unit);
  const thickness = pages ?? [count, copies].find((each) => each?.kind === "count" && each.unit === "页");
  const own = wordsOf(product).size;
  const isOwnSize = own && size?.kind === "size" && isSameSize(size.sides, own);
  return joinTexts(
    " ",
    !isOwnSize && size?.text,
    !isSoldByLength(product) && length?.text,
    !isSoldByLength(product) && width?.text,
    isBook && thickness?.text,
  );
};

const joinTexts = (separator: string, ...texts: (string | 0 | false | undefined)[]) =>
  texts.filter(Boolean).join(separator);

export const draftTotal = (items: readonly Pick<OrderDraftItem, "amount">[]): Money =>
  sumMoney(items, ({ amount }) => amount);

/** What the order is called where nobody gave it a name: a changed line changes it as well. */
export function namesOf({ items, missing }: Pick<OrderDraft, "items" | "missing">) {
  const [first, ...others] = items;
  const [, width, height] = /^([\d.]+)\*([\d.]+)$/.exec(first?.qtyExpr ?? "") ?? [];
  const crafts = [...others.flatMap((item) => wordsOf(item).words), ...missing].filter(
    (word) => isCraft(word) && !first?.name.includes(word),
  );
  return {
    taskName: joinTexts(" · ", first?.name, [...new Set(crafts)].join("、")),
    projectName: joinTexts(" ", width && `${width}米×${height}米`, first?.name),
  };
}

export const deliveryFields = (delivery: Delivery | null) => ({
  deliveryAt: delivery ? `${delivery.date} ${delivery.time}` : "",
  deliveryText: delivery ? `${delivery.date} ${delivery.time}（${delivery.text}）` : "",
});

export const leftOpen = (words: readonly string[], page: "开单" | "报价单") =>
  words.length > 0 ? `**你说的「${words.join("、")}」还没有算进去，带入${page}后请填上。**` : "";

/** What the sentence says of money, which only the page can take: "已付100". */
export const moneyNotTaken = (
  { money }: Pick<OrderText, "money">,
  isTaken: (piece: MoneyPiece) => boolean,
  page: "开单" | "报价单",
): string =>
  leftOpen(
    money.filter((piece) => !isTaken(piece)).map(({ text }) => text.trim()),
    page,
  );

/** 抹零: what is below a yuan is not asked for. */
export const isOddSum = (piece: Piece) => piece.kind === "money" && piece.role === "less" && piece.value === 0;

/**
 * The price for the whole that was agreed on: 一共200, 打八折. The pages take none above what they make of the lines. A rate
 * holds for whatever the lines become.
 */
export function agreedTotal(money: readonly MoneyPiece[], { total, due }: Pick<OrderDraft, "total" | "due">) {
  const odd = money.find(isOddSum);
  const asked = due ?? total;
  const all = money.filter((each) =>
    each.kind === "rate"
      ? each.value === 100 || each.text.includes("折")
      : each !== odd && /^(?:total|asked|less|amount)$/.test(each.role),
  );
  // 台历5本110块，少收10块 tells first what the price list says anyway.
  const said = all.filter((each) => each.kind === "money" && each.role !== "less" && each.value === asked);
  const told = all.find((each) => !said.includes(each)) ?? all[0];
  const piece = told ?? odd;
  if (!piece) return undefined;
  const exact =
    piece.kind === "rate"
      ? roundMoney((total * piece.value) / 100)
      : piece.role === "less"
        ? roundMoney(asked - piece.value)
        : piece.value;
  // Of 378 nobody knows how far.
  const value = odd ? Math.floor(exact) : exact;
  const isEven = value < exact || (told?.kind === "money" && told.role !== "less");
  if (!told && !isEven) return undefined;
  // 名片5盒算25 tells what one of them costs.
  const isOfOne = piece.kind === "money" && /^(?:asked|amount)$/.test(piece.role) && value * 2 <= asked;
  const priceOverride: PriceOverride =
    piece.kind === "rate" && value === exact ? { target: "rate", value: piece.value } : { target: "total", value };
  // 不打折 holds for a customer with a rate of their own as well.
  const isListed = piece.kind === "rate" && piece.value === 100;
  const pieces = [piece, ...said, ...(odd && isEven ? [odd] : [])];
  return value > 0 && (value <= asked || isListed) && !isOfOne ? { pieces, value, priceOverride } : undefined;
}

/** Who lets off more than that says so. */
const LEAST_ROUNDED = 0.8;

type Prices = Pick<OrderDraft, "priceOverride" | "hasAgreedPrices">;
type Priced = Prices & { items: readonly Pick<OrderDraftItem, "amount" | "price">[] };
type Rated = Partial<Pick<Customer, "discountRate" | "prices">> | null;

/** The rate that was told, else the customer's; 100 for lines whose prices were agreed on. */
export function agreedRate({ priceOverride, hasAgreedPrices }: Prices, customer?: Rated): number {
  if (priceOverride?.target === "rate") return priceOverride.value;
  if (priceOverride?.rate) return priceOverride.rate;
  return hasAgreedPrices || priceOverride?.target === "item" ? 100 : normalizeDiscountRate(customer?.discountRate);
}

/** What the lines come to, and what this customer is asked for them. */
export function totalsOf({ items, ...prices }: Priced, customer?: Rated): Pick<OrderDraft, "total" | "due"> {
  const { priceOverride } = prices;
  const total = draftTotal(items);
  const listed = roundMoney(total - rateDiscount(total, agreedRate(prices, customer)));
  const due = priceOverride?.target === "total" ? Math.min(priceOverride.value, listed) : listed;
  return { total, due: due === total ? undefined : due };
}

/** What the sentence says of the lines' prices, and which of its words are settled by that. */
export function pricesSaid(
  money: readonly MoneyPiece[],
  lines: readonly DraftLine[],
  items: Priced["items"],
  customer?: Rated,
): { prices: Prices; isTaken: (piece: MoneyPiece) => boolean } {
  const agreed = lines.flatMap((line) => line.agreed ?? []);
  const [only, other] = items;
  const isOne = only && !other;
  const atPrice: Prices =
    agreed.length === 0
      ? {}
      : isOne
        ? { priceOverride: { target: "item", value: only.price } }
        : { hasAgreedPrices: true };
  const fees = lines.flatMap(({ item }) => (isFee(item) && item.price) || []);
  const isOneThing = lines.length - fees.length === 1;
  const isOfLine = (piece: MoneyPiece) => lines.some(({ item }) => item.price === piece);
  const isOfGoods = (piece: MoneyPiece) => piece.kind === "money" && /^(?:asked|amount)$/.test(piece.role);
  // 宣传单打九折 holds for no other line.
  const isOwn = (piece: MoneyPiece) => !isOne && isOfLine(piece) && !(isOneThing && isOfGoods(piece));
  /** 200块，运费15块: what is said before a fee is without it. */
  const withFees = (piece: MoneyPiece): MoneyPiece => {
    const more = isOfGoods(piece) ? fees.filter(({ at }) => at > piece.at || isOfLine(piece)) : [];
    return more.length > 0
      ? { ...piece, value: roundMoney(piece.value + sumMoney(more, ({ value }) => value)) }
      : piece;
  };
  // 200块，运费15块，一共210
  const isInTotal = (piece: MoneyPiece) =>
    isOfGoods(piece) &&
    fees.some(
      ({ at }) => at > piece.at && money.some((all) => all.kind === "money" && all.role === "total" && all.at > at),
    );
  const listed = totalsOf({ items, ...atPrice }, customer);
  // 收了40 for a board of 37.80 tells the sum as well, and so does 一共收了18 for 18.60.
  const isSum = (piece: MoneyPiece) =>
    piece.kind === "money" &&
    piece.role === "paid" &&
    (agreed.includes(piece) ||
      (/^[一总]共.*收/.test(piece.text) && piece.value >= (listed.due ?? listed.total) * LEAST_ROUNDED));
  const whole = agreedTotal(
    money
      .filter((piece) => !isOwn(piece) && !isInTotal(piece))
      .map((piece): MoneyPiece => (isSum(piece) ? { ...piece, kind: "money", role: "total" } : withFees(piece))),
    listed,
  );
  // 18一个，一共收180: the customer's rate is taken off neither.
  const prices: Prices = whole
    ? { priceOverride: whole.priceOverride, ...(agreed.length > 0 && { hasAgreedPrices: true }) }
    : atPrice;
  const { total, due = total } = totalsOf({ items, ...prices }, customer);
  const hasUsualPrice =
    agreedRate(prices, customer) !== 100 ||
    lines.some(({ product }) => customer?.prices?.some(({ productId }) => productId === product?.id));
  return {
    prices,
    isTaken: (piece) =>
      whole?.pieces.some(({ at }) => at === piece.at) ||
      agreed.some((each) => each === piece) ||
      (piece.kind === "rate" && piece.value === 0 && lines.some(({ isFree }) => isFree)) ||
      (piece.kind === "money" && piece.role === "usual" && hasUsualPrice) ||
      // 名片3盒 90块 tells what they cost anyway.
      (piece.kind === "money" && piece.role !== "paid" && withFees(piece).value === due),
  };
}

/** 光盘 is what 刻盘 is made of. */
const isAlike = (word: string, product: Goods) =>
  word.length === 2 && wordsOf(product).words.some((name) => name.length === 2 && name.endsWith(word.slice(-1)));

/** 反光条三十米，背胶两米二乘四十公分: a length beside the size is that of something else. */
const lengthLeft = (product: DraftProduct | undefined, { figures: { size, length } }: WantedItem) =>
  product &&
  isSoldByArea(product) &&
  size?.kind === "size" &&
  length?.kind === "length" &&
  !size.sides.includes(length.value)
    ? [length.text]
    : [];

/** What was said and is in no line of the draft. */
function wordsLeft({ unread }: Pick<OrderText, "unread">, lines: readonly DraftLine[]): string[] {
  const unmet = lines.flatMap(({ product, item, unmet: missed }) => [
    ...missed,
    ...lengthLeft(product, item),
    ...(product ? item.unknown.filter((word) => !isAlike(word, product)) : []),
  ]);
  return [...new Set([...unread, ...unmet])].filter((word) => word.length > 1 || /\d/.test(word));
}

/** One article twice, with nothing that tells one line from the other, was likely meant once: 30张，哦说错了，40张. */
function linesTwice(lines: readonly DraftLine[]): string[] {
  const isAgain = ({ product, item }: DraftLine, other: DraftLine) => {
    const [kind, otherKind] = [item, other.item].map(({ wording, traits, figures: { size, length, width } }) =>
      JSON.stringify([
        wording,
        isPrint(product) ? [] : Object.entries(traits).sort(),
        size?.text,
        length?.text,
        width?.text,
      ]),
    );
    const isApart = [
      [item, other.item].map(({ unknown }) => String(unknown.filter(({ length }) => length > 1))),
      [item, other.item].map(({ words }) => String(words.filter((word) => !isPrinting(word)))),
    ].some(([one = "", another = ""]) => one !== another && ((one && another) || isTelling(one + another)));
    // 一份40页的5套，一份26页的8套, and 45份 of each of two papers
    const [one, another] = [item, other.item].map((each) => ({
      isDocument: each.figures.copies ?? each.figures.pages,
      sheets: sheetsOfCopy(each),
      amount: product && amountOf(quantityOf(product, each)),
    }));
    const areDocuments =
      item.ofThem !== "其中" &&
      one?.isDocument &&
      another?.isDocument &&
      (one.sheets !== another.sheets || one.amount === another.amount);
    const isSame = product?.id === other.product?.id && (product?.id !== "" || product.name === other.product?.name);
    return isSame && kind === otherKind && !isApart && !areDocuments && !item.isMore;
  };
  const twice = lines.filter((line, place) => lines.slice(0, place).some((other) => isAgain(line, other)));
  return [...new Set(twice.flatMap(({ product }) => product?.name ?? []))];
}

/** 透明的 and 加流苏 say what it is like; 送医生的 and 挂门口的 where it goes. */
const isDescribed = (word: string, question: string) => {
  const [before = "", behind = ""] = question.toLowerCase().split(word);
  const isPlace = /[送挂放贴摆装给]$/.test(before) || /^[送挂放贴摆装给]|[上里外内]$|[门路]口$/.test(word);
  return /[加带配]$/.test(before) || (/^的(?:$|[\s,，。;；])/.test(behind) && !isPlace);
};

/** What a job is for, and words that only lead to a sum: 搞活动用, 门头上用的 and 货款先挂账, but not 顺便配把钥匙 and 月底转账. */
function isAside(
  word: string,
  { parts, question }: Pick<OrderText, "parts" | "question">,
  { isUnknown, left }: { isUnknown: boolean; left: readonly string[] },
) {
  const part = parts.find((each) => each.some(({ text }) => text === word)) ?? [];
  const said = part.filter(({ kind, text }) => text === word || !/^(?:blank|filler)$/.test(kind));
  const place = said.findIndex(({ text }) => text === word);
  const [before, next] = [said[place - 1], said[place + 1]];
  const isOfThing = said.slice(place + 1).some(isA("goods"));
  // 宣传海报, 门头水晶字
  const isUse =
    /^\D{0,3}用/.test(textOf(part).split(word)[1] ?? "") || (isOfThing && /^(?:宣传|门头|广告|展板)$/.test(word));
  // 再配两把钥匙: nobody has counted them.
  if (isUse || !isUnknown || left.includes(before?.text ?? "") || isDescribed(word, question)) return isUse;
  const isOfSum = next?.kind === "money" && !/月|规矩/.test(word);
  // 手环150个，印班级名字 tells what is to be on them.
  const isOnThing =
    before === said[0] && /^[印刻写]上?$/.test(before?.text ?? "") && !part.some(isFigure) && parts[0] !== part;
  return isOfSum || (!isTelling(word) && (isOfThing || isOnThing || !/^[做印配刻订]/.test(before?.text ?? "")));
}

/** Names it: nobody may think that it was taken. What a job is for stands in its requirement. */
export function wordsNotTaken(
  said: Pick<OrderText, "unread" | "parts" | "question" | "doubtful">,
  lines: readonly DraftLine[],
  page: "开单" | "报价单",
): string {
  const guessed = lines.flatMap(({ product, isVariantOpen }) => (product && isVariantOpen ? product.name : []));
  const assumed = guessed.length > 0 ? `还没说要哪种规格，先按「${[...new Set(guessed)].join("」「")}」算。` : "";
  const twice = linesTwice(lines).map((name) => `**「${name}」有两行，请核对数量是不是重了。**`);
  // Nobody said 260 of 130本, and 130本 again: that they were added up must show.
  const sums = lines.flatMap(({ item: { sum, figures }, product }) => {
    const { text = "" } = figures.count ?? {};
    const worked = text.includes("－") ? text : sum;
    return worked && product ? `「${product.name}」的数量是算出来的：${worked}。` : [];
  });
  const far = lines.flatMap(({ usual, product }) =>
    usual && product
      ? `**「${product.name}」按 ${formatFixed(product.price)} 一${product.unit}算，平时是 ${formatFixed(usual)}，请核对单价。**`
      : [],
  );
  // 卷宗六本要装订
  const bound = lines.flatMap(({ item: { words, figures }, product }) =>
    product?.id && words.some(isCraft) && isCopies(figures.count) ? words.filter(isMatter) : [],
  );
  const unprinted =
    bound.length > 0 && !lines.some(({ product }) => isPrint(product))
      ? `**「${bound.join("」「")}」只算了装订，没有算打印。**`
      : "";
  const unknown = lines.flatMap(({ item }) => item.unknown);
  const all = wordsLeft(said, lines);
  // A telephone number and the wish for an invoice stand in the requirement.
  const left = all.filter(
    (word) =>
      !/^1\d{10}$|[开发专普]票/.test(word) && !isAside(word, said, { isUnknown: unknown.includes(word), left: all }),
  );
  const sizes = lines.map(({ product, item }) => (product ? assumedUnit(product, item) : ""));
  // Who asks for a quote tells no sum.
  const doubts = (page === "开单" ? said.doubtful : []).map(
    (text) => `**「${text}」先按数量算。**如果说的是钱，就说「${text}是钱」。`,
  );
  return (
    leftOutText(left, `带入${page}后`) +
    [...doubts, ...far, ...sums].join("") +
    twice.join("") +
    unprinted +
    assumed +
    [...new Set(sizes)].join("")
  );
}

const isOfMoney = (part: readonly Piece[]) =>
  part.some(isA("money", "rate", "asks")) ||
  /[?吗]$|零头|价|^.{0,4}(?:便宜|优惠)(?:一?[点些]|一下)?[吧啊呗]?$/.test(textOf(part));

/** 客户石榴大学周同学 stands in the order already. */
const isWhose = (part: readonly Piece[]) =>
  part.some(isA("customer")) &&
  /^(?:客户|单位|[是叫:]|\s)*$/.test(textOf(part.filter((piece) => piece.kind !== "customer")));

/** What is said beside a file of how and until when it is to be made. */
export function wishesBesideFile(said: string) {
  const { parts, delivery, question } = parseOrderText(readSentence(said));
  // 帮我开单 says nothing of how.
  const isWish = isA("deed", "filler", "link", "blank");
  const wishes = parts.filter((part) => !isOfMoney(part) && !isWhose(part) && !part.every(isWish));
  return {
    requirement: wishes.map((part) => asTyped(textOf(part), question)).join("，"),
    ...deliveryFields(delivery),
  };
}

/** 人在等, 催着要, 下周要, 第一节课之前要: when it is wanted, where no day and hour can say it. */
export const WHEN =
  /加?急|催|提前.{1,2}天|分.[批次趟回]|赶[紧快]|尽快|快一?[点些]|在等|等[着用会下]|(?:[这下本]个?(?:周|月|星期|礼拜)(?![一二三四五六日天\d])|月[初底]|几天|(?:天|周|小时|分钟|星期)之?后)[^,，]*?[要用取拿]|第.[节堂场]|[课庭会]之?前|上班前|周末|[节年]前/;

/**
 * 后天上午10点送货: the day stands in the order, and that somebody brings it has to stand there as well. 我儿子出去送货了 brings
 * something else.
 */
const TO_BRING =
  /(?<!出去|[在去])送货(?![单了])(?:上门)?|送[过上]?[去门](?!年)|送到[^\d,，。;；\s]+|(?<=[午点上早天])送$/;
/** What it says of that, without the day. */
export const bringingIn = (text: string): string | undefined => TO_BRING.exec(text)?.[0].replace(/^送$/, "送货");

/** What it says of when it is wanted, as it was said. */
export const whenWanted = ({ parts }: Pick<OrderText, "parts">) =>
  parts
    .map(textOf)
    .filter((text) => WHEN.test(text))
    .join("，");

/** 记得开发票, 再加5张，做好了打电话给周老师: something to be done, whatever it names. */
export const TO_DO =
  /(?:^|[,，。\s])(?:记得|别忘|[^,，。\d]{0,5}[加印写]上?[一两二三几\d]+[行句段排]|[做印打弄改排]好了?(?:先|就|再)?(?:给|打|通知|联系|[叫喊放送发拍])|[^,，。\d]{0,5}(?:自己?来[取拿]|不用送|要开?[发专普]?票))(?!.*[?？吗呢])/;
const SETTLED = isA(
  "goods",
  "trait",
  "size",
  "area",
  "length",
  "pages",
  "count",
  "number",
  "wording",
  "groups",
  "limit",
);
const TALK =
  /谢谢|麻烦|原话|算一?[下算]|黑白|彩色|[单双]面|[嫌贵]|得多|[多少大]了$|不够$|一遍|[忘漏]了?说|主意|老(?:关系|[客熟])|[账帐单]|一起[算结]|补[上记]|等着?付/;
const SMALL =
  /刚才|[他她我你人们的就都又说讲了吧哈啊哦来过去要用取送拿给]|客户?|自己|[哎唉]呀?|一下|不好意思|抱歉|对不起|尺寸|数量|[那这]个|[上下]午|晚上|交期|日期|时间|货/g;
/** 做好了打电话给周老师, 名字我发你微信: whatever is to be done beside the lines, the money and the day. */
export function isInstruction(part: readonly Piece[]): boolean {
  const isOther = isDeed("order", "quote", "owe", "pay", "receive", "change", "remove");
  if (part.some((piece) => SETTLED(piece) || (isOther(piece) && !TO_DO.test(textOf(part))))) return false;
  const isAside = (piece: Piece) =>
    isA("day", "period", "customer", "blank")(piece) || (piece.kind === "link" && piece.link !== "part");
  const said = textOf(part.filter((piece) => !isAside(piece)));
  const told = said.replace(SMALL, "");
  // 圆的
  return !isOfMoney(part) && !TALK.test(said) && (told.length > 1 || /^[圆方]$/.test(told));
}

/** 简历, 数学卷子: what is printed or laminated, in the words said. The price list only knows the paper and its colours. */
function documentsIn(part: readonly Piece[], lines: readonly DraftLine[]): string[] {
  const isOfLine = (word: string) =>
    isMatter(word) && lines.some(({ item, product }) => item.words.includes(word) && !product?.name.includes(word));
  return part.flatMap((piece, place) => {
    if (piece.kind !== "goods" || !isOfLine(piece.word)) return [];
    const before = part
      .slice(0, place)
      .map(({ kind }) => kind !== "unknown")
      .lastIndexOf(true);
    const named = textOf(part.slice(before + 1, place + 1));
    // 打3套图 names none.
    return named.length > 1 ? named : [];
  });
}

/** Pieces are of small letters: LOGO放大 is printed as it was typed. */
export function asTyped(wish: string, typed: string): string {
  const at = typed.toLowerCase().indexOf(wish);
  return at < 0 ? wish.replace(/\b[ab]\d/g, (paper) => paper.toUpperCase()) : typed.slice(at, at + wish.length);
}

const isMeasured = isA("count", "number", "size", "length", "area", "money", "rate", "customer");
const SAYS = /^(?:[^说讲]{0,14}?(?:说|讲|告诉我?|[叫让派]人来?)(?:了|是|的是)?|[^:]{2,10}:)/;
/** 我说行, 我答应他了; 本来66 is what the lines cost anyway. */
const SAID_BY_SHOP =
  /^我(?:就|也|跟[他她]|和[他她])*(?:[说讲回]|答应|同意)|^(?:本来|原来|原价|正常)(?:是|要|收)*[\d.]+(?:元|块钱?)?$/;
/**
 * What a clause wishes for, without who says so: 客人说颜色深一点. Before anything is named it mostly tells why it is wanted, as
 * in 周老师说学校开运动会.
 */
function withoutTeller(part: readonly Piece[], isBefore: boolean): string {
  const text = textOf(part).trim();
  if (SAID_BY_SHOP.test(text)) return "";
  const isTold = part.some(isA("customer")) || /^(?:客[户人]|[他她]们?|人家|对方|老板娘?|说)/.test(text);
  const said = isTold && SAYS.test(text) ? text.replace(SAYS, "") : text;
  return said === text || !isBefore || tellsHow(said) || WHEN.test(said) ? said : "";
}

/**
 * How it is to be made, as far as no line tells it. It is printed for the customer: prices do not belong there, and a
 * number would stay when its line is changed.
 */
function wishesOf(
  { parts, question }: Pick<OrderText, "parts" | "question">,
  lines: readonly DraftLine[],
  unknown: readonly string[],
  left: readonly string[],
): string {
  const first = parts.findIndex((part) => part.some(isA("goods", "trait")));
  const isIn = (part: readonly Piece[]) => (word: string) => textOf(part).toUpperCase().includes(word.toUpperCase());
  // 门牌301到312 counts twelve, and tells what is to be on them.
  // 灯笼20个 stand in a line of their own.
  const names = lines.flatMap(({ product }) => (product && !product.id ? product.name : []));
  const isLeft = ({ kind, text }: Piece) =>
    (kind === "unknown" && text.length > 1 && !names.some((name) => name.includes(text.toUpperCase()))) ||
    (kind === "count" && /\d{3}.*\d{3}|号[到至]/.test(text));
  const isLine = (part: readonly Piece[]) =>
    part.some(isA("count", "size", "area", "length")) &&
    part.some((piece) => isA("goods", "trait")(piece) && !unknown.some(isIn([piece])));
  // 他们搬办公室要桌牌八个, 搞活动要无纺布袋: why it is wanted, which would be read as what is to stand on it.
  const isReason = (_: Piece, place: number, part: readonly Piece[]) =>
    /^[搬搞]$/.test(part[place - 1]?.text ?? "") && part.slice(place).some(isA("goods"));
  const wishes = parts.flatMap((part, place) => {
    const bringing = bringingIn(textOf(part));
    if (bringing && part.every((piece) => isA("day", "filler", "customer")(piece) || bringing.includes(piece.text)))
      return bringing;
    const told = withoutTeller(part, place < first);
    // 胸牌要圆的, behind how many of them there are
    const isOfLine = part.some(isA("goods")) && part.some(isA("unknown")) && !part.some(isMeasured);
    if (place > first && first >= 0 && (isInstruction(part) || (isOfLine && /的$/.test(told)))) return told;
    const open = [
      ...part.filter((...piece) => isLeft(piece[0]) && !isReason(...piece)).map(({ text }) => text),
      ...[...unknown, ...left].filter(isIn(part)),
      ...(WHEN.exec(textOf(part)) ?? []),
      ...(bringing ? [bringing] : []),
    ];
    const documents = documentsIn(part, lines);
    if (open.length === 0 || isOfMoney(part)) return documents;
    const isNamed = (word: string) => documents.some((name) => name.includes(word));
    // 64张，急
    const isCounted =
      part.every((piece) => isA("count", "blank")(piece) || open.includes(piece.text)) ||
      // 李姐要印菜单50份, 我们参展要4个
      (part.some(isA("count")) && part.some(isDeed("make")));
    return isLine(part) || isCounted ? [...documents, ...open.filter((word) => !isNamed(word))] : told;
  });
  return [...new Set(wishes)]
    .filter(Boolean)
    .map((wish) => asTyped(wish, question))
    .join("，");
}

/** Sheets that a printer makes. A shop may file whatever it sells among its prints: only what names a paper is one there. */
export const isPrint = ({ category = "", name = "" }: Partial<Pick<DraftProduct, "name" | "category">> = {}) =>
  /[打复]印(?!纸)/.test(name) || (/[打复]印/.test(category) && /[ab]\d|\d+[克g开]|蓝图|[单双]面|黑白|彩色/i.test(name));

/** 开票, 发票也要, but not 票不开了: order entry has a switch for it, which no draft sets. */
const WANTS_INVOICE = /^(?!.*(?:不[用要需开]?[^,，；]{0,2}票|别开|票[^,，；]{0,2}不)).*(?:开票|[发专普]票)/;
export const invoiceNote = ({ requirement }: Pick<OrderDraft, "requirement">) =>
  WANTS_INVOICE.test(requirement) ? "**要开票：带入开单后请打开「是否开票」。**" : "";

/** The draft of what was asked for, as far as the price list has it. */
export function buildOrderDraft(
  said: OrderText,
  lines: readonly DraftLine[],
  source: OrderDraft["source"],
  customer?: Partial<Pick<Customer, "discountRate">> | null,
): OrderDraft {
  const { customerName, delivery } = said;
  const drafted = lines
    .flatMap((line) => (line.product ? draftItem(line, line.product) : []))
    .filter(({ qty }) => qty > 0);
  const items = drafted.map(({ lacks: _, ...item }) => item);
  const unknown = lines.flatMap(({ product, item }) => (product ? [] : shown(item)));
  const lacksColours = lines.some(
    ({ item: { words, traits }, product }) => words.length > 0 && !traits.colour && isPrint(product),
  );
  const uncounted = lines.flatMap(({ item, product }) => {
    if (!product || quantityOf(product, item).lacks !== "数量") return [];
    const { name, unit } = product;
    const { count } = item.figures;
    const isSaid = count && !/多少|几/.test(count.text);
    return isSaid
      ? `「${name}」按${unit}卖，数量请按${unit}填。`
      : `**「${name}」还没说要几${isSoldByArea(product) ? "块" : unit}。**`;
  });
  const { prices, isTaken } = pricesSaid(said.money, lines, items, customer);
  const { total, due } = totalsOf({ items, ...prices }, customer);
  const paid = paymentsSaid(said, due ?? total, isTaken);
  // 胸牌20块，现金收了: nobody has said that 100 were paid.
  const isUnsure =
    said.doubtful.length > 0 && paid.payments.some(({ amount, way }) => amount === "rest" && way !== ON_ACCOUNT);
  const { pieces: counted, payments } = isUnsure
    ? { pieces: [], payments: paymentsLeftOpen(said.money, isTaken) }
    : paid;
  const isCounted = (piece: MoneyPiece) => counted.includes(piece) || isTaken(piece);
  const unpriced = lines.flatMap(({ product }) => (product && isOpen(product) ? product.name : []));
  const notFound = `「${unknown.join("、")}」在货品档案里没找到对应项目，先在「货品管理」建好再开单。`;
  const missing = [
    ...new Set([
      ...unknown,
      ...(unpriced.length > 0 ? ["单价"] : []),
      ...drafted.flatMap(({ lacks }) => lacks || []),
      ...(lacksColours ? [COLOURS] : []),
    ]),
  ];
  const requirement = wishesOf(said, lines, unknown, wordsLeft(said, lines));
  return {
    id: newId("odraft"),
    customerName,
    ...(said.contact && { contact: said.contact }),
    ...namesOf({ items, missing }),
    requirement,
    ...deliveryFields(delivery),
    ...(said.remark && { remark: said.remark }),
    ...(said.booked?.date && { businessDate: said.booked.date }),
    items,
    ...prices,
    ...(payments.length > 0 && { payments }),
    total,
    due,
    missing,
    note: joinTexts(
      "",
      moneyNotTaken(said, isCounted, "开单"),
      said.money.some((piece) => piece.kind === "money" && piece.role === "paid" && piece.value > (due ?? total)) &&
        "**收的比按单价算的多，请核对单价和数量。**",
      said.budget && (due ?? total) > said.budget && `**超出你说的预算 ${formatFixed(said.budget)} 元。**`,
      said.booked?.date === "" && `**「${said.booked.text}」没有算进去，带入开单后请核对日期。**`,
      wordsNotTaken(said, lines, "开单"),
      invoiceNote({ requirement }),
      unpriced.length > 0 && `**货品档案里没有「${unpriced.join("、")}」，带入开单后请填上单价。**`,
      ...uncounted,
      !prices.hasAgreedPrices && !prices.priceOverride && "单价取自本店货品档案（专属价优先），",
      "数量、交期都可以在开单页改。",
      unknown.length > 0 ? notFound : "",
      "这份只是草稿，点「带入开单」后自己点保存才落库。",
    ),
    source,
  };
}
