/*
 * Draws the lines of an order as a table, with the preview image above it and the sums and legend
 * below. The form belongs to `entry`; every edit made here gives `change` a function of the
 * current form, and lines are addressed by their index in `items`. A product reaches a line by its
 * typed name, by the quick pick or through the product dialog that the parent opens. The first two
 * are priced here for the order's customer. `sheet` ties the scrolling part to the measuring of
 * its room, which decides what the table has space for.
 */
import { type RefObject, useCallback, useMemo } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { priceForCustomer } from "../../../core/orderMath";
import type { OrderItem } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import { OrderPreviewImage } from "../../../parts/pictures/OrderPreviewImage";
import { useLineImages } from "../../../parts/pictures/useLineImages";
import { useProductQuickPick } from "../../../parts/products/productQuickPick";
import { SizeHint } from "../../../parts/products/SizeHint";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { LineBlocks } from "../../../ui/LineBlock";
import { useSheetRoom } from "../../../ui/table/useSheetRoom";
import { FileZone } from "./FileZone";
import { type LineRequests, OrderLine } from "./OrderLine";
import { changeLine, hasNamedLine, nameLineProduct, setLineProduct } from "./orderForm";
import type { OrderEntry } from "./useOrderEntry";

interface LinesCardProps {
  entry: OrderEntry;
  /** The scrolling part with the lines. */
  sheet: RefObject<HTMLDivElement | null>;
  addBlankLine: () => void;
  /**
   * Typed after the request of the lines, so one function serves both: the card's buttons call it
   * without an argument.
   */
  openProducts: LineRequests["openProducts"];
  openPicture: (index: number) => void;
}

/** What is sold: the lines of the order. */
export function LinesCard({ entry, sheet, addBlankLine, openProducts, openPicture }: LinesCardProps) {
  const { products, settings, can, canWrite, toast } = useApp();
  // Keep `lines` and `items` apart: the head counts `lines`, while the table, the pictures and the
  // size hints run over `items`, whose indexes the edits rely on.
  const { form, change, customer, lines, figures, isLocked } = entry;
  const { items, temporaryPrice, previewImageId } = form;
  const room = useSheetRoom(sheet);
  // The right alone decides on the sum in the footer; the column needs room as well. On a narrow
  // sheet the column goes and the sum stays.
  const showsPerformance = can("viewPerformance");
  // Its sum is below the lines in any case.
  const hasPerformanceColumn = showsPerformance && room.extraColumn;
  // Is false where badges have no room, and React then draws nothing in the headings that hold it.
  const autoBadge = room.badges && <span className="auto-badge">自动</span>;
  const images = useLineImages(items);

  // The price is worked out for the customer of this render, so `customer` must stay among the
  // dependencies. Only the picked line is set: lines filled for an earlier customer are not priced
  // again here.
  const pickProduct = useCallback(
    (index: number, product: Product) =>
      change((current) => setLineProduct(current, index, product, priceForCustomer(product, customer))),
    [change, customer],
  );
  const quickPick = useProductQuickPick<number>({
    products,
    categoryOrder: settings.productCategoryOrder,
    onPick: pickProduct,
    // Tells the panel whether its line is still there. With three lines left, index 3 is gone, and
    // `categoryOf` answers an empty text for it rather than failing.
    rowExists: (index) => index < items.length,
    categoryOf: (index) => items[index]?.category ?? "",
  });
  // Taken out so that the memo below depends on this function and not on the whole `quickPick`
  // object.
  const { toggle: toggleQuickPick } = quickPick;
  // Keeps one object for all lines for as long as nothing in it changes. Whatever the functions
  // use has to be in the list, or lines would go on with an old customer or old products.
  const requests: LineRequests = useMemo(
    () => ({
      change,
      products,
      openProducts,
      // Here the price is passed as a function, because the product is known only once
      // `nameLineProduct` has looked for the name. `pickProduct` already has its product and
      // passes the finished price.
      nameProduct: (index) =>
        change((current) =>
          nameLineProduct(current, index, products, (product) => priceForCustomer(product, customer)),
        ),
      pickProduct,
      openPicture,
      toggleQuickPick,
    }),
    [change, openProducts, products, customer, pickProduct, openPicture, toggleQuickPick],
  );

  // A temporary price for the item concerns the first line only, hence index 0. Pictures need both
  // the right to write and an order that is not locked.
  const drawLine = (item: OrderItem, index: number) => (
    <OrderLine
      key={index}
      item={item}
      index={index}
      hasTemporaryPrice={index === 0 && temporaryPrice === "item"}
      showsPerformance={hasPerformanceColumn}
      canPicture={canWrite && !isLocked}
      image={images[item.imageId]}
      isQuickPickOpen={quickPick.isOpen(index)}
      requests={requests}
    />
  );

  // `openProducts` is wrapped in the click handlers, since the click event would otherwise arrive
  // as its argument.
  return (
    <Card
      title="经营项目明细"
      note={`共 ${lines.length} 行`}
      className="lines order-lines"
      actions={
        <>
          <Button small icon="plus" onClick={() => openProducts()}>
            添加货品
          </Button>
          <FileZone />
        </>
      }
    >
      <OrderPreviewImage
        imageId={previewImageId}
        onRemove={
          canWrite
            ? () => {
                // Clears only the reference in the form; as the message says, this takes effect
                // when the order is saved.
                change((current) => ({ ...current, previewImageId: "" }));
                toast("已移除预览图，保存单据后生效", "info");
              }
            : undefined
        }
      />
      <div className="table-wrap sheet-scroll" ref={sheet}>
        <table className="data sheet" data-col-default="order">
          <thead>
            <tr>
              <th className="line-no" data-col-min="3">
                #
              </th>
              <th>经营项目</th>
              <th>单位</th>
              <th className="num" data-col-min="4.9">
                份数
              </th>
              <th className="num" data-col-min="6.6">
                计量明细
              </th>
              <th className="num" data-col-min="6.5">
                数量{autoBadge}
              </th>
              <th className="num" data-col-min="6">
                实价
              </th>
              <th className="mid" data-col-min="3.5">
                配图
              </th>
              <th className="num" data-col-min="7.2">
                金额小计{autoBadge}
              </th>
              {hasPerformanceColumn && <th className="num">员工绩效{autoBadge}</th>}
              <th aria-label="删除" data-col-min="3" />
            </tr>
          </thead>
          <LineBlocks lines={items}>{drawLine}</LineBlocks>
        </table>
        {!hasNamedLine(form) && (
          <p className="muted sheet-note">还没有明细：填写第一行的经营项目，或点下方「从货品库添加」</p>
        )}
        <SizeHint
          lines={items}
          onCorrect={(_, index, qtyExpr) => change((current) => changeLine(current, index, { qtyExpr }))}
        />
        <footer className="sheet-foot">
          <Button small kind="ghost" icon="plus" onClick={addBlankLine}>
            增加空行
          </Button>
          <Button small kind="ghost" icon="box" onClick={() => openProducts()}>
            从货品库添加
          </Button>
          {showsPerformance && (
            <span className="muted">
              绩效合计 <b className="num">{formatMoney(figures.perfAmount)}</b>
            </span>
          )}
          <span className="spacer" />
          <ul className="legend">
            <li>{settings.darkTheme ? "黑底" : "白底"} = 手动填写</li>
            <li className="auto">灰底 = 自动计算</li>
            <li className="money">绿底 = 本单金额</li>
          </ul>
        </footer>
      </div>
      {quickPick.panel}
    </Card>
  );
}
