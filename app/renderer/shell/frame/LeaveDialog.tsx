import { PAGE_TITLES, type PageKey } from "../../core/pageTitles";
import { isDocumentPage } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { GiveUpDialog } from "../../ui/GiveUpDialog";

interface LeaveDialogProps {
  page: PageKey;
  /** What was typed is offered again when the user comes back. */
  isKept: boolean;
  onLeave: () => void;
  onStay: () => void;
}

/** Asked on every way out of work that is not saved. An order that is just being saved cannot be given up. */
export function LeaveDialog({ page, isKept, onLeave, onStay }: LeaveDialogProps) {
  const { isSavingOrder } = useApp();
  const question = isDocumentPage(page) ? "这张单据还没保存" : "修改还没有保存";
  return (
    <GiveUpDialog
      title={isSavingOrder ? "正在保存这张单据" : question}
      giveUpText="放弃并离开"
      onGiveUp={isSavingOrder ? undefined : onLeave}
      onStay={onStay}
    >
      {isSavingOrder ? (
        "保存好以后会自动离开这一页，请稍候…"
      ) : (
        <>
          「{PAGE_TITLES[page]}」里填写的内容还没有保存，
          {isKept ? "点「放弃并离开」也会先留着，回到本页时可以恢复" : "现在离开会丢失"}。
          {isDocumentPage(page) && (
            <>
              <br />
              要继续把这单填完吗？
            </>
          )}
        </>
      )}
    </GiveUpDialog>
  );
}
