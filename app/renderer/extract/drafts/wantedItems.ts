import { isA, type Piece, type Trait } from "../../core/reading/pieces";
import { fitOf, type Goods, isMaterial, wordsOf } from "../../core/reading/priceList";
import { alsoCalled, isCraft, isMatter, isPrinting } from "../../core/reading/words";
import { clausesOf, isClose, isFigure, isLink, withoutDeclined } from "./clauses";
import { groupsFor, withoutGroups } from "./groups";
import { areSheets, isPageKind, papersAtEnd, partPages, settleCrafts } from "./paperWork";
import {
  complete,
  countOf,
  type Figure,
  hasAny,
  hasRoom,
  isCopies,
  isCounted,
  isCraftNext,
  isFee,
  isNumber,
  isPaperWork,
  isPrintOrder,
  newPhrase,
  type Phrase,
  phrasesOf,
  slotOf,
  type WantedItem,
} from "./phrases";

// What a sentence orders, thing by thing, each with the figures that are its own.

function addTo(item: Phrase, phrase: Phrase): void {
  const { words, traits: _, figures: _figures, unknown, ofThem = item.ofThem, ...more } = phrase;
  // 30个，每个加一根挂绳: what is counted already is no more of it.
  if (isCounted(item) && more.times !== 1) more.times = item.times;
  complete(item, phrase);
  item.words.push(...words.filter((word) => !item.words.includes(word)));
  item.unknown.push(...unknown);
  Object.assign(item, { ...more, ofThem, isMore: item.isMore });
}

/** 5张A3的 behind 20张海报, but not 一张1.2×2.4米的 behind two of 60×90. */
function isSomeOf({ figures: { count, ...others }, traits, ofThem }: Phrase, last: Phrase): boolean {
  const all = last.figures.count;
  if (!ofThem || count?.kind !== "count" || all?.kind !== "count") return false;
  return count.unit === all.unit && count.value < all.value && hasRoom(last, { traits, figures: others });
}

const unitOf = ({ figures: { count } }: Phrase) => (count?.kind === "count" ? count.unit : "");
/** 两支笔, 一瓶水, 两包A4纸 and 两包复印纸 are sold as they are. */
const isReadyMade = (phrase: Phrase) =>
  (phrase.words.length > 0 || phrase.unknown.length > 0 || "paper" in phrase.traits) &&
  /[支瓶包箱盒袋根把只桶卷个]/.test(unitOf(phrase));

/** Prints and what lies on the shelf have nothing in common: 三张彩色A4，两支笔. */
const isApart = (last: Phrase, phrase: Phrase) =>
  unitOf(last) !== unitOf(phrase) &&
  [last, phrase].some(isReadyMade) &&
  [last, phrase].every(
    (each) => unitOf(each) && each.words.length + each.unknown.length + Object.keys(each.traits).length > 0,
  );

/** 50本装订，每本80张A4黑白: the sheets are printed as often as they are bound. */
const isInsideBinding = ({ isOfCopy, traits, words }: Phrase, last: Phrase) =>
  isOfCopy === true && words.every(isPrinting) && "colour" in traits && last.words.some((word) => /[订装]/.test(word));

