import type { ShopCall } from "./backend";
import { fieldsOf, invalid, optionalText, text } from "./input";

// Readings of bills, payments and shop signs by rule. A member that the document or the question does not give is left
// out, as a model may leave it out.

const MOST_CHARS = 6000;

const WORDS = {
  amount: /(?:价税合计|合计|金额|实付|实收)\D{0,20}?(\d[\d,]*(?:\.\d{1,2})?)/,
  date: /(\d{4})[-年/](\d{1,2})[-月/](\d{1,2})/,
  party: /(?:付款方|收款方|销售方|商家)[:：\s]*([^\s，,。;；:：]{2,30})/,
  payMethod: /微信|支付宝|银行转账|现金/,
  number: /(?:发票号码|单号|流水号)[:：\s]*([A-Za-z\d-]{4,32})/,
};

/** Leaves out what was not found. */
const found = (members: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(members).filter(([, value]) => value !== undefined));

export function readDocument({ body }: ShopCall) {
  const fields = fieldsOf(body);
  const [document, isPayment] = [text(fields, "text", MOST_CHARS), fields.kind === "payment"];
  const [, year, month = "", day = ""] = WORDS.date.exec(document) ?? [];
  const amount = WORDS.amount.exec(document)?.[1]?.replaceAll(",", "");
  return found({
    amount: amount && Number(amount),
    date: year && [year, month.padStart(2, "0"), day.padStart(2, "0")].join("-"),
    party: WORDS.party.exec(document)?.[1],
    payMethod: WORDS.payMethod.exec(document)?.[0],
    [isPayment ? "refNo" : "invoiceNo"]: WORDS.number.exec(document)?.[1],
    settled: isPayment ? undefined : !/月结|挂账|未付/.test(document),
    source: "ai",
  });
}

/** Any photograph shows the same sign; sizes are seen as far as the question tells them: "宽 6 米、高 1.2 米". */
export function readSign({ body }: ShopCall) {
  const fields = fieldsOf(body);
  if (!String(fields.image ?? "").startsWith("data:image/")) throw invalid("缺少图片");
  const question = optionalText(fields, "question", 1000);
  const sizeOf = (word: string) => {
    const size = new RegExp(`${word}\\s*(\\d+(?:\\.\\d+)?)`).exec(question)?.[1];
    return size && Number(size);
  };
  const measurements = found({ widthM: sizeOf("宽"), heightM: sizeOf("(?<!字)高"), letterHeightCm: sizeOf("字高") });
  return found({
    isRendering: question.includes("效果图") || undefined,
    signType: "aluminum_panel",
    panel: { material: "aluminum_panel", confidence: 0.8 },
    letters: { technique: "stainless", lit: "none", count: 9, color: "白色", confidence: 0.55 },
    measurements: Object.keys(measurements).length > 0 ? measurements : undefined,
    summary: "红底白字，九个不锈钢字",
    confidence: 0.62,
    source: "ai",
  });
}
