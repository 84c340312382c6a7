/*
 * Draws the lines of an order as a table with the total in its foot, for cards that differ only in
 * their leading columns. The caller's columns are joined with the two price columns, and that one
 * list makes both the head and every row, so the two cannot get out of step. hasPrice decides what
 * the price cells show and has a say in how the total is named.
 */
import type { ReactNode } from "react";
import { formatFixed, formatQty } from "../../../core/basics/numbers";
import { isUnsaid, type OrderDraft, type OrderDraftItem } from "../../../extract/drafts/orderDraft";

export interface LineColumn {
  /**
   * Serves as the React key too, so it must differ from the other labels in the table, 单价 and 小计
   * included.
   */
  label: string;
  /** Figures stand at the right. */
  isText?: true;
  cell: (line: OrderDraftItem) => ReactNode;
}

export const Counted = ({ qty, unit }: Pick<OrderDraftItem, "qty" | "unit">) => (
  <>
    {formatQty(qty)} <small>{unit}</small>
  </>
);

/**
 * A price of 0 counts only on a line marked as free. Otherwise the line is still open and shows
 * 待定价, with a dash for its amount.
 */
const hasPrice = ({ price, isFree }: OrderDraftItem) => price > 0 || isFree === true;

const PRICE_COLUMNS: readonly LineColumn[] = [
  {
    label: "单价",
    cell: (line) => (hasPrice(line) ? formatQty(line.price) : <span className="open">待定价</span>),
  },
  { label: "小计", cell: (line) => (hasPrice(line) ? formatFixed(line.amount) : "-") },
];

interface OrderLinesProps {
  draft: Pick<OrderDraft, "items" | "total" | "priceGaps" | "missing">;
  /** What stands before price and amount: four columns. */
  columns: readonly LineColumn[];
  /** Behind the total. */
  children?: ReactNode;
}

/** The lines of an order and what they come to; each takes two rows where it is narrow. */
export function OrderLines({ draft: { items, total, missing, priceGaps = [] }, columns, children }: OrderLinesProps) {
  const all = [...columns, ...PRICE_COLUMNS];
  // One price gap, even a skipped one, or one unpriced line makes the total partial, and it is
  // called 已定价合计. If all is priced, it reads 暂算 while some detail is unsaid and 合计 otherwise.
  const isComplete = priceGaps.length === 0 && items.every(hasPrice);
  return (
    <table className="data lines stacks" data-col-resize="off">
      <thead>
        <tr>
          {all.map(({ label, isText }) => (
            <th key={label} className={isText ? undefined : "num"}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {items.map((line, index) => (
          <tr key={index}>
            {all.map(({ label, isText, cell }) => (
              <td key={label} className={isText ? undefined : "num"}>
                {cell(line)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
      <tfoot>
        <tr>
          <td colSpan={all.length}>
            {!isComplete ? "已定价合计 " : missing.some(isUnsaid) ? "暂算 " : "合计 "}
            <strong className="num">{formatFixed(total)}</strong>
            {children}
          </td>
        </tr>
      </tfoot>
    </table>
  );
}