/** Whether the phrase names a thing of its own, and tells no more of the last one. */
function namesThing(phrase: Phrase, last: Phrase, products: readonly Goods[]): boolean {
  const { words, traits, figures, unknown, isMore } = phrase;
  // 10个牌子，送去运费20
  if (isFee(phrase)) return true;
  // 标书4本，每本150张A4黑白打印
  const isOfCopies = phrase.isOfCopy && Object.values(last.figures).some(isCopies) && !isInsideBinding(phrase, last);
  if (isOfCopies && isPaperWork(phrase) && !words.some(isCraft)) return false;
  // 课件36页，第1到10页彩打
  if (isPageKind(phrase) && isPaperWork(last) && words.every(isPrinting)) return false;
  if (words.length === 0) {
    // 讲义一份12页，班上48个娃儿一人一份
    if (phrase.per && phrase.times === 1 && !isCounted(last) && hasRoom(last, phrase)) return false;
    const isPrint = "paper" in traits || "colour" in traits;
    if (isSomeOf(phrase, last)) return false;
    // 过塑，A3的4张，A4的9张
    const isPart = phrase.ofThem === "的" || figures.count?.text === "一半";
    const isOfCraft = last.words.some(isCraft) && isPart && !("colour" in traits);
    // 扫描，A4 20张
    const isOpen = !("colour" in traits) && !hasAny(last.figures) && hasRoom(last, phrase);
    if (isPrint) return hasAny(figures) && !isPaperWork(last) && !isOfCraft && !isOpen;
    // A2蓝图，建施12张，结施9张 names the drawings, and 户外KT板，整板2.4×1.2米 the board.
    if (
      ((last.kindOf ?? last).isHeading && areSheets(phrase)) ||
      (figures.size && !hasAny(last.figures) && hasRoom(last, phrase))
    )
      return false;
    // 胸牌加绳子80个 are as many badges.
    return hasAny(figures) && unknown.some((word) => word.length > 1 || isMore) && !(isMore && !hasAny(last.figures));
  }
  // 工牌做15个，就是那种胸牌
  const isSameThing = (word: string) =>
    last.words.some((each) => alsoCalled(each).includes(word) || (each !== word && each.endsWith(word)));
  if (!hasAny(figures) && words.every((word) => last.words.includes(word) || isSameThing(word))) return false;
  // 过塑5张A4的，10张身份证大小的
  if (last.words.some(isCraft) && words.every(isMatter)) return false;
  // 每人一份材料，材料12页
  const isSheets = figures.count?.kind === "count" && figures.count.unit === "页" && isCopies(last.figures.count);
  if (isSheets && String(words) === String(last.words) && hasRoom(last, phrase)) return false;
  // 门牌，亚克力的, and 装订，论文，封皮纸的
  const isIn = (product: Goods) =>
    [...last.words.filter((word) => !isMatter(word)), ...words].every((word) =>
      wordsOf(product).words.some((name) => name.includes(word)),
    );
  const isDescribed = !isCounted(last) || (phrase.ofThem === "的" && !hasAny(figures));
  if (!(hasAny(figures) && hasAny(last.figures)) && isDescribed && products.some(isIn)) return false;
  // 横幅3条，横幅每条8米; 标书装订，每本150张，装订三本
  const isOpenCount = !figures.count || (last.figures.pages && !isCounted(last));
  const isAgain = words.every((word) => last.words.includes(word)) && isOpenCount && hasAny(figures);
  if (isAgain && hasRoom(last, phrase)) return false;
  // 竣工图，A1蓝图88张
  if (last.words.length > 0 && last.words.every(isMatter) && !hasAny(last.figures) && isPaperWork(phrase)) return false;
  // 晒A1的蓝图，底图是12张: what is brought along has so many sheets.
  const isBrought = words.every(isMatter) && !last.words.every(isMatter);
  if (isBrought && isPaperWork(last) && !hasAny(last.figures) && !last.words.some(isCraft)) return false;
  if (words.some(isCraft)) return true;
  // 席卡20个，双面打印; 论文42页，打印两份
  const isManner = words.every(isPrinting) && Object.values(figures).every(isCopies);
  if (isManner && hasAny(last.figures) && hasRoom(last, phrase)) return false;
  // 宣传单5000张，157克铜版纸 tells what they are printed on, and 图纸A2的打五套，白图 which drawings.
  const isMaterialOnly = words.every((word) => isMaterial(word, products));
  return hasAny(figures) || !(isMaterialOnly || last.words.every(isMatter));
}

/** What another kind of a thing has in common with it. */
function kindOf(last: Phrase, phrase: Phrase): Phrase {
  // 大的小的各5个档案袋
  if (last.words.length === 0 && phrase.words.length > 0)
    Object.assign(last, { words: [...phrase.words], traits: { ...phrase.traits, ...last.traits } });
  const { paper, colour, place, sides } = last.traits;
  const copies = phrase.isOfCopy ? Object.values(last.figures).find(isCopies) : undefined;
  if (copies) phrase.figures[slotOf(copies, phrase)] ??= copies;
  return {
    ...phrase,
    // 过塑身份证5张、户口本3张
    words: phrase.words.some((word) => !isMatter(word))
      ? phrase.words
      : [...last.words.filter((word) => phrase.words.length === 0 || !isMatter(word)), ...phrase.words],
    traits: {
      ...(paper && { paper }),
      ...(colour && { colour }),
      ...(place && { place }),
      ...(sides && isPageKind(phrase) && { sides }),
      ...phrase.traits,
    },
    kindOf: last.kindOf ?? last,
  };
}

/** 名片5盒，海报和台历各10: those before the last one have it, too, up to one with a number of its own. */
function shareOut(items: readonly Phrase[], forEach: Phrase | undefined): void {
  if (!forEach) return;
  for (const item of items.slice(0, -1).reverse()) {
    // 毕业证学位证各过塑一张 prints neither.
    const isBrought = item.words.length > 0 && item.words.every(isMatter) && forEach.words.some(isCraft);
    if (!hasRoom(item, forEach) || isBrought) return;
    complete(item, forEach);
    // 结构图22张 建筑图31张 都是A1蓝图
    const isOnPaper = item.words.length > 0 || "paper" in item.traits;
    if (isOnPaper && item.words.every(isMatter) && !forEach.words.some(isCraft)) item.words.push(...forEach.words);
  }
}

/** A3两张，A4五张，彩色, or 晒蓝图: how all of them are printed. */
const isManner = ({ words, figures, unknown, traits: { colour, sides, ...others } }: Phrase) =>
  (colour ?? sides ?? words[0]) !== undefined &&
  !hasAny(others) &&
  !hasAny(figures) &&
  unknown.length === 0 &&
  words.every((word) => /^(?:[蓝白]图|打印)$/.test(word));

