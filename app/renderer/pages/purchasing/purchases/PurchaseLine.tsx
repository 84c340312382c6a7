import { memo } from "react";
import { flushSync } from "react-dom";
import type { Product } from "../../../core/records/product";
import type { Purchase, PurchaseItem } from "../../../core/records/purchasing";
import { ProductNameInput } from "../../../parts/products/ProductNameInput";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { NumberInput } from "../../../ui/NumberInput";
import { MoneyCell, PriceCellInput, RemoveCell, TextCellInput, UnitCellInput } from "../../../ui/sheetCells";
import { changeLine, chooseProduct, type Goods, nameProduct, removeLine, renameLine, setLine } from "../purchaseForm";
import { otherUnitOf } from "../stockBooking";

interface PurchaseLineProps extends Pick<RecordEditor<Purchase>, "change"> {
  item: PurchaseItem;
  index: number;
  /** The one that the line names, unless it is gone. */
  product: Product | undefined;
  goods: Goods;
  isQuickPickOpen: boolean;
  toggleQuickPick: (index: number, field: Element) => void;
}

export const PurchaseLine = memo(function PurchaseLine(props: PurchaseLineProps) {
  const { item, index, product, goods, change, isQuickPickOpen, toggleQuickPick } = props;
  const update = (next: (item: PurchaseItem) => PurchaseItem) => change((form) => setLine(form, index, next));
  const set = (fields: Partial<PurchaseItem>) => update((now) => changeLine(now, fields));
  const stockUnit = otherUnitOf(item, product);

  return (
    <tr>
      <td className="num line-no">{index + 1}</td>
      <td>
        <ProductNameInput
          label="货品名称"
          toggleLabel="选择货品"
          placeholder="点击输入或从货品库选择"
          value={item.name}
          products={goods.products}
          // The materials that a shop buys are called like what it sells of them.
          isLiteral
          onChange={(name) => update((now) => renameLine(now, name, goods))}
          onPick={(picked) => update((now) => chooseProduct(now, picked, goods))}
          // At once, so that the next box has its text when the cursor comes and selects it.
          onTyped={() => flushSync(() => update((now) => nameProduct(now, goods)))}
          isQuickPickOpen={isQuickPickOpen}
          onQuickPick={(field) => toggleQuickPick(index, field)}
        />
      </td>
      <td>
        <UnitCellInput
          className={stockUnit && "warn"}
          label="计量单位"
          isGiven={item.productId !== ""}
          title={stockUnit && `该货品按「${stockUnit}」计：这一行不更新成本与库存`}
          value={item.unit}
          onChange={(unit) => set({ unit })}
        />
      </td>
      <td>
        <NumberInput label="数量" decimals={0} value={item.qty} onChange={(qty) => set({ qty })} />
      </td>
      <td>
        <PriceCellInput label="进货单价" value={item.unitCost} onChange={(unitCost) => set({ unitCost })} />
      </td>
      <MoneyCell amount={item.amount} />
      <td>
        <TextCellInput label="备注" placeholder="选填" value={item.remark} onChange={(remark) => set({ remark })} />
      </td>
      <RemoveCell onRemove={() => change((form) => ({ ...form, items: removeLine(form.items, index) }))} />
    </tr>
  );
});
