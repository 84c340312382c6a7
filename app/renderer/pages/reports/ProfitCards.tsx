import type { ReactNode } from "react";
import { formatMoney } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import type { Money } from "../../core/records/common";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { useApp } from "../../state/useApp";
import { Card } from "../../ui/Card";
import { EmptyState } from "../../ui/EmptyState";
import { SensitiveValue } from "../../ui/SensitiveValue";
import { Margin } from "./PeriodSums";
import type { PeriodFigures } from "./periodFigures";

interface ProfitFigures extends PeriodFigures {
  otherIncome: Money;
}

/** How the turnover becomes profit, and where the expenses went. */
export const ProfitCards = (figures: ProfitFigures) => (
  <div className="halves">
    <ProfitSteps {...figures} />
    <ExpenseShares {...figures.costs} />
  </div>
);

function ProfitSteps({ sales, costs, uncostedRevenue, grossMargin, net, netMargin, otherIncome }: ProfitFigures) {
  const { can } = useApp();
  const sums = shownSums(can);
  const hasUncosted = uncostedRevenue > MONEY_EPSILON;
  return (
    <Card title="利润分层" note={`毛利 − 日常开销 = 净利润${hasUncosted ? "（缺成本的旧单不计入毛利）" : ""}`}>
      <div className="sums ruled">
        {sums.revenue && <Step label="营业额（应收）">{formatMoney(sales.revenue)}</Step>}
        {sums.cost && <Deduction label="减：进货成本" amount={sales.cost} />}
        <Step label="毛利" result="result" beside={<Margin value={grossMargin} />}>
          <SensitiveValue value={sales.profit} />
        </Step>
        <Deduction label={`减：日常开销（${costs.count} 笔）`} amount={costs.total} />
        <Step label="净利润" result="result last" tone={net >= 0 ? "ok" : "bad"} beside={<Margin value={netMargin} />}>
          <SensitiveValue value={net} />
        </Step>
      </div>
      {sums.revenue && hasUncosted && (
        <p className="note">
          其中 {formatMoney(uncostedRevenue)} 元是旧账导入、缺少成本明细的单据，未计入成本、毛利与净利润。
        </p>
      )}
      {otherIncome > MONEY_EPSILON && (
        <p className="note">
          另有其他收入 {formatMoney(otherIncome)} 元（如退回的押金），没有算进净利润，算在上面「营业报表」的期间盈余里。
        </p>
      )}
      {costs.unpaid > MONEY_EPSILON && (
        <p className="note">另有 {formatMoney(costs.unpaid)} 元开销是挂账未付，已计入费用但尚未从账户付款。</p>
      )}
    </Card>
  );
}

interface StepProps {
  label: string;
  tone?: "ok" | "bad";
  /** The classes of a line that the ones above come to. */
  result?: string;
  beside?: ReactNode;
  children: ReactNode;
}

const Step = ({ label, tone, result = "", beside, children }: StepProps) => (
  <div className={`sum ${result}`}>
    <span>{label}</span>
    {beside && <small>{beside}</small>}
    <b className={["num", tone].filter(Boolean).join(" ")}>{children}</b>
  </div>
);

const Deduction = ({ label, amount }: { label: string; amount: Money }) => (
  <Step label={label} tone={amount ? "bad" : undefined}>
    {amount ? `−${formatMoney(amount)}` : formatMoney(0)}
  </Step>
);

function ExpenseShares({ byCategory, total }: PeriodFigures["costs"]) {
  const shareOf = (amount: number) => (total > 0 ? Math.round((amount / total) * 100) : 0);
  return (
    <Card title="开销构成" note="按费用类别汇总">
      {byCategory.length > 0 ? (
        <ul className="shares">
          {byCategory.map(({ name, amount }) => (
            <li key={name}>
              <span>{name}</span>
              <span className="meter">
                <i style={{ width: `${Math.max(0, shareOf(amount))}%` }} />
              </span>
              <b className="num">{formatMoney(amount)}</b>
              <small className="num">{shareOf(amount)}%</small>
            </li>
          ))}
        </ul>
      ) : (
        <EmptyState icon="layers" text="该区间还没有登记日常开销，可在「日常支出」中记入房租水电等费用" />
      )}
    </Card>
  );
}
