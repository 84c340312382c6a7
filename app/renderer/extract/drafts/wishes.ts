import { UNITS } from "../../core/reading/figures";
import { surelyWants } from "../../core/reading/learnt/wants";
import { isA, isDeed, type Piece, textOf } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import type { Sentence } from "../../core/reading/readSentence";
import { isCraft, isMatter, isPrinting } from "../../core/reading/words";
import { asOrder } from "./asOrder";
import { clausesOf } from "./clauses";

// Whether a sentence wants something made or quoted, and does not merely speak of it.

const isTrait = (trait: string) => (piece: Piece) => piece.kind === "trait" && piece.trait === trait;

const isArticle = (piece: Piece) => piece.kind === "goods" && !isMatter(piece.word) && !isPrinting(piece.word);
/**
 * A print is told by several of these, which come to four points: 打30份A4的, 试卷300份，每份4页, A4纸5包. 打印 alone may be
 * the machine's.
 */
const SIGNS_OF_PRINTS: readonly (readonly [points: number, isSign: (piece: Piece) => boolean])[] = [
  [2, isTrait("colour")],
  [2, (piece) => piece.kind === "goods" && isPrinting(piece.word)],
  [2, isA("count", "number")],
  [1, isTrait("paper")],
  [1, isTrait("sides")],
  [1, (piece) => piece.kind === "goods" && isMatter(piece.word)],
  [1, isDeed("make")],
  [1, (piece) => piece.kind === "pages" || (piece.kind === "count" && /[包箱令]/.test(piece.unit))],
];

/** Whether something is named that is made here. */
export const namesGoods = (pieces: readonly Piece[]): boolean =>
  pieces.some(isArticle) ||
  SIGNS_OF_PRINTS.reduce((sum, [points, isSign]) => sum + (pieces.some(isSign) ? points : 0), 0) >= 4;

/** Whether the text names something that is made here, or its size. */
export const namesWork = ({ pieces }: Sentence) => pieces.some(isA("size")) || namesGoods(pieces);

const isAmount = isA("count", "pages", "length", "area", "size", "number", "wording");

/** KT板做错了 and 名片5盒还没做 tell what has been, beside the goods. "名片5盒，别印错了" does not. */
const isTold = (clause: readonly Piece[]) =>
  namesGoods(clause) &&
  clause.some(
    (piece) =>
      piece.kind === "tells" ||
      (piece.kind === "code" && !/^\d+$/.test(piece.text)) ||
      (isDeed("owe")(piece) && /没|未/.test(piece.text)) ||
      (isDeed("change", "remove")(piece) && piece.text !== "按"),
  );

/** 要印菜单20本, 聘书50本: so many of what nobody here knows by name. */
function countsStranger(pieces: readonly Piece[]): boolean {
  const isThing = (piece: Piece) => piece.kind === "unknown" && piece.text.length > 1;
  const isNumber = (piece: Piece) =>
    isA("area", "length")(piece) ||
    (piece.kind === "count" &&
      (piece.value > 1 || piece.unit !== "个") &&
      /[张本盒个套面条幅册枚页把件]/.test(piece.unit));
  // 聘书50本，8块一本 and 广告扇500把，单价一块二 are work, and 灯管2个，15块一个 was bought.
  const isWork = (piece: Piece) => piece.kind === "customer" || (piece.kind === "count" && piece.unit !== "个");
  const isPrice = (piece: Piece) =>
    piece.kind === "money" &&
    piece.role === "price" &&
    (/[张本份面幅册枚]$/.test(piece.text) || (piece.text.startsWith("单价") && pieces.some(isWork)));
  const isBeside = isA(
    "unknown",
    "count",
    "area",
    "length",
    "size",
    "trait",
    "customer",
    "day",
    "filler",
    "link",
    "blank",
  );
  // 订两张去长沙的火车票, 手里两张票
  const isElsewhere = (piece: Piece) => piece.kind === "unknown" && /^(?:[去到].|手[里上头])/.test(piece.text);
  return (
    pieces.some(isThing) &&
    pieces.some(isNumber) &&
    pieces.every((piece) => (isBeside(piece) || isPrice(piece) || isDeed("make")(piece)) && !isElsewhere(piece))
  );
}

const PRICE_QUESTION = new RegExp(
  `多少一(?:[${UNITS}米]|平)|` +
    "(?:多少|几)[块元]?钱|卖多少(?=[呢啊呀?？。,，\\s]|$)|几[块元](?=[呢啊呀吗?？。,，\\s]|$)|几[毛角]|怎么(?:卖|收费|收钱|算钱|算价)|咋个?(?:卖|收|算)|[什啥]么?价|" +
    // 卖一百还是一百二
    "[\\d一二两三四五六七八九十百块毛]还是[\\d一二两三四五六七八九十百]+[块元毛]?[呢啊呀?？]*$|" +
    "(?<![老原旧照按同次])(?:单价|价格|价钱|价)(?:是?多少)?[呢吗啊呀是?？。]*$",
);
const isOtherMoney = isDeed("buy", "pay", "earn", "receive", "owe", "change", "raise", "lower");

