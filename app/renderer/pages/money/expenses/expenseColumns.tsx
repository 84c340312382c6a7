/*
 * Defines the columns of the expense table, mixing those shared by all bookings with its own for
 * category, payee, payment state and remark.
 */
import type { Expense } from "../../../core/records/money";
import { actionsColumn } from "../../../parts/list/rowActions";
import { Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";
import { accountColumn, amountColumn, type BookingActions, dateColumn } from "../bookings/bookingColumns";

export const expenseColumns = (actions: BookingActions<Expense>): Column<Expense>[] => [
  dateColumn,
  { title: "费用类别", width: 6.5, cell: ({ category }) => category },
  amountColumn("bad"),
  { title: "收款方", cell: ({ payee }) => payee },
  accountColumn("付款账户", actions.accountNames),
  {
    title: "付款状态",
    width: 6.5,
    // Unpaid rows get the warning tone, paid ones a quiet tag.
    cell: ({ settled }) => (settled ? <Tag quiet>已付款</Tag> : <Tag tone="warn">挂账未付</Tag>),
  },
  {
    title: "备注",
    // The tip repeats the remark alone, without the invoice number.
    tip: ({ remark }) => remark,
    // The dash stands for an empty remark even when an invoice number follows.
    cell: ({ remark, invoiceNo }) => (
      <>
        {remark || "-"}
        {invoiceNo && <small>发票号 {invoiceNo}</small>}
      </>
    ),
  },
  actionsColumn(actions, (expense) => expense),
];
