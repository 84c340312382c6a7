import { todayDate } from "../../../core/basics/dates";
import { roundMoney } from "../../../core/basics/numbers";
import { isA, type Piece } from "../../../core/reading/pieces";
import type { Money } from "../../../core/records/common";
import { EXPENSE_CATEGORIES } from "../../../core/vocabulary";
import { COST_WORDS } from "./costWords.data";

// How much a sentence says was spent, and to whom it was paid. Where it can be read in two ways there is no amount:
// a question is better than a wrong figure.

const MOST = 10_000_000;
const isSmall = isA("blank", "filler");
/** 充值500元送50元 */
const CAME_BACK = /(?<![闪寄收])[送返找减省]了?$/;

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
  const isMarked = before !== undefined && isA("deed", "link", "tells")(before);
  if (piece.kind === "money") return piece.role !== "price";
  // 3块KT板 are three boards, but 200块电费 is money.
  if (piece.kind === "count") {
    // KT板两块
    if (before?.kind === "goods" && /[板牌]$/.test(before.word) && piece.value < FEWEST_YUAN) return false;
    return (
      piece.unit === "块" &&
      (piece.value >= 100 ||
        !isA("goods", "unknown")(next ?? piece) ||
        BEHIND_SUM.test(next?.text ?? "") ||
        /[费税租]/.test(`${before?.text}${next?.text}`))
    );
  }
  if (piece.kind !== "number" || isYear(piece)) return false;
  // 付一半 is no yuan.
  if (!/^\d|[十百千万]/.test(piece.text)) return false;
  const isCount = Number.isInteger(piece.value) && piece.value < 100;
  return (
    isMarked ||
    !isCount ||
    !next ||
    isA("link", "deed", "day", "period", "field", "value")(next) ||
    BEHIND_SUM.test(next.text)
  );
}

/** Every figure that can be the amount. */
function amountsIn(pieces: readonly Piece[]) {
  const said = pieces.filter((piece) => !isSmall(piece));
  return said.flatMap((piece, place) => {
    const before = said[place - 1];
    const value = "value" in piece ? roundMoney(Number(piece.value)) : 0;
    const isTotal =
      (before?.kind === "link" && before.link === "total") || (piece.kind === "money" && piece.role === "total");
    const next = said[place + 1];
    const isRough = next?.text.startsWith("多") === true;
    return value > 0 && value <= MOST && isAmount(piece, before, next) ? [{ value, isTotal, isRough }] : [];
  });
}

export const tellsAmount = (pieces: readonly Piece[]) => amountsIn(pieces).length > 0 || pieces.some(isA("money"));

/** What so many cost at this price each; 胶水一瓶8块 is one of them. */
function priceOfAll(pieces: readonly Piece[]): Money | null {
  const [price, other] = pieces
    .filter((piece) => piece.kind === "money" && piece.role === "price")
    .filter(isA("money"));
  const [count, another] = pieces.filter(isA("count"));
  if (!price || other || another) return null;
  // Of 200一个，仨人 nobody says how much it was.
  if (!count) return pieces.some(({ text }) => text.includes("人")) ? null : price.value;
  return price.text.includes(count.unit) ? roundMoney(price.value * count.value) : null;
}

/** The one amount that is told; null when there is none, or several without their sum. */
export function findAmount(pieces: readonly Piece[]): Money | null {
  const found = amountsIn(pieces);
  // Of 五百多 the user has to say how much.
  if (found.some(({ isRough }) => isRough)) return null;
  const totals = found.filter(({ isTotal }) => isTotal);
  const amounts = new Set((totals.length > 0 ? totals : found).map(({ value }) => value));
  const [amount = null] = amounts;
  if (amounts.size === 0) return priceOfAll(pieces);
  // 胶带两卷，一卷8块，剪刀15 tells two.
  const others = totals.length === 0 && pieces.some((piece) => piece.kind === "money" && piece.role === "price");
  return amounts.size === 1 && !(others && priceOfAll(pieces) !== amount) ? amount : null;
}

/** Where the name of a payee or of goods ends. */
const AFTER_NAME = [
  "报销|转[了给账]|结(?!账)|修(?!理)|预支|自[己用]|花[了费]|花(?=\\s*\\d)|付[了款给]|付(?=\\s*\\d)|交(?![通警])|充|给|用[了的]?|一?共|买|采购|发(?=了|工资|奖金)",
  "记账|记一笔|挂账|赊|先?欠|微信|支付|现金|转账|刷卡|[今昨前明]天|[这本上]个?月|[一二两三四五六七八九][十百千万块元]",
  "[送寄做换点了]|打车|加油|那[里儿边]",
].join("|");
const LETTER = String.raw`[\u4e00-\u9fa5a-z·]`;
const NAME = `(?![了过的钱款记])((?:(?!${AFTER_NAME})${LETTER}){2,20})`;
const MEASURE_WORD = "[台个张把部条件套包箱瓶点些]?";

const PAYEES = [
  // 给店里买 and 给晨光送货 tell for whom, not whom the money went to.
  String.raw`给\s*${NAME}(?=${AFTER_NAME}|(?!${LETTER}))(?!\s*(?:买|采购|充|用|[送寄做换]|打车|加油|交[^了给\s\d]))`,
  // What was bought is nobody who was paid: it stands in the remark.
  String.raw`(?:支付(?!宝)|(?<!支)付(?!的)|充值)[了过]?${MEASURE_WORD}\s*的?\s*${NAME}`,
  String.raw`(?:在|跟|从|找)\s*${NAME}(?=(?:那[里儿边]?)?(?:买|采购|拿|修))`,
].map((pattern) => new RegExp(pattern, "i"));

/** What was paid for, behind the one it was paid to: 王师傅维修费. */
const FEES =
  "水电|电话|手机|宽带|快递|维修|修理|安装|加工|外协|设计|制作|广告|人工|物业|停车|管理|服务|搬运|[水电话网运邮餐]";
const PAID_FOR = new RegExp(
  `的?(?:房租|租金|工资|工钱|薪水|奖金|提成|定金|押金|货款|尾款|税款?|社保|公积金|(?:${FEES})费|[元块])$`,
);
const NOBODY = /^(?:客户|客人|顾客|公司|店里|自己|大家|大伙|[我你他她].*|抽屉|网上|外面|楼下)$/;

const isFigure = isA("number", "count", "size", "area", "length", "pages", "period", "day", "code");

/** Whom or what the sentence names behind a word of paying or buying; empty for nobody. */
export function findPayee(pieces: readonly Piece[]): string {
  const isPrice = (piece: Piece) => piece.kind === "money" && piece.role === "price";
  const read = pieces.map((piece) => (isFigure(piece) || isPrice(piece) ? " " : piece.text)).join("");
  for (const pattern of PAYEES) {
    const name =
      pattern
        .exec(read)?.[1]
        ?.replace(PAID_FOR, "")
        .replace(/[的了]$/, "") ?? "";
    if (name.length >= 2 && !NOBODY.test(name)) return name.toUpperCase();
  }
  return "";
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
