import { isA, type Piece, type PieceOf, type Trait } from "../../core/reading/pieces";
import { fitOf, type Goods, wordsOf } from "../../core/reading/priceList";
import { isCraft, isMatter, isPrinting } from "../../core/reading/words";
import { isClose, isFigure } from "./clauses";
import { IS_MEMBER } from "./groups";
import { asSide, withWholeNames } from "./wholeNames";

// An order is told in phrases. Each names one thing at most, and tells one number, one size and one kind of it: whatever
// finds its place taken begins the next phrase.

export type Figure = PieceOf<"size" | "area" | "length" | "pages" | "count" | "number">;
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
  /** What one piece is to cost, or to cost less. */
  price?: PieceOf<"money" | "rate">;
  /** The work that this is done to, as often as that is made: 彩打20张，过塑. */
  on?: WantedItem;
  /** 其中5个 tells of some of those before them, and 5个双面的 may. */
  ofThem?: "其中" | "的";
  /** 每人一本 for 24 people; 0 where nobody has said how many they are. */
  times?: number;
  /** For how many groups it was counted: 每班多两个 may follow. */
  groups?: number;
  /** Numbers that are in others by now: 两面 behind 一面大一面小. */
  spent?: readonly Figure[];
  /** What its number was added up of: 2000＋3000. */
  sum?: string;
  /** 再印两百本 comes to what was told before. */
  isMore?: boolean;
}
export const NOTHING: WantedItem = { words: [], traits: {}, figures: {}, unknown: [] };

export interface Phrase extends WantedItem {
  /** What says that its number is for each of several groups: 每人一本. */
  per?: Piece;
  words: string[];
  traits: Partial<Record<Trait, string>>;
  figures: Partial<Record<Slot, Figure>>;
  unknown: string[];
  /** What it says behind 各 or 都 holds for those before it as well. */
  forEach?: Phrase;
  /** 每套A1 20张A2 15张: so many of each copy. */
  isOfCopy?: boolean;
  /** 甲方3个: what nobody knows stands before its number. */
  isForSomebody?: boolean;
  /** 各加一个 comes to each of those before it. */
  isExtra?: boolean;
  /** 都过塑 */
  isOfAll?: boolean;
  /** 打8份 prints them, whatever they are. */
  isPrinted?: boolean;
  /** 送两本台历 beside what is paid for. */
  isGift?: boolean;
  /** 蓝图，建施12张，结施9张: what it is stands before all that is counted of it. */
  isHeading?: boolean;
  /** The thing that it is another kind of: 60×90两块，80×120一块. */
  kindOf?: Phrase;
}

/** The words of an item as people write them. */
export const shown = ({ words, traits, unknown }: WantedItem) =>
  [traits.paper, traits.colour, ...(words.length > 0 ? words : unknown)].filter(Boolean).join("").toUpperCase();

export const newPhrase = (): Phrase => ({ words: [], traits: {}, figures: {}, unknown: [] });

/** 运费15 is sold beside the goods, and no price of theirs. */
export const isFee = ({ price }: Pick<WantedItem, "price">) => price?.kind === "money" && price.role === "fee";

export const isCopies = (piece: Figure | undefined) => piece?.kind === "count" && /[份本套册]/.test(piece.unit);
const isSheets = (piece: Figure | undefined) => piece?.kind === "count" && /[张页]/.test(piece.unit);
export const isCounted = ({ figures }: WantedItem) => figures.count !== undefined || figures.area !== undefined;

export const isPaperWork = ({ words, traits, figures: { count } }: WantedItem) =>
  "paper" in traits ||
  (count?.kind === "count" && count.unit === "页") ||
  "colour" in traits ||
  words.some((word) => isPrinting(word) || word.endsWith("图")) ||
  (words.length > 0 && words.every(isMatter));

/** 100张A4黑白 is a thing without a name. */
export const isPrintOrder = (phrase: WantedItem) => isPaperWork(phrase) && isCounted(phrase);

/** Where a figure belongs: "20张，3份" are three copies of 20 sheets. */
export function slotOf(piece: Figure, { figures }: WantedItem): Slot {
  // 高2.5米，长80米
  const isOther = (figure: Figure | undefined) => [figure, piece].every((each) => /[长宽高]/.test(each?.text ?? ""));
  if (piece.kind === "length") return piece.isWidth || (isOther(figures.length) && !figures.width) ? "width" : "length";
  if (piece.kind === "number") return "count";
  if (piece.kind !== "count") return piece.kind;
  if (piece.unit === "页" && figures.pages) return "pages";
  if (isCopies(piece) && isSheets(figures.count)) return "copies";
  return isSheets(piece) && isCopies(figures.count) ? "copies" : "count";
}

