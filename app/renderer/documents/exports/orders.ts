/*
 * Exports orders in two forms: a summary with a second sheet of item lines, and an invoice
 * register for a period. Columns are chosen before any row is written, from the user's rights and
 * from the whole list of orders, because a column must exist for all rows or for none. Rights to
 * cost, profit and performance remove columns, while those to revenue, received and unpaid sums
 * only empty the totals cell. Refunds are split throughout into those that lower the price and
 * those that do not.
 */
import { todayDate } from "../../core/basics/dates";
import { discountLabel, roundMoney, roundQty } from "../../core/basics/numbers";
import type { ShownSums } from "../../core/figureRights";
import { amountToInvoice, excessOf } from "../../core/invoiceAmounts";
import {
  invoiceStatusOf,
  netReceived,
  payStatusLabel,
  refundedTotal,
  refundOfPrice,
  wipedLabel,
} from "../../core/orderMath";
import { BY_BALANCE, isOnOwnAccount, paidBy, prepaidTotal, settledPayments } from "../../core/payments";
import type { DayBounds } from "../../core/periods";
import type { Order, OrderItem } from "../../core/records/order";
import type { Settings } from "../../core/records/settings";
import { INVOICE_STATUS_LABELS, MONEY_EPSILON } from "../../core/vocabulary";
import { exportWorkbook } from "../exportWorkbook";
import { type Column, exportFileName, label, listSheet, onlyIf, sum, sumIf } from "./list";

/** Orders imported without their cost have no profit either. */
const ifCostKnown = (amount: (order: Order) => number) => (order: Order) =>
  order.costKnown === false ? "—" : roundMoney(amount(order));

/** All ways in which the money of an order came: what was paid in two is no sum of one. */
function payMethods(order: Order): string {
  // Amounts within the money tolerance are left out, so a remainder from rounding does not add a
  // way of paying.
  const paid = settledPayments(order, "").filter(({ amount }) => amount > MONEY_EPSILON);
  // An order on the customer's own account, or one with no payment left after the filter, falls
  // back to the single way told for the order. Otherwise each payment gives its own, and one
  // without a way yields an empty list, which flatMap drops.
  const ways =
    isOnOwnAccount(order) || paid.length === 0 ? [paidBy(order)] : paid.flatMap(({ payMethod }) => payMethod || []);
  // An order that says nothing was paid but used a prepaid balance would be misleading, so the
  // balance is named instead.
  const names = ways.map((way) => (way === "无" && hasPrepaid(order) ? BY_BALANCE : way));
  // The set keeps the first of equal names, so two payments made the same way are named once.
  return [...new Set(names)].join("、");
}

/**
 * Decides both how an order's way of paying is told and whether the summary has a column for the
 * balance.
 */
const hasPrepaid = (order: Order) => prepaidTotal(order) > MONEY_EPSILON;

/** What was paid back and lowers no price: with it in the column of refunds, no row would add up. */
const refundedBeside = (order: Order) => roundMoney(refundedTotal(order) - refundOfPrice(order));

/**
 * The orders are needed besides the rights because one header and two optional columns depend on
 * them. The refund column appears as soon as one order has a rounded amount other than 0 there. A
 * refund of 3 that is owed again stands in it as 3 and leaves the ordinary refund column at 0. The
 * agreed discount is what remains between gross and due after the concession: 100 − 0 − 90 = 10.
 */
const orderColumns = (shown: ShownSums, orders: readonly Order[]): Column<Order>[] => [
  ["单号", 18, (order) => order.code, label("合计")],
  ["业务日期", 17, (order) => order.businessDate],
  ["客户单位", 28, (order) => order.customerName, (orders) => `${orders.length} 张单据`],
  ["经手人员", 10, (order) => order.operatorName],
  ["明细合计", 10, (order) => order.grossAmount],
  ["折扣率", 10, (order) => discountLabel(order.discountRate)],
  ["协议折让", 10, (order) => roundMoney(order.grossAmount - order.discountAmount - order.totalAmount)],
  ["优惠让利", 10, (order) => order.discountAmount],
  [wipedLabel(orders), 10, (order) => roundMoney(order.wipeAmount), sumIf(shown.revenue)],
  ["应收金额", 10, (order) => order.totalAmount, sumIf(shown.revenue)],
  ["已结金额", 10, netReceived, sumIf(shown.received)],
  ["已退款", 10, refundOfPrice, sumIf(shown.received)],
  ...onlyIf<Order>(orders.some(refundedBeside), [
    ["另退（还要付、多收的）", 22, refundedBeside, sumIf(shown.received)],
  ]),
  ["坏账核销", 10, (order) => roundMoney(order.writeOffAmount), sumIf(shown.unpaid)],
  ["未结金额", 10, (order) => order.unpaidAmount, sumIf(shown.unpaid)],
  // Whoever takes the sheet in again must not count it as money that came in.
  ...onlyIf<Order>(orders.some(hasPrepaid), [[BY_BALANCE, 10, prepaidTotal, sumIf(shown.received)]]),
  ["结算方式", 10, payMethods],
  ["状态", 10, payStatusLabel],
  ...onlyIf<Order>(shown.cost, [["成本合计", 10, ifCostKnown((order) => order.costAmount)]]),
  ...onlyIf<Order>(shown.profit, [["毛利", 10, ifCostKnown((order) => order.totalAmount - order.costAmount)]]),
  ...onlyIf<Order>(shown.performance, [["绩效合计", 10, (order) => order.perfAmount]]),
  ["备注", 24, (order) => order.remark],
];

/**
 * An item does not carry the code, date or customer of its order, so both travel together to the
 * row.
 */
interface OrderLine {
  order: Order;
  item: OrderItem;
}

