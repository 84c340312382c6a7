import { findStranger, mainCustomer } from "../../core/reading/customers";
import { leftOver } from "../../core/reading/leftOver";
import { isCommonWord } from "../../core/reading/names";
import { isA, type Piece, type PieceOf } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { isCraft, isMatter, isPrinting } from "../../core/reading/words";
import type { Money } from "../../core/records/common";
import { findBudget } from "./budget";
import { type Delivery, parseDeliveryText } from "./deliveryText";
import { asksPrice } from "./draftText";
import { readAsOrder } from "./orderWords";
import { type WantedItem, withOtherThings } from "./phrases";
import { clausesOf, isWanted, readItems, withoutDeclined } from "./wantedItems";

// What a sentence says of an order: "做一张1.2米×2.4米KT板，覆膜，明天下午取".

export interface OrderText {
  /** As it was said; empty for nobody. */
  customerName: string;
  /** Somebody else whose order the sentence tells as well. It is not read. */
  otherCustomer: string;
  items: readonly WantedItem[];
  delivery: Delivery | null;
  budget?: Money;
  /** What else it says of money. */
  money: readonly MoneyPiece[];
  /** What it says beside all that, and no line of a draft can tell. */
  unread: readonly string[];
  question: string;
}

export type MoneyPiece = PieceOf<"money" | "rate">;

/** 一共200块 is money where nothing is counted in 块. */
function moneyOf(pieces: readonly Piece[], isCounted: (piece: Piece) => boolean): MoneyPiece[] {
  let last: Piece | undefined;
  return pieces.flatMap((piece): MoneyPiece | [] => {
    const before = last;
    if (!isA("blank", "filler")(piece)) last = piece;
    const isYuan = piece.kind === "count" && piece.unit === "块" && !isCounted(piece);
    const isSum = isYuan || (piece.kind === "money" && piece.role === "amount");
    if (!isSum) return isA("money", "rate")(piece) ? piece : [];
    const isTotal = before?.kind === "link" && before.link === "total";
    const isPaid = before !== undefined && isDeed("pay", "receive")(before);
    // 加急加20块
    const isExtra = before?.kind === "link" && before.link === "more";
    const role = isTotal ? "total" : isPaid ? "paid" : isExtra ? "fee" : "amount";
    return { kind: "money", value: piece.value, role, text: piece.text, at: piece.at };
  });
}

const LEAST_BARE_SUM = 10;
/** 名片5盒，130: of what has its number already, the next one is the price. */
function withSums(pieces: readonly Piece[]): readonly Piece[] {
  const said = pieces.filter((piece) => !isA("blank", "filler")(piece));
  const isNext = (piece: Piece | undefined) => piece?.kind === "link" && piece.link === "next";
  const isSum = (piece: Piece) => {
    if (piece.kind !== "number" || piece.value < LEAST_BARE_SUM) return false;
    const place = said.indexOf(piece);
    const [before, next] = [said[isNext(said[place - 1]) ? place - 2 : place - 1], said[place + 1]];
    return before?.kind === "count" && (!next || isNext(next));
  };
  return pieces.map((piece) =>
    isSum(piece) ? ({ ...piece, kind: "money", role: "amount" } as PieceOf<"money">) : piece,
  );
}

const isPartLink = (piece: Piece) => piece.kind === "link" && piece.link === "part";
const isBinding = (piece: Piece) => piece.kind === "goods" && isCraft(piece.word);

/** 封面用彩色卡纸 and 彩色封面 tell of a cover, which no rule can price; 彩色封面装订2本 tells how it is bound. */
function coverOf(clause: readonly Piece[], told: readonly Piece[]): readonly Piece[] {
  const at = clause.findIndex(isPartLink);
  if (at < 0 || clause.some(isBinding)) return [];
  if (clause[at - 1]?.kind === "trait") return told.some(isBinding) ? [] : clause.slice(at - 1, at + 1);
  const isOfRest = (piece: Piece) => /^[内正]/.test(piece.text) || isA("count", "pages")(piece);
  const end = clause.findIndex((piece, place) => place > at && isOfRest(piece));
  return clause.slice(at, end < 0 ? undefined : end);
}

/** Whether one of the items, or what they add up to, holds the piece. */
function isTaken(piece: Piece, items: readonly WantedItem[]): boolean {
  if (isA("money", "rate", "customer")(piece)) return true;
  if (piece.kind === "goods") return items.some(({ words }) => words.includes(piece.word));
  if (piece.kind === "trait") return items.some(({ traits }) => traits[piece.trait] === piece.value);
  return items.some(
    ({ figures, price, unknown, spent = [] }) =>
      [...Object.values(figures), ...spent, price].some((each) => each?.at === piece.at) ||
      unknown.includes(piece.text),
  );
}

