// Whether a file that comes with a question is a bill to book or the proof of a payment.

/** "expense": a bill, an invoice or a shop's receipt. "payment": a picture of money received. */
export type ReceiptKind = "expense" | "payment";

const ABOUT_PRINTING = /打印|复印|印几份|页数|彩色|黑白|拼版|纸张尺寸/;
const ABOUT_SETTING_UP = /收款码|二维码|设置|开通/;
/** 收款方 is whoever a bill is paid to. */
const PAYMENT = /收款(?![方人单])|付款截图|转账截图|到账|进账|回款|收了钱|客户付款/;
const EXPENSE = /发票|收据|小票|票据|报销|采购单|进货单|消费凭证|支出凭证|账单|记账|记一笔|入账/;

/** Null: the file is no receipt, or is not to be booked. */
export function receiptKindFromText(question: string): ReceiptKind | null {
  if (ABOUT_PRINTING.test(question) || ABOUT_SETTING_UP.test(question)) return null;
  if (PAYMENT.test(question)) return "payment";
  return EXPENSE.test(question) ? "expense" : null;
}
