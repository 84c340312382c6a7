import { formatMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import { Field } from "../../../ui/Field";
import { SegmentedControl } from "../../../ui/SegmentedControl";

const USES = [
  { value: "prepay", label: "存为预存" },
  { value: "back", label: "退给客户" },
] as const;

/** What becomes of money that nothing is owed for. */
export type BeyondUse = (typeof USES)[number]["value"];

export const labelOfBeyond = (amount: Money) => `多出的 ${formatMoney(amount)} 元`;

interface BeyondFieldProps {
  amount: Money;
  /** Empty until it is decided. */
  use: BeyondUse | "";
  mayPrepay: boolean;
  hint?: string;
  onUse: (use: BeyondUse) => void;
}

/** Asks what becomes of money beyond what is owed. */
export const BeyondField = ({ amount, use, mayPrepay, hint, onUse }: BeyondFieldProps) => (
  <Field label={labelOfBeyond(amount)} hint={hint}>
    <SegmentedControl
      value={use}
      options={USES.filter(({ value }) => mayPrepay || value !== "prepay")}
      onChange={(value) => value && onUse(value)}
    />
  </Field>
);
