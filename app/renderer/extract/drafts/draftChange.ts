import { isA, type Piece } from "../../core/reading/pieces";
import { type Goods, isMaterial } from "../../core/reading/priceList";
import { isCraft } from "../../core/reading/words";
import type { WantedItem } from "./phrases";
import { clausesOf, readItems } from "./wantedItems";

// What the next sentence changes in a draft: "海报不要了，再加两个易拉宝", "改成6张", "名片换成双面".

/**
 * "set" tells what a line is to be, "more" and "less" how many come to it or go, and "only" which lines stay. "add" is
 * another line.
 */
type Way = "set" | "more" | "less" | "add" | "remove" | "only";

export interface LineChange {
  way: Way;
  /** The line that is meant, as far as it is named. */
  which: WantedItem;
  /** What is said of it. */
  to: WantedItem;
  /** 名片改成3盒，海报10张: where no poster is drafted, it is a new line. */
  isMaybeNew?: boolean;
  /** 第二个不要: counted from 1. */
  place?: number;
  /** 都要双面 */
  isForAll: boolean;
}

export const NOTHING: WantedItem = { words: [], traits: {}, figures: {}, unknown: [] };

const isLink = (piece: Piece | undefined, link: "not" | "more" | "each") =>
  piece?.kind === "link" && piece.link === link;
const isDeed = (piece: Piece | undefined, deed: "change" | "remove" | "lower" | "raise") =>
  piece?.kind === "deed" && piece.deed === deed;

/** 换成120的: a side in centimetres. */
const asSide = (piece: Piece): Piece =>
  piece.kind === "code"
    ? { kind: "length", value: Number(piece.text) / 100, isWidth: true, text: piece.text, at: piece.at }
    : piece;

/** 不是3盒是5盒 says two things. */
const partDenied = (piece: Piece, place: number, all: readonly Piece[]): Piece =>
  piece.text === "是" && all.slice(0, place).some(({ text }) => text === "不是")
    ? { ...piece, kind: "link", link: "next" }
    : piece;

/** 7盒不是5盒 says the same. */
const partDenial = (piece: Piece, place: number, all: readonly Piece[]): Piece | Piece[] =>
  piece.text === "不是" && isA("count", "number")(all[place - 1] ?? NO_PIECE)
    ? [{ kind: "link", link: "next", text: "", at: piece.at }, piece]
    : piece;

const doubles = ({ text }: Piece) => /^(?:翻倍|加倍)$/.test(text);

/** 不是5盒 only denies what stands there. */
export const denies = (clause: readonly Piece[]) =>
  clause.some((piece) => isLink(piece, "not") && piece.text === "不是");

/** 名片要5盒 tells of what is drafted, 要5盒名片 of something new. */
const isWish = (clause: readonly Piece[], place: number) =>
  clause[place]?.text === "要" && isA("goods", "link", "filler")(clause[place - 1] ?? NO_PIECE);
const NO_PIECE: Piece = { kind: "blank", text: "", at: 0 };

const isBare = ({ words, unknown }: WantedItem) => words.length === 0 && unknown.every(({ length }) => length < 2);
/** 用铜版纸 tells what it is made of. */
const tellsMore = (item: WantedItem, products: readonly Goods[]) =>
  item.unknown.every(({ length }) => length < 2) && item.words.every((word) => isMaterial(word, products));
const isService = (word: string) => isCraft(word) || /^(?:设计|排版|安装)费?$/.test(word);
const isAboutMore = ({ unknown }: WantedItem) => unknown.some(({ length }) => length > 1);
const isCount = ({ traits, figures }: WantedItem) =>
  Object.keys(traits).length === 0 && Object.keys(figures).join() === "count";
const isCountAlone = (item: WantedItem) => isBare(item) && isCount(item);

/** 另外海报5张 begins with what parts clauses elsewhere. */
const isMore = (before: Piece | undefined) =>
  isLink(before, "more") || (before?.at === 0 && /^(?:另外|还有)$/.test(before.text));

