import type { BidPackage } from "../../../core/records/bids";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { RefusedChange } from "../../../state/refusedChange";
import { useApp } from "../../../state/useApp";

interface DeletePackageDialogProps {
  pkg: BidPackage;
  onClose: () => void;
}

/** Asks before a package goes, and the quotes of its firms with it. */
export function DeletePackageDialog({ pkg, onClose }: DeletePackageDialogProps) {
  const { latest, deleteQuote, deleteBidPackage } = useApp();
  // Somebody may have given it its quotes since the question was opened.
  const newest = latest("bid_packages", pkg.id);
  const quoteIds = (newest ?? pkg).quotes.map(({ quoteId }) => quoteId).filter((id) => latest("quotes", id));
  const remove = async () => {
    for (const id of quoteIds.filter((id) => latest("quotes", id))) await deleteQuote(id).catch(ignoreDeleted);
    await deleteBidPackage(pkg.id, newest).catch(ignoreDeleted);
  };

  return (
    <DeleteDialog
      what="三方报价包"
      confirmText="删除"
      onDelete={remove}
      done={`已删除报价包「${pkg.projectName}」及其 ${quoteIds.length} 条报价单`}
      onClose={onClose}
    >
      <p>确定删除「{pkg.projectName || pkg.code}」？</p>
      <p className="muted">
        会同时删除已生成的 {quoteIds.length} 条报价单（客户报价里也一并消失）。 已经导出的 PDF 文件不受影响。
      </p>
    </DeleteDialog>
  );
}

/** Somebody else was quicker: what was to go has gone. */
function ignoreDeleted(error: unknown) {
  if (!(error instanceof RefusedChange && error.reason === "deleted")) throw error;
}
