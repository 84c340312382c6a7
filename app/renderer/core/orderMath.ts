import { datePart, nowDateTime } from "./basics/dates";
import { formatMoney, rateDiscount, roundMoney, roundQty, sumMoney, takeInTurn, toNumber } from "./basics/numbers";
import { normalizeExprText, trimmed } from "./basics/texts";
import type { DateText, Money } from "./records/common";
import type { Customer } from "./records/customer";
import type { Order, OrderItem, PerformanceType, Refund } from "./records/order";
import type { Product } from "./records/product";
import type { PurchaseItem } from "./records/purchasing";
import {
  INVOICE_STATUS_LABELS,
  type InvoiceStatus,
  MONEY_EPSILON,
  PAY_STATUS_LABELS,
  type PayStatus,
} from "./vocabulary";

/** Yuan that staff may forgive at settlement; more needs the owner and a reason. */
export const WIPE_CAP = 1;

/** Whether staff may forgive the difference, and the program does so by itself. */
export const isWithinWipeCap = (difference: Money) => difference <= WIPE_CAP + MONEY_EPSILON;

/** The value of a typed quantity such as "0.6*0.9*2", or nothing when it is no valid expression. */
export function evaluateQtyExpr(typed: string): number | undefined {
  const text = normalizeExprText(typed);
  // The limit keeps a pasted run of parentheses from exhausting the stack.
  if (!/^[\d+\-*/().]{1,1000}$/.test(text)) return undefined;
  let at = 0;

  // Any fault becomes NaN, which every further step keeps.
  const number = (): number => {
    const run = text.slice(at).match(/^[\d.]+/)?.[0] ?? "";
    at += run.length;
    return run === "" ? Number.NaN : Number(run);
  };
  const factor = (): number => {
    const sign = text[at];
    if (sign === "-" || sign === "+") {
      at++;
      return sign === "-" ? -factor() : factor();
    }
    if (sign !== "(") return number();
    at++;
    const inner = expression();
    return text[at++] === ")" ? inner : Number.NaN;
  };
  const term = (): number => {
    let value = factor();
    while (text[at] === "*" || text[at] === "/") value = text[at++] === "*" ? value * factor() : value / factor();
    return value;
  };
  const expression = (): number => {
    let value = term();
    while (text[at] === "+" || text[at] === "-") value = text[at++] === "+" ? value + term() : value - term();
    return value;
  };

  const value = expression();
  // Without the noise of the arithmetic: 0.4*0.4 is 0.16, and not 0.16000000000000003 in a spreadsheet.
  return at === text.length && Number.isFinite(value) ? Number(value.toPrecision(12)) : undefined;
}

/** Whether a line's quantity was typed so that it cannot be read. */
export const hasBrokenQty = ({ qtyExpr }: { qtyExpr?: string }) =>
  trimmed(qtyExpr) !== "" && evaluateQtyExpr(qtyExpr ?? "") === undefined;

/** The customer's own price for the product, else the product's. */
export const priceForCustomer = (
  { id, price }: Pick<Product, "id" | "price">,
  customer?: Pick<Customer, "prices"> | null,
): Money => customer?.prices?.find(({ productId }) => productId === id)?.price ?? price;

/** What a line costs once it is for another customer: a price that was typed stays. */
export function priceForNext(
  { productId, price }: { productId: string; price: Money },
  products: readonly Product[],
  { before, next }: { before: Customer | undefined; next: Customer | undefined },
): Money {
  const product = products.find(({ id }) => id === productId);
  return product && price === priceForCustomer(product, before) ? priceForCustomer(product, next) : price;
}

/** What the person who handles a line earns on it. */
export function performanceAmount(type: PerformanceType, value: unknown, qty: unknown, amount: unknown): Money {
  if (type === "fixed") return roundMoney(toNumber(value) * toNumber(qty));
  if (type === "rate") return roundMoney((toNumber(amount) * toNumber(value)) / 100);
  return 0;
}

/** The line with its quantity, amount and commission computed anew; `qtyPerCopy` must already hold the expression's value. */
export function computeOrderItem(item: OrderItem): OrderItem {
  const copies = toNumber(item.copies);
  const qtyPerCopy = toNumber(item.qtyPerCopy);
  const qty = roundQty(copies * qtyPerCopy);
  const amount = roundMoney(qty * toNumber(item.price));
  const performance = performanceAmount(item.perfType, item.perfValue, qty, amount);
  return { ...item, copies, qtyPerCopy, qty, amount, performance };
}

export interface OrderTotalsOptions {
  /** The order as it is stored. */
  stored?: Order;
  discountRate?: number;
  discountAmount?: Money;
  wipeAmount?: Money;
  receivedAmount?: Money;
  refundedAmount?: Money;
  writeOffAmount?: Money;
}

