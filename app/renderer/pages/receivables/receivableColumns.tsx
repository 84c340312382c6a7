/*
 * Builds the columns for three tables: customers with open debts, the orders under an opened
 * customer, and orders whose debt was given up. Cells work out their text and colour from the row
 * alone, and a click only hands the action and its row to the caller's callback, so nothing is
 * saved here. The user's rights decide which buttons appear, and a write block disables
 * collecting. Both debt tables take their age colours from the same list of buckets, and amounts
 * within MONEY_EPSILON of zero count as nothing throughout.
 */
import { datePart } from "../../core/basics/dates";
import { formatMoney } from "../../core/basics/numbers";
import { workSummary } from "../../core/orderLines";
import { netReceived, refundOfPrice } from "../../core/orderMath";
import type { Money } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { AGING_BUCKETS, agingBucketKey, daysBetween } from "../../core/statistics";
import { MONEY_EPSILON, WALK_IN } from "../../core/vocabulary";
import { Button } from "../../ui/Button";
import { DocumentCode } from "../../ui/DocumentCode";
import { Tag } from "../../ui/Tag";
import { useIsSpare } from "../../ui/table/columnsInSight";
import type { Column } from "../../ui/table/DataTable";
import { refuseApproved } from "../orders/list/payment";
import { creditUsage, NO_NAME, type ReceivableLine, type WrittenOffOrder } from "./receivableList";

/**
 * Built by position, starting at 1: the first bucket gets age-1. A further bucket also needs a
 * style of the next number.
 */
const AGE_CLASSES = AGING_BUCKETS.map((_, index) => `age-${index + 1}`);

/**
 * The sign does not matter, so a negative amount is shown too, while a missing one counts as zero.
 */
const isAmount = (amount: Money | undefined) => Math.abs(amount ?? 0) > MONEY_EPSILON;
export const orDash = (amount: Money | undefined) => (isAmount(amount) ? formatMoney(amount) : "-");

/**
 * The two work differently: without the right to do something its button is left out, whereas a
 * write block keeps the collect button in sight, disabled, with the reason as its tooltip.
 */
interface OwedRights {
  isOwner: boolean;
  /** Why nothing can be saved now; empty when it can. */
  writeBlock: string;
}

/** What the customer can pay now. Walk-ins are many people, and none of them pays for the others. */
export const collectable = ({ name, orders }: ReceivableLine, isOwner: boolean) =>
  name === WALK_IN || name === NO_NAME ? [] : orders.filter((order) => !refuseApproved(order, isOwner));

const CollectButton = ({ writeBlock, onClick }: Pick<OwedRights, "writeBlock"> & { onClick: () => void }) => (
  <Button kind="success" disabled={writeBlock !== ""} title={writeBlock || undefined} onClick={onClick}>
    收款
  </Button>
);

/**
 * The limit column and the mark for customers over their limit depend on showsLimit together. The
 * bucket columns read each line's buckets by index, so these must stand in the order of
 * AGING_BUCKETS.
 */
