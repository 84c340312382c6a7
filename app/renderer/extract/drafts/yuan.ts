import { readNumeral } from "../../core/basics/numerals";
import { payMethodFromText } from "../../core/reading/payMethodText";
import { isA, isDeed, type Piece, type PieceOf } from "../../core/reading/pieces";
import { fitOf, type Goods } from "../../core/reading/priceList";
import { isMatter, isPrinting } from "../../core/reading/words";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import { isFigure, isLink } from "./clauses";
import { findOffers } from "./matchProducts";
import type { OrderDraft } from "./orderDraft";
import { amountOf, quantityOf } from "./quantities";
import { isWanted, readItems } from "./wantedItems";

// Boards are counted in 块, as are yuan: KT板3块, but KT板60×90 38块. And nobody says a unit with each sum: 名片5盒，130.

const isKuai = (piece: Piece) => piece.kind === "count" && piece.unit === "块";
const isMeasure = isA("length", "size", "area");
const asMoney = (piece: PieceOf<"count" | "number">, role: PieceOf<"money">["role"]): Piece => {
  const { value, text, at } = piece;
  return { kind: "money", role, value, text, at };
};

const isTelling = (piece: Piece) => isFigure(piece) || isA("goods", "trait", "money", "customer")(piece);

const roleBehind = (before: Piece | undefined) =>
  isDeed("lower")(before) ? "less" : isLink(before, "total") ? "total" : "amount";

const IS_BOARD = /[板牌匾]|亚克力|玻璃/;
/** What follows a sum, and no number of pieces: 20块现金收了, 10块没给. */
const isOfSum = (piece: Piece | undefined): boolean =>
  piece !== undefined &&
  (isA("account")(piece) ||
    (piece.kind === "money" && piece.role === "paid") ||
    isDeed("pay", "receive", "owe")(piece) ||
    payMethodFromText(piece.text) !== "" ||
    /^[收付给]/.test(piece.text));
/** What is counted stands behind its number: 3块KT板, 两块双面的, 3块地毯. */
const isThing = (piece: Piece | undefined): boolean =>
  piece !== undefined &&
  (isA("goods", "trait", "size", "length", "area")(piece) ||
    (piece.kind === "unknown" && (piece.text.length > 1 || IS_BOARD.test(piece.text))));

const PRICE_OF_ONE = /^([一二两三四五六七八九十百]*[十百])一\D$/;

/** Smaller numbers are rather pieces where nobody says what they count. */
const LEAST_BARE_SUM = 10;
/** Of what costs as much people want a few, and not as many as it costs yuan. */
const LEAST_DEAR = 30;
/** Nobody pays so much more or less than the price list asks. */
const isNear = (value: number, listed: number, share: number) => value >= listed * share && value * share <= listed;
/** Of 85块 现金 nobody means as many boards. */
const MOST_BOARDS = 50;

/** The number that was told of the last thing; none where another kind of it has begun: 60×90两块，80×120. */
function countBefore(earlier: readonly Piece[]): PieceOf<"count"> | undefined {
  const at = earlier.map(isA("count")).lastIndexOf(true);
  const count = earlier[at];
  if (count?.kind !== "count") return undefined;
  const behind = earlier.slice(at + 1);
  const before = earlier.slice(0, at);
  // 老爷子做面锦旗 counts no 老爷子.
  const isStart = (piece: Piece) => isLink(piece, "next", "more") || isDeed("make")(piece);
  const clause = before.slice(before.map(isStart).lastIndexOf(true) + 1);
  const kindOf = (piece: Piece) => (piece.kind === "trait" ? piece.trait : isMeasure(piece) ? piece.kind : "");
  const isAgain = (piece: Piece) => kindOf(piece) !== "" && clause.some((other) => kindOf(other) === kindOf(piece));
  // 门牌2块，桌牌3块 and 彩打50张 KT板5块, or 甲方3块，监理2块
  const isNamed = clause.some(
    (piece) =>
      piece.kind === "goods" ||
      (piece.kind === "trait" && /^(?:paper|colour)$/.test(piece.trait)) ||
      (piece.kind === "unknown" && piece.text.length > 1),
  );
  // 装订3本论文，30块 counts one thing.
  const isOther = isNamed && behind.some((piece) => piece.kind === "goods" && !isMatter(piece.word));
  const last = behind.at(-1);
  const isForSomebody = last !== undefined && isA("unknown", "colleague", "customer")(last) && last.text.length > 1;
  return isOther || isForSomebody || behind.some(isAgain) ? undefined : count;
}

