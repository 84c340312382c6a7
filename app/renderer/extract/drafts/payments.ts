import { formatFixed, roundMoney, sumMoney } from "../../core/basics/numbers";
import { readNumeral } from "../../core/basics/numerals";
import { PREPAID_WORDS, payMethodFromText, payMethodsIn } from "../../core/reading/payMethodText";
import { isA, isDeed, textOf } from "../../core/reading/pieces";
import type { Money } from "../../core/records/common";
import { ON_ACCOUNT } from "../../core/vocabulary";
import { PREPAID, type ToldPayment } from "../../parts/handoff/orderDrafts";
import { IS_REST, isPayment, type MoneyPiece, ON_CREDIT, type OrderText } from "./orderText";

// What a sentence tells of an order's payment, part by part: 先用预存，不够的微信付.

/**
 * What has come of the sum. 付了50，还差30 tells it twice. Undefined where that makes two, or more than is asked for, and
 * where it came in several ways.
 */
export function receivedOf(told: readonly MoneyPiece[], asked: Money): Money | undefined {
  const isRest = ({ text }: MoneyPiece) => IS_REST.test(text);
  const [, second] = told.filter((piece) => piece.kind === "money" && piece.value > 0 && !isRest(piece));
  const sums = told.flatMap((piece) => {
    if (piece.value === 0) return [];
    if (piece.kind === "rate") return roundMoney((asked * piece.value) / 100);
    return isRest(piece) ? roundMoney(asked - piece.value) : piece.value;
  });
  const [sum = 0, other] = new Set(sums);
  return !second && other === undefined && sum > 0 && sum <= asked ? sum : undefined;
}

/** The part of an order's draft that tells what it comes to and what was paid of it. */
interface PaidDraft {
  total: Money;
  due?: Money;
  payments?: readonly ToldPayment[];
}

const OF_BALANCE = new RegExp(PREPAID_WORDS);
const WAYS = `${PREPAID_WORDS}|现金|微信(?:转账)?|支付宝(?:转账)?|刷卡|(?:对公|银行)?(?:转账|汇款)|对公`;
const REST = "剩下?|其[余它他]|余下|不够|差|[尾余]款";
const SUMS =
  "\\d+(?:\\.\\d+)?|[一二两三四五六七八九]?[十百千][一二三四五六七八九十百千零]*|[一二两三四五六七八九](?=[块元])";
const TOLD = new RegExp(`(?<way>${WAYS})|(?<half>一半)|(?<sum>${SUMS})|(?<rest>${REST})(?!\\D{0,3}\\d)`, "g");

/** Whether it tells of several ways, or of money that was paid in advance. */
export const isInWays = (text: string) => OF_BALANCE.test(text) || payMethodsIn(text).length > 1;

/**
 * The ways in which it was paid, each with its share. Undefined where one of them is not clear, or all of them are more than
 * is asked for.
 */
export function readWays(text: string, asked: Money): ToldPayment[] | undefined {
  const told: ToldPayment[] = [];
  for (const clause of text.split(/[,，。;；、\s]+/).filter((each) => !ON_CREDIT.test(each))) {
    const words = [...clause.matchAll(TOLD)].map(({ groups = {} }) => groups);
    const ways = words.flatMap(({ way }): ToldPayment["way"][] => (way ? [payMethodFromText(way) || PREPAID] : []));
    const sums = words.flatMap(({ half, sum, rest }): Exclude<ToldPayment["amount"], null>[] =>
      half ? [roundMoney(asked / 2)] : sum ? [readNumeral(sum) ?? Number(sum)] : rest ? ["rest"] : [],
    );
    const last = told.at(-1);
    // 付了20，现金
    if (last?.way === "" && ways.length === 1 && sums.length === 0) {
      last.way = ways[0] ?? "";
      continue;
    }
    const [shared] = sums;
    if (ways.length === 0 && shared !== undefined) ways.push("");
    if (clause.includes("各") && shared !== undefined) sums.splice(0, 1, ...ways.map(() => shared));
    // 先用预存; 扣预存剩下微信付; 预存扣掉，微信付了
    if (sums.length < ways.length && (ways[0] === PREPAID || last)) sums.unshift("rest");
    if (sums.length !== ways.length) return undefined;
    told.push(...ways.map((way, place) => ({ text: clause, way, amount: sums[place] ?? null })));
  }
  const sum = sumMoney(told, ({ amount }) => (typeof amount === "number" ? amount : 0));
  const rests = told.filter(({ way, amount }) => way !== PREPAID && amount === "rest");
  // 剩下的微信付了 tells of more than itself, and 剩下的下礼拜补 of goods.
  const isInPart = told.length === rests.length || told.every(({ way }) => way === "");
  return isInPart || rests.length > 1 || sum > asked + HALF_A_CENT ? undefined : told;
}
/** Two halves of an odd sum. */
const HALF_A_CENT = 0.01;

/** 预存扣掉，剩下的微信付了, 定金微信: what came is not all, or came in several ways. */
const IN_PART = new RegExp(`${PREPAID_WORDS}|[定订押]金|一半|部分|[剩余尾]`);

