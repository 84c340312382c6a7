import type { Product } from "../../core/records/product";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { ConfirmDialog } from "../../ui/ConfirmDialog";

/** Asks before a product goes, and names the milder way. */
export function DeleteProductDialog({ product, onClose }: { product: Product; onClose: () => void }) {
  const { deleteProduct, toast } = useApp();
  const { save } = useSaving();
  const { id, name } = product;
  const remove = async () => {
    if (!(await save(() => deleteProduct(id)))) return;
    toast(`货品「${name}」已删除`);
    onClose();
  };
  return (
    <ConfirmDialog
      danger
      title="删除货品"
      message={
        <>
          即将删除货品 <b>{name}</b>。<br />
          已开出的历史单据不受影响，但后续开单将无法再选择该货品。若只是暂时不用，建议改为「停用」。
        </>
      }
      confirmText="确认删除"
      onConfirm={remove}
      onCancel={onClose}
    />
  );
}
