import { formatFixed, roundMoney, roundQty } from "../../core/basics/numbers";
import { isA, isDeed, type Piece, type PieceOf, type Trait } from "../../core/reading/pieces";
import { isMaterial, wordsOf } from "../../core/reading/priceList";
import { isCraft } from "../../core/reading/words";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import { isDrafted, type LineChange, readDraftChange, SAYS } from "./draftChange";
import { draftLines } from "./draftLines";
import type { Later, Step } from "./laterSentence";
import { findOffers } from "./matchProducts";
import { COLOURS, draftItem, type OrderDraft, type OrderDraftItem } from "./orderDraft";
import { NOTHING, shown, type WantedItem } from "./phrases";

// The lines of a draft as the next sentence wants them. Each is read back as what somebody would have said for it, changed
// there, and drafted anew: so whatever can be ordered can be corrected.

interface Shop {
  products?: readonly Product[];
  customer?: Customer;
}

export interface ChangedLines {
  items: OrderDraftItem[];
  /** What was done, for the draft's note and for the answer: 数量 5 盒, 数量改成 5 盒. */
  noted: string[];
  told: string[];
  /** What the draft lacks no more, and what it lacks now. */
  settles: string[];
  lacks: string[];
}

/** Nothing is changed: the sentence leaves open which line is meant, or wants what the shop does not sell. */
export interface OpenChange {
  question: string;
}

type Figures = WantedItem["figures"];
const said = (text: string): Pick<Piece, "text" | "at"> => ({ text, at: 0 });
const counted = (value: number, unit: string) => ({ kind: "count", value, unit, ...said(`${value}${unit}`) }) as const;

/** What somebody says who wants just this line. */
function figuresOf(line: OrderDraftItem): Figures {
  const { qtyExpr, qtyPerCopy, copies, qty, unit } = line;
  if (isSoldByArea(line)) {
    const [width, height, more] = qtyExpr.split("*").map(Number);
    if (width && height && !more)
      return { size: { kind: "size", sides: [width, height], ...said(qtyExpr) }, count: counted(copies, "") };
    // KT板四块 are four whatever size is told next.
    const area = { kind: "area", value: qtyPerCopy, ...said(qtyExpr) } as const;
    return { area, ...(copies > 1 && { count: counted(copies, "") }) };
  }
  if (isSoldByLength(line)) {
    return {
      length: { kind: "length", value: qtyPerCopy, isWidth: false, ...said(qtyExpr) },
      count: counted(copies, ""),
    };
  }
  // 打两份 makes two of each sheet, but two posters are two sheets.
  const isOneCopy = unit === "张" && qtyPerCopy === 1 && wordsOf(line).traits.paper !== undefined;
  if (isOneCopy) return { count: counted(qty, "张"), copies: counted(1, "份") };
  if (unit !== "张" || qtyPerCopy === 1) return { count: counted(qty, unit) };
  return { count: counted(qtyPerCopy, "张"), copies: counted(copies, "份") };
}

const isIn = (units: RegExp, piece: Figures["count"]) => piece?.kind === "count" && units.test(piece.unit);

/** 是两米二的 behind 0.8×2 tells the longer side anew, and 宽一米 the first. */
function withSide(size: Figures["size"], { length, width }: Figures): Figures["size"] {
  const side = width ?? length;
  if (size?.kind !== "size" || side?.kind !== "length" || (length && width)) return size;
  const [first, second] = size.sides;
  const isFirst = side.text.includes("宽") || Math.abs(side.value - first) < Math.abs(side.value - second);
  return { ...size, sides: isFirst ? [side.value, second] : [first, side.value] };
}

/** The figures of the line with the new ones in their places: 30张 are the sheets of a copy, 5份 the copies. */
function mergeFigures(old: Figures, { count: told, pages, ...measures }: Figures): Figures {
  // 数量改成200 counts what the line counts.
  const count = told?.kind === "number" && old.count?.kind === "count" ? counted(told.value, old.count.unit) : told;
  const { size: sides, area, count: before, copies, ...others } = old;
  const size = withSide(sides, measures);
  // 宽80高120
  const isMeasured = measures.size ?? measures.area ?? (measures.width && measures.length);
  const merged = { ...others, ...(isMeasured ? {} : { size, area }), ...measures };
  const sheets = pages ?? (isIn(/[张页]/, count) ? count : undefined);
  if (copies && sheets) return { ...merged, count: sheets, copies };
  if (copies && isIn(/[份本套册]/, count)) return { ...merged, count: before, copies: count };
  if (count) return { ...merged, count };
  // 12平米 in all are not so much for each of several.
  return measures.area ? merged : { ...merged, count: before, copies };
}