export interface OrderTotals {
  grossAmount: Money;
  rateAmount: Money;
  costAmount: Money;
  perfAmount: Money;
  discountAmount: Money;
  wipeAmount: Money;
  totalAmount: Money;
  receivedAmount: Money;
  refundedAmount: Money;
  netReceivedAmount: Money;
  writeOffAmount: Money;
  unpaidAmount: Money;
}

interface Settled {
  totalAmount: Money;
  receivedAmount: Money;
  wipeAmount?: Money;
  writeOffAmount?: Money;
  refunds?: Refund[];
}

const NO_REFUNDS: readonly Refund[] = [];

/** The refunds that were not voided. */
export const activeRefunds = ({ refunds }: Pick<Order, "refunds">): readonly Refund[] =>
  // Sums ask every order of a large ledger, and hardly any has one.
  refunds?.length ? refunds.filter((refund) => !refund.voidedAt) : NO_REFUNDS;

export const refundedTotal = (order: Pick<Order, "refunds">): Money =>
  sumMoney(activeRefunds(order), ({ amount }) => amount);

const owedAgain = (order: Pick<Order, "refunds">): Money =>
  sumMoney(activeRefunds(order), (refund) => refund.owedAgain);

/** Below 0 when more came in than was asked. */
function amountLeft(order: Settled): Money {
  const settled = toNumber(order.writeOffAmount) + toNumber(order.receivedAmount) + toNumber(order.wipeAmount);
  return roundMoney(toNumber(order.totalAmount) - settled + owedAgain(order));
}

/** What the customer still owes. A wipe closes the remainder without lowering the total, and so does most of what is refunded. */
export const openAmount = (order: Settled): Money => Math.max(0, amountLeft(order));

/**
 * The order before its price or its refunds change. What was refunded and has come off the price since lets the customer off
 * nothing more: should the price rise, they owe all of that.
 */
export function withRefundsSettled<Paid extends Settled>(order: Paid): Paid {
  const excess = -amountLeft(order);
  if (excess <= 0 || !order.refunds) return order;
  const letOff = order.refunds.map((refund) => (refund.voidedAt ? 0 : refund.amount - toNumber(refund.owedAgain)));
  const parts = takeInTurn(excess, letOff);
  const refunds = order.refunds.map((refund, place) =>
    parts[place] ? { ...refund, owedAgain: roundMoney(toNumber(refund.owedAgain) + parts[place]) } : refund,
  );
  return { ...order, refunds };
}

/** What was paid back of the price, and the customer doesn't owe. Money beyond the price has never been turnover. */
export const refundOfPrice = (order: Settled): Money =>
  activeRefunds(order).length > 0 ? roundMoney(refundedTotal(order) - owedAgain(withRefundsSettled(order))) : 0;

/** Whether the shop holds more than was asked: what is open is 0 then, and no difference. */
export const hasExcess = (order: Settled) =>
  amountLeft({ ...withRefundsSettled(order), totalAmount: Math.max(0, toNumber(order.totalAmount)) }) < -MONEY_EPSILON;

/** Also of purchases. */
export const isUnpaid = ({ unpaidAmount }: Pick<Order, "unpaidAmount">) => unpaidAmount > MONEY_EPSILON;

/** How far an order is paid. Its users differ on purpose in which money counts: all that came in, or what stayed. */
export function payStatusOf({ unpaid, paid }: { unpaid: Money; paid: Money }): PayStatus {
  if (toNumber(unpaid) <= MONEY_EPSILON) return "paid";
  return toNumber(paid) > MONEY_EPSILON ? "partial" : "unpaid";
}

/** Whether the owner has yet to approve the order; until then staff may change it. */
export const isPending = ({ auditStatus }: Pick<Order, "auditStatus">) => auditStatus === "pending";

/** Older orders and imported ones say nothing of invoices, and so does a word that is unknown here: they need none. */
export const invoiceStatusOf = ({ invoiceStatus = "none" }: Pick<Order, "invoiceStatus">): InvoiceStatus =>
  Object.hasOwn(INVOICE_STATUS_LABELS, invoiceStatus) ? invoiceStatus : "none";

/** The day that the order's invoice counts under: that of its issue. One that is not written yet belongs to the order's own. */
export const invoiceDayOf = (order: Pick<Order, "invoiceStatus" | "invoiceDate" | "businessDate">): DateText =>
  datePart((invoiceStatusOf(order) === "issued" && order.invoiceDate) || order.businessDate);

