import { formatMoney } from "../../../core/basics/numbers";
import { EitherDialog } from "../../../parts/EitherDialog";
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
  onChoose: (assigns: boolean) => void;
  onCancel: () => void;
}

/** The form shows one account: money of the order that lies on none could not be given any otherwise. */
export const UnassignedToo = ({ to, amount, ...answers }: UnassignedTooProps) => (
  <EitherDialog
    title="待分配的钱进了哪个账户？"
    choices={[
      ["先不改", false],
      [`记到「${to}」`, true],
    ]}
    {...answers}
  >
    {`本单还有 ${formatMoney(amount)} 元收款在「待分配账户」。进了别的账户，请取消，改「收款账户」后再保存。`}
  </EitherDialog>
);
