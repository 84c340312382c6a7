/*
 * Defines the columns of the invoice register and the texts in them. Status and day are worked out
 * by functions of orderMath instead of being read from the order, so that cells, tips and buttons
 * agree on them. The one action, registering an invoice, is handed in by the page.
 */
import { datePart } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import { amountToInvoice, excessOf } from "../../../core/invoiceAmounts";
import { invoiceDayOf, invoiceStatusOf, refundOfPrice } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { INVOICE_STATUS_LABELS, type InvoiceStatus, MONEY_EPSILON } from "../../../core/vocabulary";
import { Button } from "../../../ui/Button";
import { DocumentCode } from "../../../ui/DocumentCode";
import { Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";

/**
 * The satisfies clause makes the compiler ask for an entry for each status, while as const keeps
 * the exact tones that Tag expects.
 */
const STATUS_TAGS = {
  none: { quiet: true },
  pending: { tone: "warn" },
  issued: { tone: "ok", quiet: true },
} as const satisfies Record<InvoiceStatus, object>;

/**
 * Tone, tip, cell and button label all ask this, so they cannot disagree about a row.
 */
const isIssued = (order: Order) => invoiceStatusOf(order) === "issued";

/** Kind, amount, rate, day and title of an issued invoice: it is listed under that day, not under the order's. */
const describeInvoice = (order: Order) =>
  [
    order.invoiceType || "-",
    `${formatMoney(order.invoiceAmount)} 元`,
    excessOf(order) > MONEY_EPSILON && `多开 ${formatMoney(excessOf(order))} 元`,
    order.taxRate ? `税率 ${order.taxRate}%` : "",
    invoiceDayOf(order) !== datePart(order.businessDate) && `${invoiceDayOf(order)} 开票`,
    order.invoiceTitle,
  ]
    .filter(Boolean)
    .join(" · ");

/**
 * The callback gets the whole order of the row; what to propose for it is up to the caller.
 */
export const invoiceColumns = (onRegister: (order: Order) => void): Column<Order>[] => [
  {
    title: "单据编号",
    width: 9.5,
    tip: ({ code }) => code,
    cell: ({ code, businessDate }) => (
      <>
        <DocumentCode code={code} />
        <small>{datePart(businessDate)}</small>
      </>
    ),
  },
  { title: "客户单位", cell: ({ customerName }) => customerName },
  { title: "应收", width: 8.5, kind: "number", cell: ({ totalAmount }) => formatMoney(totalAmount) },
  {
    title: "开票状态",
    width: 6.5,
    // invoiceStatusOf is needed because the field itself may be undefined, as on imported orders,
    // and would then find neither tag nor label.
    cell: (order) => {
      const status = invoiceStatusOf(order);
      return <Tag {...STATUS_TAGS[status]}>{INVOICE_STATUS_LABELS[status]}</Tag>;
    },
  },
  {
    title: "发票信息",
    tone: (order) => (isIssued(order) ? undefined : "muted"),
    // The tip has the number on its first line and the details on the second; there is none before
    // the invoice is issued.
    tip: (order) => (isIssued(order) ? `${order.invoiceNo}\n${describeInvoice(order)}` : undefined),
    // An excess is marked once it is larger than MONEY_EPSILON, which keeps rounding remainders
    // from turning the line red. Without an invoice, a refund is named beside the amount still to
    // be invoiced, since that may differ from the receivable in the column before.
    cell: (order) =>
      isIssued(order) ? (
        <>
          {order.invoiceNo}
          <small className={excessOf(order) > MONEY_EPSILON ? "bad" : undefined}>{describeInvoice(order)}</small>
        </>
      ) : (
        <>
          尚未开票
          {refundOfPrice(order) > 0 && (
            <small>{`已退款 ${formatMoney(refundOfPrice(order))}，应开 ${formatMoney(amountToInvoice(order))} 元`}</small>
          )}
        </>
      ),
  },
  {
    title: "操作",
    width: 6,
    kind: "actions",
    cell: (order) => <Button onClick={() => onRegister(order)}>{isIssued(order) ? "改发票" : "去开票"}</Button>,
  },
];