export const receivableColumns = (
  openId: string,
  showsLimit: boolean,
  { isOwner, writeBlock }: OwedRights,
  onAction: (action: "collect" | "toggle" | "statement", line: ReceivableLine) => void,
): Column<ReceivableLine>[] => [
  {
    title: "客户",
    tip: ({ name }) => name,
    cell: ({ customerId, name, orders, oldestDate, creditDays }) => (
      <>
        {!customerId && <Tag>未建档</Tag>} <span>{name}</span> <Namesakes orders={orders} />
        <small>{`${orders.length} 张未结 · 最早 ${datePart(oldestDate) || "-"} · 账期 ${creditDays} 天`}</small>
      </>
    ),
  },
  {
    title: "未结合计",
    width: 8.5,
    kind: "number",
    // What was overpaid stands beside the total and is not taken off it, because it settles no
    // debt by itself.
    cell: ({ total, overpaid, overLimit }) => (
      <>
        <b>{formatMoney(total)}</b>
        {showsLimit && overLimit && <OverLimitHere />}
        {isAmount(overpaid) && <small className="bad">另多收 {formatMoney(overpaid)}</small>}
      </>
    ),
  },
  ...AGING_BUCKETS.map(
    ({ label }, index): Column<ReceivableLine> => ({
      title: label,
      width: 8,
      kind: "number",
      tone: ({ buckets }) => (isAmount(buckets[index]?.amount) ? AGE_CLASSES[index] : "muted"),
      cell: ({ buckets }) => orDash(buckets[index]?.amount),
    }),
  ),
  {
    title: "最长账龄",
    width: 10.5,
    spareIn: "narrow",
    kind: "number",
    cell: ({ maxDays, overdue }) => (
      <>
        {maxDays} 天{isAmount(overdue) && <small className="bad">逾期 {formatMoney(overdue)}</small>}
      </>
    ),
  },
  ...(showsLimit
    ? [
        {
          title: "额度使用",
          width: 13.5,
          spareIn: USAGE_SPARE_IN,
          cell: (line: ReceivableLine) => <Usage {...line} />,
        },
      ]
    : []),
  {
    title: "操作",
    width: 12.5,
    kind: "actions",
    // Collecting is offered when at least one order can be paid, even if others of the same
    // customer are refused. Only the line whose id equals openId offers to close.
    cell: (line) => (
      <>
        {collectable(line, isOwner).length > 0 && (
          <CollectButton writeBlock={writeBlock} onClick={() => onAction("collect", line)} />
        )}
        <Button onClick={() => onAction("toggle", line)}>{line.id === openId ? "收起" : "明细"}</Button>
        <Button onClick={() => onAction("statement", line)}>对账单</Button>
      </>
    ),
  },
];

/** The line has the debts of all customers of its name, and the customers' list those of each. */
function Namesakes({ orders }: Pick<ReceivableLine, "orders">) {
  // The empty array drops orders without a customer id, so they don't count as a further customer:
  // the ids c1, c1, none and c2 give 2.
  const { size } = new Set(orders.flatMap(({ customerId }) => customerId || []));
  return size > 1 && <Tag tone="warn">{`${size} 位同名客户`}</Tag>;
}

/**
 * Shared by the usage column and OverLimitHere, so that the mark appears in just those windows
 * where the column is gone. Changing one without the other would show the warning twice or not at
 * all.
 */
const USAGE_SPARE_IN = "narrow" as const;

/** In a window without the column that tells it: the page counts such customers, and would not say which they are. */
const OverLimitHere = () => useIsSpare(USAGE_SPARE_IN) && <small className="bad">已超额</small>;

/**
 * The figure may go beyond 100 but the bar may not: 1250 owed on a limit of 1000 reads 125% with a
 * full bar. The red follows overLimit and not the percent, which is rounded: 1004 on the same
 * limit still reads 100%.
 */
function Usage({ creditLimit, total, overLimit }: ReceivableLine) {
  const percent = creditUsage({ creditLimit, total });
  if (percent === undefined) return <span className="muted">不限</span>;
  return (
    <>
      <span className="usage">
        <b className={overLimit ? "bad" : undefined}>{percent}%</b>
        <span className={overLimit ? "meter bad" : "meter"}>
          <i style={{ width: `${Math.min(100, percent)}%` }} />
        </span>
      </span>
      <small>
        {formatMoney(creditLimit)} 额度 {overLimit && <span className="bad">已超额</span>}
      </small>
    </>
  );
}

/**
 * Here each action concerns a single order, whereas collecting from a customer's line hands over
 * the whole line.
 */
export type OwedAction = "collect" | "receipt" | "write-off" | "revoke-write-off";
export type OnOwedAction = (action: OwedAction, order: Order) => void;