/** 水晶字，8个字: the same goods by their last character. */
const namesAgain = ({ words }: WantedItem, text: string) => words.some((word) => word.endsWith(text));

export const hasAny = (values: object) => Object.keys(values).length > 0;
export const countOf = ({ figures: { count } }: Phrase) => (count && "value" in count ? count.value : 0);
export const isNumber = ({ figures, traits }: Phrase) =>
  !hasAny(traits) && hasAny(figures) && Object.keys(figures).every((slot) => slot === "count" || slot === "copies");

/** Whether the phrase says nothing in the place of something else. 46张一式四份 has no pages any more. */
export const hasRoom = (item: Phrase, { traits, figures }: Pick<WantedItem, "traits" | "figures">) =>
  Object.entries({ ...traits, ...item.traits }).every(
    ([trait, value]) => (traits[trait as Trait] ?? value) === value,
  ) &&
  !(figures.pages && item.figures.copies) &&
  Object.values(figures).every((figure) => item.figures[slotOf(figure, item)] === undefined);

/** Gives the item what it does not say itself. */
export function complete(item: Phrase, { traits, figures }: WantedItem): void {
  item.traits = { ...item.traits, ...traits, ...item.traits };
  for (const figure of Object.values(figures)) item.figures[slotOf(figure, item)] ??= figure;
}

// --- one phrase

/** Words that lie between others without parting them: 80克纸的A4黑白. */
const isLoud = (piece: Piece) => !isA("filler", "link", "trait", "limit")(piece);

/** Whether the word goes on naming the thing, as 奖牌 does behind 木底 and 名片 behind 打印, and begins no other one. */
function isOneThing(phrase: Phrase, word: string, hasNumber: boolean, products: readonly Goods[]): boolean {
  const { words } = phrase;
  // 英语卷子45份数学卷子45份
  if (words.includes(word)) return !(isCounted(phrase) && hasNumber);
  if (isMatter(word)) return true;
  const isOneProduct = products.some((product) =>
    [...words, word].every((each) => wordsOf(product).words.some((name) => name.includes(each))),
  );
  // 封皮纸黑白装订 is one, and 名片覆膜 are two.
  if (isCraft(word)) return (words.length === 0 || isOneProduct) && !(isPaperWork(phrase) && isCounted(phrase));
  const isArticle = (each: string) =>
    !isPrinting(each) && products.some((product) => wordsOf(product).words[0]?.endsWith(each));
  // 跳绳3根 胸牌10个, 彩色5张名片2盒
  const hasName =
    words.length > 0 ||
    "colour" in phrase.traits ||
    (isArticle(word) && phrase.unknown.some((each) => each.length > 1));
  if (!isArticle(word) || !words.some(isArticle)) return !(hasName && isCounted(phrase) && hasNumber);
  return isOneProduct;
}

const MOST_ACROSS = 2;
/** 条幅70公分的15米, 8米70公分, 一米八的条幅15米: the short side is the width. */
function takeAcross(piece: Figure, { figures }: Phrase): boolean {
  const { length, width } = figures;
  if (length?.kind !== "length" || width || piece.kind !== "length") return false;
  const [short, long] = [Math.min(length.value, piece.value), Math.max(length.value, piece.value)];
  if (short >= MOST_ACROSS || long < 1 || short === long) return false;
  Object.assign(figures, length.value === short ? { width: length, length: piece } : { width: piece });
  return true;
}

/** 87页 3本 胶装: what is said of a book before it is bound. */
const isOfBook = (piece: Figure, next: string) => isCraft(next) && (piece.kind === "pages" || isCopies(piece));

/** 王芳两盒 and 水电的8张 tell for whom and for what, as a word does that nobody knows. */
const isStrange = isA("unknown", "colleague", "category");

/** Whether these words begin with something that is done to sheets, and with what it is done: 封皮纸装订. */
export function isCraftNext(rest: readonly Piece[]): boolean {
  const end = rest.findIndex((piece) => isFigure(piece) || isA("link", "money")(piece));
  const things = rest.slice(0, end < 0 ? undefined : end).filter(isA("goods"));
  return things.some(({ word }) => isCraft(word)) && !things.some(({ word }) => isPrinting(word));
}

