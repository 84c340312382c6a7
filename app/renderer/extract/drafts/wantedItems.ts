import { isA, type Piece, type PieceOf, type Trait } from "../../core/reading/pieces";
import { type Goods, isMaterial } from "../../core/reading/priceList";
import { alsoCalled, isCraft, isMatter, isPrinting } from "../../core/reading/words";
import {
  isCopies,
  isCounted,
  isFigure,
  isPaperWork,
  newPhrase,
  type Phrase,
  phrasesOf,
  slotOf,
  type WantedItem,
} from "./phrases";

// What a sentence orders, thing by thing, each with the figures that are its own.

const isLink = (piece: Piece, ...links: PieceOf<"link">["link"][]) =>
  piece.kind === "link" && links.includes(piece.link);

/** The clauses of a sentence, as its marks and 和 part them. */
export function clausesOf(pieces: readonly Piece[]): Piece[][] {
  const clauses: Piece[][] = [[]];
  for (const piece of pieces) {
    if (isLink(piece, "next", "more", "instead")) clauses.push([]);
    else if (piece.kind !== "blank") clauses.at(-1)?.push(piece);
  }
  return clauses.filter(({ length }) => length > 0);
}

/** The clause without what is not wanted: 不要彩色, 名片不要. In 不装订 3份 the copies are. */
export function withoutDeclined(clause: readonly Piece[]): readonly Piece[] {
  const at = clause.findIndex((piece) => isLink(piece, "not"));
  if (at < 0) return clause;
  const rest = clause.slice(at + 1);
  if (rest.every(isA("filler", "link"))) return [];
  const end = rest.findIndex((piece, place) => place > 0 && isFigure(piece));
  const isCraftOnly = rest.slice(0, Math.max(0, end)).every((piece) => piece.kind !== "goods" || isCraft(piece.word));
  return [...clause.slice(0, at), ...(end > 0 && isCraftOnly ? rest.slice(end) : [])];
}

interface Item extends Phrase {
  /** The thing that it is another kind of: 60×90两块，80×120一块. */
  kindOf?: Item;
  /** 再印两百本 comes to what was told before. */
  isMore?: boolean;
  /** What takes something back before it: 说错了. */
  instead?: string;
}

const hasAny = (values: object) => Object.keys(values).length > 0;
const countOf = ({ figures: { count } }: Item) => (count && "value" in count ? count.value : 0);
const isNumber = ({ figures, traits }: Item) =>
  !hasAny(traits) && hasAny(figures) && Object.keys(figures).every((slot) => slot === "count" || slot === "copies");

/** Whether the phrase says nothing in the place of something else. */
const hasRoom = (item: Item, { traits, figures }: Pick<WantedItem, "traits" | "figures">) =>
  Object.entries({ ...traits, ...item.traits }).every(
    ([trait, value]) => (traits[trait as Trait] ?? value) === value,
  ) && Object.values(figures).every((figure) => item.figures[slotOf(figure, item)] === undefined);

/** Gives the item what it does not say itself. */
function complete(item: Item, { traits, figures }: WantedItem): void {
  item.traits = { ...item.traits, ...traits, ...item.traits };
  for (const figure of Object.values(figures)) item.figures[slotOf(figure, item)] ??= figure;
}

function addTo(item: Item, phrase: Item): void {
  const { words, traits: _, figures: _figures, unknown, ofThem = item.ofThem, ...more } = phrase;
  complete(item, phrase);
  item.words.push(...words.filter((word) => !item.words.includes(word)));
  item.unknown.push(...unknown);
  Object.assign(item, { ...more, ofThem, isMore: item.isMore });
}

/** 5张A3的 behind 20张海报, but not 一张1.2×2.4米的 behind two of 60×90. */
function isSomeOf({ figures: { count, ...others }, traits, ofThem }: Item, last: Item): boolean {
  const all = last.figures.count;
  if (!ofThem || count?.kind !== "count" || all?.kind !== "count") return false;
  return count.unit === all.unit && count.value < all.value && hasRoom(last, { traits, figures: others });
}

