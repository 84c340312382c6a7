import { memo, type RefObject, useMemo } from "react";
import type { Purchase, PurchaseItem } from "../../../core/records/purchasing";
import { useProductQuickPick } from "../../../parts/products/productQuickPick";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { LineBlocks } from "../../../ui/LineBlock";
import { chooseProduct, setLine } from "../purchaseForm";
import { linesLeftOut } from "../stockBooking";
import { PurchaseLine } from "./PurchaseLine";

interface PurchaseLinesProps extends Pick<RecordEditor<Purchase>, "change" | "stored"> {
  items: readonly PurchaseItem[];
  /** The scrolling part with the lines. */
  sheet: RefObject<HTMLDivElement | null>;
  addLine: () => void;
  updatesStock: boolean;
}

/** What was bought, one line for each kind of goods. */
export const PurchaseLines = memo(function PurchaseLines(props: PurchaseLinesProps) {
  const { items, sheet, addLine, updatesStock, change, stored } = props;
  const { products, settings } = useApp();
  // A shop buys at its cost, and also what it does not sell as it is.
  const goods = useMemo(
    () => ({ products: products.map((product) => ({ ...product, active: true, price: product.cost })), stored }),
    [products, stored],
  );
  const byId = useMemo(() => new Map(goods.products.map((product) => [product.id, product])), [goods]);
  const quickPick = useProductQuickPick<number>({
    products: goods.products,
    categoryOrder: settings.productCategoryOrder,
    onPick: (index, product) => change((form) => setLine(form, index, (item) => chooseProduct(item, product, goods))),
    onFree: (index) => change((form) => setLine(form, index, (item) => chooseProduct(item, undefined, goods))),
    rowExists: (index) => index < items.length,
    categoryOf: (index) => byId.get(items[index]?.productId ?? "")?.category ?? "",
  });

  const leftOut = linesLeftOut(items, (id) => byId.get(id));
  const warning = leftOut.length > 0 && `不更新成本与库存：${leftOut.join("；")}`;

  return (
    <section className="purchase-lines whole">
      <header>
        <h4>进货货品明细</h4>
        <small className="muted">共 {items.length} 行</small>
      </header>
      <div className="sheet-box">
        <div className="sheet-scroll" ref={sheet}>
          <table className="data sheet" data-col-resize="off">
            <thead>
              <tr>
                <th className="line-no">#</th>
                <th className="goods">货品（可从货品库带入）</th>
                <th>单位</th>
                <th className="num">数量</th>
                <th className="num">进货单价</th>
                <th className="num">金额</th>
                <th className="note-column">备注</th>
                <th className="line-no" aria-label="删除" />
              </tr>
            </thead>
            <LineBlocks lines={items}>
              {(item, index) => (
                <PurchaseLine
                  key={index}
                  item={item}
                  index={index}
                  product={byId.get(item.productId)}
                  goods={goods}
                  change={change}
                  isQuickPickOpen={quickPick.isOpen(index)}
                  toggleQuickPick={quickPick.toggle}
                />
              )}
            </LineBlocks>
          </table>
          <footer className="sheet-foot">
            <Button small kind="ghost" icon="plus" onClick={onFirstPress(addLine)}>
              增加一行
            </Button>
            {updatesStock && warning && (
              <span className="warn ellipsis" title={warning}>
                {warning}
              </span>
            )}
          </footer>
        </div>
      </div>
      {quickPick.panel}
    </section>
  );
});
