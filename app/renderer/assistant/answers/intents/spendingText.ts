import { todayDate } from "../../../core/basics/dates";
import { roundMoney } from "../../../core/basics/numbers";
import { readNumeral } from "../../../core/basics/numerals";
import { NUMBER, UNITS } from "../../../core/reading/figures";
import { isA, type Piece, type PieceOf, textOf } from "../../../core/reading/pieces";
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

/** 买水50微信付的, 买了盆花68放店里 */
const BEHIND_SUM = /^(?:用?(?:微信|支付宝|现金|对公|公账|刷卡)|[从放给送忘])/;

/** Of a board fewer are pieces of it. */
const FEWEST_YUAN = 10;

/** Whether the piece is an amount, and no number of goods. */
export function isAmount(piece: Piece, before: Piece | undefined, next: Piece | undefined): boolean {
  if (before && CAME_BACK.test(before.text)) return false;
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
        !isA("goods", "trait", "unknown")(next ?? piece) ||
        BEHIND_SUM.test(next?.text ?? "") ||
        /[费税租]/.test(`${before?.text}${next?.text}`))
    );
  }
  // 八十斤
  if (piece.kind !== "number" || isYear(piece) || /^(?:公?斤|吨|度|升|公里)/.test(next?.text ?? "")) return false;
  // 付一半 is no yuan.
  if (!/^\d|[十百千万]/.test(piece.text)) return false;
  const isCount = Number.isInteger(piece.value) && piece.value < 100;
  // 去程25回程30 tells two sums, and 退了我50话费 one.
  const isMatter =
    isA("unknown", "category")(next ?? piece) && (before?.kind === "unknown" || /[费税租]/.test(next?.text ?? ""));
  return (
    isMarked ||
    !isCount ||
    isMatter ||
    !next ||
    isA("link", "deed", "day", "period", "field", "value")(next) ||
    BEHIND_SUM.test(next.text)
  );
}

const IS_LATER = new RegExp(PAID_LATER);
/** What is still owed, or belongs to another sum: 还欠三百, 其中一百是隔壁的. */
const IS_NO_PAYMENT = /(?:欠|剩下?|还差|其中)[的了着]*$/;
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

/** Every figure that can be the amount. */
function amountsIn(pieces: readonly Piece[]) {
  const said = pieces.filter((piece) => !isSmall(piece));
  return said.flatMap((piece, place) => {
    const before = said[place - 1];
    const value = "value" in piece ? roundMoney(Number(piece.value)) : 0;
    const isTotal = before?.kind === "link" && before.link === "total";
    const next = said[place + 1];
    const isRough = next?.text.startsWith("多") === true;
    const { before: lead, part } = partAround(pieces, piece);
    const isDebt = IS_NO_PAYMENT.test(lead) || IS_LATER.test(part);
    const isFirst = IS_FIRST.test(lead);
    return value > 0 && value <= MOST && isAmount(piece, before, next)
      ? [{ value, isTotal, isRough, isDebt, isFirst }]
      : [];
  });
}

export const tellsAmount = (pieces: readonly Piece[]) => amountsIn(pieces).length > 0 || pieces.some(isA("money"));

/** 两天半 */
function countIn(text: string, unit: string): number | undefined {
  const [, figure = "", half] = new RegExp(`${NUMBER}\\s*${unit}(半)?`).exec(text) ?? [];
  const count = readNumeral(figure);
  return count && half ? count + 0.5 : count;
}

