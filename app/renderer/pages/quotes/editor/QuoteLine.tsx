import { memo } from "react";
import { formatQty } from "../../../core/basics/numbers";
import { noteGift } from "../../../core/gifts";
import { hasBrokenQty } from "../../../core/orderMath";
import { itemMarginRate, marginLevel } from "../../../core/quoteMath";
import type { ImageRecord } from "../../../core/records/image";
import type { Product } from "../../../core/records/product";
import type { QuoteItem } from "../../../core/records/quote";
import { ProductNameInput } from "../../../parts/products/ProductNameInput";
import { Icon } from "../../../ui/icons/Icon";
import { NumberInput } from "../../../ui/NumberInput";
import { SensitiveValue } from "../../../ui/SensitiveValue";
import {
  MoneyCell,
  PriceCellInput,
  QtyExpressionInput,
  RemoveCell,
  TextCellInput,
  UnitCellInput,
} from "../../../ui/sheetCells";
import { MARGIN_TONES } from "../marginTones";
import { changeLine, deleteLine, isNamed, type LineChange } from "./quoteForm";
import type { ChangeForm } from "./useQuoteForm";

/** What a line asks of the page. The same functions every time, so that typing draws one line and not all of them. */
export interface LineRequests {
  change: ChangeForm;
  /** Those that a name may mean. */
  products: readonly Product[];
  /** The name of this line has been typed to its end. */
  nameProduct: (lineId: string) => void;
  pickProduct: (lineId: string, product: Product) => void;
  toggleQuickPick: (lineId: string, field: Element) => void;
  openPicture: (lineId: string) => void;
}

interface QuoteLineProps {
  item: QuoteItem;
  /** Its place among all lines, from 1. */
  number: number;
  /** The id of the list with the names of groups. */
  groupList: string;
  /** Its price holds for this quote alone. */
  hasTemporaryPrice: boolean;
  showsCost: boolean;
  showsMargin: boolean;
  image: ImageRecord | undefined;
  isQuickPickOpen: boolean;
  requests: LineRequests;
}

export const QuoteLine = memo(function QuoteLine(props: QuoteLineProps) {
  const { item, number, groupList, hasTemporaryPrice, showsCost, showsMargin, image, isQuickPickOpen, requests } =
    props;
  const { id, name, spec, group, unit, imageId } = item;
  const set = (change: LineChange) => requests.change((form) => changeLine(form, id, change));
  const hasNoName = !isNamed(item) && item.price !== 0;
  const hasNoQty = isNamed(item) && item.qty <= 0;
  const hasNoCopies = hasNoQty && item.copies === 0;
  const pictureHint = imageId ? "更换配图" : "为该行添加配图";

  return (
    <tr className={hasTemporaryPrice ? "temporary" : undefined}>
      <td className="num line-no">{number}</td>
      <td>
        <TextCellInput
          className="group"
          label="分组"
          list={groupList}
          value={group}
          onChange={(typed) => set({ group: typed })}
        />
      </td>
      <td className="quote-name">
        <ProductNameInput
          label="项目名称"
          placeholder="项目名称"
          value={name}
          warning={hasNoName && "请补上名称或删除这一行"}
          onChange={(typed) => set({ name: typed })}
          products={requests.products}
          onPick={(product) => requests.pickProduct(id, product)}
          onTyped={() => requests.nameProduct(id)}
          isQuickPickOpen={isQuickPickOpen}
          onQuickPick={(field) => requests.toggleQuickPick(id, field)}
        />
        <TextCellInput
          className="spec"
          label="描述 / 工艺"
          // Few goods need it, and a quantity that is typed next would become it.
          isGiven
          title={spec}
          placeholder="描述 / 工艺（如：锁线精装、封面硬壳）"
          value={spec}
          onChange={(typed) => set({ spec: typed })}
        />
      </td>
      <td>
        <UnitCellInput
          label="单位"
          isGiven={item.productId !== ""}
          value={unit}
          onChange={(typed) => set({ unit: typed })}
        />
      </td>
      <td>
        <NumberInput
          label="份数"
          decimals={0}
          allowNegative={false}
          isWrong={hasNoCopies}
          value={item.copies ?? 1}
          onChange={(copies) => set({ copies: Math.round(copies) })}
        />
      </td>
      <td>
        <QtyExpressionInput
          label="计量明细算式"
          value={item.qtyExpr ?? ""}
          isWrong={(hasNoQty && !hasNoCopies) || hasBrokenQty(item)}
          warning={hasNoQty && (item.price === 0 ? "没有数量的行不会计入报价" : "请补上数量或删除这一行")}
          onChange={(qtyExpr) => set({ qtyExpr })}
        />
      </td>
      <td className="num auto" title="系统自动计算：份数 × 计量明细">
        {formatQty(item.qty)}
      </td>
      {showsCost && (
        <td>
          <PriceCellInput label="成本" allowNegative={false} value={item.cost} onChange={(cost) => set({ cost })} />
        </td>
      )}
      <td>
        {/* What is taken in part exchange is a line of less than nothing. */}
        <PriceCellInput
          label="报价"
          value={item.price}
          onChange={(price, isZero) =>
            requests.change((form) => noteGift(changeLine(form, id, { price }), name, isZero))
          }
        />
        {hasTemporaryPrice && <span className="tag warn">手动改价</span>}
      </td>
      {showsMargin && (
        <td className="num auto">
          <Margin item={item} />
        </td>
      )}
      <MoneyCell amount={item.amount} title="系统自动计算：数量 × 报价" />
      <td>
        <button
          type="button"
          className="cell-button"
          title={pictureHint}
          aria-label={pictureHint}
          onClick={() => requests.openPicture(id)}
        >
          {image ? <img src={image.url} alt="" /> : <Icon name="plus" size={15} />}
        </button>
      </td>
      <RemoveCell onRemove={() => requests.change((form) => deleteLine(form, id))} />
    </tr>
  );
});

function Margin({ item }: { item: QuoteItem }) {
  if (item.price <= 0) return "-";
  const rate = itemMarginRate(item);
  return <SensitiveValue isListed value={rate} kind="percent" digits={1} className={MARGIN_TONES[marginLevel(rate)]} />;
}
