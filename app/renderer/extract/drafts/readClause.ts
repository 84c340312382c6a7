import { isA, type Piece, type PieceOf, type Trait } from "../../core/reading/pieces";
import { fitOf, type Goods, isMaterial, wordsOf } from "../../core/reading/priceList";
import { isCraft, isMatter, isPrinting } from "../../core/reading/words";

// What one clause of a sentence orders: each piece says its part of it.

type Figure = PieceOf<"size" | "area" | "length" | "pages" | "count" | "number">;
/** "copies" of so many "count" sheets. */
type Slot = "size" | "area" | "length" | "width" | "pages" | "count" | "copies";

export interface WantedItem {
  /** The words that name it. */
  words: readonly string[];
  traits: Readonly<Partial<Record<Trait, string>>>;
  figures: Readonly<Partial<Record<Slot, Figure>>>;
  /** What stands beside them and nobody knows. */
  unknown: readonly string[];
  /** What is to be written on it. */
  wording?: string;
  /** What one piece is to cost. */
  price?: PieceOf<"money">;
  /** The work that this is done to, as often as that is made: 彩打20张，过塑. */
  on?: WantedItem;
}

export interface Item extends WantedItem {
  words: string[];
  traits: Partial<Record<Trait, string>>;
  figures: Partial<Record<Slot, Figure>>;
  unknown: string[];
  wording?: string;
  price?: PieceOf<"money">;
  /** The item that it goes on with: its clause names no article, as in 60×90两块. */
  last?: Item;
  /** Its figures are everybody's who has none: 各10个. */
  isForEach?: boolean;
  /** 都双面: what holds for everything that was told before. */
  sharedTraits?: Partial<Record<Trait, string>>;
  /** Its size stands in a clause of its own. */
  isSizeAlone?: boolean;
  /** 再印两百本: it comes to what was told before. */
  isMore?: boolean;
  /** What nobody pays for is in no line. */
  isGift?: boolean;
  /** 5个双面的 may tell of some of those before it, and 其中5个 does. */
  isOfThem?: "maybe" | "named";
}

export const isFigure = isA("size", "area", "length", "pages", "count", "number");
export const isCopies = (piece: Figure | undefined) => piece?.kind === "count" && /[份本套册]/.test(piece.unit);
const isSheets = (piece: Figure | undefined) => piece?.kind === "count" && /[张页]/.test(piece.unit);

/** Where a figure belongs in an item: "20张，3份" are three copies of 20 sheets. */
export function slotOf(piece: Figure, { figures }: Item): Slot {
  if (piece.kind === "length") return piece.isWidth ? "width" : "length";
  if (piece.kind === "number") return "count";
  if (piece.kind !== "count") return piece.kind;
  if (isCopies(piece) && isSheets(figures.count)) return "copies";
  return isSheets(piece) && isCopies(figures.count) ? "copies" : "count";
}

/** Whether the item says something else in the place of this piece. */
function isTaken(piece: Piece, item: Item): boolean {
  if (piece.kind === "trait") return (item.traits[piece.trait] ?? piece.value) !== piece.value;
  return isFigure(piece) && item.figures[slotOf(piece, item)] !== undefined;
}

const newItem = (last?: Item): Item => ({
  ...{ words: [...(last?.words ?? [])], traits: {}, figures: {}, unknown: [] },
  ...(last && { last }),
});

export const isPaperWork = ({ words, traits }: Item) =>
  "paper" in traits || "colour" in traits || words.some(isPrinting) || words.every(isMatter);

/** 水晶字，8个字: the same goods by their last character. */
const namesAgain = ({ words }: Item, text: string) => words.some((word) => word.endsWith(text));

/** 宣传单5000张，157克铜版纸 tells what they are printed on, and orders no sheet of paper. */
const tellsPaper = (clause: readonly Piece[], last: Item, products: readonly Goods[]) =>
  !clause.some(isFigure) &&
  // 彩色封皮 is said of a binding; a print may have a cover that is none of its sheets.
  (last.words.some(isCraft) || !clause.some((piece) => piece.kind === "link" && piece.link === "part")) &&
  !clause.some((piece) => piece.kind === "unknown" || (piece.kind === "trait" && /[打印]$/.test(piece.text))) &&
  clause.every((piece) => piece.kind !== "goods" || isMaterial(piece.word, products));

