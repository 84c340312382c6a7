import { datePart, formatDate } from "../../../core/basics/dates";
import { formatFixed } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import { customerNameNow, matchedCustomer } from "../../../core/customers";
import { surelyWants } from "../../../core/reading/learnt/wants";
import { isA, isDeed, type Piece, textOf } from "../../../core/reading/pieces";
import { plainText } from "../../../core/reading/plainText";
import { readSentence, readWords, type Sentence } from "../../../core/reading/readSentence";
import type { Order } from "../../../core/records/order";
import { daysBetween } from "../../../core/statistics";
import { WALK_IN } from "../../../core/vocabulary";
import { draftOfOrder } from "../../../extract/drafts/orderAgain";
import { type OrderDraft, totalsOf } from "../../../extract/drafts/orderDraft";
import { reviseOrderDraft } from "../../../extract/drafts/orderRevision";
import type { Asker, QueryData } from "../askOptions";
import { findDaysOfWork, ordersMeant } from "../payments/ordersMeant";
import { listedOrders } from "../query/checkedQuery";
import { mostSoldFirst } from "./draftPicks";

// 李姐今天那单画册改80本: what is to become of an order that is in the books. The user changes it on its page.

/** 那单, 那个台历单 and 那个台历的单子 are in the books, as is 台历单子, but for a new one: 开张单子. */
const THAT_ORDER =
  "[那这]一?[张个笔]?(?:([^,，。\\s\\d]{1,6}?)(?:的|(?<![菜清名传账送工价联])))?单子?(?![价页据面独位])";
const STORED = new RegExp(
  `${THAT_ORDER}|(?<![开下做拟写记成同一两][了一个张]{0,3})(?:的?(?:订单|单子)|的单(?![价页据面独位调元]))`,
);
const ORDER_NUMBER = /gd\d{8}/i;

/** 画册改80本 means an order that has just been taken; an old one is done. */
const OPEN_DAYS = 30;

const SUM_OF_ORDER = /(\d+(?:\.\d+)?)(?:元|块钱?)?的?[那这]?[张个]?单/;
/** 刚才那单 is the last one of all. */
const LATEST = /刚[才刚开][^,，]{0,3}那[张个]?单|(?:上|最后)一?[张个]?单/;

/** The orders that may be meant, the last one first. */
function findStored({ pieces, typed, now }: Sentence, { data, asker }: Books, isSaid: boolean): readonly Order[] {
  // 昨天那单客户改成王建国 is nobody's of his.
  const customer = pieces.find(
    (piece, place) =>
      isA("customer")(piece) && !/(?:客户|[改换写记算][成到在]?)[是:：]?$/.test(textOf(pieces.slice(0, place))),
  );
  const [name, other] = customer && isA("customer")(customer) ? customer.meant : [];
  if (other || (!isSaid && !name)) return [];
  const isRecent = ({ businessDate }: Order) => daysBetween(datePart(businessDate), formatDate(now)) <= OPEN_DAYS;
  const orders = listedOrders(asker, data.orders)
    .filter((order) => (name ? customerNameNow(data.customers, order) === name : true) && (isSaid || isRecent(order)))
    .sort((one, next) => compareTexts(next.businessDate, one.businessDate));
  // 再加一本台历 names none that it has.
  const more = pieces.findIndex(isMore);
  const told = ordersMeant(
    orders,
    pieces.filter((piece, place) => more < 0 || place < more || piece.kind !== "goods"),
  );
  // 昨天那个1475的单
  const sum = Number(SUM_OF_ORDER.exec(typed)?.[1]);
  const ofSum = told.filter(({ totalAmount, unpaidAmount }) => [totalAmount, unpaidAmount].includes(sum));
  const meant = ofSum.length > 0 ? ofSum : told;
  if (!name && LATEST.test(typed)) return orders.slice(0, 1);
  // 昨天那单 of nobody in particular may be any of that day.
  return name || meant.length === 1 || ORDER_NUMBER.test(typed) ? meant : [];
}

const isMore = (piece: Piece) => piece.kind === "link" && piece.link === "more";

interface Books {
  data: QueryData;
  asker: Asker;
}

type Changed = Pick<OrderDraft, "items" | "deliveryAt" | "total" | "due">;

/** 100本太多了 and 不要100本了 tell what it was. */
const IS_PAST = /不[要用是]|别[要做印]|太[多少]|[多少]了|[用要]不了/;

/** 锦旗改成两条，她说后厨也要挂一个: why it is changed. */
const SAYS = /^(?:[他她]们?|客[人户]|人家)说/;
/** 他说只要30本，改一下: no other part tells the number. */
const COUNTS = /[\d一二两三四五六七八九十](?!下)/;