/** 晒一套图，A1 23张，A2 8张，要三套: one set is how they come. */
function withoutOneSet(papers: readonly Phrase[], one: string): void {
  for (const item of papers) {
    const { count, copies, ...others } = item.figures;
    const told = [count, copies].filter((figure) => figure !== undefined);
    const [sheets, more] = told.filter(({ text }) => text !== one);
    if (told.length === 2 && sheets && !more) {
      item.figures = { ...others, count: sheets };
      item.spent = told;
    }
  }
}

/** 画册20本，骑马钉，单价18 is said of what was counted. */
const isPrice = ({ price, words, figures, traits }: Phrase) =>
  price !== undefined && words.length === 0 && !hasAny({ ...figures, ...traits });

/** So many sheets in a colour or on both sides, which nobody names. */
const isPrint = (phrase: Phrase) =>
  phrase.words.length === 0 && ("colour" in phrase.traits || "sides" in phrase.traits) && isCounted(phrase);
const isArticle = (word: string) => !isMatter(word) && !isPrinting(word) && !isCraft(word);

/** 做个 tells a number only where nothing else does. */
const isUnsaid = (count: Phrase["figures"]["count"]) => count?.kind === "count" && count.text === count.unit;

/** 6米，六米 and 500张，五百张: one number in figures and in words. */
const isInOtherWords = (one: Piece, other: Piece) =>
  /\d/.test(one.text) !== /\d/.test(other.text) &&
  JSON.stringify({ ...one, text: "", at: 0 }) === JSON.stringify({ ...other, text: "", at: 0 });

/** 一人一个 for 30 people is another number than for two. */
const isSameFigure = (one: Figure, other: Figure) =>
  one.text === other.text && ("value" in one && one.value) === ("value" in other && other.value);

/** 6米的写开业大吉 behind 一条6米一条9米, and 名片按25 behind 名片3盒，海报2张. */
function isToldAgain(
  item: Phrase,
  { words, figures, traits, unknown, isMore, wording, price, isForSomebody }: Phrase,
): boolean {
  const isSaid = (figure: Figure) => Object.values(item.figures).some((each) => isSameFigure(each, figure));
  // 手提袋一百个，宣传单一百张，算一百套
  if (
    unknown.length + words.length === 0 &&
    unitOf({ figures } as Phrase) === "套" &&
    !hasAny(traits) &&
    countOf(item) > 1
  )
    return !isMore && countOf({ figures } as Phrase) === countOf(item) && item.words.length > 0 && !isPaperWork(item);
  if (!hasAny(figures)) {
    // 锦旗按80 behind 锦旗定做1面
    const isPart = price && isCounted(item) && item.words.length === 1 && item.words[0]?.startsWith(String(words));
    const isNamed = words.length > 0 && (isPart || String(item.words) === String(words));
    // 20个胸牌，10个桌牌，胸牌要圆的
    const isKnown = unknown.length === 0 || isCounted(item);
    return isNamed && isKnown && !isMore && hasRoom(item, { traits, figures });
  }
  const isRepeated = Object.values(figures).every((figure) =>
    Object.values(item.figures).some((each) => isInOtherWords(each, figure)),
  );
  if (isRepeated && !isMore && words.length + unknown.length === 0 && !hasAny(traits)) return true;
  const isSame = Object.values(figures).every(isSaid);
  // 5块，60乘1米2，5块没错
  const isNumberAgain =
    !isMore && !isForSomebody && unknown.length === 0 && !hasAny(traits) && unitOf({ figures } as Phrase) !== "";
  return (
    (isNumberAgain || (wording !== undefined && !item.wording)) &&
    words.length === 0 &&
    (item.words.length > 0 || isPaperWork(item)) &&
    isSame
  );
}