/** The orders under an opened customer. */
export const owedOrderColumns = (
  today: string,
  { isOwner, writeBlock }: OwedRights,
  onAction: OnOwedAction,
): Column<Order>[] => [
  { title: "单据编号", width: 9.5, tip: ({ code }) => code, cell: ({ code }) => <DocumentCode oneLine code={code} /> },
  { title: "业务日期", width: 10.5, cell: ({ businessDate }) => businessDate },
  {
    title: "经营项目",
    // An order without a summary gets no tip at all, while its cell shows a dash.
    tip: (order) => workSummary(order, 200) || undefined,
    cell: (order) => workSummary(order, 24) || "-",
  },
  { title: "应收", width: 7, kind: "number", cell: ({ totalAmount }) => formatMoney(totalAmount) },
  { title: "已收", width: 7, spareIn: "narrowest", kind: "number", cell: (order) => formatMoney(netReceived(order)) },
  {
    title: "已退款",
    width: 7,
    spareIn: "narrow",
    kind: "number",
    // Tone and text use the same test, so a dash is always muted and a real refund stands out.
    tone: (order) => (isAmount(refundOfPrice(order)) ? "bad" : "muted"),
    cell: (order) => orDash(refundOfPrice(order)),
  },
  {
    title: "核销",
    width: 7,
    spareIn: "narrow",
    kind: "number",
    tone: ({ writeOffAmount }) => (isAmount(writeOffAmount) ? "warn" : "muted"),
    cell: ({ writeOffAmount }) => orDash(writeOffAmount),
  },
  {
    title: "未结",
    width: 7,
    kind: "number",
    tone: () => "bad",
    cell: ({ unpaidAmount }) => <b>{formatMoney(unpaidAmount)}</b>,
  },
  {
    title: "账龄",
    width: 6,
    kind: "number",
    // Age runs from the business date to the day passed in, and the colour and the text must use
    // the same count.
    tone: ({ businessDate }) => ageClass(daysBetween(businessDate, today)),
    cell: ({ businessDate }) => `${daysBetween(businessDate, today)} 天`,
  },
  {
    title: "操作",
    width: 12,
    kind: "actions",
    // Revoking is offered as soon as part of a debt was given up: an order of 100 with 40 written
    // off still owes 60, and has this button beside the one for collecting.
    cell: (order) => (
      <>
        {!refuseApproved(order, isOwner) && (
          <CollectButton writeBlock={writeBlock} onClick={() => onAction("collect", order)} />
        )}
        <Button onClick={() => onAction("receipt", order)}>预览</Button>
        {/* Beside a debt it reads like the way to say that it was paid. */}
        {isOwner && (
          <Button className="muted" title="坏账核销：这笔钱不再追了" onClick={() => onAction("write-off", order)}>
            核销
          </Button>
        )}
        {isAmount(order.writeOffAmount) && <Button onClick={() => onAction("revoke-write-off", order)}>撤销</Button>}
      </>
    ),
  },
];

/**
 * Finds the bucket's position by its key, since AGE_CLASSES is ordered by position. If no key
 * matched, the index would be -1 and the cell would simply get no class.
 */
const ageClass = (days: number) => AGE_CLASSES[AGING_BUCKETS.findIndex(({ key }) => key === agingBucketKey(days))];

/**
 * The customer's name comes from the row and not from its order, because the row has the name that
 * the customer bears today. Revoking needs only the order, so the row's wrapper is dropped there.
 */
export const writtenOffColumns = (onRevoke: (order: Order) => void): Column<WrittenOffOrder>[] => [
  { title: "单据编号", width: 11, cell: ({ order }) => order.code },
  { title: "客户单位", width: 16, cell: ({ customerName }) => customerName },
  { title: "业务日期", width: 12, cell: ({ order }) => order.businessDate },
  { title: "应收", width: 8, kind: "number", cell: ({ order }) => formatMoney(order.totalAmount) },
  {
    title: "核销",
    width: 8,
    kind: "number",
    tone: () => "warn",
    cell: ({ order }) => formatMoney(order.writeOffAmount),
  },
  { title: "核销原因", tip: ({ order }) => order.writeOffReason, cell: ({ order }) => order.writeOffReason || "-" },
  {
    title: "操作",
    width: 8,
    kind: "actions",
    cell: ({ order }) => <Button onClick={() => onRevoke(order)}>撤销核销</Button>,
  },
];
