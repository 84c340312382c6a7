import type { Order } from "../core/records/order";
import { PAY_METHODS } from "../core/vocabulary";
import { useApp } from "../state/useApp";
import { Field } from "../ui/Field";

interface PayChoiceFieldsProps {
  choice: Pick<Order, "payMethod" | "accountId">;
  /** The money goes back to the customer. */
  isRefund?: boolean;
  methodHint?: string;
  onMethod: (payMethod: string) => void;
  onAccount: (accountId: string) => void;
}

/** How money moves, and into or out of which of the shop's accounts. */
export function PayChoiceFields({ choice, isRefund, methodHint, onMethod, onAccount }: PayChoiceFieldsProps) {
  const { accounts } = useApp();
  const { payMethod, accountId } = choice;
  return (
    <>
      <Field label={isRefund ? "退款方式" : "结算方式"} hint={methodHint}>
        <select className="input" value={payMethod} onChange={(event) => onMethod(event.target.value)}>
          {/* Orders from elsewhere have words of their own. */}
          {[...new Set([...PAY_METHODS, payMethod])].map((method) => (
            <option key={method}>{method}</option>
          ))}
        </select>
      </Field>
      <Field
        label={isRefund ? "退款账户" : "收款账户"}
        hint={isRefund ? "钱从哪个账户退出去，用于每日对账" : "钱收到哪个账户，用于每日对账"}
      >
        <select className="input" value={accountId} onChange={(event) => onAccount(event.target.value)}>
          <option value="">未指定</option>
          {accounts
            .filter(({ id, active }) => active || id === accountId)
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
