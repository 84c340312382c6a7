/*
 * Gives the column fitting two tables to work on: one whose rows, order and columns change at a
 * click, and a fixed one with many short columns. The orders are not stored but worked out from
 * their row numbers at each render, so the same number gives the same order again. Sorting
 * therefore only turns the row numbers round.
 */
import { useState } from "react";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { FilterHeader, SortHeader } from "../../TableHeaders";
import { useColumnAutoFit } from "../../table/useColumnAutoFit";

export const title = "表格列宽";

/**
 * Names from two to ten characters long, so that one column holds both short and long contents.
 */
const CUSTOMERS = ["北京图文广告有限公司", "启明小学", "散客", "晨光建筑设计院"];
const TASKS = ["年度画册设计与印刷", "期末试卷", "A4 彩色打印", "施工蓝图晒图、装订并送到工地项目部"];
/**
 * Index 0 counts as false, so the first entry gets the value "all" and the others their own name:
 * index 2 gives "启明小学" as value and label.
 */
const FILTERS = ["全部客户单位", ...CUSTOMERS].map((label, index) => ({ value: index ? label : "all", label }));

/**
 * Row 5 gives code GD2612000006, the second customer, the second task and 39595 / 100 = 395.95.
 * The remainder is taken in hundredths, which keeps amounts below 5000.00: row 64 gives 506816,
 * leaves 6816 and shows 68.16. Codes start at 1 and differ from row to row, as the table uses them
 * for its React keys.
 */
const orderAt = (row: number) => ({
  code: `GD2612${String(row + 1).padStart(6, "0")}`,
  customer: CUSTOMERS[row % CUSTOMERS.length],
  task: TASKS[row % TASKS.length],
  amount: ((row * 7919) % 500000) / 100,
});

/** Fitted, dragged and remembered columns; the hook belongs to the root screen and is here in its place. */
export function Section() {
  useColumnAutoFit();
  // The buttons set 0, 6 or 300: a table with a header alone, a short one and a long one.
  const [rows, setRows] = useState(6);
  const [direction, setDirection] = useState<"asc" | "desc">("asc");
  // "all" is the value that FILTERS gives its first entry, so the header has a matching option
  // from the start.
  const [customer, setCustomer] = useState("all");
  // Read by the header and by each body row. Both must follow it, or the cells behind it would
  // stand under the wrong headings.
  const [hasOperator, setHasOperator] = useState(false);
  // Descending counts back from the last row: with 6 rows the first one shown is row 5, code
  // GD2612000006. With 0 rows the list is empty in both directions.
  const orders = Array.from({ length: rows }, (_, row) => orderAt(direction === "asc" ? row : rows - 1 - row));

  return (
    <>
      <Card>
        <div className="tool-bar">
          <Button small onClick={() => setHasOperator(!hasOperator)}>
            {hasOperator ? "隐藏经手人" : "显示经手人"}
          </Button>
          {[0, 6, 300].map((count) => (
            <Button key={count} small onClick={() => setRows(count)}>{`${count} 行`}</Button>
          ))}
        </div>
        <div className="table-wrap">
          <table className="data" aria-label="单据">
            <thead>
              <tr>
                <th>
                  <SortHeader
                    label="单据编号"
                    direction={direction}
                    onSort={() => setDirection(direction === "asc" ? "desc" : "asc")}
                  />
                </th>
                <th>
                  <FilterHeader label="客户单位" options={FILTERS} value={customer} onChange={setCustomer} />
                </th>
                <th>项目名称</th>
                {hasOperator && <th>经手人</th>}
                <th className="num">金额（元）</th>
                <th>操作</th>
              </tr>
            </thead>
            <tbody>
              {orders.map((order) => (
                <tr key={order.code}>
                  <td>{order.code}</td>
                  <td>{order.customer}</td>
                  <td>{order.task}</td>
                  {hasOperator && <td>林晓</td>}
                  <td className="num">{order.amount.toFixed(2)}</td>
                  <td>
                    <Button small>详情</Button>
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      </Card>

      <Card>
        <div className="table-wrap">
          <table className="data" data-col-default="order" aria-label="明细">
            <thead>
              <tr>
                <th>#</th>
                <th>经营项目</th>
                <th>单位</th>
                <th>份数</th>
                <th>计量明细</th>
                <th>
                  数量<span className="auto-badge">自动</span>
                </th>
                <th>实价</th>
                <th>配图</th>
                <th>
                  金额小计<span className="auto-badge">自动</span>
                </th>
                <th aria-label="删除" />
              </tr>
            </thead>
            <tbody>
              <tr>
                <td>1</td>
                <td>雪弗板</td>
                <td>平方米</td>
                <td>1</td>
                <td>0.4*0.4</td>
                <td>0.16</td>
                <td>240</td>
                <td />
                <td>38.40</td>
                <td />
              </tr>
            </tbody>
          </table>
        </div>
      </Card>
    </>
  );
}
