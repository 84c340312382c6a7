import { roundMoney, toCents } from "../../core/basics/numbers";
import { readAmount } from "../../core/basics/typedAmount";
import { lineAmountCents } from "../items/buildWorkItems";
import type { WorkItem } from "../items/workItem";
import type { WorkItemRow } from "./reviewState";

// Work items and the boxes that they are changed in.

const textOf = (number: number | null) => (number !== null && number > 0 ? String(number) : "");

export function workItemToRow(item: WorkItem): WorkItemRow {
  const { qty, unitPriceCents, amountCents: _, priceNote = "", fileUses, ...kept } = item;
  return {
    ...kept,
    qty: textOf(qty),
    price: unitPriceCents === null ? "" : textOf(roundMoney(unitPriceCents / 100)),
    priceNote,
    fileUses: fileUses.map((use) => ({ ...use })),
    pendingConfirmed: false,
  };
}

/** Null for nothing above 0. */
export function typedQty(typed: string): number | null {
  const { value } = readAmount(typed);
  return value > 0 ? value : null;
}

/** Rounded to cents once, so that every sum made of it is the same. */
export function typedCents(typed: string): number | null {
  const cents = toCents(readAmount(typed).value);
  return cents > 0 ? cents : null;
}

type PricedRow = Pick<WorkItemRow, "qty" | "price" | "priceStatus">;

const priceOf = ({ price, priceStatus }: PricedRow) => (priceStatus === "pending" ? null : typedCents(price));

/** Null without both numbers, or while the price is open. */
export const rowAmountCents = (row: PricedRow) => lineAmountCents(typedQty(row.qty), priceOf(row));

/** In yuan. */
export const rowsTotal = (rows: readonly PricedRow[]) =>
  roundMoney(rows.reduce((sum, row) => sum + (rowAmountCents(row) ?? 0), 0) / 100);

export function rowToWorkItem(row: WorkItemRow): WorkItem {
  const { qty, price: _, priceNote, pendingConfirmed: __, ...kept } = row;
  return {
    ...kept,
    qty: typedQty(qty),
    unitPriceCents: priceOf(row),
    amountCents: rowAmountCents(row),
    ...(priceNote && { priceNote }),
  };
}