const isBinding = ({ name, unit }: OrderDraftItem) => /^[本册]$/.test(unit) && /装订|胶装|骑马/.test(name);

/** The lines that a change speaks of; none when it may be several. */
function linesMeant(
  { which, to, place, isForAll }: LineChange,
  lines: readonly OrderDraftItem[],
): readonly OrderDraftItem[] {
  if (place !== undefined) return lines.slice(place - 1, place);
  const linesOf = ({ words, traits }: WantedItem) =>
    words.length > 0 ? (findOffers([{ ...NOTHING, words, traits }], lines)[0]?.products ?? []) : [];
  // 黑白的改双面
  const isKind = (line: OrderDraftItem) =>
    Object.entries(which.traits).every(([trait, value]) => wordsOf(line).traits[trait as Trait] === value);
  const ofKind = which.words.length === 0 && Object.keys(which.traits).length > 0 ? lines.filter(isKind) : [];
  if (ofKind.length === 1) return ofKind;
  const byName = which.words.length > 0 ? linesOf(which) : linesOf({ ...to, traits: {} });
  const found = which.words.length + byName.length > 0 ? byName : lines;
  if (isForAll || found.length < 2) return found;
  // 120*240的要两块
  const size = which.figures.size?.kind === "size" ? which.figures.size.sides.join("*") : undefined;
  if (size) return found.filter(({ qtyExpr }) => qtyExpr === size);
  const { count } = to.figures;
  const ofUnit = found.filter(({ unit }) => count?.kind === "count" && unit === count.unit);
  const [only, other] = ofUnit;
  if (only && !other) {
    // 标书3本，每本150张，装订 are printed as often as they are bound.
    const isOfBook = ({ unit, copies, qtyPerCopy }: OrderDraftItem) =>
      unit === "张" && qtyPerCopy > 1 && copies === only.copies;
    return isBinding(only) ? found.filter((line) => line === only || isOfBook(line)) : ofUnit;
  }
  return [];
}

const textOf = (item: WantedItem) =>
  [...Object.values(item.traits), ...item.words, ...Object.values(item.figures).map(({ text }) => text)].join("");

type Redrafted = { item: OrderDraftItem; noted: string; lacks: string } | OpenChange;

const notFound = ({ name }: OrderDraftItem, words: string): OpenChange => ({
  question: `「${name}」没找到「${words}」的，草稿没有动。`,
});

/** The line in another number or size. */
function resized(line: OrderDraftItem, figures: Figures): Redrafted {
  const { lacks, ...drafted } = draftItem(
    { item: { ...NOTHING, figures: mergeFigures(figuresOf(line), figures) }, unmet: [] },
    { ...line, id: line.productId },
  );
  const isUnmeasured = isSoldByArea(line) && !line.qtyExpr.includes("*") && !(figures.size ?? figures.area);
  const measure = figures.area ?? figures.length ?? figures.width;
  // 16米 of boxes
  const isOther = measure && !isSoldByArea(line) && !isSoldByLength(line);
  if (isUnmeasured || isOther || lacks === "数量")
    return { question: `「${line.name}」按${line.unit}算，请说${isUnmeasured ? "尺寸" : `几${line.unit}`}。` };
  const { qtyExpr, qtyPerCopy, copies, qty, amount } = drafted;
  const item = { ...line, qtyExpr, qtyPerCopy, copies, qty, amount };
  const isPieces = !figures.size && !measure && (isSoldByArea(line) || isSoldByLength(line));
  // Of 80 behind six metres nobody knows whether they are metres, copies or a width.
  if (isPieces && figures.count?.kind === "number")
    return { question: `「${line.name}」的「${figures.count.text.trim()}」是几${line.unit}，还是几份？把单位说上。` };
  const unit = figures.count?.kind === "count" && figures.count.unit ? figures.count.unit : "份";
  const noted = isPieces
    ? `「${line.name}」改成 ${copies} ${unit}`
    : isSoldByArea(line)
      ? `数量 ${qty} 平米`
      : `「${line.name}」改成 ${qty} ${line.unit}`;
  return { item, noted, lacks };
}