/** The item that a clause begins with: the last one where it only tells more of that. */
function itemOf(clause: readonly Piece[], last: Item | undefined, products: readonly Goods[]): Item {
  if (!last || (last.words.length === 0 && last.unknown.length === 0)) return last ?? newItem();
  if (tellsPaper(clause, last, products) && !clause.some((piece) => isTaken(piece, last))) return last;
  const isPrint = clause.some((piece) => piece.kind === "trait" && /colour|paper/.test(piece.trait));
  const isUnknown = (piece: Piece) => piece.kind === "unknown" && !namesAgain(last, piece.text);
  const isStrange =
    !clause.some((piece) => piece.text === "其中" || piece.kind === "wording") &&
    !isPrint &&
    clause.some(isUnknown) &&
    clause.some(isFigure);
  // 图纸A2的打五套，白图
  const isKind =
    last.words.every(isMatter) &&
    !clause.some((piece) => isFigure(piece) || (piece.kind === "goods" && isCraft(piece.word)));
  if (isKind && last.words.length > 0 && clause.some(isA("goods"))) return last;
  if (clause.some(isA("goods")) || isStrange || (isPrint && !isPaperWork(last))) return newItem();
  return clause.some((piece) => isTaken(piece, last)) ? newItem(last) : last;
}

/** Words that lie between others without parting them: 80克纸的A4黑白. */
const isQuiet = isA("filler", "link", "trait", "limit");
const isLoud = (piece: Piece) => !isQuiet(piece);

/** Whether the word goes on naming the item, as 奖牌 does behind 木底, and begins no other one. */
function belongsTo(item: Item, word: string, isNext: boolean, products: readonly Goods[]): boolean {
  if (isMatter(word)) return true;
  if (item.words.length === 0) return !isCraft(word) || !isPaperWork(item) || !isCounted(item);
  // 黑白打印100张 彩色打印20张
  if (item.last) return item.words.includes(word) && !isCounted(item);
  const isArticle = (each: string) => products.some((product) => wordsOf(product).words[0]?.endsWith(each));
  const words = [...item.words, word];
  const isOne = (product: Goods) => words.every((each) => wordsOf(product).words.some((name) => name.includes(each)));
  // 奖牌两块，要木底的
  if (!isNext) return !isCraft(word) && !isArticle(word) && products.some(isOne);
  // 彩打装订 are two things; in 打印白图 the first tells only what is done.
  const isOther = isCraft(word) || (isArticle(word) && item.words.some((each) => isArticle(each) && !isPrinting(each)));
  return !isOther || products.some(isOne);
}

/** 做个门牌 302: one sign, and the number stands on it. */
const isOneNumbered = (clause: readonly Piece[]) =>
  clause.some(
    (piece, place) =>
      piece.kind === "deed" &&
      /^[个块张条幅面本套]$/.test(clause[place + 1]?.text ?? "") &&
      /^[做来要打]$/.test(piece.text),
  );

const HEADS = /^[架夹盒框杆袋套座机板牌柜箱笔布膜胶单]子?$/;

/** 海报架, 广告布, 名片盒10个, 菜单: what stands close behind a word makes another thing of it. */
export function otherThing(clause: readonly Piece[], place: number): string | undefined {
  const [before, piece, next] = place > 0 ? clause.slice(place - 1) : [];
  if (!before || !piece || !isA("unknown", "filler")(piece) || !HEADS.test(piece.text)) return undefined;
  const isUnit = piece.kind === "filler" && next?.kind === "count" && next.unit === piece.text;
  const isClose = isA("goods", "unknown")(before) && before.at + before.text.length === piece.at;
  return isClose && !isUnit ? before.text + piece.text : undefined;
}

/** 87页 3本 胶装: what is said of a book before it is bound. */
const isOfBook = (piece: Figure, next: string) => isCraft(next) && (piece.kind === "pages" || isCopies(piece));

/** 条幅70公分的15米, 8米70公分: the short side is the width. */
const isAcross = (first: Figure | undefined, next: Figure) =>
  first?.kind === "length" && next.kind === "length" && first.value < 1 !== next.value < 1;

