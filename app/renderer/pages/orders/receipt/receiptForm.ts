import { datePart, timePart } from "../../../core/basics/dates";
import { chineseCapitalAmount, discountLabel, formatMoney, roundMoney } from "../../../core/basics/numbers";
import {
  activeRefunds,
  forgivenAmount,
  netReceived,
  payStatusLabel,
  refundedTotal,
  setOffTotal,
} from "../../../core/orderMath";
import { latestWay, prepaidPart, settledPayments } from "../../../core/payments";
import type { Order, OrderItem } from "../../../core/records/order";
import type { Settings } from "../../../core/records/settings";
import { MONEY_EPSILON, ON_ACCOUNT } from "../../../core/vocabulary";
import { PAPER_PRESETS } from "../../../documents/print";
import { shopReach } from "../../../parts/shopName";

export type ReceiptPaper = "triple" | "a4";

export const RECEIPT_PAPER_OPTIONS: readonly { value: ReceiptPaper; label: string }[] = [
  { value: "triple", label: PAPER_PRESETS.triple.label },
  { value: "a4", label: "A4 排版" },
];

const TRIPLE_LINES = 12;
const FEWEST_A4_LINES = 6;

export interface ReceiptRow {
  /** The line's place in the whole order, from 1. */
  number: number;
  /** Absent on the blank rows that fill a sheet. */
  item?: OrderItem;
}

/** The rows of each sheet: the three-part form holds 12 lines, an A4 sheet all of them. */
export function planReceiptSheets(items: readonly OrderItem[], paper: ReceiptPaper): ReceiptRow[][] {
  const perSheet = paper === "triple" ? TRIPLE_LINES : Math.max(FEWEST_A4_LINES, items.length);
  const sheets = Math.max(1, Math.ceil(items.length / perSheet));
  return Array.from({ length: sheets }, (_, sheet) =>
    Array.from({ length: perSheet }, (_, row) => {
      const place = sheet * perSheet + row;
      return { number: place + 1, item: items[place] };
    }),
  );
}

/** What was sold. Many specifications stand in the name already, or begin with it. */
export function itemTitle({ name, spec }: Pick<OrderItem, "name" | "spec">): string {
  const rest = spec.startsWith(name) ? spec.slice(name.length) : "";
  // Not 海报 from 海报纸.
  const own = /^[\s,，、·]/.test(rest) ? rest.replace(/^[\s,，、·]+/, "") : spec;
  const added = name.includes(spec.trim()) ? "" : own;
  return added ? `${name}\u00a0\u00a0${added}` : name;
}

export const isSettled = (order: Order) => order.unpaidAmount <= MONEY_EPSILON;

export type Pair = readonly [label: string, value: string];

/** What is to be paid and what is still open: the two amounts that everybody looks for. */
export const KEY_AMOUNTS: readonly string[] = ["应收金额：", "未结金额："];

/** When the job was ordered: one that was entered later, or came from another program, has only its business date for it. */
const orderedAt = ({ createdAt, importedAt }: Order, businessTime: string) =>
  importedAt || datePart(businessTime) < datePart(createdAt) ? businessTime : createdAt;

export function infoPairs(order: Order): Pair[] {
  const businessTime = `${datePart(order.businessDate)} ${timePart(order.businessDate)}`.trim();
  return [
    ["客户单位：", order.customerName],
    ["经手人员：", order.operatorName],
    ["本单联络：", order.contact || order.customerPhone || "/"],
    ["委托时间：", orderedAt(order, businessTime)],
    ["制作任务：", order.taskName || "/"],
    ["业务日期：", businessTime],
    ["项目名称：", order.projectName || "/"],
    ["交付时间：", order.deliveryAt || "/"],
    ["制作要求：", order.requirement || "/"],
    ["单据状态：", payStatusLabel(order)],
  ];
}

/** All ways in which the order was paid: it keeps the latest one itself, which is only proposed until money comes in. */
function payMethodsOf(order: Order): string {
  const paid = settledPayments(order, "").filter((payment) => payment.amount - prepaidPart(payment) > MONEY_EPSILON);
  const methods = new Set(paid.map(({ payMethod }) => payMethod).filter(Boolean));
  if (methods.size === 0 && order.prepayAmount > MONEY_EPSILON) return "预存抵扣";
  if (methods.size === 0 && !isSettled(order) && order.payMethod !== ON_ACCOUNT) return "未付款";
  return methods.size > 1 ? [...methods].join("、") : latestWay(order);
}

/** A pair that is left out while the amount is nothing. */
const unlessZero = (label: string, amount: number | undefined, value = formatMoney(amount)): Pair[] =>
  (amount ?? 0) > MONEY_EPSILON ? [[label, value]] : [];

/** `now` is when the paper comes out of the printer. */
export function amountPairs(order: Order, now: string): Pair[] {
  const rateDiscount = roundMoney(order.grossAmount - order.discountAmount - order.totalAmount);
  const received = netReceived(order);
  const refunded = refundedTotal(order);
  return [
    ["应收金额：", formatMoney(order.totalAmount)],
    ...unlessZero("协议折扣：", rateDiscount, `${discountLabel(order.discountRate)}（−${formatMoney(rateDiscount)}）`),
    ...unlessZero("优惠 / 让利：", order.discountAmount),
    ...unlessZero("已减退货：", setOffTotal(order)),
    ...unlessZero("抹零金额：", forgivenAmount(order)),
    ...unlessZero("其中预存抵扣：", order.prepayAmount),
    ["实收金额（净）：", `${formatMoney(received)}（${chineseCapitalAmount(received)}）`],
    ...unlessZero("已退款：", refunded, `${formatMoney(refunded)}（${activeRefunds(order).length} 笔）`),
    ...unlessZero("坏账核销：", order.writeOffAmount),
    ["未结金额：", formatMoney(order.unpaidAmount)],
    ["结算方式：", payMethodsOf(order)],
    ["客户签字：", ""],
    ["说明备注：", order.remark || "/"],
    ["打印时间：", now],
  ];
}

/** The lines of the shop's own block: where it is, how to reach it, and what it wants to say. */
export const shopLines = (settings: Settings): string[] =>
  [settings.address && `地址：${settings.address}`, shopReach(settings), settings.receiptFooter].filter(Boolean);

/** "<code>_<customer>_<day>.pdf" */
export const receiptFileName = (order: Order) =>
  `${order.code}_${order.customerName}_${datePart(order.businessDate)}.pdf`;
