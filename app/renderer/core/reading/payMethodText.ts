import type { PAY_METHODS } from "../vocabulary";
import { plainText } from "./plainText";

// How money was paid, read from words.

type PayMethod = (typeof PAY_METHODS)[number];

/** What a customer has on account: 从预存里扣, 用他存的钱抵. */
export const PREPAID_WORDS = "预存款?|余额(?!宝)|储值卡?|(?:以前|之前|上次|先前)?[存充]的(?=钱|里)";

const NAMED: readonly [PayMethod, RegExp][] = [
  ["POS刷卡", /刷[的了]?卡|pos机?/i],
  ["微信", /微信|wechat|wx/i],
  ["支付宝", /支付宝|alipay/i],
  ["银行转账", /银行|转账|汇款|对公|公[账户]|bank/i],
  ["现金", /现金|钞票|cash/i],
];

/** The pay methods that a short text names: 支付宝60，现金40. 微信转账 is one. */
export function payMethodsIn(text: string): PayMethod[] {
  const joined = plainText(text)
    .replace(/\s/g, "")
    .replace(/(?<=微信|支付宝)转账/g, "");
  return NAMED.flatMap(([method, words]) => (words.test(joined) ? method : []));
}

/** The pay method that a short text names; empty for none. */
export const payMethodFromText = (text: string): PayMethod | "" => payMethodsIn(text)[0] ?? "";

/** A document rarely names the method itself: it is known by the words that only its pages have. */
const SHOWN: readonly [PayMethod, RegExp][] = [
  ["微信", /微信|wechat|\bwx\b|(?<!找)零钱|转账单号|转账时间.*收款时间/i],
  ["支付宝", /支付宝|alipay|余额宝|花呗|收钱码|账单分类/i],
  ["银行转账", /银行|汇款|网银|跨行|\bbank\b|电子回单/i],
  ["现金", /(?<!提)现金(?!券)|钞票|\bcash\b/i],
];

/** An invoice names the banks of both sides, however it was paid. */
const BANK_DETAILS = /开户(?:银)?行(?:及账号)?[:：]?\s*\S*/g;

/** The pay method of a whole document. It is unsure when several are named, or only 转账, which any of them can be. */
export function payMethodOfReceipt(text: string): { payMethod: PayMethod | ""; isSure: boolean } {
  const plain = text.replace(BANK_DETAILS, " ");
  const found = SHOWN.filter(([, words]) => words.test(plain)).map(([method]) => method);
  const [first] = found;
  if (first) return { payMethod: first, isSure: found.length === 1 };
  return { payMethod: plain.includes("转账") ? "银行转账" : "", isSure: false };
}