/** Whether the phrase names a thing of its own, and tells no more of the last one. */
function namesThing(phrase: Item, last: Item, products: readonly Goods[]): boolean {
  const { words, traits, figures, unknown, isMore } = phrase;
  if (words.length === 0) {
    const isPrint = "paper" in traits || "colour" in traits;
    if (isSomeOf(phrase, last)) return false;
    if (isPrint) return hasAny(figures) && !isPaperWork(last);
    // 胸牌加绳子80个 are as many badges.
    return hasAny(figures) && unknown.some((word) => word.length > 1) && !(isMore && !hasAny(last.figures));
  }
  // 工牌做15个，就是那种胸牌
  const isSameThing = (word: string) => last.words.some((each) => alsoCalled(each).includes(word));
  if (!hasAny(figures) && words.every(isSameThing)) return false;
  // 过塑5张A4的，10张身份证大小的
  if (last.words.some(isCraft) && words.every(isMatter)) return false;
  if (words.some(isCraft)) return true;
  // 席卡20个，双面打印
  if (words.every(isPrinting) && !hasAny(figures) && hasAny(last.figures)) return false;
  // 宣传单5000张，157克铜版纸 tells what they are printed on, and 图纸A2的打五套，白图 which drawings.
  const isMaterialOnly = words.every((word) => isMaterial(word, products));
  return hasAny(figures) || !(isMaterialOnly || last.words.every(isMatter));
}

/** What another kind of a thing has in common with it. */
function kindOf(last: Item, phrase: Item): Item {
  // 大的小的各5个档案袋
  if (last.words.length === 0)
    Object.assign(last, { words: [...phrase.words], traits: { ...phrase.traits, ...last.traits } });
  const { paper, colour, place } = last.traits;
  const copies = phrase.isOfCopy ? Object.values(last.figures).find(isCopies) : undefined;
  if (copies) phrase.figures[slotOf(copies, phrase)] ??= copies;
  return {
    ...phrase,
    words: phrase.words.some((word) => !isMatter(word)) ? phrase.words : [...last.words],
    traits: { ...(paper && { paper }), ...(colour && { colour }), ...(place && { place }), ...phrase.traits },
    kindOf: last.kindOf ?? last,
  };
}

/** 名片5盒，海报和台历各10: those before the last one have it, too, up to one with a number of its own. */
function shareOut(items: readonly Item[], forEach: Phrase | undefined): void {
  if (!forEach) return;
  for (const item of items.slice(0, -1).reverse()) {
    if (!hasRoom(item, forEach)) return;
    complete(item, forEach);
    // 结构图22张 建筑图31张 都是A1蓝图
    if (item.words.length > 0 && item.words.every(isMatter) && !forEach.words.some(isCraft))
      item.words.push(...forEach.words);
  }
}

function papersAtEnd(items: readonly Item[]): readonly Item[] {
  const others = [...items].reverse().findIndex((item) => !isPaperWork(item));
  return others < 0 ? items : items.slice(items.length - others);
}

/** Puts the phrase in the place of what it corrects: 100张，哦不对，150张; 名片3盒，说错了，胸牌3个. */
function correct(items: Item[], { instead = "", words, traits, figures, unknown }: Item): boolean {
  const names = (item: Item, word: string) => item.words.some((each) => each.endsWith(word));
  const isGone = (item: Item) => item.words.some((word) => instead.includes(word));
  const isNamed = (item: Item) => words.some((word) => names(item, word));
  const wrong = items.find(isGone) ?? [...items].reverse().find(isNamed) ?? items.at(-1);
  if (!wrong) return false;
  wrong.takenBack = [...wrong.words, ...Object.values(wrong.figures).map(({ text }) => text)];
  // 胸牌不要了，光弄证书 leaves what was said of the others.
  const isLeft = words.length === 0 || items.some((item) => item !== wrong && isNamed(item));
  if (isGone(wrong) && isLeft && !hasAny(figures) && !hasAny(traits)) {
    Object.assign(wrong, { words: [], traits: {}, figures: {}, unknown: [] });
    return true;
  }
  const isPrint = isPaperWork({ words, traits, figures, unknown }) && !isPaperWork(wrong);
  const isOther = isPrint || (words.length > 0 && !isNamed(wrong));
  if (isOther) Object.assign(wrong, { words, traits: {}, unknown });
  // 10个胸牌，不对，是桌牌 are as many.
  if (isOther && hasAny(figures)) wrong.figures = {};
  for (const figure of Object.values(figures)) wrong.figures[slotOf(figure, wrong)] = figure;
  Object.assign(wrong.traits, traits);
  return true;
}