/** What is said of the first customer's order, and who comes next: 给启明小学做锦旗，给王建国做名片. */
function oneOrderOf(pieces: readonly Piece[], customerName: string) {
  // 送给启明小学 tells where it goes.
  const isBuyer = (piece: Piece, place: number) =>
    piece.kind === "customer" && !/^[送寄发]/.test(pieces[place - 1]?.text ?? "");
  const [first, next] = pieces.flatMap((piece, place) => (isBuyer(piece, place) ? [place] : []));
  if (first === undefined || next === undefined) return { told: pieces, otherCustomer: "" };
  // 滨江社区黄书记 is one customer.
  const [one, two] = [pieces[first], pieces[next]].map((piece) => piece?.kind === "customer" && String(piece.meant));
  if (one === two) return { told: pieces, otherCustomer: "" };
  const isFirst = pieces[first]?.text === customerName;
  const other = pieces[isFirst ? next : first]?.text ?? "";
  return { told: isFirst ? pieces.slice(0, next) : pieces.slice(next), otherCustomer: other };
}

/** The sentence with its customer, who may be a new one. */
export function readOrder(sentence: Sentence): Sentence {
  const { typed, shop, customerName } = sentence;
  const stranger = customerName ? "" : findStranger(plainText(typed));
  if (!stranger) return sentence;
  // 面馆 is 李姐面馆 where there is no other.
  const [known, other] = (shop.customerNames ?? []).filter((name) => name.endsWith(stranger));
  return known && !other && !isCommonWord(stranger)
    ? readSentence(typed, { ...shop, contacts: [{ name: stranger, kind: "customer", of: known }] })
    : readSentence(typed, { ...shop, customerNames: [stranger] });
}

const isFigured = isA("count", "number", "size", "length", "area", "pages", "trait", "customer", "day");

/** 100张 哦不对 150张, 名片3盒，说错了，胸牌3个: what is taken back goes, and what stands for it stays. */
function withoutSlips(pieces: readonly Piece[]): readonly Piece[] {
  const isSlip = (piece: Piece, place: number) => {
    const [before, next] = [pieces[place - 1], pieces[place + 1]];
    const isAlone = /^[哦噢啊呃额嗯唉哎]$/.test(before?.text ?? "") || next?.kind === "blank" || next?.text === ",";
    const isSaid = isDeed("change")(piece)
      ? /^(?:不对)+$|错了$/.test(piece.text)
      : /^不是?$/.test(piece.text) && isAlone;
    const said = pieces.slice(0, place).filter((each) => !isA("filler", "link", "blank", "deed", "unknown")(each));
    return isSaid && isFigured(said.at(-1) ?? piece) && pieces.slice(place).some(isFigured);
  };
  const at = pieces.findIndex(isSlip);
  if (at < 0) return pieces;
  const [before, after] = [pieces.slice(0, at), pieces.slice(at + 1)];
  const [right = []] = clausesOf(after);
  const wrong =
    clausesOf(before)
      .filter((clause) => clause.some(isFigured))
      .at(-1) ?? [];
  const isSame = (one: Piece, other: Piece) =>
    one.kind === other.kind && (one.kind !== "trait" || other.kind !== "trait" || one.trait === other.trait);
  const gone = right.some(isA("goods"))
    ? wrong.filter((piece) => !isA("customer", "day")(piece))
    : right.flatMap((piece) => wrong.filter((each) => isSame(each, piece)).at(-1) ?? []);
  return [...before.filter((piece) => !gone.includes(piece)), ...after];
}

/** As an order, unless it only tells a price: 过塑便宜5毛. */
function asOrder(sentence: Sentence): Sentence {
  const read = readOrder(sentence);
  const ordered = readAsOrder(read);
  const isPrice =
    ordered.pieces.some((piece) => piece.kind === "money" && piece.role !== "fee") &&
    !ordered.pieces.some(isA("count", "area", "length", "size"));
  if (isPrice) return read;
  const pieces = withoutSlips(ordered.pieces);
  return pieces === ordered.pieces ? ordered : { ...ordered, pieces, customerName: mainCustomer(pieces) };
}