/** Money went back and nothing is asked any more: the job was never made. What is free from the start still costs. */
const isCancelled = ({ grossAmount, totalAmount }: Pick<Order, "grossAmount" | "totalAmount">, refunded: Money) =>
  // Some old orders know their total alone.
  grossAmount === 0 && totalAmount <= 0 && refunded > MONEY_EPSILON;

export const wasNeverMade = (order: Order) => isCancelled(order, refundedTotal(order));

/** What the lines cost the shop, and what they earn its staff. */
const effortOf = (
  items: readonly Pick<OrderItem, "qty" | "cost" | "performance">[],
  wasCancelled: boolean,
): Pick<Order, "costAmount" | "perfAmount"> => ({
  costAmount: wasCancelled ? 0 : sumMoney(items, ({ qty, cost }) => toNumber(qty) * toNumber(cost)),
  perfAmount: wasCancelled ? 0 : sumMoney(items, ({ performance }) => performance),
});

/** The amounts of an order from its lines and its settlement. */
export function orderTotals(
  items: readonly Pick<OrderItem, "amount" | "qty" | "cost" | "performance">[],
  options: OrderTotalsOptions = {},
): OrderTotals {
  const grossAmount = sumMoney(items, ({ amount }) => amount);
  const rateAmount = rateDiscount(grossAmount, options.discountRate, options.stored);
  const discountAmount = roundMoney(options.discountAmount);
  const wipeAmount = roundMoney(options.wipeAmount);
  const receivedAmount = roundMoney(options.receivedAmount);
  const refundedAmount = roundMoney(options.refundedAmount);
  const writeOffAmount = roundMoney(options.writeOffAmount);
  const totalAmount = roundMoney(grossAmount - rateAmount - discountAmount);
  const refunds = options.stored && withRefundsSettled(options.stored).refunds;
  return {
    grossAmount,
    rateAmount,
    ...effortOf(items, isCancelled({ grossAmount, totalAmount }, refundedAmount)),
    discountAmount,
    wipeAmount,
    totalAmount,
    receivedAmount,
    refundedAmount,
    netReceivedAmount: roundMoney(receivedAmount - refundedAmount),
    writeOffAmount,
    unpaidAmount: openAmount({ totalAmount, receivedAmount, wipeAmount, writeOffAmount, refunds }),
  };
}

/** What goods that came back have taken off the order; below 0 on their own. */
export const setOffTotal = ({ setOffs = [] }: Pick<Order, "setOffs">): Money =>
  sumMoney(setOffs, ({ amount }) => amount);

/** The remainder that the shop has let the customer off. */
export const forgivenAmount = (order: Pick<Order, "wipeAmount" | "setOffs">): Money =>
  roundMoney(toNumber(order.wipeAmount) - setOffTotal(order));

/** What `wipeAmount` is called over a list of orders: goods that came back close a debt, too. */
export const wipedLabel = (orders: readonly Pick<Order, "setOffs">[]) =>
  orders.some(({ setOffs }) => setOffs?.length) ? "抹零/退货" : "抹零";

export interface WipeWriteOffInput {
  totalAmount: Money;
  receivedAmount: Money;
  wipeAmount: Money;
  writeOffAmount?: Money;
  previousWipeAmount?: Money;
  previousWriteOffAmount?: Money;
  /** Of the stored order: nobody forgives that part, and none of it can be collected. */
  setOffs?: Order["setOffs"];
  refunds?: Order["refunds"];
  isNew?: boolean;
}

export interface WipeWriteOffVerdict {
  ok: boolean;
  /** The sentence for the user; empty when ok. */
  error: string;
  wipeGrown: boolean;
  writeOffGrown: boolean;
  overCapWipe: boolean;
  requiresOwner: boolean;
  requiresWipeReason: boolean;
  requiresWriteOffReason: boolean;
  needsAudit: boolean;
}

/**
 * Whether a wipe and a bad-debt write-off may be saved, and what they need. One that stays or shrinks is
 * never refused and never needs the owner.
 */
