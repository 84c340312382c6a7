import { useState } from "react";
import { nowDateTime } from "../../core/basics/dates";
import { formatMoney, roundMoney } from "../../core/basics/numbers";
import { netReceived } from "../../core/orderMath";
import type { DateTimeText, Money } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { AmountList } from "../../parts/AmountList";
import { useAssistantDialog } from "../../parts/handoff/useAssistantDialog";
import { ReasonDialog } from "../../parts/ReasonDialog";
import { SaveDialog } from "../../parts/SaveDialog";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { NumberInput } from "../../ui/NumberInput";
import { TextField } from "../../ui/TextField";

export const OWNER_ONLY = "坏账核销需店长操作";

interface DialogProps {
  /** As it is now: it may be paid elsewhere while the dialog is open. */
  order: Order;
  onClose: () => void;
}

/** Gives up what a customer owes on an order, or a part of it. */
export function WriteOffDialog({ order, onClose }: DialogProps) {
  const { isOwner, writeOffOrder, latest, toast } = useApp();
  // Until somebody types, it is all that is owed.
  const [typed, setTyped] = useState<Money>();
  const [reason, setReason] = useState("");
  // Made with the first try. A second one is the same write-off, since only the answer to the first may have been lost.
  const [tried, setTried] = useState<{ at: DateTimeText; amount: Money }>();
  const saving = useSaving();
  // What is owed is less once a first try has arrived, whatever became of its answer.
  const amount = typed ?? (tried && order.writeOffAt === tried.at ? tried.amount : order.unpaidAmount);
  useAssistantDialog("write-off", amount > 0 || reason.trim() !== "");

  const confirm = async () => {
    if (!isOwner) return toast(OWNER_ONLY, "error");
    if (!reason.trim()) return saving.refuse("请填写核销原因");
    const at = tried?.at ?? nowDateTime();
    setTried({ at, amount });
    if (!(await saving.save(() => writeOffOrder(order.id, { amount, reason, at }, order)))) return;
    const rest = latest("orders", order.id)?.unpaidAmount ?? order.unpaidAmount - amount;
    toast(`已核销 ${formatMoney(roundMoney(amount))}，未结 ${formatMoney(roundMoney(rest))}`);
    onClose();
  };

  return (
    <SaveDialog
      title={`坏账核销 · ${order.code}`}
      size="narrow"
      onClose={onClose}
      saveText="确认核销"
      kind="danger"
      saving={saving}
      onSave={confirm}
    >
      <div className="stack">
        <AmountList
          amounts={[
            ["客户", order.customerName],
            ["应收 / 已收（净）", `${formatMoney(order.totalAmount)} / ${formatMoney(netReceived(order))}`],
            ["当前未结（核销上限）", order.unpaidAmount, "bad"],
          ]}
        />
        <Field label="核销金额">
          <NumberInput label="核销金额" className="money" allowNegative={false} value={amount} onChange={setTyped} />
          <Button onClick={() => setTyped(order.unpaidAmount)}>全额核销</Button>
          <Button onClick={() => setTyped(0)}>清零</Button>
        </Field>
        <TextField label="核销原因" placeholder="如：客户已失联，确认为坏账" value={reason} onChange={setReason} />
      </div>
    </SaveDialog>
  );
}

/** Brings the whole debt back that was given up on an order. */
export function RevokeDialog({ order, onClose, onRevoked }: DialogProps & { onRevoked: () => void }) {
  const { revokeWriteOff, toast } = useApp();
  const saving = useSaving();
  const revoke = async (reason: string) => {
    if (!reason) return saving.refuse("请填写撤销理由（会写入操作日志）");
    if (!(await saving.save(() => revokeWriteOff(order.id, reason)))) return;
    toast("已撤销核销");
    onRevoked();
  };
  return (
    <ReasonDialog
      kind="revoke-write-off"
      title="撤销坏账核销"
      message={
        <>
          即将撤销 <b>{order.code}</b> 的核销 <b>{formatMoney(order.writeOffAmount)}</b> 元。
          <br />
          撤销后未结金额会回到核销前，该客户重新出现在待收列表里。
        </>
      }
      label="撤销理由"
      placeholder="如：客户重新确认还款"
      confirmText="确认撤销"
      saving={saving}
      onConfirm={revoke}
      onClose={onClose}
    />
  );
}
