import { datePart, isSoundDay, todayDate, wrongDayText } from "../../../core/basics/dates";
import { formatMoney, roundMoney, toNumber } from "../../../core/basics/numbers";
import { compareTexts, includesText, trimmed } from "../../../core/basics/texts";
import { customerNameNow, matchedCustomer } from "../../../core/customers";
import { amountToInvoice, excessOf } from "../../../core/invoiceAmounts";
import { invoiceDayOf, invoiceStatusOf, isPending, refundOfPrice } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import type { Order } from "../../../core/records/order";
import { INVOICE_TYPES, MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import type { ListRules } from "../../../parts/list/useRecordList";
import { makeAllTab, type StatusTab } from "../../../ui/countedTabs";

// The register of invoices: each order says whether one is wanted, and which one it got.

type InvoiceTab = "all" | "pending" | "issued" | "none";

const TABS: readonly StatusTab<Order, InvoiceTab>[] = [
  makeAllTab(),
  { key: "pending", label: "未开票", match: (order) => invoiceStatusOf(order) === "pending" },
  { key: "issued", label: "已开票", match: (order) => invoiceStatusOf(order) === "issued" },
  { key: "none", label: "不需开票", match: (order) => invoiceStatusOf(order) === "none" },
];

export const invoiceListRules = (customers: readonly Customer[]): ListRules<Order, InvoiceTab, never> => ({
  page: "invoices",
  period: "month",
  dateOf: invoiceDayOf,
  tabs: TABS,
  takes: ["status"],
  finds: (order, search) => {
    const { code, customerName, invoiceNo, invoiceTitle } = order;
    return includesText([code, customerName, customerNameNow(customers, order), invoiceNo, invoiceTitle], search);
  },
});

/**
 * The orders that the register shows somebody: approved ones are the owner's to see, but whoever writes the invoices needs
 * those that want one.
 */
export const ordersToInvoice = (orders: readonly Order[], isOwner: boolean): readonly Order[] =>
  isOwner ? orders : orders.filter((order) => isPending(order) || invoiceStatusOf(order) !== "none");

/** Orders that need no invoice are no work: their tab is there only for whoever was led to it. */
export const tabsInSight = (chosen: string) => TABS.filter(({ key }) => key !== "none" || key === chosen);

/** The latest day first; of one day what was entered last. */
export const sortByDay = (orders: readonly Order[]): Order[] =>
  [...orders].sort(
    (a, b) =>
      compareTexts(datePart(b.businessDate), datePart(a.businessDate)) || compareTexts(b.createdAt, a.createdAt),
  );

export interface InvoiceSums {
  pending: { count: number; amount: Money };
  issued: { count: number; amount: Money };
}

/** What still waits for its invoice, and what was issued. */
export function sumInvoices(orders: readonly Order[]): InvoiceSums {
  const sums: InvoiceSums = { pending: { count: 0, amount: 0 }, issued: { count: 0, amount: 0 } };
  for (const order of orders) {
    const status = invoiceStatusOf(order);
    if (status === "none") continue;
    sums[status].count++;
    sums[status].amount += status === "issued" ? toNumber(order.invoiceAmount) : amountToInvoice(order);
  }
  for (const sum of Object.values(sums)) sum.amount = roundMoney(sum.amount);
  return sums;
}

/**
 * The order as the invoice dialog begins: with what the invoice will most likely say. The order's own name is no title that
 * somebody entered, and gives way to that of the customer's record. The tax number there is of that title alone.
 */
export function proposeInvoice(order: Order, customers: readonly Customer[]): Order {
  const status = invoiceStatusOf(order);
  const hasOwnTitle = order.invoiceTitle && order.invoiceTitle !== order.customerName;
  const buyer = status === "issued" || hasOwnTitle ? undefined : matchedCustomer(customers, order);
  // Order entry has written the total there, before money went back.
  const isTakenOver = status === "pending" && order.invoiceAmount === order.totalAmount;
  const proposed: Order = {
    ...order,
    invoiceStatus: status === "none" ? "pending" : status,
    invoiceType: order.invoiceType || INVOICE_TYPES[0],
    invoiceTitle: trimmed(buyer?.invoiceTitle) || order.invoiceTitle || order.customerName,
    invoiceTaxNo: order.invoiceTaxNo || trimmed(buyer?.taxNo),
    // An order that says nothing of invoices has no amount for one; what was saved as 0 stays 0.
    invoiceAmount: order.invoiceStatus && !isTakenOver ? order.invoiceAmount : amountToInvoice(order),
    invoiceDate: order.invoiceDate || todayDate(),
  };
  // Whoever opens an order that waits for its invoice has that one to register.
  return status === "pending" ? { ...proposed, ...chooseStatus(proposed, "issued") } : proposed;
}

/** What changes with the status. No invoice is issued for 0, so one without an amount begins with what is due. */
export const chooseStatus = (order: Order, invoiceStatus: Order["invoiceStatus"]): Partial<Order> =>
  invoiceStatus === "issued" && !order.invoiceAmount
    ? { invoiceStatus, invoiceAmount: amountToInvoice(order) }
    : { invoiceStatus };

const isOfOneCustomer = (a: Order, b: Order) =>
  (a.customerId !== "" && a.customerId === b.customerId) || trimmed(a.customerName) === trimmed(b.customerName);

/** The order whose invoice of that day may be over this one, too: firms that pay by the month get one for all. */
export function findSharedInvoice(form: Order, orders: readonly Order[]): Order | undefined {
  if (form.invoiceNo.trim() || form.customerName === WALK_IN) return undefined;
  return orders
    .filter(
      (order) =>
        order.id !== form.id &&
        invoiceStatusOf(order) === "issued" &&
        order.invoiceDate === form.invoiceDate &&
        trimmed(order.invoiceNo) !== "" &&
        isOfOneCustomer(order, form),
    )
    .sort((a, b) => compareTexts(b.updatedAt, a.updatedAt))[0];
}

/** All that orders on one invoice have in common: each has an amount of its own. */
export const invoiceOf = ({ invoiceNo, invoiceType, invoiceTitle, invoiceTaxNo, taxRate }: Order): Partial<Order> => ({
  ...{ invoiceNo, invoiceType, invoiceTitle, invoiceTaxNo, taxRate },
});

/** What looks like a slip in an issued invoice. One may be over several orders, but not of several customers. */
export function doubtInvoice(form: Order, orders: readonly Order[]): string[] {
  if (form.invoiceStatus !== "issued") return [];
  const number = trimmed(form.invoiceNo);
  const other = orders.find(
    (order) =>
      number !== "" &&
      trimmed(order.invoiceNo) === number &&
      invoiceStatusOf(order) === "issued" &&
      order.id !== form.id &&
      !isOfOneCustomer(order, form),
  );
  const excess = excessOf(form);
  const isRefunded = refundOfPrice(form) > 0;
  return [
    ...(excess > MONEY_EPSILON
      ? [
          `开票金额比这张单${isRefunded ? "扣掉退款后" : ""}的应收多 ${formatMoney(excess)} 元。几张单合开一张票的，每张单只填自己的金额。`,
        ]
      : []),
    ...(other ? [`发票号 ${number} 已经登记给「${other.customerName}」（${other.code}），请核对。`] : []),
  ];
}

/** An invoice that somebody else has registered while the dialog was open: the one in the form would take its place. */
export function doubtReplacing({ invoiceNo }: Order, opened: Order | null, stored: Order | null): string[] {
  const [before, now, typed] = [opened?.invoiceNo, stored?.invoiceNo, invoiceNo].map(trimmed);
  return now && now !== before && now !== typed
    ? [
        `另一台设备刚给这张单登记了发票 ${now}。一张单只记一个号，保存后它会换成${typed ? ` ${typed}` : "空的"}，请先核对。`,
      ]
    : [];
}

/** Why the invoice cannot be registered as it stands; empty when it can. */
export function refuseInvoice({ invoiceStatus, invoiceNo, invoiceDate }: Order): string {
  if (invoiceStatus !== "issued") return "";
  if (trimmed(invoiceNo) === "") return "已开票的单据必须填写发票号，方便日后查账";
  return invoiceDate && !isSoundDay(invoiceDate) ? wrongDayText("开票日期") : "";
}
