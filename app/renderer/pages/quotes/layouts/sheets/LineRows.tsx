import { Fragment, type ReactNode } from "react";
import type { LayoutRow, QuoteLayoutModel } from "../layoutModel";
import { blankRowCount, columnsFor, type LineField, type LineTable, lineCellText, specUnderName } from "../lineTable";

const CELL_CLASSES: Partial<Record<LineField, string>> = { unit: "c", qty: "n", price: "n", amount: "n" };

interface LineRowsProps {
  table: LineTable;
  model: QuoteLayoutModel;
  /** A row over the column heads; it comes again with them on every page. */
  caption?: ReactNode;
}

/** The quote's lines as the layout has them: in order or under the names of their groups, with their pictures. */
export function LineRows({ table, model, caption }: LineRowsProps) {
  const { columns, isGrouped } = table;
  const rowOf = (row: LayoutRow, index: number) => (
    <Line key={row.seq} table={table} row={row} isFirstOfGroup={isGrouped && index === 0} />
  );
  return (
    <table className="lines">
      <colgroup>
        {columnsFor(table, model.rows).map(({ field, width }) => (
          <col key={field} style={{ width: `${width}%` }} />
        ))}
      </colgroup>
      <thead>
        {caption}
        <tr>
          {columns.map(({ field, label }) => (
            <th key={field} className={CELL_CLASSES[field]}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {isGrouped
          ? model.groups.map(({ name, rows }) => (
              <Fragment key={name}>
                <tr className="group">
                  <td colSpan={columns.length}>{name}</td>
                </tr>
                {rows.map(rowOf)}
              </Fragment>
            ))
          : model.rows.map(rowOf)}
        <QuoteBlankRows columns={columns.length} count={blankRowCount(table, model.rows)} />
      </tbody>
    </table>
  );
}

interface LineProps {
  table: LineTable;
  row: LayoutRow;
  isFirstOfGroup?: boolean;
}

function Line({ table, row, isFirstOfGroup }: LineProps) {
  const spec = specUnderName(table, row);
  return (
    <>
      <tr className={[isFirstOfGroup && "with-above", row.shot && "with-shot"].filter(Boolean).join(" ") || undefined}>
        {table.columns.map(({ field }) => (
          <td key={field} className={CELL_CLASSES[field]}>
            {lineCellText(table, field, row)}
            {field === "name" && spec && <small>{spec}</small>}
          </td>
        ))}
      </tr>
      {row.shot && <QuoteFigure row={row} url={row.shot.url} table={table} />}
    </>
  );
}

/** The picture under a line, which no page may part from it. */
const QuoteFigure = ({ row: { item }, url, table }: { row: LayoutRow; url: string; table: LineTable }) => (
  <tr className={`${table.isGrouped ? "quote-shot" : "q-shot"} with-above`}>
    <td />
    <td colSpan={table.columns.length - 1}>
      <figure>
        <img src={url} alt={item.name} />
        <figcaption>{item.name} · 参考示意</figcaption>
      </figure>
    </td>
  </tr>
);

const QuoteBlankRows = ({ columns, count }: { columns: number; count: number }) =>
  Array.from({ length: count }, (_, row) => (
    <tr key={row} className="qp-blank">
      {Array.from({ length: columns }, (_, column) => (
        <td key={column} />
      ))}
    </tr>
  ));
