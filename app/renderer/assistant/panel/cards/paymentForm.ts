import { datePart, isSoundDay } from "../../../core/basics/dates";
import { roundMoney } from "../../../core/basics/numbers";
import { readAmount } from "../../../core/basics/typedAmount";
import type { Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON, PAY_METHODS } from "../../../core/vocabulary";
import type { PaymentCandidate, PaymentDraft } from "../../answers/assistantReply";
import { withPayMethod } from "../../answers/payments/paymentDraft";
import { paymentMatch } from "../../answers/payments/paymentMatches";

const IN_PICTURES = ["微信", "支付宝", "银行转账", "现金"];
/** How money comes that somebody has a picture of. */
export const PAYMENT_METHODS = PAY_METHODS.filter((method) => IN_PICTURES.includes(method));

/** What the card of a payment lets the user correct. */
export interface PaymentForm extends Pick<PaymentDraft, "date" | "payMethod" | "payerName" | "selectedOrderId"> {
  /** As typed. */
  amount: string;
}

/** What speaks for an order, asked anew whenever amount or payer are corrected. */
export function matchTag(candidate: PaymentCandidate, { amount, payerName }: PaymentForm): string | undefined {
  const match = paymentMatch(candidate, { amount: readAmount(amount).value, payerName });
  if (match.amount === "same") return "金额吻合";
  return match.payer ? "客户吻合" : match.amount && "金额接近";
}

export const paymentForm = ({ amount, date, payMethod, payerName, selectedOrderId }: PaymentDraft): PaymentForm => ({
  amount: amount ? String(amount) : "",
  date,
  payMethod: payMethod || "微信",
  payerName,
  selectedOrderId,
});

/** The form of a payment that nobody has looked at: an order is chosen only when payer or amount speak for it. */
export function firstPaymentForm(draft: PaymentDraft): PaymentForm {
  const form = paymentForm(draft);
  const proposed = draft.candidates.find(({ orderId }) => orderId === draft.selectedOrderId);
  return proposed && matchTag(proposed, form) ? form : { ...form, selectedOrderId: "" };
}

/** The payment of the draft itself on an order: it may have arrived though its answer was lost. */
export const ownPayment = ({ mark }: PaymentDraft, order: Pick<Order, "payments"> | undefined) =>
  order?.payments?.find(({ id }) => id === mark.id);

/** The draft with what its orders owe by now, but for its own money: they may have been paid since it was made. */
export const asOwedNow = (draft: PaymentDraft, orders: readonly Order[]): PaymentDraft => ({
  ...draft,
  candidates: draft.candidates.map((candidate) => {
    const order = orders.find(({ id }) => id === candidate.orderId);
    const own = ownPayment(draft, order)?.amount ?? 0;
    return order ? { ...candidate, unpaidAmount: roundMoney(order.unpaidAmount + own) } : candidate;
  }),
});

/** What the chosen order still owes, where that has become less since the draft was made. */
export function owedSince(
  told: PaymentDraft,
  now: PaymentDraft,
  { selectedOrderId }: Pick<PaymentForm, "selectedOrderId">,
): Money | undefined {
  const [before, owed] = [told, now].map(
    ({ candidates }) => candidates.find(({ orderId }) => orderId === selectedOrderId)?.unpaidAmount ?? 0,
  );
  return before !== undefined && owed !== undefined && before - owed > MONEY_EPSILON ? owed : undefined;
}

/** What was paid beyond the debt of the chosen order. */
export function overpaid({ candidates }: PaymentDraft, { amount, selectedOrderId }: PaymentForm): Money {
  const chosen = candidates.find(({ orderId }) => orderId === selectedOrderId);
  const more = chosen ? roundMoney(readAmount(amount).value - chosen.unpaidAmount) : 0;
  return more > MONEY_EPSILON ? more : 0;
}

/** What was booked on the order with this amount and day: it may be the same money, told once more. */
export const bookedAlike = ({ payments = [] }: Pick<Order, "payments">, { amount, date }: PaymentForm) =>
  payments.find(
    (booked) => datePart(booked.date) === date && Math.abs(booked.amount - readAmount(amount).value) <= MONEY_EPSILON,
  );

/** What the payment cannot be booked without, in the words of the card. */
export const paymentLacks = (
  { candidates }: Pick<PaymentDraft, "candidates">,
  { amount, date, selectedOrderId }: PaymentForm,
): string[] =>
  [
    !(readAmount(amount).value > 0) && "金额",
    !isSoundDay(date) && "日期",
    !selectedOrderId && (candidates.length > 0 ? "选中对应的单据" : "未结单据"),
  ].filter((lack) => lack !== false);

/** The draft as it is booked: the money goes to the account of the method that is shown. */
export const correctedPayment = (
  draft: PaymentDraft,
  form: PaymentForm,
  accounts: readonly Account[],
): PaymentDraft => ({
  ...withPayMethod(draft, form.payMethod, accounts),
  ...form,
  amount: readAmount(form.amount).value,
  payerName: form.payerName.trim(),
});
