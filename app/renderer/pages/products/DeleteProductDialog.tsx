/*
 * Fills the shared delete dialog for one product: the warning shows the code in brackets only when
 * there is one, and the deletion is asked for by id alone.
 */
import type { Product } from "../../core/records/product";
import { DeleteDialog } from "../../parts/DeleteDialog";
import { useApp } from "../../state/useApp";

/** Asks before a product goes, and names the milder way. */
export function DeleteProductDialog({ product, onClose }: { product: Product; onClose: () => void }) {
  const { deleteProduct } = useApp();
  const { id, name, code } = product;
  return (
    <DeleteDialog what="货品" onDelete={() => deleteProduct(id)} done={`货品「${name}」已删除`} onClose={onClose}>
      即将删除货品 <b>{name}</b>
      {code && `（${code}）`}。<br />
      已开出的历史单据不受影响，但后续开单将无法再选择该货品。若只是暂时不用，建议改为「停用」。
    </DeleteDialog>
  );
}
