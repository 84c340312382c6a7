import { type ReactNode, useRef } from "react";
import { formatQty } from "../../core/basics/numbers";
import type { Product } from "../../core/records/product";
import { SuggestInput } from "../../ui/SuggestInput";
import { findMeantProducts } from "./productGroups";

/** For a field that offers products. */
export const suggestProducts = (products: readonly Product[], typed: string) =>
  findMeantProducts(products, typed).map((product) => ({
    name: product.name,
    code: product.code,
    detail: `${formatQty(product.price)} 元/${product.unit}`,
    product,
  }));

interface ProductNameInputProps {
  label: string;
  toggleLabel?: string;
  placeholder: string;
  value: string;
  /** Why the line is not complete without a name. */
  warning?: string | false;
  products: readonly Product[];
  /** Much that is typed is no product: one is only taken by its whole name or code, or pointed at. */
  isLiteral?: boolean;
  onChange: (name: string) => void;
  onPick: (product: Product) => void;
  /** Somebody has typed the name and goes on: it may be that of a product. */
  onTyped: () => void;
  /** `isTyped` while the name is being typed. */
  onDoubleClick?: (isTyped: boolean) => void;
  isQuickPickOpen: boolean;
  /** Gets the element that holds the input and its button. */
  onQuickPick: (field: Element) => void;
  /** Stands between the two. */
  children?: ReactNode;
}

/** The name of a line: typed, with the products that it may mean, or picked from the panel that the button opens. */
export function ProductNameInput(props: ProductNameInputProps) {
  const { label, placeholder, value, warning, products, onChange, onPick, onTyped, onDoubleClick } = props;
  const { isQuickPickOpen, onQuickPick, children } = props;
  const isTyped = useRef(false);
  return (
    <SuggestInput
      isFree
      isLiteral={props.isLiteral}
      label={label}
      toggleLabel={props.toggleLabel ?? "按货品组快速选择"}
      listLabel="可能的货品"
      placeholder={placeholder}
      input={{
        title: warning || value,
        "aria-invalid": Boolean(warning) || undefined,
        onDoubleClick: () => onDoubleClick?.(isTyped.current),
      }}
      value={value}
      onChange={(name) => {
        isTyped.current = true;
        onChange(name);
      }}
      suggest={() => suggestProducts(products, value)}
      onPick={({ product }) => {
        isTyped.current = false;
        onPick(product);
      }}
      onLeave={() => {
        if (isTyped.current) onTyped();
        isTyped.current = false;
      }}
      other={{ isOpen: isQuickPickOpen, toggle: onQuickPick }}
    >
      {children}
    </SuggestInput>
  );
}