/** Reads what is to be made, for whom and until when. */
export function parseOrderText(sentence: Sentence, now = new Date()): OrderText {
  const { typed, pieces: said, customerName, shop } = asOrder(sentence);
  const pieces = withSums(said);
  const { told, otherCustomer } = oneOrderOf(pieces, customerName);
  const budget = findBudget(told);
  const covers = clausesOf(told).map((clause) => coverOf(clause, told));
  const rest = told.filter((piece) => !covers.flat().includes(piece));
  const all = readItems(
    rest.filter((piece) => piece !== budget?.piece),
    shop.products,
  );
  const wanted = all.filter(isWanted);
  const others = all.filter((item) => !isWanted(item)).flatMap(({ unknown }) => unknown);
  const money = moneyOf(pieces, (piece) => isTaken(piece, all)).filter(({ at }) => at !== budget?.piece.at);
  // 名片3盒算25, 海报10张12: of one thing it may be what each costs.
  const [only, another] = wanted;
  const [sum, more] = money;
  const isBare = sum?.kind === "money" && !more && /^(?:asked|amount)$/.test(sum.role);
  const items = only && !another && !only.price && isBare ? [{ ...only, price: sum }] : wanted;
  const isMoney = ({ at }: Piece) => at === budget?.piece.at || money.some((each) => each.at === at);
  const missed = clausesOf(rest).flatMap((clause) =>
    leftOver(withoutDeclined(clause), (piece) => isMoney(piece) || isTaken(piece, wanted)),
  );
  return {
    customerName,
    otherCustomer,
    items,
    // 明天要，不对，后天要
    delivery: parseDeliveryText(typed.split(/不对|错了/).at(-1) ?? "", now) ?? parseDeliveryText(typed, now),
    ...(budget && { budget: budget.value }),
    money,
    unread: [
      ...covers.map((cover) => cover.map(({ text }) => text).join("")),
      ...others,
      ...missed,
      ...told
        .filter((piece) => isOnAccount(piece) || isBesideOrder(piece) || isA("account", "colleague")(piece))
        .map(({ text }) => text),
    ],
    question: typed.trim(),
  };
}

/** What else somebody can want who names goods. */
const OTHER_WISHES = ["quote", "raise", "lower", "buy", "earn", "top up", "give back"];

const isDeed =
  (...deeds: string[]) =>
  (piece: Piece) =>
    piece.kind === "deed" && deeds.includes(piece.deed);

/** What is made here: the papers that somebody brings are not, and 打印 alone may be the machine's. */
export function namesGoods(pieces: readonly Piece[]): boolean {
  const isGoods = (piece: Piece) => piece.kind === "goods" && !isMatter(piece.word) && !isPrinting(piece.word);
  const signs = [
    pieces.some((piece) => piece.kind === "trait" && piece.trait === "colour"),
    pieces.some((piece) => piece.kind === "goods" && isPrinting(piece.word)),
    pieces.some(isA("count", "number")),
  ];
  // 图纸A1的两张
  const isDrawing = (piece: Piece) => piece.kind === "goods" && isMatter(piece.word);
  if (pieces.some(isDrawing) && pieces.some((piece) => piece.kind === "trait" && piece.trait === "paper")) return true;
  return pieces.some(isGoods) || signs.filter(Boolean).length > 1;
}

/** 名片10盒，挂账 is to be paid later. */
const isOnAccount = ({ text }: Piece) => /^(?:先?[挂记]账上?|先?挂[着上]|赊|先欠|欠着)$/.test(text);
/** 名片10盒，开发票 and 按他们的折扣 ask for nothing that a line can tell. */
const isBesideOrder = ({ text }: Piece) => /^(?:开票|开发票|名单|折扣|优惠)$/.test(text);

/** 按他们的折扣: whoever has one gets it in order entry. */
const isUsualRate = ({ text }: Piece) => text === "折扣";

/** Whether the pieces do no more than name things with their number: 易拉宝一个. */
function namesPieces(pieces: readonly Piece[]): boolean {
  // 名片3盒，微信付 and 给了50块 tell how it is paid.
  const isSum = (piece: Piece) =>
    isA("filler", "link", "blank", "rate", "money", "number")(piece) || (piece.kind === "count" && piece.unit === "块");
  const isHow = (piece: Piece, place: number) =>
    isOnAccount(piece) || isUsualRate(piece) || (isDeed("pay")(piece) && pieces.slice(place + 1).every(isSum));
  const isOther = (piece: Piece, place: number) =>
    isA("tells", "limit")(piece) ||
    (piece.kind === "code" && !/^\d+$/.test(piece.text)) ||
    (piece.kind === "deed" && !["make", "order", "change"].includes(piece.deed) && !isHow(piece, place));
  return (
    !pieces.some(isOther) && namesGoods(pieces) && pieces.some(isA("count", "pages", "length", "number", "wording"))
  );
}

