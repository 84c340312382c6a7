import type { BidPackage } from "../../../core/records/bids";
import { useSaving } from "../../../parts/useSaving";
import { RefusedChange } from "../../../state/refusedChange";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";

interface DeletePackageDialogProps {
  pkg: BidPackage;
  onClose: () => void;
}

/** Asks before a package goes, and the quotes of its firms with it. */
export function DeletePackageDialog({ pkg, onClose }: DeletePackageDialogProps) {
  const { latest, deleteQuote, deleteBidPackage, canWrite, toast } = useApp();
  const { save } = useSaving();
  const quoteIds = pkg.quotes.map(({ quoteId }) => quoteId).filter((id) => latest("quotes", id));

  const remove = async () => {
    let count = 0;
    const isDeleted = await save(async () => {
      for (const id of quoteIds.filter((id) => latest("quotes", id))) {
        await deleteQuote(id).catch(ignoreDeleted);
        count += 1;
      }
      await deleteBidPackage(pkg.id).catch(ignoreDeleted);
    });
    if (!isDeleted) return;
    toast(`已删除报价包「${pkg.projectName}」及其 ${count} 条报价单`);
    onClose();
  };

  return (
    <ConfirmDialog
      danger
      title="删除三方报价包"
      message={
        <>
          <p>确定删除「{pkg.projectName || pkg.code}」？</p>
          <p className="muted">
            会同时删除已生成的 {quoteIds.length} 条报价单（客户报价里也一并消失）。 已经导出的 PDF 文件不受影响。
          </p>
        </>
      }
      confirmText="删除"
      disabled={!canWrite}
      onConfirm={remove}
      onCancel={onClose}
    />
  );
}

/** Somebody else was quicker: what was to go has gone. */
function ignoreDeleted(error: unknown) {
  if (!(error instanceof RefusedChange && error.reason === "deleted")) throw error;
}