/** The phrases as things: what names none tells more of the last one, or of another kind of it. */
function itemsOf(phrases: readonly Item[], products: readonly Goods[]): Item[] {
  const items: Item[] = [];
  for (const phrase of phrases) {
    if (phrase.instead !== undefined && correct(items, phrase)) continue;
    const last = items.at(-1);
    // 门牌101到112，一间一块: so many are told by now.
    if (phrase.times === 0 && last && countOf(last) > 1 && isNumber(phrase)) {
      last.spent = Object.values(phrase.figures);
      continue;
    }
    // 黑白A4十二张，再过塑两张 are two things.
    const isOther =
      last &&
      phrase.words.some(isCraft) &&
      isPaperWork(last) &&
      hasAny(last.figures) &&
      (last.words.length === 0 || isCounted(phrase));
    const isNameless = last && !isOther && last.words.length + last.unknown.length === 0;
    if (!last || phrase.isGift || (!isNameless && namesThing(phrase, last, products))) items.push(phrase);
    else if (hasRoom(last, phrase) && !isPageKind(phrase)) addTo(last, phrase);
    else items.push(kindOf(last, phrase));
    // 蓝图和白图各一套，每套18张; 英语卷子45份数学卷子45份，每份2张
    const isPaper = phrase.isOfCopy && last && isPaperWork(last);
    const isOfAll = (last?.forEach || isPaper) && items.at(-1) === last && !phrase.forEach;
    if (isOfAll) shareOut(isPaper ? papersAtEnd(items) : items, { ...phrase, traits: {} });
    else shareOut(items, phrase.forEach);
  }
  return items;
}

/** 先做10本 behind 40本台历 tells of the same again, and 加20块 behind 50个胸牌 of money. */
function isAgain(kind: Item, { figures: { count } }: Item): boolean {
  const told = kind.figures.count;
  const isMoney = told?.kind === "count" && told.unit === "块" && count?.kind === "count" && count.unit !== "块";
  return isNumber(kind) && (kind.unknown.length === 0 || kind.ofThem !== undefined) && (!kind.isMore || isMoney);
}

/** 条幅3条，一条5米 and 一条5米，做3条: the number of all, and how long each is. */
function isOfEach(one: Item, all: Item): boolean {
  const { count, ...figures } = one.figures;
  const isWhole = isNumber(all) && all.figures.count?.kind === "count" && countOf(all) > 1;
  return isWhole && countOf(one) === 1 && one.ofThem !== "其中" && hasAny(figures) && hasRoom(all, { ...one, figures });
}

/** 其中彩色20页: some of the pages are of another kind. */
const isPageKind = ({ ofThem, traits, figures: { count } }: Item) =>
  ofThem === "其中" && hasAny(traits) && count?.kind === "count" && count.unit === "页";

/** 一本180页，其中彩色20页: those pages are taken from the others, and as many copies are made of them. */
function partPages(item: Item, kind: Item): void {
  const slot = (["pages", "count", "copies"] as const).find((each) => {
    const figure = item.figures[each];
    return figure?.kind === "pages" || (figure?.kind === "count" && /[页张]/.test(figure.unit));
  });
  const all = slot && item.figures[slot];
  if (!slot || !all || !("value" in all) || all.value <= countOf(kind)) return;
  item.figures[slot] = { ...all, value: all.value - countOf(kind) };
  const copies = Object.values(item.figures).find(isCopies);
  if (copies) kind.figures[slotOf(copies, kind)] ??= copies;
  if (kind.traits.colour === "彩色") item.traits.colour ??= "黑白";
}

