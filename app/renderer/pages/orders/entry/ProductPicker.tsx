import { useMemo, useState } from "react";
import { formatMoney } from "../../../core/numbers";
import type { Product } from "../../../core/records/product";
import { compareZh, sortByPreference } from "../../../core/texts";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { EmptyState } from "../../../ui/EmptyState";
import { onFirstPress } from "../../../ui/firstPress";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { Modal } from "../../../ui/Modal";
import { SearchInput } from "../../../ui/SearchInput";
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
  const { visible, total, loadMore } = usePagedList(found, `${category}/${wanted}`);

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
      <div className="stack">
        <SearchInput placeholder="搜索货品名称 / 编号 / 规格" value={search} onChange={setSearch} />
        <div className="row">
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
        {total === 0 ? (
          <EmptyState text="没有匹配的货品，可先到「货品管理」新增" />
        ) : (
          <div className="table-wrap">
            <table className="data">
              <thead>
                <tr>
                  <th>货品编号</th>
                  <th>货品名称</th>
                  <th>分类</th>
                  <th>计量单位</th>
                  {can("viewCost") && <th className="num">成本单价</th>}
                  <th className="num">显示价格</th>
                  {can("viewPerformance") && <th className="num">员工绩效</th>}
                  <th>添加</th>
                </tr>
              </thead>
              <tbody>
                {visible.map((product) => (
                  <tr key={product.id}>
                    <td>{product.code}</td>
                    <td>
                      {product.name}
                      {product.spec && <small>{product.spec}</small>}
                    </td>
                    <td>{product.category}</td>
                    <td>{product.unit}</td>
                    {can("viewCost") && <td className="num">{formatMoney(product.cost)}</td>}
                    <td className="num">{formatMoney(product.price)}</td>
                    {can("viewPerformance") && <td className="num">{performanceRule(product)}</td>}
                    <td>
                      <Button
                        small
                        aria-label={`添加 ${product.name}`}
                        onClick={onFirstPress(() => {
                          onAdd(product);
                          setAdded(added + 1);
                        })}
                      >
                        添加
                      </Button>
                    </td>
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        )}
        <LoadMoreFooter shown={visible.length} total={total} onMore={loadMore} unit="项" />
      </div>
    </Modal>
  );
}

function performanceRule({ perfType, perfValue, unit }: Product): string {
  if (perfType === "rate") return `${perfValue}%`;
  return perfType === "fixed" ? `${perfValue}/${unit}` : "-";
}
