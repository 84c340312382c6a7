import { memo, useMemo } from "react";
import { formatMoney } from "../../../core/numbers";
import type { Order } from "../../../core/records/order";
import type { User } from "../../../core/records/user";
import { optionsOf } from "../../../parts/list/Choice";
import { EmptyState } from "../../../ui/EmptyState";
import { BLOCK_ROWS, LineBlock } from "../../../ui/LineBlock";
import { FilterHeader, SortHeader } from "../../../ui/TableHeaders";
import { OrderRow, type RowAction, type RowRights } from "./OrderRow";
import type { ListTotals, OrderFilters, SortKey } from "./orderFilters";
import type { Expansion } from "./useExpansion";

export type Choices = { customers: readonly string[]; payMethods: readonly string[] };

/** About as many as a window shows. */
const ROWS_IN_SIGHT = 20;

const STATUS_OPTIONS = [
  { value: "all", label: "全部状态" },
  { value: "unpaid", label: "未结清" },
  { value: "partial", label: "部分结清" },
  { value: "paid", label: "已结清" },
  { value: "pending", label: "待审核" },
];

interface HeadProps {
  filters: OrderFilters;
  filter: (change: Partial<OrderFilters>) => void;
  sortBy: (key: SortKey) => void;
  choices: Choices;
  users: readonly User[];
}

const Head = memo(function Head({ filters, filter, sortBy, choices, users }: HeadProps) {
  const { basis, sortKey, direction } = filters;
  const dateLabel = basis === "created" ? "登记时间" : "业务日期";
  const sorting = (key: SortKey) => ({
    direction: sortKey === key ? direction : undefined,
    onSort: () => sortBy(key),
  });
  const { customer } = filters;
  // Thousands of names: drawn anew only when they or the choice change.
  const customerFilter = useMemo(
    () => (
      <FilterHeader
        label="客户单位"
        options={optionsOf("全部客户单位", choices.customers, customer)}
        value={customer}
        onChange={(name) => filter({ customer: name })}
      />
    ),
    [choices, customer, filter],
  );
  return (
    <thead>
      <tr>
        <th>
          <SortHeader label="单据编号" title="按单据编号排序" {...sorting("code")} />
        </th>
        <th>
          <SortHeader label={dateLabel} title={`按${dateLabel}排序`} {...sorting("date")} />
        </th>
        <th>{customerFilter}</th>
        <th>经营项目</th>
        <th>
          <FilterHeader
            label="经手人"
            options={optionsOf("全部经手人", users, filters.operator)}
            value={filters.operator}
            onChange={(operator) => filter({ operator })}
          />
        </th>
        <th className="num">应收</th>
        <th className="num">已结</th>
        <th className="num">未结</th>
        <th>
          <FilterHeader
            label="状态"
            options={STATUS_OPTIONS}
            value={filters.status}
            onChange={(status) => filter({ status })}
          />
        </th>
        <th>
          <FilterHeader
            label="结算方式"
            options={optionsOf("全部方式", choices.payMethods, filters.payMethod)}
            value={filters.payMethod}
            onChange={(payMethod) => filter({ payMethod })}
          />
        </th>
        <th>打印</th>
        <th className="order-actions">操作</th>
        <th>备注</th>
      </tr>
    </thead>
  );
});

interface OrderTableProps extends HeadProps {
  /** The rows that are drawn; the totals are those of the whole list. */
  rows: readonly Order[];
  count: number;
  totals: ListTotals;
  expansion: Expansion;
  rights: RowRights;
  onAction: (action: RowAction, order: Order) => void;
}

export function OrderTable({ rows, count, totals, expansion, rights, onAction, ...head }: OrderTableProps) {
  const { openId, closingId, toggle, endClosing } = expansion;
  const blocks = Array.from({ length: Math.ceil(rows.length / BLOCK_ROWS) }, (_, block) => block * BLOCK_ROWS);
  const drawRow = (order: Order) => (
    <OrderRow
      key={order.id}
      order={order}
      basis={head.filters.basis}
      expanded={openId === order.id ? "open" : closingId === order.id ? "closing" : undefined}
      rights={rights}
      onToggle={toggle}
      onClosed={endClosing}
      onAction={onAction}
    />
  );
  return (
    <>
      <div className="order-list">
        <div className="table-wrap">
          <table className="data">
            <Head {...head} />
            {blocks.map((first) => {
              const block = rows.slice(first, first + BLOCK_ROWS);
              return (
                <LineBlock key={first} rows={block.length} isFirstSeen={first < ROWS_IN_SIGHT}>
                  {() => block.map(drawRow)}
                </LineBlock>
              );
            })}
            {count > 0 && (
              <tfoot>
                <tr>
                  <td colSpan={5}>{`合计（${count} 张）`}</td>
                  <td className="num">{formatMoney(totals.revenue)}</td>
                  <td className="num">{formatMoney(totals.received)}</td>
                  <td className="num">{formatMoney(totals.unpaid)}</td>
                  <td colSpan={5} />
                </tr>
              </tfoot>
            )}
          </table>
        </div>
      </div>
      {count === 0 && <EmptyState icon="order" text="没有符合条件的单据，换个筛选条件试试" />}
    </>
  );
}
