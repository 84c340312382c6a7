import { useMemo, useState } from "react";
import { formatMoney } from "../../../core/numbers";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { EmptyState } from "../../EmptyState";
import { Figure } from "../../Figure";
import { LoadMoreFooter } from "../../LoadMoreFooter";
import { orderPayTag } from "../../orderPayTag";
import { SearchInput } from "../../SearchInput";
import { SegmentedControl } from "../../SegmentedControl";
import { OwnerContext, SensitiveValue } from "../../SensitiveValue";
import { StatusTabs } from "../../StatusTabs";
import { countByTab, makeAllTab, type StatusTab } from "../../statusTabs";
import { FilterHeader, SortHeader } from "../../TableHeaders";
import { usePagedList } from "../../usePagedList";

export const title = "列表页";

const NAMES = ["北京图文广告有限公司", "散客", "启明小学", "晨光设计", "城南装饰工程"];
const TASKS = ["年度画册设计与印刷", "名片 10 盒", "期末试卷", "展架写真喷绘", "工程蓝图晒图"];

const orders = Array.from({ length: 250 }, (_, index) => {
  const totalAmount = 36.5 + ((index * 7919) % 4000) / 2;
  const receivedAmount = [totalAmount, 0, totalAmount / 2][index % 3] ?? 0;
  return {
    code: `GD26123${String(index + 1).padStart(5, "0")}`,
    customerName: NAMES[index % NAMES.length] ?? "",
    taskName: TASKS[index % TASKS.length],
    operatorName: index % 4 ? "林晓" : "周店长",
    totalAmount,
    receivedAmount,
    unpaidAmount: totalAmount - receivedAmount,
    refunds: [],
  };
});
type SampleOrder = (typeof orders)[number];

const TABS: StatusTab<SampleOrder>[] = [
  { ...makeAllTab("全部单据") },
  { key: "unpaid", label: "未结清", match: (order) => order.unpaidAmount > 0 },
  { key: "paid", label: "已结清", match: (order) => order.unpaidAmount === 0 },
  { key: "pending", label: "待审核", match: () => false },
];

const PERIODS = [
  { value: "today", label: "今天" },
  { value: "month", label: "本月" },
  { value: "all", label: "全部" },
];

const OPERATORS = ["全部经手人", "林晓", "周店长"].map((label, index) => ({ value: index ? label : "all", label }));

const sumOf = (list: readonly SampleOrder[], value: (order: SampleOrder) => number) =>
  formatMoney(list.reduce((total, order) => total + value(order), 0));

export function Section() {
  const [tab, setTab] = useState("all");
  const [search, setSearch] = useState("");
  const [period, setPeriod] = useState("month");
  const [operator, setOperator] = useState("all");
  const [direction, setDirection] = useState<"asc" | "desc">("asc");

  const counts = countByTab(orders, TABS);
  const list = useMemo(() => {
    const match = TABS.find(({ key }) => key === tab)?.match ?? (() => true);
    const found = orders.filter(
      (order) =>
        match(order) &&
        (operator === "all" || order.operatorName === operator) &&
        `${order.code}${order.customerName}`.includes(search.trim()),
    );
    return direction === "asc" ? found : found.reverse();
  }, [tab, operator, search, direction]);
  const paged = usePagedList(list, [tab, operator, search, direction].join("|"));

  return (
    <OwnerContext value={true}>
      <div className="page">
        <div className="figures">
          <Figure
            label="营业额（应收）"
            value={sumOf(list, (order) => order.totalAmount)}
            hint="2026-12-01 ~ 2026-12-31"
          />
          <Figure
            label="已结金额"
            value={sumOf(list, (order) => order.receivedAmount)}
            hint={`共 ${list.length} 张单据`}
          />
          <Figure label="未结金额" tone="bad" value={sumOf(list, (order) => order.unpaidAmount)} hint="挂账待收" />
          <Figure label="毛利估算" value={<SensitiveValue value={38_420.5} />} hint="绩效合计 1,204.00" />
        </div>
        <Card>
          <StatusTabs
            ariaLabel="单据状态筛选"
            tabs={TABS.map((each) => ({ ...each, count: counts[each.key] }))}
            value={tab}
            onChange={setTab}
          />
          <div className="tool-bar">
            <SegmentedControl value={period} options={PERIODS} onChange={setPeriod} />
            <SearchInput value={search} onChange={setSearch} placeholder="搜索单号 / 客户 / 项目 / 货品" />
            <select className="input" aria-label="筛选结算方式">
              <option>全部结算方式</option>
            </select>
            <div className="tool-bar-end">
              <Button icon="excel">一键导出 Excel</Button>
              <Button kind="primary" icon="plus">
                新开一单
              </Button>
            </div>
          </div>
          {list.length === 0 ? (
            <EmptyState icon="order" text="没有符合条件的单据，换个筛选条件试试" />
          ) : (
            <div className="table-wrap">
              <table className="data">
                <thead>
                  <tr>
                    <th>
                      <SortHeader
                        label="单据编号"
                        title="按单据编号排序"
                        direction={direction}
                        onSort={() => setDirection(direction === "asc" ? "desc" : "asc")}
                      />
                    </th>
                    <th>客户单位</th>
                    <th>
                      <FilterHeader label="经手人" options={OPERATORS} value={operator} onChange={setOperator} />
                    </th>
                    <th className="num">应收</th>
                    <th className="num">未结</th>
                    <th>状态</th>
                    <th>操作</th>
                  </tr>
                </thead>
                <tbody>
                  {paged.visible.map((order) => {
                    const payTag = orderPayTag(order);
                    return (
                      <tr key={order.code}>
                        <td>{order.code}</td>
                        <td>
                          {order.customerName}
                          <small>{order.taskName}</small>
                        </td>
                        <td>{order.operatorName}</td>
                        <td className="num">{formatMoney(order.totalAmount)}</td>
                        <td className={order.unpaidAmount > 0 ? "num bad" : "num muted"}>
                          {formatMoney(order.unpaidAmount)}
                        </td>
                        <td>
                          <span className={`tag ${payTag.cls}`}>{payTag.text}</span>
                        </td>
                        <td>
                          <div className="row">
                            <Button small>预览</Button>
                            <Button small>修改</Button>
                            {order.unpaidAmount > 0 && (
                              <Button small kind="success">
                                收款
                              </Button>
                            )}
                          </div>
                        </td>
                      </tr>
                    );
                  })}
                </tbody>
                <tfoot>
                  <tr>
                    <td colSpan={3}>{`合计（${list.length} 张）`}</td>
                    <td className="num">{sumOf(list, (order) => order.totalAmount)}</td>
                    <td className="num">{sumOf(list, (order) => order.unpaidAmount)}</td>
                    <td colSpan={2} />
                  </tr>
                </tfoot>
              </table>
            </div>
          )}
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张单据" />
        </Card>
      </div>
    </OwnerContext>
  );
}