/** What was told and could not be counted: only the user can tell how much that is. */
export const asOpen = (text: string): ToldPayment => ({
  text: text.trim(),
  way: payMethodFromText(text),
  amount: null,
});

/** In the words of whoever told it, what the user still has to enter. */
export const openTexts = ({ payments = [] }: Pick<PaidDraft, "payments">): string[] =>
  payments.flatMap(({ text, amount }) => (amount === null ? text : []));

/** What is said of the payment beside what is settled. */
export const paymentsLeftOpen = (
  money: readonly MoneyPiece[],
  isTaken: (piece: MoneyPiece) => boolean = () => false,
): ToldPayment[] => money.filter((piece) => isPayment(piece) && !isTaken(piece)).map(({ text }) => asOpen(text));

const OF_GOODS = isA("goods", "trait", "count", "size", "area", "length", "pages", "customer", "day");

/**
 * The payment, and the pieces that it settles. Where anything else is said of it that has no place here, only the user can
 * tell.
 */
export function paymentsSaid(
  { money, payMethod, parts }: Pick<OrderText, "money" | "payMethod" | "parts">,
  asked: Money,
  isPriced: (piece: MoneyPiece) => boolean,
): { pieces: readonly MoneyPiece[]; payments: readonly ToldPayment[] } {
  const told = money.filter(isPayment);
  const isOpen = { pieces: [], payments: paymentsLeftOpen(money, isPriced) };
  if (told.length === 0) return isOpen;
  const ofPayment = parts.filter((part) => part.some((piece) => isPayment(piece) || isDeed("pay", "receive")(piece)));
  const said = ofPayment.flat();
  // 微信支付宝各付一半
  const ways = said.flatMap(({ kind, text }) => (kind === "goods" || ON_CREDIT.test(text) ? [] : payMethodsIn(text)));
  // 付了100现金，剩下的微信付了; but 剩下的月底结
  const isRestPaid = told.some(({ value, text }) => value === 0 && IS_REST.test(text) && !ON_CREDIT.test(text));
  // 200块微信付了，安装费30先欠着; but 先欠着，下次给现金
  const [first, ...others] = told;
  const isPartOwed =
    first?.value === 0 && !ON_CREDIT.test(first.text) && others.some(({ text }) => ON_CREDIT.test(text));
  if (new Set(ways).size > 1 || isRestPaid || isPartOwed || told.some(({ text }) => OF_BALANCE.test(text))) {
    const text = ofPayment.map((part) => textOf(part.filter((piece) => !OF_GOODS(piece)))).join("，");
    const payments = readWays(text, asked);
    return payments ? { pieces: told, payments } : isOpen;
  }
  const received = receivedOf(told, asked);
  const paid = (amount: Money | "rest") => ({
    pieces: told,
    payments: [{ text: textOf(said), way: payMethod, amount }],
  });
  const isAll = payMethod || told.some(({ text }) => /[付结给收](?:过?了|清|讫|款|的$)|已[付结收]|扫码/.test(text));
  if (told.some(({ value }) => value > 0) ? !received : !isAll) return isOpen;
  if (payMethod === ON_ACCOUNT) return paid(received ?? "rest");
  const isInPart = told.some(({ value, text }) => value === 0 && IN_PART.test(text) && !ON_CREDIT.test(text));
  if (received) return isInPart ? isOpen : paid(received);
  // 付个100支付宝; 抹零，现金付清 where nobody knows how far
  const isClear = !said.some(isA("number")) && money.every((piece) => told.includes(piece) || isPriced(piece));
  return isClear && !IN_PART.test(textOf(said)) ? paid("rest") : isOpen;
}

/** What stays open when all that was told is paid. */
function restOf({ payments = [], total, due = total }: PaidDraft): Money {
  const paid = sumMoney(payments, ({ way, amount }) =>
    way === ON_ACCOUNT ? 0 : amount === "rest" ? due : (amount ?? 0),
  );
  return Math.max(0, roundMoney(due - paid));
}

/** Somebody has to be found for what is owed, and for what was paid in advance. */
export const needsCustomer = (draft: PaidDraft): boolean =>
  (draft.payments ?? []).some(({ way }) => way === PREPAID || way === ON_ACCOUNT) ||
  ((draft.payments ?? []).some(({ amount }) => amount !== null) && restOf(draft) > 0);

/** What order entry will show of the payment; empty where nothing was said of it. */
export function paymentText(draft: PaidDraft): string {
  const told = (draft.payments ?? []).filter(({ amount }) => amount !== null);
  const [only, other] = told;
  if (!only) return "";
  if (only.way === ON_ACCOUNT) return "挂账，还没收钱";
  const rest = restOf(draft);
  const left = rest > 0 ? `，还差 ${formatFixed(rest)}` : "";
  const sumOf = ({ amount }: ToldPayment) => formatFixed(Number(amount));
  if (!other && only.way !== PREPAID)
    return only.amount === "rest" ? `${only.way}已付清` : `${only.way}已付 ${sumOf(only)}${left}`;
  const texts = told.map((part, place) => {
    if (part.amount !== "rest") return `${part.way} ${sumOf(part)}`;
    return place > 0 ? `其余${part.way}` : other ? `先用${part.way}` : `用${part.way}付`;
  });
  return texts.join("，") + left;
}
