import { createContext, type ReactNode, useContext } from "react";
import { LineBlock } from "../../ui/LineBlock";

/** True while the paper is printed or exported: then every entry is drawn, in sight or not. */
export const WholePaper = createContext(false);

export interface EntryColumn<Item> {
  title: string;
  /** In percent of the paper; the one without shares what is left. */
  width?: number;
  /** `n`: an amount, `c`: in the middle, any other: a class of the page's own. */
  kind?: string;
  cell(item: Item, number: number): ReactNode;
}

interface EntryTableProps<Item> {
  columns: readonly EntryColumn<Item>[];
  entries: readonly Item[];
  /** What stands in place of entries where there are none. */
  none?: string;
  /** The cells of the last row. */
  sum: ReactNode;
}

/** Up to here all entries are drawn at once. */
const FEW_ENTRIES = 150;
const BLOCK_ENTRIES = 50;

/** A table of an account. The export keeps the first entry with the head and the sum with the last one. */
export function EntryTable<Item>({ columns, entries, none, sum }: EntryTableProps<Item>) {
  const isWhole = useContext(WholePaper) || entries.length <= FEW_ENTRIES;
  const blockSize = isWhole ? Math.max(1, entries.length) : BLOCK_ENTRIES;
  const blocks = Array.from({ length: Math.ceil(entries.length / blockSize) }, (_, block) => block * blockSize);
  const drawFrom = (first: number) =>
    entries.slice(first, first + blockSize).map((entry, index) => (
      <tr key={index} className={first + index === 0 ? "with-above" : undefined}>
        {columns.map(({ title, kind, cell }) => (
          <td key={title} className={kind}>
            {cell(entry, first + index + 1)}
          </td>
        ))}
      </tr>
    ));
  const end = (
    <>
      {entries.length === 0 && none && (
        <tr className="none with-above">
          <td colSpan={columns.length}>{none}</td>
        </tr>
      )}
      <tr className="entries-sum with-above">{sum}</tr>
    </>
  );
  return (
    <table className="entries">
      <colgroup>
        {columns.map(({ title, width }) => (
          <col key={title} style={width ? { width: `${width}%` } : undefined} />
        ))}
      </colgroup>
      <thead>
        <tr>
          {columns.map(({ title, kind }) => (
            <th key={title} className={kind}>
              {title}
            </th>
          ))}
        </tr>
      </thead>
      {isWhole ? (
        <tbody>
          {drawFrom(0)}
          {end}
        </tbody>
      ) : (
        <>
          {blocks.map((first) => (
            <LineBlock key={first} rows={Math.min(blockSize, entries.length - first)} isFirstSeen={first === 0}>
              {() => drawFrom(first)}
            </LineBlock>
          ))}
          <tbody>{end}</tbody>
        </>
      )}
    </table>
  );
}
