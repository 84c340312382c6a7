import { type MouseEvent, memo, type ReactNode, useDeferredValue, useState } from "react";
import { EmptyState } from "../EmptyState";
import type { IconName } from "../icons/Icon";
import { LineBlock } from "../LineBlock";
import type { SpareIn } from "./columnsInSight";
import "./dataTable.css";
import { keyRows } from "./rowKeys";
import { type DetailsState, SlidingDetails } from "./SlidingDetails";
import type { Expansion } from "./useExpansion";

export interface Column<Item> {
  /** Also the name under which a dragged width is remembered. */
  title: string;
  /** In rem; the columns without one share the rest. */
  width?: number;
  /** Numbers stand at the right, in figures of one width. The buttons of a row stay in sight while the columns slide. */
  kind?: "number" | "actions";
  /** Left out in such a window, since the opened row or a filter shows it as well: see `useColumnsInSight`. */
  spareIn?: SpareIn;
  /** What the row shows: a text, or a text and a `small` under it. */
  cell(item: Item): ReactNode;
  /** The whole text of a cell that may be cut, where it shows more than a text. */
  tip?(item: Item): string | undefined;
  /** A further class of the cell, where its colour says something. */
  tone?(item: Item): string | undefined;
}

interface DataTableProps<Item> {
  /** Made once or remembered: with new columns every row is drawn anew. */
  columns: readonly Column<Item>[];
  rows: readonly Item[];
  empty: { icon?: IconName; text: string; action?: ReactNode };
  /** What stands in a head in place of its title, by title: a `SortHeader`, a `FilterHeader`. */
  heads?: Readonly<Record<string, ReactNode>>;
  /** The sums of all records, drawn or not: "合计（28 张）", and the amounts by title. */
  totals?: { label: string; sums: Readonly<Record<string, ReactNode>> };
  /** Rows of a single line stand closer. */
  oneLine?: boolean;
  className?: string;
  rowClass?(item: Item): string | undefined;
  /** What a press on a row does, other than on its buttons; remembered, as `columns`. */
  onOpen?(item: Item): void;
  /** The same on a double press, where a single one only marks the row. */
  onDoubleOpen?(item: Item): void;
  /** Rows that show more of themselves in their place; then a press opens and shuts them. */
  expansion?: Expansion;
  details?(item: Item): ReactNode;
}

/** Rows that come and go together: few, so that little more is drawn than is in sight. */
const BLOCK_ROWS = 6;
/** About as many as the smallest usual window shows. */
const ROWS_IN_SIGHT = 12;
const SINGLE_LINES_IN_SIGHT = 18;

const CELL_CLASSES = { number: "num", actions: "row-actions" } as const;
const classOf = ({ kind }: Pick<Column<never>, "kind">) => kind && CELL_CLASSES[kind];

/** In rem, the room that a sum takes: one of eight figures is wider than the usual amounts of its column. */
export const roomFor = (sum: ReactNode) => (typeof sum === "string" ? 0.575 * sum.length + 0.7 : 0);

/** A table of records as a list of columns. Rows far out of sight are not drawn. */
export function DataTable<Item extends { id: string }>(props: DataTableProps<Item>) {
  const {
    columns,
    rows,
    empty,
    heads,
    totals,
    oneLine,
    className,
    rowClass,
    onOpen,
    onDoubleOpen,
    expansion,
    details,
  } = props;
  const inSight = oneLine ? SINGLE_LINES_IN_SIGHT : ROWS_IN_SIGHT;
  // After another filter the rows in sight are drawn first.
  const following = useDeferredValue(rows);
  const blocks = Array.from({ length: Math.ceil(rows.length / BLOCK_ROWS) }, (_, block) => block * BLOCK_ROWS);
  const stateOf = ({ id }: Item): DetailsState | undefined => {
    if (id === expansion?.openId) return expansion.isSliding ? "opening" : "open";
    return id === expansion?.closingId ? "closing" : undefined;
  };

  const drawRow = (item: Item, key: number | undefined) => {
    const state = stateOf(item);
    return (
      <Row
        key={key}
        item={item}
        columns={columns as readonly Column<never>[]}
        className={rowClass?.(item)}
        onOpen={(onOpen ?? onDoubleOpen) as ((item: unknown) => void) | undefined}
        opensOnDouble={onDoubleOpen !== undefined}
        toggle={expansion?.toggle}
        state={state}
        details={state && details?.(item)}
        endClosing={expansion?.endClosing}
      />
    );
  };

  return (
    <>
      <table className={["data", "records", oneLine && "one-line", className].filter(Boolean).join(" ")}>
        <thead>
          <tr>
            {columns.map((column) => {
              const width = column.width && Math.max(column.width, roomFor(totals?.sums[column.title]));
              return (
                <th
                  key={column.title}
                  className={width ? classOf(column) : "free"}
                  style={width ? { width: `${width}rem` } : undefined}
                  // Whoever widens another column must not lose the buttons, nor the end of an amount.
                  data-col-min={column.kind && width}
                >
                  {heads?.[column.title] ?? column.title}
                </th>
              );
            })}
          </tr>
        </thead>
        {blocks.map((first) => {
          // The height of the rows to come: without it all blocks would stand near, and all be drawn.
          const height = Math.min(BLOCK_ROWS, rows.length - first);
          const block = (first < inSight ? rows : following).slice(first, first + height);
          // A list that begins at its top again must not be empty there, and one with an open row keeps its height.
          const isKept = first < inSight || block.some(({ id }) => id === expansion?.openId);
          return (
            <LineBlock key={first} rows={height} isFirstSeen={first < inSight} isKept={isKept}>
              {() => <Rows items={block}>{drawRow}</Rows>}
            </LineBlock>
          );
        })}
        {totals && rows.length > 0 && <Totals columns={columns} {...totals} />}
      </table>
      {rows.length === 0 && <EmptyState {...empty} />}
    </>
  );
}

