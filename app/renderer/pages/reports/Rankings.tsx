import { type ReactNode, useMemo, useState } from "react";
import { formatCount, formatMoney, roundQty } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import { isUnpaid } from "../../core/orderMath";
import type { Money } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { type OperatorTotal, tellPerfPaidBack, totalsByCategory } from "../../core/statistics";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { useApp } from "../../state/useApp";
import { Card } from "../../ui/Card";
import { HorizontalBarChart } from "../../ui/charts/HorizontalBarChart";
import type { IconName } from "../../ui/icons/Icon";
import { SegmentedControl } from "../../ui/SegmentedControl";
import { type Column, DataTable } from "../../ui/table/DataTable";
import { ListScroll } from "../../ui/table/ListScroll";
import {
  type CustomerOrder,
  type CustomerTotal,
  type ProductTotal,
  type Ranked,
  topOf,
  totalsByCustomer,
  totalsByProduct,
  withFullNames,
} from "./periodFigures";

interface RankingProps<Item> {
  title: string;
  note?: string;
  actions?: ReactNode;
  columns: readonly Column<Item>[];
  rows: readonly Item[];
  /** Some cells have a second line. */
  hasNotes?: boolean;
  empty: { icon?: IconName; text: string };
}

const Ranking = <Item extends { id: string }>({ columns, rows, hasNotes, empty, ...card }: RankingProps<Item>) => (
  <Card list {...card}>
    <ListScroll shownBy="">
      <DataTable oneLine={!hasNotes} columns={columns} rows={rows} empty={empty} />
    </ListScroll>
  </Card>
);

const rankColumn: Column<Ranked<unknown>> = {
  title: "排名",
  width: 5,
  cell: ({ rank }) => <span className={rank === 1 ? "rank first" : "rank"}>{rank}</span>,
};

const amountColumn = (title: string, width: number): Column<{ amount: Money }> => ({
  title,
  width,
  kind: "number",
  cell: ({ amount }) => formatMoney(amount),
});

const staffColumns = (showsRevenue: boolean): Column<Ranked<OperatorTotal>>[] => [
  rankColumn,
  { title: "员工", cell: ({ name }) => name || "-" },
  { title: "单据数", width: 7, kind: "number", cell: ({ orders }) => orders },
  ...(showsRevenue ? [amountColumn("营业额", 10)] : []),
  {
    title: "绩效金额",
    width: 9,
    kind: "number",
    tone: () => "warn",
    cell: ({ perf, perfBack }) => (
      <>
        <b>{formatMoney(perf)}</b>
        {tellPerfPaidBack(perfBack) && <small>{tellPerfPaidBack(perfBack)}</small>}
      </>
    ),
  },
];

const productColumns = (showsRevenue: boolean): Column<ProductTotal>[] => [
  { title: "货品名称", tip: ({ id }) => id, cell: ({ id }) => id || "（未命名）" },
  { title: "数量", width: 11, kind: "number", cell: ({ qty, unit }) => `${formatMoney(qty)} ${unit ?? ""}` },
  ...(showsRevenue ? [amountColumn("金额", 9)] : []),
];

const MONEY_COLUMNS: Column<CustomerTotal>[] = [
  amountColumn("应收", 8),
  { title: "已收（净）", width: 8, kind: "number", cell: ({ received }) => formatMoney(received) },
];

const DEBT_COLUMN: Column<CustomerTotal> = {
  title: "欠款",
  width: 8,
  kind: "number",
  tone: ({ unpaid }) => (unpaid > MONEY_EPSILON ? "bad" : "muted"),
  cell: ({ unpaid }) => formatMoney(unpaid),
};

const customerColumns = (revenue: boolean, unpaid: boolean): Column<Ranked<CustomerTotal>>[] => [
  rankColumn,
  { title: "客户", tip: ({ name }) => name, cell: ({ name }) => name },
  { title: "单数", width: 5, kind: "number", cell: ({ orders }) => orders },
  ...(revenue ? MONEY_COLUMNS : []),
  ...(revenue && unpaid ? [DEBT_COLUMN] : []),
];

const CUSTOMER_ORDERS = [
  { value: "amount", label: "按消费" },
  { value: "unpaid", label: "按欠款" },
] as const satisfies { value: CustomerOrder; label: string }[];

const MOST_CATEGORIES = 8;

interface RankingsProps {
  /** Those of the period. */
  orders: readonly Order[];
  /** What customers owed before the ledger began, under a day of the period. */
  openings: readonly Order[];
  staff: readonly OperatorTotal[];
}

/** Who and what brought the turnover of a period. */
export function Rankings({ orders, openings, staff }: RankingsProps) {
  const { can } = useApp();
  const { revenue: showsRevenue, performance: showsPerformance } = shownSums(can);
  const categories = useMemo(() => totalsByCategory(orders).slice(0, MOST_CATEGORIES), [orders]);
  // The places would tell which sums are the largest.
  const products = useMemo(
    () => topOf(totalsByProduct(orders), ({ amount, qty }) => (showsRevenue ? amount : qty)),
    [orders, showsRevenue],
  );
  const columns = useMemo(
    () => ({ staff: staffColumns(showsRevenue), products: productColumns(showsRevenue) }),
    [showsRevenue],
  );
  return (
    <div className="halves">
      {showsPerformance && (
        <Ranking
          title="员工绩效排行"
          note="按营业额排序"
          columns={columns.staff}
          rows={staff.map((total, index) => ({ ...total, rank: index + 1 }))}
          hasNotes={staff.some(({ perfBack }) => perfBack > 0)}
          empty={{ icon: "user", text: "该区间暂无员工开单记录" }}
        />
      )}
      <div className="tall">
        {showsRevenue && (
          <Card title="业务分类占比" note="折扣前">
            <HorizontalBarChart
              data={categories.map(({ name, amount, qty }) => ({
                label: name,
                value: amount,
                hint: `数量 ${formatCount(roundQty(qty))}`,
              }))}
            />
          </Card>
        )}
        <Ranking
          title="热销货品 Top 10"
          note={showsRevenue ? "金额为折扣前" : "按数量排序"}
          columns={columns.products}
          rows={products}
          empty={{ text: "该区间暂无货品销售记录" }}
        />
      </div>
      <Customers orders={orders} openings={openings} />
    </div>
  );
}

function Customers({ orders, openings }: Pick<RankingsProps, "orders" | "openings">) {
  const { customers, can } = useApp();
  const [chosen, setChosen] = useState<CustomerOrder>("amount");
  const { revenue, unpaid } = shownSums(can);
  const order = !revenue ? "orders" : unpaid ? chosen : "amount";
  const totals = useMemo(() => totalsByCustomer(orders, customers, openings), [orders, customers, openings]);
  const ranked = order === "unpaid" ? totals : totals.filter((total) => total.orders > 0);
  const columns = useMemo(() => customerColumns(revenue, unpaid), [revenue, unpaid]);
  return (
    <Ranking
      title="客户排行 Top 10"
      note={revenue && unpaid && openings.some(isUnpaid) ? "欠款含期初应收" : undefined}
      actions={
        revenue && unpaid ? (
          <SegmentedControl value={chosen} options={CUSTOMER_ORDERS} onChange={setChosen} />
        ) : (
          <small>{revenue ? "按消费排序" : "按单据数排序"}</small>
        )
      }
      columns={columns}
      rows={withFullNames(topOf(ranked, (total) => total[order]))}
      empty={{ icon: "user", text: "该区间暂无客户消费记录" }}
    />
  );
}