export interface Settled {
  pieces: readonly Piece[];
  /** What was taken for a number of pieces, and may as well be a sum. */
  doubtful: readonly Piece[];
}

/** The pieces with whatever is money among their numbers; behind a draft they may be said of its lines. */
export function settleYuan(
  pieces: readonly Piece[],
  products: readonly Goods[] = [],
  drafted?: Pick<OrderDraft, "items" | "total" | "due">,
): Settled {
  const said = pieces.filter((piece) => !isA("blank", "filler")(piece));
  const doubtful: Piece[] = [];
  const soldAs = (word: string) => products.filter((product) => fitOf(word, product) > 1);
  const isSoldBySize = ({ unit = "" }: Goods) => isSoldByArea({ unit }) || isSoldByLength({ unit });
  /** 名片 come by the box, so 名片60块 tells what they cost. */
  const isInKuai = (word: string, sold: readonly Goods[]) =>
    IS_BOARD.test(word) ||
    sold.length === 0 ||
    sold.some(({ unit = "" }) => unit.trim() === "块" || isSoldByArea({ unit }));
  /** What the price list asks for the last thing of these. */
  function listed(earlier: readonly Piece[]): number {
    const item = readItems(earlier, products).filter(isWanted).at(-1);
    const [product] = item ? (findOffers([item], products)[0]?.products ?? []) : [];
    if (!item || !product?.price) return 0;
    return product.price * amountOf(quantityOf({ name: product.name, unit: product.unit ?? "" }, item));
  }

  /** 70块吧 behind two boards for 75.60; but 改成70块, 再加3块 and 要70块 are pieces. */
  function isSumOfDraft({ value }: PieceOf<"count">, earlier: readonly Piece[], next: Piece | undefined): boolean {
    const { items = [], total = 0, due = total } = drafted ?? {};
    if (!items.some((line) => isInKuai(line.name, [line]))) return items.length > 0;
    const last = earlier.at(-1);
    const isOfPieces = last?.kind === "deed" || isLink(last, "not");
    return !isOfPieces && isNear(value, due, isOfSum(next) || isLink(last, "total") ? 0.5 : 0.7);
  }

  function isSum(piece: PieceOf<"count">, earlier: readonly Piece[], next: Piece | undefined): boolean {
    const { value } = piece;
    const thing = earlier.filter(isA("goods")).at(-1);
    const count = countBefore(earlier);
    const isTold = count !== undefined || earlier.some(isMeasure);
    const isPrint = thing ? isPrinting(thing.word) : earlier.some(isA("trait"));
    if (isThing(next) || isLink(earlier.at(-1), "more", "per", "each")) return false;
    if (!(thing || isTold || isPrint)) return isSumOfDraft(piece, earlier, next);
    if (isPrint) return isTold;
    if (thing && !isInKuai(thing.word, soldAs(thing.word)))
      return isTold || drafted !== undefined || value >= LEAST_BARE_SUM;
    if (count && !isKuai(count)) return true;
    const asked = listed(earlier);
    // Of what the shop does not sell nobody knows more.
    if (!asked) return value > (count?.value ?? MOST_BOARDS) && isTold;
    if (count) return isLink(earlier.at(-1), "total") || isNear(value, asked, 0.2);
    if (isOfSum(next)) {
      if (isNear(value, asked, 0.5) || value > MOST_BOARDS) return true;
      if (value > asked) doubtful.push(piece);
      return false;
    }
    const isOne = isTold && isNear(value, asked, 0.9);
    if (!isOne && isNear(value, asked, 0.8)) doubtful.push(piece);
    return isOne;
  }

  /** 易拉宝两套，九十一套 are no 91 of them. */
  function priceOfOne(piece: PieceOf<"count">, earlier: readonly Piece[], next: Piece | undefined): number | undefined {
    const [, price] = PRICE_OF_ONE.exec(piece.text) ?? [];
    const last = earlier.at(-1);
    const isAnother = last?.kind === "deed" || isLink(last, "more", "not") || isThing(next);
    return price && !isAnother && countBefore(earlier)?.unit === piece.unit ? readNumeral(price) : undefined;
  }

  /** U盘三十八, where one costs as much: nobody wants as many of them. 名片30 胸牌50 are pieces. */
  function isPriceOfOne(piece: PieceOf<"number">, earlier: readonly Piece[]): boolean {
    const isOfGoods = (each: Piece, place: number) => each.kind === "number" && said[place - 1]?.kind === "goods";
    const isListed = said.some((each, place) => each !== piece && isOfGoods(each, place));
    const last = earlier.filter((each) => !isLink(each, "next")).at(-1);
    if (last?.kind !== "goods" || isListed || countBefore(earlier)) return false;
    const asked = listed(earlier);
    if (piece.value === asked && asked < LEAST_DEAR) doubtful.push(piece);
    return asked >= LEAST_DEAR && isNear(piece.value, asked, last === earlier.at(-1) ? 1 : 0.7);
  }

  /** 名片5盒，130, 条幅4米 32 微信 and 灯箱片 260 微信, which is sold by its size. */
  function isBareSum({ value }: PieceOf<"number">, earlier: readonly Piece[], next: Piece | undefined): boolean {
    const isPaid = isOfSum(next);
    const isAside = (piece: Piece) => piece.kind === "day" || (piece.kind === "unknown" && piece.text.length === 1);
    const clause = earlier.slice(earlier.map((piece) => isLink(piece, "next")).lastIndexOf(true) + 1);
    // 名片三盒，今天拿走，八十五, and 锦旗一面，送法官的，八十
    const before = clause.filter((piece) => !isAside(piece)).at(-1) ?? earlier.filter(isTelling).at(-1);
    // 胸牌30个 150 周五要, but 门牌 十二块 302 刘工 names a room.
    const isRound = value % 5 === 0 && next !== undefined && isA("day", "customer")(next);
    const isEnd = isPaid || !next || isLink(next, "next") || isRound;
    if (!before || value < LEAST_BARE_SUM || !isEnd) return false;
    // 三十个胸牌，一百五
    if (before.kind === "goods")
      return countBefore(earlier) !== undefined || (isPaid && soldAs(before.word).some(isSoldBySize));
    return before.kind === "count" || isMeasure(before);
  }

  const settled = new Map<Piece, Piece>();
  for (const [place, piece] of said.entries()) {
    const earlier = said.slice(0, place).map((each) => settled.get(each) ?? each);
    const [next, further, ...others] = said.slice(place + 1);
    if (piece.kind === "number" && isPriceOfOne(piece, earlier)) settled.set(piece, asMoney(piece, "price"));
    else if (piece.kind === "number" && isBareSum(piece, earlier, next)) settled.set(piece, asMoney(piece, "amount"));
    const price = piece.kind === "count" ? priceOfOne(piece, earlier, next) : undefined;
    if (price && piece.kind === "count") settled.set(piece, asMoney({ ...piece, value: price }, "price"));
    if (price || piece.kind !== "count" || piece.unit !== "块") continue;
    const all = earlier.filter(isKuai).reduce((sum, each) => sum + (each.kind === "count" ? each.value : 0), 0);
    const { text, at } = piece;
    // 60×90的三块，80×120的两块，一共五块
    if (isLink(earlier.at(-1), "total") && piece.value === all) settled.set(piece, { kind: "filler", text, at });
    // 5块的胸牌10个
    else if (isLink(next, "of") && further?.kind === "goods" && others.some(isA("count")))
      settled.set(piece, asMoney(piece, "price"));
    // 120块做了4块门牌
    else if ((isDeed("make")(next) && further?.kind === "count") || isSum(piece, earlier, next))
      settled.set(piece, asMoney(piece, roleBehind(earlier.at(-1))));
  }
  return { pieces: pieces.map((piece) => settled.get(piece) ?? piece), doubtful };
}
