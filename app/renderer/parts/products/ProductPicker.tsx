import { type KeyboardEvent, type ReactNode, useCallback, useMemo, useState } from "react";
import { compareZh, sortByPreference } from "../../core/basics/texts";
import { findProducts } from "../../core/names/recordSearch";
import type { Product } from "../../core/records/product";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { onFirstPress } from "../../ui/firstPress";
import { LoadMoreFooter } from "../../ui/LoadMoreFooter";
import { Modal } from "../../ui/Modal";
import { SearchInput } from "../../ui/SearchInput";
import { type Column, DataTable } from "../../ui/table/DataTable";
import { ListScroll } from "../../ui/table/ListScroll";
import { usePagedList } from "../../ui/usePagedList";
import "./productPicker.css";

const ALL = "全部";

interface ProductPickerProps {
  title: string;
  /** The button that takes a product, such as 添加. */
  addText: string;
  doneText: string;
  columns: readonly Column<Product>[];
  onAdd: (product: Product) => void;
  onClose: () => void;
  /** Another way to end the dialog. */
  otherWay?: ReactNode;
}

/** Adds lines from the shop's products, as many as the user likes. */
export function ProductPicker(props: ProductPickerProps) {
  const { title, addText, doneText, columns, onAdd, onClose, otherWay } = props;
  const { products, settings } = useApp();
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState(ALL);
  const [added, setAdded] = useState(0);

  const categories = useMemo(() => {
    const known = [...new Set(products.map((product) => product.category))].filter(Boolean);
    return [ALL, ...sortByPreference(known, settings.productCategoryOrder)];
  }, [products, settings.productCategoryOrder]);
  const sorted = useMemo(
    () => products.filter(({ active }) => active).sort((a, b) => compareZh(a.code, b.code)),
    [products],
  );
  const found = findProducts(sorted, search).filter((product) => category === ALL || product.category === category);
  const shownBy = `${category}/${search.trim()}`;
  const { visible, total, loadMore } = usePagedList(found, shownBy);

  const add = useCallback(
    (product: Product) => {
      onAdd(product);
      setAdded((count) => count + 1);
    },
    [onAdd],
  );
  /** Enter in the search takes the one product that is left, and the next search takes the place of this one. */
  const addOnlyOne = (event: KeyboardEvent) => {
    const [product, another] = found;
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    if (!(event.target instanceof HTMLInputElement) || !product || another) return;
    event.target.select();
    add(product);
  };

  const shownColumns = useMemo((): Column<Product>[] => {
    const adding: Column<Product> = {
      title: addText,
      width: 6,
      kind: "actions",
      cell: (product) => (
        <Button aria-label={`${addText} ${product.name}`} onClick={onFirstPress(() => add(product))}>
          {addText}
        </Button>
      ),
    };
    return [...columns, adding];
  }, [columns, addText, add]);

  const footer = (
    <>
      {otherWay}
      <Button kind="primary" onClick={onClose}>
        {doneText}
        {added > 0 && `（已${addText} ${added} 项）`}
      </Button>
    </>
  );
  return (
    <Modal title={title} size="wide" onClose={onClose} footer={footer} onKeyDown={addOnlyOne}>
      <div className="product-picker">
        <SearchInput placeholder="搜索货品名称 / 编号 / 规格" value={search} onChange={setSearch} />
        <div className="choices">
          {categories.map((name) => (
            <button
              key={name}
              type="button"
              className={name === category ? "choice active" : "choice"}
              aria-pressed={name === category}
              onClick={() => setCategory(name)}
            >
              {name}
            </button>
          ))}
        </div>
        <ListScroll shownBy={shownBy}>
          <DataTable
            columns={shownColumns}
            rows={visible}
            empty={{ icon: "box", text: "没有匹配的货品，可先到「货品管理」新增" }}
          />
          <LoadMoreFooter shown={visible.length} total={total} onMore={loadMore} unit="项" />
        </ListScroll>
      </div>
    </Modal>
  );
}
