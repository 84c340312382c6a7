/*
 * Shows the filters, search and sorting in force as chips, each paired with the function that
 * takes back just that one. Nothing is stored here: the chips are derived from the list state on
 * each render, and a click changes that state. With nothing in force the whole group disappears.
 */
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { ALL_CATEGORIES, PRODUCT_FILTER_COLUMNS, type ProductSort } from "../productList";
import type { ProductList } from "../useProductList";

const FILTER_NAMES = { category: "分类", spec: "规格", unit: "计量单位", status: "状态" } as const;

const SORT_NAMES: Record<ProductSort["key"], string> = {
  code: "编号",
  name: "名称",
  category: "分类",
  price: "显示价格",
  stock: "库存",
};

/** Every filter that is in force, with the way to take it back. */
function filtersOf({ view, change, search, setSearch, filterBy }: ProductList): [string, () => void][] {
  const { category, filters, onlyActive, sort } = view;
  // False in place of the text marks an entry that isn't in force; the last step drops these.
  const chips: [string | false, () => void][] = [
    [category !== ALL_CATEGORIES && `分组：${category}`, () => change({ category: ALL_CATEGORIES })],
    ...PRODUCT_FILTER_COLUMNS.flatMap((column) => {
      // Each value gets its own chip, and removing it sets the column to the remaining ones:
      // without "A4", ["A4", "A3"] becomes ["A3"].
      const values = filters[column] ?? [];
      return values.map((value): [string, () => void] => [
        `${FILTER_NAMES[column]}：${value || "未填"}`,
        () =>
          filterBy(
            column,
            values.filter((each) => each !== value),
          ),
      ]);
    }),
    [onlyActive && "只看启用", () => change({ onlyActive: false })],
    [search.trim() !== "" && `搜索：${search.trim()}`, () => setSearch("")],
    [
      sort !== null && `排序：${SORT_NAMES[sort.key]}${sort.dir === "asc" ? "升序" : "降序"}`,
      () => change({ sort: null }),
    ],
  ];
  return chips.filter((chip): chip is [string, () => void] => chip[0] !== false);
}

/** More than fit into a line or two: the panel of the column shows them all. */
const MOST_CHIPS = 20;

export function ActiveFilters({ list }: { list: ProductList }) {
  // The count after the chips is the total, not the rest: 23 filters give 20 chips and "等 23 项".
  const chips = filtersOf(list);
  if (chips.length === 0) return null;
  return (
    <div className="active-filters" role="group" aria-label="已生效的筛选">
      <span className="muted">已筛选</span>
      {chips.slice(0, MOST_CHIPS).map(([text, remove]) => (
        <button key={text} type="button" className="choice on" title="移除这个筛选" onClick={remove}>
          <span className="ellipsis">{text}</span>
          <Icon name="close" size={12} />
        </button>
      ))}
      {chips.length > MOST_CHIPS && <span className="muted">等 {chips.length} 项</span>}
      <Button kind="link" onClick={list.clearFilters}>
        全部清除
      </Button>
    </div>
  );
}
