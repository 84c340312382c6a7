import { readSentence } from "../../../core/reading/readSentence";
import { isOrderIntent } from "../../../extract/drafts/wishes";

// Whether a file that comes with a question is a bill to book or the proof of a payment.

/** "expense": a bill, an invoice or a shop's receipt. "payment": a picture of money received. */
export type ReceiptKind = "expense" | "payment";

const ABOUT_PRINTING = /打印|复印|印几份|页数|彩色|黑白|拼版|纸张尺寸/;
const ABOUT_SETTING_UP = /收款码|二维码|设置|开通/;
/** 收款方 is whoever a bill is paid to. */
const PAYMENT = /收款(?![方人单])|付款截图|转账截图|到账|进账|回款|收了钱|客户付款/;
const EXPENSE = /发票|收据|小票|票据|报销|采购单|进货单|消费凭证|支出凭证|账单|记账|记一笔|入账/;

const AMOUNT = /\d\.\d{2}(?!\d)/;
/** What only stands on the page that tells of money received. */
const PAYMENT_PAGE = /转账单号|收款(?:时间|成功|到账)|收钱到账|存入零钱|到账(?:通知|成功|时间)|来自.{1,20}\+\s?\d/;
const BILL = /发票|价税合计|销售单|送货单|收据|小票|购物清单/;

/** A transfer that went back to the payer; the recognised text may have a wrong character within 已全额退款. */
const GIVEN_BACK = /已(?:全.{0,2}额|部分|原路)?退[款还回]|退[款还回](?:时间|成功|金额)/;

export const isGivenBack = (text: string) => GIVEN_BACK.test(text.replace(/\s/g, ""));

/** What a picture is that came without a word about booking it, by the text on it. */
export function receiptKindOfPicture(text: string, question: string): ReceiptKind | null {
  if (!AMOUNT.test(text) || ABOUT_PRINTING.test(question) || isOrderIntent(readSentence(question))) return null;
  const joined = text.replace(/\s/g, "");
  if (PAYMENT_PAGE.test(joined)) return "payment";
  return BILL.test(joined) ? "expense" : null;
}

/** Null: the file is no receipt, or is not to be booked. */
export function receiptKindFromText(question: string): ReceiptKind | null {
  if (ABOUT_PRINTING.test(question) || ABOUT_SETTING_UP.test(question)) return null;
  if (PAYMENT.test(question)) return "payment";
  return EXPENSE.test(question) ? "expense" : null;
}