const isMeasure = isA("count", "size", "area", "length");

/** 要50本台历得花多少, 名片两盒和海报5张一共多少 */
const COST_OF_SO_MANY = new RegExp(
  `(?:[得要]花|该[付给收]|报|得|需|要|收(?:人家|[他她]们?|客[户人])?|算|算下来|(?:一共|总共|合计|共计|[统拢]共|加起来|总)(?:金额|价钱?)?是?|[\\d一二两三四五六七八九十百千万][${UNITS}])多少钱?[呢啊呀吗亲?？。”"]*(?:$|[:：])`,
);

/** Whether the sentence asks what something costs the customer, and not what came in, went out or is to change. */
export function asksPrice(sentence: Sentence): boolean {
  const typed = plainText(sentence.typed);
  const { pieces } = asOrder(sentence);
  // 他下个月才要 tells when it is to be ready.
  const isLimited = (piece: Piece) =>
    piece.kind === "period"
      ? piece.range !== undefined
      : isA("tells", "limit")(piece) && !/^大[概约]$/.test(piece.text);
  const isOfSoMany = COST_OF_SO_MANY.test(typed) && pieces.some(isA("goods", "trait")) && pieces.some(isMeasure);
  // 金鼎装饰做五盒名片要多少 asks for a price, and 启明小学50本台历一共多少 for what has been.
  const isOfBooks = pieces.some(isA("customer")) && !/(?:[要得需]|该[付给收])多少/.test(typed);
  if (isOfSoMany && !isOfBooks && !pieces.some(isLimited)) return true;
  if (!PRICE_QUESTION.test(typed)) return false;
  // 一米卖多少
  const isOther = (piece: Piece) => isLimited(piece) || (isOtherMoney(piece) && !typed.startsWith("卖多少", piece.at));
  // 名片5盒和海报10张一共多少钱 asks for a price, too.
  const isTotal = pieces.some((piece) => piece.kind === "link" && piece.link === "total");
  return !pieces.some(isOther) && (!isTotal || pieces.some(isA("count", "area", "size")));
}

/** 来几张A4纸 */
const OPEN_WISH = /^(?:[帮给]?我|麻烦|先|再)*[来拿印打做]几[^了?？吗呢]+$/;

const LIKELY = 0.5;

export function isOrderIntent(sentence: Sentence): boolean {
  const { pieces } = asOrder(sentence);
  // 想印手提袋，先来一百个，算算多少钱
  const areSeveral = pieces.some((piece) => piece.kind === "count" && piece.value > 1);
  if (asksPrice(sentence)) return areSeveral && pieces.some(isDeed("make")) && namesGoods(pieces);
  // 把KT板的售价改成150 changes the price list, and 转了我600，印试卷的钱 and 台历款是880 tell what was paid or owed.
  if (
    /[售定]价|价[格钱]|的[钱款]$|(?<![这那哪几新老每])款(?:一共|总共|共)?是/.test(sentence.typed) &&
    !sentence.pieces.some(isA("count", "size", "area"))
  )
    return false;
  // 王建国昨天那40本台历的钱转过来了
  if (/那[^,，。;；]*的(?:钱|[货尾余]款|款(?=[转付结给打到]))/.test(sentence.typed)) return false;
  const isCounted = pieces.some(isAmount);
  const isCraftwork = (piece: Piece) => piece.kind === "goods" && isCraft(piece.word);
  const isMade = pieces.some((piece) => isDeed("make", "order")(piece) || isCraftwork(piece));
  const isOther = (piece: Piece) =>
    isA("asks")(piece) ||
    isDeed("quote", "earn", "top up", "give back", "raise")(piece) ||
    // 海报10张便宜点 asks for a discount on an order, and 海报便宜10% changes a price.
    (isDeed("lower")(piece) && !pieces.some((each, place) => isMeasure(each) && !isDeed("lower")(pieces[place - 1]))) ||
    // 李姐面馆买了20本台历 is a sale.
    (isDeed("buy")(piece) && !pieces.some(isA("customer"))) ||
    (piece.kind === "limit" && !isMade);
  const clauses = clausesOf(pieces);
  // 门头旧了要换，做四个水晶字 tells why.
  const isWish = (clause: readonly Piece[]) => clause.some(isArticle) && clause.some(isA("count")) && !isTold(clause);
  // 要海报5张，又说算了; but 那就不塑了 is only said of the work on it.
  const isGivenUp = (clause: readonly Piece[]) =>
    clause.some((piece) => isDeed("remove")(piece) && /算了|[要做印]了|取消/.test(piece.text)) &&
    clause.every(isA("deed", "filler", "tells", "blank"));
  if (
    pieces.some(isOther) ||
    clauses.some((clause, at) => (isTold(clause) || isGivenUp(clause)) && !clauses.slice(at).some(isWish))
  )
    return false;
  const isOpen = OPEN_WISH.test(sentence.typed) && pieces.some(isA("goods", "trait"));
  if (isOpen || pieces.some(isA("size")) || pieces.some(isDeed("order"))) return true;
  // 老孙订了锦旗，先给了五十定金 orders one.
  const isOfOrder = (piece: Piece) =>
    (isMade && /[定订]金/.test(piece.text)) || (isA("money")(piece) && piece.role === "fee");
  if (!isCounted && pieces.some((piece) => piece.kind === "money" && piece.value > 0 && !isOfOrder(piece)))
    return false;
  // 店里三个伙计 is nothing that anybody has heard ordered.
  return (
    (namesGoods(pieces) && (isMade || isCounted)) ||
    (countsStranger(pieces) && surelyWants(sentence.pieces, LIKELY) === "order")
  );
}

