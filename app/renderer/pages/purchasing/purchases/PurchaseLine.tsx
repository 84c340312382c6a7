import { memo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { matchAnyField } from "../../../core/names/searchText";
import type { Product } from "../../../core/records/product";
import type { Purchase, PurchaseItem } from "../../../core/records/purchasing";
import { isTypedOver } from "../../../parts/products/productGroups";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { NumberInput } from "../../../ui/NumberInput";
import { SuggestInput } from "../../../ui/SuggestInput";
import { MoneyCell, RemoveCell, TextCellInput, UnitCellInput } from "../../../ui/sheetCells";
import { changeLine, chooseProduct, nameProduct, removeLine, setLine } from "../purchaseForm";
import { otherUnitOf } from "../stockBooking";

const MOST_SUGGESTIONS = 50;

const suggestProducts = (products: readonly Product[], typed: string) =>
  products
    .filter(({ name, code, spec }) => matchAnyField(typed, [name, code, spec], name))
    .slice(0, MOST_SUGGESTIONS)
    .map((product) => ({ name: product.name, detail: `${product.spec} ${product.unit}`.trim(), product }));

interface PurchaseLineProps extends Pick<RecordEditor<Purchase>, "change"> {
  item: PurchaseItem;
  index: number;
  /** The one that the line names, unless it is gone. */
  product: Product | undefined;
  /** All of them, by code. */
  products: readonly Product[];
}

export const PurchaseLine = memo(function PurchaseLine(props: PurchaseLineProps) {
  const { item, index, product, products, change } = props;
  const set = (fields: Partial<PurchaseItem>) =>
    change((form) => setLine(form, index, (now) => changeLine(now, fields)));
  const choose = (chosen: Product | undefined) =>
    change((form) => setLine(form, index, (now) => chooseProduct(now, chosen)));
  const stockUnit = otherUnitOf(item, product);
  const isTyped = useRef(false);
  /** A product's whole name means that product, also when nobody took it from the list. */
  const leaveName = () => {
    // At once, so that the next box has its text when the cursor comes and selects it.
    if (isTyped.current) flushSync(() => change((form) => setLine(form, index, (now) => nameProduct(now, products))));
    isTyped.current = false;
  };

  return (
    <tr>
      <td className="num line-no">{index + 1}</td>
      <td>
        <div className="goods-cell" onBlur={leaveName}>
          <ProductSelect item={item} product={product} products={products} onChoose={choose} />
          <SuggestInput
            isFree
            label="货品名称"
            placeholder="货品名称"
            value={item.name}
            onChange={(name) => {
              isTyped.current = true;
              const isOther = item.productId && isTypedOver(item.name, name);
              set(isOther ? { name, productId: "", unitCost: 0 } : { name });
            }}
            onPick={({ product: picked }) => choose(picked)}
            suggest={() => suggestProducts(products, item.name)}
          />
        </div>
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
        <NumberInput label="进货单价" value={item.unitCost} onChange={(unitCost) => set({ unitCost })} />
      </td>
      <MoneyCell amount={item.amount} />
      <td>
        <TextCellInput label="备注" placeholder="选填" value={item.remark} onChange={(remark) => set({ remark })} />
      </td>
      <RemoveCell onRemove={() => change((form) => ({ ...form, items: removeLine(form.items, index) }))} />
    </tr>
  );
});

interface ProductSelectProps extends Pick<PurchaseLineProps, "item" | "product" | "products"> {
  onChoose: (product: Product | undefined) => void;
}

/** Draws its thousands of options for whoever opens it. */
function ProductSelect({ item: { productId, name }, product: chosen, products, onChoose }: ProductSelectProps) {
  const [isInUse, setInUse] = useState(false);
  const options = isInUse ? products : [chosen].filter((product) => product !== undefined);
  return (
    <select
      className="input"
      aria-label="选择货品"
      value={productId}
      onPointerDown={() => setInUse(true)}
      onKeyDown={({ key }) => key !== "Tab" && key !== "Shift" && setInUse(true)}
      onBlur={() => setInUse(false)}
      onChange={({ target: { value } }) => onChoose(products.find(({ id }) => id === value))}
    >
      <option value="">手工录入</option>
      {options.map((product) => (
        <option key={product.id} value={product.id}>
          {product.name}
        </option>
      ))}
      {productId !== "" && !chosen && <option value={productId}>{name}（已删除）</option>}
    </select>
  );
}
