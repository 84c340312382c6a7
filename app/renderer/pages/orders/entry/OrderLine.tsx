import { memo } from "react";
import { formatMoney, formatQty } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { noteGift } from "../../../core/gifts";
import { hasBrokenQty } from "../../../core/orderMath";
import type { ImageRecord } from "../../../core/records/image";
import type { OrderItem } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import { ProductNameInput } from "../../../parts/products/ProductNameInput";
import { Icon } from "../../../ui/icons/Icon";
import { NumberInput } from "../../../ui/NumberInput";
import { MoneyCell, PriceCellInput, QtyExpressionInput, RemoveCell, UnitCellInput } from "../../../ui/sheetCells";
import { changeLine, deleteLine, type LineChange } from "./orderForm";
import type { ChangeForm } from "./useOrderEntry";

/** What a line asks of the page. The same functions every time, so that typing draws one line and not all of them. */
export interface LineRequests {
  change: ChangeForm;
  /** Those that a name may mean. */
  products: readonly Product[];
  /** What is chosen first belongs into this line; without one it is added. */
  openProducts: (index?: number) => void;
  /** The name of this line has been typed to its end. */
  nameProduct: (index: number) => void;
  pickProduct: (index: number, product: Product) => void;
  toggleQuickPick: (index: number, field: Element) => void;
  openPicture: (index: number) => void;
}

interface OrderLineProps {
  item: OrderItem;
  index: number;
  /** Its price holds for this order alone. */
  hasTemporaryPrice: boolean;
  showsPerformance: boolean;
  canPicture: boolean;
  image: ImageRecord | undefined;
  isQuickPickOpen: boolean;
  requests: LineRequests;
}

export const OrderLine = memo(function OrderLine(props: OrderLineProps) {
  const { item, index, hasTemporaryPrice, showsPerformance, canPicture, image, isQuickPickOpen, requests } = props;
  const set = (change: LineChange) => requests.change((form) => changeLine(form, index, change));
  const isNamed = item.name.trim() !== "";
  const hasNoName = !isNamed && item.price !== 0;
  const hasNoQty = isNamed && item.qty <= 0;
  const ownSpec = specBeside(item, requests.products);
  const hasNoCopies = hasNoQty && item.copies <= 0;

  return (
    <tr className={hasTemporaryPrice ? "temporary" : undefined}>
      <td className="num line-no">{index + 1}</td>
      <td>
        <ProductNameInput
          label="经营项目"
          placeholder="点击输入或从货品库选择"
          value={item.name}
          warning={hasNoName && "填了实价的行要有名称，否则无法保存"}
          onChange={(name) => set({ name })}
          products={requests.products}
          onPick={(product) => requests.pickProduct(index, product)}
          onTyped={() => requests.nameProduct(index)}
          onDoubleClick={(isTyped) => requests.openProducts(isTyped || !isNamed ? index : undefined)}
          isQuickPickOpen={isQuickPickOpen}
          onQuickPick={(field) => requests.toggleQuickPick(index, field)}
        >
          {hasTemporaryPrice && <span className="tag warn">手动改价</span>}
        </ProductNameInput>
        {ownSpec && (
          <small className="muted line-spec" title={ownSpec}>
            {ownSpec}
          </small>
        )}
      </td>
      <td>
        <UnitCellInput
          label="单位"
          isGiven={item.productId !== ""}
          value={item.unit}
          onChange={(unit) => set({ unit })}
        />
      </td>
      <td>
        <NumberInput
          label="份数"
          decimals={0}
          allowNegative={false}
          isWrong={hasNoCopies}
          value={item.copies}
          onChange={(copies) => set({ copies })}
        />
      </td>
      <td>
        <QtyExpressionInput
          label="计量明细"
          value={item.qtyExpr ?? ""}
          isWrong={(hasNoQty && !hasNoCopies) || hasBrokenQty(item)}
          warning={hasNoQty && "没有数量的行不会计入单据"}
          onChange={(qtyExpr) => set({ qtyExpr })}
        />
      </td>
      <td className="num auto" title="系统自动计算：份数 × 计量明细">
        {formatQty(item.qty)}
      </td>
      <td>
        <PriceCellInput
          label="实价"
          allowNegative={false}
          value={item.price}
          onChange={(price, isZero) =>
            requests.change((form) => noteGift(changeLine(form, index, { price }), item.name, isZero))
          }
        />
      </td>
      <td>
        <button
          type="button"
          className="cell-button"
          disabled={!canPicture}
          title={pictureHint(canPicture, item.imageId)}
          aria-label={pictureHint(canPicture, item.imageId)}
          onClick={() => requests.openPicture(index)}
        >
          {image ? <img src={image.url} alt="" /> : <Icon name="image" size={15} />}
        </button>
      </td>
      {/* Less than nothing is not sold, and not taken off the total. */}
      <MoneyCell amount={item.qty < 0 ? 0 : item.amount} title="系统自动计算：数量 × 实价" />
      {showsPerformance && (
        <td className="num auto" title="系统自动计算：按员工绩效规则">
          {item.performance === 0 ? "-" : formatMoney(item.performance)}
        </td>
      )}
      <RemoveCell onRemove={() => requests.change((form) => deleteLine(form, index))} />
    </tr>
  );
});

/** What the line says beyond its product: the size of a board that is sold by the piece goes to the workshop. */
function specBeside({ productId, spec }: OrderItem, products: readonly Product[]): string {
  const known = productId ? (products.find(({ id }) => id === productId)?.spec ?? spec) : "";
  return trimmed(spec).replace(trimmed(known), "").trim();
}

function pictureHint(canPicture: boolean, imageId: string): string {
  if (!canPicture) return "当前单据不可修改";
  return imageId ? "更换配图" : "为该行添加配图";
}
