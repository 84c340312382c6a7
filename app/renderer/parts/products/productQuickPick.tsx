import { type ReactNode, useCallback, useEffect, useRef, useState } from "react";
import type { Product } from "../../core/records/product";
import { AnchoredPanel } from "../../ui/AnchoredPanel";
import { useAnchoredPanel } from "../../ui/useAnchoredPanel";
import { ProductPanel } from "./ProductPanel";

interface QuickPickOptions<Key> {
  products: readonly Product[];
  /** The shop's order of product categories. */
  categoryOrder?: readonly string[];
  onPick: (key: Key, product: Product) => void;
  /** Leaves a row without a product, to be typed by hand. */
  onFree?: (key: Key) => void;
  /** A row may be deleted while its panel is open. */
  rowExists: (key: Key) => boolean;
  /** The category that the panel of a row opens on. */
  categoryOf?: (key: Key) => string;
}

interface QuickPick<Key> {
  /** Draw it once, beside the rows. */
  panel: ReactNode;
  /** The same function always, as the rows need it. */
  toggle: (key: Key, field: Element) => void;
  close: () => void;
  isOpen: (key: Key) => boolean;
}

/** A panel from which any of the caller's rows is filled with a product. */
export function useProductQuickPick<Key>(options: QuickPickOptions<Key>): QuickPick<Key> {
  const { products, categoryOrder, onPick, onFree, rowExists, categoryOf } = options;
  const floating = useAnchoredPanel<Key>();
  const [opening, setOpening] = useState<{ count: number; field: Element; category?: string }>();

  const { anchor, close, isOpen } = floating;
  const toggleNow = (key: Key, field: Element) => {
    setOpening((last) => ({ count: (last?.count ?? 0) + 1, field, category: categoryOf?.(key) }));
    floating.toggle(key, field);
  };
  const latestToggle = useRef(toggleNow);
  useEffect(() => {
    latestToggle.current = toggleNow;
  });
  const toggle = useCallback((key: Key, field: Element) => latestToggle.current(key, field), []);

  const panel = anchor && opening && rowExists(anchor.key) && (
    <AnchoredPanel panel={floating}>
      <ProductPanel
        key={opening.count}
        products={products}
        categoryOrder={categoryOrder}
        category={opening.category}
        field={opening.field}
        onPick={(product) => {
          close();
          onPick(anchor.key, product);
        }}
        onFree={
          onFree &&
          (() => {
            close();
            onFree(anchor.key);
          })
        }
        onClose={close}
      />
    </AnchoredPanel>
  );
  return { panel, toggle, close, isOpen };
}