/** The phrases as things: what names none tells more of the last one, or of another kind of it. */
function itemsOf(phrases: readonly Phrase[], products: readonly Goods[]): Phrase[] {
  const items: Phrase[] = [];
  for (const phrase of phrases) {
    const again = items.find((item) => isToldAgain(item, phrase));
    if (again) {
      addTo(again, { ...phrase, figures: {} });
      again.spent = Object.values(phrase.figures);
      continue;
    }
    // 海报设计费100，印20张: a fee is counted once.
    const [thing, binding] = items.slice(-2);
    // 画册10本，骑马钉，每本16页彩色: that is printed in them already.
    const isOfThing =
      phrase.isOfCopy && binding?.words.some(isCraft) && !hasAny(binding.figures) && thing?.words.some(isArticle);
    const last =
      (isOfThing && thing) ||
      (isNumber(phrase) && items.filter((item) => !isFee(item)).at(-1)) ||
      (isPrice(phrase) && items.filter(isCounted).at(-1)) ||
      items.at(-1);
    if (last && isPaperWork(last) && !hasAny(last.figures)) last.isHeading = true;
    // 桌牌十个，台历十个，各加一个备用
    if (phrase.isExtra && isNumber(phrase) && phrase.words.length === 0) {
      for (const { figures } of items)
        if (figures.count && "value" in figures.count)
          figures.count = { ...figures.count, value: figures.count.value + countOf(phrase) };
      if (last) last.spent = Object.values(phrase.figures);
      continue;
    }
    // 门牌101到112，一间一块: so many are told by now.
    if (phrase.times === 0 && last && countOf(last) > 1 && isNumber(phrase)) {
      last.spent = Object.values(phrase.figures);
      continue;
    }
    if (isNumber({ ...phrase, traits: {} }) && phrase.words.every(isPrinting) && isCopies(phrase.figures.count))
      withoutOneSet(papersAtEnd(items), `一${unitOf(phrase)}`);
    // A1蓝图120张，A4黑白600张，海报5张: the prints are neither blueprints nor posters.
    if (last?.words.some((word) => /[蓝白晒]图$/.test(word)) && isPrint(phrase)) phrase.words = ["打印"];
    else if (last && isPrint(last) && isCounted(phrase) && phrase.words.some(isArticle)) last.words = ["打印"];
    // 扫描十页，再打印两份 prints what was scanned, and 简历3页，再多复印5份 the same again.
    const isOfScan =
      (last?.words.includes("扫描") ||
        (last && isPaperWork(last) && phrase.isMore && isCopies(phrase.figures.count))) &&
      (phrase.isMore || phrase.words.length > 0) &&
      phrase.words.every(isPrinting);
    if (last && isOfScan) {
      phrase.words = ["打印"];
      complete(phrase, { ...last, traits: {} });
    }
    // 做个水晶字，六个字 are six.
    const isNumbered =
      phrase.figures.count && !phrase.isMore && phrase.words.length + Object.keys(phrase.traits).length === 0;
    if (last && isNumbered && isUnsaid(last.figures.count)) delete last.figures.count;
    // 黑白A4十二张，再过塑两张 are two things.
    const isOther =
      last &&
      phrase.words.some(isCraft) &&
      (isPaperWork(last) || last.isPrinted) &&
      hasAny(last.figures) &&
      (last.words.length === 0 || isCounted(phrase));
    if (isOther && last.isPrinted && !isPaperWork(last)) last.words = ["打印"];
    // 每个孩子一张，还要38本证书; 每层两张楼层指示，背胶30×40 tells what these are made of.
    const isMade = last && isCounted(last) && phrase.figures.size && !isCounted(phrase);
    // 标书5本，装订，每本30页黑白
    const copies = items.flatMap(({ figures }) => Object.values(figures).filter(isCopies)).at(-1);
    if (last && copies && isInsideBinding(phrase, last)) phrase.figures.copies ??= copies;
    const isNameless =
      last &&
      !isOther &&
      !(isFee(phrase) && isPrintOrder(last)) &&
      last.words.length + (isMade ? 0 : last.unknown.length) === 0 &&
      !(last.times && isCounted(last) && isCounted(phrase));
    // 晒图，平面图8张，立面图4张
    if (last?.words.some(isMatter) && isCounted(phrase) && phrase.words.length > 0 && phrase.words.every(isMatter))
      phrase.words.push(...last.words.filter((word) => !isMatter(word) && !isCraft(word)));
    if (
      !last ||
      phrase.isGift ||
      isApart(last, phrase) ||
      isOfScan ||
      (!isNameless && namesThing(phrase, last, products))
    )
      items.push(phrase);
    else if (hasRoom(last, phrase) && !isPageKind(phrase)) addTo(last, phrase);
    // 里面4页彩色，封底黑白 tells of all the others.
    else if (last.kindOf && isManner(phrase) && hasRoom(last.kindOf, phrase)) addTo(last.kindOf, phrase);
    else items.push(kindOf(last, phrase));
    // 80×120的户内KT板和户外KT板各一块 are of one size.
    if (last && phrase.forEach && phrase.words.length > 0 && String(last.words) === String(phrase.words))
      complete(phrase, { ...last, traits: {}, figures: last.figures.size ? { size: last.figures.size } : {} });
    // 蓝图和白图各一套，每套18张; 英语卷子45份数学卷子45份，每份2张
    const isPaper = phrase.isOfCopy && last && (isPaperWork(last) || areSheets(last));
    const isOfAll = (last?.forEach || isPaper) && items.at(-1) === last && !phrase.forEach;
    // 一份40页，一份26页，A4彩色
    const { paper: _, ...manner } = phrase.traits;
    if (last && isPaperWork(last) && isManner(phrase.forEach ? phrase : { ...phrase, traits: manner }))
      shareOut(papersAtEnd(items), phrase);
    else if (isOfAll) shareOut(isPaper ? papersAtEnd(items) : items, { ...phrase, traits: {} });
    else shareOut(items, phrase.forEach);
  }
  return items;
}

