import { useState } from "react";
import { discountLabel } from "../core/basics/numbers";
import { rateDoubt } from "../core/discountRates";
import { NumberInput } from "../ui/NumberInput";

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
