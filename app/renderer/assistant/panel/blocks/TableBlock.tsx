import { memo } from "react";
import type { AnswerBlock, TableColumn } from "../../../cloud/ai/answerBlocks";
import { Slip } from "../../slips/Slip";
import { BlockNote, renderBlockTitle } from "./BlockTitle";

/** With more rows some of them lie outside the box. */
const ROWS_IN_SIGHT = 6;

/** More of them would hold up the window. */
const MOST_ROWS = 2000;

const alignment = ({ align }: TableColumn) => (align === "right" ? "num" : undefined);

/** Half a figure would pass for a whole one: a name takes more lines before a number or a day is cut. */
const isName = (value: unknown) => typeof value === "string" && !/^[\w-]+$/.test(value);

/** Drawn once, however often the answer around it changes while it comes in. */
export const TableBlock = memo(({ title, columns, rows, note }: AnswerBlock<"table">) => (
  <Slip>
    {renderBlockTitle(title, `${rows.length} 行`)}
    <div className="answer-table">
      <table className="data" data-col-resize="off">
        <thead>
          <tr>
            {columns.map((column, index) => (
              <th key={index} className={alignment(column)}>
                {column.label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.slice(0, MOST_ROWS).map((row, line) => (
            <tr key={line}>
              {columns.map((column, index) => {
                const value = row[column.key] ?? "—";
                const wraps = !alignment(column) && isName(value);
                return (
                  <td
                    key={index}
                    className={alignment(column) ?? (wraps ? "name" : undefined)}
                    title={typeof value === "string" ? value : undefined}
                  >
                    {wraps ? <span>{value}</span> : value}
                  </td>
                );
              })}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
    {rows.length > ROWS_IN_SIGHT && (
      <p className="slip-note">
        {rows.length > MOST_ROWS ? `只列出前 ${MOST_ROWS} 行` : `表格可上下滑动查看全部 ${rows.length} 行`}
      </p>
    )}
    <BlockNote note={note} />
  </Slip>
));
