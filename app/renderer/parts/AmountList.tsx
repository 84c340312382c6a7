import { formatMoney } from "../core/numbers";
import type { Money } from "../core/records/common";
import "./amountList.css";

interface AmountListProps {
  /** Names the order where the dialog's title does not. */
  code?: string;
  amounts: readonly (readonly [label: string, amount: Money | undefined, tone?: "ok" | "bad"])[];
}

/** Amounts under one another, as the dialogs about money begin. */
export const AmountList = ({ code, amounts }: AmountListProps) => (
  <dl className="amounts">
    {code && (
      <div>
        <dt>单据编号</dt>
        <dd>{code}</dd>
      </div>
    )}
    {amounts.map(([label, amount, tone]) => (
      <div key={label}>
        <dt>{label}</dt>
        <dd className={tone ? `num ${tone}` : "num"}>{formatMoney(amount)}</dd>
      </div>
    ))}
  </dl>
);