/** What so many cost at this price each: 胶水一瓶8块 is one of them, and 一趟18，一趟22 are two. */
function priceOfAll(pieces: readonly Piece[]): Money | null {
  const prices = pieces.flatMap((piece) => (piece.kind === "money" && piece.role === "price" ? piece : []));
  const counts = pieces.filter(isA("count"));
  const rest = pieces.map((piece) => (isA("money")(piece) ? "" : piece.text)).join("");
  const units = prices.map(({ text }) => /[一每/](?:个(?=人))?(\D)/.exec(text)?.[1] ?? "");
  // 两个工人，一人150
  const countedBy = (unit: string) => (unit === "人" ? "[个位名人]" : unit || `[${UNITS}]`);
  const isCountedBy = (unit: string, { text, unit: own }: PieceOf<"count">) =>
    new RegExp(countedBy(unit)).test(text + own);
  const countOf = (unit: string) =>
    countIn(rest, countedBy(unit)) ?? counts.find((count) => isCountedBy(unit, count))?.value;
  const areOneEach = prices.length > 1 && new Set(units).size === 1;
  // 胶带两卷，8块一盒 does not tell how many.
  const isOpen = counts.some((count) => !units.some((unit) => isCountedBy(unit, count)));
  const isOther = areOneEach && (countOf(units[0] ?? "") ?? prices.length) !== prices.length;
  // Of 200一个，仨人 nobody says how much it was.
  // 一人一天100，发了两天
  const isDaily =
    /[一每]天/.test(textOf(pieces)) && pieces.some(isA("period")) && counts.some(({ value }) => value > 1);
  const areUncounted = units.every((unit) => countOf(unit) === undefined) && rest.includes("人");
  if (prices.length === 0 || isDaily || isOpen || isOther || areUncounted) return null;
  return roundMoney(
    prices.reduce((sum, { value }, place) => sum + value * (areOneEach ? 1 : (countOf(units[place] ?? "") ?? 1)), 0),
  );
}

const CHANGE = new RegExp(`找(?:[回来零了给他她我们]|人家)*${NUMBER}(?=元|块|[,，。]|$)`);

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
  IS_LATER.test(textOf(pieces)) && !/[付给转打交结还收]了|[十百千万\d].*(?:剩|其余|余下)/.test(textOf(pieces));

const SEVERAL_TIMES = new RegExp(`[每一]个?(月|天|年|季度)[^,，]{0,2}${NUMBER}.*(?![一1])${NUMBER}个\\1`);

/** The one amount that is told, less the change that was given back; null when there is none, or several without their sum. */
export function findAmount(pieces: readonly Piece[]): Money | null {
  const change = readNumeral(CHANGE.exec(textOf(pieces))?.[1] ?? "") ?? 0;
  const all = amountsIn(pieces).filter(({ value }) => value !== change);
  // 每月四百，交了三个月的
  if (SEVERAL_TIMES.test(textOf(pieces)) && !all.some(({ isTotal }) => isTotal) && all.length > 0) return null;
  // 欠的540，今天还了300
  const paid = all.filter(({ isDebt }) => !isDebt);
  const parts = partsPaid(all);
  const found = parts.length > 0 ? parts : paid.length > 0 ? paid : all;
  // Of 五百多 the user has to say how much.
  if (found.some(({ isRough }) => isRough)) return null;
  const totals = found.filter(({ isTotal }) => isTotal);
  const amounts = new Set((totals.length > 0 ? totals : found).map(({ value }) => value));
  const [amount = null] = amounts;
  if (amounts.size === 0) return priceOfAll(pieces);
  // 胶带两卷，一卷8块，剪刀15 tells two.
  const others = totals.length === 0 && pieces.some((piece) => piece.kind === "money" && piece.role === "price");
  if (amounts.size !== 1 || amount === null || (others && priceOfAll(pieces) !== amount)) return null;
  return change < amount ? roundMoney(amount - change) : amount;
}

const COSTS = COST_WORDS.map(([category, words]) => ({
  category,
  words: new RegExp(words.trim().split(/\s+/).join("|"), "i"),
}));

/** Every word of a cost. Paper and ink may be ordered as well. */
export const COST_PATTERN = COSTS.filter(({ category }) => category !== "办公耗材")
  .map(({ words }) => words.source)
  .join("|");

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
