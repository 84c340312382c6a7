import { nowDateTime, todayDate } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { formatMoney, roundMoney } from "../core/basics/numbers";
import { activeRefunds, hasExcess, netReceived, recomputeOrderPayment, withRefund } from "../core/orderMath";
import type { DateText, DateTimeText, Money } from "../core/records/common";
import type { Order, Refund } from "../core/records/order";
import { MONEY_EPSILON } from "../core/vocabulary";
import { createAuditedRecords } from "./auditedRecords";
import { assertUnchanged } from "./recordEdits";
import type { StoreContext } from "./storeContext";

export interface RefundInput {
  amount: Money;
  /** Today when absent. */
  date?: DateText;
  accountId: string;
  payMethod: string;
  reason: string;
  /** The customer has to pay the money again; otherwise they are let off it. */
  isOwedAgain?: boolean;
  /** Tells this refund from every other: a second try, after an answer that was lost, is the same refund. */
  mark?: { id: string; createdAt: string };
}

export interface WriteOffInput {
  amount: Money;
  reason: string;
  /** When its dialog was opened. It tells this write-off from every other, as the mark does for a refund. */
  at?: DateTimeText;
}

const inBrackets = (text: string) => (text ? `（${text}）` : "");

function describeRefund(record: Order, { amount, reason }: Refund) {
  const state = `净已收变为 ${formatMoney(netReceived(record))} 元，未结 ${formatMoney(record.unpaidAmount)} 元`;
  return { record, summary: `退款 ${formatMoney(amount)} 元${inBrackets(reason)}，${state}` };
}

function describeWriteOff(record: Order, amount: Money) {
  const state = `未结变为 ${formatMoney(record.unpaidAmount)} 元`;
  return { record, summary: `坏账核销 ${formatMoney(amount)} 元${inBrackets(record.writeOffReason ?? "")}，${state}` };
}

/** Money paid back on an order, and debt given up. Only the owner decides on either. */
export function createOrderMoney(context: StoreContext) {
  const { hub } = context;
  const { change } = createAuditedRecords(context);

  const requireOwner = (refusal: string) => {
    const user = hub.state.currentUser;
    if (user?.role !== "owner") throw new Error(refusal);
    return user;
  };

  const refundOrder = (orderId: string, { date, accountId, payMethod, ...input }: RefundInput) =>
    change("orders", orderId, (order) => {
      const user = requireOwner("退款登记 / 作废需店长操作");
      const amount = roundMoney(input.amount);
      const earlier = order.refunds?.find(({ id }) => id === input.mark?.id);
      if (earlier && (earlier.amount !== amount || Boolean(earlier.owedAgain) !== Boolean(input.isOwedAgain))) {
        throw new Error(`刚才的退款 ${formatMoney(earlier.amount)} 元其实已经登记，请核对`);
      }
      if (earlier) return describeRefund(order, earlier);
      if (amount <= 0) throw new Error("退款金额必须大于 0");
      const received = netReceived(order);
      if (amount > received + MONEY_EPSILON) {
        throw new Error(`退款金额不能超过当前净已收 ${formatMoney(received)} 元`);
      }
      const refund: Refund = {
        id: input.mark?.id ?? newId("rfd"),
        date: date || todayDate(),
        amount,
        accountId,
        payMethod,
        reason: input.reason.trim(),
        ...(input.isOwedAgain && { owedAgain: amount }),
        operatorId: user.id,
        operatorName: user.name,
        createdAt: input.mark?.createdAt ?? nowDateTime(),
      };
      return describeRefund(withRefund(order, refund), refund);
    });

  /** Voids a refund; the order keeps it for the record. */
  const removeRefund = (orderId: string, refundId: string) =>
    change("orders", orderId, (order) => {
      const refund = activeRefunds(order).find(({ id }) => id === refundId);
      if (!refund) return undefined;
      const user = requireOwner("退款登记 / 作废需店长操作");
      const voided: Refund = { ...refund, voidedAt: nowDateTime(), voidedBy: user.id, voidReason: "撤销退款" };
      const refunds = order.refunds?.map((other) => (other === refund ? voided : other));
      const record = recomputeOrderPayment(order, { refunds });
      // A debt that came about by the refund alone cannot be lost once there was none.
      if (order.writeOffAmount && hasExcess(record) && !hasExcess(order)) {
        throw new Error(`本单已核销 ${formatMoney(order.writeOffAmount)}：先在「应收账款」撤销核销，再撤销退款`);
      }
      const state = `净已收回到 ${formatMoney(netReceived(record))} 元，未结 ${formatMoney(record.unpaidAmount)} 元`;
      return { record, summary: `作废 ${refund.date} 的退款 ${formatMoney(refund.amount)} 元，${state}` };
    });

  const writeOffOrder = (orderId: string, input: WriteOffInput, base?: Order) =>
    change("orders", orderId, (order) => {
      const reason = input.reason.trim();
      const { writeOffMarks = [] } = order;
      const mark = input.at && `${input.at} ${reason}`;
      if (mark && writeOffMarks.includes(mark)) return describeWriteOff(order, input.amount);
      assertUnchanged(context.toast, "orders", order, base);
      requireOwner("坏账核销需店长操作");
      if (!reason) throw new Error("坏账核销必须填写原因");
      const amount = roundMoney(input.amount);
      if (amount <= 0) throw new Error("核销金额必须大于 0");
      const unpaid = roundMoney(order.unpaidAmount);
      if (amount > unpaid + MONEY_EPSILON) {
        throw new Error(`核销金额不能超过当前未结 ${formatMoney(unpaid)} 元`);
      }
      const writeOffAmount = roundMoney(roundMoney(order.writeOffAmount) + amount);
      const marks: Partial<Order> = { writeOffAmount, writeOffAt: input.at ?? nowDateTime(), writeOffReason: reason };
      if (mark) marks.writeOffMarks = [...writeOffMarks, mark];
      return describeWriteOff(recomputeOrderPayment(order, marks), amount);
    });

  const revokeWriteOff = (orderId: string, givenReason: string) =>
    change("orders", orderId, (order) => {
      const writeOff = roundMoney(order.writeOffAmount);
      if (writeOff === 0) return undefined;
      requireOwner("撤销坏账核销需店长操作");
      const reason = givenReason.trim();
      if (!reason) throw new Error("撤销坏账核销必须填写理由");
      const record = recomputeOrderPayment(order, { writeOffAmount: 0, writeOffAt: "", writeOffReason: "" });
      const state = `未结回到 ${formatMoney(record.unpaidAmount)} 元`;
      return { record, reason, summary: `撤销坏账核销 ${formatMoney(writeOff)} 元｜理由：${reason}，${state}` };
    });

  return { refundOrder, removeRefund, writeOffOrder, revokeWriteOff };
}
