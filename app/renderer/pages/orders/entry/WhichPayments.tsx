import { useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { AccountOptions } from "../../../parts/choiceOptions";
import { EitherDialog } from "../../../parts/EitherDialog";
import { SelectField } from "../../../ui/SelectField";
import type { SeveralPayments, UnassignedPayments } from "./useSaveOrder";

interface WhichPaymentsProps extends SeveralPayments {
  onChoose: (movesAll: boolean) => void;
  onCancel: () => void;
}

/** Asks what a corrected account is meant for: a deposit may well have come in the way that the order says. */
export const WhichPayments = ({ from, to, latest, all, ...answers }: WhichPaymentsProps) => (
  <EitherDialog
    title="改哪几笔收款？"
    choices={[
      ["全部都改", true],
      ["只改最后一笔", false],
    ]}
    {...answers}
  >
    {`「${from}」分几次收了本单 ${formatMoney(all)} 元，最后一笔是 ${formatMoney(latest)} 元。哪些要改到「${to}」？`}
  </EitherDialog>
);

interface UnassignedTooProps extends UnassignedPayments {
  /** Gets the empty text when the money is to stay where it is. */
  onChoose: (accountId: string) => void;
  onCancel: () => void;
}

/** The form shows one account alone: that of the order's other money. */
export function UnassignedToo({ accountId: usual, amount, ...answers }: UnassignedTooProps) {
  const [accountId, setAccountId] = useState(usual);
  return (
    <EitherDialog
      title="待分配的钱进了哪个账户？"
      choices={[
        ["先不管", ""],
        ["选好了，保存", accountId],
      ]}
      {...answers}
    >
      <p>{`本单有 ${formatMoney(amount)} 元收款还在「待分配账户」。`}</p>
      <SelectField label="这笔钱的账户" value={accountId} onChange={setAccountId}>
        <AccountOptions value={accountId} />
      </SelectField>
    </EitherDialog>
  );
}
