/*
 * Shows a quote draft as a table with its total and, where given, the offered price and the
 * budget, then hands it to the quote editor on a press. The card computes no amounts and keeps no
 * state: figures come from the draft, and onUse receives that same draft unchanged. Unlike the
 * order card it does not hold the button back for unpriced lines, which simply read 待定价.
 */
import { formatFixed, formatQty } from "../../../core/basics/numbers";
import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Tag } from "../../../ui/Tag";
import { BoldText } from "../../slips/BoldText";
import { Slip } from "../../slips/Slip";
import { DismissButton } from "./BookingFoot";

interface QuoteDraftCardProps {
  draft: QuoteDraft;
  /** Takes it to the quote editor. */
  onUse: (draft: QuoteDraft) => void;
  onDismiss?: () => void;
}

/** A quote put together from a sentence. It is saved by the user, in the editor. */
export function QuoteDraftCard({ draft, onUse, onDismiss }: QuoteDraftCardProps) {
  // An offered price is compared with undefined, so 0 is still shown, whereas a budget of 0 counts
  // as none. Whether the budget is exceeded comes ready-made from the draft and is not worked out
  // here.
  const { items, total, due, budget, overBudget, note } = draft;
  // The expression follows the quantity only if it contains a "*": "2*3" with 2 copies adds 2*3×2,
  // while a plain "6" adds nothing, not even its copies. A price of 0 is shown as a figure only on
  // a free line; otherwise its amount is a dash. The spec is left out when it merely repeats the
  // name.
  return (
    <Slip>
      <table className="data lines" data-col-resize="off">
        <thead>
          <tr>
            <th>货品</th>
            <th className="num">数量</th>
            <th className="num">单价</th>
            <th className="num">小计</th>
          </tr>
        </thead>
        <tbody>
          {items.map(({ name, spec, group, qty, qtyExpr = "", copies = 1, unit, price, amount, isFree }, index) => (
            <tr key={index}>
              <td>
                <b>{name}</b>
                <small>{[spec && spec !== name && ` ${spec}`, group && `\u00a0· ${group}`]}</small>
              </td>
              <td className="num">
                {qty} <small>{unit}</small>
                {qtyExpr.includes("*") && <small>{` ${qtyExpr}${copies > 1 ? `×${copies}` : ""}`}</small>}
              </td>
              <td className="num">{price > 0 || isFree ? formatQty(price) : "待定价"}</td>
              <td className="num">{price > 0 || isFree ? formatFixed(amount) : "-"}</td>
            </tr>
          ))}
        </tbody>
        <tfoot>
          <tr>
            <td colSpan={4}>
              合计 <strong className="num">{formatFixed(total)}</strong>
              {due !== undefined && (
                <>
                  {" · 报 "}
                  <strong className="num">{formatFixed(due)}</strong>
                </>
              )}
              {!!budget && (
                <>
                  {" ／ 预算 "}
                  <b className="num">{formatFixed(budget)}</b>
                </>
              )}
              {overBudget && (
                <>
                  {" "}
                  <Tag tone="warn">超出预算</Tag>
                </>
              )}
            </td>
          </tr>
        </tfoot>
      </table>
      {note && (
        <p className="slip-note">
          <BoldText text={note} />
        </p>
      )}
      <div className="slip-foot">
        <Button kind="primary" icon="plus" onClick={onFirstPress(() => onUse(draft))}>
          带入报价单（我确认后再保存）
        </Button>
        <DismissButton onDismiss={onDismiss} />
      </div>
    </Slip>
  );
}