const SURE = 0.8;
/**
 * 黑白35张，彩的12张，一起多少: no rule tells each way to order so much of something, but whoever has heard many hears it. 现货够不够
 * asks something else, and KT板改成4块 changes what was said.
 */
export const soundsLikeOrder = (sentence: Sentence): boolean =>
  surelyWants(sentence.pieces, SURE) === "order" &&
  !sentence.pieces.some((piece) => piece.kind === "asks" && !/^(?:多少|能|可)/.test(piece.text)) &&
  !sentence.pieces.some((piece) => isDeed("change", "remove")(piece) && piece.text !== "按") &&
  asOrder(sentence).pieces.some((piece) => isAmount(piece) || piece.kind === "groups");

/** 先不开单, 不用给他开单，就问下锦旗两条多少: whoever says so wants to know the price, and no order. */
export const declinesOrder = ({ pieces }: Sentence): boolean =>
  pieces.some(
    (piece, place) =>
      isDeed("order")(piece) &&
      /[不别甭](?:[用要想必]|急着)?(?:[给帮][他她]们?)?$/.test(textOf(pieces.slice(0, place))),
  );

/** 要几盒名片先给开上, 手提袋来一百个，得多少钱: an order, whatever else its words could ask for. */
export function isSurelyOrder(sentence: Sentence): boolean {
  if (wantsUnnamed(sentence)) return true;
  if (soundsLikeOrder(sentence) && isOrderIntent(sentence)) return true;
  const last = asOrder(sentence)
    .pieces.filter((piece) => !isA("blank", "filler", "link")(piece))
    .at(-1);
  const isWish = namesWork(sentence) && (isDeed("order", "lower")(last) || asksPrice(sentence));
  return (isWish || OPEN_WISH.test(sentence.typed)) && isOrderIntent(sentence);
}

/** 出图5张, 要打印 and 帮我开单吧 want something made, and leave open what. */
export function wantsUnnamed(sentence: Sentence): boolean {
  const { pieces } = asOrder(sentence);
  const [isMade, isOrder] = [isDeed("make"), isDeed("order")];
  const isSaid = (piece: Piece) =>
    isA("filler", "link", "blank", "count", "number", "day", "customer")(piece) || isMade(piece) || isOrder(piece);
  const isPrint = /^我?(?:[想需]?要|想)(?:打印|复印|彩打)(?:一下|东西|资料)?$/.test(sentence.typed.trim());
  const isWish = pieces.some(isOrder) || (pieces.some(isMade) && pieces.some(isA("count")));
  return isPrint || (isWish && pieces.every(isSaid));
}

/** Whether the sentence asks for a new quote, and does not merely speak of quotes. */
export function isQuoteIntent(sentence: Sentence): boolean {
  const { typed } = sentence;
  const { pieces } = asOrder(sentence);
  // 给华兴报一下二十个U盘
  const isTold = /报一?下/.test(typed) && pieces.some(isMeasure);
  const isAsked = isTold || pieces.some((piece) => piece.kind === "deed" && piece.deed === "quote");
  const isMade = pieces.some((piece) => piece.kind === "deed" && piece.deed === "make");
  // 名片10盒多少钱，出个报价单, 门牌12块什么价，做个报价
  const isPrice = ({ text }: Piece) =>
    /^多少钱?$/.test(text) || (/^(?:什么|啥)$/.test(text) && typed.includes(`${text}价`));
  const isOther = (piece: Piece) => isA("asks", "tells")(piece) && !(isPrice(piece) && pieces.some(isA("count")));
  return isAsked && !pieces.some(isOther) && (isMade || typed.includes("报个价") || namesGoods(pieces));
}