export function checkWipeWriteOff(input: WipeWriteOffInput): WipeWriteOffVerdict {
  const setOff = setOffTotal(input);
  const total = roundMoney(input.totalAmount - setOff);
  const received = roundMoney(input.receivedAmount - owedAgain(input));
  const wipe = roundMoney(input.wipeAmount - setOff);
  const writeOff = roundMoney(input.writeOffAmount);
  const grown = (now: Money, previous: Money | undefined) =>
    now > (input.isNew === true ? 0 : roundMoney(previous)) + MONEY_EPSILON;
  const wipeGrown = grown(wipe, toNumber(input.previousWipeAmount) - setOff);
  const writeOffGrown = grown(writeOff, input.previousWriteOffAmount);

  const verdict = (error: string, overCapWipe: boolean): WipeWriteOffVerdict => {
    const requiresOwner = error === "" && (overCapWipe || writeOffGrown);
    return {
      ok: error === "",
      error,
      wipeGrown,
      writeOffGrown,
      overCapWipe,
      requiresOwner,
      requiresWipeReason: requiresOwner && overCapWipe,
      requiresWriteOffReason: requiresOwner && writeOffGrown,
      needsAudit: requiresOwner,
    };
  };

  const largestWipe = Math.max(0, roundMoney(total - writeOff - received));
  if (wipeGrown && wipe > largestWipe + MONEY_EPSILON) {
    return verdict(`抹零金额不能超过「应收 − 已收 − 核销」（最多 ${formatMoney(largestWipe)} 元）`, false);
  }
  const largestWriteOff = Math.max(0, roundMoney(total - received - wipe));
  if (writeOffGrown && writeOff > largestWriteOff + MONEY_EPSILON) {
    return verdict(`坏账核销不能超过当前未结（最多 ${formatMoney(largestWriteOff)} 元）`, false);
  }
  if (wipeGrown && wipe > MONEY_EPSILON && received <= MONEY_EPSILON) {
    return verdict("实收为 0 时不能抹零结清；请先登记收款，或按坏账核销处理", false);
  }
  return verdict("", wipeGrown && !isWithinWipeCap(wipe));
}

/** The money that stayed in the shop: received less active refunds. */
export const netReceived = (order: Pick<Order, "refunds" | "receivedAmount">): Money =>
  roundMoney(toNumber(order.receivedAmount) - refundedTotal(order));

/**
 * What the customer has paid beyond the price. It comes about when a refund is voided after the money was paid once more or
 * the price was lowered, and stands until it is paid back. For goods that came back, an imported order may ask less than 0.
 */
export const overpaidAmount = (order: Pick<Order, "refunds" | "receivedAmount" | "totalAmount">): Money =>
  Math.max(0, roundMoney(netReceived(order) - Math.max(0, toNumber(order.totalAmount))));

/** What these orders' customers have paid too much, all together. */
export const overpaidTotal = (orders: readonly Order[]): Money => sumMoney(orders, overpaidAmount);

/** Why the order has to stay, empty when it can go: nothing else tells of the money that the customer got back. */
export const refuseDeletion = (order: Pick<Order, "refunds">): string =>
  refundedTotal(order) > MONEY_EPSILON
    ? `这张单退过 ${formatMoney(refundedTotal(order))} 元，要留着，账户余额才对。客户取消的，点「修改」把实价都改成 0；退款记错的，先到「退款」里撤销`
    : "";

/** Whether price, money that stayed and write-off alone tell what is open. */
export const isPlainlyPaid = (order: Order) => refundOfPrice(order) === 0 && toNumber(order.wipeAmount) === 0;

/** The changed order with its payment state computed anew, after a refund or a write-off came or went. */
export function recomputeOrderPayment(order: Order, change: Partial<Order>): Order {
  const next: Order = { ...order, ...change, updatedAt: nowDateTime() };
  next.receivedAmount = roundMoney(next.receivedAmount);
  next.refundedAmount = refundedTotal(next);
  if (next.writeOffAmount) next.writeOffAmount = roundMoney(next.writeOffAmount);
  // Nothing is left to forgive of money that was owed again, once its refund is voided.
  const forgiven = forgivenAmount(next);
  const excess = Math.min(forgiven, -amountLeft(next));
  next.wipeAmount = roundMoney(toNumber(next.wipeAmount) - Math.max(0, excess));
  next.unpaidAmount = openAmount(next);
  next.status = payStatusOf({ unpaid: next.unpaidAmount, paid: netReceived(next) });
  // The price may have been taken off before the money went back.
  const isNow = isCancelled(next, refundedTotal(next));
  return isNow === isCancelled(order, refundedTotal(order)) ? next : { ...next, ...effortOf(next.items, isNow) };
}

/** The order with money paid back on it. */
export const withRefund = (order: Order, refund: Refund): Order =>
  recomputeOrderPayment(order, { refunds: [...(withRefundsSettled(order).refunds ?? []), refund] });

/** The payment state in words. It looks at all money received, also when it was refunded since and is not owed again. */
export const payStatusLabel = (order: Pick<Order, "unpaidAmount" | "receivedAmount" | "refunds">) =>
  PAY_STATUS_LABELS[payStatusOf({ unpaid: order.unpaidAmount, paid: order.receivedAmount - owedAgain(order) })];

export const purchaseTotals = (items: readonly Pick<PurchaseItem, "amount">[]): { totalAmount: Money } => ({
  totalAmount: sumMoney(items, ({ amount }) => amount),
});
