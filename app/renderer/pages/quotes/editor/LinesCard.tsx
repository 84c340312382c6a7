import { type RefObject, useCallback, useMemo } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { priceForCustomer } from "../../../core/orderMath";
import type { Product } from "../../../core/records/product";
import type { QuoteItem } from "../../../core/records/quote";
import { useLineImages } from "../../../parts/pictures/useLineImages";
import { useProductQuickPick } from "../../../parts/products/productQuickPick";
import { SizeHint } from "../../../parts/products/SizeHint";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { LineBlocks } from "../../../ui/LineBlock";
import { useSheetRoom } from "../../../ui/table/useSheetRoom";
import { type LineRequests, QuoteLine } from "./QuoteLine";
import {
  addLine,
  addLineForEachGroup,
  changeLine,
  groupsOf,
  isNamed,
  nameLineProduct,
  type QuoteForm,
  setLineProduct,
} from "./quoteForm";
import type { QuoteEditor } from "./useQuoteForm";

const GROUP_LIST = "quote-groups";

interface LinesCardProps {
  editor: QuoteEditor;
  /** What the lines scroll in. */
  sheet: RefObject<HTMLDivElement | null>;
  addLines: (more: (form: QuoteForm) => QuoteForm) => void;
  openProducts: () => void;
  openPicture: (lineId: string) => void;
}

/** What is offered: the lines of the quote. */
export function LinesCard({ editor, sheet, addLines, openProducts, openPicture }: LinesCardProps) {
  const { products, settings, can } = useApp();
  const { form, change, customer, figures } = editor;
  const { items, temporaryLineId } = form;
  const images = useLineImages(items);
  const room = useSheetRoom(sheet);
  // What all lines earn stands beside the total in any case.
  const [showsCost, showsMargin] = [can("viewCost"), can("viewProfit") && room.extraColumn];
  const named = items.filter(isNamed).length;

  const pickProduct = useCallback(
    (lineId: string, product: Product) =>
      change((current) => setLineProduct(current, lineId, product, priceForCustomer(product, customer))),
    [change, customer],
  );
  const quickPick = useProductQuickPick<string>({
    products,
    categoryOrder: settings.productCategoryOrder,
    onPick: pickProduct,
    rowExists: (lineId) => items.some(({ id }) => id === lineId),
  });
  const { toggle: toggleQuickPick } = quickPick;
  const requests: LineRequests = useMemo(
    () => ({
      change,
      products,
      nameProduct: (lineId) =>
        change((current) =>
          nameLineProduct(current, lineId, products, (product) => priceForCustomer(product, customer)),
        ),
      pickProduct,
      openPicture,
      toggleQuickPick,
    }),
    [change, products, customer, pickProduct, openPicture, toggleQuickPick],
  );

  const drawLine = (item: QuoteItem, index: number) => (
    <QuoteLine
      key={item.id}
      item={item}
      number={index + 1}
      groupList={GROUP_LIST}
      hasTemporaryPrice={item.id === temporaryLineId}
      showsCost={showsCost}
      showsMargin={showsMargin}
      image={images[item.imageId]}
      isQuickPickOpen={quickPick.isOpen(item.id)}
      requests={requests}
    />
  );

  return (
    <Card title="报价明细" note={`${named} 项`} className="lines quote-lines">
      <div className="table-wrap sheet-scroll" ref={sheet}>
        <table className="data sheet" data-col-default="quote">
          <thead>
            <tr>
              <th className="line-no">#</th>
              <th data-col-min="5.667">分组</th>
              <th data-col-min="12">项目名称 / 描述</th>
              <th>单位</th>
              <th className="num" data-col-min="4.9">
                份数
              </th>
              <th className="num" data-col-min="6">
                计量明细
              </th>
              <th className="num" data-col-min="6.5">
                数量{room.badges && <span className="auto-badge">自动</span>}
              </th>
              {showsCost && (
                <th className="num" data-col-min="5.5">
                  成本
                </th>
              )}
              <th className="num" data-col-min="5.5">
                报价
              </th>
              {showsMargin && <th className="num">毛利率</th>}
              <th className="num" data-col-min="7.2">
                小计
              </th>
              <th className="mid" data-col-min="3.5">
                配图
              </th>
              <th aria-label="删除" />
            </tr>
          </thead>
          <LineBlocks lines={items}>{drawLine}</LineBlocks>
        </table>
        {named === 0 && (
          <p className="muted sheet-note">
            {items.length === 0
              ? "还没有报价明细：点下方「增加一行」，或「从货品库带入」选择项目"
              : "还没有报价明细：填写第一行的项目名称，或点下方「从货品库带入」"}
          </p>
        )}
        <SizeHint
          lines={items}
          onCorrect={({ id }, _, qtyExpr) => change((current) => changeLine(current, id, { qtyExpr }))}
        />
        <footer className="sheet-foot">
          <Button small kind="ghost" icon="plus" onClick={() => addLines(addLine)}>
            增加一行
          </Button>
          <Button small kind="ghost" icon="box" onClick={openProducts}>
            从货品库带入
          </Button>
          <Button
            small
            kind="ghost"
            icon="layers"
            title="为每个常用分组各加一行，方便按板块录入"
            onClick={() => addLines(addLineForEachGroup)}
          >
            按分组加行
          </Button>
          <span className="spacer" />
          {showsCost && (
            <span className="muted">
              成本合计 <b className="num">{formatMoney(figures.costAmount)}</b>
            </span>
          )}
        </footer>
      </div>
      <datalist id={GROUP_LIST}>
        {groupsOf(items).map((group) => (
          <option key={group} value={group} />
        ))}
      </datalist>
      {quickPick.panel}
    </Card>
  );
}
