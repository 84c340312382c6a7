import { datePart, parseDate } from "../../../core/basics/dates";
import { roundMoney } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import { isUnpaid } from "../../../core/orderMath";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { daysBetween } from "../../../core/statistics";
import { WALK_IN } from "../../../core/vocabulary";
import type { PaymentCandidate, PaymentDraft } from "../assistantReply";
import { sameParty } from "./partyNames";

// Which unpaid order a payment belongs to.

export const MOST_CANDIDATES = 5;
const MOST_RECENT = 3;
const FEWEST_POINTS = 5;
const NEARLY = 1;
const EXACTLY = 0.01;
/** Differences of amounts come with an error of their own. */
const ROUNDING = 1e-6;

const isWithin = (difference: Money, limit: Money) => Math.abs(difference) <= limit + ROUNDING;

/** Who paid, how much, when and how, as far as it could be read. */
export type PaymentReading = Pick<PaymentDraft, "amount" | "payerName" | "payMethod" | "date">;

const sameCustomer = (customerName: string, payerName: string) =>
  customerName === WALK_IN ? 0 : sameParty(payerName, customerName);

type PaymentAgreement = Pick<PaymentDraft, "amount" | "payerName">;

export interface PaymentMatch {
  payer: boolean;
  /** Near is within one yuan. */
  amount?: "same" | "near";
}

/** What speaks for an order: the tags of the payment card, asked anew when amount or payer are corrected there. */
export const paymentMatch = (
  { customerName, unpaidAmount }: Pick<PaymentCandidate, "customerName" | "unpaidAmount">,
  { amount, payerName }: PaymentAgreement,
): PaymentMatch => {
  const difference = amount > 0 ? roundMoney(amount) - unpaidAmount : Number.POSITIVE_INFINITY;
  return {
    payer: sameCustomer(customerName, payerName) > 0,
    amount: isWithin(difference, EXACTLY) ? "same" : isWithin(difference, NEARLY) ? "near" : undefined,
  };
};

function amountPoints(amount: Money, unpaid: Money): number {
  if (!(amount > 0)) return 0;
  if (isWithin(amount - unpaid, EXACTLY)) return 8;
  if (isWithin(amount - unpaid, NEARLY)) return 5;
  return amount > unpaid ? 3 : 1;
}

const NAME_POINTS = { 0: 0, 1: 5, 2: 8 };

function datePoints(one: DateText, other: DateText): number {
  if (!parseDate(one) || !parseDate(other)) return 0;
  // One of the two is 0.
  const days = daysBetween(one, other) + daysBetween(other, one);
  return days <= 7 ? 2 : days <= 30 ? 1 : 0;
}

export const toCandidate = (order: Order): PaymentCandidate => ({
  orderId: order.id,
  code: order.code,
  customerName: order.customerName || WALK_IN,
  businessDate: datePart(order.businessDate),
  totalAmount: roundMoney(order.totalAmount),
  unpaidAmount: roundMoney(order.unpaidAmount),
  payMethod: order.payMethod || "",
  score: 0,
});

/** What name and amount say for an order. */
const agreementOf = ({ customerName, unpaidAmount }: PaymentCandidate, reading: PaymentAgreement) =>
  amountPoints(roundMoney(reading.amount), unpaidAmount) + NAME_POINTS[sameCustomer(customerName, reading.payerName)];

const pointsOf = (candidate: PaymentCandidate, reading: PaymentReading) =>
  agreementOf(candidate, reading) +
  (reading.payMethod && reading.payMethod === candidate.payMethod ? 1 : 0) +
  datePoints(reading.date, candidate.businessDate);

const isAgreeing = (candidate: PaymentCandidate, reading: PaymentAgreement) => {
  const { payer, amount } = paymentMatch(candidate, reading);
  return payer || amount !== undefined;
};

const newestFirst = (a: PaymentCandidate, b: PaymentCandidate) => compareTexts(b.businessDate, a.businessDate);
const largestFirst = (a: PaymentCandidate, b: PaymentCandidate) => b.unpaidAmount - a.unpaidAmount;

/** The unpaid orders that the payment may be for, the likeliest first; without any the newest, with a score of 0. */
export function rankPaymentCandidates(
  orders: readonly Order[],
  reading: PaymentReading,
  limit = MOST_CANDIDATES,
): PaymentCandidate[] {
  const unpaid = orders.filter(isUnpaid).map(toCandidate);
  const likely = unpaid
    .map((candidate) => ({ ...candidate, score: pointsOf(candidate, reading) }))
    .filter(({ score }) => score >= FEWEST_POINTS)
    .map((candidate) => ({ candidate, isAgreeing: isAgreeing(candidate, reading) }))
    // Many small debts of the same week must not push out the one that fits.
    .sort(
      (a, b) =>
        Number(b.isAgreeing) - Number(a.isAgreeing) ||
        b.candidate.score - a.candidate.score ||
        largestFirst(a.candidate, b.candidate) ||
        newestFirst(a.candidate, b.candidate),
    )
    .map(({ candidate }) => candidate);
  if (likely.length > 0) return likely.slice(0, limit);
  return unpaid.sort((a, b) => newestFirst(a, b) || largestFirst(a, b)).slice(0, Math.min(limit, MOST_RECENT));
}

/**
 * The order that is proposed: payer or amount must agree, and a named payer weighs more than an amount that others owe
 * too. When two customers fit equally well, nobody can tell whose money it is.
 */
export function findPaidOrder(
  candidates: readonly PaymentCandidate[],
  reading: PaymentAgreement,
  orders: readonly Order[],
): PaymentCandidate | undefined {
  const agreeing = candidates.filter((candidate) => isAgreeing(candidate, reading));
  const ofPayer = agreeing.filter((candidate) => paymentMatch(candidate, reading).payer);
  // A customer of the shop pays for their own orders, however well the debt of another one fits.
  const isCustomer = orders.some(({ customerName }) => sameCustomer(customerName, reading.payerName) > 0);
  const fitting = (ofPayer.length > 0 || isCustomer ? ofPayer : agreeing).map((candidate) => ({
    candidate,
    points: agreementOf(candidate, reading),
  }));
  const most = Math.max(0, ...fitting.map(({ points }) => points));
  const best = fitting.filter(({ points }) => points === most).map(({ candidate }) => candidate);
  const customers = new Set(
    best.map(({ orderId, customerName }) => (customerName === WALK_IN ? orderId : customerName)),
  );
  return customers.size === 1 ? best[0] : undefined;
}