/** Whether the place of the piece is taken, or it stands before the article that it counts: 2块KT板3盒名片. */
function beginsNext(piece: Piece, phrase: Phrase, rest: readonly Piece[], products: readonly Goods[]): boolean {
  if (isA("goods", "trait")(piece)) {
    // 装订6本 彩色打印24张, 打八本每本都要封皮纸黑白装订: what stands before a thing is said of it.
    const [next, ...further] = rest;
    // 论文四十页黑白封皮纸装订: of the pages, where nothing tells their colour yet.
    if (
      piece.kind === "trait" &&
      isPaperWork(phrase) &&
      isCounted(phrase) &&
      !phrase.traits[piece.trait] &&
      isCraftNext(rest)
    )
      return false;
    const isAhead = next && isA("goods", "trait")(next) && phrase.words.length > 0 && isCounted(phrase);
    if (isAhead && beginsNext(next, phrase, further, products)) return true;
    // 过塑10张 彩打5张
    const isColour = piece.kind === "trait" && piece.trait === "colour";
    if (isColour && next?.kind === "count" && phrase.words.length > 0 && isCounted(phrase)) return true;
    return piece.kind === "goods"
      ? !isOneThing(phrase, piece.word, rest.some(isFigure), products)
      : (phrase.traits[piece.trait] ?? piece.value) !== piece.value;
  }
  // 胸牌30个 挂绳30条: what nobody knows has its own number.
  // 红的要二百个白的要一百个
  const isKind = /^[男女红橙黄绿蓝紫粉白灰黑金银]$/.test(piece.text);
  const behind = isKind ? rest.find((each) => !isA("filler", "link", "deed")(each)) : rest[0];
  if (isStrange(piece)) return (isKind || piece.text.length > 1) && isCounted(phrase) && behind?.kind === "count";
  if (piece.kind === "money") return piece.role === "fee" && (phrase.words.length > 0 || isPrintOrder(phrase));
  if (!isFigure(piece)) return false;
  const next = rest.find(isLoud);
  const isNamed = phrase.words.some((word) => !isMatter(word));
  const isAhead = next?.kind === "goods" && isNamed && isCounted(phrase) && !isOfBook(piece, next.word);
  return isAhead || phrase.figures[slotOf(piece, phrase)] !== undefined;
}

/** 每块12个字, 三个人的 and 门牌 302 count something else than the goods. */
function countsOthers(piece: Figure, phrase: Phrase, before: Piece | undefined, next: Piece | undefined): boolean {
  const isTaken = phrase.figures[slotOf(piece, phrase)] !== undefined;
  if (piece.kind === "number") {
    // 李四做三盒; but 两面，一大一小
    const isName = before?.kind === "unknown" && before.text.length === 1 && isClose(before, piece);
    return isName || (isTaken && next?.kind !== "trait");
  }
  if (piece.kind !== "count" || next?.kind !== "unknown" || !isClose(piece, next) || namesAgain(phrase, next.text))
    return false;
  return isTaken;
}

/** 设计费50, 加急多收20; 锦旗多收30 tells not what for. */
const feeIn = (text: string) =>
  /[\u4e00-\u9fa5]{1,2}费/.exec(text.replace(/^[^费]*(?:[元块圆]钱?|的)/, ""))?.[0] ??
  (text.startsWith("加急") ? "加急费" : "加收费用");

function say(piece: Piece, phrase: Phrase): void {
  // 设计费50
  if (piece.kind === "money" && piece.role === "fee") phrase.words.push(feeIn(piece.text));
  // 二楼的海报3张，聘书5张; 答题卡A4 1200张，奖状100张
  const isNamed = piece.kind === "goods" || (piece.kind === "trait" && phrase.words.length === 0);
  if (isNamed && phrase.unknown.length > 0) phrase.isForSomebody = false;
  if (piece.kind === "goods" && !phrase.words.includes(piece.word)) phrase.words.push(piece.word);
  else if (piece.kind === "trait") {
    phrase.traits[piece.trait] = piece.value;
    // 彩打 names the work as well.
    if (/[打印]$/.test(piece.text) && phrase.words.length === 0) phrase.words.push("打印");
  } else if (piece.kind === "wording") phrase.wording = piece.value;
  else if (piece.kind === "money" && /price|each|fee/.test(piece.role)) phrase.price = piece;
  else if (isFigure(piece)) {
    phrase.isForSomebody ??= piece.kind === "count" && /^(?![带加配有])/.test(phrase.unknown[0] ?? "带");
    phrase.figures[slotOf(piece, phrase)] = piece;
  } else if (isStrange(piece) && !namesAgain(phrase, piece.text)) phrase.unknown.push(piece.text);
}

/** 图纸打3份, where the shop sells no 图纸: what is brought along is printed. */
const isBrought = (word: string, products: readonly Goods[]) =>
  isMatter(word) && !word.endsWith("图") && !products.some((product) => fitOf(word, product) > 1);