/**
 * No column has a total, so the sheet ends with its last item. The cost of a line is rounded after
 * multiplying: 3 × 0.335 becomes 1.01, whereas rounding the unit cost first would shift the result
 * with the quantity.
 */
const lineColumns = (shown: ShownSums, showsPhones: boolean): Column<OrderLine>[] => [
  ["单号", 18, ({ order }) => order.code],
  ["业务日期", 17, ({ order }) => order.businessDate],
  ["客户单位", 28, ({ order }) => order.customerName],
  ...onlyIf<OrderLine>(showsPhones, [["联系电话", 14, ({ order }) => order.customerPhone]]),
  ["本单联络", 12, ({ order }) => order.contact],
  ["经营项目", 24, ({ item }) => item.name],
  ["规格", 14, ({ item }) => item.spec],
  ["单位", 8, ({ item }) => item.unit],
  ["份数", 8, ({ item }) => item.copies],
  ["计量明细", 10, ({ item }) => roundQty(item.qtyPerCopy)],
  ["数量", 10, ({ item }) => item.qty],
  ["实价", 10, ({ item }) => item.price],
  ["金额小计", 12, ({ item }) => item.amount],
  ...onlyIf<OrderLine>(shown.cost, [
    ["成本单价", 10, ({ item }) => item.cost],
    ["成本小计", 10, ({ item }) => roundMoney(item.qty * item.cost)],
  ]),
  ...onlyIf<OrderLine>(shown.performance, [["员工绩效", 10, ({ item }) => item.performance]]),
  ["经手人员", 10, ({ order }) => order.operatorName],
  ["备注", 20, ({ order }) => order.remark],
];

/**
 * When the name is empty it is filtered out before joining, so the file name gets no stray
 * underscore.
 */
interface OrderExport {
  /** Whose they are, in the file's name. */
  of?: string;
  /**
   * Shown unless switched off. It affects only the sheet of lines, as the summary has no phone
   * column.
   */
  showsPhones?: boolean;
}

/** The orders with their amounts, and on a second sheet every line of theirs. */
export const exportOrdersExcel = (
  orders: readonly Order[],
  settings: Settings,
  shown: ShownSums,
  { of = "", showsPhones = true }: OrderExport = {},
) => {
  // An order without items has a row in the summary and none among the lines, so the two sheets
  // need not list the same orders.
  const lines = orders.flatMap((order) => (order.items ?? []).map((item) => ({ order, item })));
  return exportWorkbook(
    [
      listSheet("单据汇总", orderColumns(shown, orders), orders),
      listSheet("账目明细", lineColumns(shown, showsPhones), lines),
    ],
    exportFileName(settings, ["账目明细", of].filter(Boolean).join("_"), todayDate()),
  );
};

const isIssued = (order: Order) => order.invoiceStatus === "issued";
/**
 * Invoice fields may be filled in before an invoice is issued, so the status decides whether they
 * show. The empty text also keeps such amounts out of the total, because the sum adds numbers
 * only.
 */
const ifIssued = (cell: (order: Order) => string | number) => (order: Order) => (isIssued(order) ? cell(order) : "");

/**
 * With 300 to invoice and 324 issued this gives 24. An invoice over too little gives 0, so it
 * cannot offset another one's excess in the total.
 */
const excessIssued = (order: Order) => (isIssued(order) ? Math.max(0, excessOf(order)) : 0);

/** The accountant writes and corrects invoices by these, where money went back or an invoice is over too much. */
const DUE_COLUMNS: Column<Order>[] = [
  ["已退款", 10, refundOfPrice],
  ["应开金额", 12, amountToInvoice],
  ["多开金额", 12, excessIssued, sum],
];

/**
 * One such order is enough to bring in the three columns for the whole register; without any they
 * would only repeat the amount due.
 */
const isDueOther = (order: Order) => refundOfPrice(order) > 0 || excessIssued(order) > MONEY_EPSILON;

/**
 * The totals row also counts: all orders under the date, and the issued ones under the customer. A
 * missing tax rate on an issued invoice reads 0, while an order not yet invoiced has an empty
 * cell, so the two can be told apart.
 */
const invoiceColumns = (shown: ShownSums, orders: readonly Order[]): Column<Order>[] => [
  ["单据编号", 18, (order) => order.code, label("合计")],
  ["业务日期", 17, (order) => order.businessDate, (orders) => `${orders.length} 张`],
  ["客户单位", 26, (order) => order.customerName, (orders) => `已开票 ${orders.filter(isIssued).length} 张`],
  ["应收金额", 12, (order) => order.totalAmount, sumIf(shown.revenue)],
  ...onlyIf(orders.some(isDueOther), DUE_COLUMNS),
  ["开票状态", 10, (order) => INVOICE_STATUS_LABELS[invoiceStatusOf(order)]],
  ["发票种类", 16, ifIssued((order) => order.invoiceType)],
  ["发票号", 18, ifIssued((order) => order.invoiceNo)],
  ["发票抬头", 26, ifIssued((order) => order.invoiceTitle)],
  ["纳税人识别号", 22, ifIssued((order) => order.invoiceTaxNo)],
  ["开票金额", 12, ifIssued((order) => roundMoney(order.invoiceAmount)), sum],
  ["税率(%)", 9, ifIssued((order) => order.taxRate ?? 0)],
  ["开票日期", 12, ifIssued((order) => order.invoiceDate)],
  ["经手人", 10, (order) => order.operatorName],
];

/** The invoice register of a period, for the accountant. */
export const exportInvoicesExcel = (
  orders: readonly Order[],
  settings: Settings,
  period: DayBounds,
  shown: ShownSums,
) =>
  exportWorkbook(
    [listSheet("开票台账", invoiceColumns(shown, orders), orders, { period })],
    exportFileName(settings, "开票台账", period),
  );
