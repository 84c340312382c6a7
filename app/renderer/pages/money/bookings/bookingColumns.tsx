import { formatMoney } from "../../../core/basics/numbers";
import type { Booking } from "../../../core/bookings";
import type { RowActions } from "../../../parts/list/rowActions";
import type { Column } from "../../../ui/table/DataTable";

export interface BookingActions<Item> extends RowActions<Item> {
  /** Every account's name by its id. */
  accountNames: ReadonlyMap<string, string>;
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

/** What is owed has left no account yet, whichever its form was opened with. */
const hasMoved = (booking: Booking) => !("settled" in booking) || booking.settled;

export const accountColumn = (title: string, names: ReadonlyMap<string, string>): Column<Booking> => ({
  title,
  width: 8.5,
  tone: (booking) => (names.has(booking.accountId) && hasMoved(booking) ? undefined : "muted"),
  tip: (booking) => (hasMoved(booking) ? names.get(booking.accountId) : undefined),
  cell: (booking) => (hasMoved(booking) ? (names.get(booking.accountId) ?? "未指定") : "-"),
});