function wayOf(
  clause: readonly Piece[],
  before: Piece | undefined,
  items: readonly WantedItem[],
  products: readonly Goods[],
): Way | undefined {
  if (clause.some((piece) => isDeed(piece, "remove") || isLink(piece, "not"))) return "remove";
  const isOfLine = items.length === 1 && items.every(isCountAlone);
  if (isMore(before)) return isOfLine ? "more" : "add";
  if (clause.some(({ text }) => text === "也")) return "add";
  // 海报少两张
  if (items.length === 1 && items.every(isCount) && clause.some((piece) => isDeed(piece, "lower"))) return "less";
  const only = clause.findIndex(
    ({ text }, place) => text === "只" && /^[要做留印]/.test(clause[place + 1]?.text ?? ""),
  );
  if (only >= 0 && clause[only + 2]?.kind === "goods") return "only";
  const isSet = clause.some((piece, place) => isDeed(piece, "change") || isWish(clause, place));
  // 80*120的 alone tells more of what is drafted.
  if (isSet || items.every((item) => tellsMore(item, products))) return "set";
  // 装订一下 is done to what is drafted.
  return items.every(({ words }) => words.length > 0 && words.every(isService)) ? "add" : undefined;
}

export const SAYS = isA("place", "code", "goods", "count", "number", "size", "area", "length", "pages", "trait");

/** Null where the sentence speaks of no change. */
export function readDraftChange(sentence: readonly Piece[], products: readonly Goods[]): LineChange[] | null {
  const pieces = sentence.map(asSide).map(partDenied).flatMap(partDenial);
  const changes: LineChange[] = [];
  let last: Way | undefined;
  for (const clause of clausesOf(pieces)) {
    if (denies(clause)) continue;
    const [first] = clause;
    const before = first && pieces[pieces.indexOf(first) - 1];
    const told = clause.filter((piece) => !isLink(piece, "not"));
    const items = readItems(told, products);
    const own = clause.some(doubles) ? "more" : wayOf(clause, before, items, products);
    // 不要菜谱了，要请柬50张
    const isNew = last === "remove" && items.some(({ figures }) => figures.count !== undefined);
    const way = own ?? (isNew ? "add" : last);
    // 做大一点，1米乘1米5
    if (!way && !clause.some(SAYS)) continue;
    if (!way) return null;
    last = way;
    const isForAll = clause.some((piece) => isLink(piece, "each"));
    const place = clause.find(isA("place"))?.value;
    const more = { place, isForAll };
    if (clause.some(doubles)) {
      changes.push({ way: "more", which: items[0] ?? NOTHING, to: NOTHING, ...more });
      continue;
    }
    if (place && items.length === 0) changes.push({ way, which: NOTHING, to: NOTHING, ...more });
    if (way !== "set") {
      if (way !== "add" && items.some(isAboutMore)) return null;
      changes.push(...items.map((item) => ({ way, which: way === "add" ? NOTHING : item, to: item, ...more })));
      continue;
    }
    const at = told.findIndex((piece, index) => isDeed(piece, "change") || isWish(told, index));
    const [which = NOTHING] = at < 0 ? [] : readItems(told.slice(0, at), products);
    // KT板的售价改成85 changes the price list.
    if (isAboutMore(which)) return null;
    // 七盒才对 ends with the deed.
    const isBehind = at === told.length - 1 && told.some(isA("count", "number", "size"));
    const to = readItems(isBehind ? told.slice(0, at) : told.slice(at + 1), products);
    // 一个120的一个80的 makes two lines of one.
    const isSplit = (item: WantedItem, index: number) => index > 0 && item.words.length === 0 && !isCountAlone(item);
    changes.push(
      ...to.map((item, index) => ({
        ...{ way: isSplit(item, index) ? ("add" as const) : way, which, to: item, ...more },
        isMaybeNew: own === undefined,
      })),
    );
  }
  const isSaid = ({ way, to, place }: LineChange) =>
    place !== undefined || way === "more" || !isBare(to) || Object.keys({ ...to.figures, ...to.traits }).length > 0;
  const said = changes.filter(isSaid);
  return said.length > 0 ? said : null;
}
