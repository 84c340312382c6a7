import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from "react";
import { formatPrice } from "../../../core/basics/numbers";
import type { CustomerPrice } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { suggestProducts } from "../../../parts/products/ProductNameInput";
import { useProductQuickPick } from "../../../parts/products/productQuickPick";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { onFirstPress } from "../../../ui/firstPress";
import { NumberInput } from "../../../ui/NumberInput";
import { SuggestInput } from "../../../ui/SuggestInput";
import { setPrice } from "../customerForm";

interface PricesFieldProps {
  prices: readonly CustomerPrice[] | undefined;
  /** Percent: it is taken off the whole order, these prices included. */
  discountRate: number;
  onChange: (prices: CustomerPrice[]) => void;
}

/** Prices that hold for this customer in place of the product's own. */
export function PricesField({ prices = [], discountRate, onChange }: PricesFieldProps) {
  const { products, settings } = useApp();
  const [typed, setTyped] = useState("");
  const byId = useMemo(() => new Map(products.map((product) => [product.id, product])), [products]);
  const sheet = useRef<HTMLDivElement>(null);
  const [picked, setPicked] = useState<{ productId: string }>();

  useEffect(() => {
    // What is picked gets its price next.
    if (picked) sheet.current?.querySelector<HTMLElement>(`[data-product="${picked.productId}"] input`)?.focus();
  }, [picked]);

  const pick = ({ id, price }: Product) => {
    // Picked again by mistake, it keeps the price that was agreed on.
    if (!prices.some(({ productId }) => productId === id)) onChange(setPrice(prices, id, price));
    setTyped("");
    setPicked({ productId: id });
  };
  /** Enter leads on only from an empty search: the price that comes next would be typed into the invoice's title. */
  const stayHere = (event: KeyboardEvent) => {
    if (event.key === "Enter" && typed.trim()) event.preventDefault();
  };
  const quickPick = useProductQuickPick<string>({
    products,
    categoryOrder: settings.productCategoryOrder,
    onPick: (_, product) => pick(product),
    rowExists: () => true,
  });

  return (
    <Field
      tight
      className="whole"
      label="专属单价（可选）"
      hint="只给下面这几个货品单独定价（如「黑白打印那几项」）；开单/报价选到它们时自动带出专属价，再和其他货品一样按上面的协议折扣率结算"
    >
      <div className="parts">
        <div onKeyDown={stayHere}>
          <SuggestInput
            isBound
            label="搜索货品"
            toggleLabel="按货品组快速选择"
            placeholder="搜货品名称 / 编号，或点右侧三角按货品组挑"
            emptyText={typed.trim() && "没有匹配的货品（新货品可先到「货品管理」建立）"}
            value={typed}
            onChange={setTyped}
            suggest={() => suggestProducts(products, typed)}
            onPick={({ product }) => pick(product)}
            other={{
              isOpen: quickPick.isOpen("prices"),
              toggle: (field) => quickPick.toggle("prices", field),
            }}
          />
        </div>
        {prices.length > 0 && (
          <div className="sheet-box" ref={sheet}>
            <table className="data sheet" data-col-resize="off">
              <tbody>
                {prices.map(({ productId, price }) => {
                  const product = byId.get(productId);
                  const name = product?.name ?? "（货品已删除）";
                  return (
                    <tr key={productId} data-product={productId}>
                      <td className="name" title={name}>
                        {name}
                      </td>
                      <td className="price-column">
                        <NumberInput
                          label={`${name}的专属单价`}
                          placeholder="按原价"
                          allowNegative={false}
                          value={price}
                          onChange={(next) => onChange(setPrice(prices, productId, next))}
                        />
                      </td>
                      {discountRate < 100 && (
                        <td className="asked-column">
                          {price > 0 && `× 折扣 ${discountRate}% = ${formatPrice((price * discountRate) / 100)}`}
                        </td>
                      )}
                      <td className="remove-column">
                        <button
                          type="button"
                          className="cell-button remove"
                          onClick={onFirstPress(() => onChange(prices.filter((each) => each.productId !== productId)))}
                        >
                          移除
                        </button>
                      </td>
                    </tr>
                  );
                })}
              </tbody>
            </table>
          </div>
        )}
      </div>
      {quickPick.panel}
    </Field>
  );
}