/** 把U盘里的论文打出来 orders no U盘, and 一份报价 counts nothing. */
function isBeside(piece: Piece, next: Piece | undefined): boolean {
  if (piece.kind === "goods") return /^(?:里|内(?![容页芯文]))/.test(next?.text ?? "");
  // 海报50张给我报个价 counts posters.
  return isFigure(piece) && "value" in piece && piece.value < 3 && next?.kind === "deed" && next.deed === "quote";
}

/** 60个工作证的卡套, and 台历的外盒20个: what belongs to a thing is another one. */
function isOwner(piece: Piece, place: number, all: readonly Piece[]): boolean {
  const [of, part, next] = all.slice(place + 1);
  return (
    piece.kind === "goods" &&
    of?.text === "的" &&
    part?.kind === "unknown" &&
    part.text.length > 1 &&
    (next ?? all[place - 1])?.kind === "count"
  );
}

/** `before`: what the clause before it says holds for each group, or of each copy, holds here as well. */
export function phrasesOf(
  clause: readonly Piece[],
  products: readonly Goods[],
  before: Pick<Phrase, "per" | "isOfCopy">,
): Phrase[] {
  const pieces = withWholeNames(clause)
    .filter((piece, place, all) => !isBeside(piece, all[place + 1]) && !isOwner(piece, place, all))
    .map((piece) => asSide(piece, clause, products));
  // 第1到10页彩打, 每本里有10页彩色
  const isOfPages = clause.some(
    (piece, place) =>
      piece.kind === "count" &&
      (/^[第前头最后]/.test(piece.text) || (piece.unit === "页" && clause[place - 1]?.text.endsWith("有"))),
  );
  // 名片10盒，有2盒下周才要
  const isPart = clause[0]?.text === "有" && clause[1]?.kind === "count";
  const ofThem =
    isOfPages || isPart ? "其中" : (["其中", "的"] as const).find((word) => clause.some(({ text }) => text === word));
  const isOfCopy =
    before.isOfCopy ||
    clause.some(({ kind, text }) => /^每[套份本册]/.test(text) || (kind === "filler" && /^一[套份]$/.test(text)));
  let { per } = before;
  const phrases: Phrase[] = [];
  let phrase = newPhrase();
  const begin = () => {
    phrase = { ...newPhrase(), ofThem, isOfCopy };
    if (per) phrase.per = per;
    phrases.push(phrase);
  };
  begin();
  // 一张KT板和两张名片，60×90cm
  let isForEach = clause.every(isA("size", "filler", "link"));
  for (const [place, piece] of pieces.entries()) {
    const [before, next] = [pieces[place - 1], pieces[place + 1]];
    isForEach ||= piece.kind === "link" && piece.link === "each";
    if (piece.kind === "link" && piece.link === "per") {
      per = piece;
      if (isCounted(phrase)) begin();
      phrase.per = piece;
    }
    // 送20个文件袋, 送他两本; but 有个病人要送锦旗
    const given = piece.text === "送" && before?.kind !== "deed" && pieces.slice(place + 1).find(isLoud);
    if (given && isA("goods", "count")(given)) {
      begin();
      phrase.isGift = true;
      phrase.price = { kind: "rate", value: 0, text: piece.text, at: piece.at };
    } else if (isFigure(piece) && countsOthers(piece, phrase, before, next)) phrase.unknown.push(piece.text);
    else if (!isFigure(piece) || !takeAcross(piece, phrase)) {
      if (beginsNext(piece, phrase, pieces.slice(place + 1), products)) begin();
      // 胸牌，学生90个，带队老师5个; 老师一本自己一本
      if (
        isFigure(piece) &&
        before?.kind === "filler" &&
        (IS_MEMBER.test(before.text) || /^自[己个]/.test(before.text))
      )
        phrase.isForSomebody = true;
      say(piece, phrase);
      if (!isForEach) continue;
      phrase.forEach ??= newPhrase();
      say(piece, phrase.forEach);
    }
  }
  if (clause.some(({ text }) => /^各.?[多加]$/.test(text))) for (const each of phrases) each.isExtra = true;
  if (clause.some(({ text }) => /^[全也]?都$|^全部?$/.test(text))) for (const each of phrases) each.isOfAll = true;
  const { text: made } = clause.find((piece) => piece.kind === "deed" && /^[打印晒]$/.test(piece.text)) ?? {};
  for (const each of made ? phrases : []) {
    const { words, traits } = each;
    each.isPrinted = made !== "晒" && isCopies(each.figures.count);
    if (words.length === 0 && !traits.paper) continue;
    // 施工图晒6套, 晒五张A0
    if (made === "晒" && words.every(isMatter)) words.push("蓝图");
    else if (words.length > 0 && words.every((word) => isBrought(word, products))) words.push("打印");
  }
  return phrases;
}