/** 先做10本 behind 40本台历 tells of the same again. */
function isAgain(kind: Phrase, item: Phrase): boolean {
  if (kind.words.some((word) => !item.words.includes(word))) return false;
  return isNumber(kind) && (kind.unknown.length === 0 || kind.ofThem !== undefined) && !kind.isMore;
}

/** 条幅3条，一条5米 and 一条5米，做3条: the number of all, and how long each is. */
function isOfEach(one: Phrase, all: Phrase): boolean {
  const { count, ...figures } = one.figures;
  const isWhole =
    /^(?:width,)?count(?:,width)?$/.test(String(Object.keys(all.figures))) &&
    all.figures.count?.kind === "count" &&
    countOf(all) > 1;
  return isWhole && countOf(one) === 1 && one.ofThem !== "其中" && hasAny(figures) && hasRoom(all, { ...one, figures });
}

/** 条幅 8米 10米 两条 are one of each; of 8米，10米两条 the last ones are two. */
function countOfAll(item: Phrase, all: readonly Phrase[]): Figure | undefined {
  const kinds = [item, ...all];
  const { count, length, size } = all.at(-1)?.figures ?? {};
  const isApart = !isClose(length ?? size, count) && kinds.slice(0, -1).every((kind) => !isCounted(kind));
  const isMeasured = kinds.every(({ figures }) => figures.length ?? figures.size);
  return count?.kind === "count" && count.value === kinds.length && isApart && isMeasured ? count : undefined;
}

/** What a thing and its kinds say together of their number. */
function settleKinds(item: Phrase, all: readonly Phrase[]): readonly Phrase[] {
  const { count } = item.figures;
  const [first, second] = all;
  const ofAll = countOfAll(item, all);
  if (ofAll)
    return [item, ...all].map(({ figures: { count: _, ...figures }, ...kind }) => ({
      ...kind,
      figures,
      spent: [ofAll],
    }));
  if (first?.figures.count && count && !second && !first.isMore) {
    const isFirstWhole = isOfEach(item, first);
    if (isFirstWhole || isOfEach(first, item)) {
      const [whole, spent] = isFirstWhole ? [first.figures.count, count] : [count, first.figures.count];
      addTo(item, first);
      return [{ ...item, figures: { ...item.figures, count: whole }, spent: [spent] }];
    }
  }
  // 条幅十二米，分三条，每条四米; 横幅12米，一条8米一条4米
  const [whole, ...parts] = [item, ...all].map((told) => told.figures.length);
  if (first && whole?.kind === "length") {
    const lengthOf = (kind: Phrase, place: number) =>
      (parts[place]?.kind === "length" ? parts[place].value : 0) * (countOf(kind) || countOf(item) || 1);
    const isWhole = Math.abs(all.reduce((sum, kind, place) => sum + lengthOf(kind, place), 0) - whole.value) < 0.005;
    if (isWhole && !second) return [{ ...item, figures: { ...item.figures, length: parts[0] }, spent: [whole] }];
    if (isWhole && !count) return all.map((kind) => ({ ...kind, spent: [whole] }));
    // 横幅四米，要两条，一共八米
    const isSum = !second && !first.figures.count && lengthOf(first, 0) === whole.value * countOf(item) ** 2;
    if (isSum && countOf(item) > 1) return [{ ...item, spent: Object.values(first.figures) }];
  }
  // 每份三页，前两页黑白，最后一页彩色 are all of them.
  const ofPages = all.filter(isPageKind);
  const pageCount = item.figures.pages ?? (count?.kind === "count" && count.unit === "页" ? count : undefined);
  const isAllPages =
    pageCount && "value" in pageCount && pageCount.value === ofPages.reduce((sum, kind) => sum + countOf(kind), 0);
  if (ofPages.length > 1 && isAllPages) {
    const copies = Object.values(item.figures).find(isCopies);
    return ofPages.map((kind) => ({
      ...kind,
      figures: { ...(copies && { copies }), ...kind.figures },
      spent: [pageCount],
    }));
  }
  for (const kind of ofPages) partPages(item, kind);
  const told = all.filter((kind) => !isAgain(kind, item));
  const { width } = item.figures;
  for (const { figures } of told) if (width && !figures.size) figures.width ??= width;
  const kinds = told.filter(({ isMore }) => !isMore);
  const [only, other] = kinds;
  const sum = kinds.reduce((total, kind) => total + countOf(kind), 0);
  // 三本标书，一本40页，两本60页
  const { pages } = item.figures;
  const isBook = ({ figures }: Phrase) =>
    isCopies(figures.count) && (figures.pages ?? figures.copies)?.text.endsWith("页");
  const one = pages && /^[一1]/.test(pages.text) && kinds.every(isBook) ? only?.figures.count : undefined;
  if (one?.kind === "count" && (!count || countOf(item) === sum + 1)) {
    const figures = { ...item.figures, count: { ...one, value: 1 } };
    return [{ ...item, figures, spent: count ? [count] : [] }, ...told];
  }
  if (!only || count?.kind !== "count") return [item, ...told];
  // 做3块KT板，60×90两块，120×240一块 are three in all, but not 条幅10米的3条，8米的2条，6米的1条.
  const isOneKind = (["size", "length"] as const).some(
    (slot) => item.figures[slot] && kinds.some(({ figures }) => figures[slot] !== item.figures[slot]),
  );
  if ((isNumber(item) || (other && !isOneKind)) && sum === count.value)
    return told.map((kind) => ({ ...kind, spent: [count] }));
  // KT板两块，60×90和120×240 are one of each.
  const isForEach = ({ forEach }: Phrase) => forEach !== undefined && isCounted(forEach);
  const each = Math.max(...kinds.map((kind) => (isForEach(kind) ? countOf(kind) : 0))) || 1;
  if (count.value === each * (kinds.length + 1) && kinds.every((kind) => isForEach(kind) || !isCounted(kind)))
    item.figures.count = { ...count, value: each };
  // 10个桌牌，5个双面的 leave five plain ones.
  else if (!other && isSomeOf(only, item)) {
    complete(only, { ...item, traits: {} });
    item.figures.count = { ...count, value: count.value - sum };
  }
  return [item, ...told];
}

