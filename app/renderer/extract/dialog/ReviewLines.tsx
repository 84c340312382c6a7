/*
 * Shows the work items as an editable table, one line each, with a second row beneath for
 * warnings. Cells hold no state of their own: a keystroke becomes a step on the row, sent through
 * `edit` with the row's id, and the new row comes back as a prop. Leaving a cell settles the row.
 * Marks from marksOf and the confidence of the reading show where to look.
 */
import { formatFixed } from "../../core/basics/numbers";
import { AmountInput } from "../../ui/AmountInput";
import { Icon } from "../../ui/icons/Icon";
import { REVIEW_CONFIDENCE_MIN } from "../limits";
import { leavePriceOpen, settleRow, typePrice, typeText } from "../review/editRow";
import { rowAmountCents } from "../review/reviewRows";
import type { WorkItemRow } from "../review/reviewState";
import { marksOf } from "./rowMarks";
import type { Reviewing } from "./useReview";

/** The lines as a sheet: what usually has to be mended, in one row each. */
export const ReviewLines = ({ reviewing }: { reviewing: Reviewing }) => (
  <div className="sheet-box">
    <table className="data sheet review-lines">
      <thead>
        <tr>
          <th className="line-no" aria-label="行号" />
          <th>项目</th>
          <th>规格</th>
          <th className="num">数量</th>
          <th>单位</th>
          <th className="num">单价（元）</th>
          <th className="num">金额</th>
          <th aria-label="待定价" />
        </tr>
      </thead>
      <tbody>
        {reviewing.state.rows.map((row, index) => (
          <Line key={row.id} row={row} index={index} reviewing={reviewing} />
        ))}
      </tbody>
    </table>
  </div>
);

interface LineProps {
  row: WorkItemRow;
  index: number;
  reviewing: Reviewing;
}

function Line({ row, index, reviewing }: LineProps) {
  const { check, state, edit } = reviewing;
  // Binds the row's id, so the cells need to say just what changes. A step gets the row as its
  // argument and should build on that, not on the `row` of this render.
  const change = (step: (row: WorkItemRow) => WorkItemRow) => edit(row.id, step);
  const line = `第 ${index + 1} 行`;
  // Any status but "ok" counts as open and brings up the tick box. Ticking it on a row that is not
  // yet pending first leaves the price open and then confirms that; unticking withdraws the
  // confirmation but keeps the row pending.
  const isOpen = row.priceStatus !== "ok";
  // An open price is tested first in the amount cell, so null shows as a dash just for rows whose
  // price is settled. The amount is in cents: 12345 becomes ¥123.45.
  const amount = rowAmountCents(row);
  const marks = marksOf(row, check);
  // These two flags belong to the whole review, so once both are set the low-confidence mark goes
  // from every line. One of them alone is not enough, as a line's confidence covers quantity and
  // price together.
  const isChecked = state.quantitiesChecked && state.pricesChecked;
  const isDoubted = row.confidence < REVIEW_CONFIDENCE_MIN && !isChecked;
  // Blur events bubble in React, so this one handler serves every cell, also when the focus moves
  // to the next cell of the same row. settleRow is expected to return the same object when there
  // is nothing to settle; the comparison then avoids an edit that changes nothing. Price goes
  // through typePrice rather than a plain copy with a new value, because price and price status
  // belong together.
  return (
    <>
      <tr className={isDoubted ? "doubt" : undefined} onBlur={() => settleRow(row) !== row && change(settleRow)}>
        <td className="line-no" title={isDoubted ? "把握不大，请核对" : undefined}>
          {isDoubted && <Icon name="warn" size={13} />}
          {index + 1}
        </td>
        <td className={marks.name}>
          <TextCell field="name" label={`${line}项目名称`} placeholder="货品名称" row={row} alter={change} />
        </td>
        <td className={marks.spec}>
          <TextCell field="spec" label={`${line}规格`} placeholder="—" row={row} alter={change} />
        </td>
        <td className={`num ${marks.qty}`}>
          <AmountInput
            label={`${line}数量`}
            placeholder="数量"
            allowNegative={false}
            value={row.qty}
            onChange={(qty) => change((current) => ({ ...current, qty }))}
          />
        </td>
        <td>
          <TextCell field="unit" label={`${line}单位`} placeholder="—" row={row} alter={change} />
        </td>
        <td className={`num ${marks.price}`}>
          <AmountInput
            label={`${line}单价`}
            placeholder={isOpen ? "待定价" : "单价"}
            allowNegative={false}
            value={row.price}
            onChange={(price) => change((current) => typePrice(current, price))}
          />
        </td>
        <td className="num auto">{isOpen ? "待定价" : amount === null ? "—" : `¥${formatFixed(amount / 100)}`}</td>
        <td className="name">
          {isOpen && (
            <label className="check">
              <input
                type="checkbox"
                aria-label={`${line}确认待定价`}
                checked={row.priceStatus === "pending" && row.pendingConfirmed}
                onChange={({ target }) => change((current) => confirmOpenPrice(current, target.checked))}
              />
              确认待定价
            </label>
          )}
        </td>
      </tr>
      {row.warnings.length > 0 && (
        <tr className="doubt">
          <td className="line-no" />
          <td className="line-warning" colSpan={7}>
            {row.warnings.join(" ")}
          </td>
        </tr>
      )}
    </>
  );
}

/**
 * Just the three plain text fields of a row are allowed. Quantity and price have their own input,
 * which refuses negative amounts.
 */
interface TextCellProps {
  field: "name" | "spec" | "unit";
  label: string;
  placeholder: string;
  row: WorkItemRow;
  alter: (step: (row: WorkItemRow) => WorkItemRow) => void;
}

/**
 * The title repeats the value, so a text too long for its cell can be read by pointing at it.
 */
const TextCell = ({ field, label, placeholder, row, alter }: TextCellProps) => (
  <input
    className="input"
    aria-label={label}
    placeholder={placeholder}
    title={row[field]}
    value={row[field]}
    onChange={({ target }) => alter((current) => typeText(current, field, target.value))}
  />
);

/** There is no other place here to say that the price may stay open: the tick says it and confirms it. */
const confirmOpenPrice = (row: WorkItemRow, isConfirmed: boolean): WorkItemRow => ({
  ...(row.priceStatus === "pending" ? row : leavePriceOpen(row)),
  pendingConfirmed: isConfirmed,
});
