import { todayDate } from "../../../core/basics/dates";
import { roundMoney } from "../../../core/basics/numbers";
import { PAY_METHOD_ACCOUNTS } from "../../../core/cashFlow";
import { isA, type Piece } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import type { Money } from "../../../core/records/common";

// How much a sentence says was spent, and to whom it was paid. Where it can be read in two ways there is no amount:
// a question is better than a wrong figure.

const MOST = 10_000_000;
const isSmall = isA("blank", "filler");
/** 充值500元送50元 */
const CAME_BACK = /[送返找减省]了?$/;

/** "2026" in 交2026房租 is a year. */
const isYear = ({ text, value }: { text: string; value: number }) =>
  /^\d{4}$/.test(text) && Math.abs(value - Number(todayDate().slice(0, 4))) <= 1;

/** Whether the piece is an amount, and no number of goods. */
function isAmount(piece: Piece, before: Piece | undefined, next: Piece | undefined): boolean {
  if (before && CAME_BACK.test(before.text)) return false;
  const isMarked = before?.kind === "deed" || before?.kind === "link";
  if (piece.kind === "money") return piece.role !== "price";
  // 3块KT板 are three boards, but 200块电费 is money.
  if (piece.kind === "count") {
    return piece.unit === "块" && (!isA("goods", "unknown")(next ?? piece) || /[费税租]/.test(next?.text ?? ""));
  }
  if (piece.kind !== "number" || isYear(piece)) return false;
  // 付一半 is no yuan.
  if (!/^\d|[百千万]/.test(piece.text)) return isMarked && piece.text.includes("十");
  return isMarked || piece.value >= 100 || !next || isA("link", "deed")(next);
}

/** Every figure that can be the amount. */
function amountsIn(pieces: readonly Piece[]) {
  const said = pieces.filter((piece) => !isSmall(piece));
  return said.flatMap((piece, place) => {
    const before = said[place - 1];
    const value = "value" in piece ? roundMoney(Number(piece.value)) : 0;
    const isTotal = before?.kind === "link" && before.link === "total";
    return value > 0 && value <= MOST && isAmount(piece, before, said[place + 1]) ? [{ value, isTotal }] : [];
  });
}

export const tellsAmount = (pieces: readonly Piece[]) => amountsIn(pieces).length > 0 || pieces.some(isA("money"));

/** The one amount that is told; null when there is none, or several without their sum. */
export function findAmount(pieces: readonly Piece[]): Money | null {
  const found = amountsIn(pieces);
  const totals = found.filter(({ isTotal }) => isTotal);
  const amounts = new Set((totals.length > 0 ? totals : found).map(({ value }) => value));
  const [amount = null] = amounts;
  if (amounts.size > 0) return amounts.size === 1 ? amount : null;
  // 胶水一瓶8块 is one of them; of ten boxes at 120 nobody has told the sum.
  const [price, other] = pieces.filter(isA("money"));
  return price && !other && !pieces.some(isA("count")) ? price.value : null;
}

export const parseExpenseAmount = (text: string) => findAmount(readSentence(text).pieces);
/** Where the name of a payee or of goods ends. */
const AFTER_NAME = [
  "报销|转[了给账]|花[了费]|花(?=\\s*\\d)|付[了款给]|付(?=\\s*\\d)|交[了给]|交(?=\\s*\\d)|充[了值]|给|用[了的]?|一?共|买|采购|发(?=工资|奖金)",
  "记账|记一笔|挂账|赊|先?欠|微信|支付|现金|转账|刷卡|[今昨前明]天|[这本上]个?月|[一二两三四五六七八九][十百千万块元]",
  "[送寄做换]|打车|加油",
].join("|");
const LETTER = String.raw`[\u4e00-\u9fa5a-z·]`;
const NAME = `(?![了过的])((?:(?!${AFTER_NAME})${LETTER}){2,20})`;
const MEASURE_WORD = "[台个张把部条件套包箱瓶点些]?";

const PAYEES = [
  // 给店里买 and 给晨光送货 tell for whom, not whom the money went to.
  String.raw`给\s*${NAME}(?=${AFTER_NAME}|(?!${LETTER}))(?!\s*(?:买|采购|充|用|[送寄做换]|打车|加油))`,
  String.raw`(?:买|采购|支付(?!宝)|(?<!支)付(?!的)|充值)[了过]?${MEASURE_WORD}\s*的?\s*${NAME}`,
].map((pattern) => new RegExp(pattern, "i"));

/** What was paid for, behind the one it was paid to: 王师傅维修费. */
const FEES =
  "水电|电话|手机|宽带|快递|维修|修理|安装|加工|设计|制作|广告|人工|物业|停车|管理|服务|搬运|[水电话网运邮餐]";
const PAID_FOR = new RegExp(
  `的?(?:房租|租金|工资|工钱|薪水|奖金|提成|定金|押金|货款|尾款|税款?|社保|公积金|(?:${FEES})费|[元块])$`,
);
const NOBODY = /^(?:客户|客人|顾客|公司|店里|自己|大家|我们?)$/;

const isFigure = isA("number", "count", "size", "area", "length", "pages", "period", "day", "code");

/** Whom or what the sentence names behind a word of paying or buying; empty for nobody. */
export function findPayee(pieces: readonly Piece[]): string {
  const isPrice = (piece: Piece) => piece.kind === "money" && piece.role === "price";
  const read = pieces.map((piece) => (isFigure(piece) || isPrice(piece) ? " " : piece.text)).join("");
  for (const pattern of PAYEES) {
    const name = pattern.exec(read)?.[1]?.replace(PAID_FOR, "") ?? "";
    if (name.length >= 2 && !NOBODY.test(name)) return name.toUpperCase();
  }
  return "";
}

const PAY_WORDS: Readonly<Record<string, string>> = { 转账: "银行转账", 刷卡: "POS刷卡" };
/** 微信付的, 付了500元支付宝: but 微信推广费 was paid for, not with. */
const PAID_WITH = /(微信|支付宝|现金|转账|刷卡)(?=\s*(?:[付支转给交出扫]|[，,。；;、]|$))/;

/** The name of the account that the money left, or came to, by the way of paying that the sentence names. */
export function findPaidAccount(text: string): string | undefined {
  const [, word = ""] = PAID_WITH.exec(text.trim()) ?? [];
  return PAY_METHOD_ACCOUNTS[PAY_WORDS[word] ?? word];
}
