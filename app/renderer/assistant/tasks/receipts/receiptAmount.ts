import { roundMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";

// The amount of a bill or a payment among all the figures that stand on it.

const MOST_MONEY = 10_000_000;

/** A written amount; null for none, for 0 and for more than any shop books at once. */
export function parseReceiptAmount(written: string): Money | null {
  const text = written.replace(/[,，\s]/g, "");
  const amount = text === "" ? Number.NaN : Number(text);
  return amount > 0 && amount <= MOST_MONEY ? roundMoney(amount) : null;
}

const NO_MORE = String.raw`(?!\d|[.,，]\d)`;
const WITH_CENTS = String.raw`\d[\d,，]*\.\d{2}${NO_MORE}`;
const COUNTED = String.raw`\s*(?:[件张份笔箱盒套瓶只台页种样卷袋米]|个(?!人)|项(?!目)|本(?![次单店期])|包(?!装)|支(?!付)|条(?!码))`;
/** "3 件" is no amount. */
const FIGURE = String.raw`(?<![\d.])(?:${WITH_CENTS}|\d[\d,，]*(?:\.\d)?${NO_MORE}(?![A-Za-z]|${COUNTED}))`;
/** "合计 3 45.00": the number of goods before their money. */
const BEFORE_MONEY = String.raw`(?![.,，]\d)[^\d¥￥]{1,4}[¥￥]?\s*${WITH_CENTS}`;

/** Invoices are set with wide letters: 合 计. */
const spaced = (words: string) =>
  words
    .split(" ")
    .map((word) => [...word].join(String.raw`\s*`))
    .join("|");

export interface AmountReading {
  amount: Money | null;
  /** The document leaves room for another one. */
  isUnsure: boolean;
}

/** The amount close behind one of the words, wherever the first that has one stands. */
function amountBehind(text: string, words: string, gap = 8): AmountReading {
  const between = String.raw`(?:(?!数量|件数)[^\d¥￥]){0,${gap}}`;
  const count = String.raw`(?:\d+(?:${COUNTED}|(?<bare>(?=${BEFORE_MONEY})))${between})?`;
  const pattern = new RegExp(`(?:${spaced(words)})${between}${count}[¥￥]?\\s*(?<figure>${FIGURE})`);
  const { figure = "", bare } = pattern.exec(text)?.groups ?? {};
  // "1 280.50" may be one figure that was torn apart.
  return { amount: parseReceiptAmount(figure), isUnsure: bare !== undefined };
}

/** The same in capital numerals stands in between, of which text recognition makes letters and digits. */
const WITH_TAX = new RegExp(String.raw`${spaced("价税合计")}.{0,50}?((?<=[¥￥]\s*)${FIGURE}|(?<![\d.])${WITH_CENTS})`);

/** Amounts that no word names, the surest kind first. The last is how apps list what came and went: +1480.00 */
const UNNAMED = [
  String.raw`[¥￥]\s*(${FIGURE})`,
  String.raw`(${FIGURE})\s*元`,
  String.raw`(?<!\S)[+＋-]\s*(${WITH_CENTS})`,
].map((pattern) => new RegExp(pattern, "g"));

/** Figures of money that was not paid. */
const OTHER_MONEY = /(?:余额|手续费)[^\d¥￥]{0,4}[¥￥]?\s*\d[\d,，]*(?:\.\d+)?\s*元?/g;

/** What was paid, or is to be paid, by a document whose blanks and line ends are single blanks. */
export function findReceiptAmount(document: string): AmountReading {
  const text = document.replace(OTHER_MONEY, " ");
  const withTax = WITH_TAX.exec(text)?.[1] ?? "";
  if (parseReceiptAmount(withTax)) return { amount: parseReceiptAmount(withTax), isUnsure: false };

  const total = amountBehind(text, "合计 总计");
  const given = amountBehind(text, "实收 实付 收款金额 到账金额");
  const paid = given.amount && roundMoney(given.amount - (amountBehind(text, "找零").amount ?? 0));
  if (paid && /优惠|折扣|立减|抹零/.test(text)) return { ...given, amount: paid };
  // More than the total was handed over in cash; with less, something was taken off.
  if (total.amount) return { ...total, isUnsure: total.isUnsure || (paid !== null && paid < total.amount) };
  if (paid) return { ...given, amount: paid };
  const named = amountBehind(text, "金额 小写");
  if (named.amount) return named;

  const unnamed = UNNAMED.flatMap((pattern) =>
    [...text.matchAll(pattern)].map(([, figure = ""]) => parseReceiptAmount(figure) ?? 0),
  );
  const [first = 0] = unnamed;
  const amount = first || Math.max(0, ...unnamed) || null;
  return { amount, isUnsure: unnamed.some((other) => other !== first) };
}