/** What a thing and its kinds say together of their number. */
function settleKinds(item: Item, all: readonly Item[]): readonly Item[] {
  const { count } = item.figures;
  const [first, second] = all;
  if (first?.figures.count && count && !second && !first.isMore) {
    const isFirstWhole = isOfEach(item, first);
    if (isFirstWhole || isOfEach(first, item)) {
      const [whole, spent] = isFirstWhole ? [first.figures.count, count] : [count, first.figures.count];
      addTo(item, first);
      return [{ ...item, figures: { ...item.figures, count: whole }, spent: [spent] }];
    }
  }
  for (const kind of all.filter(isPageKind)) partPages(item, kind);
  const told = all.filter((kind) => !isAgain(kind, item));
  const { width } = item.figures;
  for (const { figures } of told) if (width && !figures.size) figures.width ??= width;
  const kinds = told.filter(({ isMore }) => !isMore);
  const [only, other] = kinds;
  if (!only || count?.kind !== "count") return [item, ...told];
  const sum = kinds.reduce((total, kind) => total + countOf(kind), 0);
  // 做3块KT板，60×90两块，120×240一块 are three in all.
  if ((isNumber(item) || other) && sum === count.value) return told.map((kind) => ({ ...kind, spent: [count] }));
  // KT板两块，60×90和120×240 are one of each.
  const each = Math.max(...kinds.map((kind) => (kind.forEach ? countOf(kind) : 0))) || 1;
  if (count.value === each * (kinds.length + 1) && kinds.every((kind) => kind.forEach || !isCounted(kind)))
    item.figures.count = { ...count, value: each };
  // 10个桌牌，5个双面的 leave five plain ones.
  else if (!other && isSomeOf(only, item)) {
    complete(only, { ...item, traits: {} });
    item.figures.count = { ...count, value: count.value - sum };
  }
  return [item, ...told];
}

/** 46页黑白，4页彩色，打2份: so many of the whole; but 三本，分别80页、120页、150页 are one of each. */
function shareCopies(items: readonly Item[]): void {
  const isOfPages = ({ figures: { count, pages, copies } }: Item) =>
    pages !== undefined || (count?.kind === "count" && count.unit === "页" && copies === undefined);
  const works = items.filter(isPaperWork);
  const slotIn = ({ figures }: Item) => (["count", "copies"] as const).find((slot) => isCopies(figures[slot]));
  const [whole, other] = works.filter((item) => slotIn(item) && Object.keys(item.figures).length > 1);
  const slot = whole && slotIn(whole);
  const copies = slot && whole.figures[slot];
  const parts = works.filter((item) => item !== whole && isOfPages(item));
  if (!copies || other || parts.length === 0) return;
  const isOneKind = parts.every(({ traits }) => traits.colour === whole.traits.colour);
  if (isOneKind && "value" in copies && copies.value === parts.length + 1) {
    whole.spent = [copies];
    delete whole.figures[slot];
  } else for (const part of parts) part.figures[slotOf(copies, part)] ??= copies;
}

/** 打印装订3本，每本100页: so many are printed of each page, whether that is said of the prints or of their binding. */
function sharePages(items: readonly Item[]): void {
  const binding = items.find(({ words, figures }) => words.some(isCraft) && isCopies(figures.count));
  const all = items.filter((item) => !item.words.some(isCraft) && isPaperWork(item) && !item.figures.count);
  const prints = all.find(({ figures }) => figures.pages) ?? all[0];
  const pages = prints?.figures.pages ?? binding?.figures.pages;
  if (!binding || !prints || !pages) return;
  prints.figures = { ...prints.figures, pages, count: binding.figures.count };
  binding.figures.pages = pages;
}

/** What is done to things, such as 覆膜, with those things. */
function settleCrafts(items: readonly Item[]): readonly Item[] {
  shareCopies(items);
  sharePages(items);
  const isWork = ({ words, figures }: Item) => !words.some(isCraft) && hasAny(figures);
  return items.flatMap((item, place) => {
    if (!item.words.some(isCraft)) return item;
    const before = items.slice(0, place);
    // 名片覆膜2盒 are two boxes, but 打印装订2本 two bindings.
    const last = before.at(-1);
    if (last && !isCounted(last) && !last.words.some(isCraft) && isCounted(item) && !isCopies(item.figures.count)) {
      complete(last, item);
      item.figures = {};
    }
    if (hasAny(item.figures)) return item;
    const works = before.filter(isWork);
    if (item.forEach) return works.map((on) => ({ ...item, on }));
    return { ...item, on: works.at(-1) ?? items.find(isWork) };
  });
}

