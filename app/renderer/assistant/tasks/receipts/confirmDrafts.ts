import { formatFixed, formatMoney, roundMoney } from "../../../core/basics/numbers";
import { buildExpense, finishExpense } from "../../../core/bookings";
import { isUnpaid } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Expense } from "../../../core/records/money";
import type { Order, OrderPayment } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import type { AskCounted } from "../../../parts/useCountedQuestion";
import type { AppStore } from "../../../state/appStore";
import { failureText, RefusedChange, UnknownOutcome } from "../../../state/refusedChange";
import type { ExpenseDraft, PaymentDraft } from "../../answers/assistantReply";
import { applyPaymentToOrder, tellOverpaid } from "./applyPayment";

// The press on the card of an expense or a payment books it. Each answers with the line for the conversation, or with
// nothing when nothing was booked: then the user has been told why.

/** The document numbers of the drafts whose booking was begun, by the drafts' ids. */
const numbers = new Map<string, string>();
/** The drafts whose last answer was lost, each with the record that it was sent for. */
const unknownOutcomes = new Map<string, string>();
export const isUnanswered = (draftId: string) => unknownOutcomes.has(draftId);

/** What is to be done once a draft is booked, also where the answer to the first try was lost. */
const settlements = new Map<string, () => Promise<void>>();

/** Saves, and tells why it failed. */
async function isSaved({ toast }: AppStore, draftId: string, recordId: string, save: () => Promise<void>) {
  try {
    await save();
    unknownOutcomes.delete(draftId);
    await settlements.get(draftId)?.();
    settlements.delete(draftId);
    return true;
  } catch (error) {
    if (error instanceof UnknownOutcome) unknownOutcomes.set(draftId, recordId);
    if (!(error instanceof RefusedChange)) toast(failureText(error), "error");
    return false;
  }
}

const expenseLine = ({ category, amount, code }: Expense) => `已记账：${category} ${formatFixed(amount)} 元（${code}）`;

/** `askCounted` is asked about money that was there, or gone, before its account was counted. */
export async function confirmExpenseDraft(
  app: AppStore,
  draft: ExpenseDraft,
  askCounted: AskCounted,
): Promise<string | undefined> {
  const { can, toast, latest, generateCode, saveExpense, currentUser } = app;
  const refuse = (reason: string) => void toast(reason, "error");
  if (!can("viewExpenses")) return refuse("当前账号没有记支出的权限，请联系店长");

  const booked = latest("expenses", draft.id);
  if (booked) {
    // The log knows nothing of a try whose answer was lost.
    const isLogged = !unknownOutcomes.has(draft.id);
    const isDone = isLogged || (await isSaved(app, draft.id, draft.id, () => saveExpense(booked, null)));
    return isDone ? expenseLine(booked) : undefined;
  }

  const { id, date, category, amount, payee, supplierId, accountId, payMethod, settled, invoiceNo, remark, proofs } =
    draft;
  const typed = {
    id,
    date,
    category,
    amount,
    payee,
    supplierId,
    payMethod,
    settled,
    invoiceNo,
    remark,
    ...(proofs && { proofs }),
  };
  const form = { ...buildExpense(accountId, currentUser?.id ?? "", currentUser?.name ?? ""), ...typed };
  const finished = finishExpense(form, app);
  if ("refusal" in finished) return refuse(finished.refusal);
  const answered = await askCounted(null, finished.booking);
  if (!answered) return undefined;
  settlements.set(id, answered.settle);
  try {
    // A second try has to be the same record.
    const code = numbers.get(id) ?? (await generateCode("ZC", date));
    numbers.set(id, code);
    const expense = { ...answered.record, code };
    return (await isSaved(app, id, id, () => saveExpense(expense, null))) ? expenseLine(expense) : undefined;
  } catch (error) {
    return refuse(failureText(error));
  }
}

interface BookedPayment {
  order: Order;
  payment: OrderPayment;
}

/** The order that holds the payment of the draft already: its card is done, also when it is drawn anew. */
function findBookedPayment(orders: readonly Order[], { mark }: Pick<PaymentDraft, "mark">): BookedPayment | undefined {
  for (const order of orders) {
    const payment = order.payments?.find(({ id }) => id === mark.id);
    if (payment) return { order, payment };
  }
  return undefined;
}

function paymentLine({ payMethod }: PaymentDraft, code: string, got: Money, overpay: Money, remaining: Money): string {
  const booked = `已登记收款：${code} 入账 ${formatMoney(got)} 元，`;
  if (overpay > MONEY_EPSILON) return `${booked}${tellOverpaid(payMethod, overpay)}`;
  return remaining > MONEY_EPSILON ? `${booked}还剩未结 ${formatMoney(remaining)} 元。` : `${booked}已结清。`;
}

const paymentReason = (got: Money, { code }: Order) => `AI 识别收款 ${formatMoney(got)} 元（${code}）`;

async function finishBooked(app: AppStore, draft: PaymentDraft, { order, payment }: BookedPayment) {
  const log = () => app.saveOrder(order, paymentReason(payment.amount, order), order);
  const isLogged = !unknownOutcomes.has(draft.id);
  if (!isLogged && !(await isSaved(app, draft.id, order.id, log))) return undefined;
  const overpay = isUnpaid(order) ? 0 : roundMoney(draft.amount - payment.amount);
  return paymentLine(draft, order.code, payment.amount, overpay, order.unpaidAmount);
}

export async function confirmPaymentDraft(
  app: AppStore,
  draft: PaymentDraft,
  askCounted: AskCounted,
): Promise<string | undefined> {
  const { canWrite, writeBlockReason, toast, latest, saveOrder, retrySync, currentUser } = app;
  const refuse = (reason: string) => void toast(reason, "error");
  if (!canWrite) return refuse(`账本当前只读，暂时不能登记收款：${writeBlockReason}`);

  const sentFor = unknownOutcomes.get(draft.id);
  // The money may lie on the order that was chosen first.
  if (sentFor && sentFor !== draft.selectedOrderId && !(await retrySync(true))) {
    return refuse("刚才那次登记还不知道有没有成功，请等网络恢复后再试");
  }
  const first = sentFor && latest("orders", sentFor);
  const booked = findBookedPayment(first ? [first] : app.orders, draft);
  if (booked) return finishBooked(app, draft, booked);

  if (!(draft.amount > 0)) return refuse("请填写大于 0 的收款金额");
  const order = latest("orders", draft.selectedOrderId);
  if (!order) return refuse("请选择这笔钱对应的未结单据");
  const applied = applyPaymentToOrder(order, draft, currentUser, app.accounts);
  if ("refusal" in applied) return refuse(applied.refusal);
  const { order: paid, got, overpay, remaining } = applied;
  const answered = await askCounted(order, paid);
  if (!answered) return undefined;
  settlements.set(draft.id, answered.settle);
  const save = () => saveOrder(answered.record, paymentReason(got, order), order);
  return (await isSaved(app, draft.id, order.id, save))
    ? paymentLine(draft, order.code, got, overpay, remaining)
    : undefined;
}
