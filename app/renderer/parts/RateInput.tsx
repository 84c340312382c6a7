import { useState } from "react";
import { discountLabel, roundMoney } from "../core/basics/numbers";
import { NumberInput } from "../ui/NumberInput";

/** Hardly a shop charges less than half: then 9.5 was typed for 九五折. */
const LEAST_USUAL = 50;

/** What to tell who typed 9.5 or 0.95 for 九五折: no shop charges less than a tenth. */
function rateSlip(rate: number): string | undefined {
  if (rate >= 10) return undefined;
  return rate < 1 ? `${rate} 请填 ${roundMoney(rate * 100)}` : `${rate} 折请填 ${roundMoney(rate * 10)}`;
}

/** What to tell who typed a rate that is hardly meant; nothing for a usual one. */
export const rateDoubt = (rate: number): string | undefined =>
  rate < LEAST_USUAL ? (rateSlip(rate) ?? `只收 ${rate}%`) : undefined;

/** Why a record is not saved with the rate. One that it has had before hinders nobody who changes the rest. */
export function refuseRate(rate: number, stored?: { discountRate?: number } | null): string | undefined {
  const slip = rate === stored?.discountRate ? undefined : rateSlip(rate);
  return slip && `协议折扣率：${slip}`;
}

interface RateInputProps {
  label: string;
  /** Percent of the price that is charged. */
  rate: number;
  onChange: (rate: number) => void;
}

/**
 * An agreed rate, with the words that shops have for it beside it: whoever types 9.5 for 九五折 reads the slip at once.
 * An emptied box stays empty while the next rate is typed, and counts as no discount.
 */
export function RateInput({ label, rate, onChange }: RateInputProps) {
  const [isEmpty, setEmpty] = useState(false);
  const doubt = rateDoubt(rate);
  return (
    <span className="rate-input" onBlur={() => setEmpty(false)}>
      <small className={doubt && "warn"}>{doubt ?? discountLabel(rate)}</small>
      <NumberInput
        label={label}
        placeholder="100"
        allowNegative={false}
        value={isEmpty ? 0 : rate}
        onChange={(typed) => {
          setEmpty(typed === 0);
          onChange(typed || 100);
        }}
      />
    </span>
  );
}
