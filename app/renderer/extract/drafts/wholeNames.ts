import { isA, isDeed, type Piece, textOf } from "../../core/reading/pieces";
import { type Goods, wordsOf } from "../../core/reading/priceList";
import { isCraft } from "../../core/reading/words";
import { isClose, isLink } from "./clauses";

// Names that only part of is known: 海报架 is no poster, and 打火机 nothing that is printed.

const HEADS = /^[架夹盒框杆袋套座机板牌柜箱笔布膜胶单栏墙灯]子?$/;

/** 海报架, 广告布, 名片盒10个 and 彩旗: what stands close behind a word makes another thing of it. */
function makesOther(before: Piece, piece: Piece, next: Piece | undefined): boolean {
  if (!isClose(before, piece)) return false;
  if (piece.kind === "goods") return before.kind === "unknown" && piece.text.length === 1;
  const isUnit = piece.kind === "filler" && next?.kind === "count" && next.unit === piece.text;
  return isA("goods", "unknown")(before) && isA("unknown", "filler")(piece) && HEADS.test(piece.text) && !isUnit;
}

/** 做个门牌 302 and 来张海报 order one. */
const isOne = (piece: Piece, before: Piece | undefined, next: Piece | undefined) =>
  // 再加个过塑 is done to all that there is.
  (isDeed("make")(before) || (isLink(before, "more") && !(next?.kind === "goods" && isCraft(next.word)))) &&
  /^[个块张条幅面本套份盒]$/.test(piece.text) &&
  next !== undefined &&
  // 要块牌子; but 个 stands before anybody, too.
  (isA("goods", "trait")(next) || (next.kind === "unknown" && next.text.length > 1 && piece.text !== "个"));

/** 五百个打火机, 印标志的充电宝: neither is lit nor filled here. */
const isPartOfName = (piece: Piece, next: Piece, before: Piece | undefined) =>
  piece.kind === "deed" &&
  piece.text.length === 1 &&
  piece.text !== "要" &&
  next.kind === "unknown" &&
  isClose(piece, next) &&
  (before?.kind === "count" || before?.text === "的");

/** The pieces with the names of things that nobody knows in one. */
export function withWholeNames(clause: readonly Piece[]): Piece[] {
  const pieces: Piece[] = [];
  for (const [place, piece] of clause.entries()) {
    const before = pieces.at(-1);
    if (before && (makesOther(before, piece, clause[place + 1]) || isPartOfName(before, piece, pieces.at(-2)))) {
      // 塑料文件夹 is one, too.
      const first = pieces.at(-2);
      const parts = first?.kind === "unknown" && isClose(first, before) ? [first, before, piece] : [before, piece];
      pieces.splice(1 - parts.length, parts.length - 1, {
        kind: "unknown",
        text: textOf(parts),
        at: parts[0]?.at ?? 0,
      });
    } else if (isOne(piece, before, clause[place + 1]))
      pieces.push({ ...piece, kind: "count", value: 1, unit: piece.text });
    else pieces.push(piece);
  }
  return pieces;
}

/** 易拉宝120的1个: a side that such a product has, in centimetres. */
export function asSide(piece: Piece, clause: readonly Piece[], products: readonly Goods[]): Piece {
  const { text, at } = piece;
  const value = Number(text) / 100;
  if (piece.kind !== "code" || !(value > 0)) return piece;
  const isOne = (product: Goods) => {
    const { words, width, size = [] } = wordsOf(product);
    return (
      [width, ...size].includes(value) && clause.some((each) => each.kind === "goods" && words[0]?.endsWith(each.word))
    );
  };
  return products.some(isOne) ? { kind: "length", value, isWidth: true, text, at } : piece;
}
