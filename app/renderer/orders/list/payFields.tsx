import { formatMoney } from "../../core/numbers";
import type { Money } from "../../core/records/common";
import { useApp } from "../../core/state/useApp";
import { PAY_METHODS } from "../../core/vocabulary";
import { Field } from "../../shell/ui/Field";
import type { PayChoice } from "./payment";

interface AmountListProps {
  /** Names the order where the dialog's title does not. */
  code?: string;
  amounts: readonly (readonly [label: string, amount: Money, tone?: "ok" | "bad"])[];
}

/** Amounts under one another, as the dialogs about money begin. */
export const AmountList = ({ code, amounts }: AmountListProps) => (
  <dl className="order-amounts">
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

interface PayChoiceFieldsProps {
  choice: PayChoice;
  methodLabel: string;
  methodHint?: string;
  accountLabel: string;
  accountHint: string;
  onMethod: (payMethod: string) => void;
  onAccount: (accountId: string) => void;
}

export function PayChoiceFields(props: PayChoiceFieldsProps) {
  const { accounts } = useApp();
  const { choice, onMethod, onAccount } = props;
  return (
    <>
      <Field label={props.methodLabel} hint={props.methodHint}>
        <select className="input" value={choice.payMethod} onChange={(event) => onMethod(event.target.value)}>
          {/* Orders from elsewhere have words of their own. */}
          {[...new Set([...PAY_METHODS, choice.payMethod])].map((method) => (
            <option key={method}>{method}</option>
          ))}
        </select>
      </Field>
      <Field label={props.accountLabel} hint={props.accountHint}>
        <select className="input" value={choice.accountId} onChange={(event) => onAccount(event.target.value)}>
          <option value="">未指定</option>
          {accounts
            .filter(({ active }) => active)
            .map(({ id, name, remark }) => (
              <option key={id} value={id}>
                {remark ? `${name} · ${remark}` : name}
              </option>
            ))}
        </select>
      </Field>
    </>
  );
}
