import { useEffect, useMemo, useState } from "react";
import { formatMoney } from "../../core/basics/numbers";
import { findCountedMoney, findLaterPayments } from "../../core/laterPayments";
import { getAllRecords } from "../../local/database";
import { useApp } from "../../state/useApp";
import { ConfirmDialog } from "../../ui/ConfirmDialog";

interface UndoImportDialogProps {
  batchId: string;
  onConfirm: () => Promise<void>;
  onCancel: () => void;
}

/** Asks before an import is taken back, and says what else would go with it. */
export function UndoImportDialog({ batchId, onConfirm, onCancel }: UndoImportDialogProps) {
  const { orders } = useApp();
  const later = useMemo(() => findLaterPayments(orders, batchId), [orders, batchId]);
  const [counted, setCounted] = useState(0);
  useEffect(() => {
    getAllRecords("importBatches")
      .then((batches) => setCounted(findCountedMoney(orders, batchId, batches)))
      .catch((error) => console.error("[imports]", error));
  }, [orders, batchId]);
  return (
    <ConfirmDialog
      danger
      title="撤销这批导入"
      message={
        <>
          将删除这批导入写入的单据 / 档案，并还原被改过的账户期初。
          <br />
          <b>已经基于这些单据做过的收款、改单不会被自动回滚</b>，撤销前请确认没有后续操作。
          {later.orders > 0 && (
            <>
              <br />
              {`其中 ${later.orders} 张单据导入后又收过 ${formatMoney(later.amount)} 元，撤销后这些收款也会从账上消失。`}
            </>
          )}
          {counted > 0 && (
            <>
              <br />
              {`这批单据有 ${formatMoney(counted)} 元记在之后导入过余额的账户上，撤销后这些账户会少这笔钱，请重新导入账户余额。`}
            </>
          )}
        </>
      }
      confirmText="确认撤销"
      busyText="正在撤销..."
      onConfirm={onConfirm}
      onCancel={onCancel}
    />
  );
}
