import { accountDoubt } from "../core/cashFlow";
import type { Order } from "../core/records/order";
import { useApp } from "../state/useApp";
import { SelectField } from "../ui/SelectField";
import { accountHint } from "./accountHint";
import { AccountOptions, PayMethodOptions } from "./choiceOptions";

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
      <SelectField label={isRefund ? "退款方式" : "结算方式"} hint={methodHint} value={payMethod} onChange={onMethod}>
        <PayMethodOptions value={payMethod} />
      </SelectField>
      <SelectField
        label={isRefund ? "退款账户" : "收款账户"}
        hint={
          isRefund ? "钱从哪个账户退出去，用于每日对账" : accountHint(choice, "钱收到哪个账户，用于每日对账", accounts)
        }
        error={accountDoubt(choice, accounts)}
        value={accountId}
        onChange={onAccount}
      >
        <AccountOptions value={accountId} />
      </SelectField>
    </>
  );
}
