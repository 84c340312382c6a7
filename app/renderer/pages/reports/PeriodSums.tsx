import { formatMoney } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import { tellPerfPaidBack } from "../../core/statistics";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { useApp } from "../../state/useApp";
import { Figure, Figures } from "../../ui/Figure";
import { SensitiveValue } from "../../ui/SensitiveValue";
import type { PeriodFigures } from "./periodFigures";

/** A covered share in percent. */
export const Margin = ({ value }: { value: number }) => <SensitiveValue value={value} kind="percent" digits={1} />;

export const PeriodSums = (figures: PeriodFigures) => (
  <>
    <Sums {...figures} />
    <LeftOut {...figures} />
  </>
);

/** What somebody might look for in the turnover, or think taken off it. */
function LeftOut({ refunded, wiped, writtenOff, openingDebts, costlessRevenue }: PeriodFigures) {
  const { can } = useApp();
  const sums = shownSums(can);
  const kept = [
    refunded > MONEY_EPSILON && `退款 ${formatMoney(refunded)} 元`,
    wiped > MONEY_EPSILON && `抹零 ${formatMoney(wiped)} 元`,
    writtenOff > MONEY_EPSILON && `坏账 ${formatMoney(writtenOff)} 元`,
  ].filter(Boolean);
  const notes = [
    kept.length > 0 && `营业额${sums.profit ? "和利润" : ""}里还含${kept.join("、")}，没有扣掉。`,
    sums.profit &&
      costlessRevenue > MONEY_EPSILON &&
      `有 ${formatMoney(costlessRevenue)} 元的货品没填成本，全算成了毛利；以后要算准，请在「货品管理」填成本。`,
    openingDebts > MONEY_EPSILON && `另有期初应收 ${formatMoney(openingDebts)} 元是旧账，不算本期生意。`,
  ].filter(Boolean);
  return sums.revenue && notes.length > 0 && <p className="note">{notes.join("")}</p>;
}

function Sums(figures: PeriodFigures) {
  const { can } = useApp();
  const { sales, costs, net, overpaid } = figures;
  const sums = shownSums(can);
  const paidBack = tellPerfPaidBack(sales.perfBack);
  return (
    <Figures label="经营汇总" deep>
      {sums.revenue && (
        <Figure
          label="营业额（应收）"
          value={formatMoney(sales.revenue)}
          hint={`已收 ${formatMoney(sales.received)} 元${overpaid > MONEY_EPSILON ? `（含多收 ${formatMoney(overpaid)}）` : ""}`}
        />
      )}
      {sums.profit && (
        <Figure
          label="毛利估算"
          tone="ok"
          value={<SensitiveValue value={sales.profit} />}
          hint={
            <>
              {sums.cost && `成本 ${formatMoney(sales.cost)} 元 · `}毛利率 <Margin value={figures.grossMargin} />
            </>
          }
        />
      )}
      {sums.profit && can("viewExpenses") && (
        <Figure
          label="净利润"
          tone={net >= 0 ? "ok" : "bad"}
          value={<SensitiveValue value={net} />}
          hint={
            <>
              已扣日常开销 {formatMoney(costs.total)} 元 · 净利率 <Margin value={figures.netMargin} />
            </>
          }
        />
      )}
      <Figure
        label="单据数量"
        value={sales.count}
        hint={sums.revenue ? `客单价 ${formatMoney(figures.averageOrder)} 元` : "本区间开单数"}
      />
      {sums.unpaid && (
        <Figure
          label="未结金额"
          tone={sales.unpaid > MONEY_EPSILON ? "bad" : undefined}
          value={formatMoney(sales.unpaid)}
          hint={sums.performance && `员工绩效合计 ${formatMoney(sales.perf)} 元${paidBack && `（${paidBack}）`}`}
        />
      )}
      {sums.performance && !sums.unpaid && (
        <Figure label="员工绩效合计" value={formatMoney(sales.perf)} hint={paidBack} />
      )}
    </Figures>
  );
}
