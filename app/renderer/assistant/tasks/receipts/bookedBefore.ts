import { formatFixed, formatMoney, sumMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import type { Expense } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { fileFingerprintHash } from "../../../extract/items/fingerprints";
import type { ExpenseDraft, PaymentDraft } from "../../answers/assistantReply";

// One transfer may be sent again as another picture, in another conversation or on another computer. What was booked of it
// keeps what tells it from every other.

/** The numbers of small shops begin anew, and those in pictures may be cut short: each counts together with its sum. */
const numberProof = (number: string, amount: Money | null) => `${number} ${formatFixed(amount ?? 0)}`;

export const proofsOf = async (file: File, number: string, amount: Money | null): Promise<string[]> => [
  ...(number ? [numberProof(number, amount)] : []),
  await fileFingerprintHash(file),
];

const shares = (one: readonly string[] = [], other: readonly string[] = []) =>
  one.some((proof) => other.includes(proof));

/** What was booked before of the money of the draft, and the orders that it lies on. */
export function findBookedPart(orders: readonly Order[], { proofs, mark }: PaymentDraft) {
  const booked = orders.flatMap(({ code, payments = [] }) =>
    payments
      .filter((each) => each.id !== mark.id && shares(each.proofs, proofs))
      .map(({ amount }) => ({ code, amount })),
  );
  return {
    sum: sumMoney(booked, ({ amount }) => amount),
    told: booked.map(({ code, amount }) => `${code} ${formatMoney(amount)} 元`).join("、"),
  };
}

/** The expense that was booked of the same bill, also where its number was typed. */
export const findBookedBill = (expenses: readonly Expense[], { id, proofs }: ExpenseDraft): Expense | undefined =>
  expenses.find(
    (each) =>
      each.id !== id &&
      (shares(each.proofs, proofs) || (each.invoiceNo && shares([numberProof(each.invoiceNo, each.amount)], proofs))),
  );
