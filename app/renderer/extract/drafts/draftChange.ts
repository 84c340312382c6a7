import { isA, isDeed, type Piece } from "../../core/reading/pieces";
import { type Goods, isMaterial } from "../../core/reading/priceList";
import { isCraft } from "../../core/reading/words";
import { clausesOf, isLink, isSmall } from "./clauses";
import { findOffers } from "./matchProducts";
import { NOTHING, type WantedItem } from "./phrases";
import { readItems } from "./wantedItems";
import { withWholeNames } from "./wholeNames";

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

/** 换成120的: a side in centimetres. */
const asSide = (piece: Piece): Piece =>
  piece.kind === "code"
    ? { kind: "length", value: Number(piece.text) / 100, isWidth: true, text: piece.text, at: piece.at }
    : piece;

const isNumber = isA("count", "number");
const isName = isA("goods", "customer");

/** Whether the part has said what it wants of what it names: 台历不做了, 海报10张, 改成2000张. */
const isComplete = (part: readonly Piece[]) =>
  part.some((piece) => isName(piece) || isDeed("change")(piece)) &&
  part.some((piece) => isNumber(piece) || piece.kind === "size" || isDeed("remove")(piece) || isLink(piece, "not"));
const beginsNext = (piece: Piece | undefined) => piece !== undefined && (isName(piece) || isDeed("lower")(piece));

/** The pieces, parted where no mark parts them: 不是3盒是5盒, 是启明小学 不是中学, 台历不做了 画册加到80. */
export function partCorrections(pieces: readonly Piece[]): Piece[] {
  const parted: Piece[] = [];
  let part: Piece[] = [];
  for (const [place, piece] of pieces.entries()) {
    const [last, next] = [
      part.filter((each) => !isSmall(each)).at(-1),
      pieces.slice(place).find((each) => !isSmall(each)),
    ];
    // 海报不要了换成名片
    const isInstead = isDeed("change")(piece) && part.some((each) => isDeed("remove")(each));
    const isDenial = isInstead || (piece.text === "不是" && last !== undefined && (isNumber(last) || isName(last)));
    const isOther = piece.text === "是" && parted.some(({ text }) => text === "不是");
    const isNext = piece.kind === "blank" && beginsNext(next) && isComplete(part);
    if (isDenial || isOther || isNext || isLink(piece, "next") || isLink(piece, "more")) part = [];
    if (isDenial || isOther || isNext) parted.push({ kind: "link", link: "next", text: "", at: piece.at });
    if (isOther || isNext) continue;
    parted.push(piece);
    part.push(piece);
  }
  return parted;
}

const doubles = ({ text }: Piece) => /^(?:翻一?[倍番]|[加多]一?倍)$/.test(text);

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
const isService = (word: string) => isCraft(word) || /^(?:设计|排版|安装)$|费$/.test(word);
const isAboutMore = ({ unknown }: WantedItem) => unknown.some(({ length }) => length > 1);
const isCount = ({ traits, figures }: WantedItem) =>
  Object.keys(traits).length === 0 && /^(?:count|length)$/.test(Object.keys(figures).join());
export const isDrafted = ({ words }: WantedItem, lines: readonly Goods[]) =>
  words.length > 0 && findOffers([{ ...NOTHING, words }], lines)[0]?.products.length !== 0;
const isCountAlone = (item: WantedItem) => isBare(item) && isCount(item);

const isKind = isA("size", "area", "length", "trait", "wording");

/** What one part of a correction says, and whether it comes to what is there. */
interface Part {
  told: readonly Piece[];
  isMore: boolean;
}

/** 名片再加一盒: a name that says nothing more belongs to what comes next. */
function partsOf(pieces: readonly Piece[], lines: readonly Goods[]): Part[] {
  const parts: Part[] = [];
  for (const clause of clausesOf(pieces)) {
    const before = pieces.filter(({ at }) => at < (clause[0]?.at ?? 0)).at(-1);
    // 另外海报5张 begins with what parts clauses elsewhere.
    const isMore =
      isLink(before, "more") ||
      (/^(?:另外|还有)$/.test(before?.text ?? "") && !parts.some(({ told }) => told.some(SAYS)));
    const name = parts.at(-1);
    // 胸牌数不对，应该是42个
    const isCrumb = (piece: Piece) => isDeed("change")(piece) || (piece.kind === "unknown" && piece.text.length === 1);
    const isNamed =
      name?.told.some((piece) => piece.kind === "goods" || (piece.kind === "link" && piece.link === "per")) &&
      !name.told.some((piece) => isLink(piece, "not")) &&
      name.told.every((piece) => piece.kind === "goods" || isSmall(piece) || isCrumb(piece));
    // 名片和海报都改成10
    const isAlone = !clause.some(isA("goods")) || clause.some((piece) => isLink(piece, "each"));
    // 再加两套易拉宝，80乘200的; 做成展板吧，60×90
    const article = name?.told.find(isA("goods"));
    const isNew = name?.isMore || (article && !isDrafted({ ...NOTHING, words: [article.word] }, lines));
    const tellsKind =
      isNew && !isMore && clause.some(isKind) && clause.every((piece) => isKind(piece) || isSmall(piece));
    if (name && ((isNamed && isAlone) || tellsKind))
      parts.splice(-1, 1, { told: [...name.told, ...clause], isMore: isMore || name.isMore });
    else parts.push({ told: clause, isMore });
  }
  return parts;
}

