import { isCraft, isMatter } from "../../core/reading/words";
import { complete, countOf, hasAny, isCopies, isCounted, isPaperWork, type Phrase, slotOf } from "./phrases";

// Prints and what is done to them: how many pages of how many copies, and how many of those are bound.

/** 发货单500张, or 一个18页: so many sheets of what nobody here knows. */
export const areSheets = ({ words, figures: { count, pages } }: Phrase) =>
  words.length === 0 && (pages !== undefined || (count?.kind === "count" && /[张份]/.test(count.unit)));

/** The prints that were told last, one after the other. */
export function papersAtEnd(items: readonly Phrase[]): readonly Phrase[] {
  const others = [...items].reverse().findIndex((item) => !isPaperWork(item) && !areSheets(item));
  return others < 0 ? items : items.slice(items.length - others);
}

/** 其中彩色20页: some of the pages are of another kind. */
export const isPageKind = ({ ofThem, traits, figures: { count } }: Phrase) =>
  ofThem === "其中" && hasAny(traits) && count?.kind === "count" && /[页张]/.test(count.unit);

/** 一本180页，其中彩色20页: those pages are taken from the others, and as many copies are made of them. */
export function partPages(item: Phrase, kind: Phrase): void {
  const slot = (["pages", "count", "copies"] as const).find((each) => {
    const figure = item.figures[each];
    return figure?.kind === "pages" || (figure?.kind === "count" && /[页张]/.test(figure.unit));
  });
  const all = slot && item.figures[slot];
  if (!slot || !all || !("value" in all) || all.value <= countOf(kind) || item.ofThem === "其中") return;
  item.figures[slot] = { ...all, value: all.value - countOf(kind) };
  const copies = Object.values(item.figures).find(isCopies);
  if (copies) kind.figures[slotOf(copies, kind)] ??= copies;
  if (kind.traits.colour === "彩色") item.traits.colour ??= "黑白";
}

/** 46页黑白，4页彩色，打2份: so many of the whole; but 三本，分别80页、120页、150页 are one of each. */
function shareCopies(items: readonly Phrase[]): void {
  const works = items.filter((item) => isPaperWork(item) && !item.words.includes("扫描"));
  const slotIn = ({ figures }: Phrase) => (["count", "copies"] as const).find((slot) => isCopies(figures[slot]));
  const [whole, other] = works.filter((item) => slotIn(item) && Object.keys(item.figures).length > 1);
  const slot = whole && slotIn(whole);
  const copies = slot && whole.figures[slot];
  // 白图15张，蓝图15张，装两套; 黑白100张，前10张彩色，打两份
  const isOfAll = whole?.ofThem === "其中" || (copies?.kind === "count" && copies.unit === "套");
  const sheets = isOfAll ? /[页张]/ : /页/;
  const isOfPages = ({ figures: { count, pages, ...others } }: Phrase) =>
    pages !== undefined || (count?.kind === "count" && sheets.test(count.unit) && !others.copies);
  const parts = works.filter((item) => item !== whole && isOfPages(item));
  if (!copies || other || parts.length === 0) return;
  const isOneKind = parts.every(({ traits }) => traits.colour === whole.traits.colour);
  const areOfEach = copies.kind === "count" && copies.unit !== "套" && copies.value === parts.length + 1;
  if (isOneKind && areOfEach) {
    whole.spent = [copies];
    delete whole.figures[slot];
  } else for (const part of parts) part.figures[slotOf(copies, part)] ??= copies;
}

/** Of these each copy is a whole one, and 资料 may be parted. */
const ONE_BOOK = /论文|标书|合同|手册|报告|说明书|方案|教案|剧本|小说|简历/;
/** Hardly anybody has fewer bound to a book. */
const FEWEST_PAGES = 20;
/** 打印装订3本，每本100页: so many are printed of each page, whether that is said of the prints or of their binding. */
function sharePages(items: readonly Phrase[]): void {
  const binding = items.find(({ words, figures }) => words.some(isCraft) && isCopies(figures.count));
  // 员工手册28页，订起来，做35本: that few pages are of each.
  const ofEach = items.filter(
    (item) => binding && isPaperWork(item) && item.figures.count?.text.endsWith("页") && !item.figures.copies,
  );
  // 论文58页，装订两本 is one thesis, twice, and so are its pages in colour.
  const isOneWork = ofEach.some(({ words }) => words.some((word) => ONE_BOOK.test(word)));
  const [first] = ofEach;
  if (binding && first && (isOneWork || countOf(first) < countOf(binding) * FEWEST_PAGES))
    for (const item of ofEach) item.figures.copies = binding.figures.count;
  const all = items.filter((item) => !item.words.some(isCraft) && isPaperWork(item) && !item.figures.count);
  const prints = all.find(({ figures }) => figures.pages) ?? all[0];
  const pages = prints?.figures.pages ?? binding?.figures.pages;
  if (!binding || !prints || !pages) return;
  prints.figures = { ...prints.figures, pages, count: binding.figures.count };
  binding.figures.pages = pages;
}

/** A4的10张，A3的2张，都过塑: all that was told, as one thing. */
function allOf(works: readonly Phrase[]): Phrase | undefined {
  const [last] = works.slice(-1);
  const numberOf = ({ figures: { count, copies, pages } }: Phrase) =>
    [count, copies, pages].reduce((product, each) => product * (each && "value" in each ? each.value : 1), 1);
  const value = works.reduce((sum, work) => sum + numberOf(work), 0);
  if (!last || works.length < 2 || !works.every(isCounted)) return last;
  return { ...last, figures: { count: { kind: "count", value, unit: "张", text: "", at: -1 } } };
}

/** 身份证过塑两张, 标书胶装12本 and 卷宗六本要装订 print none: the customer has them already. A thesis may still be to be printed. */
function isOnlyBrought({ words, traits, figures, isPrinted }: Phrase, work: Phrase): boolean {
  if (words.length === 0 || !words.every(isMatter) || traits.colour) return false;
  const areBooks = String(Object.keys(figures)) === "count" && isCopies(figures.count);
  return areBooks
    ? !isPrinted && !hasAny(traits) && !hasAny(work.figures) && !words.some((word) => ONE_BOOK.test(word))
    : !hasAny(figures) && isCounted(work);
}

/** What is done to things, such as 覆膜, with those things. */
export function settleCrafts(items: readonly Phrase[]): readonly Phrase[] {
  shareCopies(items);
  sharePages(items);
  const isWork = ({ words, figures }: Phrase) => !words.some(isCraft) && hasAny(figures);
  const brought: Phrase[] = [];
  const settled = items.map((item, place) => {
    if (!item.words.some(isCraft)) return item;
    const before = items.slice(0, place);
    const last = before.at(-1);
    if (last && isOnlyBrought(last, item)) {
      brought.push(last);
      item.words.push(...last.words);
      complete(item, last);
      return item;
    }
    // 名片覆膜2盒 are two boxes, but 打印装订2本 two bindings.
    if (last && !isCounted(last) && !last.words.some(isCraft) && isCounted(item) && !isCopies(item.figures.count)) {
      complete(last, item);
      item.figures = {};
    }
    if (hasAny(item.figures)) return item;
    const works = before.filter(isWork);
    const isOnEach = item.isOfAll && !item.words.some((word) => /[订装]/.test(word));
    return { ...item, on: (isOnEach ? allOf(works) : works.at(-1)) ?? items.find(isWork) };
  });
  return settled.filter((item) => !brought.includes(item));
}