/** 易拉宝120的1个: a side that such a product has, in centimetres. */
function sideOf({ kind, text, at }: Piece, { words }: Item, products: readonly Goods[]): Figure | undefined {
  const value = Number(text) / 100;
  if (kind !== "code" || !(value > 0) || words.length === 0) return undefined;
  const isOne = (product: Goods) => {
    const known = wordsOf(product);
    return words.some((word) => known.words[0]?.endsWith(word)) && [known.width, ...(known.size ?? [])].includes(value);
  };
  return products.some(isOne) ? { kind: "length", value, isWidth: true, text, at } : undefined;
}

export const isCounted = ({ figures }: Item) => figures.count !== undefined || figures.area !== undefined;

/** What has been read of a clause, up to the piece that comes next. */
interface Reading {
  readonly clause: readonly Piece[];
  readonly products: readonly Goods[];
  readonly items: Item[];
  /** What was told before the clause. */
  readonly last: Item | undefined;
  /** What the next piece belongs to. */
  item: Item;
  /** 各10个, 都双面 */
  isEach: boolean;
}

function begin(reading: Reading, item: Item): void {
  reading.items.push(item);
  reading.item = item;
}

function readGoods(piece: PieceOf<"goods">, place: number, reading: Reading): void {
  const { clause, products, isEach } = reading;
  // 把U盘里的论文打出来 orders no U盘.
  if (/^(?:里|内(?!容))/.test(clause[place + 1]?.text ?? "")) return;
  const before = clause.slice(0, place).reverse().find(isLoud);
  // 彩旗 is no 旗.
  if (piece.text.length === 1 && before?.kind === "unknown" && before.at + before.text.length === piece.at) {
    reading.item.unknown.push(`${reading.item.unknown.pop()}${piece.text}`);
    return;
  }
  // 彩打 names work, as 打印 does.
  const isNext = before?.kind === "goods" || /[打印]$/.test(clause[place - 1]?.text ?? "");
  const isCountedNext = clause.slice(place + 1).some(isFigure);
  const { words } = reading.item;
  const tellsMore = words.every(isMatter) ? !isCraft(piece.word) : isMaterial(piece.word, products);
  const isSame = words.length > 0 && tellsMore && !isCountedNext;
  if (!isSame && !belongsTo(reading.item, piece.word, isNext, products)) begin(reading, newItem());
  const { item } = reading;
  if (!item.words.includes(piece.word)) item.words.push(piece.word);
  // 80的易拉宝
  const code = clause.slice(Math.max(0, place - 2), place).find(isA("code"));
  const width = code && sideOf(code, item, products);
  if (width) item.figures.width ??= width;
  // 每样都要覆膜
  if (isEach && isCraft(piece.word)) item.isForEach = true;
}

function readTrait(piece: PieceOf<"trait">, _place: number, reading: Reading): void {
  if (isTaken(piece, reading.item)) begin(reading, newItem(reading.item));
  const { item, isEach } = reading;
  item.traits[piece.trait] = piece.value;
  if (isEach) item.sharedTraits = { ...item.sharedTraits, [piece.trait]: piece.value };
  // 彩打 names the work as well.
  if (/[打印]$/.test(piece.text) && item.words.length === 0) item.words.push("打印");
}

function readStranger(piece: Piece, place: number, reading: Reading): void {
  const { clause } = reading;
  // 送20个文件袋 is a gift.
  const gift = clause.slice(place + 1).find((each) => !isFigure(each));
  if (
    piece.text === "送" &&
    gift?.kind === "goods" &&
    [reading.item, reading.last].some((item) => item?.words.length)
  ) {
    begin(reading, { ...newItem(), isGift: true });
  }
  const { item } = reading;
  const thing = otherThing(clause, place);
  if (thing) {
    item.words = item.words.filter((word) => !thing.startsWith(word));
    item.unknown = [...item.unknown.filter((word) => !thing.startsWith(word)), thing];
  } else if (piece.kind === "unknown" && !namesAgain(item, piece.text)) item.unknown.push(piece.text);
}

/** 每块12个字 and 三个人的 count something else than the goods. */
function countsOthers(piece: Piece, after: Piece | undefined, item: Item): boolean {
  const isClose =
    after?.kind === "unknown" && after.at === piece.at + piece.text.length && !namesAgain(item, after.text);
  return isClose && (isTaken(piece, item) || (item.words.length > 0 && after.text.startsWith("字")));
}

