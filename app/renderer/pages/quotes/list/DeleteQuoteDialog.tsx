import type { Quote } from "../../../core/records/quote";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { useApp } from "../../../state/useApp";

export function DeleteQuoteDialog({ quote: { id, code, title }, onClose }: { quote: Quote; onClose: () => void }) {
  const { deleteQuote } = useApp();
  return (
    <DeleteDialog what="报价单" onDelete={() => deleteQuote(id)} done={`报价单 ${code} 已删除`} onClose={onClose}>
      即将删除报价单 <b>{code}</b>
      {title && `（${title}）`}。<br />
      删除后无法恢复，已导出的 PDF 文件不受影响。
    </DeleteDialog>
  );
}
