/*
 * Works out a parsed price list against the products in the app state and gives the shared import
 * dialog both the plan and the way to write it. The plan carries as `base` the very products it
 * was compared with, and the write passes them on beside the changed records, so the two belong to
 * one state of the shop.
 */
import type { ProductRow } from "../../documents/imports/productSheet";
import type { SheetImport } from "../../documents/imports/sheetImport";
import { ImportPlanDialog } from "../../parts/ImportPlanDialog";
import { useApp } from "../../state/useApp";
import { mapProductImport } from "./importPlan";

interface ImportDialogProps {
  parsed: SheetImport<ProductRow>;
  onClose: () => void;
}

/** Says what a price list will change, and writes it. */
export function ImportDialog({ parsed, onClose }: ImportDialogProps) {
  const { bulkSaveProducts, can, products } = useApp();
  return (
    <ImportPlanDialog
      title="确认批量导入"
      noun="货品"
      unit="条"
      stored={products.length}
      nameColumn="货品名称"
      unread={parsed.unread}
      makePlan={() => ({ ...mapProductImport(parsed, products, can), base: products })}
      write={({ toSave, base }) => bulkSaveProducts(toSave, base)}
      onClose={onClose}
    >
      编号留空的行会按现有规则自动续号。
      <br />
      编号已存在的行按「覆盖更新」处理，会用文件里的名称、分类、计量单位、成本、售价、绩效、库存覆盖原货品。
      {parsed.absent?.includes("price") && (
        <b className="warn">
          <br />
          没有认出「显示价格」列：新增货品的售价都会是 0。
        </b>
      )}
    </ImportPlanDialog>
  );
}
