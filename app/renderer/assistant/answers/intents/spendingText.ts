import { todayDate } from "../../../core/basics/dates";
import { roundMoney } from "../../../core/basics/numbers";
import { readNumeral } from "../../../core/basics/numerals";
import { NUMBER, UNITS } from "../../../core/reading/figures";
import { isA, isDeed, type Piece, textOf } from "../../../core/reading/pieces";
import type { Money } from "../../../core/records/common";
import { EXPENSE_CATEGORIES } from "../../../core/vocabulary";
import { PAID_LATER } from "../records/recordWords.data";
import { COST_WORDS } from "./costWords.data";

// How much a sentence says was spent, and to whom it was paid. Where it can be read in two ways there is no amount:
// a question is better than a wrong figure.

const MOST = 10_000_000;
const isSmall = isA("blank", "filler");
/** 充值500元送50元 */
const CAME_BACK = /(?<![闪寄收])[送返找减省]了?$|找回来?$/;

/** "2026" in 交2026房租 is a year. */
export const isYear = ({ text, value }: { text: string; value: number }) =>
  /^\d{4}$/.test(text) && Math.abs(value - Number(todayDate().slice(0, 4))) <= 1;

/** 买水50微信付的, 买了盆花68放店里, 午饭28 店里出 */
const BEHIND_SUM = /^(?:用?(?:微信|支付宝|现金|对公|公账|刷卡)|[从放给送忘]|店里|抽屉|钱箱)/;

/** Of a board fewer are pieces of it. */
export const FEWEST_YUAN = 10;

/** Whether the piece is an amount, and no number of goods. */
export function isAmount(piece: Piece, before: Piece | undefined, next: Piece | undefined): boolean {
  if (before && CAME_BACK.test(before.text)) return false;
  // 收了八十斤, 办酒三十桌
  if (/^(?:公?斤|吨|度|升|公里|桌)/.test(next?.text ?? "") && !/[元块圆钱]$/.test(piece.text)) return false;
  // 宣传单再给我来五千 orders so many.
  if (piece.kind === "number" && before?.text.endsWith("我来")) return false;
  const isMarked = before !== undefined && isA("deed", "link", "tells")(before);
  if (piece.kind === "money") return piece.role !== "price";
  // 3块KT板 and KT板两块 are boards, but 200块电费 is money.
  if (piece.kind === "count") {
    // KT板两块
    if (before?.kind === "goods" && /[板牌]$/.test(before.word) && piece.value < FEWEST_YUAN) return false;
    return (
      piece.unit === "块" &&
      !(before?.kind === "goods" && /[板牌匾]$/.test(before.text)) &&
      (piece.value >= 100 ||
        // 快递十五块寄样品
        before?.kind === "category" ||
        // 多给了5块 说不用找了
        (isDeed("pay")(before) && !isA("goods", "trait")(next ?? piece)) ||
        !isA("goods", "trait", "unknown")(next ?? piece) ||
        BEHIND_SUM.test(next?.text ?? "") ||
        /[费税租]/.test(`${before?.text}${next?.text}`))
    );
  }
  if (piece.kind !== "number" || isYear(piece)) return false;
  // 付一半 is no yuan.
  if (!/^\d|[十百千万]/.test(piece.text)) return false;
  const isCount = Number.isInteger(piece.value) && piece.value < 100;
  // 去程25回程30 tells two sums, and 退了我50话费 one.
  const isMatter =
    isA("unknown", "category")(next ?? piece) &&
    (isA("unknown", "category")(before ?? piece) || /[费税租]/.test(next?.text ?? ""));
  return (
    isMarked ||
    !isCount ||
    isMatter ||
    !next ||
    // 两桶水 24 小陈付的
    isA("link", "deed", "day", "period", "field", "value", "colleague")(next) ||
    BEHIND_SUM.test(next.text)
  );
}

const IS_LATER = new RegExp(PAID_LATER);
/** What is still owed, or belongs to another sum: 还欠三百, 其中一百是隔壁的. */
const IS_NO_PAYMENT = /(?:欠|剩下?|还差|其中)[的了着]*$/;
/** What was paid in the end: 八百八他让我抹三十，就收了他八百五. */
const IS_FINAL = /(?:实际?|只|就)[收给付转][了到他她]*$|收(?:[他她]们?|人家)$/;
const IS_FIRST = /(?:先|[这本][次回])(?:[付给交转打][了他她]*)+$/;

