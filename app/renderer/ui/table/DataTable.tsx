import { memo, type ReactNode, useMemo } from "react";
import { EmptyState } from "../EmptyState";
import type { IconName } from "../icons/Icon";
import { BLOCK_ROWS, LineBlock } from "../LineBlock";
import "./dataTable.css";

export interface Column<Item> {
  /** Also the name under which a dragged width is remembered. */
  title: string;
  /** What stands in the head in place of the title: a `SortHeader`, a `FilterHeader`. */
  head?: ReactNode;
  /** In rem; the columns without one share the rest. */
  width?: number;
  /** Numbers stand at the right, in figures of one width. */
  align?: "right" | "center";
  /** Of the cells, not of the head. */
  className?: string;
  /** Two children of which the second is a `small` make a row of two lines. */
  cell(item: Item): ReactNode;
  /** The whole text of a cell that may be cut. */
  tip?(item: Item): string | undefined;
  /** What the row of totals says here. */
  total?: ReactNode;
  /** The buttons of a row: they stay in sight while the columns slide. */
  isActions?: true;
}

interface DataTableProps<Item> {
  /** Remembered by the page (`useMemo`): with new columns every row is drawn anew. */
  columns: readonly Column<Item>[];
  rows: readonly Item[];
  empty: { icon?: IconName; text: string; action?: ReactNode };
  /** Over the columns before the first total: "合计（28 张）". */
  totalLabel?: string;
  /** Rows of a single line stand closer. */
  oneLine?: boolean;
  className?: string;
  rowClass?(item: Item): string | undefined;
  /** Opens the record of a row, or shows its details. Presses on buttons in the row are their own. */
  onOpen?(item: Item): void;
  /** The row that shows its details, and those. */
  openId?: string;
  details?(item: Item): ReactNode;
}

/** About as many as a window shows. */
const ROWS_IN_SIGHT = 20;

/** A table of records as a list of columns. Rows far out of sight are not drawn. */
export function DataTable<Item extends { id: string }>(props: DataTableProps<Item>) {
  const { columns, rows, empty, totalLabel, oneLine, className, openId, details, onOpen, rowClass } = props;
  const blocks = Array.from({ length: Math.ceil(rows.length / BLOCK_ROWS) }, (_, block) => block * BLOCK_ROWS);
  const classes = ["data", "records", oneLine && "one-line", className].filter(Boolean).join(" ");
  // Set once: from then on the widths belong to whoever drags them.
  const head = useMemo(
    () =>
      columns.map(({ title, head: own, width, align, isActions }) => (
        <th key={title} className={headClass(align, isActions)} style={width ? { width: `${width}rem` } : undefined}>
          {own ?? title}
        </th>
      )),
    [columns],
  );

  return (
    <>
      <table className={classes}>
        <thead>
          <tr>{head}</tr>
        </thead>
        {blocks.map((first) => {
          const block = rows.slice(first, first + BLOCK_ROWS);
          return (
            <LineBlock key={first} rows={block.length} isFirstSeen={first < ROWS_IN_SIGHT}>
              {() =>
                block.map((item) => (
                  <Row
                    key={item.id}
                    item={item}
                    columns={columns as readonly Column<never>[]}
                    className={rowClass?.(item)}
                    onOpen={onOpen as ((item: unknown) => void) | undefined}
                    isOpen={details && item.id === openId}
                    details={item.id === openId ? details?.(item) : undefined}
                  />
                ))
              }
            </LineBlock>
          );
        })}
        {rows.length > 0 && totalLabel !== undefined && <Totals columns={columns} label={totalLabel} />}
      </table>
      {rows.length === 0 && (
        <>
          <EmptyState icon={empty.icon} text={empty.text} />
          {empty.action && <div className="empty-action">{empty.action}</div>}
        </>
      )}
    </>
  );
}

const headClass = (align?: "right" | "center", isActions?: true) =>
  (isActions && "row-actions") || (align === "right" ? "num" : align === "center" ? "mid" : undefined);

interface RowProps {
  item: unknown;
  columns: readonly Column<never>[];
  className?: string;
  onOpen?(item: unknown): void;
  isOpen?: boolean;
  details?: ReactNode;
}

const Row = memo(function Row({ item, columns, className, onOpen, isOpen, details }: RowProps) {
  const press = (target: EventTarget, root: Element) =>
    target instanceof Element && target.closest("button, a, input, select, label, .row-actions") && root !== target;
  return (
    <>
      <tr
        className={className}
        tabIndex={onOpen && 0}
        aria-expanded={isOpen}
        onClick={onOpen && (({ target, currentTarget }) => press(target, currentTarget) || onOpen(item))}
        onKeyDown={
          onOpen &&
          ((event) => {
            if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
            event.preventDefault();
            onOpen(item);
          })
        }
      >
        {columns.map(({ title, align, className: own, cell, tip, isActions }) => (
          <td
            key={title}
            className={[headClass(align, isActions), own].filter(Boolean).join(" ") || undefined}
            title={tip?.(item as never)}
          >
            {isActions ? <div>{cell(item as never)}</div> : cell(item as never)}
          </td>
        ))}
      </tr>
      {details && (
        <tr className="details">
          <td colSpan={columns.length}>{details}</td>
        </tr>
      )}
    </>
  );
});

/** The sums of all records, drawn or not. */
function Totals<Item>({ columns, label }: { columns: readonly Column<Item>[]; label: string }) {
  const first = columns.findIndex(({ total }) => total !== undefined);
  const labelled = first < 0 ? columns.length : Math.max(first, 1);
  return (
    <tfoot>
      <tr>
        <td colSpan={labelled}>{label}</td>
        {columns.slice(labelled).map(({ title, align, total, isActions }) => (
          <td key={title} className={headClass(align, isActions)}>
            {total}
          </td>
        ))}
      </tr>
    </tfoot>
  );
}
