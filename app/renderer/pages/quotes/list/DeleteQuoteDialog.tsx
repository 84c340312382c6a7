import type { Quote } from "../../../core/records/quote";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";

export function DeleteQuoteDialog({ quote: { id, code, title }, onClose }: { quote: Quote; onClose: () => void }) {
  const { deleteQuote, toast } = useApp();
  const { save } = useSaving();
  const remove = async () => {
    if (!(await save(() => deleteQuote(id)))) return;
    toast(`报价单 ${code} 已删除`);
    onClose();
  };
  return (
    <ConfirmDialog
      danger
      title="删除报价单"
      message={
        <>
          即将删除报价单 <b>{code}</b>
          {title && `（${title}）`}。<br />
          删除后无法恢复，已导出的 PDF 文件不受影响。
        </>
      }
      confirmText="确认删除"
      onConfirm={remove}
      onCancel={onClose}
    />
  );
}
