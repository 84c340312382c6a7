import { useMemo } from "react";
import { addDays, todayDate } from "../../core/basics/dates";
import { formatMoney } from "../../core/basics/numbers";
import { isPending, isUnpaid } from "../../core/orderMath";
import { findOverdrawn, type OverdrawnPrepay } from "../../core/overdrawnPrepay";
import { owePrepaid } from "../../core/payments";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";

/** Nobody is asked about an old ledger, whose prepaid money may have been kept elsewhere. */
const ASKED_DAYS = 7;

/** Prepaid money that two computers took at once: both orders count as paid until somebody decides about the difference. */
export function OverdrawnNotices() {
  const { orders, prepays, isOwner, isReadingLedger, isFetchingLedger, syncIncomplete } = useApp();
  const overdrawn = useMemo(() => findOverdrawn(prepays, orders, addDays(todayDate(), -ASKED_DAYS)), [prepays, orders]);
  // The payment in advance may still be on its way.
  if (isReadingLedger || isFetchingLedger || syncIncomplete) return null;
  return overdrawn
    .filter(({ order }) => isOwner || isPending(order))
    .map((found) => <OverdrawnNotice key={found.order.id} {...found} />);
}

function OverdrawnNotice({ order, amount }: OverdrawnPrepay) {
  const { saveOrder, toast, canWrite } = useApp();
  const { save, isSaving } = useSaving();
  const missing = formatMoney(amount);
  const owed = owePrepaid(order, amount);
  const unpaid = formatMoney(owed.unpaidAmount);
  const shown = isUnpaid(order) ? `未结 ${formatMoney(order.unpaidAmount)} 元` : "已结清";

  const owe = async () => {
    const reason = `预存不足，差额 ${missing} 元记为欠款`;
    if (await save(() => saveOrder(owed, reason, order))) {
      toast(`单据 ${order.code} 已改为未结 ${unpaid} 元，收到钱后请登记收款`, "success");
    }
  };

  return (
    <div role="alert">
      <Notice
        tone="bad"
        title={`「${order.customerName}」的预存不够，多抵扣了 ${missing} 元`}
        actions={
          <Button small kind="primary" disabled={isSaving || !canWrite} onClick={owe}>
            差额记为欠款
          </Button>
        }
      >
        {`可能有两台电脑同时抵扣了同一笔预存；单据 ${order.code} 现在显示${shown}，其实未结 ${unpaid} 元。`}
      </Notice>
    </div>
  );
}