/** The line as it is wanted now: in another number or size, of another kind, or something else in its place. */
function redraft(line: OrderDraftItem, to: WantedItem, { products = [], customer }: Shop): Redrafted {
  // 内容写开业大吉
  if (to.wording && Object.keys(to.figures).length === 0)
    return { item: { ...line, spec: to.wording }, noted: `「${line.name}」写「${to.wording}」`, lacks: "" };
  const stranger = to.words.length === 0 && to.unknown.find(({ length }) => length > 1);
  if (stranger) return notFound(line, stranger);
  const isMadeOf = to.words.length > 0 && to.words.every((word) => isMaterial(word, products));
  const isOther =
    to.words.length > 0 && !isMadeOf && findOffers([{ ...NOTHING, words: to.words }], [line])[0]?.products.length === 0;
  const isOfSize = !isSoldByArea(line) && (to.figures.width ?? to.figures.size);
  if (!isOther && !isMadeOf && !isOfSize && Object.keys(to.traits).length === 0) return resized(line, to.figures);

  const { words: known, traits: all } = wordsOf(line);
  // Another paper has another weight.
  const { weight, ...others } = all;
  const traits = isMadeOf ? others : all;
  const words = isMadeOf ? [...known.filter((word) => !isMaterial(word, products)), ...to.words] : known;
  const old = figuresOf(line);
  // 五条锦旗 that turn into 5米条幅 are one, and ten sheets that turn into boards of 60×90 are ten.
  const isMeasured = to.figures.length ?? to.figures.area ?? (/[张块面]/.test(line.unit) ? undefined : to.figures.size);
  const wanted = isOther
    ? {
        ...to,
        figures: isMeasured ? to.figures : mergeFigures({ ...old, count: counted(line.copies, "个") }, to.figures),
      }
    : { ...to, words, traits: { ...traits, ...to.traits }, figures: mergeFigures(old, to.figures) };
  // A blueprint on A1 that is to be a plain one stays on A1.
  const [found] = findOffers([isOther ? { ...wanted, on: { ...NOTHING, traits: all } } : wanted], products);
  const offer = found && { ...found, item: wanted };
  const [{ product, ...drafted } = { item: wanted, unmet: [] }] = offer ? draftLines([offer], products, customer) : [];
  const { lacks, ...made } = product ? draftItem(drafted, product) : { ...line, lacks: "" };
  // What was agreed on for it holds: 300张A4黑白，按0.15算.
  const isPriced = made.productId === line.productId && made.productQty === undefined && line.productQty === undefined;
  const item = isPriced ? { ...made, price: line.price, amount: roundMoney(made.qty * line.price) } : made;
  // 海报 are all of one price, whatever size is told, and 宽80高120 may not have been understood.
  const isSame =
    Object.keys(to.figures).length > 0 &&
    item.productId === line.productId &&
    item.qtyExpr === line.qtyExpr &&
    item.qty === line.qty;
  if (!product || drafted.unmet.length > 0 || isSame) return notFound(line, textOf(to));
  const measure = item.productId === line.productId ? textOf(to) : "";
  return {
    item,
    noted: isOther ? `「${line.name}」换成「${item.name}」` : `项目改成「${item.name}」${measure}`,
    lacks,
  };
}

/** 其中10张彩色, and 一块改成80×120 of two: so many of the line are another one. */
function partOf(line: OrderDraftItem, { way, which, to }: LineChange): PieceOf<"count"> | undefined {
  const count = to.ofThem === "其中" ? to.figures.count : which.figures.count;
  // 一半做成桌牌
  const isChange = to.words.length > 0 || Object.keys({ ...to.traits, ...to.figures }).some((each) => each !== "count");
  const all = isSoldByArea(line) ? line.copies : line.qty;
  return way === "set" && isChange && count?.kind === "count" && count.value < all ? count : undefined;
}

const howTo = ({ text }: { text: string }) => ({ question: `这${text}要怎么改？草稿没有动。` });

const names = (lines: readonly OrderDraftItem[]) => {
  const isTwice = ({ name }: OrderDraftItem) => lines.filter((line) => line.name === name).length > 1;
  return lines.map((line) => `「${line.name}${isTwice(line) ? ` ${line.qtyExpr}` : ""}」`).join("");
};

/** So many more or fewer of the line. */
function moved(line: OrderDraftItem, { way, to }: LineChange): WantedItem | undefined {
  const { count, length } = to.figures;
  const { count: before, copies, length: long } = figuresOf(line);
  if (length?.kind === "length" && long?.kind === "length" && !count) {
    const value = roundQty(long.value + (way === "more" ? length.value : -length.value));
    return value > 0 ? { ...to, figures: { length: { ...length, value } } } : undefined;
  }
  // 翻倍
  if (!count && before?.kind === "count") return { ...to, figures: { count: { ...before, value: before.value * 2 } } };
  const old = copies && isIn(/[份本套册]/, count) ? copies : before;
  if (!count || !isA("count", "number")(count) || old?.kind !== "count") return undefined;
  const value = old.value + (way === "more" ? count.value : -count.value);
  return value > 0 ? { ...to, figures: { count: { ...count, value } } } : undefined;
}

