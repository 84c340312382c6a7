/*
 * Lays out a finished estimate as a table and adds nothing up: line amounts, totals and the
 * suggested price come ready from the estimate. The foot depends on what is missing. With gaps it
 * calls the range a subtotal and holds back the suggested price, since the sum does not cover the
 * whole sign yet.
 */
import { formatFixed } from "../../../core/basics/numbers";
import { Tag } from "../../../ui/Tag";
import type { SignEstimate } from "./signEstimate";

/**
 * Rounds for display to whole yuan, so the rows as shown may differ slightly from the total as
 * shown.
 */
const yuan = (amount: number) => `¥${formatFixed(amount, 0)}`;

/** The parts of the sign with their money. */
export const SignEstimateLines = ({ estimate }: { estimate: SignEstimate }) => (
  <table className="data lines stacks ranges" data-col-resize="off">
    <thead>
      <tr>
        <th>项目</th>
        <th className="num">数量</th>
        <th className="num">单价</th>
        <th className="num">金额区间</th>
      </tr>
    </thead>
    <tbody>
      {estimate.lines.map(({ key, name, spec, source, note, qty, unit, price, amountLow, amountHigh }) => (
        <tr key={key}>
          <td title={note}>
            <b>{name}</b> <small>{spec}</small> {source === "market" && <Tag>行情参考</Tag>}
          </td>
          <td className="num">
            {qty} <small>{unit}</small>
          </td>
          <td className="num">{yuan(price)}</td>
          <td className="num">{`${yuan(amountLow)} ~ ${yuan(amountHigh)}`}</td>
        </tr>
      ))}
    </tbody>
    <tfoot>
      <tr>
        <td colSpan={3}>
          {estimate.missing.length > 0 ? (
            "已列项目小计（未补全）"
          ) : (
            <>
              合计区间（建议报 <strong className="num">{yuan(estimate.suggested)}</strong>）
            </>
          )}
        </td>
        <td className="num">{`${yuan(estimate.low)} ~ ${yuan(estimate.high)}`}</td>
      </tr>
    </tfoot>
  </table>
);
