/*
 * Lists what a drawing order is made of, first the sheet sizes and then the folding that goes with
 * them. Both kinds of row end in `PriceCells`, which turns cents into text or says that the price
 * is still open. Amounts come ready from the bill, and nothing is added up or multiplied here.
 */
import { formatFixed, formatMoney } from "../../core/basics/numbers";
import { Tag } from "../../ui/Tag";
import type { DrawingBill } from "../drawing/drawingBill";
import type { FoldRow, SheetGroup, SheetPriceRow } from "../drawing/sheetTypes";

/**
 * Takes whole cents and hands on yuan: 1250 becomes 12.5 before it is formatted.
 */
export const yuan = (cents: number) => `¥${formatMoney(cents / 100)}`;

function pagesText({ firstPage, pages }: SheetGroup): string {
  // A first page of zero or less stands for an unknown place, and then no range is worked out from
  // it.
  if (firstPage <= 0) return "第 ? 页";
  // The range includes both ends, hence the minus one: 4 pages from page 3 on are 3–6.
  return pages > 1 ? `第 ${firstPage}–${firstPage + pages - 1} 页` : `第 ${firstPage} 页`;
}

interface SheetTableProps {
  bill: DrawingBill;
  /** With the pages, and with where the price is from. */
  showsPages: boolean;
}

/** "图幅清单": a line for each size of sheet, then one for each that is folded. */
export function SheetTable({ bill: { rows, foldRows, services }, showsPages }: SheetTableProps) {
  // Above one, the quantity is followed by how it came about: 3 pages in 2 copies add (3×2).
  const { copies } = services;
  return (
    <table className="data one-line drawings" aria-label="图幅清单">
      <thead>
        <tr>
          <th>图幅</th>
          <th>实际尺寸</th>
          <th className="num">张数</th>
          <th className="num">单价</th>
          <th className="num">金额</th>
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => {
          const { sheet, basis, priceNote } = row;
          return (
            <tr key={sheet.key}>
              <td>
                <b>{sheet.label}</b> {sheet.extended && <Tag tone="info">加长</Tag>} {sheet.custom && <Tag>非标</Tag>}
              </td>
              <td>
                {`${sheet.shortMm}×${sheet.longMm}mm`}
                {showsPages && (
                  <span className="muted">{` ${pagesText(sheet)} · 单价 ${priceNote} · ${formatFixed(sheet.areaSqm)}㎡`}</span>
                )}
              </td>
              <td className="num">
                {row.qty}
                {copies > 1 && <span className="muted">{` (${sheet.pages}×${copies})`}</span>}
              </td>
              <PriceCells row={row} byArea={basis === "area"} />
            </tr>
          );
        })}
        {foldRows.map((row) => (
          <tr key={row.key}>
            <td>
              <Tag>加工</Tag> {row.label}
            </td>
            <td className="muted">
              {`跟 ${row.sheet.label} 走`}
              {showsPages && ` ${pagesText(row.sheet)} · 单价 ${row.priceNote}`}
            </td>
            <td className="num">{row.qty}</td>
            <PriceCells row={row} />
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * Only null means an open price, so a price of 0 is printed as an amount. Either branch gives
 * exactly two cells, to stay under the last two heads. Fold rows leave `byArea` out and so never
 * carry the tag for prices by area.
 */
const PriceCells = ({ row, byArea }: { row: SheetPriceRow | FoldRow; byArea?: boolean }) =>
  row.unitPriceCents === null ? (
    <>
      <td className="num doubt">待定价</td>
      <td className="num">—</td>
    </>
  ) : (
    <>
      <td className="num">
        {byArea && <Tag>按㎡</Tag>} {yuan(row.unitPriceCents)}
      </td>
      <td className="num">{yuan(row.amountCents)}</td>
    </>
  );