const PERSON = /(?:[长总工员人店部科室处]|经理|主任|书记|老师|老板娘?|领导|秘书|自己)$/;
/**
 * Numbers of one thing that are one: 名片3盒，王总2盒李总1盒 tells for whom they are, 王总2盒李总1盒，一共3盒 what they come to, and
 * 五千张，先两千五，再两千五 when. 桌牌 甲方3个 监理1个 are four, and 一套12张，甲方两套，监理一套 three copies of those sheets.
 */
function withoutShares(items: readonly Phrase[]): readonly Phrase[] {
  for (const [place, item] of items.entries()) {
    const shares = items.slice(place + 1);
    const one = shares[0]?.figures.count;
    if (!one || !("value" in one) || (item.words.length === 0 && !isPaperWork(item))) continue;
    const slot = slotOf(one, item);
    const own = item.figures[slot];
    const unit = unitOf({ figures: { count: own ?? one } } as Phrase);
    const isOfItem = ({ words, traits, figures }: Phrase) =>
      words.every((word) => item.words.includes(word)) &&
      Object.entries(traits).every(([trait, value]) => item.traits[trait as Trait] === value) &&
      String(Object.keys(figures)) === "count" &&
      (figures.count?.kind === "number" || unitOf({ figures } as Phrase) === unit);
    if (!shares.every(isOfItem) || (own && !("value" in own))) continue;
    const values = [own?.value ?? 0, ...shares.map(countOf)];
    const sum = values.reduce((total, value) => total + value, 0);
    const areShares = shares.every(({ unknown, per, isForSomebody }) => unknown.length > 0 || per || isForSomebody);
    const isWhole = (each: Phrase, index: number) =>
      values[index] === sum / 2 && !each.isForSomebody && (index === 0 || !(each.per ?? each.unknown[0]));
    const isTold = (values.length > 2 || shares[0]?.per) && [item, ...shares].some(isWhole);
    // 三个人一人一盒，经理要两盒, and 给张总印两盒，李总三盒; but 胸牌每人一个，挂绳30个
    const areForPeople =
      (item.per !== undefined || item.isForSomebody === true || areShares) &&
      shares.every(({ unknown }) => unknown.every((word) => PERSON.test(word)));
    const isSum =
      areShares &&
      ((!own && shares.length > 1) || areForPeople || [item, ...shares].every((each) => each.isForSomebody));
    if (!isTold && !isSum) continue;
    const figures = { ...item.figures, [slot]: { ...(own ?? one), value: isTold ? sum / 2 : sum } };
    const unknown = [item, ...shares].flatMap((each) => each.unknown);
    const spent = [item, ...shares].flatMap((each) => [...Object.values(each.figures), ...(each.spent ?? [])]);
    const addends = isTold ? undefined : values.filter(Boolean).join("＋");
    const groups = [item, ...shares].find((each) => each.groups)?.groups;
    return [...items.slice(0, place), { ...item, figures, unknown, spent, groups, sum: addends }];
  }
  return items;
}

/** 两份材料，一份40页5套，一份26页8套 tells first how many they are. */
function withoutHeading(items: readonly Phrase[]): readonly Phrase[] {
  const kindsOf = (item: Phrase) => items.filter(({ kindOf, figures }) => kindOf === item && figures.pages);
  const heading = items.find(
    (item) => isNumber({ ...item, traits: {} }) && kindsOf(item).length > 1 && kindsOf(item).length === countOf(item),
  );
  const [first, ...rest] = heading ? kindsOf(heading) : [];
  if (!first || !heading) return items;
  first.spent = Object.values(heading.figures);
  delete first.kindOf;
  for (const each of rest) Object.assign(each, { isMore: true, kindOf: first });
  return items.filter((each) => each !== heading);
}

