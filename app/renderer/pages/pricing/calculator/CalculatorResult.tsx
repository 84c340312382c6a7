import { useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { RULE_UNIT_SYMBOLS } from "../../../core/pricing/priceTexts";
import { readsProfits } from "../../../parts/ownFigures";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import type { Calculation } from "./calculation";
import { marginText, shownWarnings, stepsText } from "./calculationTexts";

/** What the job costs the customer, how that comes about, and what it earns. */
export function CalculatorResult({ job }: { job: Calculation }) {
  const { can, isOwner } = useApp();
  const [isExpanded, setExpanded] = useState(true);
  const { version, rule, customer, product, productQty, input, result } = job;
  const { lines } = result;
  const showsProfit = readsProfits({ can, isOwner });
  const margin = showsProfit ? marginText(result, version.book.policies.minMarginBp) : undefined;
  const specialCents = input.specialUnitPriceCents;

  return (
    <>
      <div className="due">
        <span>合计</span>
        <small>{`价目表 v${version.version} · 计价数量 ${result.billableQty} ${RULE_UNIT_SYMBOLS[rule.unit]}`}</small>
        <Button kind="link" aria-expanded={isExpanded} onClick={() => setExpanded(!isExpanded)}>
          {isExpanded ? "收起明细" : `展开明细（${lines.length}）`}
        </Button>
        <strong className="num">{formatMoney(result.totalCents / 100)}</strong>
      </div>
      {customer && specialCents != null && (
        <p className="note">{`已套用客户专属价 ${formatMoney(specialCents / 100)} / ${product?.name || "货品"}。`}</p>
      )}
      <p className="note">{stepsText(result)}</p>
      {isExpanded && (
        <table className="data" data-col-resize="off">
          <thead>
            <tr>
              <th style={{ width: "9rem" }}>项目</th>
              <th>算式</th>
              <th className="num" style={{ width: "6rem" }}>
                金额
              </th>
            </tr>
          </thead>
          <tbody>
            {lines.map(({ name, formula, amountCents }, index) => (
              <tr key={index}>
                <td className="wraps">{name}</td>
                <td className="wraps muted">{formula}</td>
                <td className="num">{formatMoney(amountCents / 100)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {showsProfit && product && productQty === 0 && (
        <p className="note">{`「${product.name}」按${product.unit}计，成本没有算进来。`}</p>
      )}
      {margin && (
        <p className="cost">
          {`成本 ${margin.cost} · 毛利 `}
          <b className={margin.isLow ? "bad" : undefined}>{margin.margin}</b>
          <span className="bad">{margin.redLine}</span>
        </p>
      )}
      {shownWarnings(result, showsProfit).map((warning) => (
        <p key={warning} className="caution">
          <Icon name="warn" size={15} />
          {warning}
        </p>
      ))}
    </>
  );
}