/** What is said with the piece between two commas, before its figure and as a whole. */
function partAround(pieces: readonly Piece[], piece: Piece) {
  const isEnd = pieces.map(({ text }) => /^[,，。；;]$/.test(text));
  const place = pieces.indexOf(piece);
  const end = isEnd.indexOf(true, place);
  const start = isEnd.lastIndexOf(true, place) + 1;
  const [verb = ""] = /^\D*?(?=[一二两三四五六七八九十百千万\d])/.exec(piece.text) ?? [];
  return {
    before: textOf(pieces.slice(start, place)) + verb,
    part: textOf(pieces.slice(start, end < 0 ? undefined : end)),
  };
}

/** What a price can be for one of. */
const UNIT = "个?(季度|公斤|小时|[^\\s\\d,，块共起下样直定般些点会边半一二两三四五六七八九十百千万])";
const ONE = new RegExp(`(?:每|(?<![十百千万]|[续交付]了?)一)${UNIT}`, "g");
const LEADS_TO_PRICE = new RegExp(`(?:${ONE.source}[发给补付卖是要]?了?|每${UNIT}\\D{0,6})$`);
const IS_SPAN = /^[\d一二两三四五六七八九十半]{1,2}(?!月)个?[天月年季周星礼小]/;
const IS_TIME = /[天月年季时]/;
const SPELT: Readonly<Record<string, string>> = {
  ...{ 半年: "6个月", 一年: "12个月", 仨: "三个", 俩: "两个" },
  ...{ 来回: "两趟", 往返: "两趟" },
};
const spelt = (text: string) => text.replace(/[半一]年|[仨俩]|来回|往返/g, (said) => SPELT[said] ?? said);
const COUNTED_BY: Readonly<Record<string, string>> = { 人: "[个位名人]", 月: "个月", 季度: "个季度", 小时: "个?小时" };

/** For one of what the figure is the price: 一斤八毛, 每人发了100, 一人一天150; nothing where it is none. */
function pricedFor(lead: string, piece: Piece): readonly string[] | undefined {
  const before = lead.replace(/(?<=来回|往返)各/, "每趟").replace(/人均|各(?!种)/, "每人");
  const isOfOne = LEADS_TO_PRICE.test(before);
  if (!isOfOne && !(piece.kind === "money" && piece.role === "price")) return undefined;
  const said = `${isOfOne ? before : ""} ${piece.text.replace("/", "每")}`;
  const units = new Set([...said.matchAll(ONE)].map(([, unit = ""]) => unit));
  return units.size > 0 ? [...units] : [""];
}

/** Every figure that can be the amount, or the price of one. */
function sumsIn(pieces: readonly Piece[]) {
  const said = pieces.filter((piece) => !isSmall(piece));
  return said.flatMap((piece, place) => {
    const before = said[place - 1];
    const value = "value" in piece ? roundMoney(Number(piece.value)) : 0;
    const isPrice = piece.kind === "money" && piece.role === "price";
    const isTotal = before?.kind === "link" && before.link === "total";
    const next = said[place + 1];
    const isRough = next?.text.startsWith("多") === true;
    const { before: lead, part } = partAround(pieces, piece);
    const isDebt = IS_NO_PAYMENT.test(lead) || IS_LATER.test(part);
    const isFirst = IS_FIRST.test(lead);
    const isFinal = IS_FINAL.test(lead);
    const units = isTotal ? undefined : pricedFor(lead, piece);
    // 5杯奶茶，12一杯
    const [of] = /^[\u4e00-\u9fa5]/.exec(next?.text ?? "") ?? [];
    const isCount =
      (piece.kind === "number" && of && new RegExp(`[一每]${of}`).test(textOf(pieces))) ||
      // 切割垫2块，一块38
      (piece.kind === "count" &&
        !isTotal &&
        pieces.some((each) => isA("money")(each) && each.role === "price" && /^[一每]块|[一每/]块$/.test(each.text)));
    return value > 0 && value <= MOST && (isPrice || (!isCount && isAmount(piece, before, next)))
      ? [{ piece, value, isTotal, isRough, isDebt, isFirst, isFinal, units }]
      : [];
  });
}
export const amountsIn = (pieces: readonly Piece[]) => sumsIn(pieces).filter(({ units }) => !units);

