/*
 * Shows one customer's orders as an inset table, a page at a time. The columns are first reduced
 * to those in sight; their width, reckoned with a least width for the work, then goes to the
 * styles as the custom property --columns, so both come from the same selection.
 */
import type { CSSProperties } from "react";
import type { Order } from "../../core/records/order";
import { LoadMoreFooter } from "../../ui/LoadMoreFooter";
import { useColumnsInSight, widthOf } from "../../ui/table/columnsInSight";
import { type Column, DataTable } from "../../ui/table/DataTable";
import { usePagedList } from "../../ui/usePagedList";

interface OwedOrdersProps {
  orders: readonly Order[];
  columns: readonly Column<Order>[];
}

/** In rem, what the work of an order needs. */
const LEAST_WORK = 7;

/** The open orders of one customer, under its row. */
export function OwedOrders({ orders, columns: all }: OwedOrdersProps) {
  const paged = usePagedList(orders);
  const columns = useColumnsInSight(all);
  return (
    <div className="inset" style={{ "--columns": `${widthOf(columns, LEAST_WORK)}rem` } as CSSProperties}>
      <DataTable oneLine columns={columns} rows={paged.visible} empty={{ text: "" }} />
      <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张单据" />
    </div>
  );
}
