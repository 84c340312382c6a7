import { memo, useMemo, useRef } from "react";
import { compareZh } from "../../../core/basics/texts";
import { buildPurchaseItem } from "../../../core/purchasing";
import type { Purchase, PurchaseItem } from "../../../core/records/purchasing";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { goOnInSheet } from "../../../ui/enterKey";
import { onFirstPress } from "../../../ui/firstPress";
import { addAndGo } from "../../../ui/goToLine";
import { LineBlocks } from "../../../ui/LineBlock";
import { linesLeftOut } from "../stockBooking";
import { PurchaseLine } from "./PurchaseLine";

interface PurchaseLinesProps extends Pick<RecordEditor<Purchase>, "change"> {
  items: readonly PurchaseItem[];
  updatesStock: boolean;
}

/** What was bought, one line for each kind of goods. */
export const PurchaseLines = memo(function PurchaseLines({ items, updatesStock, change }: PurchaseLinesProps) {
  const { products } = useApp();
  const sheet = useRef<HTMLDivElement>(null);
  const sorted = useMemo(() => [...products].sort((a, b) => compareZh(a.code, b.code)), [products]);
  const byId = useMemo(() => new Map(products.map((product) => [product.id, product])), [products]);

  const addLine = () =>
    addAndGo(
      () => change((form) => ({ ...form, items: [...form.items, buildPurchaseItem()] })),
      sheet.current,
      items.length,
    );

  const leftOut = linesLeftOut(items, (id) => byId.get(id));
  const warning = leftOut.length > 0 && `${leftOut.join("；")}：不更新成本与库存`;

  return (
    <section className="purchase-lines">
      <header>
        <h4>进货货品明细</h4>
        <small className="muted">共 {items.length} 行</small>
      </header>
      <div className="sheet-box">
        <div
          className="sheet-scroll"
          ref={sheet}
          onKeyDown={(event) => goOnInSheet(event, { sheet: sheet.current, count: items.length, onMore: addLine })}
        >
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
                  products={sorted}
                  change={change}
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
    </section>
  );
});