export const tellsAmount = (pieces: readonly Piece[]) => amountsIn(pieces).length > 0 || pieces.some(isA("money"));

/** Each figure that is the price of one. */
export const pricesIn = (pieces: readonly Piece[]) =>
  sumsIn(pieces).flatMap(({ units, ...sum }) => (units ? { ...sum, units } : []));

/** 两天半 */
function countIn(text: string, unit: string): number | undefined {
  const [, figure = "", half] = new RegExp(`${NUMBER}\\s*${unit}(半)?`).exec(text) ?? [];
  const count = readNumeral(figure);
  return count && half ? count + 0.5 : count;
}

/** The shop pays only its part of it. */
export const SHARED = /AA制?|平摊|[分均]摊|[我自]己?那份/i;

/** What so many cost at this price each: 胶水一瓶8块 is one of them, and 一趟18，一趟22 are two. */
export function priceOfAll(pieces: readonly Piece[]): Money | null {
  const prices = pricesIn(pieces);
  const [first, second] = prices;
  if (first && !second && SHARED.test(textOf(pieces))) return first.value;
  if (!first) return null;
  const others = pieces.filter((piece) => !prices.some((price) => price.piece === piece));
  const rest = spelt(textOf(others)).replace(ONE, " ");
  const countedBy = (unit: string) => COUNTED_BY[unit] ?? (unit || `[${UNITS}斤吨度升]`);
  const countOf = (unit: string) => countIn(rest, countedBy(unit));
  const units = [...new Set(prices.flatMap((price) => price.units))];
  const areOneEach = prices.length > 1 && new Set(prices.map((price) => price.units.join())).size === 1;
  // 胶带两卷，8块一盒 does not tell how many, nor does 每天四百，干了两个星期.
  const areTimed = units.some((unit) => IS_TIME.test(unit));
  // 一年668
  const isOne = (text: string) => text === "一个" || units.some((unit) => text === `一${unit}`);
  const isCounted = ({ kind, text }: Piece) => !isOne(text) && (kind === "count" || (areTimed && IS_SPAN.test(text)));
  const counted = others.filter(isCounted);
  const isOpen = counted.some(({ text }) => !units.some((unit) => new RegExp(countedBy(unit)).test(spelt(text))));
  const isOther = areOneEach && (countOf(units[0] ?? "") ?? prices.length) !== prices.length;
  // Of 一斤八毛 and 每人两百 nobody takes one for granted.
  const areMany = (unit: string) => /[人斤]/.test(unit) || (!IS_TIME.test(unit) && /[每各]/.test(textOf(pieces)));
  const areUncounted = !pieces.some(isA("colleague")) && units.some((unit) => areMany(unit) && !countOf(unit));
  // 跟小李一人一份盒饭，13块一份 are more than one.
  const areShared = /[一每]人一[份个杯碗]/.test(textOf(pieces)) && !countOf("人");
  if (isOpen || isOther || areUncounted || areShared) return null;
  const timesOf = (each: readonly string[]) => each.reduce((times, unit) => times * (countOf(unit) ?? 1), 1);
  return roundMoney(prices.reduce((sum, price) => sum + price.value * (areOneEach ? 1 : timesOf(price.units)), 0));
}

const CHANGE = new RegExp(`(?<!多)找(?:[回来零了给他她我们]|人家)*${NUMBER}(?=元|块|[,，。]|$)`);

/** Of 一共三百，先给了两百 and 一共三百，给了两百，还欠一百 only the two hundred were paid. */
const partsPaid = (all: ReturnType<typeof amountsIn>) =>
  all.filter(
    ({ value, isFirst, isDebt }) =>
      !isDebt &&
      all.some((whole) => {
        const isRest = (rest: Money) => all.some((other) => other.isDebt && other.value === rest);
        return whole.value > value && (isFirst || isRest(roundMoney(whole.value - value)));
      }),
  );