function readFigure(piece: Figure, place: number, reading: Reading): void {
  const { clause, items, isEach } = reading;
  const [before, after] = [clause[place - 1], clause[place + 1]];
  const next = clause.slice(place + 1).find(isLoud);
  // 一份报价 counts no goods, but 海报50张给我报个价 does.
  if (next?.kind === "deed" && next.deed === "quote" && "value" in piece && piece.value < 3) return;
  if (piece.kind === "number") {
    const { words, figures, unknown } = reading.item;
    // 设计费200
    if (words.some((word) => word.endsWith("费"))) {
      reading.item.price = { kind: "money", value: piece.value, role: "price", text: piece.text, at: piece.at };
      return;
    }
    if (figures.count || isOneNumbered(clause)) {
      unknown.push(piece.text);
      return;
    }
  }
  if (piece.kind === "count") {
    // 胸牌30个 挂绳30条: what nobody knows has its own number.
    if (isCounted(reading.item) && before?.kind === "unknown" && before.text.length > 1) {
      reading.item.unknown.pop();
      begin(reading, { ...newItem(), unknown: [before.text] });
    }
    if (countsOthers(piece, after, reading.item)) {
      reading.item.unknown.push(piece.text);
      return;
    }
  }
  const { item } = reading;
  const { length, count } = item.figures;
  if (isAcross(length, piece)) {
    const isFirst = length?.kind === "length" && length.value < 1;
    Object.assign(item.figures, isFirst ? { width: length, length: piece } : { width: piece });
    return;
  }
  const work = items.at(-2);
  const isNamed = item.words.some((word) => !isMatter(word));
  // The next article's own figure stands before it: 2块KT板3盒名片.
  if (next?.kind === "goods" && isNamed && count && !isOfBook(piece, next.word)) begin(reading, newItem());
  // 名片覆膜2盒 are two boxes, but 打印装订2本 two bindings.
  else if (item.words.some(isCraft) && work && !isCounted(work) && !isCopies(piece)) reading.item = work;
  else if (isTaken(piece, item)) begin(reading, newItem(item));
  reading.item.figures[slotOf(piece, reading.item)] = piece;
  reading.item.isForEach = isEach;
}

function readSide(piece: Piece, _place: number, reading: Reading): void {
  const side = sideOf(piece, reading.item, reading.products);
  if (!side) return;
  if (reading.item.figures.width) begin(reading, newItem(reading.item));
  reading.item.figures.width = side;
}

type Reader<K extends Piece["kind"]> = (piece: PieceOf<K>, place: number, reading: Reading) => void;

/** What each kind of piece says of the items; others say nothing. */
const READERS: { readonly [K in Piece["kind"]]?: Reader<K> } = {
  goods: readGoods,
  trait: readTrait,
  unknown: readStranger,
  filler: readStranger,
  code: readSide,
  ...{
    size: readFigure,
    area: readFigure,
    length: readFigure,
    pages: readFigure,
    count: readFigure,
    number: readFigure,
  },
  link(piece, _, reading) {
    reading.isEach ||= piece.link === "each";
  },
  wording(piece, _, { item }) {
    item.wording = piece.value;
  },
  money(piece, _, { item }) {
    if (piece.role === "price") item.price = piece;
  },
};

/** The items of one clause: each figure and trait goes to the first that has no other of its kind. */
export function readClause(clause: readonly Piece[], last: Item | undefined, products: readonly Goods[]): Item[] {
  const first = itemOf(clause, last, products);
  const reading: Reading = { clause, products, last, items: [first], item: first, isEach: false };
  for (const [place, piece] of clause.entries())
    (READERS[piece.kind] as Reader<Piece["kind"]>)?.(piece, place, reading);
  const { item, items } = reading;
  // 文件打3份
  const isPrinted = clause.some((piece) => piece.kind === "deed" && /^[打印]$/.test(piece.text));
  const isBrought = (word: string) =>
    isMatter(word) && !word.endsWith("图") && !products.some((product) => fitOf(word, product) > 1);
  if (isPrinted && item.words.length > 0 && item.words.every(isBrought)) item.words.push("打印");
  item.isSizeAlone = clause.every(isA("size", "filler", "link"));
  if (clause.some(({ text }) => text === "其中")) item.isOfThem = "named";
  else if (clause.at(-1)?.text === "的") item.isOfThem = "maybe";
  return items;
}
