/*
 * Turns the findings of a payment into the draft that its card shows. Texts are trimmed and cut,
 * the unpaid orders are ranked, and one candidate is selected if findPaidOrder can decide on it.
 * The method determines the account, so a correction goes through withPayMethod, which looks up
 * the account again and leaves candidates and selection as they were.
 */
import { datePart, isSoundDay, todayDate } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { roundMoney } from "../../../core/basics/numbers";
import { findDefaultAccountId } from "../../../core/cashFlow";
import { newPaymentMark } from "../../../core/payments";
import { payMethodFromText } from "../../../core/reading/payMethodText";
import type { Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { PaymentDraft } from "../assistantReply";
import { findPaidOrder, rankPaymentCandidates } from "./paymentMatches";

// The card of a payment that was read from a picture.

const USUAL_METHOD = "微信";

export interface PaymentFindings {
  amount: Money;
  date: string;
  payMethod: string;
  payerName: string;
  note: string;
  refNo: string;
}

export interface PaymentRecords {
  accounts: readonly Account[];
  orders: readonly Order[];
}

export function buildPaymentDraft(
  { amount: read, date: day, payMethod: method, payerName: name, note, refNo }: PaymentFindings,
  { accounts, orders }: PaymentRecords,
  source: PaymentDraft["source"],
): PaymentDraft {
  // A negative reading becomes 0, which counts as no amount: it earns no points in the ranking and
  // puts 金额 among what is missing.
  const amount = Math.max(0, roundMoney(read));
  const date = isSoundDay(day) ? datePart(day) : todayDate();
  const payerName = name.trim().slice(0, 40);
  const known = payMethodFromText(method);
  // The ranking gets the method as it was read, before 微信 is assumed. An assumed method would
  // otherwise earn the point for orders with the same one.
  const candidates = rankPaymentCandidates(orders, { amount, payerName, payMethod: known, date });
  const payMethod = known || USUAL_METHOD;
  return {
    id: newId("paydraft"),
    amount,
    date,
    payMethod,
    payerName,
    accountId: findDefaultAccountId(payMethod, accounts),
    note: note.trim().slice(0, 120),
    refNo: refNo.trim().slice(0, 40),
    candidates,
    selectedOrderId: findPaidOrder(candidates, { amount, payerName }, orders)?.orderId ?? "",
    missing: [...(amount > 0 ? [] : ["金额"]), ...(candidates.length > 0 ? [] : ["未结单据"])],
    mark: newPaymentMark(),
    source,
  };
}

/** The draft with its method corrected: the money is on the account that belongs to the method shown. */
export const withPayMethod = (draft: PaymentDraft, payMethod: string, accounts: readonly Account[]): PaymentDraft => ({
  ...draft,
  payMethod,
  accountId: findDefaultAccountId(payMethod, accounts),
});