function wayOf(
  { told: clause, isMore }: Part,
  items: readonly WantedItem[],
  products: readonly Goods[],
  lines: readonly Goods[],
): Way | undefined {
  if (clause.some((piece) => isDeed("remove")(piece) || isLink(piece, "not"))) return "remove";
  const isOfLine = items.length === 1 && items.every(isCountAlone);
  if (isMore) return isOfLine ? "more" : "add";
  // 海报少两张, A1的减5张, 横幅加长两米
  const isOfOne = items.length === 1 && items.every((item) => isCount({ ...item, traits: {} }));
  const turn = clause.find(isDeed("lower", "raise"));
  if (isOfOne && turn) return isDeed("raise")(turn) ? "more" : "less";
  const only = clause.findIndex(
    ({ text }, place) => text === "只" && /^[要做留印]/.test(clause[place + 1]?.text ?? ""),
  );
  if (only >= 0 && clause[only + 2]?.kind === "goods") return "only";
  const isSet = clause.some((piece, place) => isDeed("change")(piece) || isWish(clause, place));
  // 80*120的 alone tells more of what is drafted, and 名片3盒 of one of several lines.
  const isOfLines = lines.length > 1 && items.every((item) => isDrafted(item, lines));
  if (isSet || isOfLines || items.every((item) => tellsMore(item, products))) return "set";
  // 装订一下 is done to what is drafted.
  return items.every(({ words }) => words.length > 0 && words.every(isService)) ? "add" : undefined;
}

export const SAYS = isA(
  "wording",
  "place",
  "code",
  "goods",
  "count",
  "number",
  "size",
  "area",
  "length",
  "pages",
  "trait",
);

/** 一面写启明，一面写中学 is said of one line, and counts nothing. */
function withWordings(changes: readonly LineChange[]): LineChange[] {
  const isWorded = ({ to }: LineChange) => to.wording !== undefined && to.words.length === 0;
  const [first, ...others] = changes.filter(isWorded);
  if (!first || others.length === 0) return [...changes];
  const wording = [first, ...others].map(({ to }) => to.wording).join("；");
  const all = { ...first, to: { ...first.to, figures: {}, wording } };
  return changes.flatMap((change) => (change === first ? all : isWorded(change) ? [] : change));
}

