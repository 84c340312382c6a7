/*
 * Lays out the rows as a table with one price column for each firm, their totals below, and a
 * button for another row. It keeps no state: rows and firms come from the form, typing goes
 * through `edit` to each PriceLine, and adding or previewing is left to the caller. The caller
 * also owns `sheet`, which it uses to move to a line.
 */
import type { RefObject } from "react";
import { formatMoney } from "../../../../core/basics/numbers";
import { slotLetter } from "../../../../core/bids/bidSubjects";
import type { Money } from "../../../../core/records/common";
import { Button } from "../../../../ui/Button";
import { onFirstPress } from "../../../../ui/firstPress";
import { LineBlocks } from "../../../../ui/LineBlock";
import { Tag } from "../../../../ui/Tag";
import { slotName } from "../slotQuote";
import { PriceLine } from "./PriceLine";
import { describeTotals, type EditForm, type PackageForm } from "./packageForm";

interface PriceSheetProps {
  form: PackageForm;
  /**
   * Handed on to the lines as it is. Wrapped in a new function on each draw, it would make every
   * PriceLine draw again.
   */
  edit: EditForm;
  /** What each firm comes to. */
  totals: readonly Money[];
  /** What the lines scroll in. */
  sheet: RefObject<HTMLDivElement | null>;
  onMore: () => void;
  /**
   * Gets the id that the slot holds, whether or not there is such a quote; the caller has to look
   * it up.
   */
  onPreview: (quoteId: string) => void;
}

/** The lines, typed once, with each firm's own prices beside one another. */
export function PriceSheet({ form: { draft, rows }, edit, totals, sheet, onMore, onPreview }: PriceSheetProps) {
  // The order of the slots is the order of the columns. Header, `prices` of each row and `totals`
  // are all read by this index, so a different order in one of them would put a sum under the
  // wrong firm.
  const { quotes: slots } = draft;
  // Four columns stand before the firms, which is the `colSpan` of the totals row, and one for
  // removing stands after them: three firms make 4 + 3 + 1 = 8. A new column has to be counted
  // there too. Rows are keyed by `row.key`, so the inputs stay with their row when one above goes;
  // the rows below it are drawn again only for their new number. The preview buttons are kept out
  // of the tab order, which leaves Tab to the cells.
  return (
    <div className="table-wrap sheet-scroll" ref={sheet}>
      <table className="data sheet" data-col-resize="off">
        <thead>
          <tr>
            <th className="line-no">#</th>
            <th>项目 / 规格</th>
            <th className="bid-unit">单位</th>
            <th className="num bid-qty">数量</th>
            {slots.map((slot, index) => (
              <th key={slot.subjectId} className="bid-firm" title={slotName(slot)}>
                <div>
                  <Tag tone="info">{slotLetter(index)}</Tag>
                  <span className="ellipsis">{slotName(slot)}</span>
                  <Button
                    kind="link"
                    tabIndex={-1}
                    aria-label={`预览 ${slotLetter(index)}`}
                    onClick={() => onPreview(slot.quoteId)}
                  >
                    预览
                  </Button>
                </div>
              </th>
            ))}
            <th className="line-no" aria-label="操作" />
          </tr>
        </thead>
        <LineBlocks lines={rows}>
          {(row, index) => <PriceLine key={row.key} row={row} number={index + 1} edit={edit} />}
        </LineBlocks>
        <tfoot>
          <tr>
            <td colSpan={4}>合计</td>
            {slots.map(({ subjectId }, index) => (
              <td key={subjectId} className="num">
                {formatMoney(totals[index])}
              </td>
            ))}
            <td />
          </tr>
        </tfoot>
      </table>
      <footer className="sheet-foot">
        <Button small kind="ghost" icon="plus" onClick={onFirstPress(onMore)}>
          加一行
        </Button>
        <span className="muted ellipsis">明细录一遍，三家单价分列改</span>
        <span className="spacer" />
        <span className="muted">{describeTotals(totals)}</span>
      </footer>
    </div>
  );
}