/** 每个配一根挂绳 behind 30个胸牌 are 30 of them; of 每人 it is 0 where nobody has said how many they are. */
function thingsBefore(phrase: Phrase, per: Piece, phrases: Phrase[]): number {
  const unit = /^每(.).*里/.exec(per.text)?.[1] ?? per.text.slice(-1);
  const isMeant = ({ figures: { count }, isOfCopy, per: other }: Phrase) =>
    count?.kind === "count" && !isOfCopy && other !== per && (/[各个]/.test(unit) || count.unit === unit);
  const meant = phrases.filter(isMeant);
  // 80箱货，每箱贴两张标签 orders none of them.
  const isOther = ({ words, traits, unknown }: Phrase) => words.length === 0 && unknown.length > 0 && !hasAny(traits);
  const others = meant.filter(isOther);
  for (const each of others) phrases.splice(phrases.indexOf(each), 1);
  if (others.length > 0) phrase.spent = others.flatMap(({ figures }) => Object.values(figures));
  return meant.reduce((sum, phrase) => sum + countOf(phrase) * (phrase.times || 1), 0);
}

const isWork = (piece: Piece | undefined) => piece?.kind === "goods" && isPrinting(piece.word);

const ON_PAPERS = /过塑|塑封|装订|胶装|扫描/;
/** 照片过塑四十张, and 过塑，老照片，六张: what the shop does not sell is brought along to be worked on. */
function withoutBrought(pieces: readonly Piece[], products: readonly Goods[]): readonly Piece[] {
  const loud = pieces.filter((piece) => !isA("blank", "filler", "link")(piece) && !/^[老旧要]$/.test(piece.text));
  const isWorkOn = (piece: Piece | undefined) => piece?.kind === "goods" && ON_PAPERS.test(piece.word);
  return pieces.map((piece): Piece => {
    const place = loud.indexOf(piece);
    const isBrought =
      piece.kind === "goods" &&
      !isCraft(piece.word) &&
      !isMatter(piece.word) &&
      [loud[place - 1], loud[place + 1]].some(isWorkOn) &&
      !products.some((product) => fitOf(piece.word, product) > 1);
    return isBrought ? { kind: "unknown", text: piece.text, at: piece.at } : piece;
  });
}

const isSmallWord = (piece: Piece) => isA("blank", "filler", "deed", "tells")(piece) || piece.text.length === 1;
const isThing = isA("goods", "trait", "count", "size", "length");

/** 证件照一人一份 tells of each what is named already, and 每人一本证书 what is still to be named. */
function namesFirst(clause: readonly Piece[]): boolean {
  const first = clause.find((piece) => isThing(piece) || isLink(piece, "per"));
  return first !== undefined && first.kind !== "link";
}

/**
 * Few type the commas, and nobody speaks them: 论文4本每本86页单面的要装订, 证件照一人一份再打印四张 and 彩色六张还买了个文件袋. What is said of
 * each before the thing, as in 每人一本证书再加一个胸牌, holds behind it as well.
 */
export function withPauses(pieces: readonly Piece[]): readonly Piece[] {
  const pause = ({ at }: Piece): Piece => ({ kind: "link", link: "next", text: ",", at });
  return pieces.map((piece, place): Piece => {
    const clause = clausesOf(pieces.slice(0, place)).at(-1) ?? [];
    const next = pieces.slice(place + 1).find((each) => !isSmallWord(each));
    if (piece.text === "的") {
      const isEnd = pieces[place - 1]?.kind === "trait" && pieces.slice(0, place).some(isA("count", "pages"));
      return isEnd && (next !== pieces[place + 1] || clause.some(isA("pages"))) && isCraftNext(pieces.slice(place + 1))
        ? pause(piece)
        : piece;
    }
    const isDone = namesFirst(clause) && clause.some(isFigure) && clause.some(isA("goods", "trait"));
    return isDone && /^(?:[再又还]|完了?|然后)$/.test(piece.text) && next && isThing(next) ? pause(piece) : piece;
  });
}

