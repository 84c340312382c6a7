import { displayDateTime } from "../../../core/basics/dates";
import { formatMoney, formatQty, rateDiscount } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import type { Quote } from "../../../core/records/quote";
import { MONEY_EPSILON } from "../../../core/vocabulary";

// The texts that every layout prints the same way.

/** What stands in a cell that has to hold something. */
export const orDash = (text: string | null | undefined) => trimmed(text) || "-";

export const customerText = ({ customerName }: Pick<Quote, "customerName">) => trimmed(customerName) || "尊敬的客户";

/** Until when the prices hold. */
export const endText = ({ validUntil }: Pick<Quote, "validUntil">) => validUntil || "—";

export const quoteQtyText = (qty: number) => (Number.isInteger(qty) ? String(qty) : formatQty(qty));

export function quoteValidityText({ date, validUntil }: Pick<Quote, "date" | "validUntil">): string {
  const end = validUntil ? ` 至 ${validUntil} 前有效` : " 有效";
  return `本报价自 ${displayDateTime(date)} 起${end}，逾期请与我们重新确认价格。`;
}

/** What stands over the prices. Terms that leave the tax out are the customer's to read, and no promise may stand against them. */
export const pricesCaption = ({ terms }: Pick<Quote, "terms">) =>
  /[不未](包?含)?(增值)?税|税[费金点]?另/.test(terms) ? "报价" : "报价（含税）";

export interface TotalRow {
  label: string;
  /** With its sign. */
  amount: string;
}

/** How the sum of the lines becomes the quote's total: every step between them is printed, so that the customer can add up. */
export function quoteTotalRows(quote: Pick<Quote, "grossAmount" | "discountRate" | "discountAmount" | "totalAmount">): {
  steps: TotalRow[];
  total: TotalRow;
} {
  const { grossAmount, discountRate, discountAmount, totalAmount } = quote;
  const less = (label: string, amount: number): TotalRow[] =>
    amount > MONEY_EPSILON ? [{ label, amount: `-${formatMoney(amount)}` }] : [];
  const raise = discountAmount < -MONEY_EPSILON ? [{ label: "调整", amount: `+${formatMoney(-discountAmount)}` }] : [];
  return {
    steps: [
      { label: "明细合计", amount: formatMoney(grossAmount) },
      ...less("折扣让利", rateDiscount(grossAmount, discountRate, quote)),
      ...less("优惠", discountAmount),
      ...raise,
    ],
    total: { label: "报价合计", amount: formatMoney(totalAmount) },
  };
}
