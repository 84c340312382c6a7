import { type KeyboardEvent, useEffectEvent, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { formatQty } from "../../core/basics/numbers";
import { matchAnyField } from "../../core/names/searchText";
import type { Product } from "../../core/records/product";
import { currentUiScale } from "../../ui/uiScale";
import { groupProducts } from "./productGroups";
import "./productPanel.css";

/** Height of a product's row; 1rem is 12px times the interface scale. */
const ROW_REM = 2.167;
const PAGE_ROWS = 8;

/** The place of the product that was typed already: the first of all in its place would be another one. */
function findTyped(products: readonly Product[], typed: string): number {
  const named = products.findIndex(({ name }) => name === typed);
  return named < 0 ? products.findIndex(({ name, code }) => matchAnyField(typed, [name, code])) : named;
}

interface ProductPanelProps {
  products: readonly Product[];
  categoryOrder?: readonly string[];
  /** The group to open on; all products when there is none of this name. */
  category?: string;
  /** The field that the panel hangs on: it gets the focus back. */
  field: Element;
  onPick: (product: Product) => void;
  /** None of them is meant. */
  onFree?: () => void;
  onClose: () => void;
}

/** The shop's products by group. The arrow keys move through products and groups, Enter picks. */
export function ProductPanel(props: ProductPanelProps) {
  const { products, categoryOrder, category, field, onPick, onFree, onClose } = props;
  const groups = useMemo(() => groupProducts(products, categoryOrder), [products, categoryOrder]);
  const [typed] = useState(() => field.querySelector("input")?.value.trim() ?? "");
  const [chosen, setChosen] = useState(() => {
    const group = groups.find(({ name }) => name === category);
    // Something else was typed over a product of this group.
    return group && findTyped(group.products, typed) >= 0 ? category : undefined;
  });
  const [scrolled, setScrolled] = useState(0);
  const list = useRef<HTMLDivElement>(null);
  const chips = useRef<HTMLDivElement>(null);
  const id = useId();

  const place = Math.max(
    0,
    groups.findIndex(({ name }) => name === chosen),
  );
  const rows = groups[place]?.products ?? [];
  const [active, setActive] = useState(() => findTyped(rows, typed));

  // A shop may have thousands of products: only the rows in sight are drawn.
  const rowHeight = ROW_REM * 12 * currentUiScale();
  const first = Math.floor(scrolled / rowHeight);
  const inSight = rows.slice(first, first + Math.ceil(window.innerHeight / rowHeight) + 1);

  useLayoutEffect(() => {
    const panel = list.current;
    panel?.focus({ preventScroll: true });
    return () => {
      if (!panel?.contains(document.activeElement)) return;
      const input = field.querySelector("input") ?? field;
      if (input instanceof HTMLElement) input.focus({ preventScroll: true });
    };
  }, [field]);

  useLayoutEffect(() => {
    chips.current?.children[place]?.scrollIntoView({ block: "nearest" });
  }, [place]);

  const choose = (name: string | undefined) => {
    if (name === undefined) return;
    setChosen(name);
    setActive(0);
    list.current?.scrollTo(0, 0);
  };

  const moveTo = (row: number) => {
    const next = Math.max(0, Math.min(row, rows.length - 1));
    setActive(next);
    if (!list.current) return;
    const { scrollTop, clientHeight } = list.current;
    const highest = (next + 1) * rowHeight - clientHeight;
    list.current.scrollTop = Math.max(highest, Math.min(scrollTop, next * rowHeight));
  };

  /** At the top, with those of a like name in sight below it. */
  const showFound = useEffectEvent(() => list.current?.scrollTo(0, active * rowHeight));
  useLayoutEffect(() => {
    showFound();
  }, []);

  const keys: Record<string, () => void> = {
    ArrowDown: () => moveTo(active + 1),
    ArrowUp: () => moveTo(active - 1),
    PageDown: () => moveTo(active + PAGE_ROWS),
    PageUp: () => moveTo(active - PAGE_ROWS),
    Home: () => moveTo(0),
    End: () => moveTo(rows.length - 1),
    ArrowLeft: () => choose(groups[place - 1]?.name),
    ArrowRight: () => choose(groups[place + 1]?.name),
    Enter: () => rows[active] && onPick(rows[active]),
  };
  const pressed = (event: KeyboardEvent) => {
    // The panel gives the focus back before the browser moves it: Tab goes on from the field.
    if (event.key === "Tab") return onClose();
    const act = keys[event.key];
    if (!act) return;
    event.preventDefault();
    act();
  };

  return (
    <>
      <div ref={chips} className="product-groups">
        {groups.map(({ name, products }, index) => (
          <button
            key={name}
            type="button"
            className={index === place ? "choice active" : "choice"}
            aria-pressed={index === place}
            tabIndex={-1}
            onClick={() => choose(name)}
          >
            {name}
            <span className="num">{products.length}</span>
          </button>
        ))}
        {onFree && (
          <button type="button" className="choice on" tabIndex={-1} onClick={onFree}>
            手工录入
          </button>
        )}
      </div>
      <div className="product-row product-head" aria-hidden="true">
        <span>编号</span>
        <span>货品名称</span>
        <span>单位</span>
        <span className="num">单价</span>
      </div>
      <div
        ref={list}
        className="product-rows"
        role="listbox"
        aria-label="货品"
        aria-activedescendant={rows[active] && `${id}${active}`}
        tabIndex={0}
        onKeyDown={pressed}
        onScroll={(event) => setScrolled(event.currentTarget.scrollTop)}
      >
        {rows.length === 0 && <p className="muted">这个分组下还没有货品，可先去「货品管理」补充或直接手工输入。</p>}
        <div style={{ height: `${rows.length * ROW_REM}rem`, paddingTop: `${first * ROW_REM}rem` }}>
          {inSight.map((product, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys for all of its rows.
            <div
              key={product.id}
              id={`${id}${first + index}`}
              className={first + index === active ? "product-row active" : "product-row"}
              role="option"
              aria-selected={first + index === active}
              tabIndex={-1}
              style={{ height: `${ROW_REM}rem` }}
              onClick={() => onPick(product)}
            >
              <span className="ellipsis">{product.code}</span>
              <span className="ellipsis" title={product.name}>
                {product.name}
              </span>
              <span className="ellipsis">{product.unit}</span>
              <span className="num">{formatQty(product.price)}</span>
            </div>
          ))}
        </div>
      </div>
    </>
  );
}