/** 每班多两个 is said of each group that the line was counted for; undefined where nobody has told how many they are. */
function ofAllGroups({ which, to }: LineChange, { groups }: OrderDraftItem): WantedItem | undefined {
  const { count } = to.figures;
  if ((which.times !== 0 && to.times !== 0) || count?.kind !== "count") return to;
  return groups === undefined
    ? groups
    : { ...to, times: 1, figures: { ...to.figures, count: { ...count, value: count.value * groups } } };
}

/** 去掉两盒 of five leaves three. */
const isSomeOf = (line: OrderDraftItem, { figures: { count } }: WantedItem) =>
  count?.kind === "count" && (count.unit === line.unit || isSoldByArea(line) || count.value < line.qty);

/** 再来两本画册, where there are some. */
function isMoreOf({ way, to }: LineChange, lines: readonly OrderDraftItem[]): boolean {
  const isCount = Object.keys(to.traits).length === 0 && Object.keys(to.figures).join() === "count";
  return way === "add" && isCount && findOffers([{ ...NOTHING, words: to.words }], lines)[0]?.products.length === 1;
}

/** 再来一块80*120的 is of the same article, and 装订一下 is done to what stands there. */
function besideLines(to: WantedItem, lines: readonly OrderDraftItem[]): WantedItem {
  const last = lines.at(-1);
  if (!last) return to;
  const { words, traits } = wordsOf(last);
  // 顺便打20张A4 behind cards is a print.
  const isOther = /paper|colour/.test(Object.keys(to.traits).join()) && (!traits.paper || isBinding(last));
  if (to.words.length + to.unknown.length === 0 && !isOther) {
    // 一块户外一块户内 are of one size.
    const { size } = to.figures.area ? {} : figuresOf(last);
    return { ...to, words, traits: { ...traits, ...to.traits }, figures: { ...(size && { size }), ...to.figures } };
  }
  const isOnIt = to.words.some(isCraft) && Object.keys(to.figures).length === 0;
  return isOnIt ? { ...to, on: { ...NOTHING, words, traits, figures: figuresOf(last) } } : to;
}

export function changeLines(
  lines: readonly OrderDraftItem[],
  changes: readonly LineChange[],
  shop: Shop,
): ChangedLines | OpenChange {
  const result: ChangedLines = { items: [...lines], noted: [], told: [], settles: [], lacks: [] };
  const note = (noted: string, told = noted) => {
    if (result.noted.includes(noted)) return;
    result.noted.push(noted);
    result.told.push(told);
  };
  for (const told of changes) {
    const isNamed = told.to.words.length > 0;
    const isNew = isNamed && told.isMaybeNew && !isDrafted(told.to, result.items);
    const way = isMoreOf(told, result.items) ? "more" : isNew ? "add" : told.way;
    const change = { ...told, way };
    const { to } = change;
    if (way === "add") {
      const wanted = besideLines(to, result.items);
      const added = draftLines(findOffers([wanted], shop.products ?? []), shop.products ?? [], shop.customer);
      for (const { product, ...line } of added) {
        if (!product || line.unmet.length > 0)
          return { question: `「${shown(to) || textOf(to)}」在货品档案里没找到，草稿没有动。` };
        const { lacks, ...item } = draftItem(line, product);
        result.items.push(item);
        if (lacks) result.lacks.push(lacks);
        note(
          `加上「${item.name}」`,
          `「${item.name}」加上（${formatFixed(item.amount)} 元${line.isVariantOpen ? "，还没说要哪种规格，先按这个算" : ""}）`,
        );
      }
      continue;
    }
    const meant = linesMeant(change, result.items);
    if (meant.length === 0) return { question: `要改哪一项？草稿里有${names(lines)}，说出名字就行。` };
    const [only, other] = meant;
    const rest =
      way === "remove" && only && !other && isSomeOf(only, to) ? moved(only, { ...change, way: "less" }) : null;
    if (way === "remove" && !rest) {
      result.items = result.items.filter((line) => !meant.includes(line));
      note(`去掉${names(meant)}`, `${names(meant)}去掉`);
      continue;
    }
    if (way === "only") {
      const others = result.items.filter((line) => !meant.includes(line));
      result.items = result.items.filter((line) => meant.includes(line));
      if (others.length > 0) note(`去掉${names(others)}`, `${names(others)}去掉`);
      if (Object.keys(to.figures).length === 0) continue;
    }
    const part = only && !other && partOf(only, change);
    if (part) {
      const [left, others] = [
        redraft(
          only,
          moved(only, { ...change, way: "less", to: { ...NOTHING, figures: { count: part } } }) ?? to,
          shop,
        ),
        // Three of the boxes are three books.
        redraft(
          only,
          { ...to, figures: { ...to.figures, count: to.words.length > 0 ? { ...part, unit: "个" } : part } },
          shop,
        ),
      ];
      for (const next of [left, others]) if ("question" in next) return next;
      if ("item" in left && "item" in others) {
        // 只有10页是彩色, where all are: nobody said what the rest becomes.
        const isSame = others.item.productId === only.productId && others.item.spec === only.spec;
        if (isSame && String(Object.keys(to.figures)) === "count") return howTo(part);
        result.items = result.items.flatMap((each) => (each === only ? [left.item, others.item] : each));
        const { count: _, ...figures } = to.figures;
        note(`其中 ${part.text.trim()} 改成${textOf({ ...to, figures })}`);
      }
      continue;
    }
    // 有两个名字写错了
    if (way === "set" && to.ofThem === "其中" && to.figures.count) return howTo(to.figures.count);
    for (const line of meant) {
      const all = ofAllGroups(change, line);
      if (!all)
        return { question: `「${line.name}」一共是给几份人做的，我不知道。说总数就行，比如「多 6 ${line.unit}」。` };
      const wanted = rest ?? (way === "more" || way === "less" ? moved(line, { ...change, to: all }) : all);
      const next = wanted ? redraft(line, wanted, shop) : notFound(line, textOf(to));
      if ("question" in next) return next;
      result.items = result.items.map((each) => (each === line ? next.item : each));
      note(next.noted, next.noted.replace("数量 ", "数量改成 "));
      result.settles.push("尺寸", "数量", ...(to.traits.colour ? [COLOURS] : []));
      result.lacks = [];
      if (next.lacks) result.lacks.push(next.lacks);
    }
  }
  return result;
}

