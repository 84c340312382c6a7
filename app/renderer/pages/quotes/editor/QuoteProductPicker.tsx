import { useMemo, useState } from "react";
import { formatMoney } from "../../../core/numbers";
import type { Product } from "../../../core/records/product";
import { compareZh, sortByPreference, trimmed } from "../../../core/texts";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { Modal } from "../../../ui/Modal";
import { SearchInput } from "../../../ui/SearchInput";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import { usePagedList } from "../../../ui/usePagedList";

const ALL = "全部";

interface QuoteProductPickerProps {
  onAdd: (product: Product) => void;
  onClose: () => void;
}

/** Adds lines from the shop's products, as many as the user likes. */
export function QuoteProductPicker({ onAdd, onClose }: QuoteProductPickerProps) {
  const { products, settings, can } = useApp();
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
  const wanted = search.trim().toLowerCase();
  const found = sorted.filter(
    (product) =>
      (category === ALL || product.category === category) &&
      [product.name, product.code, product.spec].some((text) => trimmed(text).toLowerCase().includes(wanted)),
  );
  const { visible, total, loadMore } = usePagedList(found, `${category}/${wanted}`);

  const add = (product: Product) => {
    onAdd(product);
    setAdded((count) => count + 1);
  };
  const footer = (
    <Button kind="primary" onClick={onClose}>
      完成{added > 0 && `（已带入 ${added} 项）`}
    </Button>
  );
  return (
    <Modal title="从货品库带入报价项目" size="wide" onClose={onClose} footer={footer}>
      <div className="stack">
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
        <div className="table-wrap">
          <DataTable
            columns={columnsOf(can("viewCost"), add)}
            rows={visible}
            empty={{ text: "没有匹配的货品，可先到「货品管理」新增" }}
          />
        </div>
        <LoadMoreFooter shown={visible.length} total={total} onMore={loadMore} unit="项" />
      </div>
    </Modal>
  );
}

const columnsOf = (showsCost: boolean, add: (product: Product) => void): Column<Product>[] => [
  {
    title: "货品名称",
    tip: ({ name, spec }) => [name, spec].filter(Boolean).join("\n"),
    cell: ({ name, spec }) => (
      <>
        {name}
        <small>{spec}</small>
      </>
    ),
  },
  { title: "分类", width: 10, cell: ({ category }) => category },
  { title: "单位", width: 6, cell: ({ unit }) => unit },
  ...(showsCost
    ? [{ title: "成本单价", width: 8, kind: "number", cell: ({ cost }) => formatMoney(cost) } satisfies Column<Product>]
    : []),
  { title: "显示价格", width: 8, kind: "number", cell: ({ price }) => formatMoney(price) },
  {
    title: "操作",
    width: 6,
    kind: "actions",
    cell: (product) => (
      <Button aria-label={`带入 ${product.name}`} onClick={onFirstPress(() => add(product))}>
        带入
      </Button>
    ),
  },
];
