import { datePart } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { roundMoney, roundQty } from "../../../core/basics/numbers";
import { NO_INVOICE } from "../../../core/noInvoice";
import { createBlankOrderItem } from "../../../core/orderLines";
import { prepaidNote } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Order, OrderItem, OrderPayment } from "../../../core/records/order";
import { IMPORT_PAYMENT_NOTE } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import type { PreviewBuild } from "./preview";

/** The line for what an order came to beyond its goods. */
export const DIFFERENCE = "差额调整";

type LineFields = Pick<OrderItem, "name" | "amount"> & Partial<OrderItem>;

/** A line as it was sold; `amount` stays also where it is not quantity times price. */
export function importedLine({ qty = 1, price, amount, ...fields }: LineFields): OrderItem {
  return {
    ...createBlankOrderItem(),
    unit: "项",
    ...fields,
    qtyPerCopy: roundQty(qty),
    qtyExpr: String(roundQty(qty)),
    qty: roundQty(qty),
    price: roundQty(price ?? amount),
    amount: roundMoney(amount),
    // Commission on what was sold before is settled: the list would ask for it on every old order.
    perfReviewed: true,
  };
}

/** What every order from another program has. */
export function importedOrder(
  { preview, context, now }: PreviewBuild,
  businessDate: DateText,
  fields: Partial<Order> & Pick<Order, "code" | "customerName" | "items" | "totalAmount">,
): Order {
  const createdAt = `${businessDate} 12:00`;
  return {
    id: newId("ord"),
    customerPhone: "",
    contact: "",
    taskName: "",
    projectName: "",
    requirement: "",
    deliveryAt: "",
    discountRate: 100,
    grossAmount: fields.totalAmount,
    discountAmount: 0,
    wipeAmount: 0,
    receivedAmount: 0,
    prepayAmount: 0,
    unpaidAmount: fields.totalAmount,
    costAmount: 0,
    perfAmount: 0,
    payMethod: "无",
    accountId: "",
    status: "unpaid",
    remark: "",
    operatorId: context.operatorId,
    operatorName: context.operatorName,
    businessDate,
    createdAt,
    updatedAt: createdAt,
    printCount: 0,
    printedAt: "",
    customerId: "",
    auditStatus: "approved",
    payments: [],
    refunds: [],
    ...NO_INVOICE,
    importBatchId: "",
    importSource: preview.sourceName,
    importedAt: now,
    costKnown: false,
    ...fields,
  };
}

/**
 * The order with the entries for its money: what came in, in one way or in the `parts` that make it up, or went back for returned
 * goods, and what was given up.
 */
export function withMoneyEntries(
  order: Order,
  parts: readonly Pick<OrderPayment, "amount" | "payMethod" | "accountId">[] = [],
): Order {
  const { businessDate: date, payMethod, accountId, operatorId, operatorName, createdAt } = order;
  const receivedAmount = Math.max(0, order.receivedAmount);
  // Of what came back, the money went back.
  const refundedAmount = order.refundedAmount || Math.max(0, -order.receivedAmount);
  const entry = { date, payMethod, accountId, operatorId, operatorName, createdAt };
  const { refundedAmount: _, ...made } = { ...order, receivedAmount };
  if (receivedAmount > 0) {
    const note = `${IMPORT_PAYMENT_NOTE}${prepaidNote(order.prepayAmount)}`;
    const payment = { ...entry, amount: receivedAmount, kind: "", diff: 0 } as const;
    made.payments = (parts.length > 0 ? parts : [{}]).map((part) => ({ ...payment, ...part, note, id: newId("pay") }));
  }
  if (refundedAmount > 0) {
    const reason = `${receivedAmount > 0 ? "退款" : "退货"}（${IMPORT_PAYMENT_NOTE}）`;
    Object.assign(made, { refundedAmount, refunds: [{ ...entry, id: newId("rfd"), amount: refundedAmount, reason }] });
  }
  if (order.writeOffAmount) Object.assign(made, { writeOffAt: createdAt, writeOffReason: IMPORT_PAYMENT_NOTE });
  else delete made.writeOffAmount;
  return made;
}

/** Equal for what was brought in twice. */
export const recordKey = (name: string, date: string, amount: Money, ...more: string[]) =>
  [keyOf(name), datePart(date), roundMoney(amount).toFixed(2), ...more.map(keyOf)].join("|");

/** Whether the order only says what a customer owed when this ledger began. */
export const isOpeningReceivable = ({ code, remark }: Pick<Order, "code" | "remark">) =>
  /^QC\d{10}/.test(code ?? "") || (remark ?? "").includes("期初应收");