interface RowsProps<Item> {
  items: readonly Item[];
  children: (item: Item, key: number | undefined) => ReactNode;
}

function Rows<Item extends { id: string }>({ items, children }: RowsProps<Item>) {
  const [drawn, setDrawn] = useState(() => keyRows(items));
  const keyed = keyRows(items, drawn);
  if (keyed !== drawn) setDrawn(keyed);
  return items.map((item, place) => children(item, keyed.keys[place]));
}

interface RowProps extends Partial<Pick<Expansion, "toggle" | "endClosing">> {
  item: unknown;
  columns: readonly Column<never>[];
  className?: string;
  onOpen?(item: unknown): void;
  opensOnDouble?: boolean;
  state?: DetailsState;
  details?: ReactNode;
}

/** What is pressed for itself and opens no row. */
const OWN_PRESSES = "button, a, input, select, label, .row-actions";

const Row = memo(function Row(props: RowProps) {
  const { item, columns, className, onOpen, opensOnDouble, toggle, state, details, endClosing } = props;
  const record = item as never;
  const { id } = item as { id: string };
  const open = onOpen ? () => onOpen(item) : toggle && (() => toggle(id));
  const press =
    open &&
    (({ target }: MouseEvent) => {
      // Whoever marks a number to copy it does not want the row to open. A double press marks a word by itself.
      const isMarking = !opensOnDouble && getSelection()?.toString();
      if (isMarking || (target as Element).closest(OWN_PRESSES)) return;
      if (opensOnDouble) getSelection()?.removeAllRanges();
      open();
    });
  return (
    <>
      <tr
        className={className}
        tabIndex={open && 0}
        aria-expanded={toggle && (state === "opening" || state === "open")}
        onClick={opensOnDouble ? undefined : press}
        onDoubleClick={opensOnDouble ? press : undefined}
        onKeyDown={
          open &&
          ((event) => {
            if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
            event.preventDefault();
            open();
          })
        }
      >
        {columns.map((column) => {
          const content = column.cell(record);
          return (
            <td
              key={column.title}
              className={[classOf(column), column.tone?.(record)].filter(Boolean).join(" ") || undefined}
              title={column.tip?.(record) ?? (typeof content === "string" && !column.kind ? content : undefined)}
            >
              {/* The record's own buttons: whoever has just used one must not find the focus on the next record's. */}
              {column.kind === "actions" ? <div key={id}>{content}</div> : content}
            </td>
          );
        })}
      </tr>
      {state && endClosing && (
        <SlidingDetails key={id} columns={columns.length} state={state} onClosed={() => endClosing(id)}>
          {details}
        </SlidingDetails>
      )}
    </>
  );
});

interface TotalsProps<Item> {
  columns: readonly Column<Item>[];
  label: string;
  sums: Readonly<Record<string, ReactNode>>;
}

function Totals<Item>({ columns, label, sums }: TotalsProps<Item>) {
  const labelled = columns.findIndex(({ title }) => title in sums);
  return (
    <tfoot>
      <tr>
        <td colSpan={labelled}>{label}</td>
        {columns.slice(labelled).map((column) => (
          <td key={column.title} className={classOf(column)}>
            {sums[column.title]}
          </td>
        ))}
      </tr>
    </tfoot>
  );
}