/** Whether what is still owed is told beside what was paid. */
export function isPaidInPart(pieces: readonly Piece[]): boolean {
  const all = amountsIn(pieces);
  return partsPaid(all).length > 0 || (all.some(({ isDebt }) => isDebt) && !all.every(({ isDebt }) => isDebt));
}

/** Whether all that the sentence tells of is still to be paid: 说好下周付六百, but not 先还三百 剩下的下周再给. */
export const isPaidLater = (pieces: readonly Piece[]) =>
  /没(?:看[到见]|收到|见着|到账)/.test(textOf(pieces)) ||
  (IS_LATER.test(textOf(pieces)) && !/[付给转打交结还收]了|[十百千万\d].*(?:剩|其余|余下)/.test(textOf(pieces)));

const IS_PRIVATE = /自[己家]|家里|私人|个人/;
/** 超市花了95，其中40是店里的垃圾袋，其他是我自己的: what the shop has to pay of it. */
function partOfShop(pieces: readonly Piece[], all: ReturnType<typeof amountsIn>) {
  const partOf = ({ piece }: { piece: Piece }) => partAround(pieces, piece).part;
  const isMixed = all.length > 1 && IS_PRIVATE.test(textOf(pieces));
  return isMixed ? all.filter((sum) => /店里|公司/.test(partOf(sum)) && !IS_PRIVATE.test(partOf(sum))) : [];
}

/** The one amount that is told, less the change that was given back; null when there is none, or several without their sum. */
export function findAmount(pieces: readonly Piece[]): Money | null {
  const change = readNumeral(CHANGE.exec(textOf(pieces))?.[1] ?? "") ?? 0;
  const all = amountsIn(pieces).filter(({ value }) => value !== change);
  // 欠的540，今天还了300
  const paid = all.filter(({ isDebt }) => !isDebt);
  const parts = partsPaid(all);
  const final = all.filter(({ isFinal }) => isFinal);
  const [found = all] = [partOfShop(pieces, all), final, parts, paid].filter(({ length }) => length > 0);
  // Of 五百多 the user has to say how much.
  if (found.some(({ isRough }) => isRough)) return null;
  const totals = found.filter(({ isTotal }) => isTotal);
  const amounts = new Set((totals.length > 0 ? totals : found).map(({ value }) => value));
  // 买纸花了88，又买了88的墨 and 昨天运费18，今天运费18 tell two, though they are equal.
  const days = new Set(pieces.flatMap((piece) => ("range" in piece && piece.range?.from) || []));
  const areApart =
    (days.size > 1 && !/才[付给交结]/.test(textOf(pieces))) || /[,，]\s*(?:又|另外|还有)/.test(textOf(pieces));
  if (totals.length === 0 && found.length > 1 && amounts.size === 1 && areApart) return null;
  const [amount = null] = amounts;
  if (amounts.size === 0) return priceOfAll(pieces);
  // 胶带两卷，一卷8块，剪刀15 tells two.
  const others = totals.length === 0 && pricesIn(pieces).length > 0;
  // 八个人每人380，先交了1000 is not all.
  const whole = others ? priceOfAll(pieces) : amount;
  const isPart = whole !== null && amount !== null && whole > amount && found.every(({ isFirst }) => isFirst);
  if (amounts.size !== 1 || amount === null || (whole !== amount && !isPart)) return null;
  return change < amount ? roundMoney(amount - change) : amount;
}

const COSTS = COST_WORDS.map(([category, words]) => ({
  category,
  words: new RegExp(words.trim().split(/\s+/).join("|"), "i"),
}));

/** The kind of expense that the text names, or that its words tell of; 其他 also where it names a cost of no other kind. */
export const costIn = (text: string) =>
  EXPENSE_CATEGORIES.find((category) => category !== "其他" && text.includes(category)) ??
  COSTS.find(({ words }) => words.test(text))?.category ??
  null;

/** The same, where it has a kind of its own. */
export function expenseCategory(text: string) {
  const category = costIn(text);
  return category === "其他" ? null : category;
}
