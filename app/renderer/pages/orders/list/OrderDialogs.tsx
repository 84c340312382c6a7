import type { Dispatch, SetStateAction } from "react";
import { datePart } from "../../../core/basics/dates";
import { refuseOtherMoney } from "../../../core/movedMoney";
import { refuseDeletion } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { draftOfOrder } from "../../../extract/drafts/orderAgain";
import { publishOrderDraftHandoff } from "../../../extract/drafts/publishDrafts";
import type { Go } from "../../../parts/navigation";
import { useEndWithRight } from "../../../parts/useEndWithRight";
import { useSaving } from "../../../parts/useSaving";
import { shopTime } from "../../../state/shopTime";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { CollectDialog } from "./CollectDialog";
import { CollectedDialog } from "./CollectedDialog";
import { type MoreAction, MoreDialog } from "./MoreDialog";
import type { OrderRights } from "./orderRights";
import { PerformanceDialog } from "./PerformanceDialog";
import { DeleteOrderDialog, RevertDialog } from "./ReasonDialogs";
import { RefundDialog } from "./RefundDialog";

/** The open dialog of the order list, with the order as it was when it opened. */
export type OrderDialog =
  | { kind: "more" | "collect" | "refund" | "performance" | "revert" | "delete"; order: Order }
  | { kind: "collected"; order: Order; paid: Money; change: Money };

/** What a dialog needs that not everybody may open. */
const NEEDS: Partial<Record<OrderDialog["kind"], keyof OrderRights>> = {
  refund: "isOwner",
  revert: "isOwner",
  performance: "showsPerformance",
  delete: "mayDelete",
};

interface OrderDialogsProps {
  dialog: OrderDialog;
  setDialog: Dispatch<SetStateAction<OrderDialog | null>>;
  rights: OrderRights;
  go: Go;
  /** Opens the order's row. */
  onShow: (order: Order) => void;
}

export function OrderDialogs({ dialog, setDialog, rights, go, onShow }: OrderDialogsProps) {
  const app = useApp();
  const { orders, customers, saveOrder, toast, accounts, currentUser: user } = app;
  const { save } = useSaving();
  const { order } = dialog;
  // A save may end after the user has closed its dialog and opened another one.
  const replace = (next: OrderDialog | null) =>
    setDialog((open) => (open?.kind === dialog.kind && open.order.id === order.id ? next : open));
  const onClose = () => replace(null);
  const right = NEEDS[dialog.kind];
  useEndWithRight(!right || Boolean(rights[right]), onClose);

  const approve = async () => {
    const isSaved = await save(() => saveOrder({ ...order, auditStatus: "approved" }, undefined, order));
    if (isSaved) toast(`单据 ${order.code} 已审核`);
  };

  const act = (action: MoreAction) => {
    onClose();
    if (action === "approve") return approve();
    if (action === "again") {
      void publishOrderDraftHandoff(draftOfOrder(order, customers));
      return go("new");
    }
    const corrector = { user, today: datePart(shopTime(app)), accounts };
    const refusal = action === "delete" && refuseOtherMoney(order, undefined, corrector);
    if (refusal) return toast(refusal, "error");
    setDialog({ kind: action, order });
  };

  switch (dialog.kind) {
    case "more":
      return <MoreDialog order={order} rights={rights} onClose={onClose} onAction={act} />;
    case "collect":
      return (
        <CollectDialog
          opened={order}
          onClose={onClose}
          onCollected={(collected, paid, change) => replace({ kind: "collected", order: collected, paid, change })}
          onRevoke={() => go("receivables", { id: order.id, from: "orders" })}
        />
      );
    case "collected":
      return (
        <CollectedDialog
          order={order}
          paid={dialog.paid}
          change={dialog.change}
          onClose={onClose}
          onPrint={() => go("receipt", { id: order.id, from: "orders" })}
          onShow={() => {
            onClose();
            onShow(order);
          }}
          onNewOrder={() => go("new")}
        />
      );
    case "refund":
      return <RefundDialog order={orders.find(({ id }) => id === order.id) ?? order} onClose={onClose} />;
    case "performance":
      return <PerformanceDialog opened={order} onClose={onClose} />;
    case "revert":
      return <RevertDialog opened={order} onClose={onClose} />;
    case "delete": {
      const refusal = refuseDeletion(order);
      if (!refusal) return <DeleteOrderDialog opened={order} onClose={onClose} />;
      return (
        <ConfirmDialog
          title="删除单据"
          message={`${refusal}。`}
          confirmText="去修改"
          onConfirm={() => go("new", { id: order.id, from: "orders" })}
          onCancel={onClose}
        />
      );
    }
  }
}
