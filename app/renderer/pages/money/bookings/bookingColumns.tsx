import type { Booking } from "../../../core/bookings";
import { formatMoney } from "../../../core/numbers";
import { Button } from "../../../ui/Button";
import type { Column } from "../../../ui/table/DataTable";

export interface RowActions<Item> {
  /** Every account's name by its id. */
  accountNames: ReadonlyMap<string, string>;
  /** Why nothing can be written now; empty when it can. */
  writeBlock: string;
  onEdit: (booking: Item) => void;
  /** Absent for whoever may not delete. */
  onDelete?: (booking: Item) => void;
}

// The columns that both lists have.

export const dateColumn: Column<Booking> = {
  title: "日期",
  width: 8.5,
  cell: ({ date, code }) => (
    <>
      {date}
      <small>{code || "-"}</small>
    </>
  ),
};

export const amountColumn = (tone: "ok" | "bad"): Column<Booking> => ({
  title: "金额",
  width: 8,
  kind: "number",
  tone: () => tone,
  cell: ({ amount }) => formatMoney(amount),
});

export const accountColumn = (title: string, names: ReadonlyMap<string, string>): Column<Booking> => ({
  title,
  width: 8.5,
  tone: ({ accountId }) => (names.has(accountId) ? undefined : "muted"),
  tip: ({ accountId }) => names.get(accountId),
  cell: ({ accountId }) => names.get(accountId) ?? "未指定",
});

export const actionsColumn = <Item extends Booking>({
  writeBlock,
  onEdit,
  onDelete,
}: RowActions<Item>): Column<Item> => ({
  title: "操作",
  width: onDelete ? 7.667 : 5,
  kind: "actions",
  cell: (booking) => (
    <>
      <Button onClick={() => onEdit(booking)}>编辑</Button>
      {onDelete && (
        <Button
          className="remove"
          disabled={writeBlock !== ""}
          title={writeBlock || undefined}
          onClick={() => onDelete(booking)}
        >
          删除
        </Button>
      )}
    </>
  ),
});
