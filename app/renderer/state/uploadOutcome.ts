import type { Settlement } from "../cloud/outbox";
import type { Order } from "../core/records/order";
import type { OutboxOp, RecordData, ServiceCopy, SyncIssue, SyncOpResult } from "../core/records/sync";
import { rebookMoney } from "./offlineMoney";
import { isSameChange, isSameContent } from "./recordEdits";

// What follows from the service's answer to a change that was made offline.

/** What a payment or a refund changes on an order. */
const MONEY_FIELDS: readonly (keyof Order)[] = [
  "payments",
  "refunds",
  "receivedAmount",
  "refundedAmount",
  "unpaidAmount",
  "status",
  "payMethod",
  "accountId",
  "updatedAt",
];

const GONE: ServiceCopy = { version: 0 };

/** Nothing when the answer says nothing known: then the change stays in the queue. */
export function settlementOf(op: OutboxOp, result: SyncOpResult | undefined): Settlement | undefined {
  const { status, data, version = 0 } = result ?? {};
  if (op.op === "delete" && (status === "ok" || status === "missing")) return { held: GONE };
  if (data && (status === "ok" || isSameChange(op.data, data))) return { held: { data, version } };
  if (status === "conflict") return giveWay(op, data ? { data, version } : op.held, { reason: "conflict" });
  if (status === "missing") return giveWay(op, GONE, { reason: "missing" });
  return undefined;
}

/** A change that the service refuses for good gives way to the copy that it holds. */
export const rejectionOf = (op: OutboxOp, message: string): Settlement =>
  giveWay(op, op.held, { reason: "rejected", message });

/** The change is lost, apart from money: that is booked on the newer copy, or named. */
function giveWay(
  { entity, data, held: base }: OutboxOp,
  held: ServiceCopy | undefined,
  { reason, message }: Pick<SyncIssue, "reason" | "message">,
): Settlement {
  if (entity !== "orders" || !data) return { held, issue: { reason, message } };
  const theirs = reason === "conflict" ? held?.data : undefined;
  const { order, lost } = rebookMoney(data, base?.data, theirs as Order | undefined);
  const next = order && { next: { ...order } as RecordData };
  if (theirs && base?.data && lost.length === 0 && isSameContent(data, base.data, MONEY_FIELDS))
    return { held, ...next };
  return { held, ...next, issue: { reason, message: [message, ...lost].filter(Boolean).join("；") || undefined } };
}