/** KT板做错了 and 名片5盒还没做 tell what has been. "名片5盒，别印错了" does not. */
const isTold = (clause: readonly Piece[]) =>
  namesGoods(clause) &&
  clause.some(
    (piece) =>
      piece.kind === "tells" ||
      (isDeed("owe", "change", "remove")(piece) && !isOnAccount(piece) && piece.text !== "按"),
  );

/** 打图纸12张 and 打30份A4的: what is brought along is printed. */
const printsPapers = (pieces: readonly Piece[]) =>
  pieces.some(isA("count", "pages")) &&
  pieces.some((piece) =>
    piece.kind === "goods" ? isMatter(piece.word) : piece.kind === "trait" && piece.trait === "paper",
  );

/** A4纸5包, and 试卷300份，每份4页 */
const countsPaper = (pieces: readonly Piece[]) =>
  !pieces.some(isA("tells", "limit")) &&
  (pieces.some((piece) => piece.kind === "pages" || (piece.kind === "count" && piece.unit === "页"))
    ? pieces.some(isA("count")) && pieces.some((piece) => piece.kind === "goods" && isMatter(piece.word))
    : pieces.some((piece) => piece.kind === "trait" && piece.trait === "paper") &&
      pieces.some((piece) => piece.kind === "count" && /[包箱令]/.test(piece.unit)));

/** 要印菜单20本, 聘书50本: so many of what nobody here knows by name. */
function countsStranger(pieces: readonly Piece[]): boolean {
  const told = withOtherThings(pieces, []);
  const isThing = (piece: Piece) => piece.kind === "unknown" && piece.text.length > 1;
  const isNumber = (piece: Piece) =>
    isA("area", "length")(piece) ||
    (piece.kind === "count" && (piece.value > 1 || piece.unit !== "个") && /[张本盒个套面条幅册枚]/.test(piece.unit));
  // 聘书50本，8块一本 is work, and 灯管2个，15块一个 was bought.
  const isPrice = (piece: Piece) =>
    piece.kind === "money" && piece.role === "price" && /[张本份面幅册枚]$/.test(piece.text);
  const isBeside = (piece: Piece) =>
    isA("unknown", "count", "area", "length", "size", "trait", "customer", "day", "filler", "link", "blank")(piece) ||
    isPrice(piece);
  const isMade = isDeed("make");
  // 订两张去长沙的火车票
  const isElsewhere = (piece: Piece) => piece.kind === "unknown" && /^[去到]./.test(piece.text);
  return (
    told.some(isThing) &&
    told.some(isNumber) &&
    told.every((piece) => (isBeside(piece) || isMade(piece)) && !isElsewhere(piece))
  );
}

/** Whether the sentence wants something made. */
export function isOrderIntent(sentence: Sentence): boolean {
  const { pieces } = asOrder(sentence);
  const isCounted = pieces.some(isA("count"));
  const isAsked = (piece: Piece) => piece.kind === "asks" && !(isCounted && isBesideOrder(piece));
  const isOther = (piece: Piece) => isDeed(...OTHER_WISHES)(piece) && !(isCounted && isUsualRate(piece));
  if (asksPrice(sentence) || pieces.some(isAsked) || pieces.some(isOther)) return false;
  if (clausesOf(pieces).some(isTold)) return false;
  if (pieces.some(isA("size")) || pieces.some(isDeed("order"))) return true;
  const isWork = (piece: Piece) => piece.kind === "goods" && (isCraft(piece.word) || isPrinting(piece.word));
  const isMade = pieces.some((piece) => isDeed("make")(piece) || piece.kind === "area" || isWork(piece));
  return (
    (isMade && (namesGoods(pieces) || printsPapers(pieces))) ||
    namesPieces(pieces) ||
    countsPaper(pieces) ||
    countsStranger(pieces)
  );
}

/** 出图5张 and 要打印 want something made, and leave open what. */
export function wantsUnnamed(sentence: Sentence): boolean {
  const { pieces } = readAsOrder(readOrder(sentence));
  const isSaid = isA("filler", "link", "blank", "count", "number", "day", "customer", "deed");
  const isMade = isDeed("make");
  const isOther = (piece: Piece) => piece.kind === "deed" && !isMade(piece);
  const isPrint = /^我?(?:[想需]?要|想)(?:打印|复印|彩打)(?:一下|东西|资料)?$/.test(sentence.typed.trim());
  return isPrint || (pieces.some(isMade) && pieces.some(isA("count")) && pieces.every(isSaid) && !pieces.some(isOther));
}

/** Whether the text names something that is made here, or its size. */
export const namesWork = ({ pieces }: Sentence) => pieces.some(isA("size")) || namesGoods(pieces);
