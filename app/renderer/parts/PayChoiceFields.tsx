import { accountDoubt } from "../core/cashFlow";
import type { Money } from "../core/records/common";
import type { Order } from "../core/records/order";
import { useApp } from "../state/useApp";
import { SelectField } from "../ui/SelectField";
import { accountHint } from "./accountHint";
import { AccountOptions, PayMethodOptions } from "./choiceOptions";
import { useDrawerDoubt } from "./useDrawerDoubt";

interface PayChoiceFieldsProps {
  choice: Pick<Order, "payMethod" | "accountId">;
  /** How much goes back to the customer, where that is what happens. */
  refunded?: Money;
  methodHint?: string;
  onMethod: (payMethod: string) => void;
  onAccount: (accountId: string) => void;
}

/** How money moves, and into or out of which of the shop's accounts. */
export function PayChoiceFields({ choice, refunded, methodHint, onMethod, onAccount }: PayChoiceFieldsProps) {
  const { accounts } = useApp();
  const { payMethod, accountId } = choice;
  const isRefund = refunded !== undefined;
  const overdrawn = useDrawerDoubt(accountId, refunded ?? 0);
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
        doubt={accountDoubt(choice, accounts) ?? overdrawn}
        value={accountId}
        onChange={onAccount}
      >
        <AccountOptions value={accountId} />
      </SelectField>
    </>
  );
}
