import { type ReactNode, useCallback, useMemo } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { shownSums } from "../../../core/figureRights";
import type { Order } from "../../../core/records/order";
import { ALL, optionsOf } from "../../../parts/list/Choice";
import { OtherDays } from "../../../parts/list/OtherDays";
import { useApp } from "../../../state/useApp";
import { FilterHeader, SortHeader } from "../../../ui/TableHeaders";
import { useColumnsInSight, useIsSpare } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import type { Expansion } from "../../../ui/table/useExpansion";
import { OrderDetails } from "./OrderDetails";
import { DATE_TITLES, type OnRowAction, orderColumns } from "./orderColumns";
import type { SortKey } from "./orderFilters";
import type { OrderRights } from "./orderRights";
import type { OrderList } from "./useOrderList";

const STATUS_OPTIONS = [
  { value: "all", label: "全部状态" },
  { value: "unpaid", label: "未结清" },
  { value: "partial", label: "部分结清" },
  { value: "paid", label: "已结清" },
  { value: "pending", label: "待审核" },
];

/** The heads that sort or filter, by the title of their column. */
function useHeads({ filters, filter, sortBy, choices, colleagues }: OrderList) {
  const { basis, sortKey, direction, customer, operator, payMethod, status } = filters;
  // Thousands of names: drawn anew only when they change, or when one is chosen that is not among them.
  const unlisted = choices.customers.includes(customer) ? ALL : customer;
  const customers = useMemo(() => optionsOf("全部客户单位", choices.customers, unlisted), [choices, unlisted]);
  const sorting = (label: string, key: SortKey): [string, ReactNode] => [
    label,
    <SortHeader
      key={label}
      label={label}
      title={`按${label}排序`}
      direction={sortKey === key ? direction : undefined}
      onSort={() => sortBy(key)}
    />,
  ];
  return {
    ...Object.fromEntries([sorting("单据编号", "code"), sorting(DATE_TITLES[basis], "date")]),
    客户单位: (
      <FilterHeader
        label="客户单位"
        options={customers}
        value={customer}
        onChange={(name) => filter({ customer: name })}
      />
    ),
    经手人: (
      <FilterHeader
        label="经手人"
        options={optionsOf("全部经手人", colleagues, operator)}
        value={operator}
        onChange={(id) => filter({ operator: id })}
      />
    ),
    状态: (
      <FilterHeader
        label="状态"
        options={STATUS_OPTIONS}
        value={status}
        onChange={(next) => filter({ status: next })}
      />
    ),
    结算方式: (
      <FilterHeader
        label="结算方式"
        options={optionsOf("全部方式", choices.payMethods, payMethod)}
        value={payMethod}
        onChange={(method) => filter({ payMethod: method })}
      />
    ),
  };
}

interface OrderTableProps {
  list: OrderList;
  /** The rows that are drawn; the totals are those of the whole list. */
  rows: readonly Order[];
  expansion: Expansion;
  rights: OrderRights;
  onAction: OnRowAction;
  /** What a shop without any order can begin with. */
  firstSteps?: ReactNode;
}

export function OrderTable({ list, rows, expansion, rights, onAction, firstSteps }: OrderTableProps) {
  const { filters, filter, totals, shown, onOtherDays } = list;
  const { basis } = filters;
  const { showsPerformance } = rights;
  const [notes, work] = [useIsSpare("usual"), useIsSpare("narrow")];
  const columns = useColumnsInSight(
    useMemo(() => orderColumns(basis, rights, { notes, work }, onAction), [basis, rights, notes, work, onAction]),
  );
  const details = useCallback(
    (order: Order) => <OrderDetails order={order} showsPerformance={showsPerformance} />,
    [showsPerformance],
  );
  const { can } = useApp();
  const told = shownSums(can);
  const sums = {
    应收: told.revenue && formatMoney(totals.due),
    已结: told.received && formatMoney(totals.received),
    未结: told.unpaid && formatMoney(totals.unpaid),
  };
  return (
    <DataTable
      columns={columns}
      heads={useHeads(list)}
      rows={rows}
      totals={{ label: `合计（${shown.length} 张）`, sums }}
      empty={{
        icon: "order",
        text: firstSteps ? "还没有单据，开出的每一单都会列在这里" : "没有符合条件的单据，换个筛选条件试试",
        action: firstSteps || <OtherDays count={onOtherDays} unit="张单据" filter={filter} />,
      }}
      expansion={expansion}
      details={details}
    />
  );
}
