import { formatMoney, toNumber } from "../../../core/basics/numbers";
import { prepaidBack } from "../../../core/openingPrepay";
import { invoiceStatusOf } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { releaseSetOffs, tellDebts } from "../../../core/setOffs";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { ReasonDialog } from "../../../parts/ReasonDialog";
import { isInCount, tellDeletion } from "../../../parts/tellDeletion";
import { useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useOpenedRecord } from "../../../parts/useOpenedRecord";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";

/** Sends an approved order back, so that staff may correct it. */
export function RevertDialog({ opened, onClose }: { opened: Order; onClose: () => void }) {
  const { saveOrder, toast } = useApp();
  const [order, reread] = useOpenedRecord("orders", opened);
  const saving = useSaving();
  const { save } = saving;

  const revert = async (reason: string) => {
    if (!reason) return saving.refuse("请填写反审理由（会写入操作日志）");
    const pending: Order = { ...order, auditStatus: "pending" };
    if (!(await save(() => saveOrder(pending, `反审理由：${reason}`, order)))) return reread();
    toast(`单据 ${order.code} 已反审：员工可再次修改`);
    onClose();
  };

  return (
    <ReasonDialog
      kind="order-revert"
      onClose={onClose}
      title={`反审单据 · ${order.code}`}
      message="反审后这张单回到「待审」，员工可以再次修改或删除。 理由会写入「操作日志」——谁在什么时候因为什么反审的都能倒查。"
      label="反审理由（必填）"
      placeholder="如：数量写错了，让员工改完重新审"
      confirmText="确认反审"
      saving={saving}
      onConfirm={revert}
    />
  );
}

export function DeleteOrderDialog({ opened, onClose }: { opened: Order; onClose: () => void }) {
  const app = useApp();
  const [order, reread] = useOpenedRecord("orders", opened);
  const saving = useSaving();
  const { save } = saving;
  const { withCounted } = useCountedQuestion();

  const prepaid = prepaidBack(order, app);
  const debts = order.setOffs ? tellDebts(releaseSetOffs([order], app.orders), app.orders) : "";
  const moved = tellDeletion(order, app);

  const remove = async (reason: string) => {
    if (!reason) return saving.refuse("请填写删除理由（会写入操作日志）");
    const work = () => app.deleteOrder(order.id, `删除理由：${reason}`, order);
    if (!(await save(() => withCounted(order, undefined, work)))) return reread();
    app.toast(`单据 ${order.code} 已删除`);
    onClose();
  };

  return (
    <ReasonDialog
      kind="order-delete"
      onClose={onClose}
      title="删除单据"
      message={
        <>
          即将删除单据 <strong>{order.code}</strong>
          {`（${order.customerName} · ${formatMoney(order.totalAmount)} 元）。`}
          <br />
          删除后无法恢复，建议先导出 Excel 备份。
          {moved && (
            <>
              <br />
              {moved}
            </>
          )}
          {isInCount(order, app) && (
            <>
              <br />
              {moved ? "其余的钱是填余额以前收的，余额不再减。" : "账户余额不变：这是填余额以前的账。"}
              现在要把钱退给客户的，请改用「退款」。
            </>
          )}
          {prepaid > MONEY_EPSILON && (
            <>
              <br />
              {`用预存抵扣的 ${formatMoney(prepaid)} 元会退回「${order.customerName}」的预存。`}
            </>
          )}
          {toNumber(order.prepayAmount) - prepaid > MONEY_EPSILON && (
            <>
              <br />
              {`「${order.customerName}」的预存余额不会多出来：填余额时已经扣过这张单。`}
            </>
          )}
          {debts && (
            <>
              <br />
              {`删除后，${debts}。`}
            </>
          )}
          {invoiceStatusOf(order) === "issued" && (
            <>
              <br />
              {`这张单已开票，发票 ${order.invoiceNo} 也会从「开票台账」里去掉：请先记下票号，或先冲红。`}
            </>
          )}
        </>
      }
      label="删除理由（必填，会写入操作日志）"
      placeholder="如：重复录入 / 客户取消，单据已作废"
      confirmText="确认删除"
      saving={saving}
      onConfirm={remove}
    />
  );
}
