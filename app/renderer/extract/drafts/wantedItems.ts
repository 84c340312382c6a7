import { isA, type Piece, type PieceOf, type Trait } from "../../core/reading/pieces";
import { fitOf, type Goods, isMaterial, wordsOf } from "../../core/reading/priceList";
import { isCraft, isMatter, isPrinting } from "../../core/reading/words";

// What a sentence orders, thing by thing, each with the figures that are its own.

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

interface Item extends WantedItem {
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
  /** What nobody pays for is in no line. */
  isGift?: boolean;
  /** 5个双面的 may tell of some of those before it, and 其中5个 does. */
  isOfThem?: "maybe" | "named";
}

const isFigure = isA("size", "area", "length", "pages", "count", "number");
const isCopies = (piece: Figure | undefined) => piece?.kind === "count" && /[份本套册]/.test(piece.unit);
const isSheets = (piece: Figure | undefined) => piece?.kind === "count" && /[张页]/.test(piece.unit);

/** Where a figure belongs in an item: "20张，3份" are three copies of 20 sheets. */
function slotOf(piece: Figure, { figures }: Item): Slot {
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

const isPaperWork = ({ words, traits }: Item) =>
  "paper" in traits || "colour" in traits || words.some(isPrinting) || words.every(isMatter);

/** The clauses of a sentence, as its marks and 和 part them. */
export function clausesOf(pieces: readonly Piece[]): Piece[][] {
  const clauses: Piece[][] = [[]];
  for (const piece of pieces) {
    if (piece.kind === "link" && (piece.link === "next" || piece.link === "more")) clauses.push([]);
    else if (piece.kind !== "blank") clauses.at(-1)?.push(piece);
  }
  return clauses.filter(({ length }) => length > 0);
}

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
    !clause.some(({ text }) => text === "其中") && !isPrint && clause.some(isUnknown) && clause.some(isFigure);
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

const isCounted = ({ figures }: Item) => figures.count !== undefined || figures.area !== undefined;

/** The items of one clause: each figure and trait goes to the first that has no other of its kind. */
function readClause(clause: readonly Piece[], last: Item | undefined, products: readonly Goods[]): Item[] {
  let item = itemOf(clause, last, products);
  const items = [item];
  const begin = (next: Item) => {
    item = next;
    items.push(next);
  };
  let isEach = false;
  for (const [place, piece] of clause.entries()) {
    if (piece.kind === "link") isEach ||= piece.link === "each";
    if (piece.kind === "wording") item.wording = piece.value;
    const side = sideOf(piece, item, products);
    if (side) {
      if (item.figures.width) begin(newItem(item));
      item.figures.width = side;
    }
    if (piece.kind === "money" && piece.role === "price") item.price = piece;
    // 设计费200
    if (piece.kind === "number" && item.words.some((word) => word.endsWith("费"))) {
      item.price = { kind: "money", value: piece.value, role: "price", text: piece.text, at: piece.at };
      continue;
    }
    // 把U盘里的论文打出来 orders no U盘.
    if (piece.kind === "goods" && /^[里内]/.test(clause[place + 1]?.text ?? "")) continue;
    // 送20个文件袋 is a gift.
    const gift = clause.slice(place + 1).find((each) => !isFigure(each));
    if (piece.text === "送" && gift?.kind === "goods" && item.words.length > 0) {
      begin(newItem());
      item.isGift = true;
    }
    const thing = otherThing(clause, place);
    if (thing) {
      item.words = item.words.filter((word) => !thing.startsWith(word));
      item.unknown = item.unknown.filter((word) => !thing.startsWith(word));
      item.unknown.push(thing);
    } else if (piece.kind === "unknown" && !namesAgain(item, piece.text)) item.unknown.push(piece.text);
    if (piece.kind === "goods") {
      const before = clause.slice(0, place).reverse().find(isLoud);
      // 彩打 names work, as 打印 does.
      const isNext = before?.kind === "goods" || /[打印]$/.test(clause[place - 1]?.text ?? "");
      const isCountedNext = clause.slice(place + 1).some(isFigure);
      const isMore = item.words.every(isMatter) ? !isCraft(piece.word) : isMaterial(piece.word, products);
      if ((isCountedNext || item.words.length === 0 || !isMore) && !belongsTo(item, piece.word, isNext, products))
        begin(newItem());
      if (!item.words.includes(piece.word)) item.words.push(piece.word);
      // 80的易拉宝
      const said = clause.slice(Math.max(0, place - 2), place).find(isA("code"));
      const width = said && sideOf(said, item, products);
      if (width) item.figures.width ??= width;
      // 每样都要覆膜
      if (isEach && isCraft(piece.word)) item.isForEach = true;
    }
    if (piece.kind === "trait") {
      if (isTaken(piece, item)) begin(newItem(item));
      item.traits[piece.trait] = piece.value;
      if (isEach) item.sharedTraits = { ...item.sharedTraits, [piece.trait]: piece.value };
      // 彩打 names the work as well.
      if (/[打印]$/.test(piece.text) && item.words.length === 0) item.words.push("打印");
    }
    const next = clause.slice(place + 1).find(isLoud);
    // 胸牌30个 挂绳30条: what nobody knows has its own number.
    const named = clause[place - 1];
    if (piece.kind === "count" && isCounted(item) && named?.kind === "unknown" && named.text.length > 1) {
      item.unknown.pop();
      begin({ ...newItem(), unknown: [named.text] });
    }
    // 每块12个字 and 三个人的 count something else than the goods.
    const after = clause[place + 1];
    const isOther =
      after?.kind === "unknown" &&
      !namesAgain(item, after.text) &&
      after.at === piece.at + piece.text.length &&
      (isTaken(piece, item) || (item.words.length > 0 && after.text.startsWith("字")));
    if (piece.kind === "count" && isOther) {
      item.unknown.push(piece.text);
      continue;
    }
    // 一份报价 counts no goods.
    if (piece.kind === "number" && (item.figures.count || isOneNumbered(clause))) item.unknown.push(piece.text);
    else if (isFigure(piece) && !(next?.kind === "deed" && next.deed === "quote")) {
      const work = items.at(-2);
      // The next article's own figure stands before it: 2块KT板3盒名片.
      const isNamed = item.words.some((word) => !isMatter(word));
      if (next?.kind === "goods" && isNamed && item.figures.count && !isOfBook(piece, next.word)) begin(newItem());
      // 名片覆膜2盒 are two boxes, but 打印装订2本 two bindings.
      else if (item.words.some(isCraft) && work && !isCounted(work) && !isCopies(piece)) item = work;
      else if (isAcross(item.figures.length, piece)) {
        const { length } = item.figures;
        const isFirst = length?.kind === "length" && length.value < 1;
        Object.assign(item.figures, isFirst ? { width: length, length: piece } : { width: piece });
        continue;
      } else if (isTaken(piece, item)) begin(newItem(item));
      item.figures[slotOf(piece, item)] = piece;
      item.isForEach = isEach;
    }
  }
  // 文件打3份
  const isPrinted = clause.some((piece) => piece.kind === "deed" && /^[打印]$/.test(piece.text));
  const isBrought = (word: string) => isMatter(word) && !products.some((product) => fitOf(word, product) > 1);
  if (isPrinted && item.words.length > 0 && item.words.every(isBrought)) item.words.push("打印");
  item.isSizeAlone = clause.every(isA("size", "filler", "link"));
  if (clause.some(({ text }) => text === "其中")) item.isOfThem = "named";
  else if (clause.at(-1)?.text === "的") item.isOfThem = "maybe";
  return items;
}

const countOf = ({ figures: { count } }: Item) => (count?.kind === "count" ? count.value : 0);

/** Gives each item what is said of several. */
function share(items: readonly Item[]): void {
  for (const [place, item] of items.entries()) {
    const before = items.slice(0, place).reverse();
    // 名片和桌牌各10个; 一份彩色一份黑白，都是15页
    const isDone = (other: Item) => isCounted(other) && other.words.join() !== item.words.join();
    const end = before.findIndex(isDone);
    for (const other of item.isForEach ? before.slice(0, end < 0 ? undefined : end) : []) {
      for (const figure of Object.values(item.figures)) other.figures[slotOf(figure, other)] ??= figure;
      if (isPaperWork(other)) other.traits = { ...item.traits, ...other.traits };
    }
    // 一张KT板和两张名片，60×90cm
    const { size } = item.figures;
    if (item.isSizeAlone && size) for (const other of before) other.figures = { size, ...other.figures };
    if (item.sharedTraits) for (const other of before) other.traits = { ...item.sharedTraits, ...other.traits };
    // 大的小的各5个档案袋
    if (item.last?.words.length === 0) item.last.words = [...item.words];
    const { width } = item.last?.figures ?? {};
    if (width && !item.figures.size) item.figures = { width, ...item.figures };
    // A3彩打20张，黑白50张: on A3 as well.
    const { paper, colour, place: side } = item.last?.traits ?? {};
    item.traits = { ...(paper && { paper }), ...(colour && { colour }), ...(side && { place: side }), ...item.traits };
  }
  for (const item of items) {
    if (!item.words.some(isCraft) || Object.keys(item.figures).length > 0) continue;
    item.on = worksBefore(item, items).at(-1) ?? items.find(isWork);
  }
}

const isWork = ({ words, figures }: Item) => !words.some(isCraft) && Object.keys(figures).length > 0;
const worksBefore = (item: Item, items: readonly Item[]) => items.slice(0, items.indexOf(item)).filter(isWork);

/** Whether the item is no more than the number of those behind it: 做3块KT板，60×90两块，120×240一块. */
function isTotal(item: Item, items: readonly Item[]): boolean {
  const goesOn = ({ last }: Item): boolean => last !== undefined && (last === item || goesOn(last));
  const more = items.filter(goesOn);
  // KT板两块，60×90和120×240: one of each.
  if (more.length > 0 && countOf(item) === more.length + 1 && !more.some(isCounted)) delete item.figures.count;
  const isMeasured = ({ figures }: Item) => Boolean(figures.size ?? figures.length);
  const isBare = !isMeasured(item) && Object.keys(item.traits).length === 0;
  const areParts = more.length > 1 || (more.length > 0 && more.every(isMeasured));
  return isBare && areParts && countOf(item) === more.reduce((sum, each) => sum + countOf(each), 0);
}

const onlyCounts = ({ figures }: Item) => Object.keys(figures).every((slot) => slot === "count" || slot === "copies");

/** 10个桌牌，5个双面的: ten in all, so that five plain ones are left. */
function takeFromAll(item: Item): void {
  const { last, traits } = item;
  const [all, some] = [last?.figures.count, item.figures.count];
  const isNew = Object.keys(traits).some((trait) => !(trait in (last?.traits ?? {})));
  if (!last || !item.isOfThem || !isNew || !onlyCounts(item) || all?.kind !== "count" || some?.kind !== "count") return;
  if (all.unit !== some.unit || some.value >= all.value) return;
  item.figures = { ...last.figures, ...item.figures };
  last.figures.count = { ...all, value: all.value - some.value };
}

/** 先做10本 behind 40本台历 tells of the same again, and not of ten more. */
const isRepeated = (item: Item, items: readonly Item[], { last, traits, unknown } = item) =>
  last !== undefined &&
  items.includes(last) &&
  last.words.length > 0 &&
  isCounted(last) &&
  Object.keys(traits).length === 0 &&
  (unknown.length === 0 || item.isOfThem === "named") &&
  onlyCounts(item);

const isSilent = isA("filler", "link");

/** Everything that a sentence tells of, named or not. */
export function readItems(pieces: readonly Piece[], products: readonly Goods[] = []): WantedItem[] {
  const items: Item[] = [];
  for (const told of clausesOf(pieces)) {
    // 不要彩色 asks for none.
    const end = told.findIndex((piece) => piece.kind === "link" && piece.link === "not");
    const clause = told.slice(0, end < 0 ? undefined : end);
    // 名片不要
    const isDeclined = end >= 0 && told.slice(end + 1).every(isSilent);
    if (clause.length === 0 || isDeclined) continue;
    for (const item of readClause(clause, items.at(-1), products)) if (!items.includes(item)) items.push(item);
  }
  const told = items.filter((item) => !item.isGift && !isTotal(item, items));
  const parts = told.filter((item) => !isRepeated(item, told));
  parts.forEach(takeFromAll);
  share(parts);
  for (const { words, wording, figures } of parts) {
    const isOfCharacters = wording && words.some((word) => word.endsWith("字"));
    // 发光字“王记烧烤” are four.
    if (isOfCharacters) figures.count ??= { kind: "count", value: wording.length, unit: "个", text: wording, at: -1 };
  }
  return parts.flatMap((item) =>
    item.isForEach && item.on ? worksBefore(item, parts).map((on) => ({ ...item, on })) : item,
  );
}

/** What somebody can want made: a thing by its name, a print, a size, or so many of what nobody knows. */
export const isWanted = ({ words, traits, figures, unknown }: WantedItem) =>
  words.length > 0 ||
  "paper" in traits ||
  "colour" in traits ||
  "size" in figures ||
  (unknown.length > 0 && "count" in figures);