const IS_WORK = /^再?[做印打照拍晒喷刻]$/;
/** Everything that a sentence tells of, named or not. */
export function readItems(said: readonly Piece[], products: readonly Goods[] = []): readonly WantedItem[] {
  // 三个班各40本
  const all = withoutBrought(said, products).map(
    (piece, place): Piece =>
      piece.text.startsWith("各") && said[place - 1]?.kind === "groups"
        ? { ...piece, kind: "link", link: "per" }
        : piece,
  );
  const pieces = withoutGroups(all);
  const phrases: Phrase[] = [];
  let [end, last, isLastApart] = [0, newPhrase(), false];
  let clauseBefore: readonly Piece[] = [];
  for (const clause of clausesOf(pieces)) {
    const start = clause[0]?.at ?? 0;
    const before = pieces.filter(({ at }) => at >= end && at < start);
    end = (clause.at(-1)?.at ?? 0) + 1;
    const wanted = withoutDeclined(clause);
    // 每人一本证书和一个胸牌, 每套A1图10张、A2图5张
    const isOther = before.some((piece) => isLink(piece, "more") || /^(?:还有|另外)$/.test(piece.text));
    // 三家店各要五张海报再印一千张宣传单
    const isWork = before.some(({ text }) => IS_WORK.test(text)) || IS_WORK.test(clause[0]?.text ?? "");
    const isApart =
      before.some(({ text }) => /[,。;\n]/.test(text)) || (isOther && (isWork || namesFirst(clauseBefore)));
    clauseBefore = clause;
    const { per: perBefore, isOfCopy } = isApart ? newPhrase() : last;
    const read = wanted.length > 0 ? phrasesOf(wanted, products, { per: perBefore, isOfCopy }) : [];
    // 名片2盒，再做1个易拉宝，80乘200的: only of what was said last, but 一张KT板和两张名片，60×90 of both.
    const [size] = read;
    const isSize = size && size.words.length === 0 && String(Object.keys(size.figures)) === "size";
    if (isSize && isLastApart && !wanted.some((piece) => isLink(piece, "each"))) delete size.forEach;
    const isMore = before.some((piece) => isLink(piece, "more") || piece.text === "另外");
    if (!isSize) isLastApart = isApart || isMore;
    last = read.at(-1) ?? newPhrase();
    // 资料36页，42个人一人一份 are 42 copies; but 每种4张A4，每种50份 are so many sheets of each.
    const told = [...phrases, ...read];
    const isOfSheets =
      told.some(isPaperWork) &&
      !told.some(({ figures: { count, pages } }) => pages ?? (count?.kind === "count" && count.unit === "页"));
    for (const phrase of read) {
      if (!phrase.per) continue;
      phrase.groups = groupsFor(phrase.per, all);
      // Behind a draft 一个班少两个 tells of one.
      if (!phrase.groups && phrase.per.text.startsWith("一") && !pieces.some(isA("goods", "trait"))) continue;
      phrase.times = phrase.groups || thingsBefore(phrase, phrase.per, phrases);
      const { count } = phrase.figures;
      // 共64张，每人一份
      const areCopies = isCopies(count) && !told.some((other) => other !== phrase && other.per);
      if ((isOfSheets && !areCopies) || !phrase.times || count?.kind !== "count") continue;
      phrase.figures.count = { ...count, value: count.value * phrase.times };
      phrase.times = 1;
    }
    // 再做两条横幅一条六米一条八米: those are no more of them.
    phrases.push(...read.map((phrase, place) => ({ ...phrase, isMore: isMore && place === 0 })));
  }
  const told = itemsOf(phrases, products);
  // 送5包复印纸 and 学生送她一面锦旗 behind nothing else are no gifts.
  const firstPaid = told.findIndex((item) => !item.isGift && isWanted(item));
  for (const [place, item] of told.entries())
    if (item.isGift && (firstPaid < 0 || place < firstPaid)) delete item.price;
  const things = withoutShares(withoutHeading(told));
  const kindsOf = (item: Phrase) => things.filter((each) => each.kindOf === item);
  const settled = settleCrafts(things.flatMap((item) => (item.kindOf ? [] : settleKinds(item, kindsOf(item)))));
  // 标书只装订不打印
  const isPrinted = !said.some((piece, place) => isLink(piece, "not") && isWork(said[place + 1]));
  const items = isPrinted ? settled : settled.filter((item) => item.words.some(isCraft) || !isPaperWork(item));
  // 两个孩子一家一本，一共两本: of how many there is one each matters no more.
  const [only, other] = items;
  const sum = said.find((piece, place) => isA("count")(piece) && isLink(said[place - 1], "total"));
  if (sum?.kind === "count" && !other && only?.figures.count?.kind === "count" && things.some(({ per }) => per))
    only.figures.count = { ...only.figures.count, value: sum.value };
  for (const { words, wording, figures, forEach, unknown } of items) {
    // 门牌 经理室 财务室 各一块 and 驾驶证行驶证各复印五份 are as many as are named.
    const { count } = figures;
    const named = words.length > 0 && unknown.length > 1 ? unknown : words.filter(isMatter);
    const isOfNames = named.length > 1 && forEach?.figures.count === count;
    if (isOfNames && count?.kind === "count") figures.count = { ...count, value: count.value * named.length };
    const isOfCharacters = wording && words.some((word) => word.endsWith("字"));
    // 发光字“王记烧烤” are four.
    // 桌牌，名字：陈刚、李梅、王勇 are three.
    const names = said.find(
      (piece) => piece.kind === "wording" && piece.value === wording && /^[姓人]?名/.test(piece.text),
    );
    const value = names ? wording?.split("、").length : isOfCharacters && wording.length;
    if (value && wording) figures.count ??= { kind: "count", value, unit: "个", text: wording, at: -1 };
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