/** What the sentence changes in the order, in words; nothing where it is not understood. */
function readChange(order: Order, sentence: Sentence, data: QueryData): { told: string; draft: Changed } | undefined {
  const { pieces, shop, now } = sentence;
  const day = findDaysOfWork(pieces);
  const whose = pieces.find(
    (piece) => isA("customer")(piece) && piece.meant.includes(customerNameNow(data.customers, order)),
  );
  const said = pieces.filter((piece) => piece !== whose && piece !== day && piece.kind !== "code");
  const text = textOf(said);
  const stored = STORED.exec(text);
  const [words = "", named = ""] = stored ?? [];
  const index = stored?.index ?? 0;
  const read = (said: string) => readSentence(said, shop, now);
  const isOld = ({ value }: { value: number }) => order.items.some(({ qty }) => qty === value);
  const isNow = (clause: string) => {
    const numbers = read(clause).pieces.filter(isA("count", "number"));
    return !IS_PAST.test(clause) || numbers.length === 0 || !numbers.every(isOld);
  };
  // 那单台历，交货改周五: the article tells only which order it is.
  const isChange = (clause: string) => {
    const { pieces } = read(clause);
    return clause.length > 4 || !pieces.some(isA("goods", "unknown")) || !pieces.every(isNamed);
  };
  const goods = said
    .filter(isA("goods"))
    .slice(0, 1)
    .map((piece) => piece.text);
  const { unit } = order.items.find(({ name }) => goods.some((word) => name.includes(word))) ?? { unit: "" };
  const clausesOf = (part: string) =>
    part
      .split(/[,，\s]+/)
      .map((clause) =>
        clause
          .replace(/^[订做印拿要]?的|(?:行不行|可不可以|好不好|[行好]吗|可以吗)$/g, "")
          // 台历是三十本，不是四十
          .replace(/(?<!不)是(?=[\d一二两三四五六七八九十百]+[张本个盒条面])/, "改成")
          // 台历30够了
          .replace(/(\d+)([张本个盒条面]?)就?够了?$/, (_, figure, own) => `改成${figure}${own || unit}`),
      )
      .filter((clause) => /[^的了]/.test(clause))
      .filter(
        (clause, _, each) => !SAYS.test(clause) || !each.some((other) => !SAYS.test(other) && COUNTS.test(other)),
      );
  const [before, behind] = [text.slice(0, index), text.slice(index + words.length)].map(clausesOf);
  const all = [...(before ?? []), ...(named ? [named] : []), ...(behind ?? [])];
  const [told, last] = [all.filter(isNow), (behind ?? []).filter(isNow)];
  const changes = told.filter(isChange);
  const draft = draftOfOrder(order, data.customers);
  const goodsList = { ...data, products: mostSoldFirst(data) };
  // 王建国的台历改周五来拿
  const isCounted = said.some(isA("count", "number"));
  const withoutGoods = isCounted ? [] : clausesOf(textOf(said.filter((piece) => piece.kind !== "goods")));
  for (const clauses of [last, changes, [...goods, ...changes], withoutGoods]) {
    const revision = clauses.length > 0 ? reviseOrderDraft(draft, read(clauses.join("，")), goodsList, now) : null;
    // 那单不要易拉宝了 gives up no more than that.
    const isRead = revision && "draft" in revision && !revision.isAnother;
    if (isRead && (revision.draft.items.length > 0 || goods.length === 0)) return revision;
  }
  return undefined;
}

const SURE = 0.9;
/** 台历刚数了，就剩二十一本 and 昨天的锦旗是两面不是一面 want nothing made, whatever they name and count. */
export const soundsLikeChange = ({ pieces }: Sentence) => surelyWants(pieces, SURE) === "change";

/** 40本改成30本 */
const ANEW = /\d[^\s,，\d]?[改换变][成为到]?[\d一二两三四五六七八九十]/;
const isNamed = isA("goods", "unknown", "blank", "filler", "link");
/** 王建国的台历要30不是40, where he has ordered 40, and 李姐画册改80本 change an order though none is named. */
function isOfStored(order: Order, sentence: Sentence, question: string, { items }: Changed): boolean {
  const { pieces, shop } = sentence;
  const goods = pieces.filter(isA("goods"));
  const lines = order.items.filter(({ name }) => goods.some(({ word }) => name.includes(word)));
  const numbers = readWords(plainText(question), shop).filter(isA("count", "number"));
  const isOld = lines.some(({ qty }) => numbers.some(({ value }) => value === qty));
  // 台历10本，多加两本 is an order of its own.
  const isTold = IS_PAST.test(question) || ANEW.test(plainText(question));
  const isOtherNumber = items.some(({ qty }, place) => qty !== order.items[place]?.qty);
  const arePriced = items.some(({ price }, place) => price !== order.items[place]?.price);
  return (
    lines.length > 0 &&
    !arePriced &&
    ((isOld && isTold && isOtherNumber && numbers.length > 1) || soundsLikeChange(sentence))
  );
}

