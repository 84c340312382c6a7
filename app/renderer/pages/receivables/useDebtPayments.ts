import { useRef, useState } from "react";
import { formatMoney, sumMoney } from "../../core/basics/numbers";
import { newPaymentMark, type PaymentMark } from "../../core/payments";
import type { Money } from "../../core/records/common";
import type { Prepay } from "../../core/records/customer";
import type { Order } from "../../core/records/order";
import { MONEY_EPSILON } from "../../core/vocabulary";
import type { PaidDebts } from "../../parts/handoff/handoffs";
import { useCountedQuestion } from "../../parts/useCountedQuestion";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import type { Collected } from "../orders/list/payment";
import { passArrived, sendPayment, unanswered } from "../orders/list/unanswered";
import { collectShare, type DebtMarks, type DebtsForm, findLost, type SharedMoney } from "./debts";

const markOf = (markId: string, orderId: string) => `${markId}-${orderId}`;

/** What is booked already of a sum that was handed over before. */
const marksOf = (markId: string, orders: readonly Order[]): DebtMarks =>
  new Map(
    orders.flatMap(({ id, payments = [] }) =>
      payments.filter((payment) => payment.id === markOf(markId, id)).map((payment) => [id, payment] as const),
    ),
  );

/** Which of the orders is meant. */
const tellOf = ({ code }: Order, message: string) => (message.includes(code) ? message : `${code}：${message}`);

interface SentPayment extends Collected {
  before: Order;
  mark: PaymentMark;
}

/** Books the shares one after another. What failed is tried again with the next press, and what is booked never is. */
export function useDebtPayments(name: string, { markId, proofs }: Partial<PaidDebts> = {}) {
  const { currentUser, customers, orders, prepays, saveOrder, savePrepay, toast } = useApp();
  // Made with the first try of each order: a second one is the same payment, since only the answer may have been lost.
  const [marks, setMarks] = useState<DebtMarks>(() => (markId ? marksOf(markId, orders) : new Map()));
  const settlements = useRef(new Map<string, () => Promise<void>>());
  const saving = useSaving();
  const { askCountedTogether, countedQuestion } = useCountedQuestion();

  /** Nothing of the sum is sent while one of its payments could not be booked. */
  const prepare = (
    { shares, amount }: SharedMoney,
    form: DebtsForm,
  ): { marks: DebtMarks; payments: SentPayment[] } | { refusal: string } => {
    const next = new Map(marks);
    const payments: SentPayment[] = [];
    // One time for all: by it they are known as one sum.
    const { createdAt } = newPaymentMark();
    for (const share of shares) {
      if (share.isBooked || share.paid <= MONEY_EPSILON) continue;
      const id = markId ? markOf(markId, share.id) : newPaymentMark().id;
      const mark = marks.get(share.id) ?? { id, createdAt, ...(proofs && { proofs }) };
      next.set(share.id, mark);
      const collected = collectShare(share, form, amount, currentUser, mark);
      if ("refusal" in collected) return { refusal: tellOf(share.order, collected.refusal) };
      payments.push({ ...collected, before: share.order, mark });
    }
    // What may have arrived already is found out before more is booked.
    payments.sort((a, b) => Number(unanswered.has(b.before.id)) - Number(unanswered.has(a.before.id)));
    return { marks: next, payments };
  };

  const settle = async (id: string) => {
    await settlements.current.get(id)?.();
    settlements.current.delete(id);
  };

  /** Tells how much is booked once all of it is; nothing before. What nothing is owed for may be kept for the customer. */
  const book = async (money: SharedMoney, form: DebtsForm, beyond?: Prepay): Promise<Money | undefined> => {
    const prepared = prepare(money, form);
    if ("refusal" in prepared) return void saving.refuse(prepared.refusal);
    const { payments } = prepared;
    const booked = money.shares.filter(({ isBooked }) => isBooked);
    const prepaid = beyond && !prepays.some(({ id }) => id === beyond.id) ? [[null, beyond] as const] : [];
    const answered = await askCountedTogether<Order | Prepay>([
      ...payments.map(({ before, order }) => [before, order] as const),
      ...prepaid,
    ]);
    if (!answered) return undefined;
    let sending: Order | undefined;
    const isSaved = await saving.save(
      async () => {
        // Here, where a second press does not come.
        setMarks(prepared.marks);
        // Only saved again for the log, which knows nothing of a try without an answer.
        for (const { id, order, paid } of booked.filter((share) => unanswered.has(share.id))) {
          await saveOrder(order, `登记收款 ${formatMoney(paid)} 元，未结 ${formatMoney(order.unpaidAmount)} 元`, order);
          unanswered.delete(id);
          await settle(id);
        }
        for (const [place, { before, mark, reason }] of payments.entries()) {
          const answer = answered.answers[place];
          if (!answer) continue;
          sending = before;
          settlements.current.set(before.id, answer.settle);
          await sendPayment(before.id, mark.id, () => saveOrder(answer.record as Order, reason, before));
          await settle(before.id);
        }
        sending = undefined;
        const kept = answered.answers[payments.length];
        if (!kept) return;
        await savePrepay(kept.record as Prepay, null).catch(passArrived);
        await kept.settle();
      },
      (message) => (sending ? tellOf(sending, message) : message),
    );
    if (!isSaved) return undefined;
    if (answered.told) toast(answered.told, "info");
    return sumMoney([...booked, ...payments], ({ paid }) => paid);
  };

  /** What an earlier dialog had sent. */
  const lost = findLost(name, orders, customers).filter(({ order }) => !marks.has(order.id));
  const forgetLost = () => {
    for (const { order } of lost) unanswered.delete(order.id);
  };

  return { marks, saving, book, lost, forgetLost, countedQuestion };
}
