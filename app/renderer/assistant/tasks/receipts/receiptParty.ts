import type { ReceiptKind } from "./receiptKind";

// The name of whoever stands on the other side of a bill or a payment.

const LABELS: Readonly<Record<ReceiptKind, string>> = {
  payment: "付款方|付款人|付款单位|付款账户|转账人|汇款人|客户|对方(?=户名|名称|账户)|来自",
  // The payer's own name stands on receipts of a bank, too.
  expense: "销售方|收款方|收款单位|商家|商户(?=全称|名称)|开票方|(?<!付款人|付款方|购买方|付款)户名",
};
const GAP = String.raw`[:：;；|\s]*`;
/** "付款方信息 名称：…": the name comes after these. */
const HEADINGS = `(?:${GAP}(?:信\\s*息|名称|户名|全称|姓名|账户名))*`;
/** Behind the labels stands no name, but one of these: 付款方式, 付款方留言, 客户经理, 来自微信. */
const NO_NAME =
  "(?!式|留言|备注|附言|账号|帐号|卡号|开户|纳税人|电话|地址|类型|经理|服务|热线|签[名字]|须知|联系|编号|端|联|微信|支付宝|零钱|余额)";
const VALUE = String.raw`([^\s，,。;；:：]{2,30})(?![:：])`;

/** Both sides of an invoice are labelled alike, the seller last. */
const INVOICE_NAMES = new RegExp(String.raw`(?<![项目品商物务行])名[\s，,]*称\s*[:：]\s*${VALUE}`, "g");
const SHOP_LINE = /^[^:：]{1,40}(?:公司|商行|商店|经营部|厂|店)$/;

/** 恒丰纸业销售单 */
const TITLE = /^(\p{L}{2,20}?)(?:销售|送货|出库)单$/u;

export function findReceiptParty(text: string, kind: ReceiptKind): string {
  const isExpense = kind === "expense";
  const names = isExpense && text.includes("发票") ? [...text.matchAll(INVOICE_NAMES)] : [];
  if (names.length > 1) return names.at(-1)?.[1] ?? "";

  const labelled = new RegExp(`(?:${LABELS[kind]})${HEADINGS}${GAP}${NO_NAME}${VALUE}`, "g");
  for (const [, name = ""] of text.matchAll(labelled)) {
    // Numbers of accounts and masked telephone numbers.
    if (/\p{L}/u.test(name)) return name.replace(/^[“”"'‘’]+/, "");
  }
  const lines = text.split("\n").map((line) => line.trim());
  const shop = isExpense && lines.find((line) => line.length >= 4 && SHOP_LINE.test(line));
  return shop || (isExpense && TITLE.exec(lines.find((line) => TITLE.test(line)) ?? "")?.[1]) || "";
}
