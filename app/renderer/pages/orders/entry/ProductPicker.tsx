import { useMemo, useState } from "react";
import { formatMoney } from "../../../core/numbers";
import type { Product } from "../../../core/records/product";
import { compareZh, sortByPreference } from "../../../core/texts";
import type { CapKey } from "../../../core/vocabulary";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { Modal } from "../../../ui/Modal";
import { SearchInput } from "../../../ui/SearchInput";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { usePagedList } from "../../../ui/usePagedList";

const ALL = "全部";

interface ProductPickerProps {
  onAdd: (product: Product) => void;
  /** The user writes the line by hand instead. */
  onBlankLine: () => void;
  onClose: () => void;
}

/** Adds lines from the shop's products, as many as the user likes. */
export function ProductPicker({ onAdd, onBlankLine, onClose }: ProductPickerProps) {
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
      [product.name, product.code, product.spec].some((text) => text?.toLowerCase().includes(wanted)),
  );
  const shownBy = `${category}/${wanted}`;
  const { visible, total, loadMore } = usePagedList(found, shownBy);

  const columns = useMemo(() => {
    const adding: Column<Product> = {
      title: "添加",
      width: 6,
      kind: "middle",
      cell: (product) => (
        <Button
          small
          aria-label={`添加 ${product.name}`}
          onClick={onFirstPress(() => {
            onAdd(product);
            setAdded((count) => count + 1);
          })}
        >
          添加
        </Button>
      ),
    };
    return [...COLUMNS, adding].filter(({ title }) => {
      const cap = NEEDED_RIGHTS[title];
      return !cap || can(cap);
    });
  }, [can, onAdd]);

  const footer = (
    <>
      <Button onClick={onBlankLine}>手工录入一行</Button>
      <Button kind="primary" onClick={onClose}>
        完成选择{added > 0 && `（已添加 ${added} 项）`}
      </Button>
    </>
  );
  return (
    <Modal title="选择货品 / 经营项目" size="wide" onClose={onClose} footer={footer}>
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
            columns={columns}
            rows={visible}
            empty={{ icon: "box", text: "没有匹配的货品，可先到「货品管理」新增" }}
          />
          <LoadMoreFooter shown={visible.length} total={total} onMore={loadMore} unit="项" />
        </ListScroll>
      </div>
    </Modal>
  );
}

const COLUMNS: readonly Column<Product>[] = [
  { title: "货品编号", width: 8, cell: ({ code }) => code },
  {
    title: "货品名称",
    cell: ({ name, spec }) => (
      <>
        {name}
        {spec && spec !== name && <small>{spec}</small>}
      </>
    ),
    tip: ({ name }) => name,
  },
  { title: "分类", width: 8, cell: ({ category }) => category },
  { title: "计量单位", width: 6, cell: ({ unit }) => unit },
  { title: "成本单价", width: 7, kind: "number", cell: ({ cost }) => formatMoney(cost) },
  { title: "显示价格", width: 7, kind: "number", cell: ({ price }) => formatMoney(price) },
  { title: "员工绩效", width: 7, kind: "number", cell: performanceRule },
];

const NEEDED_RIGHTS: Readonly<Record<string, CapKey | undefined>> = {
  成本单价: "viewCost",
  员工绩效: "viewPerformance",
};

function performanceRule({ perfType, perfValue, unit }: Product): string {
  if (perfType === "rate") return `${perfValue}%`;
  return perfType === "fixed" ? `${perfValue}/${unit}` : "-";
}
