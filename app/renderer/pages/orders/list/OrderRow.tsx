import { type KeyboardEvent, type MouseEvent, memo } from "react";
import { datePart, timePart } from "../../../core/dates";
import { formatMoney } from "../../../core/numbers";
import { isPending, isUnpaid, netReceived, payStatusLabel, payStatusOf, refundedTotal } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { Button } from "../../../ui/Button";
import { OrderDetails } from "./OrderDetails";
import { type TimeBasis, timeOf } from "./orderFilters";
import { hasUndecidedLine } from "./performance";

/** What the user may do with the orders of the list. */
export interface RowRights {
  isOwner: boolean;
  showsPerformance: boolean;
  mayDelete: boolean;
  /** Why nothing can be saved now; empty when it can. */
  writeBlock: string;
}

export type RowAction = "receipt" | "edit" | "collect" | "more";

/** Approved orders are the owner's to change. */
export const isLockedFor = ({ isOwner }: RowRights, order: Order) => !isOwner && !isPending(order);

export const awaitsPerformance = ({ showsPerformance }: RowRights, order: Order) =>
  showsPerformance && hasUndecidedLine(order);

interface OrderRowProps {
  order: Order;
  basis: TimeBasis;
  expanded: "open" | "closing" | undefined;
  rights: RowRights;
  onToggle: (id: string) => void;
  onClosed: (id: string) => void;
  onAction: (action: RowAction, order: Order) => void;
}

const LONGEST_SUMMARY = 22;

/** By the money that stayed; the words beside look at all that came in. */
const TAG_COLORS = { paid: "ok", partial: "warn", unpaid: "bad" } as const;

const summaryOf = ({ items }: Order) =>
  items
    .map(({ name }) => name)
    .filter(Boolean)
    .join("、")
    .slice(0, LONGEST_SUMMARY) || "-";

export const OrderRow = memo(function OrderRow(props: OrderRowProps) {
  const { order, basis, expanded, rights, onToggle, onClosed, onAction } = props;
  const time = timeOf(order, basis);
  const received = netReceived(order);
  const refunded = refundedTotal(order);
  const summary = summaryOf(order);

  const toggleByClick = ({ target }: MouseEvent) => {
    const isAction = target instanceof Element && target.closest(".order-actions");
    // Whoever marks a number to copy it does not want the row to open.
    if (!isAction && !getSelection()?.toString()) onToggle(order.id);
  };
  const toggleByKey = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    onToggle(order.id);
  };

  return (
    <>
      <tr
        className="order-row"
        tabIndex={0}
        aria-expanded={expanded === "open"}
        onClick={toggleByClick}
        onKeyDown={toggleByKey}
      >
        <td>{order.code}</td>
        <td>
          {datePart(time)}
          <small>{timePart(time)}</small>
        </td>
        <td className="wraps">
          {order.customerName}
          <small>{order.customerPhone}</small>
        </td>
        <td className="wraps">
          <span className="order-summary" title={summary}>
            {summary}
          </span>
          <small>{order.projectName || `${order.items.length} 项`}</small>
        </td>
        <td>{order.operatorName}</td>
        <td className="num">{formatMoney(order.totalAmount)}</td>
        <td className="num">
          {formatMoney(received)}
          {refunded > MONEY_EPSILON && <small className="bad">已退 {formatMoney(refunded)}</small>}
        </td>
        <td className={isUnpaid(order) ? "num bad" : "num muted"}>{formatMoney(order.unpaidAmount)}</td>
        <td>
          <div className="order-tags">
            <span className={`tag ${TAG_COLORS[payStatusOf({ unpaid: order.unpaidAmount, paid: received })]}`}>
              {payStatusLabel(order)}
            </span>
            {isPending(order) && <span className="tag">待审</span>}
            {awaitsPerformance(rights, order) && (
              <span className="tag warn" title="有手动编写行还没分绩效，点操作里的「分绩效」处理">
                未分绩效
              </span>
            )}
          </div>
        </td>
        <td>{order.payMethod}</td>
        <td>{order.printCount ? `${order.printCount} 次` : "未打印"}</td>
        <td className="order-actions">
          <RowButtons order={order} rights={rights} hasReceived={received > MONEY_EPSILON} onAction={onAction} />
        </td>
        <td title={order.remark}>{order.remark || "-"}</td>
      </tr>
      {expanded && (
        <OrderDetails
          order={order}
          isClosing={expanded === "closing"}
          showsPerformance={rights.showsPerformance}
          onClosed={() => onClosed(order.id)}
        />
      )}
    </>
  );
});

interface RowButtonsProps extends Pick<OrderRowProps, "order" | "rights" | "onAction"> {
  hasReceived: boolean;
}

function RowButtons({ order, rights, hasReceived, onAction }: RowButtonsProps) {
  const isLocked = isLockedFor(rights, order);
  const hasMore = hasReceived || rights.isOwner || rights.mayDelete || awaitsPerformance(rights, order);
  return (
    <div className="row">
      <Button small onClick={() => onAction("receipt", order)}>
        预览
      </Button>
      <Button
        small
        disabled={isLocked}
        title={isLocked ? "已审核：如需修改请联系店主先反审" : undefined}
        onClick={() => onAction("edit", order)}
      >
        修改
      </Button>
      {isUnpaid(order) && (
        <Button
          small
          kind="success"
          disabled={rights.writeBlock !== ""}
          title={rights.writeBlock || undefined}
          onClick={() => onAction("collect", order)}
        >
          收款
        </Button>
      )}
      {hasMore && (
        <Button small title="退款、审核、分绩效、删除等" onClick={() => onAction("more", order)}>
          更多
        </Button>
      )}
    </div>
  );
}
