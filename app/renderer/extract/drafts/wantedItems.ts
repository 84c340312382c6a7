import { isA, type Piece } from "../../core/reading/pieces";
import type { Goods } from "../../core/reading/priceList";
import { isCraft } from "../../core/reading/words";
import { type Item, isCopies, isCounted, isPaperWork, readClause, slotOf, type WantedItem } from "./readClause";

// What a sentence orders, thing by thing, each with the figures that are its own.

/** The clauses of a sentence, as its marks and 和 part them. */
export function clausesOf(pieces: readonly Piece[]): Piece[][] {
  const clauses: Piece[][] = [[]];
  for (const piece of pieces) {
    if (piece.kind === "link" && (piece.link === "next" || piece.link === "more")) clauses.push([]);
    else if (piece.kind !== "blank") clauses.at(-1)?.push(piece);
  }
  return clauses.filter(({ length }) => length > 0);
}

const countOf = ({ figures: { count } }: Item) => (count?.kind === "count" ? count.value : 0);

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

/** Gives each item what is said of several. */
function share(items: readonly Item[]): void {
  for (const [place, item] of items.entries()) {
    const before = items.slice(0, place).reverse();
    // 名片和桌牌各10个; 一份彩色一份黑白，都是15页
    const isDone = (other: Item) => isCounted(other) && other.words.join() !== item.words.join();
    const end = before.findIndex(isDone);
    for (const other of item.isForEach ? before.slice(0, end < 0 ? undefined : end) : []) {
      // KT板2张：60×80和80×100各一张 are two in all.
      if (countOf(item) > 0 && countOf(other) === countOf(item) * (place + 1)) delete other.figures.count;
      for (const figure of Object.values(item.figures)) other.figures[slotOf(figure, other)] ??= figure;
      if (isPaperWork(other)) other.traits = { ...item.traits, ...other.traits };
    }
    // 一张KT板和两张名片，60×90cm
    const { size } = item.figures;
    if (item.isSizeAlone && size) for (const other of before) other.figures = { size, ...other.figures };
    if (item.sharedTraits) for (const other of before) other.traits = { ...item.sharedTraits, ...other.traits };
    // 胸牌加绳子80个: as many badges.
    const [thing] = before;
    if (item.isMore && item.words.length === 0 && thing && Object.keys(thing.figures).length === 0)
      thing.figures = { ...item.figures };
    // 大的小的各5个档案袋
    if (item.last?.words.length === 0) item.last.words = [...item.words];
    const { width } = item.last?.figures ?? {};
    if (width && !item.figures.size) item.figures = { width, ...item.figures };
    // A3彩打20张，黑白50张: on A3 as well.
    const { paper, colour, place: side } = item.last?.traits ?? {};
    item.traits = { ...(paper && { paper }), ...(colour && { colour }), ...(side && { place: side }), ...item.traits };
  }
  sharePages(items);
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

/** 胸牌50个，加20块: badges are not counted in 块. */
const isYuan = ({ figures: { count } }: Item, { figures: { count: all } }: Item) =>
  count?.kind === "count" && count.unit === "块" && all?.kind === "count" && all.unit !== "块";

/** 先做10本 behind 40本台历 tells of the same again, and not of ten more. */
const isRepeated = (item: Item, items: readonly Item[], { last, traits, unknown } = item) =>
  last !== undefined &&
  (!item.isMore || isYuan(item, last)) &&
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
    const before = pieces.filter(({ at }) => at < (told[0]?.at ?? 0)).at(-1);
    // 不要彩色 asks for none.
    const end = told.findIndex((piece) => piece.kind === "link" && piece.link === "not");
    const clause = told.slice(0, end < 0 ? undefined : end);
    // 名片不要
    const isDeclined = end >= 0 && told.slice(end + 1).every(isSilent);
    if (clause.length === 0 || isDeclined) continue;
    for (const item of readClause(clause, items.at(-1), products)) {
      if (items.includes(item)) continue;
      item.isMore = before?.kind === "link" && before.link === "more";
      items.push(item);
    }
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
  (unknown.length > 0 && Object.keys(figures).length > 0);
