import { formatMoney } from "../../../core/basics/numbers";
import { activeRefunds, isPending, isUnpaid, netReceived } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { Button } from "../../../ui/Button";
import { Modal } from "../../../ui/Modal";
import { awaitsPerformance, isLockedFor, type OrderRights } from "./orderRights";
import { PaidDays } from "./PaidDays";

export type MoreAction = "again" | "refund" | "approve" | "revert" | "performance" | "delete";

interface MoreDialogProps {
  order: Order;
  rights: OrderRights;
  onClose: () => void;
  /** Called after the dialog has been closed. */
  onAction: (action: MoreAction, order: Order) => void;
}

/** Everything that is done with an order less often than collecting. */
export function MoreDialog({ order, rights, onClose, onAction }: MoreDialogProps) {
  const isLocked = isLockedFor(rights, order);
  // Where all was paid back, that can still have been a mistake.
  const hasRefundable = netReceived(order) > MONEY_EPSILON || activeRefunds(order).length > 0;
  const button = (action: MoreAction) => ({
    disabled: rights.writeBlock !== "",
    title: rights.writeBlock || undefined,
    onClick: () => onAction(action, order),
  });
  return (
    <Modal
      title={`更多操作 · ${order.code}`}
      size="narrow"
      onClose={onClose}
      footer={<Button onClick={onClose}>关闭</Button>}
    >
      <div className="stack">
        <p>
          {`${order.customerName} · 应收 ${formatMoney(order.totalAmount)} 元 · 未结 ${formatMoney(order.unpaidAmount)} 元`}
        </p>
        <PaidDays order={order} />
        {rights.isOwner && !rights.worksAlone && isPending(order) && isUnpaid(order) && (
          <p className="note">审核后员工看不到这张单，也收不了它的钱：没收齐的，等收齐了再审核。</p>
        )}
        <div className="row order-more">
          <Button {...button("again")}>再来一单</Button>
          {hasRefundable && (
            <Button
              {...button("refund")}
              {...(!rights.isOwner && { disabled: true, title: "退款登记 / 作废需店长操作" })}
            >
              退款
            </Button>
          )}
          {rights.isOwner &&
            (isPending(order) ? (
              <Button kind="success" {...button("approve")}>
                审核通过
              </Button>
            ) : (
              <Button {...button("revert")}>反审</Button>
            ))}
          {awaitsPerformance(rights, order) && <Button {...button("performance")}>分绩效</Button>}
          {rights.mayDelete && (
            <Button
              kind="danger"
              {...button("delete")}
              {...(isLocked && { disabled: true, title: "已审核：如需删除请联系店主先反审" })}
            >
              删除
            </Button>
          )}
        </div>
      </div>
    </Modal>
  );
}
