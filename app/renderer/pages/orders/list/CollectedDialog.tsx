import { isUnpaid } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { AmountList } from "../../../parts/AmountList";
import { Button } from "../../../ui/Button";
import { Modal } from "../../../ui/Modal";

interface CollectedDialogProps {
  order: Order;
  paid: Money;
  change: Money;
  onClose: () => void;
  onPrint: () => void;
  onShow: () => void;
  onNewOrder: () => void;
}

/** What usually follows a payment. */
export function CollectedDialog({ order, paid, change, onClose, onPrint, onShow, onNewOrder }: CollectedDialogProps) {
  return (
    <Modal
      title="收款完成"
      size="narrow"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onPrint}>打印小票</Button>
          <Button onClick={onShow}>查看单据</Button>
          <Button kind="primary" onClick={onNewOrder}>
            继续开单
          </Button>
        </>
      }
    >
      <AmountList
        amounts={[
          ["客户", order.customerName],
          ["单据编号", order.code],
          ["本次收款", paid],
          ...(change > MONEY_EPSILON ? [["应找零", change, "bad"] as const] : []),
          ["剩余未结", order.unpaidAmount, isUnpaid(order) ? "bad" : "ok"],
        ]}
      />
    </Modal>
  );
}
