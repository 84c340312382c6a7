import type { Order } from "../../core/records/order";
import { LoadMoreFooter } from "../../ui/LoadMoreFooter";
import { type Column, DataTable } from "../../ui/table/DataTable";
import { usePagedList } from "../../ui/usePagedList";

interface OwedOrdersProps {
  orders: readonly Order[];
  columns: readonly Column<Order>[];
}

/** The open orders of one customer, under its row. */
export function OwedOrders({ orders, columns }: OwedOrdersProps) {
  const paged = usePagedList(orders);
  return (
    <div className="inset">
      <DataTable oneLine columns={columns} rows={paged.visible} empty={{ text: "" }} />
      <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张单据" />
    </div>
  );
}