/** 做一百本，能不能便宜点 leaves the price as it was. */
const isCheaper = ({ kind, text }: Piece) => /^(?:unknown|deed)$/.test(kind) && /便宜|优惠|折/.test(text);
const tellsOfLines = (piece: Piece) =>
  SAYS(piece) ||
  (isDeed("remove", "raise", "lower")(piece) && !isCheaper(piece)) ||
  (piece.kind === "money" && piece.role === "fee");
/** What the lines can take besides; 收了50 tells of the payment. */
const isBeside = (piece: Piece) => isA("groups", "rate")(piece) || (piece.kind === "money" && piece.role !== "paid");

/** 改成6张, 再加海报2张, 名片不要了, 80×120的 */
export function changeItems(said: Later, draft: OrderDraft): Step {
  const { pieces, products, customer } = said;
  // 给金鼎物业也做海报5张 is another order, and 他要得多 tells why it is to be cheaper.
  if (pieces.some(isA("customer")) || !pieces.some(tellsOfLines)) return undefined;
  const read = readDraftChange(
    pieces.filter((piece) => !isCheaper(piece)),
    products,
    draft.items,
  );
  if (!read) return undefined;
  // What the price list lacks is wanted no more.
  const isLacked = ({ way, to }: (typeof read)[number]) =>
    way === "remove" && to.words.some((word) => draft.missing.includes(word.toUpperCase()));
  const settled = read.filter(isLacked).flatMap(({ to }) => to.words.map((word) => word.toUpperCase()));
  const changed = changeLines(
    draft.items,
    read.filter((change) => !isLacked(change)),
    { products, customer },
  );
  if ("question" in changed) return changed;
  said.pieces = pieces.filter((piece) => !tellsOfLines(piece) && !isBeside(piece));
  const { items, noted, told, settles, lacks } = changed;
  const gone = settled.map((word) => `「${word}」`).join("");
  const isWanted = (wish: string) => !settled.includes(wish.toUpperCase());
  return {
    fields: {
      items,
      ...(gone && { requirement: draft.requirement.split("，").filter(isWanted).join("，") }),
      missing: [...draft.missing.filter((word) => !settles.includes(word)), ...lacks],
    },
    noted: [...noted, ...(gone ? [`去掉${gone}`] : [])].join("，"),
    told: [...told, ...(gone ? [`${gone}去掉`] : [])].join("，"),
    settles: settled,
  };
}