/** 再加两个, 加急, 按16一本算: what changes an order, and does not only speak of it. */
const CORRECTS = /不要|不是|别[要做印]|客户[写是]|作废|备注|加急|算|只要|[就\d本张个盒条]够了?|就行|太[多少]/;
const corrects = ({ pieces, typed }: Sentence) =>
  // 那单先别做，等他电话; 那单改成已付 tells of money, and 以后都月结 of the customer.
  !/先[别不]|[以今往]后|已经?[付收结]|[付结]清/.test(typed) &&
  (CORRECTS.test(typed) ||
    pieces.some(isDeed("change", "remove", "raise", "lower")) ||
    pieces.some((piece) => piece.kind === "rate" || isMore(piece)));

const WRONGLY =
  /[,，\s]*(?:(?:客户|名字)?(?:又|给|是|不小心)*[记写填开挂弄搞算][成错到在]|其实|实际|应该?是|不是|是(?=[^,，]{2,9}的?[,，\s]*不是)).*$/;
const isSameCustomer = (one: Piece, other: Piece | undefined) =>
  other?.kind === "customer" && one.kind === "customer" && String(one.meant) === String(other.meant);
/** 胸牌那单记成散客了其实是启明小学的, and 那单是李姐的不是王建国的: whose it is, in other words than 客户改成启明小学. */
function withOwner(sentence: Sentence): Sentence {
  const { pieces, shop, now } = sentence;
  const text = textOf(pieces);
  const [owner, other] = pieces.filter(
    (piece, place) => isA("customer")(piece) && /(?<!不)是(?:人家)?$/.test(textOf(pieces.slice(0, place))),
  );
  const order = text.replace(WRONGLY, "");
  const isKnown = pieces.some((piece) => piece !== owner && isA("customer")(piece) && isSameCustomer(piece, owner));
  if (!owner || other || order === text || isKnown || !STORED.test(order)) return sentence;
  const rest = text
    .slice(text.indexOf(owner.text) + owner.text.length)
    .replace(/^(?:[那这]边)?[要订做]?的?(?:[,，\s]*不是[^,，]*)?/, "");
  return readSentence(`${order}，客户改成${owner.text}${rest}`, shop, now);
}

/** What the sentence wants changed in an order that is in the books, whether it says so or only fits one. */
export function changeOfStored(said: Sentence, question: string, books: Books) {
  const sentence = withOwner(said);
  // Of 那单40本太多了，只要30本 no more than the number is left.
  const isLess = IS_PAST.test(question) && STORED.test(sentence.typed) && sentence.pieces.some(isA("count"));
  if (!(isLess || corrects(sentence)) || sentence.pieces.some(isA("asks", "supplier")) || /报价/.test(question))
    return undefined;
  // 李姐今天的锦旗字错了，要改
  const isOfDay =
    sentence.customerName !== "" &&
    findDaysOfWork(sentence.pieces) !== undefined &&
    sentence.pieces.some(isDeed("change")) &&
    !sentence.pieces.some(isA("money", "rate", "count"));
  const isNamed = isOfDay || STORED.test(sentence.typed) || ORDER_NUMBER.test(sentence.typed);
  const [order, other] = findStored(sentence, books, isNamed);
  const change = order && readChange(order, sentence, books.data);
  if (!order || !(isNamed || (change && isOfStored(order, sentence, question, change.draft)))) return undefined;
  const isGone = change?.draft.items.length === 0;
  // Of several the last one is meant, but only what it becomes shows that.
  if (!change || isGone) return { order: other ? undefined : order, isGone, told: "" };
  const { customers } = books.data;
  const sumOf = ({ total, due = total }: Pick<OrderDraft, "total" | "due">) => due;
  const before = sumOf(totalsOf(draftOfOrder(order, customers), matchedCustomer(customers, order)));
  const after = sumOf(change.draft);
  // What else was agreed on for that order nobody here reckons.
  const isSum = before === order.totalAmount && after !== before;
  const sum = isSum ? `，合计 ${formatFixed(before)} 元变成 ${formatFixed(after)} 元` : "";
  const told = /备注/.test(question) ? change.told.replace("制作要求加上", "备注加上") : change.told;
  return { order, isGone, told: told + sum };
}

/** GD2703170001（李姐面馆，2027-03-17） */
export const nameOfOrder = ({ code, customerName, businessDate }: Order) =>
  `${code}（${customerName || WALK_IN}，${datePart(businessDate)}）`;
