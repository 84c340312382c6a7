import { useMemo } from "react";
import type { Product } from "../../../core/records/product";
import { useApp } from "../../../state/useApp";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { SortHeader } from "../../../ui/TableHeaders";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { useAnchoredPanel } from "../../../ui/useAnchoredPanel";
import {
  type FilterColumn,
  isFilterColumn,
  isSortKey,
  nextSort,
  PRODUCT_COLUMNS,
  type ProductColumn,
  visibleColumns,
} from "../productList";
import type { ProductList } from "../useProductList";
import { ColumnFilterPopover, FILTER_PANEL_SHAPE, FilterButton } from "./ColumnFilterPopover";
import { productColumns, type RowAction } from "./productColumns";

/** In rem, what a product's name needs. */
const LEAST_NAME = 15;

const titleOf = (column: ProductColumn) => PRODUCT_COLUMNS.find(({ key }) => key === column)?.title ?? "";

interface ProductTableProps {
  list: ProductList;
  onAction: (action: RowAction, product: Product) => void;
}

export function ProductTable({ list, onAction }: ProductTableProps) {
  const { products, can, writeBlockReason } = useApp();
  const { view, change, paged } = list;
  const { sort, filters } = view;
  const panel = useAnchoredPanel<FilterColumn>(FILTER_PANEL_SHAPE);

  const mayDelete = can("deleteRecords");
  const shown = visibleColumns(view, can);
  const shownKeys = shown.map(({ key }) => key).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the columns are the same as long as their keys are.
  const allColumns = useMemo(
    () => productColumns(shown, { mayDelete, writeBlock: writeBlockReason }, onAction),
    [shownKeys, mayDelete, writeBlockReason, onAction],
  );
  const columns = useColumnsInSight(allColumns);

  const heads = Object.fromEntries(
    shown.map(({ key, title }) => [
      title,
      <span key={key} className="column-head">
        {isSortKey(key) ? (
          <SortHeader
            label={title}
            title={`按${title}排序：升序 → 降序 → 恢复默认`}
            direction={sort?.key === key ? sort.dir : undefined}
            arrows
            onSort={() => change({ sort: nextSort(sort, key) })}
          />
        ) : (
          title
        )}
        {isFilterColumn(key) && (
          <FilterButton
            label={title}
            chosen={filters[key]?.length ?? 0}
            isOpen={panel.isOpen(key)}
            onToggle={(button) => panel.toggle(key, button)}
          />
        )}
      </span>,
    ]),
  );
  const filtered = panel.anchor?.key;

  return (
    <ListScroll shownBy={list.shownBy} columnsWidth={widthOf(columns, LEAST_NAME)}>
      <DataTable
        oneLine
        columns={columns}
        heads={heads}
        rows={paged.visible}
        rowClass={({ active }) => (active ? undefined : "off")}
        empty={{
          text:
            products.length > 0
              ? "没有符合当前筛选的货品，清掉部分条件试试"
              : "还没有货品，点击「新增货品」开始建立价目表",
        }}
      />
      <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="个货品" />
      {filtered && (
        <ColumnFilterPopover
          key={filtered}
          panel={panel}
          label={titleOf(filtered)}
          options={list.optionsFor(filtered)}
          selected={filters[filtered] ?? []}
          onChange={(values) => list.filterBy(filtered, values)}
        />
      )}
    </ListScroll>
  );
}