/** 名片3盒，王总2盒李总1盒: for whom they are. 桌牌 甲方3个 监理1个 are four. */
function withoutShares(items: readonly Item[]): readonly Item[] {
  const unitOf = ({ figures: { count } }: Item) => (count?.kind === "count" ? count.unit : "");
  const place = items.findIndex((item, at) => {
    const shares = items.slice(at + 1);
    const isShare = (each: Item) => each.unknown.length > 0 && isNumber(each) && unitOf(each) === unitOf(item);
    const sum = shares.reduce((total, share) => total + countOf(share), 0);
    const isFirst = [item, ...shares].every(({ isForSomebody }) => isForSomebody);
    const isWhole = shares.length > 1 && sum === countOf(item);
    return (
      (item.words.length > 0 || isPaperWork(item)) && shares.length > 0 && shares.every(isShare) && (isWhole || isFirst)
    );
  });
  const all = items[place];
  const { count } = all?.figures ?? {};
  if (!all || count?.kind !== "count") return items;
  const shares = items.slice(place + 1);
  const spent = shares.flatMap((share) => share.figures.count ?? []);
  const sum = shares.reduce((total, share) => total + countOf(share), 0);
  const value = sum === count.value && shares.length > 1 ? sum : count.value + sum;
  return [
    ...items.slice(0, place),
    {
      ...all,
      figures: { ...all.figures, count: { ...count, value } },
      unknown: [...all.unknown, ...shares.flatMap(({ unknown }) => unknown)],
      spent,
    },
  ];
}

/** 大班30人小班25人 are 55, and 8个班，每班30人 are 240. */
function groupsIn(pieces: readonly Piece[]): number {
  const sums = new Map<string, number>();
  for (const { value, of } of pieces.filter(isA("groups"))) sums.set(of, (sums.get(of) ?? 0) + value);
  return [...sums.values()].reduce((product, sum) => product * sum, 1);
}

/** Everything that a sentence tells of, named or not. */
export function readItems(pieces: readonly Piece[], products: readonly Goods[] = []): readonly WantedItem[] {
  const groups = groupsIn(pieces);
  let [end, isPer] = [0, false];
  const phrases = clausesOf(pieces).flatMap((clause): Item[] => {
    const start = clause[0]?.at ?? 0;
    const before = pieces.filter(({ at }) => at >= end && at < start);
    end = (clause.at(-1)?.at ?? 0) + 1;
    const told = withoutDeclined(clause);
    // 每人一本证书和一个胸牌
    isPer &&= !before.some(({ text }) => /[,。;\n]/.test(text));
    const read = told.length > 0 ? phrasesOf(told, products, isPer) : [];
    isPer = read.at(-1)?.isPer === true;
    return read.map((phrase) => ({
      ...phrase,
      isMore: before.some((piece) => isLink(piece, "more")),
      instead: before.find((piece) => isLink(piece, "instead"))?.text,
      ...(phrase.isPer && { times: groups > 1 ? groups : 0 }),
    }));
  });
  const slip = pieces.filter((piece) => isLink(piece, "instead")).at(-1);
  if (slip && slip.at >= end) phrases.push({ ...newPhrase(), instead: slip.text });
  const all = withoutShares(itemsOf(phrases, products).filter(({ isGift }) => !isGift));
  const kindsOf = (item: Item) => all.filter((each) => each.kindOf === item);
  const items = settleCrafts(all.flatMap((item) => (item.kindOf ? [] : settleKinds(item, kindsOf(item)))));
  for (const { words, wording, figures, forEach, unknown } of items) {
    // 门牌 经理室 财务室 各一块 are as many as are named.
    const { count } = figures;
    const isOfNames = words.length > 0 && unknown.length > 1 && forEach?.figures.count === count;
    if (isOfNames && count?.kind === "count") figures.count = { ...count, value: count.value * unknown.length };
    const isOfCharacters = wording && words.some((word) => word.endsWith("字"));
    // 发光字“王记烧烤” are four.
    if (isOfCharacters) figures.count ??= { kind: "count", value: wording.length, unit: "个", text: wording, at: -1 };
  }
  return items;
}

/** What somebody can want made: a thing by its name, a print, a size, or so many of what nobody knows. */
export const isWanted = ({ words, traits, figures, unknown }: WantedItem) =>
  words.length > 0 ||
  "paper" in traits ||
  "colour" in traits ||
  "size" in figures ||
  (unknown.length > 0 && Object.keys(figures).length > 0);
