import { slotLetter } from "../../../core/bids/bidSubjects";
import type { Quote } from "../../../core/records/quote";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { useApp } from "../../../state/useApp";

export function DeleteQuoteDialog({ quote: { id, code, title }, onClose }: { quote: Quote; onClose: () => void }) {
  const { bidPackages, deleteQuote } = useApp();
  const pkg = bidPackages.find(({ quotes }) => quotes.some(({ quoteId }) => quoteId === id));
  const slot = pkg ? pkg.quotes.findIndex(({ quoteId }) => quoteId === id) : 0;
  return (
    <DeleteDialog what="报价单" onDelete={() => deleteQuote(id)} done={`报价单 ${code} 已删除`} onClose={onClose}>
      即将删除报价单 <b>{code}</b>
      {title && `（${title}）`}。<br />
      {pkg && (
        <>
          <b>三方报价「{pkg.projectName || pkg.code}」在用它</b>
          ：删除后，其中 {slotLetter(slot)} 家的单价也没有了，需要重新录入。
          <br />
        </>
      )}
      删除后无法恢复，已导出的 PDF 文件不受影响。
    </DeleteDialog>
  );
}