/** Null where the sentence speaks of no change of these lines. */
export function readDraftChange(
  pieces: readonly Piece[],
  known: readonly Goods[],
  lines: readonly Goods[],
): LineChange[] | null {
  const products = [...known, ...lines];
  const changes: LineChange[] = [];
  let last: Way | undefined;
  // 不是名片，是宣传单500张
  let denied: WantedItem | undefined;
  // 不对，是信封，500个 replaces what is drafted.
  const isDenied = /^(?:不对|.*错了)$/.test(pieces.find((piece) => !isSmall(piece))?.text ?? "");
  for (const part of partsOf(withWholeNames(pieces.map(asSide)), lines)) {
    const { told: clause } = part;
    // 每人一份，全班35个人
    const groups = clause.some((piece) => piece.kind === "link" && piece.link === "per")
      ? pieces.filter(isA("groups"))
      : [];
    const told = [...clause.filter((piece) => !isLink(piece, "not") && piece.kind !== "groups"), ...groups];
    const items = readItems(told, products);
    if (denies(clause)) {
      denied = items.find((item) => isDrafted(item, lines));
      if (denied) last = "set";
      continue;
    }
    // 名片也要3盒 may be a new line.
    const isAlso =
      clause.some(({ text }) => text === "也") &&
      !clause.some(({ text }) => /^换/.test(text)) &&
      !items.some(({ words }) => words.some(isCraft));
    // 他媳妇也要一盒
    const isMore = part.isMore || (isAlso && items.every(isCountAlone) && !clause.some(isDeed("change")));
    const own = clause.some(doubles) ? "more" : wayOf({ told: clause, isMore }, items, products, lines);
    // 不要菜谱了，要请柬50张
    const isNew = last === "remove" && items.some(({ figures }) => figures.count !== undefined);
    // A2也来5张 behind drawings on A1; 不要海报了，打A4黑白20张
    const isOfOther =
      (isAlso || last === "remove") &&
      items.some(({ words, traits, figures }) => !words.length && (traits.paper ?? traits.colour) && figures.count);
    const way = isOfOther ? "add" : (own ?? (isNew ? "add" : isAlso ? "set" : last));
    // 做大一点，1米乘1米5; 桌牌不要了，人家说用不上
    if (!own && !clause.some(SAYS)) continue;
    if (!way) return null;
    const isInstead = last === "remove";
    last = way;
    const isForAll = clause.some((piece) => isLink(piece, "each") || /^(?:全部?|统统)$/.test(piece.text));
    const place = clause.find(isA("place"))?.value;
    const more = { place, isForAll };
    if (clause.some(doubles)) {
      changes.push({ way: "more", which: items[0] ?? NOTHING, to: NOTHING, ...more });
      continue;
    }
    // 全部不要了，改成画册20本
    if (way === "remove" && isForAll && !clause.some(SAYS)) changes.push({ way, which: NOTHING, to: NOTHING, ...more });
    if (place && items.length === 0) changes.push({ way, which: NOTHING, to: NOTHING, ...more });
    if (way !== "set") {
      if (way !== "add" && items.some(isAboutMore)) return null;
      changes.push(...items.map((item) => ({ way, which: way === "add" ? NOTHING : item, to: item, ...more })));
      continue;
    }
    const at = told.findIndex((piece, index) => isDeed("change")(piece) || isWish(told, index));
    const [which = denied ?? NOTHING, ...others] = at < 0 ? [] : readItems(told.slice(0, at), products);
    // KT板的售价改成85 changes the price list.
    if (isAboutMore(which)) return null;
    // 七盒才对 ends with the deed.
    const isBehind = at === told.length - 1 && told.some(isA("count", "number", "size"));
    const to = readItems(isBehind ? told.slice(0, at) : told.slice(at + 1), products);
    // 不要信封了，换成文件袋 wants as many of these.
    const [other, another] = to;
    const isSwapped =
      isInstead && other && !another && other.words.length > 0 && Object.keys(other.figures).length === 0;
    const gone = isSwapped && isDrafted(changes.at(-1)?.to ?? NOTHING, lines) ? changes.pop() : undefined;
    // 一个120的一个80的 makes two lines of one.
    const isSplit = (item: WantedItem, index: number) => index > 0 && item.words.length === 0 && !isCountAlone(item);
    changes.push(
      ...to.map((item, index) => ({
        ...{ way: isSplit(item, index) ? ("add" as const) : way, which: gone?.to ?? which, ...more },
        to: { ...item, ...(isAlso && item.words.length === 0 && { words: which.words }) },
        isMaybeNew: (own === undefined && !isDenied && !denied) || isAlso || (isInstead && !gone),
      })),
      // 名片和海报都改成10
      ...others.flatMap((other) => to.map((item) => ({ way, which: other, to: item, ...more }))),
    );
  }
  // 海报少做点 names what is drafted, and not how it is to be.
  const isSaid = ({ way, which, to, place }: LineChange) =>
    place !== undefined ||
    way === "more" ||
    (way === "remove" && to === NOTHING) ||
    to.wording !== undefined ||
    Object.keys({ ...to.figures, ...to.traits }).length > 0 ||
    (!isBare(to) && !(way === "set" && which === NOTHING && isDrafted(to, lines)));
  // 再加一套，他说会场还要放一个
  const isToldAgain = ({ way, to }: LineChange, before: LineChange | undefined) => {
    const [count, other] = [to.figures.count, way === before?.way && way === "more" && before.to.figures.count];
    const isSame = count?.kind === "count" && other && other.kind === "count" && count.value === other.value;
    return isSame && count.unit !== other.unit && isCountAlone(to);
  };
  const told = changes.filter(isSaid);
  const said = withWordings(told.filter((change, at) => !isToldAgain(change, told[at - 1])));
  return said.length > 0 ? said : null;
}
