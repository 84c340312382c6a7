import { useMemo, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { countByTab, makeAllTab, type StatusTab } from "../../countedTabs";
import { Figure, Figures } from "../../Figure";
import { LoadMoreFooter } from "../../LoadMoreFooter";
import { PageTip } from "../../PageTip";
import { SearchInput } from "../../SearchInput";
import { SegmentedControl } from "../../SegmentedControl";
import { OwnerContext, SensitiveValue } from "../../SensitiveValue";
import { SlideHint } from "../../SlideHint";
import { StatusTabs } from "../../StatusTabs";
import { FilterHeader, SortHeader } from "../../TableHeaders";
import { Tag } from "../../Tag";
import { type Column, DataTable } from "../../table/DataTable";
import { ListScroll } from "../../table/ListScroll";
import { useExpansion } from "../../table/useExpansion";
import { usePagedList } from "../../usePagedList";

export const title = "列表页";

const NAMES = ["北京图文广告有限公司", "散客", "启明小学", "晨光设计", "城南装饰工程"];
const TASKS = ["年度画册设计与印刷", "名片 10 盒", "期末试卷", "展架写真喷绘", "工程蓝图晒图"];

const orders = Array.from({ length: 250 }, (_, index) => {
  const totalAmount = 36.5 + ((index * 7919) % 4000) / 2;
  const receivedAmount = [totalAmount, 0, totalAmount / 2][index % 3] ?? 0;
  return {
    id: String(index),
    code: `GD26123${String(index + 1).padStart(5, "0")}`,
    customerName: NAMES[index % NAMES.length] ?? "",
    taskName: TASKS[index % TASKS.length],
    operatorName: index % 4 ? "林晓" : "周店长",
    totalAmount,
    receivedAmount,
    unpaidAmount: totalAmount - receivedAmount,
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

/** A list page: sums in one strip, then a card with tabs, filters, rows and their total. Only the rows scroll. */
export function Section() {
  const [tab, setTab] = useState("all");
  const [search, setSearch] = useState("");
  const [period, setPeriod] = useState("month");
  const [operator, setOperator] = useState("all");
  const [direction, setDirection] = useState<"asc" | "desc">("asc");
  const expansion = useExpansion();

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
  const shownBy = [tab, operator, search, direction].join("|");
  const paged = usePagedList(list, shownBy);
  const heads = {
    单据编号: (
      <SortHeader
        label="单据编号"
        title="按单据编号排序"
        direction={direction}
        onSort={() => setDirection(direction === "asc" ? "desc" : "asc")}
      />
    ),
    经手人: <FilterHeader label="经手人" options={OPERATORS} value={operator} onChange={setOperator} />,
  };
  const sums = { 应收: sumOf(list, (order) => order.totalAmount), 未结: sumOf(list, (order) => order.unpaidAmount) };

  return (
    <OwnerContext value={true}>
      <div className="frame-body">
        <div className="page fill">
          <Figures>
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
          </Figures>
          <Card list>
            <div className="list-head">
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
                <SlideHint />
              </div>
              <div className="tool-bar-end">
                <Button icon="excel">一键导出 Excel</Button>
                <Button kind="primary" icon="plus">
                  新开一单
                </Button>
              </div>
            </div>
            <ListScroll shownBy={shownBy} columnsWidth={68}>
              <DataTable
                columns={COLUMNS}
                heads={heads}
                rows={paged.visible}
                totals={{ label: `合计（${list.length} 张）`, sums }}
                empty={{ icon: "order", text: "没有符合条件的单据，换个筛选条件试试" }}
                expansion={expansion}
                details={OrderLines}
              />
              <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张单据" />
            </ListScroll>
          </Card>
          <PageTip text="提示：单击任意一行可展开明细，要打印请点该行的「预览」。" />
        </div>
      </div>
    </OwnerContext>
  );
}

const CustomerCell = ({ customerName, taskName }: SampleOrder) => (
  <>
    {customerName}
    <small>{taskName}</small>
  </>
);

/** Only the exception is a filled tag. */
function StateCell({ receivedAmount, unpaidAmount }: SampleOrder) {
  if (unpaidAmount === 0) {
    return (
      <Tag quiet tone="ok">
        已结清
      </Tag>
    );
  }
  return receivedAmount > 0 ? <Tag tone="warn">部分结清</Tag> : <Tag tone="bad">未结清</Tag>;
}

/** Each button keeps its place, also where its neighbour is missing. */
const RowButtons = ({ unpaidAmount }: SampleOrder) => (
  <>
    <Button>预览</Button>
    <Button>修改</Button>
    {unpaidAmount > 0 && <Button kind="success">收款</Button>}
    <Button className="end">更多</Button>
  </>
);

const COLUMNS: readonly Column<SampleOrder>[] = [
  { title: "单据编号", width: 10, cell: ({ code }) => code },
  { title: "客户单位", tip: ({ customerName }) => customerName, cell: (order) => <CustomerCell {...order} /> },
  { title: "经手人", width: 7, cell: ({ operatorName }) => operatorName },
  { title: "应收", width: 8, kind: "number", cell: ({ totalAmount }) => formatMoney(totalAmount) },
  {
    title: "未结",
    width: 8,
    kind: "number",
    tone: ({ unpaidAmount }) => (unpaidAmount > 0 ? "bad" : "muted"),
    cell: ({ unpaidAmount }) => formatMoney(unpaidAmount),
  },
  { title: "状态", width: 8, cell: (order) => <StateCell {...order} /> },
  { title: "毛利", width: 7, cell: ({ totalAmount }) => <SensitiveValue value={totalAmount / 3} /> },
  { title: "操作", width: 14, kind: "actions", cell: (order) => <RowButtons {...order} /> },
];

const OrderLines = ({ taskName, totalAmount }: SampleOrder) => (
  <div>
    <table className="data one-line" data-col-resize="off">
      <thead>
        <tr>
          <th>经营项目</th>
          <th className="num">数量</th>
          <th className="num">金额小计</th>
        </tr>
      </thead>
      <tbody>
        <tr>
          <td>{taskName}</td>
          <td className="num">1.00</td>
          <td className="num">{formatMoney(totalAmount)}</td>
        </tr>
      </tbody>
    </table>
  </div>
);
