import { formatMoney } from "../core/basics/numbers";
import type { Money } from "../core/records/common";
import "./amountList.css";

interface AmountListProps {
  /** A text stands as it is: the order's number, the customer. */
  amounts: readonly (readonly [label: string, amount: Money | string | undefined, tone?: "ok" | "bad"])[];
}

/** Amounts under one another, as the dialogs about money begin. */
export const AmountList = ({ amounts }: AmountListProps) => (
  <dl className="amounts">
    {amounts.map(([label, amount, tone]) => (
      <div key={label}>
        <dt>{label}</dt>
        <dd className={tone ? `num ${tone}` : "num"}>{typeof amount === "string" ? amount : formatMoney(amount)}</dd>
      </div>
    ))}
  </dl>
);
