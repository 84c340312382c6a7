/*
 * Draws the price comparison of a package as a table, one row per item and one price column per
 * firm, with a summary line above it. The figures arrive finished from comparePrices; this code
 * only chooses columns, tones and tags. ComparePanel builds the columns from the summary's labels
 * and gives each row an id, then DataTable calls the cell functions.
 */
import { useMemo } from "react";
import { formatFixed, formatPrice } from "../../../../core/basics/numbers";
import type { Money } from "../../../../core/records/common";
import { Tag } from "../../../../ui/Tag";
import { type Column, DataTable } from "../../../../ui/table/DataTable";
import { ListScroll } from "../../../../ui/table/ListScroll";
import { type comparePrices, PRICE_SPREAD_ALERT_PCT, type PriceCompareRow, priceCompareText } from "../priceCompare";

type ComparedRow = PriceCompareRow & { id: string };

interface ComparePanelProps {
  compared: ReturnType<typeof comparePrices>;
}

/** Who asks how much, line by line. */
export function ComparePanel({ compared: { rows, summary } }: ComparePanelProps) {
  // The labels are joined into a string because useMemo compares by identity: a new array with the
  // same letters would rebuild the columns, an equal string does not.
  const letters = summary.labels.join();
  // Splitting an empty string yields one empty entry, which the filter drops; otherwise a package
  // without firms would get a nameless price column.
  const columns = useMemo(() => compareColumns(letters.split(",").filter(Boolean)), [letters]);
  const named = useMemo(() => rows.map((row): ComparedRow => ({ ...row, id: String(row.index) })), [rows]);
  // Serves twice: as the header over the rows, and as the table's message when there are none.
  const text = priceCompareText(summary);
  return (
    <>
      {rows.length > 0 && (
        <header className="bid-compared">
          <p className="ellipsis" title={text}>
            {text}
          </p>
          {summary.abnormalRows > 0 && (
            <Tag tone="warn">
              {summary.abnormalRows} 行价差超过 {PRICE_SPREAD_ALERT_PCT}%
            </Tag>
          )}
          {summary.belowCostRows > 0 && <Tag tone="bad">{summary.belowCostRows} 行低于成本</Tag>}
        </header>
      )}
      <ListScroll shownBy="" columnsWidth={72}>
        <DataTable columns={columns} rows={named} empty={{ text }} />
      </ListScroll>
    </>
  );
}

/**
 * Zero stands for no price here, and the same dash appears for a spread of 0.
 */
const orDash = (price: Money) => (price ? formatPrice(price) : "—");

/**
 * Firms are matched to their prices by position alone, so the letters must come in the same order
 * as each row's cells.
 */
const compareColumns = (letters: readonly string[]): Column<ComparedRow>[] => [
  {
    title: "项目 / 规格",
    tip: ({ name, spec }) => [name, spec].filter(Boolean).join("\n"),
    cell: ({ name, spec }) => (
      <>
        {name}
        {spec && <small>{spec}</small>}
      </>
    ),
  },
  ...letters.map(
    (letter, slot): Column<ComparedRow> => ({
      title: `${letter} 家单价`,
      width: 7,
      kind: "number",
      tone: ({ cells }) => `price-${cells[slot]?.level}`,
      // A row with no cell for this firm is treated like a price of 0 and shows the dash.
      cell: ({ cells }) => orDash(cells[slot]?.unitPrice ?? 0),
    }),
  ),
  { title: "最低", width: 6.5, kind: "number", cell: ({ minPrice }) => orDash(minPrice) },
  { title: "最高", width: 6.5, kind: "number", cell: ({ maxPrice }) => orDash(maxPrice) },
  { title: "差额", width: 6.5, kind: "number", cell: ({ spread }) => orDash(spread) },
  {
    title: "差额%",
    width: 5.5,
    kind: "number",
    cell: ({ spreadPct }) => (spreadPct ? `${formatFixed(spreadPct, 1)}%` : "—"),
  },
  { title: "提示", width: 12, cell: Remark },
];

/**
 * A loss outranks an unusual spread: a row that is both shows only the below-cost tag with the
 * loss per unit.
 */
function Remark({ belowCost, lossPerUnit, abnormal }: ComparedRow) {
  if (belowCost) return <Tag tone="bad">低于成本 {formatPrice(lossPerUnit)}/件</Tag>;
  return abnormal ? <Tag tone="warn">价差异常</Tag> : <span className="muted">—</span>;
}
